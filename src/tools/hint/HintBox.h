#pragma once

#include "widgets/PlacedDialog.h"

class TInfoTree;
class TSorvikChart;
struct THitInformation;

// The floating window of the hint tool: a page of values and, below it, Mohr's circles. The window grows and
// shrinks by the height of the chart, so that the values stay where they are.
class TFormHintBox final : public TPlacedDialog
{
    Q_OBJECT
public:
    explicit TFormHintBox(QWidget* Owner);

    void ShowHitInformation(THitInformation Information);

protected:
    void hideEvent(QHideEvent* Event) override;

private:
    void SetChartShown(bool IsShown);

    TInfoTree* FTree;
    TSorvikChart* FChart;
};
