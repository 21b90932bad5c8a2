#pragma once

#include "documents/structures/VisualizationDataCSStructures.h"
#include "views/cuts/CutControls.h"
#include "views/structures/FrmVisualizationStructures.h"

// The window of structures on a cross section: diagrams along the lines in which a plane cuts them.
class TFormVisualizationCSStructures final : public TFrmVisualizationStructures
{
    Q_OBJECT
public:
    TFormVisualizationCSStructures(TViewHost& Host, std::unique_ptr<TVisualizationDataCSStructures> Document);

    TBaseCrossSection& Cut() const
    {
        return static_cast<TVisualizationDataCSStructures&>(Document()).CrossSectionData();
    }

    TViewPrintOptions PrintOptions() const override;
    void HandleTableReportInformationClicked(const TReportInformation& Entry) override;

private:
    void BuildManipulatorList() override;
    void InitializeControls() override;
    void AdjustMenuToCurrentView(TMenuVisibiltyData& Data) const override;
    // Points of the cut are no curve points.
    void OnPopupMenuPopup(QMenu&, const QPoint&) override {}

    TCutControls FCutControls{*this, Cut(), TCutControls::TListing::Private};
};
