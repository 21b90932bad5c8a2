#pragma once

#include "catalogue/ColorManager.h"
#include "render/gl/OpenGLRenderer.h"
#include "windows/MDIViewBase.h"

#include <QOpenGLWidget>

// The first look at a project: its soil in the colours of the materials, to turn, shift and zoom. The status
// bar names what the mouse points at.
class TProjectWindow : public TFrmMDIViewBase
{
    Q_OBJECT
public:
    explicit TProjectWindow(TProjectManager& ProjectManager);

    std::vector<TPlacedMenu> Menus() const override;
    void ReInitializeDisplay() override;
    void UnitsChanged() override { UpdateHint(); }
    void ResetView();

    // What the mouse points at, with its place in display units.
    QString HintAt(const QPoint& Position);

protected:
    void changeEvent(QEvent* Event) override;
    bool eventFilter(QObject* Watched, QEvent* Event) override;
    QSize sizeHint() const override { return {800, 600}; }

private:
    class TCanvas;

    void Redraw();
    void UpdateHint();
    void Drag(const QPoint& Position, Qt::MouseButtons Buttons, Qt::KeyboardModifiers Modifiers);
    void EndDrag();
    void Zoom(const QWheelEvent& Wheel);

    TColorManager FColors;
    TPlotData FScene;
    std::unique_ptr<TPlotWorld> FCamera;
    TPlotOutputSettings FOutputSettings;
    TOpenGLRenderSettings FRenderSettings;
    std::unique_ptr<TOpenGLRenderer> FRenderer;
    QOpenGLWidget* FCanvas;
    QMenu* FViewMenu;
    QPoint FLastPosition;
    // What the wheel zoomed about last: looked up once, however often it turns.
    struct
    {
        QPoint Pixel;
        TViewTransform View; // after the zoom
        std::optional<TSvkPoint> Point;
    } FZoomed;
};
