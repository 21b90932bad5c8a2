#pragma once

#include "charts/documents/ChartDocument.h"

// The temperatures along one heat pipe in the project's loaded step: temperature across, level upwards.
class THeatFlowCurves final : public TChartDocument
{
public:
    // Heatpipe counts from 0.
    THeatFlowCurves(TOutputProjectManager& ProjectManager, int Heatpipe);

    int Heatpipe() const { return FHeatpipe; }
    TChartData ChartData() const override;
    QStringList Notes() const override;

private:
    bool ShowsLoadedStep() const override { return true; }

    int FHeatpipe;
};
