#pragma once

#include "tools/ManipulatorUserIO.h"

// The user drags a line, along which the contour lines are labelled. Fires OnFinished afterwards.
class TManipulatorScanline final : public TManipulatorUserIO
{
public:
    using TManipulatorUserIO::TManipulatorUserIO;
    QString IconName() const override { return QStringLiteral("tool-scanline"); }
    QString HintDescription() const override;
    QString MenuItem() const override { return QStringLiteral("mnuScanLine"); }

    void DeActivate() override;
    void Paint() override;
    void MouseDown(TManMouseButton Button, const TMouseState& Mouse) override;
    void MouseMove(const TMouseState& Mouse) override;
    void MouseUp(const TMouseState& Mouse) override;

private:
    std::optional<TSvkPoint> FWorldStartPoint, FMousePoint;
};
