#pragma once

#include "charts/ChartWindow.h"

struct TViewRequest;

// The window of the temperatures along one heat pipe. It follows the project's step.
class TFrmHeatFlowCurves final : public TChartWindow
{
    Q_OBJECT
public:
    // Heatpipe counts from 0.
    TFrmHeatFlowCurves(TViewHost& Host, TOutputProjectManager& ProjectManager, int Heatpipe);
    // For the heat pipe that is asked for, or that of the first selected element.
    static std::unique_ptr<TFrmMDIViewBase> Create(TViewHost& Host, TOutputProjectManager& ProjectManager,
                                                   const TViewRequest& Request);

    void ReInitializeDisplay() override { ShowChart(); }
    TViewPrintOptions PrintOptions() const override { return {.Group = psgCurves}; }
};
