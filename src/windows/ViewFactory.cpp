/*
 * Turns the wish to open a plot, table or chart into a TViewRequest and hands it to AddView, which
 * the application implements. Each method sets the fields that its kind needs and leaves the rest
 * at their defaults, which carry meanings of their own, such as the selected structures or all
 * soil elements. Some methods first check the selection or fill in what the caller left open.
 * Nothing is kept between calls.
 */
#include "windows/ViewFactory.h"

#include "catalogue/ReportCatalogue.h"
#include "crosssections/StructureCut.h"
#include "entities/selection/SelectionManager.h"
#include "project/OpenCuts.h"
#include "project/OutputProjectManager.h"
#include "windows/MDIViewBase.h"

namespace {

// Returns an address because DisplayType is a pointer, in which null stands for whatever the
// display manager shows.
const TReportInformation* Entry(TFixedReportInformation ID)
{
    return &ReportCatalogue()[ID];
}

// Gives -1 both when no view was added and when the view has no cut number, so a caller cannot
// tell these apart.
int CutNumberOf(const TFrmMDIViewBase* View)
{
    return View && View->CutNumber() ? View->CutNumber()->Number() : -1;
}

bool ShowsFlowOnly(const TOutputProjectManager& Project)
{
    // A 3D project answers false before the 2D calculation mode is read.
    return !Project.Is3D() && Project.DataModel().CalcInfo.CalcMode2D() == cmFlow;
}

} // namespace

// --- Plots

bool TViewFactory::AddModelView(TOutputProjectManager& Project)
{
    // The cases that set no display manager leave that pointer null, so the active settings of the
    // project play no part in them.
    TViewRequest Request{.Kind = TViewKind::Model};
    switch (Project.CallType()) {
    case catGeneratedMesh:
    case catGeneratedMeshKNV2D:
    case catGenerateLines:
    case catMeshPointSelection:
        Request.DisplayType = Entry(riConnectivityPlot);
        break;
    case catWaterPreview:
        Request.DisplayType = Entry(riSteadyStatePorePressures);
        break;
    // A 3D preview shows the deformed mesh with the active settings, a 2D one steady state pore
    // pressures without them.
    case catPreview:
        Request.DisplayType = Entry(Project.Is3D() ? riDeformedMesh : riSteadyStatePorePressures);
        Request.DisplayManager = Project.Is3D() ? ActiveDisplayManager(Project) : nullptr;
        break;
    case catCalculationResults:
    case catPreviewIntermediateResults:
        Request.DisplayType = Entry(ShowsFlowOnly(Project) ? riGroundwaterHead : riDeformedMesh);
        Request.DisplayManager = ActiveDisplayManager(Project);
        break;
    // Any other call type leaves here, before the project type is looked at, and nothing is added.
    default:
        return false;
    }
    // These projects have no pore pressures to begin with.
    if (Project.ProjectType() == ptSorvik2DFlow) {
        // Replaces the display type chosen above but keeps the display manager. Step 0 counts as a
        // step and gives riGroundwaterFlow; -1 gives riConnectivityPlot.
        const bool HasStep = Project.Step() >= 0;
        Request.DisplayType = Entry(HasStep ? riGroundwaterFlow : riConnectivityPlot);
    }
    return AddView(Project, Request);
}

bool TViewFactory::AddForcesView(TOutputProjectManager& Project)
{
    // The fields must be named in the order in which TViewRequest declares them, as C++ demands of
    // designated initializers; this holds for the requests below too. The pointer that AddView
    // returns becomes the bool, null being false.
    return AddView(Project, {.Kind = TViewKind::Forces,
                             .DisplayManager = ActiveDisplayManager(Project),
                             .DisplayType = Entry(riTotalDisplacements)});
}

bool TViewFactory::AddSoilStructureForcesView(TOutputProjectManager& Project,
                                              const TVisualizationDataBase& Parent)
{
    // The settings come from the project and not from Parent, which goes in separately.
    return AddView(Project, {.Kind = TViewKind::SoilStructureForces,
                             .DisplayManager = ActiveDisplayManager(Project),
                             .DisplayType = Entry(riTotalDisplacements),
                             .Parent = &Parent});
}

bool TViewFactory::AddWorkPlaneView(TOutputProjectManager& Project, int WorkPlane)
{
    return AddView(Project, {.Kind = TViewKind::Workplane,
                             .DisplayManager = ActiveDisplayManager(Project),
                             .DisplayType = Entry(riDeformedMesh),
                             .WorkPlane = WorkPlane});
}

bool TViewFactory::AddStructuresView(TOutputProjectManager& Project, const TDisplayManager* DisplayManager)
{
    // The request names no structures, which stands for the selected ones, so an empty selection
    // must stop it first. No display type is set either: the view shows what DisplayManager shows.
    return Project.SelectionManager().ElementCount() > 0 &&
           AddView(Project, {.Kind = TViewKind::Structures, .DisplayManager = DisplayManager});
}

int TViewFactory::AddCrossSectionView(TOutputProjectManager& Project, const TDisplayManager* DisplayManager,
                                      const TCrossSectionPoints& Points)
{
    // MovedOntoWall works out the points before the request is sent, so the view may cut along
    // other points than the caller passed.
    return CutNumberOf(AddView(Project, {.Kind = TViewKind::CrossSection,
                                         .DisplayManager = DisplayManager,
                                         .CrossSectionPoints = MovedOntoWall(Points, Project.DataModel())}));
}

int TViewFactory::AddCSStructureView(TOutputProjectManager& Project, const TDisplayManager* DisplayManager,
                                     TStructureChoice Structures, const TCrossSectionPoints& Points)
{
    // Types left empty are taken from the selected elements, even when ids are given; types that
    // the caller set stay as they are. Structures is a copy, so the caller's choice does not
    // change.
    if (Structures.Types.IsEmpty())
        Structures.Types = ElementTypesToStructureTypes(Project.Is3D(),
                                                        Project.SelectionManager().GetSelectedElementTypes());
    return CutNumberOf(AddView(Project, {.Kind = TViewKind::CSStructures,
                                         .DisplayManager = DisplayManager,
                                         .Structures = std::move(Structures),
                                         .CrossSectionPoints = Points}));
}

// --- Tables

bool TViewFactory::AddModelTableView(TOutputProjectManager& Project, const TDisplayManager& DisplayManager,
                                     std::optional<std::vector<int>> SoilElements)
{
    // The optional is moved as a whole, so an empty list stays distinct from nullopt, which means
    // all elements.
    return AddView(Project, {.Kind = TViewKind::ModelTable,
                             .DisplayManager = &DisplayManager,
                             .SoilElements = std::move(SoilElements)});
}

bool TViewFactory::AddModelTableView(TOutputProjectManager& Project, const TReportInformation& Information,
                                     std::optional<std::vector<int>> SoilElements)
{
    return AddView(Project, {.Kind = TViewKind::ModelTable,
                             .DisplayType = &Information,
                             .SoilElements = std::move(SoilElements)});
}

bool TViewFactory::AddCrossSectionTableView(TOutputProjectManager& Project,
                                            const TDisplayManager& DisplayManager, int Number,
                                            const TCrossSectionPoints& Points,
                                            const TVisualizationDataBase* View)
{
    // View goes in as Parent and may be null. Number is stored as given, so the caller must pass
    // that of the plot to which the table belongs.
    return AddView(Project, {.Kind = TViewKind::CrossSectionTable,
                             .DisplayManager = &DisplayManager,
                             .Parent = View,
                             .CrossSectionPoints = Points,
                             .CrossSectionNumber = Number});
}

bool TViewFactory::AddCSStructureTableView(TOutputProjectManager& Project,
                                           const TReportInformation& Information, TStructureChoice Structures,
                                           int Number, const TCrossSectionPoints& Points)
{
    // Unlike in AddCSStructureView, empty types are not filled in here but reach AddView as they
    // are.
    return AddView(Project, {.Kind = TViewKind::CSStructuresTable,
                             .DisplayType = &Information,
                             .Structures = std::move(Structures),
                             .CrossSectionPoints = Points,
                             .CrossSectionNumber = Number});
}

bool TViewFactory::AddSoilStructureForcesTableView(TOutputProjectManager& Project,
                                                   const TVisualizationDataBase& Parent)
{
    return AddView(Project, {.Kind = TViewKind::SoilStructureForcesTable, .Parent = &Parent});
}

bool TViewFactory::AddStructuresTableView(TOutputProjectManager& Project,
                                          const TReportInformation& Information, TStructureChoice Structures)
{
    return AddView(Project, {.Kind = TViewKind::StructuresTable,
                             .DisplayType = &Information,
                             .Structures = std::move(Structures)});
}

bool TViewFactory::AddHeatpipeTableView(TOutputProjectManager& Project, const TDisplayManager* DisplayManager)
{
    // A null DisplayManager gives false before AddView is reached. Heatpipe keeps -1, the heat
    // pipe of the first selected element.
    return DisplayManager &&
           AddView(Project, {.Kind = TViewKind::HeatpipeTable, .DisplayManager = DisplayManager});
}

// --- Charts

bool TViewFactory::AddHeatpipeCurvesView(TOutputProjectManager& Project,
                                         const TDisplayManager* DisplayManager)
{
    // Heatpipe stays -1, which needs a selected element, hence the check before the request.
    return Project.SelectionManager().ElementCount() > 0 &&
           AddView(Project, {.Kind = TViewKind::HeatpipeCurves, .DisplayManager = DisplayManager});
}

bool TViewFactory::AddCSCurvesView(TOutputProjectManager& Project, const TDisplayManager& DisplayManager,
                                   const TCrossSectionPoints& Points, std::vector<int> Steps)
{
    // Steps is the method's own copy, so it can be moved on without a second one.
    return AddView(Project, {.Kind = TViewKind::CSCurves,
                             .DisplayManager = &DisplayManager,
                             .CrossSectionPoints = Points,
                             .Steps = std::move(Steps)});
}

bool TViewFactory::AddStructureCSCurvesView(TOutputProjectManager& Project,
                                            const TDisplayManager& DisplayManager,
                                            TStructureChoice Structures, const TCrossSectionPoints& Points,
                                            std::vector<int> Steps)
{
    return AddView(Project, {.Kind = TViewKind::StructureCSCurves,
                             .DisplayManager = &DisplayManager,
                             .Structures = std::move(Structures),
                             .CrossSectionPoints = Points,
                             .Steps = std::move(Steps)});
}

bool TViewFactory::AddStructureCurvesView(TOutputProjectManager& Project,
                                          const TDisplayManager& DisplayManager, TStructureChoice Structures,
                                          std::vector<int> Steps)
{
    return AddView(Project, {.Kind = TViewKind::StructureCurves,
                             .DisplayManager = &DisplayManager,
                             .Structures = std::move(Structures),
                             .Steps = std::move(Steps)});
}

bool TViewFactory::AddChartView(TOutputProjectManager& Project, TGraph& Graph)
{
    // Graph is the one object of a request that the view may change; the other pointers are to
    // const.
    return AddView(Project, {.Kind = TViewKind::Chart, .Graph = &Graph});
}
