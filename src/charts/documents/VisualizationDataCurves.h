#pragma once

#include "charts/documents/ChartDocument.h"

// A chart over the steps of a project: a copy of its definition, and its values.
class TVisualizationDataCurves final : public TChartDocument
{
public:
    TVisualizationDataCurves(TOutputProjectManager& ProjectManager, TGraph Graph);

    const TGraph& Graph() const { return FGraph; }
    // Other curves need Initialize next, and so do those that were not read to the end.
    void SetGraph(TGraph Graph);
    // Puts the chart into the project's list.
    void Save();

    QString GetDescription() const override { return FGraph.Name(DataModel()); }
    void Initialize() override;
    TChartData ChartData() const override;
    QStringList Notes() const override;
    bool DependsOnUnits() const override;

private:
    // Whether a phase has steps without a file, and so without a point.
    bool LacksSteps() const;
    TChartData::TAxis AxisOf(TCurveSource TCurve::*Source) const;
    std::vector<int> BranchesOf(const TCurveValues::TSeries& Curve) const;
    QString NameOfBranch(int Branch) const;
    std::optional<std::size_t> StartOfPhase(std::size_t Step) const;

    TGraph FGraph;
    TCurveValues FValues;
};
