#pragma once

#include "core/MulticastEvent.h"
#include "curves/Graph.h"
#include "entities/states/VisibilityManager.h"
#include "project/views/StoredView.h"
#include "report/nodes/ReportBuilderNode.h"

// A stored plot or table, or a stored chart, which has steps of its own. The others are written once per
// selected step, as they look there; in the phase in which they were stored, they show their own step
// instead.
class TStoredViewReportBuilderNode : public TReportBuilderNode
{
public:
    TStoredViewReportBuilderNode(TStoredView View, TOutputProjectManager& ProjectManager)
        : StoredView(std::move(View)), FProjectManager(ProjectManager)
    {
    }

    const TStoredView StoredView;

    QString GetDescription() const override { return StoredView.Description(); }
    int GetImageId() const override { return imStoredView; }
    bool IsStepDependent(int) const override;
    std::int64_t GetNrRows(int StepCount) const override;
    std::int64_t GetNrImages(int StepCount) const override;
    void PrepareRun(const TLoadStep& LoadStep) override;
    void AddToReport(TReportResultData& Report, TReportType ReportType, int Step) override;

private:
    // -1 if the step of the view is gone.
    int StepToShow(int Selected) const;

    TOutputProjectManager& FProjectManager;
    TLoadStep FLoadStep; // of the present run
    // What the view shows in the project's present step; null if it is shown as stored.
    std::unique_ptr<TVisibilityManager> FVisibility;
    TEventLink FStepChanged;
    int FLostPlaces = 0; // in each step of the present run
};

// A saved chart, and a table for each of its curves.
class TCurveReportBuilderNode : public TReportBuilderNode
{
public:
    TCurveReportBuilderNode(TGraph Chart, TOutputProjectManager& ProjectManager)
        : Graph(std::move(Chart)), FProjectManager(ProjectManager)
    {
    }

    const TGraph Graph;
    bool IncludingTable = false;

    QString GetDescription() const override;
    int GetImageId() const override { return imChart; }
    std::int64_t GetNrRows(int StepCount) const override;
    std::int64_t GetNrImages(int StepCount) const override { return PassCount(StepCount); }
    void AddToReport(TReportResultData& Report, TReportType ReportType, int Step) override;

private:
    TOutputProjectManager& FProjectManager;
};

class TCurvesReportBuilderNode : public TReportBuilderNode
{
public:
    QString GetDescription() const override;
};
