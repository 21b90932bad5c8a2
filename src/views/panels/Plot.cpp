#include "views/panels/Plot.h"

#include "render/ToolCursors.h"
#include "render/gl/OpenGLRenderer.h"
#include "views/dialogs/OpenGLPropForm.h"
#include "widgets/Pictures.h"

#include <QMouseEvent>
#include <QOpenGLFunctions>

namespace {

// The right button belongs to the popup menu.
TManMouseButton ButtonOf(const QMouseEvent& Event)
{
    if (Event.button() == Qt::LeftButton)
        return mmbLeft;
    return Event.button() == Qt::MiddleButton ? mmbMiddle : mmbNone;
}

} // namespace

TPlot::TPlot(QWidget* Parent) : QOpenGLWidget(Parent)
{
    setObjectName("PlotPanel");
    setMouseTracking(true);
    setFocusPolicy(Qt::StrongFocus);
    setMinimumSize(40, 40);
}

void TPlot::SetRenderData(TOpenGLRenderer* Renderer)
{
    if (std::exchange(FRenderer, Renderer) == Renderer)
        return;
    if (isVisible())
        UpdateDrawingSize();
    update();
}

void TPlot::SetManipulatorList(TManipulatorList* List)
{
    FManipulatorList = List;
    FManipulatorChanged = List ? List->AddNotifyChangeHandler([this] { UpdateCursor(); }) : TEventLink();
    UpdateCursor();
}

// --- Drawing

void TPlot::paintGL()
{
    if (FIsResizing)
        return;
    try {
        if (FRenderer) {
            FRenderer->Render(size() * devicePixelRatio(), devicePixelRatio());
            if (TFormOpenGLProp::IsShown())
                TFormOpenGLProp::UpdateDisplayInfo(FRenderer->DisplayInfo());
            return;
        }
    } catch (...) {
        // Qt redirects framebuffers around this call and would not undo that after an exception.
        QMetaObject::invokeMethod(
            this, [Exception = std::current_exception()] { std::rethrow_exception(Exception); },
            Qt::QueuedConnection);
    }
    const QColor Color = palette().color(QPalette::Window);
    context()->functions()->glClearColor(Color.redF(), Color.greenF(), Color.blueF(), 1);
    context()->functions()->glClear(GL_COLOR_BUFFER_BIT);
}

// Qt would paint at once at every intermediate size; one frame at the end is enough.
void TPlot::resizeEvent(QResizeEvent* Event)
{
    FIsResizing = true;
    QOpenGLWidget::resizeEvent(Event);
    FIsResizing = false;
    UpdateDrawingSize();
    update();
}

void TPlot::UpdateDrawingSize()
{
    if (!FRenderer)
        return;
    const QSize Size = size() * devicePixelRatio();
    FRenderer->View().PlotWorld->SetDrawingSize(Size.width(), Size.height());
    FRenderer->View().PlotWorld->SetChanged(true);
    Q_EMIT Resized();
}

void TPlot::changeEvent(QEvent* Event)
{
    if (Event->type() == QEvent::PaletteChange)
        FCursors.clear();
    QOpenGLWidget::changeEvent(Event);
}

// --- Input

void TPlot::Route(const std::function<void(TManipulatorUserIO&)>& Input)
{
    if (!FRenderer || !FManipulatorList || !AcceptsInput())
        return;
    Input(FManipulatorList->ActiveManipulator());
    UpdateCursor();
}

void TPlot::UpdateCursor()
{
    const QString Icon = FManipulatorList ? FManipulatorList->ActiveManipulator().Cursor() : QString();
    if (Icon.isEmpty()) {
        unsetCursor();
        return;
    }
    QCursor& Cursor = FCursors[Icon];
    if (Cursor.shape() != Qt::BitmapCursor)
        Cursor = MakeToolCursor(SvkPicture(Icon, {18, 18}, devicePixelRatio()));
    setCursor(Cursor);
}

TMouseState TPlot::StateOf(const QSinglePointEvent& Event) const
{
    return {ToPixel(Event.position()),
            Event.modifiers() & (Qt::ShiftModifier | Qt::ControlModifier | Qt::AltModifier)};
}

void TPlot::mousePressEvent(QMouseEvent* Event)
{
    if (const TManMouseButton Button = ButtonOf(*Event); Button != mmbNone)
        Route([&](TManipulatorUserIO& Tool) { Tool.MouseDown(Button, StateOf(*Event)); });
}

void TPlot::mouseMoveEvent(QMouseEvent* Event)
{
    const bool IsHover = Event->buttons() == Qt::NoButton;
    Route([&](TManipulatorUserIO& Tool) {
        if (IsHover && Tool.MouseButton() != mmbNone)
            Tool.MouseUp(StateOf(*Event)); // a window that opened meanwhile had the release
        else
            Tool.MouseMove(StateOf(*Event));
        // While the camera moves, every pick would draw the scene. The tool may also have ended the view.
        if (FRenderer && FRenderer->Quality() == rqNormal)
            Q_EMIT Hovered(ToPixel(Event->position()));
    });
}

void TPlot::mouseReleaseEvent(QMouseEvent* Event)
{
    if (ButtonOf(*Event) != mmbNone)
        Route([&](TManipulatorUserIO& Tool) { Tool.MouseUp(StateOf(*Event)); });
}

void TPlot::mouseDoubleClickEvent(QMouseEvent* Event)
{
    if (const TManMouseButton Button = ButtonOf(*Event); Button != mmbNone)
        Route([&](TManipulatorUserIO& Tool) { Tool.MouseDoubleClick(Button, StateOf(*Event)); });
}

void TPlot::wheelEvent(QWheelEvent* Event)
{
    if (const int Delta = Event->angleDelta().y())
        Route([&](TManipulatorUserIO& Tool) { Tool.MouseWheel(-Delta, StateOf(*Event)); });
}

void TPlot::leaveEvent(QEvent*)
{
    Q_EMIT Left();
}

bool TPlot::KeyDown(const QKeyEvent& Event)
{
    bool IsUsed = false;
    Route([&](TManipulatorUserIO& Tool) { IsUsed = Tool.KeyDown(Event.key(), Event.modifiers()); });
    return IsUsed;
}

void TPlot::KeyUp(const QKeyEvent& Event)
{
    Route([&](TManipulatorUserIO& Tool) { Tool.KeyUp(Event.key(), Event.modifiers()); });
}
