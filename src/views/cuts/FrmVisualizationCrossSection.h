#pragma once

#include "documents/cuts/VisualizationDataCrossSection.h"
#include "views/cuts/CutControls.h"
#include "views/window/FrmVisualization.h"

#include <QPointer>

class TCrossectionManipulationForm;

// The window of a cut through the soil. While it is open, the model views show where the cut lies.
class TFrmVisualizationCrossSection : public TFrmVisualization
{
    Q_OBJECT
public:
    TFrmVisualizationCrossSection(TViewHost& Host, std::unique_ptr<TVisualizationDataCrossSection> Document);

    TVisualizationDataCrossSection& GetVisualizationData() const
    {
        return static_cast<TVisualizationDataCrossSection&>(Document());
    }
    TBaseCrossSection& Cut() const { return GetVisualizationData().CrossSectionData(); }
    int CrossSectionNumber() const { return Cut().CrossSectionNumber(); }

    // Selected plates, walls, interfaces and geogrids open in a view of the same cut.
    void HandleSelection() override;
    // The whole structures.
    void OnStructuresClick() override { Commands().HandleStructureAction(); }
    void ReInitializeDisplay() override;
    void PrepareClosing() override;
    // Names the cut, and the height of a horizontal one: its picture shows neither.
    TViewPrintOptions PrintOptions() const override;

protected:
    void BuildManipulatorList() override;
    void InitializeControls() override;
    void AdjustMenuToCurrentView(TMenuVisibiltyData& Data) const override;

private:
    void BindStructureItems();
    void ShowManipulationForm();
    void ShowTable();
    void ShowCurves();

    TCutControls FCutControls{*this, Cut(), TCutControls::TListing::Published};
    QPointer<TCrossectionManipulationForm> FCrossectionManipulationForm; // one of the floating dialogs
    TEventLink FCutMoved;
};
