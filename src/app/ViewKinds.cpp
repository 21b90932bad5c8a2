#include "app/AppViewFactory.h"
#include "catalogue/ReportCatalogue.h"
#include "charts/FormCSCurves.h"
#include "charts/FrmChart.h"
#include "charts/FrmHeatFlowCurves.h"
#include "documents/VisibleSoil.h"
#include "project/OutputProjectManager.h"
#include "tables/cuts/TableDataCSStructures.h"
#include "tables/cuts/TableDataCrossSection.h"
#include "tables/cuts/TableDataSoilStructureForces.h"
#include "tables/results/TableDataHeatpipes.h"
#include "tables/results/TableDataModel.h"
#include "tables/results/TableDataStructures.h"
#include "tableviews/ResultTableWindow.h"
#include "views/cuts/FrmVisualizationCrossSection.h"
#include "views/forces/ForceViews.h"
#include "views/model/FrmVisualizationModel.h"
#include "views/structures/FormVisualizationCSStructures.h"
#include "views/workplane/FrmVisualizationWorkplane.h"
#include "visualization/settings/DisplayManager.h"

// One row per kind of view. A kind without a row is in no menu, and its stored views are kept but not listed.

namespace {

auto CreateModelDocument(TOutputProjectManager& Project, const TViewRequest& Request)
{
    return std::make_unique<TVisualizationDataModel>(Project, Request.DisplayManager, Request.DisplayType);
}

TModelComponentSet ElementTypesOf(TOutputProjectManager& Project, const TViewRequest& Request)
{
    TModelComponentSet Kinds;
    Request.Structures.Types.ForEach(
        [&](TStructureType Type) { Kinds.Include(StructureTypeToElementType(Type)); });
    return Kinds.IsEmpty() ? Project.SelectionManager().GetSelectedElementTypes() : Kinds;
}

auto CreateWorkplaneDocument(TOutputProjectManager& Project, const TViewRequest& Request)
{
    return std::make_unique<TVisualizationDataWorkplane>(Project, Request.WorkPlane, Request.DisplayManager,
                                                         Request.DisplayType);
}

auto CreateForcesDocument(TOutputProjectManager& Project, const TViewRequest& Request)
{
    return std::make_unique<TVisualizationDataForces>(Project, Request.DisplayManager);
}

auto CreateCenterLinesDocument(TOutputProjectManager& Project, const TViewRequest& Request)
{
    return std::make_unique<TVisualizationDataSoilStructureForces>(
        Project, Request.DisplayManager, dynamic_cast<const TVisualizationData*>(Request.Parent));
}

auto CreateCenterLinesTable(TOutputProjectManager& Project, const TViewRequest& Request)
{
    const auto& View = dynamic_cast<const TVisualizationDataSoilStructureForces&>(*Request.Parent);
    auto Table = std::make_unique<TTableDataSoilStructureForces>(Project);
    Table->TakeFrom(View.VisibilityManager(), View.Builder().FCenterLines);
    return Table;
}

const TReportInformation& EntryOf(const TViewRequest& Request)
{
    return Request.DisplayType ? *Request.DisplayType : Request.DisplayManager->DisplayType();
}

std::unique_ptr<TTableDataModel> CreateModelTable(TOutputProjectManager& Project, const TViewRequest& Request)
{
    return std::make_unique<TTableDataModel>(Project, Request.SoilElements, EntryOf(Request));
}

// The arguments of a cut precede those that name the structures.
template <typename TTable, typename... TCutArgs>
std::unique_ptr<TTable> TableOfStructures(TOutputProjectManager& Project, const TViewRequest& Request,
                                          const TCutArgs&... CutArgs)
{
    return std::make_unique<TTable>(Project, CutArgs..., Request.Structures.Indices,
                                    ElementTypesOf(Project, Request), EntryOf(Request));
}

auto CreateStructuresTable(TOutputProjectManager& Project, const TViewRequest& Request)
{
    auto Table = TableOfStructures<TTableDataStructures>(Project, Request);
    if (!Request.Structures.Indices && !Request.Structures.Types.IsEmpty())
        Table->ListAll();
    return Table;
}

auto CreateCSStructuresTable(TOutputProjectManager& Project, const TViewRequest& Request)
{
    return TableOfStructures<TTableDataCSStructures>(Project, Request, Request.CrossSectionPoints,
                                                     Request.CrossSectionNumber);
}

auto CreateCutTable(TOutputProjectManager& Project, const TViewRequest& Request)
{
    auto Table = std::make_unique<TTableDataCrossSection>(Project, Request.CrossSectionPoints,
                                                          Request.DisplayManager->Parameter,
                                                          Request.CrossSectionNumber, EntryOf(Request));
    if (const auto* Plot = dynamic_cast<const TVisualizationDataCrossSection*>(Request.Parent))
        Table->FollowView(Plot->CrossSectionData(), VisibleSoilElements(*Plot, true));
    return Table;
}

auto CreateCutDocument(TOutputProjectManager& Project, const TViewRequest& Request)
{
    return std::make_unique<TVisualizationDataCrossSection>(Project, Request.DisplayManager,
                                                            Request.CrossSectionPoints);
}

std::unique_ptr<TFrmMDIViewBase> CreateHeatpipeTable(TViewHost& Host, TOutputProjectManager& Project,
                                                     const TViewRequest&)
{
    return std::make_unique<TFrmResultTable>(Host, std::make_unique<TTableDataHeatpipes>(Project));
}

// Where there are results, a new view of structures shows them, and not the mesh of the view that it is
// opened from.
template <typename TDocument> std::unique_ptr<TDocument> WithResults(std::unique_ptr<TDocument> Document)
{
    TDisplayManager& Display = Document->DisplayManager();
    const TOutputProjectManager& Project = Document->ProjectManager();
    if (Display.DisplayType().ID == riConnectivityPlot &&
        (Project.CallType() == catCalculationResults ||
         Project.CallType() == catPreviewIntermediateResults) &&
        Project.ResultData().IsContourTypePresent(ctUtot))
        Display.SetDisplayType(ReportCatalogue()[riTotalDisplacements]);
    return Document;
}

auto CreateStructuresDocument(TOutputProjectManager& Project, const TViewRequest& Request)
{
    return WithResults(std::make_unique<TVisualizationDataStructures>(
        Project, Request.DisplayManager, ElementTypesOf(Project, Request), Request.Structures.Indices));
}

auto CreateCSStructuresDocument(TOutputProjectManager& Project, const TViewRequest& Request)
{
    return WithResults(std::make_unique<TVisualizationDataCSStructures>(
        Project, Request.DisplayManager, ElementTypesOf(Project, Request), Request.Structures.Indices, 0,
        Request.CrossSectionPoints));
}

template <typename TDocument> constexpr TViewKindRow CurvesView(TViewKind Kind)
{
    return StorableView<TDocument, TFormCSCurves, TFormCSCurves::CreateDocument<TDocument>>(Kind);
}

constexpr TViewKindRow Rows[] = {
    StorableView<TVisualizationDataModel, TFrmVisualizationModel, CreateModelDocument>(TViewKind::Model),
    StorableView<TVisualizationDataStructures, TFrmVisualizationStructures, CreateStructuresDocument>(
        TViewKind::Structures),
    StorableView<TVisualizationDataCSStructures, TFormVisualizationCSStructures, CreateCSStructuresDocument>(
        TViewKind::CSStructures),
    StorableView<TTableDataModel, TFrmResultTable, CreateModelTable>(TViewKind::ModelTable),
    StorableView<TTableDataStructures, TFrmTableStructures, CreateStructuresTable>(
        TViewKind::StructuresTable),
    StorableView<TVisualizationDataCrossSection, TFrmVisualizationCrossSection, CreateCutDocument>(
        TViewKind::CrossSection),
    StorableView<TTableDataCrossSection, TFrmResultTable, CreateCutTable>(TViewKind::CrossSectionTable),
    StorableView<TTableDataCSStructures, TFrmResultTable, CreateCSStructuresTable>(
        TViewKind::CSStructuresTable),
    {TViewKind::HeatpipeTable, CreateHeatpipeTable},
    StorableView<TVisualizationDataWorkplane, TFrmVisualizationWorkplane, CreateWorkplaneDocument>(
        TViewKind::Workplane),
    StorableView<TVisualizationDataForces, TFrmVisualizationForces, CreateForcesDocument>(TViewKind::Forces),
    StorableView<TVisualizationDataSoilStructureForces, TFrmVisualizationSoilStructureForces,
                 CreateCenterLinesDocument>(TViewKind::SoilStructureForces),
    StorableView<TTableDataSoilStructureForces, TFrmResultTable, CreateCenterLinesTable>(
        TViewKind::SoilStructureForcesTable),
    {TViewKind::Chart, TFrmChart::Create},
    {TViewKind::HeatpipeCurves, TFrmHeatFlowCurves::Create},
    CurvesView<TVisualizationDataCSCurves>(TViewKind::CSCurves),
    CurvesView<TVisualizationDataStructureCurves>(TViewKind::StructureCurves),
    CurvesView<TVisualizationDataStructureCSCurves>(TViewKind::StructureCSCurves),
};

} // namespace

std::span<const TViewKindRow> ViewKinds()
{
    return Rows;
}
