#pragma once

#include "tools/ManipulatorList.h"

#include <QTimer>
#include <QWidget>

#include <map>

class QSinglePointEvent;
class TOpenGLRenderer;

// The panel on which a renderer draws its scene. It keeps the camera's drawing size equal to its own and
// routes the mouse to the active tool. Positions are in device pixels. Hidden plots hold nothing on the GPU,
// except for the last one.
class TPlot : public QWidget
{
    Q_OBJECT
public:
    explicit TPlot(QWidget* Parent = nullptr);

    // The renderer knows scene and camera. Without one the panel is blank and takes no input.
    void SetRenderData(TOpenGLRenderer* Renderer);
    void SetManipulatorList(TManipulatorList* List);
    // Draws the scene anew in the next frame. QWidget::update would only show the last picture again.
    void Redraw();
    // While it returns false the tools get no input.
    std::function<bool()> AcceptsInput = [] { return true; };

    // Returns true if the active tool used the key.
    bool KeyDown(const QKeyEvent& Event);
    void KeyUp(const QKeyEvent& Event);
    QPoint ToPixel(const QPointF& Position) const { return (Position * devicePixelRatio()).toPoint(); }

Q_SIGNALS:
    void Resized();
    // The mouse moved, but not the camera with it.
    void Hovered(const QPoint& Pixel);
    void Left();

protected:
    void showEvent(QShowEvent* Event) override;
    void hideEvent(QHideEvent* Event) override;
    void resizeEvent(QResizeEvent* Event) override;
    void paintEvent(QPaintEvent* Event) override;
    void changeEvent(QEvent* Event) override;
    void mousePressEvent(QMouseEvent* Event) override;
    void mouseMoveEvent(QMouseEvent* Event) override;
    void mouseReleaseEvent(QMouseEvent* Event) override;
    void mouseDoubleClickEvent(QMouseEvent* Event) override;
    void wheelEvent(QWheelEvent* Event) override;
    void leaveEvent(QEvent* Event) override;

private:
    class TCanvas;

    // Into the framebuffer of the canvas, whose context is current.
    void Draw();
    // Calls Input with the active tool, if there is one to take it.
    void Route(const std::function<void(TManipulatorUserIO& Tool)>& Input);
    TMouseState StateOf(const QSinglePointEvent& Event) const;
    void UpdateDrawingSize();
    void UpdateCursor();

    TOpenGLRenderer* FRenderer = nullptr;
    TManipulatorList* FManipulatorList = nullptr;
    TEventLink FManipulatorChanged;
    std::map<QString, QCursor> FCursors; // by the icon below the arrow
    TCanvas* FCanvas = nullptr;          // null while the plot is hidden
    QTimer FRest;                        // runs while the camera of a large scene moves, by whatever input
};
