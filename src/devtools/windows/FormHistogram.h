#pragma once

#include "widgets/PlacedDialog.h"

#include <vector>

class QCheckBox;
class TSorvikChart;
class TSvkValueEdit;

// The distribution of a list of numbers as a bar chart.
class TFormHistogram : public TPlacedDialog
{
    Q_OBJECT
public:
    explicit TFormHistogram(QWidget* Owner);

    void SetValues(std::vector<double> Values);

    QSize sizeHint() const override { return {562, 390}; }

private:
    void UpdateBars();

    std::vector<double> FValues;
    TSorvikChart* FChart;
    QCheckBox* FCumulative;
    TSvkValueEdit* FNrBins;
};
