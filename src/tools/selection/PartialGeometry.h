#pragma once

#include "tools/CameraTools.h"

// In a model view, a left click with Ctrl, Shift or Alt hides soil or structures; any other press moves the
// camera. Fires OnFinished after each such click on soil or a structure.
class TManipulatorPartialGeometry final : public TManipulatorPanRotate
{
public:
    using TManipulatorPanRotate::TManipulatorPanRotate;
    QString IconName() const override { return QStringLiteral("tool-visibility"); }
    QString HintDescription() const override;

    void MouseDown(TManMouseButton Button, const TMouseState& Mouse) override;
    void MouseDoubleClick(TManMouseButton, const TMouseState&) override {}

private:
    void HideAt(const QPoint& Pixel, Qt::KeyboardModifiers Shift) const;
};
