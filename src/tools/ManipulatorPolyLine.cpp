#include "tools/ManipulatorPolyLine.h"

#include "documents/VisualizationData.h"
#include "model/DataModel.h"
#include "tools/ToolOverlay.h"

#include <QScopedValueRollback>

namespace {

// A hand that clicks moves the mouse by this many pixels.
constexpr int ClickTolerance = 2;

} // namespace

void TManipulatorPolyLine::Activate()
{
    TManipulatorPanRotate::Activate();
    if (!IsSuspension() || !FBackupPlotWorld)
        FBackupPlotWorld = Document().PlotWorld().Clone();
}

void TManipulatorPolyLine::DeActivate()
{
    TManipulatorPanRotate::DeActivate();
    FMousePoint.reset();
    if (!IsSuspension()) {
        FPoints.clear();
        RestoreCamera();
    }
    InvalidateOverlay();
    DoUpdate();
}

// The window and the scene may have changed their size meanwhile.
void TManipulatorPolyLine::RestoreCamera()
{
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

THitPlane TManipulatorPolyLine::HitPlane() const
{
    const TDataModel& Model = Document().DataModel();
    THitPlane Plane;
    if (Document().Is3D() && Model.Workplanes.Count() > 0)
        Plane.SetYPlane(Model.Workplanes.Levels().back());
    else if (Document().Is3D() && Model.GenInfo.IsYUP)
        Plane.SetYPlane(0);
    else
        Plane.SetZPlane(0);
    return Plane;
}

std::optional<TPolyLinePoint> TManipulatorPolyLine::PointAt(const QPoint& Pixel) const
{
    // The builder and the status bar set planes of their own.
    const QScopedValueRollback Plane(Document().PlotData().HitPlane, HitPlane());
    TOpenGLRenderer& Renderer = Document().Renderer();
    const std::optional<TSvkPoint> Point = Renderer.ClientToWorld(Pixel.x(), Pixel.y());
    if (!Point)
        return {};
    const auto Items = Renderer.PlotRecsAt(Pixel.x(), Pixel.y(), 1);
    return TPolyLinePoint{*Point,
                          Items.empty() ? T3DElemSide() : Items.front().ElemSide,
                          {double(Pixel.x()), double(Pixel.y()), 0}};
}

std::optional<TPolyLinePoint> TManipulatorPolyLine::PointAt(const TMouseState& Mouse) const
{
    return Mouse.Shift.testFlag(Qt::ShiftModifier) && !FPoints.empty() ? ConstrainToAxis(Mouse.Position)
                                                                       : PointAt(Mouse.Position);
}

std::optional<TPolyLinePoint> TManipulatorPolyLine::ConstrainToAxis(const QPoint& Pixel) const
{
    const TOpenGLRenderer& Renderer = Document().Renderer();
    const TSvkPoint& Last = FPoints.back().Point;
    const QPoint Start = Renderer.WorldToClient(Last).value_or(FStartMousePos);
    const bool IsHorizontal = std::abs(Pixel.y() - Start.y()) < std::abs(Pixel.x() - Start.x());
    auto Result = PointAt(IsHorizontal ? QPoint(Pixel.x(), Start.y()) : QPoint(Start.x(), Pixel.y()));

    // Whole pixels and the snap to nodes would leave the segment slightly askew in the model.
    const auto Origin = Renderer.ClientToWorldNoHit(0, 0);
    const auto Across = IsHorizontal ? Renderer.ClientToWorldNoHit(0, DrawingHeight())
                                     : Renderer.ClientToWorldNoHit(DrawingWidth(), 0);
    if (Result && Origin && Across) {
        const TSvkPoint Axis = (*Across - *Origin).Normalized();
        Result->Point = Result->Point - TSvkPoint::InProd(Result->Point - Last, Axis) * Axis;
    }
    return Result;
}

void TManipulatorPolyLine::AddPoint(const TPolyLinePoint& Point)
{
    FPoints.push_back(Point);
    InvalidateOverlay();
    DoCameraChanged();
}

void TManipulatorPolyLine::ClearPoints()
{
    FPoints.clear();
    InvalidateOverlay();
    DoCameraChanged();
}

void TManipulatorPolyLine::AddPointAt(const TMouseState& Mouse)
{
    const std::optional<TPolyLinePoint> Point = PointAt(Mouse);
    if (!Point)
        return;
    FMousePoint = Point->Point;
    AddPoint(*Point);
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
    TManipulatorUserIO::MouseDown(Button, Mouse);
    SetCursor(TToolCursor::PolyLine);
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

    const std::optional<TPolyLinePoint> Point = PointAt(Mouse);
    FMousePoint = Point ? std::optional(Point->Point) : std::nullopt;
    if (!FPoints.empty()) {
        InvalidateOverlay();
        DoCameraChanged();
    }
}

void TManipulatorPolyLine::MouseUp(const TMouseState& Mouse)
{
    const bool EndsDrag = FMouseButton == mmbLeft && !FPoints.empty() &&
                          (Mouse.Position - FStartMousePos).manhattanLength() > ClickTolerance;
    TManipulatorPanRotate::MouseUp(Mouse);
    if (EndsDrag)
        AddPointAt(Mouse);
}

void TManipulatorPolyLine::Paint()
{
    TPlotData& Scene = Document().PlotData();
    for (std::size_t Index = 0; Index < FPoints.size(); ++Index) {
        const TSvkPoint& Start = FPoints[Index].Point;
        const TSvkPoint End =
            Index + 1 < FPoints.size() ? FPoints[Index + 1].Point : FMousePoint.value_or(Start);
        if (Document().Is3D())
            AddToolPipe(Scene, Start, End, ToolRed);
        else
            MakeOverlay(Scene.AddLine(Start, End, ToolRed, Qt::SolidLine, 2, layerInteraction));
    }
}
