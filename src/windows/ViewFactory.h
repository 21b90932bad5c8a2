#pragma once

#include "crosssections/CrossSectionPoints.h"
#include "project/views/ViewKind.h"

#include <optional>
#include <vector>

class TDisplayManager;
class TFrmMDIViewBase;
class TGraph;
class TOutputProjectManager;
class TStoredView;
class TVisualizationDataBase;
struct TReportInformation;

// Which structures a view shows. Without types and ids: the selected ones. A table of types alone lists all
// of them, also those that come later.
struct TStructureChoice
{
    TStructureTypeSet Types{};
    std::optional<std::vector<int>> Indices{}; // ids; an empty list is no structure
};

// What a new view starts from; each kind uses a few of the fields. The pointers are valid during the call
// only.
struct TViewRequest
{
    TViewKind Kind = TViewKind::None;
    const TDisplayManager* DisplayManager = nullptr; // the settings to start from
    const TReportInformation* DisplayType = nullptr; // what to show; null: what DisplayManager shows
    const TVisualizationDataBase* Parent = nullptr;  // supplies visibility, camera or centre lines
    TStructureChoice Structures{};
    std::optional<std::vector<int>> SoilElements{}; // indices; nullopt: all
    TCrossSectionPoints CrossSectionPoints{};
    int CrossSectionNumber = -1; // of the view whose table this is
    std::vector<int> Steps{};
    int WorkPlane = 0; // index
    int Heatpipe = -1; // index; -1: that of the first selected element
    TGraph* Graph = nullptr;
};

// The one place where views are opened. The application implements it; views reach it through their
// TViewHost.
class TViewFactory
{
public:
    // A kind that is not offered belongs in no menu; asking for it adds nothing.
    virtual bool Offers(TViewKind Kind) const = 0;
    // Both return the new view, or null when none was added.
    virtual TFrmMDIViewBase* AddView(TOutputProjectManager& Project, const TViewRequest& Request) = 0;
    virtual TFrmMDIViewBase* AddFromStoredView(TOutputProjectManager& Project,
                                               const TStoredView& StoredView) = 0;
    // The settings that new plots of the project start from; may be null.
    virtual const TDisplayManager* ActiveDisplayManager(const TOutputProjectManager& Project) const = 0;

    // --- The request of each kind. They return whether a view was added.
    // Shows what suits the project's call type.
    bool AddModelView(TOutputProjectManager& Project);
    bool AddForcesView(TOutputProjectManager& Project);
    bool AddSoilStructureForcesView(TOutputProjectManager& Project, const TVisualizationDataBase& Parent);
    bool AddWorkPlaneView(TOutputProjectManager& Project, int WorkPlane);
    // Of the selected structures; false when there are none.
    bool AddStructuresView(TOutputProjectManager& Project, const TDisplayManager* DisplayManager);

    // These two return the cross-section number, or -1.
    int AddCrossSectionView(TOutputProjectManager& Project, const TDisplayManager* DisplayManager,
                            const TCrossSectionPoints& Points);
    int AddCSStructureView(TOutputProjectManager& Project, const TDisplayManager* DisplayManager,
                           TStructureChoice Structures, const TCrossSectionPoints& Points);

    bool AddModelTableView(TOutputProjectManager& Project, const TDisplayManager& DisplayManager,
                           std::optional<std::vector<int>> SoilElements);
    bool AddModelTableView(TOutputProjectManager& Project, const TReportInformation& Information,
                           std::optional<std::vector<int>> SoilElements);
    // View, if any, is the plot of the cut, which supplies its layers and the soil that is visible.
    bool AddCrossSectionTableView(TOutputProjectManager& Project, const TDisplayManager& DisplayManager,
                                  int Number, const TCrossSectionPoints& Points,
                                  const TVisualizationDataBase* View = nullptr);
    bool AddCSStructureTableView(TOutputProjectManager& Project, const TReportInformation& Information,
                                 TStructureChoice Structures, int Number, const TCrossSectionPoints& Points);
    bool AddSoilStructureForcesTableView(TOutputProjectManager& Project,
                                         const TVisualizationDataBase& Parent);
    bool AddStructuresTableView(TOutputProjectManager& Project, const TReportInformation& Information,
                                TStructureChoice Structures);
    bool AddHeatpipeTableView(TOutputProjectManager& Project, const TDisplayManager* DisplayManager);

    // Of the first selected element's heat pipe; false when nothing is selected.
    bool AddHeatpipeCurvesView(TOutputProjectManager& Project, const TDisplayManager* DisplayManager);
    bool AddCSCurvesView(TOutputProjectManager& Project, const TDisplayManager& DisplayManager,
                         const TCrossSectionPoints& Points, std::vector<int> Steps);
    bool AddStructureCSCurvesView(TOutputProjectManager& Project, const TDisplayManager& DisplayManager,
                                  TStructureChoice Structures, const TCrossSectionPoints& Points,
                                  std::vector<int> Steps);
    bool AddStructureCurvesView(TOutputProjectManager& Project, const TDisplayManager& DisplayManager,
                                TStructureChoice Structures, std::vector<int> Steps);
    bool AddChartView(TOutputProjectManager& Project, TGraph& Graph);

protected:
    ~TViewFactory() = default;
};
