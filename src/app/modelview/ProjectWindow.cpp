/*
 * Shows the model in an OpenGL canvas and lets the mouse, wheel and keys move the camera. The
 * window filters the canvas's events, changes the document's camera and asks for a repaint, which
 * the renderer does from the scene. ReInitializeDisplay rebuilds that scene from the loaded step.
 * The same renderer picks what lies under the mouse, for the hint and for the point to zoom about.
 * PrepareClosing releases renderer, scene and camera, after which none of the handlers may use
 * them.
 */
#include "app/modelview/ProjectWindow.h"

#include "app/modelview/ProjectScene.h"
#include "core/text/Translate.h"
#include "materials/Material.h"
#include "model/mesh/SoilElem.h"
#include "project/OutputProjectManager.h"
#include "windows/ViewHost.h"

#include <QLocale>
#include <QMenu>
#include <QMouseEvent>
#include <QVBoxLayout>

// Forwards painting and resizing to the view. It asks IsClosed first, because the widget can
// outlive the renderer and camera that PrepareClosing takes away.
class TProjectWindow::TCanvas : public QOpenGLWidget
{
public:
    explicit TCanvas(TProjectWindow& View) : FView(View) {}

protected:
    // Qt paints immediately at every intermediate size; once is enough.
    void resizeEvent(QResizeEvent* Event) override
    {
        FIsResizing = true;
        QOpenGLWidget::resizeEvent(Event);
        FIsResizing = false;
        // Requests the one paint that replaces those suppressed during the resize.
        update();
    }
    void resizeGL(int, int) override
    {
        // The camera works in device pixels: a canvas of 800 by 600 at a ratio of 1.5 gives 1200
        // by 900.
        const QSize Size = this->size() * devicePixelRatio();
        if (!FView.IsClosed())
            FView.FCamera->SetDrawingSize(Size.width(), Size.height());
    }
    void paintGL() override
    {
        if (!FIsResizing && !FView.IsClosed())
            FView.FRenderer->Render(size() * devicePixelRatio(), devicePixelRatio());
    }

private:
    TProjectWindow& FView;
    bool FIsResizing = false;
};

TProjectWindow::TProjectWindow(TViewHost& Host, std::unique_ptr<TProjectDocument> Document)
    : TFrmMDIViewBase(Host, std::move(Document)),
      FCamera(&static_cast<TProjectDocument*>(VisualizationData())->PlotWorld()), FCanvas(new TCanvas(*this)),
      FViewMenu(new QMenu(TranslateText("&View"), this)),
      FProjectMenu(new QMenu(TranslateText("&Project"), this))
{
    SetViewDescription(TranslateText("Model view"));
    // The renderer keeps pointers to members of this window and to the document's camera, so it
    // must go before they do. Colours are looked up through the function when needed, which lets a
    // changed colour manager take effect without a new renderer.
    FRenderer = std::make_unique<TOpenGLRenderer>(
        TRenderedView{&FScene, FCamera, &FOutputSettings, &ProjectManager().RenderSettings(),
                      [this](int Index) { return ToTColor(ProjectManager().ColorManager().Color(Index)); }});

    FCommands.Add(*FViewMenu, {.Name = "mnuResetView",
                               .Text = TranslateText("&Reset view"),
                               .Shortcuts = {Qt::CTRL | Qt::Key_R},
                               .Icon = "reset-view",
                               .Run = [this] { ResetView(); }});
    FViewMenu->addSeparator();
    FViewMenu->addActions({Host.Command(THostCommand::SaveView), Host.Command(THostCommand::ShowSavedViews)});
    FViewMenu->addSeparator();
    FViewMenu->addAction(Host.Command(THostCommand::DisplayUnits));
    FModelTables.FillModelMenus(*FProjectMenu);

    auto* Layout = new QVBoxLayout(this);
    Layout->setContentsMargins({});
    Layout->addWidget(FCanvas);
    // Without tracking, moves would arrive only while a button is held, and the hint would not
    // follow the mouse.
    FCanvas->setMouseTracking(true);
    FCanvas->setFocusPolicy(Qt::StrongFocus);
    FCanvas->installEventFilter(this);
    setFocusProxy(FCanvas);
}

void TProjectWindow::Initialize()
{
    TFrmMDIViewBase::Initialize();
    ReInitializeDisplay();
}

void TProjectWindow::PrepareClosing()
{
    // The filter goes first, since its handlers use the camera and the renderer. The renderer
    // follows before the scene that it points to.
    FCanvas->removeEventFilter(this);
    FRenderer.reset();
    FScene.Clear();
    FCamera = nullptr;
}

QList<QAction*> TProjectWindow::ToolBarActions() const
{
    return {FCommands.Find("mnuResetView")};
}

std::vector<TPlacedMenu> TProjectWindow::Menus() const
{
    return {{mpView, FViewMenu}, {mpViewFurther, FProjectMenu}};
}

void TProjectWindow::ReInitializeDisplay()
{
    // Updates the bounds that the camera knows without resetting the zoom, so the user's view is
    // kept when the step changes.
    VisualizationData()->ReInitialize();
    if (ProjectManager().HasStep())
        BuildProjectScene(ProjectManager().DataModel(), ProjectManager().ColorManager(), FScene);
    else
        FScene.Clear();
    const QString Step = ProjectManager().GetPhaseStepDescription();
    setWindowTitle(ProjectManager().ProjectName() + (Step.isEmpty() ? Step : " - " + Step));
    Redraw();
}

void TProjectWindow::Redraw()
{
    FCanvas->update();
    Q_EMIT HintChanged({}); // something else may lie under the mouse now
}

void TProjectWindow::ResetView()
{
    FCamera->ResetZoom();
    Redraw();
}

QString TProjectWindow::HintAt(const QPoint& Position)
{
    // Mouse positions are in widget units, while picking expects device pixels.
    const QPoint Pixel = Position * FCanvas->devicePixelRatio();
    const auto Items = FRenderer->PlotRecsAt(Pixel.x(), Pixel.y());
    // The model must not be read while a step is loading or the views are held, so there is no
    // hint then.
    if (Items.empty() || ProjectManager().IsLoading() || ProjectManager().AreViewsHeld())
        return {};

    const TDataModel& Model = ProjectManager().DataModel();
    const TPickedPlotRec& Item = Items.front();
    // Only soil sides lead to a material here; for a structure the hint goes on without one.
    QString Hint = Item.ShortDescription;
    const TSvkMaterial* Material =
        Item.ElemSide.IsSoilSide() ? Model.MaterialOf(Model.Mesh.Element(Item.ElemSide.Elem - 1)) : nullptr;
    if (Material)
        Hint += "   " + Material->Identification();
    if (Item.WorldPoint) {
        // Converts a length from stored to displayed units: from m to mm the factor is 1000, so
        // 1.5 is shown as 1500.000.
        const double Factor =
            Model.GenInfo.StorageUnits.FactorTo(Model.GenInfo.PresentationUnits, {.Length = 1});
        const TSvkPoint Place = Factor * *Item.WorldPoint;
        QLocale Locale; // map coordinates need all their digits
        Locale.setNumberOptions(QLocale::OmitGroupSeparator);
        const auto Text = [&](double Value) { return Locale.toString(Value, 'f', 3); };
        Hint += "   (" + Text(Place.X) + "; " + Text(Place.Y);
        if (Model.GenInfo.Is3D)
            Hint += "; " + Text(Place.Z);
        Hint += ") " + Model.GenInfo.PresentationUnits.ProjectUnit(unLength);
    }
    return Hint;
}

void TProjectWindow::UpdateHint()
{
    Q_EMIT HintChanged(HintAt(FLastPosition));
}

void TProjectWindow::Drag(const QPoint& Position, Qt::MouseButtons Buttons, Qt::KeyboardModifiers Modifiers)
{
    const QPointF Way = Position - FLastPosition;
    // The way is a fraction of the canvas, so dragging 80 pixels across a width of 800 gives 0.1.
    // The maximum prevents a division by zero when the canvas has no size.
    const double X = Way.x() / std::max(1, FCanvas->width()), Y = Way.y() / std::max(1, FCanvas->height());
    // The left button rotates. With Shift, or with another button alone, the view is panned.
    if (Buttons & Qt::LeftButton && !(Modifiers & Qt::ShiftModifier))
        FCamera->Rotate(X, Y);
    else
        FCamera->Pan(X, Y);
    // Quickly as long as the view moves; lines and smooth edges come back when the button is released.
    FRenderer->SetQuality(rqLower);
    Redraw();
}

void TProjectWindow::EndDrag()
{
    // This also runs on each move without a button, so it repaints only if a drag had lowered the
    // quality. The paint comes later from the event loop and already finds the normal quality.
    if (FRenderer->Quality() == rqLower)
        FCanvas->update();
    FRenderer->SetQuality(rqNormal);
}

// Away from the user zooms in. What the mouse points at stays under it; with Shift, the middle of the view.
void TProjectWindow::Zoom(const QWheelEvent& Wheel)
{
    const QPoint Pixel = (Wheel.position() * FCanvas->devicePixelRatio()).toPoint();
    // Further wheel steps at the same pixel reuse the point. If something else has moved the
    // camera since, its transform differs from the stored one and the point is picked again.
    if (Pixel != FZoomed.Pixel || FZoomed.View != FCamera->ViewTransform()) {
        const auto Items = FRenderer->PlotRecsAt(Pixel.x(), Pixel.y());
        FZoomed.Pixel = Pixel;
        FZoomed.Point = Items.empty() ? std::nullopt : Items.front().WorldPoint;
        // Beside the model there is nothing to hit, so a substitute point is taken for this pixel.
        if (!FZoomed.Point)
            FZoomed.Point = FRenderer->ClientToWorldNoHit(Pixel.x(), Pixel.y());
    }
    FCamera->MouseWheel(-Wheel.angleDelta().y());
    // Zooming shifts the point on the screen; panning afterwards brings it back under the mouse.
    if (FZoomed.Point && !(Wheel.modifiers() & Qt::ShiftModifier))
        FCamera->PanPointTo(*FZoomed.Point, Pixel.x(), Pixel.y());
    // Stored after the pan, or the next wheel step would see a difference and pick again.
    FZoomed.View = FCamera->ViewTransform();
    Redraw();
}

void TProjectWindow::changeEvent(QEvent* Event)
{
    TFrmMDIViewBase::changeEvent(Event);
    if (Event->type() != QEvent::PaletteChange || IsClosed())
        return;
    ProjectManager().ColorManager().Assign(TColorManager()); // the background is the desktop's
    FCanvas->update();
}

bool TProjectWindow::eventFilter(QObject* Watched, QEvent* Event)
{
    switch (Event->type()) {
    case QEvent::MouseButtonPress:
        FLastPosition = static_cast<QMouseEvent*>(Event)->position().toPoint();
        return false;
    case QEvent::MouseMove: {
        const auto* Mouse = static_cast<QMouseEvent*>(Event);
        const QPoint Position = Mouse->position().toPoint();
        // Drag measures from the previous position, so FLastPosition may change only after it, but
        // before UpdateHint, which reads it.
        if (Mouse->buttons())
            Drag(Position, Mouse->buttons(), Mouse->modifiers());
        FLastPosition = Position;
        if (!Mouse->buttons()) {
            EndDrag(); // a window that opened meanwhile may have had the release
            UpdateHint();
        }
        return true;
    }
    case QEvent::MouseButtonRelease:
        EndDrag();
        return false;
    case QEvent::Wheel:
        Zoom(*static_cast<QWheelEvent*>(Event));
        return true;
    case QEvent::KeyPress: {
        const auto* Key = static_cast<QKeyEvent*>(Event);
        // Keys that the camera does not use go on to the base class.
        if (!FCamera->KeyDown(Key->key(), Key->modifiers()))
            break;
        Redraw();
        return true;
    }
    case QEvent::Leave:
        Q_EMIT HintChanged({});
        break;
    default:
        break;
    }
    return TFrmMDIViewBase::eventFilter(Watched, Event);
}
