#pragma once

#include "visualization/settings/ScaleFactorManager.h"
#include "widgets/PlacedDialog.h"

#include <functional>

class QButtonGroup;
class TSvkValueEdit;

// The scaling of one group of quantities: a tab of the scale dialog.
class TFrameScaleFactor : public QWidget
{
public:
    TFrameScaleFactor(TScaleFactorManager& Manager, TScaleGroup Group, bool IsTrueScalingPossible);
    // Takes over typed text; returns false, after a message, if it is no number.
    [[nodiscard]] bool ApplyText();
    void Apply();

private:
    TScalingType ScalingType() const;
    void ShowScalingType();
    void SetFactor(double Value);
    // Keeps the edit's value for when the user returns to this manual type.
    void RememberFactor();

    TScaleFactorManager& FManager;
    const TScaleGroup FGroup;
    const double FMaximum;
    std::array<double, stLogManualScaling + 1> FFactors; // by scaling type
    QButtonGroup* FTypes;                                // the ids are scaling types
    QWidget* FManualControls;
    TSvkValueEdit* FScaleFactor;
};

// The modal dialog "Scale factor". Apply and OK write to the manager; Cancel keeps what Apply wrote.
class TScaleFactorDialogForm : public TPlacedDialog
{
    Q_OBJECT
public:
    // One tab per group; without groups, for that of the display type. Apply calls ScaleChanged, OK does not.
    TScaleFactorDialogForm(QWidget* Owner, const TReportInformation& DisplayType,
                           TScaleFactorManager& Manager, std::function<void()> ScaleChanged,
                           TScaleGroupSet Groups);
    void accept() override;

private:
    [[nodiscard]] bool ApplyFrames();

    std::vector<TFrameScaleFactor*> FFrames;
};
