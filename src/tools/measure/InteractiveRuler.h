#pragma once

#include "tools/CameraTools.h"
#include "tools/PickedPlace.h"

// The black and white pieces of a ruler: piece c runs from c * Tick to (c + 1) * Tick.
struct TRulerScale
{
    double Tick = 0;
    int First = 0, Last = -1; // no pieces

    // Five pieces of a round size on each side of 0 that has values; none for a range of just 0.
    static TRulerScale Of(double MinValue, double MaxValue);
};

// Draws a scale bar through the diagram of the structure or cut under the mouse, with the value there.
class TManipulatorIRuler final : public TManipulatorPanRotate
{
public:
    using TManipulatorPanRotate::TManipulatorPanRotate;
    QString IconName() const override { return QStringLiteral("tool-ruler"); }
    QString HintDescription() const override;

    void Activate() override;
    void DeActivate() override;
    void Paint() override;
    void MouseMove(const TMouseState& Mouse) override;
    void MouseUp(const TMouseState& Mouse) override;

private:
    void AddLabel(const TSvkPoint& Point, double Value, Qt::Alignment Alignment) const;

    TPickedPlace FPlace;
};
