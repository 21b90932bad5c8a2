#pragma once

#include "charts/ChartWindow.h"
#include "charts/documents/VisualizationDataCurves.h"
#include "core/MulticastEvent.h"

struct TViewRequest;

// The window of a chart over steps. The chart and its changes go into the project's list at once, so that
// nothing is lost when the window closes. "Save chart" is there for one that was deleted from the list.
class TFrmChart final : public TChartWindow
{
    Q_OBJECT
public:
    TFrmChart(TViewHost& Host, TOutputProjectManager& ProjectManager, const TGraph& Graph);
    static std::unique_ptr<TFrmMDIViewBase> Create(TViewHost& Host, TOutputProjectManager& ProjectManager,
                                                   const TViewRequest& Request);

    void Initialize() override;
    void ReInitializeDisplay() override;
    const TGraph& Graph() const { return Curves().Graph(); }
    bool LegendActive() const { return Graph().Settings.LegendActive; }
    // Reads the values again only if the curves differ or steps were missed.
    void UpdateGraph(TGraph Graph);

    TViewPrintOptions PrintOptions() const override;

private:
    TVisualizationDataCurves& Curves() const { return static_cast<TVisualizationDataCurves&>(Document()); }
    QString Note() const override;
    bool IsSaved() const;
    void Keep();
    void EditSettings();

    TEventLink FListChanged; // the curves manager may delete the saved chart
};
