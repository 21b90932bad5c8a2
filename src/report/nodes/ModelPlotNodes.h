/*
 * Puts several pictures of the model into the report from a single catalogue entry. The base class
 * asks the virtual Plot() for a title, a key and flags, and derives from them the saved item, the
 * caption and the view that PrepareView sets up before drawing. A subclass therefore supplies
 * Plot(), and overrides the step rule where its picture follows the steps differently.
 */
#pragma once

#include "report/nodes/ReportInformationNode.h"

// The plots of the model itself. All are the connectivity plot, with another title and other flags.

class TMaterialsPlotReportBuilderNode : public TReportInformationReportBuilderNode
{
public:
    explicit TMaterialsPlotReportBuilderNode(TOutputProjectManager& ProjectManager);

    TReportItem Item() const override;
    bool IsEnabledIn(const TReportFlags& Flags) const override;
    QString GetDescription() const override;
    // With 3 selected steps the plot is written three times; with none this is false, so that the
    // plot still appears once, in the NoStep pass.
    bool IsStepDependent(int StepCount) const override { return StepCount != 0; }

protected:
    struct TPlot
    {
        const char* Title; // not yet translated
        // Must differ between these classes, since it alone tells their saved items apart.
        int Key;           // in saved selections
        TGeometryFlagSet Flags;
    };
    virtual TPlot Plot() const;
    void PrepareView(TVisibilityManager& Visibility, TDisplayManager& Display) const override;
};

class TConnectivityPlotSoilReportBuilderNode : public TMaterialsPlotReportBuilderNode
{
public:
    using TMaterialsPlotReportBuilderNode::TMaterialsPlotReportBuilderNode;

private:
    TPlot Plot() const override;
};

class TFixitiesPlotReportBuilderNode : public TMaterialsPlotReportBuilderNode
{
public:
    using TMaterialsPlotReportBuilderNode::TMaterialsPlotReportBuilderNode;

private:
    TPlot Plot() const override;
};

class TActiveLoadsPlotReportBuilderNode : public TMaterialsPlotReportBuilderNode
{
public:
    using TMaterialsPlotReportBuilderNode::TMaterialsPlotReportBuilderNode;

    // Without selected steps there is no pass to write in, so this plot is then left out.
    bool IsStepDependent(int) const override { return true; }

private:
    TPlot Plot() const override;
    void PrepareView(TVisibilityManager& Visibility, TDisplayManager& Display) const override;
};

class TClustersPlotReportBuilderNode : public TMaterialsPlotReportBuilderNode
{
public:
    using TMaterialsPlotReportBuilderNode::TMaterialsPlotReportBuilderNode;

    bool IsStepDependent(int) const override { return false; }

private:
    TPlot Plot() const override;
    QString GetImageDescription() const override { return GetDescription(); }
};

// The input nodes.
class TSigNodesPlotReportBuilderNode : public TClustersPlotReportBuilderNode
{
public:
    using TClustersPlotReportBuilderNode::TClustersPlotReportBuilderNode;

private:
    TPlot Plot() const override;
};
