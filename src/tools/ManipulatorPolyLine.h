#pragma once

#include "render/camera/PlotWorld.h"
#include "tools/CameraTools.h"
#include "tools/PickedPlace.h"

struct TPolyLinePoint
{
    TPickedPlace Place;
    QPoint ScreenPoint = {}; // in device pixels; unset for a point that was typed in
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
    const std::optional<TPickedPlace>& MousePlace() const { return FMousePlace; }

    std::vector<TPolyLinePoint> FPoints;
    int FMaxPoints = -1; // -1: any number

private:
    // Beside the model a click lands on the ground level. None where the line of sight does not meet that.
    std::optional<TPickedPlace> PlaceAt(const TMouseState& Mouse) const;
    std::optional<TPickedPlace> ConstrainToAxis(const QPoint& Pixel) const;
    void AddPointAt(const TMouseState& Mouse);
    void RestoreCamera();

    std::unique_ptr<TPlotWorld> FBackupPlotWorld;
    std::optional<TPickedPlace> FMousePlace;
};
