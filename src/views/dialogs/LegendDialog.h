#pragma once

#include "catalogue/LegendMode.h"
#include "visualization/settings/LegendData.h"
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
    // Unit is that of the legend's values, as markup.
    TFrmLegendDialog(QWidget* Owner, const QString& Unit);

    void FillForm(TLegendMode LegendMode, const TLegendData& LegendData);
    void ReadLegendData(TLegendData& LegendData) const;
    void accept() override;

private:
    // Shows a maximum that is not above the minimum in red.
    bool CheckRange();

    QRadioButton *FAutomatic, *FManual;
    TSvkValueEdit *FMinimum, *FMaximum, *FIntervals, *FSelectedValue;
    QGroupBox *FSelected, *FColoring;
    QCheckBox* FGrayScale;
    double FOldSelectedValue = 0;
    int FColorMode = TLegendData::Rainbow;
};
