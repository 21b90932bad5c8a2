#pragma once

#include "visualization/settings/LegendData.h"
#include "visualization/settings/LegendMode.h"
#include "widgets/PlacedDialog.h"

class QCheckBox;
class QGroupBox;
class QRadioButton;
class TSvkValueEdit;

// The modal dialog "Legend settings". Call FillForm, exec, and after OK ReadLegendData.
class TFrmLegendDialog : public TPlacedDialog
{
    Q_OBJECT
public:
    explicit TFrmLegendDialog(QWidget* Owner);

    void FillForm(TLegendMode LegendMode, double MaxDisplayedValue, double MinDisplayedValue,
                  const TLegendData& LegendData);
    void ReadLegendData(TLegendData& LegendData) const;
    void accept() override;

private:
    // Each moves its end of the range back when it has reached the other one.
    void CheckMinimum();
    void CheckMaximum();

    QRadioButton *FAutomatic, *FManual;
    TSvkValueEdit *FMinimum, *FMaximum, *FIntervals, *FSelectedValue;
    QGroupBox *FSelected, *FColoring;
    QCheckBox* FGrayScale;
    double FIncrement = 1;
    int FDefaultNumberIntervals = 0;
    int FColorMode = TLegendData::Rainbow;
};
