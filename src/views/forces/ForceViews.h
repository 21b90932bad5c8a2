#pragma once

#include "documents/forces/VisualizationDataForces.h"
#include "documents/forces/VisualizationDataSoilStructureForces.h"
#include "views/model/FrmVisualizationModel.h"

#include <QPointer>

class TFrmModelTable;

// What the windows of the two views of forces share: they show no result quantity.
class TFrmVisualizationWithoutResults : public TFrmVisualizationModel
{
public:
    // Refuses to switch the result type.
    void HandleCommand(const QString& Command, QString& Result) override;

protected:
    using TFrmVisualizationModel::TFrmVisualizationModel;

    void InitializeControls() override;
    void AdjustMenuToCurrentView(TMenuVisibiltyData& Data) const override;
};

// The visible soil as a free body.
class TFrmVisualizationForces final : public TFrmVisualizationWithoutResults
{
    Q_OBJECT
public:
    TFrmVisualizationForces(TViewHost& Host, std::unique_ptr<TVisualizationDataForces> Document);

    TScaleGroupSet GetScaleGroups() const override { return {sgForcesLoad, sgForcesForce}; }

private:
    void BuildManipulatorList() override;
    void InitializeControls() override;
    void ShowForcesDialog();
    void ShowForcesTable();

    QPointer<TFrmModelTable> FForcesTable;
    TEventLink FForcesChanged;
};

// Structural forces in volumes: N, Q and M along the centre lines that the user draws.
class TFrmVisualizationSoilStructureForces final : public TFrmVisualizationWithoutResults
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
};
