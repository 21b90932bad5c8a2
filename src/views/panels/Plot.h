#pragma once

#include "tools/ManipulatorList.h"

#include <QOpenGLWidget>

#include <map>

class QSinglePointEvent;
class TOpenGLRenderer;

// The panel on which a renderer draws its scene. It keeps the camera's drawing size equal to its own and
// routes the mouse to the active tool. Positions are in device pixels.
class TPlot : public QOpenGLWidget
{
    Q_OBJECT
public:
    explicit TPlot(QWidget* Parent = nullptr);

    // The renderer knows scene and camera. Without one the panel is blank and takes no input.
    void SetRenderData(TOpenGLRenderer* Renderer);
    void SetManipulatorList(TManipulatorList* List);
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
    void paintGL() override;
    void resizeEvent(QResizeEvent* Event) override;
    void changeEvent(QEvent* Event) override;
    void mousePressEvent(QMouseEvent* Event) override;
    void mouseMoveEvent(QMouseEvent* Event) override;
    void mouseReleaseEvent(QMouseEvent* Event) override;
    void mouseDoubleClickEvent(QMouseEvent* Event) override;
    void wheelEvent(QWheelEvent* Event) override;
    void leaveEvent(QEvent* Event) override;

private:
    // Calls Input with the active tool, if there is one to take it.
    void Route(const std::function<void(TManipulatorUserIO& Tool)>& Input);
    TMouseState StateOf(const QSinglePointEvent& Event) const;
    void UpdateDrawingSize();
    void UpdateCursor();

    TOpenGLRenderer* FRenderer = nullptr;
    TManipulatorList* FManipulatorList = nullptr;
    TEventLink FManipulatorChanged;
    std::map<QString, QCursor> FCursors; // by the icon below the arrow
    bool FIsResizing = false;
};
