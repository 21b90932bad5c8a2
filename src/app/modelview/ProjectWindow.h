#pragma once

#include "app/modelview/ProjectDocument.h"
#include "render/gl/OpenGLRenderer.h"
#include "tableviews/ProjectTables.h"
#include "widgets/Commands.h"
#include "windows/MDIViewBase.h"
#include "windows/ViewHost.h"

#include <QOpenGLWidget>

// A basic model view: the soil in its material colours, to rotate, pan and zoom. The status bar names what is
// under the mouse.
class TProjectWindow : public TFrmMDIViewBase
{
    Q_OBJECT
public:
    TProjectWindow(TViewHost& Host, std::unique_ptr<TProjectDocument> Document);

    void Initialize() override;
    bool IsPlot() const override { return true; }
    std::vector<TPlacedMenu> Menus() const override;
    QList<QAction*> ToolBarActions() const override;
    void ReInitializeDisplay() override;
    void UnitsChanged(const TUnitConverter&, const TUnitConverter&) override { UpdateHint(); }
    void PrepareClosing() override;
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

    TPlotData FScene;
    TPlotWorld* FCamera; // the document's
    TPlotOutputSettings FOutputSettings;
    std::unique_ptr<TOpenGLRenderer> FRenderer;
    QOpenGLWidget* FCanvas;
    QMenu* FViewMenu;
    QMenu* FProjectMenu;
    TProjectTables FModelTables{*this, ProjectManager(), Host().ViewFactory()};
    TCommands FCommands{*this};
    QPoint FLastPosition;
    // The point that the wheel last zoomed about, cached so that it is picked only once.
    struct
    {
        QPoint Pixel;
        TViewTransform View; // after the zoom
        std::optional<TSvkPoint> Point;
    } FZoomed;
};
