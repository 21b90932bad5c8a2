#include "report/nodes/ModelPlotNodes.h"

#include "catalogue/ReportCatalogue.h"
#include "core/text/Translate.h"
#include "entities/states/VisibilityManager.h"
#include "visualization/settings/DisplayManager.h"

// The plots share one entry of the catalogue, so saved selections tell them apart by a key in the place of
// the plot type. The keys are part of the file format.

auto TConnectivityPlotSoilReportBuilderNode::Plot() const -> TPlot
{
    return {"Connectivity plot", 0, {gfClusterNumbers}};
}

auto TMaterialsPlotReportBuilderNode::Plot() const -> TPlot
{
    return {"Materials plot", 101, {gfGroupClusters, gfMaterialNumbers}};
}

auto TFixitiesPlotReportBuilderNode::Plot() const -> TPlot
{
    return {"Fixities plot", 102, {gfGroupClusters, gfFixities}};
}

auto TActiveLoadsPlotReportBuilderNode::Plot() const -> TPlot
{
    return {"Active loads plot", 103, {gfGroupClusters}};
}

auto TClustersPlotReportBuilderNode::Plot() const -> TPlot
{
    return {"Clusters plot", 104, {gfGroupClusters, gfClusterNumbers}};
}

auto TSigNodesPlotReportBuilderNode::Plot() const -> TPlot
{
    return {"Input nodes plot", 105, {gfGroupClusters, gfInputNodes, gfInputNodeNumbers}};
}

TMaterialsPlotReportBuilderNode::TMaterialsPlotReportBuilderNode(TOutputProjectManager& ProjectManager)
    : TReportInformationReportBuilderNode(ReportCatalogue()[riConnectivityPlot], ptNone, ProjectManager,
                                          fsSoil)
{
}

TReportItem TMaterialsPlotReportBuilderNode::Item() const
{
    return {ID(), TPlotType(Plot().Key), StructureType};
}

// Older selections have one item for all of these plots.
bool TMaterialsPlotReportBuilderNode::IsEnabledIn(const TReportFlags& Flags) const
{
    return Flags.IsEnabled(Flags.IsListed(Item()) ? Item() : TReportInformationReportBuilderNode::Item());
}

QString TMaterialsPlotReportBuilderNode::GetDescription() const
{
    return TranslateText(Plot().Title);
}

void TMaterialsPlotReportBuilderNode::PrepareView(TVisibilityManager&, TDisplayManager& Display) const
{
    TReportInformation Renamed = FReportInformation;
    Renamed.DescriptionText = Plot().Title;
    Display.SetDisplayType({}); // it ignores an entry with the ID that it has
    Display.SetDisplayType(Renamed);

    const TGeometryFlagSet Replaced{gfElementNumbers,  gfClusterNumbers, gfClusterSubClusterNumbers,
                                    gfElementContours, gfGroupClusters,  gfElementDeformationContours,
                                    gfMaterialNumbers};
    Display.FlagManager().ReplaceGeometryFlags(Replaced | Plot().Flags, Plot().Flags);
}

void TActiveLoadsPlotReportBuilderNode::PrepareView(TVisibilityManager& Visibility,
                                                    TDisplayManager& Display) const
{
    TMaterialsPlotReportBuilderNode::PrepareView(Visibility, Display);
    Visibility.Visibilities.SetStateByClass(TEntityClass::StructureLoadEntityAdapter, true);
}
