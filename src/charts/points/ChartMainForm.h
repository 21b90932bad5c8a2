#pragma once

#include "charts/points/CurvePointsForm.h"
#include "widgets/Commands.h"

class TGraphList;
class TViewHost;

// The curves manager: the saved charts of a project beside its curve points.
class TChartMainForm final : public TCurvePointsForm
{
    Q_OBJECT
public:
    explicit TChartMainForm(TViewHost& Host);

private:
    void ProjectChanged() override;
    TGraphList& Graphs() const;
    void ListCharts();
    void NewChart();
    void OpenChart();
    void DeleteChart();

    TViewHost& FHost;
    QListWidget* FCharts;
    TCommands FCommands{*this};
};
