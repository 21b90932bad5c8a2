#pragma once

#include "render/camera/PlotWorld.h"
#include "tools/CameraTools.h"

struct THitPlane;

struct TPolyLinePoint
{
    TSvkPoint Point;          // in the model
    T3DElemSide PlotRec = {}; // what was picked there, if anything
    TSvkPoint ScreenPoint;    // in pixels; NaN for a point that was typed in
};

// Base of the tools that collect a line of points: a left click adds one, a left drag two. With Shift a
// segment runs horizontally or vertically on the screen. The middle button, wheel and keys move the camera,
// which returns to where it was when the tool is left. A suspension keeps both points and camera.
class TManipulatorPolyLine : public TManipulatorPanRotate
{
public:
    using TManipulatorPanRotate::TManipulatorPanRotate;

    void Activate() override;
    void DeActivate() override;
    // The line so far, and a rubber band from its end to the mouse.
    void Paint() override;
    void MouseDown(TManMouseButton Button, const TMouseState& Mouse) override;
    void MouseMove(const TMouseState& Mouse) override;
    void MouseUp(const TMouseState& Mouse) override;

    bool IsValid() const { return FPoints.size() > 1; }

protected:
    // Called when the mouse has added point number FMaxPoints. It may open a modal dialog or leave the tool.
    virtual void Finish() = 0;

    // These two redraw the line.
    void AddPoint(const TPolyLinePoint& Point);
    void ClearPoints();
    // Where a click would put the next point, as of the last mouse event.
    const std::optional<TSvkPoint>& MousePoint() const { return FMousePoint; }

    std::vector<TPolyLinePoint> FPoints;
    int FMaxPoints = -1; // -1: any number

private:
    // Where a click beside the model lands: the ground level.
    THitPlane HitPlane() const;
    // None where the line of sight meets neither model nor hit plane.
    std::optional<TPolyLinePoint> PointAt(const TMouseState& Mouse) const;
    std::optional<TPolyLinePoint> PointAt(const QPoint& Pixel) const;
    std::optional<TPolyLinePoint> ConstrainToAxis(const QPoint& Pixel) const;
    void AddPointAt(const TMouseState& Mouse);
    void RestoreCamera();

    std::unique_ptr<TPlotWorld> FBackupPlotWorld;
    std::optional<TSvkPoint> FMousePoint;
};
