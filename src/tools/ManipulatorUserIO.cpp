/*
 * Turns mouse input into camera moves and structure selection for one plot document. A press
 * records button, keys and position, a move updates the previous position, and a release or
 * deactivation clears the button. Derived tools can pass pixel differences to PanByPixels and
 * RotateByPixels, which change the camera and then report it through DoCameraChanged. The wheel
 * and the double click need no press before them.
 */
#include "tools/ManipulatorUserIO.h"

#include "documents/VisualizationData.h"
#include "entities/selection/SelectionManager.h"
#include "project/OutputProjectManager.h"
#include "tools/PickedPlace.h"
#include "tools/selection/StructureSelection.h"

#include <QApplication>

TManipulatorUserIO::TManipulatorUserIO(TVisualizationData& VisualizationData)
    : FVisualizationData(&VisualizationData),
      FDrawInteractive(VisualizationData.Visualization().OnDrawInteractive.AddHandler([this] {
          // The handler stays registered while the tool is inactive too, so it has to check
          // IsActive before it paints.
          const TVisChangeModesSet Changes = Document().Visualization().VisualizationChanged();
          if (IsActive() && Changes.Intersects({vcmAllChanged, vcmInteractionChanged}))
              Paint();
      }))
{
}

void TManipulatorUserIO::Activate()
{
    TManipulatorBase::Activate();
    if (const std::vector<TEntityKind> Points = ShownPoints(); !Points.empty())
        Document().VisibilityManager().ShowPoints(Points);
}

void TManipulatorUserIO::DeActivate()
{
    TManipulatorBase::DeActivate();
    // Points stay shown during a suspension. A tool that names none has not asked for them and
    // must not end their display.
    if (!IsSuspension() && !ShownPoints().empty())
        Document().VisibilityManager().EndShowingPoints();
    // Leaving in the middle of a drag has to restore the normal quality and redraw the overlay
    // itself. The button is tested here because it is cleared just below; the null tool has no
    // document to restore.
    if (FMouseButton != mmbNone && FVisualizationData) {
        Document().Renderer().SetQuality(rqNormal);
        InvalidateOverlay();
    }
    FMouseButton = mmbNone;
    FShiftState = {};
}

TVisualizationData& TManipulatorUserIO::Document() const
{
    Q_ASSERT(FVisualizationData);
    return *FVisualizationData;
}

int TManipulatorUserIO::DrawingWidth() const
{
    return Document().PlotWorld().DrawingWidth();
}

int TManipulatorUserIO::DrawingHeight() const
{
    return Document().PlotWorld().DrawingHeight();
}

void TManipulatorUserIO::InvalidateOverlay() const
{
    Document().Visualization().Invalidate(vcmInteractionChanged);
}

Qt::KeyboardModifiers TManipulatorUserIO::ShiftStateOf(Qt::KeyboardModifiers Modifiers)
{
    return Modifiers & (Qt::ShiftModifier | Qt::AltModifier | Qt::ControlModifier);
}

// ---- Dragging ----

void TManipulatorUserIO::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    FMouseButton = Button;
    FShiftState = ShiftStateOf(Mouse.Shift);
    FStartMousePos = FPreviousMousePos = Mouse.Position;
}

void TManipulatorUserIO::MouseMove(const TMouseState& Mouse)
{
    FPreviousMousePos = Mouse.Position;
}

void TManipulatorUserIO::MouseUp(const TMouseState&)
{
    FMouseButton = mmbNone;
    FShiftState = {};
}

void TManipulatorUserIO::PanByPixels(const QPoint& Delta)
{
    // A drawing without width or height would cause a division by zero below.
    if (Delta.isNull() || std::min(DrawingWidth(), DrawingHeight()) <= 0)
        return;
    // The camera takes fractions of the drawing: 50 pixels at a width of 800 are 0.0625.
    Document().PlotWorld().Pan(double(Delta.x()) / DrawingWidth(), double(Delta.y()) / DrawingHeight());
    DoCameraChanged();
}

void TManipulatorUserIO::RotateByPixels(const QPoint& Delta)
{
    if (Delta.isNull() || std::min(DrawingWidth(), DrawingHeight()) <= 0)
        return;
    Document().PlotWorld().Rotate(double(Delta.x()) / DrawingWidth(), double(Delta.y()) / DrawingHeight());
    DoCameraChanged();
}

// ---- The wheel ----

void TManipulatorUserIO::BackupZoom()
{
    constexpr int Pause = 400; // milliseconds between two gestures
    // The timer restarts at each step, so the pause counts from the previous one. Steps at 0, 300
    // and 600 ms store the zoom once, at 0; another at 1000 ms stores it again.
    const bool GoesOn = FSinceZoomStep.isValid() && FSinceZoomStep.elapsed() < Pause;
    FSinceZoomStep.start();
    if (!GoesOn)
        Document().PlotWorld().BackupZoom();
}

void TManipulatorUserIO::MouseWheel(int WheelDelta, const TMouseState& Mouse)
{
    if (!FVisualizationData || std::min(DrawingWidth(), DrawingHeight()) <= 0)
        return;
    BackupZoom();
    if (Mouse.Shift & Qt::ShiftModifier)
        Document().PlotWorld().MouseWheel(WheelDelta, QApplication::wheelScrollLines());
    else
        ZoomAbout(WheelDelta, Mouse.Position);
    DoCameraChanged();
}

void TManipulatorUserIO::ZoomAbout(int WheelDelta, const QPoint& Pixel)
{
    TPlotWorld& World = Document().PlotWorld();
    const TViewTransform Before = World.ViewTransform();
    // The anchor holds while the pixel and the camera are as the last step left them. A mouse
    // move, pan or rotation in between forces a new pick.
    if (World.Is3D() && (!FZoomAnchor || FZoomAnchor->Pixel != Pixel || FZoomAnchor->View != Before)) {
        const TPickedPlace Place = TPickedPlace::At(Document(), Pixel);
        // Where the pick finds no item, a point computed without a hit is used. It may be missing,
        // and then the correction at the end is skipped.
        FZoomAnchor = TZoomAnchor{
            Pixel, Before,
            Place.Item ? Place.Drawn : Document().Renderer().ClientToWorldNoHit(Pixel.x(), Pixel.y())};
    }

    // Brings the place under the mouse to the centre, zooms there and goes back. At pixel 200 of a
    // width of 800, X is 0.25: a pan to the right by a quarter of the width.
    const double X = 0.5 - double(Pixel.x()) / DrawingWidth(), Y = 0.5 - double(Pixel.y()) / DrawingHeight();
    World.Pan(X, Y);
    World.MouseWheel(WheelDelta, QApplication::wheelScrollLines());
    World.Pan(-X, -Y);
    if (!World.Is3D())
        return;

    // In perspective a pan is exact at one depth only, so what the mouse points at would drift away.
    if (const auto Seen = FZoomAnchor->Point ? Before.Project(*FZoomAnchor->Point) : std::nullopt)
        World.PanPointTo(*FZoomAnchor->Point, Seen->X, Before.Height - Seen->Y);
    // Taken after the correction, so that the next step at this pixel finds the view unchanged and
    // keeps the anchor.
    FZoomAnchor->View = World.ViewTransform();
}

// ---- Selecting structures ----

void TManipulatorUserIO::MouseDoubleClick(TManMouseButton Button, const TMouseState& Mouse)
{
    if (Button != mmbLeft || !FVisualizationData || Document().ProjectManager().IsLoading())
        return;
    // Without a structure nearby, the selection is cleared only if nothing at all was drawn within
    // the pick radius; a double click on some other item leaves it alone.
    if (const auto Item = StructureNear(Document(), Mouse.Position)) {
        if (SelectStructure(*Item, ShiftStateOf(Mouse.Shift)))
            DoSelection();
    } else if (Document()
                   .Renderer()
                   .PlotRecsAt(Mouse.Position.x(), Mouse.Position.y(),
                               TScreenSize::InPixels(Document(), TScreenSize::PickRadius))
                   .empty())
        Document().ProjectManager().SelectionManager().RemoveAllElements();
}

bool TManipulatorUserIO::SelectStructure(const T3DElemSide& Item, Qt::KeyboardModifiers Shift) const
{
    TSelectionManager& Selection = Document().ProjectManager().SelectionManager();
    // These kinds replace the selection whatever keys are held, and are added as they are, without
    // looking up a TStructure.
    if (Item.Side == esPointSupport || Item.Side == esFixedNodeAnchor || Item.Side == esHingePoint) {
        Selection.RemoveAllElements();
        Selection.AddElement(Item);
        return true;
    }
    const TStructure* Structure = Item.IsStructure() ? StructureOf(Document().DataModel(), Item) : nullptr;
    if (!Structure)
        return false;

    // Here the whole SmallGroup replaces the selection and the held keys are ignored; for other
    // structures SelectClickedStructure receives them.
    if (Item.Side == esHeatpipe) {
        Selection.RemoveAllElements();
        Selection.SelectStructuralElementGroup(Structure->SmallGroup, false);
    } else {
        SelectClickedStructure(Selection, *Structure, Shift);
    }
    return true;
}
