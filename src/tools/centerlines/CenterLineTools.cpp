/*
 * Lets the user draw a centre line by mouse or by typed coordinates, and change the radii of
 * existing segments by dragging or in a dialog. The drawing tool collects clicked and typed points
 * in one list, keeps the floating window in step with it and passes the updated positions on when
 * it finishes. The radii tool shares the selected segment and the display of the influence with
 * the builder, so each change there is followed by a redraw. FPointIndex tells whether a radius
 * drag is under way and which ends it changes.
 */
#include "tools/centerlines/CenterLineTools.h"

#include "core/math/Math3D.h"
#include "core/text/Translate.h"
#include "documents/forces/VisualizationDataSoilStructureForces.h"
#include "tools/centerlines/CenterLineDialogs.h"
#include "windows/MDIViewBase.h"

#include <QApplication>

// ---- Drawing a centre line ----

TManipulatorCenterLine::TManipulatorCenterLine(TVisualizationData& VisualizationData, QWidget& Owner)
    : TManipulatorPolyLine(VisualizationData), FOwner(Owner)
{
}

// Defined here because deleting the dialog through its smart pointer needs the complete type.
TManipulatorCenterLine::~TManipulatorCenterLine() = default;

QString TManipulatorCenterLine::HintDescription() const
{
    return TranslateText("Draw a centerline") + '\n' + TranslateText("Shift draws a perpendicular line");
}

void TManipulatorCenterLine::CreateDialog()
{
    FCSPointDialog = std::make_unique<TFrmCrossSectionPoint>(&FOwner);
    FLinks.push_back(FCSPointDialog->OnFinish.AddHandler([this] { Finish(); }));
    // The points are cleared first, so an aborted line finishes with an empty list.
    FLinks.push_back(FCSPointDialog->OnAbort.AddHandler([this] {
        ClearPoints();
        Finish();
    }));
    FLinks.push_back(FCSPointDialog->OnAddPoint.AddHandler([this](const TSvkPoint& Point) {
        // A typed point has no material under it, so its three positions are the same. After
        // AddPoint the size of the list is the index of the next point: with one point stored, the
        // window shows #2.
        AddPoint({TPickedPlace{.Drawn = Point, .Undeformed = Point, .Updated = Point}});
        FCSPointDialog->UpdateCoord(int(FPoints.size()), Point);
    }));
}

void TManipulatorCenterLine::Activate()
{
    TManipulatorPolyLine::Activate();
    if (!FCSPointDialog)
        CreateDialog();
    // The unit comes first, since UpdateCoord converts and rounds with its factor. If points are
    // left from before, the window starts at the last of them.
    FCSPointDialog->SetUnit(Document().DataModel().GenInfo);
    FCSPointDialog->UpdateCoord(int(FPoints.size()),
                                FPoints.empty() ? TSvkPoint() : *FPoints.back().Place.Updated);
    FCSPointDialog->show();
}

// The dialog is only hidden: one of its buttons may be what ends the tool.
void TManipulatorCenterLine::DeActivate()
{
    TManipulatorPolyLine::DeActivate();
    if (FCSPointDialog)
        FCSPointDialog->hide();
}

// Called after the base class has handled the mouse, so that the number and the position shown
// take a newly added point into account.
void TManipulatorCenterLine::TrackMouse()
{
    // While the user types there, the mouse is only on its way to a button.
    if (FCSPointDialog && QApplication::activeWindow() != FCSPointDialog.get() && MousePlace())
        FCSPointDialog->UpdateCoord(int(FPoints.size()), *MousePlace()->Updated);
}

bool TManipulatorCenterLine::KeyDown(int Key, Qt::KeyboardModifiers)
{
    const bool IsEnter = Key == Qt::Key_Return || Key == Qt::Key_Enter;
    if (IsEnter)
        Finish();
    return IsEnter;
}

void TManipulatorCenterLine::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    TManipulatorPolyLine::MouseDown(Button, Mouse);
    TrackMouse();
}

void TManipulatorCenterLine::MouseMove(const TMouseState& Mouse)
{
    TManipulatorPolyLine::MouseMove(Mouse);
    TrackMouse();
}

void TManipulatorCenterLine::MouseDoubleClick(TManMouseButton, const TMouseState&)
{
    Finish();
}

void TManipulatorCenterLine::Finish()
{
    std::vector<TSvkPoint> Points;
    std::ranges::transform(FPoints, std::back_inserter(Points),
                           [](const TPolyLinePoint& Point) { return *Point.Place.Updated; });
    DoFinished(Points);
}

// ---- Editing its radii ----

QString TManipulatorEditRadii::HintDescription() const
{
    return TranslateText("Edit radii") + '\n' +
           TranslateText("Double-click opens the segment's radii edit-dialog") + '\n' +
           TranslateText("Dragging immediately changes the segment's radii");
}

TVisualizationSoilStructureForces& TManipulatorEditRadii::Builder() const
{
    // The reference cast throws std::bad_cast for any other kind of document, so this tool can
    // only be used with soil structure forces.
    return dynamic_cast<TVisualizationDataSoilStructureForces&>(Document()).Builder();
}

void TManipulatorEditRadii::Redraw(TVisChangeModes Change) const
{
    Builder().Invalidate(Change);
    DoUpdate();
}

void TManipulatorEditRadii::Activate()
{
    TManipulatorPanRotate::Activate();
    Builder().FShowRadiiInfluence = true;
    FPointIndex = THandle::None;
    Redraw(vcmInteractionChanged);
}

void TManipulatorEditRadii::DeActivate()
{
    TManipulatorPanRotate::DeActivate();
    // During a suspension the influence stays visible; it is switched off when the tool really
    // ends.
    Builder().FShowRadiiInfluence = IsSuspension();
    Builder().FSelectedSegment = -1;
    // A drag with Shift has left the diagram behind.
    Redraw(std::exchange(FPointIndex, THandle::None) == THandle::None ? vcmInteractionChanged
                                                                      : vcmAllChanged);
}

// The soil and its diagram lie under the thin lines of a segment, so all records at the pixel count. The end
// of one segment's outline covers the centre line of the next, which is meant.
int TManipulatorEditRadii::SegmentAt(const QPoint& Pixel) const
{
    const TSvkPoint Point = PointAt(Pixel);
    // Starts one above the reach, so that the strict comparison still accepts a distance equal to
    // it. At a pixel ratio of 1 the limit is 5: a distance of 4 counts, 5 does not. Of equally
    // near segments the first one wins.
    int Nearest = -1, Least = TScreenSize::InPixels(Document(), TScreenSize::Reach) + 1;
    const std::span<const TCenterLineSegment> Segments = Builder().FCenterLines.Segments();
    for (int Index = 0; Index < std::ssize(Segments); ++Index) {
        // Clamping the share keeps the foot on the segment, so beyond an end the distance is
        // measured to that end point.
        const TSvkPoint Foot = TMath3D::Interpolate(Segments[Index].GetPoint(0), Segments[Index].GetPoint(1),
                                                    std::clamp(Segments[Index].ShareAt(Point), 0.0, 1.0));
        const auto At = Document().Renderer().WorldToClient(Foot);
        // A foot without a pixel position gets the distance Least, which fails the comparison and
        // skips the segment.
        if (const int Distance = At ? (*At - Pixel).manhattanLength() : Least; Distance < Least) {
            Least = Distance;
            Nearest = Index;
        }
    }
    if (Nearest >= 0)
        return Nearest;
    // With no centre line within reach, the first nearby record that belongs to a segment decides,
    // such as its outline.
    for (const TPickedPlotRec& Item : TPickedPlace::At(Document(), Pixel).Nearby)
        if (const int Segment = Builder().SegmentOf(Item.ElemSide); Segment >= 0)
            return Segment;
    return -1;
}

// Without the snap to nodes, which would make the radii jump.
TSvkPoint TManipulatorEditRadii::PointAt(const QPoint& Pixel) const
{
    return Document().Renderer().ClientToWorldNoHit(Pixel.x(), Pixel.y()).value_or(TSvkPoint());
}

void TManipulatorEditRadii::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    // Other buttons leave the selection alone. They pan or rotate, as does a left press beside all
    // segments, which also stores -1.
    const int Selected = Button == mmbLeft ? Builder().FSelectedSegment = SegmentAt(Mouse.Position) : -1;
    if (Selected < 0) {
        TManipulatorPanRotate::MouseDown(Button, Mouse);
        return;
    }
    // Goes past TManipulatorPanRotate, so that the drag changes radii without moving the view.
    TManipulatorUserIO::MouseDown(Button, Mouse);
    const double Share = Builder().FCenterLines.Segments()[Selected].ShareAt(PointAt(Mouse.Position));
    // The place along the segment chooses the handle: a share of 0.2 takes the start radius, 0.5
    // both and 0.8 the end radius. Shares of exactly one and two thirds take both.
    FPointIndex = Share < 1. / 3    ? THandle::StartRadius
                  : Share <= 2. / 3 ? THandle::BothRadii
                                    : THandle::EndRadius;
}

void TManipulatorEditRadii::DragRadii(const QPoint& Pixel)
{
    TCenterLineSegment& Segment = Builder().FCenterLines.Segments()[Builder().FSelectedSegment];
    const auto Across = [&](const TSvkPoint& Vector) { return TSvkPoint::InProd(Segment.Normal(), Vector); };
    // The side on which the drag began gives the sign, so pulling away from the line enlarges the
    // radius on either side. With a unit normal, moving from 2 to 3 gives +1, and moving from -2
    // to -3 gives -1 * -1 = +1.
    const double Side = Across(PointAt(FStartMousePos) - Segment.GetPoint(0)) < 0 ? -1 : 1;
    const double Growth = Side * Across(PointAt(Pixel) - PointAt(FPreviousMousePos));
    // With BothRadii both conditions hold and the two ends change by the same amount, which keeps
    // their difference.
    if (FPointIndex != THandle::EndRadius)
        Segment.SetRadius(0, Segment.GetRadius(0) + Growth);
    if (FPointIndex != THandle::StartRadius)
        Segment.SetRadius(1, Segment.GetRadius(1) + Growth);
    // With Shift only the interaction is redrawn during the drag; the release brings the full
    // redraw.
    Redraw(FShiftState.testFlag(Qt::ShiftModifier) ? vcmInteractionChanged : vcmAllChanged);
}

void TManipulatorEditRadii::MouseMove(const TMouseState& Mouse)
{
    if (Mouse.Position == FPreviousMousePos)
        return;
    if (FPointIndex != THandle::None) {
        // Must run before the base class handles the move: the growth is counted from
        // FPreviousMousePos, which has to be the position of the last move still.
        DragRadii(Mouse.Position);
        TManipulatorUserIO::MouseMove(Mouse);
        return;
    }
    TManipulatorPanRotate::MouseMove(Mouse);
    // The segment under the mouse is looked up only while no button is down; otherwise the
    // selection becomes -1. The exchange stores the new index and compares the old one, so a
    // redraw follows only when it changes.
    if (const int Segment = FMouseButton == mmbNone ? SegmentAt(Mouse.Position) : -1;
        Segment != std::exchange(Builder().FSelectedSegment, Segment))
        Redraw(vcmInteractionChanged);
}

void TManipulatorEditRadii::MouseUp(const TMouseState& Mouse)
{
    TManipulatorPanRotate::MouseUp(Mouse);
    // Ends a radius drag and redraws everything, which a drag with Shift has put off. A release
    // after panning skips this.
    if (std::exchange(FPointIndex, THandle::None) != THandle::None)
        Redraw(vcmAllChanged);
}

void TManipulatorEditRadii::MouseDoubleClick(TManMouseButton, const TMouseState& Mouse)
{
    const int Segment = SegmentAt(Mouse.Position);
    if (Segment < 0)
        return;
    const TKeepViewsOpen KeepOpen;
    // On OK the dialog has already written the radii to the segment, so only the redraw remains.
    // KeepOpen lives until the end of the function and thus for as long as the dialog runs.
    if (TFrmEditRadii(&FOwner, Document().DataModel().GenInfo, Builder().FCenterLines.Segments()[Segment])
            .exec() == QDialog::Accepted)
        Redraw(vcmAllChanged);
}
