#pragma once

#include "tools/CameraTools.h"
#include "tools/ShownPoints.h"

// A click on a node or stress point selects it for curves, or deselects it. A double click starts a search
// for the points near the mouse. While the tool is active, all nodes and stress points are visible.
class TManipulatorNodeStressPointSelector final : public TManipulatorPanRotate
{
public:
    static constexpr int Image = 10;

    using TManipulatorPanRotate::TManipulatorPanRotate;
    int ImageIndex() const override { return Image; }
    QString IconName() const override { return QStringLiteral("tool-curve-points"); }
    QString HintDescription() const override;

    void Activate() override;
    void DeActivate() override;
    void MouseDown(TManMouseButton Button, const TMouseState& Mouse) override;
    void MouseDoubleClick(TManMouseButton Button, const TMouseState& Mouse) override;

private:
    // Returns false when there is no point at the pixel.
    bool TogglePointAt(const QPoint& Pixel) const;

    TShownPoints FShownPoints;
};
