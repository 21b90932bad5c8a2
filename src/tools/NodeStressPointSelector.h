#pragma once

#include "tools/CameraTools.h"

// A click on a node or stress point selects it for curves, or deselects it. A double click starts a search
// for the points near the mouse. While the tool is active, all nodes and stress points are visible.
class TManipulatorNodeStressPointSelector final : public TManipulatorPanRotate
{
public:
    static constexpr const char* Icon = "tool-curve-points";

    using TManipulatorPanRotate::TManipulatorPanRotate;
    QString IconName() const override { return Icon; }
    QString HintDescription() const override;

    void MouseDown(TManMouseButton Button, const TMouseState& Mouse) override;
    void MouseDoubleClick(TManMouseButton Button, const TMouseState& Mouse) override;

private:
    // Returns false when there is no point at the pixel.
    bool TogglePointAt(const QPoint& Pixel) const;
    std::vector<TEntityKind> ShownPoints() const override
    {
        return {TEntityKind::Node, TEntityKind::StressPoint};
    }
};
