#pragma once

#include "core/MulticastEvent.h"

class TCurvePointsForm;
class TViewHost;

// The curves manager and the point-selection window. Each is created on first use, and is there while a view
// of its project is active, until the user closes it.
class TCurveWindows
{
public:
    explicit TCurveWindows(TViewHost& Host) : FHost(Host) {}
    ~TCurveWindows();
    Q_DISABLE_COPY_MOVE(TCurveWindows)

    // These two need an active view.
    void OnCurvesClick();
    void OnMeshPointClick();
    void FollowActiveView();

private:
    void UpdatePointList();
    void Follow(TCurvePointsForm& Form);

    TViewHost& FHost;
    TCurvePointsForm* FChartMainForm = nullptr;
    TCurvePointsForm* FFormSelectPoints = nullptr;
    bool FWantsPointList = false;
    TEventLink FPointSelectionChanged;
};
