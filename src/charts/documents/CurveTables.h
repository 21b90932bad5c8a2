#pragma once

#include "charts/documents/ChartData.h"
#include "tables/model/TabelDataModel.h"

// The numbers of a chart: one table per curve, with step, x and y. Too many curves for that, such as those of
// a thousand steps, are one table.
class TTableDataCurves final : public TTabelDataModel
{
public:
    // Notes on what the curves lack are part of every caption.
    TTableDataCurves(TOutputProjectManager& ProjectManager, TChartData Data, QStringList Notes = {});

    // Not if the curves run over several.
    bool ShowsStep() const override;
    bool ShowsAllPhases() const override { return true; }

private:
    void CreateTables() override;
    void FillRows() override;
    void CreateColumns() override;

    QString WithNotes(const QString& Title) const { return (QStringList(Title) + FNotes).join(" - "); }

    const TChartData FData;
    const QStringList FNotes;
    std::vector<std::pair<const TChartData::TSeries*, TChartData::TPoint>> FJoined;
};
