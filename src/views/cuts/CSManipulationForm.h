#pragma once

#include "crosssections/CrossSection.h"
#include "widgets/PlacedDialog.h"

class QCheckBox;
class QLabel;
class QSlider;
class TSvkValueEdit;

// The tool window that places a cut with a slider, and repeats it in layers. It changes the cut in place.
class TCrossectionManipulationForm : public TPlacedDialog
{
    Q_OBJECT
public:
    // The cut and the project's units must outlive it.
    TCrossectionManipulationForm(QWidget* Owner, TBaseCrossSection& CrossSectionData,
                                 const TGenInfo& Project);

    // Shows the cut as it is. Call it again when the active soil or the units have changed.
    void SetData();
    // After something else has moved the cut.
    void ShowLocation();
    // While it returns false, such as during loading, input is undone.
    std::function<bool()> CanChange = [] { return true; };

Q_SIGNALS:
    void Changed();

private:
    void Apply(const std::function<void()>& Change);
    void ShowSettings();
    double Range() const { return FBorders.Max - FBorders.Min; }
    void SetSliceCount(double Count) { FCrossSectionData.SetLayerDistance(Range() / Count); }
    void ApplyDistance();

    TBaseCrossSection& FCrossSectionData;
    const TGenInfo& FProject;
    TCutBorders FBorders;

    QSlider* FLocation;
    QCheckBox *FInfinite, *FMultiple;
    TSvkValueEdit *FSlices, *FDistance;
    QLabel* FDistanceUnit;
};
