#pragma once

#include "catalogue/DisplayVocabulary.h"
#include "widgets/PlacedDialog.h"

class QCheckBox;

// The floating window that chooses which kinds of plastic points a plot shows.
class TFrmPlasticPointsDialog : public TPlacedDialog
{
    Q_OBJECT
public:
    // The flags say whether the project uses such soil models; only those have cap and hardening points.
    TFrmPlasticPointsDialog(QWidget* Owner, bool CamClay, bool Softening);
    void ReInitialize(bool CamClay, bool Softening);

    void SetPlasticPointsOptions(const TGeometryFlagSet& Flags);
    TGeometryFlagSet GetPlasticPointsOptions() const;

Q_SIGNALS:
    // The user clicked a check box.
    void OnChange();

private:
    bool FHasCamClay = false, FHasSoftening = false;
    QCheckBox *FStress, *FInaccurate;
    std::vector<QCheckBox*> FKinds;
    TGeometryFlagSet FGiven; // also of kinds whose box is disabled
};
