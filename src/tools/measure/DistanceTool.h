#pragma once

#include "entities/selection/NodeStressPoint.h"
#include "tools/CameraTools.h"

class QWidget;

// The user clicks two nodes or stress points; a window then shows their distance before and after
// deformation, and OnFinished fires. A press beside a point moves the camera. All nodes are visible
// meanwhile.
class TManipulatorDistanceMes final : public TManipulatorPanRotate
{
public:
    // Owner is the parent of the windows.
    TManipulatorDistanceMes(TVisualizationData& VisualizationData, QWidget& Owner);
    QString IconName() const override { return QStringLiteral("tool-distance"); }
    QString HintDescription() const override;
    QString MenuItem() const override { return QStringLiteral("mnuDistanceMeasurement"); }

    void Activate() override;
    void DeActivate() override;
    void Paint() override;
    void MouseDown(TManMouseButton Button, const TMouseState& Mouse) override;
    void MouseMove(const TMouseState& Mouse) override;
    void MouseUp(const TMouseState& Mouse) override;
    void MouseDoubleClick(TManMouseButton Button, const TMouseState& Mouse) override;

private:
    std::vector<TEntityKind> ShownPoints() const override { return {TEntityKind::Node}; }

    QWidget& FOwner;
    std::optional<TNodeStressPoint> FDistancePoint1;
    TSvkPoint FWorldStartPoint, FMousePoint; // the ends of the rubber band
};
