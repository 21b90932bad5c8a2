#include "views/panels/Plot.h"

#include "core/text/Translate.h"
#include "render/ToolCursors.h"
#include "render/gl/OpenGLRenderer.h"
#include "render/gl/OpenGLSupport.h"
#include "views/dialogs/OpenGLPropForm.h"
#include "widgets/MessageBoxes.h"
#include "widgets/Pictures.h"

#include <QApplication>
#include <QMouseEvent>
#include <QOpenGLFunctions>
#include <QOpenGLWidget>
#include <QPainter>
#include <QPointer>
#include <QScreen>
#include <QTimer>

namespace {

// After the picture, which is there all the same.
void TellAboutShaders()
{
    if (const QString Log = OpenGLSupportInstance().TakeRefusal(); !Log.isEmpty())
        QMetaObject::invokeMethod(
            qApp,
            [Log] {
                ShowInfoMessage(
                    TranslateText("The driver of the graphics card cannot draw with shaders. Plots are "
                                  "drawn in another way, which may be slower. A newer driver may help.") +
                        "\n\n" + Log,
                    TranslateText("Graphics card information"));
            },
            Qt::QueuedConnection);
}

// The right button belongs to the popup menu.
TManMouseButton ButtonOf(const QMouseEvent& Event)
{
    if (Event.button() == Qt::LeftButton)
        return mmbLeft;
    return Event.button() == Qt::MiddleButton ? mmbMiddle : mmbNone;
}

} // namespace

// Fills a plot that is seen. Its context and framebuffers take more memory than most scenes, and compiling
// the shaders for a new context more time than a frame. So the plot that was hidden last keeps its canvas,
// until the next one to be shown takes it over.
class TPlot::TCanvas final : public QOpenGLWidget
{
public:
    static TCanvas* For(TPlot& Plot)
    {
        const bool IsSpare = FSpare && FSpare->window() == Plot.window();
        TCanvas* Canvas = IsSpare ? FSpare.get() : new TCanvas;
        if (IsSpare)
            FSpare.clear();
        if (Canvas->FPlot != &Plot) {
            if (Canvas->FPlot && Canvas->FPlot->FRenderer)
                Canvas->FPlot->FRenderer->Release();
            Canvas->FPlot = &Plot;
            Canvas->setParent(&Plot);
        }
        Canvas->setGeometry(Plot.rect());
        // Qt draws it through a transparent hole in the window, and 16-bit colours have none.
        constexpr int TrueColor = 24;
        if (Plot.screen()->depth() >= TrueColor)
            Canvas->show();
        Canvas->Redraw(); // not the last picture, which may be another plot's
        return Canvas;
    }
    void Redraw()
    {
        FPicture = {};
        isHidden() ? FPlot->update() : update();
    }
    // Takes the place of a hidden canvas.
    const QImage& Picture()
    {
        if (FPicture.isNull()) {
            QResizeEvent Resize(size(), size()); // which Qt sends to visible widgets only
            resizeEvent(&Resize);
            FPicture = grabFramebuffer();
        }
        return FPicture;
    }
    void Spare()
    {
        delete FSpare;
        FSpare = this;
    }

protected:
    void paintGL() override
    {
        if (!FIsResizing)
            FPlot->Draw();
    }
    // Qt would paint at once at every intermediate size; one frame at the end is enough.
    void resizeEvent(QResizeEvent* Event) override
    {
        FIsResizing = true;
        QOpenGLWidget::resizeEvent(Event);
        FIsResizing = false;
        update();
    }

private:
    TCanvas() { setAttribute(Qt::WA_TransparentForMouseEvents); }

    static inline QPointer<TCanvas> FSpare;

    TPlot* FPlot = nullptr; // its parent
    QImage FPicture;
    bool FIsResizing = false;
};

TPlot::TPlot(QWidget* Parent) : QWidget(Parent)
{
    setObjectName("PlotPanel");
    setMouseTracking(true);
    setFocusPolicy(Qt::StrongFocus);
    setMinimumSize(40, 40);
    FRest.setSingleShot(true);
    FRest.setInterval(250);
    connect(&FRest, &QTimer::timeout, this, &TPlot::Redraw);
}

void TPlot::SetRenderData(TOpenGLRenderer* Renderer)
{
    if (std::exchange(FRenderer, Renderer) == Renderer)
        return;
    if (isVisible())
        UpdateDrawingSize();
    Redraw();
}

void TPlot::Redraw()
{
    if (FCanvas)
        FCanvas->Redraw();
}

void TPlot::SetManipulatorList(TManipulatorList* List)
{
    FManipulatorList = List;
    FManipulatorChanged = List ? List->AddNotifyChangeHandler([this] { UpdateCursor(); }) : TEventLink();
    UpdateCursor();
}

// --- Drawing

void TPlot::Draw()
{
    try {
        if (FRenderer) {
            const bool HasMoved = FRenderer->HasMovedOverLargeScene();
            FRenderer->Render(size() * devicePixelRatio(), devicePixelRatio(), HasMoved || FRest.isActive());
            if (HasMoved)
                FRest.start(); // not before the frame, which may take longer
            TellAboutShaders();
            if (TFormOpenGLProp::IsShown())
                TFormOpenGLProp::UpdateDisplayInfo(FRenderer->DisplayInfo());
            return;
        }
    } catch (...) {
        FRest.stop(); // the same frame would fail again
        // Qt redirects framebuffers around this call and would not undo that after an exception.
        QMetaObject::invokeMethod(
            this, [Exception = std::current_exception()] { std::rethrow_exception(Exception); },
            Qt::QueuedConnection);
    }
    const QColor Color = palette().color(QPalette::Window);
    QOpenGLFunctions& GL = *QOpenGLContext::currentContext()->functions();
    GL.glClearColor(Color.redF(), Color.greenF(), Color.blueF(), 1);
    GL.glClear(GL_COLOR_BUFFER_BIT);
}

void TPlot::showEvent(QShowEvent*)
{
    if (!FCanvas)
        FCanvas = TCanvas::For(*this);
    UpdateDrawingSize();
}

void TPlot::hideEvent(QHideEvent*)
{
    // Arranging the windows hides them for a moment.
    QTimer::singleShot(0, this, [this] {
        if (FCanvas && !isVisible())
            std::exchange(FCanvas, nullptr)->Spare();
    });
}

void TPlot::resizeEvent(QResizeEvent*)
{
    if (FCanvas) {
        FCanvas->setGeometry(rect());
        FCanvas->Redraw();
    }
    UpdateDrawingSize();
}

void TPlot::paintEvent(QPaintEvent*)
{
    if (FCanvas && FCanvas->isHidden())
        QPainter(this).drawImage(0, 0, FCanvas->Picture());
}

void TPlot::UpdateDrawingSize()
{
    // Before Qt shows another maximized window, it gives this one a size that nobody chose, with updates off.
    if (!FRenderer || !updatesEnabled())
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
    QWidget::changeEvent(Event);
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
