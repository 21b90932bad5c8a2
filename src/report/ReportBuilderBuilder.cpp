/*
 * Builds the tree of everything that a report can be composed of: input, soil results, structure
 * results, stored views and curves. The input is a fixed sequence of nodes, while the results come
 * from the catalogue. For those, TResultBranch walks the categories recursively, filters the
 * entries for the project and the kind of structure, and expands them by parameter and plot type.
 * One display manager serves a whole branch and carries its plot type from one image to the next,
 * so the order of the entries matters. The root owns the nodes and also points to its main groups.
 */
#include "report/ReportBuilderBuilder.h"

#include "catalogue/EntryData.h"
#include "catalogue/EntryParameters.h"
#include "catalogue/ReportCatalogue.h"
#include "catalogue/ResultMenuTree.h"
#include "core/text/Translate.h"
#include "curves/CurvesManager.h"
#include "curves/GraphList.h"
#include "entities/selection/SelectionManager.h"
#include "loading/projects/CalculationTypes.h"
#include "project/OutputProjectManager.h"
#include "project/ResultMenuData.h"
#include "project/views/StoredViewList.h"
#include "report/nodes/ModelPlotNodes.h"
#include "report/nodes/SpecialNodes.h"
#include "report/nodes/ViewNodes.h"
#include "results/ResultInfo.h"
#include "results/StructureResults.h"
#include "visualization/settings/DisplayManagerModel.h"
#include "visualization/settings/DisplayManagerStructures.h"

namespace {

// The parent takes ownership; the returned reference is for filling the group.
TReportBuilderNode& AddGroup(TReportBuilderNode& Parent, const QString& Description)
{
    return Parent.AddChild(std::make_unique<TPlainReportBuilderNode>(Description));
}

// For node types that need nothing but the project.
template <typename TNode> void AddNode(TReportBuilderNode& Parent, TOutputProjectManager& Project)
{
    Parent.AddChild(std::make_unique<TNode>(Project));
}

// Adds the nodes for the model itself. They do not go through the filters of TResultBranch; only
// the 2D and 3D choices below depend on the project.
void AddInput(TReportBuilderNode& Model, TOutputProjectManager& Project)
{
    const auto AddSpecial = [&](std::initializer_list<TFixedReportInformation> IDs) {
        for (const TFixedReportInformation ID : IDs)
            Model.AddChild(std::make_unique<TSpecialRIReportBuilderNode>(ReportCatalogue()[ID], Project));
    };
    // A table is not drawn, hence ptNone. The structure type tells the node which structures to
    // list.
    const auto AddTable = [&](TFixedReportInformation ID, TStructureType Type) {
        Model.AddChild(std::make_unique<TReportInformationReportBuilderNode>(ReportCatalogue()[ID], ptNone,
                                                                             Project, Type));
    };
    AddNode<TConnectivityPlotSoilReportBuilderNode>(Model, Project);
    // A 3D project gets neither this plot nor the table that goes with it.
    if (!Project.Is3D()) {
        AddNode<TSigNodesPlotReportBuilderNode>(Model, Project);
        AddSpecial({riTableOfInputNodes});
    }
    AddNode<TFixitiesPlotReportBuilderNode>(Model, Project);
    AddSpecial({riTableOfNodeFixities});
    AddNode<TActiveLoadsPlotReportBuilderNode>(Model, Project);
    AddSpecial({riTableOfActivePointLoads, riTableOfActiveLineLoads, riTableOfActiveDistributedLoads,
                riTableOfPrescribedDisplacements, riTableOfWaterloads});
    AddNode<TClustersPlotReportBuilderNode>(Model, Project);
    AddSpecial({riTableOfClusterVolumes, riVolumeInformation});
    AddNode<TMaterialsPlotReportBuilderNode>(Model, Project);
    AddSpecial({riMaterialInformation});
    // In 3D they are point supports.
    AddTable(Project.Is3D() ? riTableOfSpringForces : riTableOfFixedEndAnchors2D,
             Project.Is3D() ? fsPointSupport : fsFixedAnchor);
    AddTable(Project.Is3D() ? riTableOfNodeToNodeAnchors3D : riTableOfNodeToNodeAnchors2D,
             fsNodeToNodeAnchor);
    AddTable(riTableOfDrains, fsDrain);
    AddTable(riTableOfWells, fsWell);
    AddTable(riTableOfVirtualInterfaceThickness, fsInterface);
    AddSpecial({riGeneralProjectInformation, riCalculationInformation});
    AddNode<TCalculationInformationPerPhaseReportBuilderNode>(Model, Project);
    AddSpecial({riCalculationInformationPerStep, riTableOfStepInfo, riTableOfActiveStructures});
}

// Adds the catalogue's entries for the soil or for one kind of structure, grouped as in the result menus.
class TResultBranch
{
public:
    // The display manager is asked for the plot types.
    TResultBranch(TOutputProjectManager& Project, TStructureType Type, TDisplayManager& Display)
        : FProjectManager(Project), FSelectStructureType(Type), FDisplay(Display),
          FFacts(ResultMenuDataOf(Project)), FCalculationTypes(CalculationTypesOf(Project))
    {
    }

    // Handles the categories directly below Parent, where null stands for the top level, and calls
    // itself for those below them. Parents are compared by address, so Parent must be an element
    // of the catalogue itself.
    void AddCategories(TReportBuilderNode& Node, const TReportCategory* Parent = nullptr)
    {
        for (const TReportCategory& Category : ReportCatalogue().Categories()) {
            if (Category.Parent != Parent)
                continue;
            auto Group = std::make_unique<TCategoryReportBuilderNode>(Category);
            Group->StructureType = FSelectStructureType;
            // Subcategories are filled in first, so they precede the entries of the category
            // itself.
            AddCategories(*Group, &Category);
            std::vector<const TReportInformation*> Entries;
            for (const TReportInformation& Entry : ReportCatalogue().Entries())
                if (Entry.ReportCategory == &Category && Passes(Entry))
                    Entries.push_back(&Entry);
            // This sees only entries that passed, so an entry that does not suit the project
            // cannot displace one that does.
            RemoveRepeatedTables(Entries);
            for (const TReportInformation* Entry : Entries)
                AddEntry(*Group, *Entry);
            // A top-level category, or one without a menu of its own, is no level in the tree: its
            // content merges into Node. Others become a child, but only if something was added to
            // them.
            if (!Parent || !Category.IsChildMenuSpawner)
                Node.Merge(*Group);
            else if (Group->ChildCount() > 0)
                Node.AddChild(std::move(Group));
        }
    }

private:
    bool Passes(const TReportInformation& Entry) const
    {
        // The conditions that soil and structures have in common. The check on dimensions comes
        // last and is skipped in 3D, where displacements along Z are valid.
        const bool SuitsProject =
            Entry.StructureTypeSet.Has(FSelectStructureType) && Entry.CrossSectionModeSet.Has(cstNone) &&
            Entry.CallTypeSet.Intersects({catCalculationResults, catPreviewIntermediateResults}) &&
            Entry.ProjectTypeSet.Has(FFacts.ProjectType) &&
            (!Entry.IsAxissymetricDependent || FFacts.IsAxissymetricDependent) &&
            Entry.OutputType != otCustomForm && (FProjectManager.Is3D() || IsInPlane(Entry));
        return SuitsProject && (FSelectStructureType == fsSoil ? SuitsSoil(Entry) : SuitsStructures(Entry));
    }

    // False for displacements along Z, and for all else that no step of a 2D project can hold.
    bool IsInPlane(const TReportInformation& Entry) const
    {
        // The first predicate accepts whatever quantity it is given. An entry without data even
        // then has nothing that depends on the dimension, and stays.
        return !HasData(Entry, [](TContourType) { return true; }) ||
               HasData(Entry, [&](TContourType Quantity) {
                   return SuitsDimension(FProjectManager.DataModel().GenInfo, Quantity);
               });
    }

    bool SuitsStructures(const TReportInformation& Entry) const
    {
        const auto All = FProjectManager.DataModel().Structures.Items(FSelectStructureType);
        const auto Lacks = [&](const TStructure& Structure) {
            return LacksQuality(Structure, Entry.PrimaryContourType());
        };
        // One structure that has the quality is enough: if two of three plates lack it, the entry
        // stays. The test for an empty list is needed because all_of is true for it, which would
        // drop the entry.
        return All.empty() || !std::ranges::all_of(All, Lacks);
    }

    bool SuitsSoil(const TReportInformation& Entry) const
    {
        // These entries show parameters that the project itself defines, so they would be empty if
        // it has none.
        const bool NeedsParameters = Entry.ID == riStateParameter || Entry.ID == riTableOfStateParameters;
        const bool NeedsFormulas = Entry.ID == riCalculatedResults || Entry.ID == riTableOfCalculatedResults;
        // The connectivity plot is excluded here because AddInput already adds one for the soil.
        return Entry.TestableCalculationTypeSet.Intersects(FCalculationTypes) &&
               Entry.SoilModelSet.Intersects(FFacts.SoilModelTypes) &&
               (!NeedsParameters || !FFacts.StateParameters.empty()) &&
               (!NeedsFormulas || !FFacts.CalcParameters.empty()) && Entry.ID != riConnectivityPlot;
    }

    void AddEntry(TReportBuilderNode& Parent, const TReportInformation& Entry)
    {
        // Special entries become a single node, without parameters or plot types, and leave the
        // display manager as it was.
        if (TSpecialRIReportBuilderNode::IsSpecial(Entry)) {
            Parent.AddChild(
                std::make_unique<TSpecialRIReportBuilderNode>(Entry, FProjectManager, FSelectStructureType));
            return;
        }
        const bool IsImage = Entry.OutputType == otImage;
        if (IsImage) {
            // The entry has to be set first, since the plot types that are then determined are
            // those of the current entry.
            FDisplay.SetDisplayType(Entry);
            FDisplay.SetPlotTypes();
        }
        // Like a view, that keeps the plot type of the former image if it can, and saved selections know the
        // entry by it. But in the soil, all principal values would follow their directions as mere strokes.
        const TPlotType Former = FDisplay.PlotType(),
                        Own = IsImage && FSelectStructureType == fsSoil ? DefaultPlotType() : Former;
        const auto Parameters = ParametersOf(Entry, FFacts);
        // An entry without a parameter list still gets one node, with a default parameter. A list
        // that is present but empty gives none.
        for (const TEntryParameter& Parameter : Parameters.value_or(std::vector(1, TEntryParameter()))) {
            // The node type is passed as an argument, so that the same code makes the main node
            // and its plot type children. Both get the parameter of this round.
            const auto Create = [&]<typename T>(std::type_identity<T>, TPlotType PlotType) {
                auto Node = std::make_unique<T>(Entry, PlotType, FProjectManager, FSelectStructureType);
                Node->Parameter = Parameter;
                return Node;
            };
            // The node is already in the tree here; the rest is set through the reference.
            auto& Node =
                Parent.AddChild(Create(std::type_identity<TReportInformationReportBuilderNode>(), Own));
            // Kept next to Own because the two can differ in the soil, and saved selections look
            // for the former.
            Node.SavedPlotType = Former;
            // One child per available plot type: two parameters and three plot types give two
            // nodes with three children each.
            if (IsImage)
                FDisplay.PlotTypeSet().ForEach([&](TPlotType PlotType) {
                    Node.AddChild(
                        Create(std::type_identity<TReportInformationPlotTypeReportBuilderNode>(), PlotType));
                });
        }
    }

    // That of a new view.
    TPlotType DefaultPlotType()
    {
        // The current plot type is cleared, so that SetPlotTypes has none to keep and must choose
        // afresh.
        const TPlotType Former = FDisplay.PlotType();
        FDisplay.SetPlotType(ptNone);
        FDisplay.SetPlotTypes();
        const TPlotType Default = FDisplay.PlotType();
        // Put back, because the next image starts from the plot type that this one leaves behind.
        FDisplay.SetPlotType(Former);
        // If nothing was chosen, the former type is still better than none.
        return Default == ptNone ? Former : Default;
    }

    // The project and the display manager are only referred to and must outlive the branch.
    TOutputProjectManager& FProjectManager;
    const TStructureType FSelectStructureType;
    TDisplayManager& FDisplay;
    // The facts and calculation types are gathered once, in the constructor, and not again for
    // each entry.
    const TMenuVisibiltyData FFacts;
    const TTestableCalculationTypeSet FCalculationTypes;
};

void AddResults(TRootReportBuilderNode& Root, TOutputProjectManager& Project)
{
    // Gathered once and shared by the display managers of the soil and of all structure types.
    const TDisplayManProjectData ProjectData =
        TDisplayManager::FillDisplayManProjectData(Project.ResultData());
    Root.ModelRoot = &AddGroup(Root, "Soil results");
    TDisplayManagerModel SoilDisplay(nullptr, nullptr, ProjectData);
    // The branch is a temporary: it fills the group and is gone, while the nodes stay in the tree.
    TResultBranch(Project, fsSoil, SoilDisplay).AddCategories(*Root.ModelRoot);

    Root.StructuresRoot = &AddGroup(Root, "Structure results");
    // Those that have results.
    CurvePointStructureTypes.ForEach([&](TStructureType Type) {
        // Leaves out types of which the project has no structures, before a display manager is set
        // up for them.
        if (!Project.DataModel().Structures.Exists(Type))
            return;
        // The group stays outside the tree until it is known to have content, so a type whose
        // entries were all rejected leaves no empty heading.
        auto Kind = std::make_unique<TPlainReportBuilderNode>(CaptionOf(Type));
        // Plates have other plot types than beams.
        TDisplayManagerStructures Display(nullptr, ProjectData, {StructureTypeToElementType(Type)});
        TResultBranch(Project, Type, Display).AddCategories(*Kind);
        if (Kind->ChildCount() > 0)
            Root.StructuresRoot->AddChild(std::move(Kind));
    });
    // Has to wait until all types are in place, as it works on the whole group.
    Root.StructuresRoot->UnDouble();
}

} // namespace

// The groups are added in the order in which they are built here. The pointers in the root refer
// to nodes that the tree owns, so they are valid as long as those nodes are.
std::unique_ptr<TRootReportBuilderNode> TReportBuilderBuilder::Build(TOutputProjectManager& ProjectManager)
{
    auto Root = std::make_unique<TRootReportBuilderNode>();
    Root->InputRoot = &AddGroup(*Root, "Input");
    AddInput(AddGroup(*Root->InputRoot, TranslateText("Model")), ProjectManager);
    AddResults(*Root, ProjectManager);

    // The group exists only if there is something to put in it. Without views the loop below does
    // not run either, so it never uses an unset pointer.
    if (ProjectManager.StoredViewList().Count() > 0)
        Root->SavedViewsRoot = &AddGroup(*Root, "Selected Views");
    for (const TStoredView& View : ProjectManager.StoredViewList())
        Root->SavedViewsRoot->AddChild(std::make_unique<TStoredViewReportBuilderNode>(View, ProjectManager));

    // The graphs are prepared once, and the same list then decides on the group and fills it.
    const TGraphList& Graphs = ProjectManager.CurvesManager().PrepareGraphs();
    // As with the views, the group is made before the loop that relies on it, and only if there
    // are graphs.
    if (Graphs.Count() > 0)
        Root->CurvesRoot = &Root->AddChild(std::make_unique<TCurvesReportBuilderNode>());
    for (const TGraph& Graph : Graphs)
        Root->CurvesRoot->AddChild(std::make_unique<TCurveReportBuilderNode>(Graph, ProjectManager));
    return Root;
}
