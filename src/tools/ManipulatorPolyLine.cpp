/*
 * Collects points from left clicks and drags and draws the line through them, with a rubber band
 * to the mouse. Activate keeps a copy of the camera, which DeActivate puts back unless the tool is
 * only suspended. A left press, and the release that ends a left drag, go through PlaceAt and
 * AddPointAt, which calls Finish once the line is full. Other buttons are left to the inherited
 * camera control.
 */
#include "tools/ManipulatorPolyLine.h"

#include "documents/VisualizationData.h"
#include "tools/ToolOverlay.h"

void TManipulatorPolyLine::Activate()
{
    TManipulatorPanRotate::Activate();
    // A resumed tool keeps the copy from its real activation; a new one would lose the camera to
    // return to.
    if (!IsSuspension() || !FBackupPlotWorld)
        FBackupPlotWorld = Document().PlotWorld().Clone();
}

void TManipulatorPolyLine::DeActivate()
{
    TManipulatorPanRotate::DeActivate();
    FMousePlace.reset();
    if (!IsSuspension()) {
        FPoints.clear();
        RestoreCamera();
    }
    DoUpdate();
}

// The window and the scene may have changed their size meanwhile.
void TManipulatorPolyLine::RestoreCamera()
{
    // Moving the copy out leaves the member null, so a second call returns at once.
    const std::unique_ptr<TPlotWorld> Backup = std::move(FBackupPlotWorld);
    if (!Backup)
        return;
    TPlotWorld& World = Document().PlotWorld();
    Backup->SetDrawingSize(World.DrawingWidth(), World.DrawingHeight());
    Backup->SetBoundingBox(World.BoundingBox());
    World.Assign(*Backup);
    World.SetChanged(true);
    World.SetZoomChanged(true);
}

// ---- Points ----

std::optional<TPickedPlace> TManipulatorPolyLine::PlaceAt(const TMouseState& Mouse) const
{
    if (Mouse.Shift.testFlag(Qt::ShiftModifier) && !FPoints.empty())
        return ConstrainToAxis(Mouse.Position);
    TPickedPlace Place = TPickedPlace::At(Document(), Mouse.Position, TPickedPlace::GroundPlane);
    return Place.Drawn ? std::optional(std::move(Place)) : std::nullopt;
}

std::optional<TPickedPlace> TManipulatorPolyLine::ConstrainToAxis(const QPoint& Pixel) const
{
    const TOpenGLRenderer& Renderer = Document().Renderer();
    const TPickedPlace& Last = FPoints.back().Place;
    // Where the last point has no position on the screen, the pixel of the last press stands in.
    const QPoint Start = Renderer.WorldToClient(*Last.Drawn).value_or(FStartMousePos);
    // From (100, 100) to (180, 130) the differences are 80 and 30, so the segment is horizontal
    // and ends at (180, 100). Equal differences give a vertical one.
    const bool IsHorizontal = std::abs(Pixel.y() - Start.y()) < std::abs(Pixel.x() - Start.x());
    // The state passed here holds no Shift, so PlaceAt picks the pixel instead of calling back
    // into this method.
    auto Result = PlaceAt({IsHorizontal ? QPoint(Pixel.x(), Start.y()) : QPoint(Start.x(), Pixel.y())});

    // Whole pixels, the snap to nodes and the deformation would leave the segment slightly askew in the
    // model.
    const auto Origin = Renderer.ClientToWorldNoHit(0, 0);
    const auto Across = IsHorizontal ? Renderer.ClientToWorldNoHit(0, DrawingHeight())
                                     : Renderer.ClientToWorldNoHit(DrawingWidth(), 0);
    if (Result && Origin && Across) {
        // Axis is the screen direction at right angles to the segment. The loop removes the part
        // of the offset from the last point that runs along it: with Axis (0, 1, 0), an offset of
        // (5, 0.2, 0) becomes (5, 0, 0).
        const TSvkPoint Axis = (*Across - *Origin).Normalized();
        for (const auto Point : {&TPickedPlace::Drawn, &TPickedPlace::Undeformed, &TPickedPlace::Updated})
            *((*Result).*Point) -= TSvkPoint::InProd(*((*Result).*Point) - *(Last.*Point), Axis) * Axis;
    }
    return Result;
}

void TManipulatorPolyLine::AddPoint(const TPolyLinePoint& Point)
{
    FPoints.push_back(Point);
    DoCameraChanged();
}

void TManipulatorPolyLine::ClearPoints()
{
    FPoints.clear();
    DoCameraChanged();
}

void TManipulatorPolyLine::AddPointAt(const TMouseState& Mouse)
{
    FMousePlace = PlaceAt(Mouse);
    if (!FMousePlace)
        return;
    AddPoint({*FMousePlace, Mouse.Position});
    // The count never equals -1, so such a line has no limit. Finish comes last because it may
    // leave the tool.
    if (std::ssize(FPoints) == FMaxPoints)
        Finish();
}

// ---- The mouse ----

void TManipulatorPolyLine::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    if (Button != mmbLeft) {
        TManipulatorPanRotate::MouseDown(Button, Mouse);
        return;
    }
    // Bypasses TManipulatorPanRotate, so that a left drag draws a segment and does not become a
    // camera move.
    TManipulatorUserIO::MouseDown(Button, Mouse);
    SetCursor("tool-polyline");
    AddPointAt(Mouse);
}

void TManipulatorPolyLine::MouseMove(const TMouseState& Mouse)
{
    if (FMouseButton == mmbLeft)
        TManipulatorUserIO::MouseMove(Mouse);
    else
        TManipulatorPanRotate::MouseMove(Mouse);
    if (FMouseButton == mmbMiddle)
        return; // nothing is picked while the camera moves

    FMousePlace = PlaceAt(Mouse);
    if (!FPoints.empty()) {
        DoCameraChanged();
    }
}

void TManipulatorPolyLine::MouseUp(const TMouseState& Mouse)
{
    // Must be worked out before the inherited call, which resets the button. A release within
    // click distance adds nothing, as the press has already set that point.
    const bool EndsDrag = FMouseButton == mmbLeft && !FPoints.empty() &&
                          !TScreenSize::IsClick(Document(), FStartMousePos, Mouse.Position);
    TManipulatorPanRotate::MouseUp(Mouse);
    if (EndsDrag)
        AddPointAt(Mouse);
}

void TManipulatorPolyLine::Paint()
{
    TPlotData& Scene = Document().PlotData();
    for (std::size_t Index = 0; Index < FPoints.size(); ++Index) {
        const TSvkPoint& Start = *FPoints[Index].Place.Drawn;
        const TSvkPoint End = Index + 1 < FPoints.size() ? *FPoints[Index + 1].Place.Drawn
                              : FMousePlace              ? *FMousePlace->Drawn
                                                         : Start;
        if (Document().Is3D())
            AddToolPipe(Scene, Start, End, ToolRed);
        else
            MakeOverlay(Scene.AddLine(Start, End, layerInteraction, {.Color = ToolRed, .Width = 2}));
    }
}
