#pragma once

#include "widgets/PlacedDialog.h"

#include <array>

class TDataModel;
class THingeSketch;
class TSvkValueEdit;
struct TEnergyGain;
struct TStructure;

// The small modal dialogs about structures that have no view of their own. They copy what they show, in
// display units.

// Does nothing for a connection of a 3D model.
void ShowHingeInformation(QWidget& View, const TDataModel& Model, const TStructure& Hinge);
// Does nothing unless the project shows results.
void ShowSpringForceInformation(QWidget& View, const TDataModel& Model, const TStructure& PointSupport);
void ShowEnergyGainInformation(QWidget& View, const TDataModel& Model);

// The sketch of a hinge point, and the values of the rotation spring that is selected in it.
class TPlateHingeDlg : public QDialog
{
    Q_OBJECT
public:
    // Hinge must have THingeFacts.
    TPlateHingeDlg(QWidget* Owner, const TDataModel& Model, const TStructure& Hinge);

private:
    void ShowValues();

    THingeSketch* FSketch;
    std::array<TSvkValueEdit*, 4> FEdits{}; // the last one is null without results
    double FForceFactor;
};

class TFrmSpringForceInformationDialog : public TPlacedDialog
{
    Q_OBJECT
public:
    TFrmSpringForceInformationDialog(QWidget* Owner, double SpringForce, const QString& ForceUnit);
};

class TFrmEnergyGainInformationDialog : public TPlacedDialog
{
    Q_OBJECT
public:
    TFrmEnergyGainInformationDialog(QWidget* Owner, const TEnergyGain& Gain, const QString& EnergyUnit,
                                    const QString& PowerUnit);
};
