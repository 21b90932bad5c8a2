#pragma once

#include "documents/structures/VisualizationDataStructures.h"
#include "views/window/FrmVisualization.h"

struct TStructureChoice;

// The window of a structures view: the forces and displacements of chosen structures, without the soil.
class TFrmVisualizationStructures : public TFrmVisualization
{
    Q_OBJECT
public:
    TFrmVisualizationStructures(TViewHost& Host, std::unique_ptr<TVisualizationDataStructures> Document);

    TVisualizationDataStructures& GetVisualizationData() const
    {
        return static_cast<TVisualizationDataStructures&>(Document());
    }
    // Its structures in the loaded step, for a table, a cut or a chart of them.
    TStructureChoice ShownStructures() const;
    // The same without hidden ones.
    TStructureChoice VisibleStructures() const;

    // Also empties the project's selection, from which the view was opened.
    void Initialize() override;
    void HandleTableReportInformationClicked(const TReportInformation& Entry) override;
    // Cuts the selected structures, or else all that this view shows.
    void HandleCreateCrossSection(const TCrossSectionPoints& Points) override;
    TNodeSelectionMode CurvePointSelectionMode() const override { return nsmPostCalcStructures; }
    bool CanDisplayScanline() const override { return GetVisualizationData().CanDisplayScanline(); }

protected:
    TFrmVisualizationStructures(TViewHost& Host, std::unique_ptr<TVisualizationDataStructures> Document,
                                std::span<const TMenuRule> MenuRules);

    void BuildManipulatorList() override;
    void InitializeControls() override;
    void AdjustMenuToCurrentView(TMenuVisibiltyData& Data) const override;
    void OnPopupMenuPopup(QMenu& Popup, const QPoint& Pixel) override;
    // The table of what is plotted.
    void OnTableClick();
};
