#pragma once

#include "charts/documents/ChartData.h"
#include "tables/model/TabelDataModel.h"

// The numbers of a chart: one table per curve, with step, x and y. Too many curves for that, such as those of
// a thousand steps, are one table.
class TTableDataCurves final : public TTabelDataModel
{
public:
    TTableDataCurves(TOutputProjectManager& ProjectManager, TChartData Data);

    // Not if the curves run over several.
    bool ShowsStep() const override;
    bool ShowsAllPhases() const override { return true; }

private:
    void CreateTables() override;
    void FillRows() override;
    void CreateColumns() override;

    const TChartData FData;
    std::vector<std::pair<const TChartData::TSeries*, TChartData::TPoint>> FJoined;
};
