#pragma once

#include "documents/forces/VisualizationDataForces.h"
#include "documents/forces/VisualizationDataSoilStructureForces.h"
#include "views/model/FrmVisualizationModel.h"

// The windows of the two views of forces. Neither has result menus.

// The visible soil as a free body.
class TFrmVisualizationForces final : public TFrmVisualizationModel
{
    Q_OBJECT
public:
    TFrmVisualizationForces(TViewHost& Host, std::unique_ptr<TVisualizationDataForces> Document);

    TScaleGroupSet GetScaleGroups() const override { return {sgForcesLoad, sgForcesForce}; }

private:
    void BuildManipulatorList() override;
    void InitializeControls() override;
    void AdjustMenuToCurrentView(TMenuVisibiltyData& Data) const override;
    void ShowForcesDialog();
    void ShowForcesTable();
};

// Structural forces in volumes: N, Q and M along the centre lines that the user draws.
class TFrmVisualizationSoilStructureForces final : public TFrmVisualizationModel
{
    Q_OBJECT
public:
    TFrmVisualizationSoilStructureForces(TViewHost& Host,
                                         std::unique_ptr<TVisualizationDataSoilStructureForces> Document);

    TVisualizationDataSoilStructureForces& ForcesDocument() const
    {
        return static_cast<TVisualizationDataSoilStructureForces&>(Document());
    }
    // Adds one centre line and returns to the default tool.
    void HandleAddPolyLine(std::span<const TSvkPoint> Points);

    TScaleGroupSet GetScaleGroups() const override { return {Document().DisplayManager().GetScaleGroup()}; }
    // It selects no structures.
    void HandleSelection() override {}

private:
    void BuildManipulatorList() override;
    void InitializeControls() override;
    void AdjustMenuToCurrentView(TMenuVisibiltyData& Data) const override;
};
