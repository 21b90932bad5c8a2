/*
 * Checks that filters keep hiding the same things when the phase changes, and that the title tells
 * what a plot leaves out. The tests open a TView on a sample, run its filters by index (0 for
 * coordinates, 1 for values), move it through the phases with GoTo and compare item numbers and
 * title lines. GoTo and HideBelow end with UpdateScene, so what follows them reads an updated
 * scene. Several tests also send a view through TStoredView and expect the restored document to
 * behave in the same way. The LeftOut tests extend this to what is hidden by the user, the legend
 * or a setting, and to views restored on another mesh.
 */
#include "documents/PlotFilters.h"

#include "ModelView.h"
#include "documents/structures/VisualizationDataStructures.h"
#include "materials/soil/SoilMaterial.h"
#include "project/views/StoredView.h"
#include "project/views/ViewKind.h"
#include "project/views/VisualizationDataManager.h"
#include "support/HasMatch.h"
#include "support/KernelAtWork.h"
#include "visualization/settings/PlasticPointKinds.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

// One case to filter: a sample, the result and plot type to show, and the kind of item that the
// value filter works on in such a plot. That is nodes for arrows and node labels, stress points
// for their own labels and soil elements for shadings.
struct TFilteredPlot
{
    TSampleKind Kind;
    TContourType Quantity;
    TPlotType PlotType;
    TEntityKind Items;
};
constexpr TFilteredPlot FilteredPlots[] = {
    {skFooting, ctUtot, ptNodeArrows, TEntityKind::Node},
    {skBlock, ctUtot, ptNodeArrows, TEntityKind::Node},
    {skFooting, ctSigyyE, ptNodeLabels, TEntityKind::Node},
    {skFooting, ctSigyyE, ptStressPointLabels, TEntityKind::StressPoint},
    {skFooting, ctUtot, ptShadings, TEntityKind::SoilElem}};

std::string WholeTitle(const TVisualizationData& Document)
{
    const TTitleTextArray Lines = Document.TitleText();
    return QStringList(Lines.begin(), Lines.end()).join('\n').toStdString();
}

// SetPhase changes the project, and the document takes that over in ReInitialize. Another document
// of the same project needs its own ReInitialize, as the walls do further down. A failing
// ASSERT_EQ leaves this function only; the calling test goes on.
void GoTo(TView& View, int Phase)
{
    ASSERT_EQ(View.Project->SetPhase(Phase), ceNone);
    View.Document.ReInitialize();
    View.Document.UpdateScene();
}

// Sets nothing but the value. The comparison is the one that the filter has already, which the
// titles show as "<", so a test that has changed it must not count on this function.
void HideBelow(TView& View, double Below)
{
    View.Filter<TValueFilter>(1, [&](TValueFilter& Filter) { Filter.TestValue = Below; });
    View.Document.UpdateScene();
}

// The tests hand the result to set_difference, which needs rising numbers. The loop below gives
// them in that order, and GetVisibleSoilElements has to do so as well.
std::vector<int> ItemsThatPass(const TVisualizationDataModel& Document, TEntityKind Items)
{
    if (Items == TEntityKind::SoilElem)
        return Document.GetVisibleSoilElements(false);
    std::vector<int> Result;
    // stFiltered is set for an item that passes the filters, not for one that they hide.
    const TLeafStates& States = Document.VisibilityManager().Leaves(Items);
    for (int Index = 0; Index < States.Count(); ++Index)
        if (States.Get(Index, stFiltered))
            Result.push_back(Index);
    return Result;
}

} // namespace

TEST(PlotFilters, HideTheSameItemsInEveryPhaseUntilShowAll)
{
    // A document can be created from a stored view only for a registered kind. The tests that do
    // this register it themselves, so they can also be run one at a time.
    TVisualizationDataManager::Register(TViewKind::Model,
                                        TVisualizationDataBaseClass::Of<TVisualizationDataModel>());
    for (const TFilteredPlot& Case : FilteredPlots) {
        SCOPED_TRACE(IdentifierOf(Case.Quantity).toStdString() + " of " + std::to_string(Case.Kind));
        // View gets the filters and Fresh gets none. Both go through the same phases, so Fresh
        // tells what would be there without filters.
        TView View(Case.Kind), Fresh(Case.Kind);
        View.Show(Case.Quantity, Case.PlotType);
        const std::vector<int> All = ItemsThatPass(View.Document, Case.Items);
        EXPECT_THAT(WholeTitle(View.Document), testing::Not(HasSubstr("Hidden")));
        const TDisplayedRange Range = View.Display.DisplayedRange();
        HideBelow(View, std::lerp(Range.MinValue, Range.MaxValue, 0.5));
        // A second filter on top of the first: with values from 0 to 10 the limits are 5 and then
        // 7.
        HideBelow(View, std::lerp(Range.MinValue, Range.MaxValue, 0.7));
        const std::string Title = WholeTitle(View.Document);
        // Two filters have run, so the title writes one of them out and ends with dots for the
        // rest. After a single filter there are no dots.
        EXPECT_THAT(Title, HasMatch("Hidden: [^;]* < [^;]*, Safety [^;]*, \\.\\.\\."));
        std::vector<int> Hidden;
        std::ranges::set_difference(All, ItemsThatPass(View.Document, Case.Items),
                                    std::back_inserter(Hidden));
        // Without this the comparisons below would also hold for filters that do nothing.
        ASSERT_FALSE(Hidden.empty());

        // The last phase comes at the end because the plot was opened there: the title and, after
        // ShowAllFiltered, the items are then compared with those from the beginning.
        for (const int Phase : {1, 0, int(View.Project->PhaseList().Count()) - 1}) {
            SCOPED_TRACE(Phase);
            GoTo(View, Phase);
            GoTo(Fresh, Phase);
            std::vector<int> Expected;
            // If a phase has the items 0 to 3 and the filters have hidden 1 and 5, then 0, 2 and 3
            // are expected. Item 5 does not exist in that phase and drops out by itself.
            std::ranges::set_difference(ItemsThatPass(Fresh.Document, Case.Items), Hidden,
                                        std::back_inserter(Expected));
            EXPECT_EQ(ItemsThatPass(View.Document, Case.Items), Expected);
            // The same view stored and restored in this phase must have the same title and hide
            // the same items, so the stored form has to carry the filters as well.
            const auto Stored = TStoredView(View.Document, "", false).CreateDocument(*View.Project);
            auto& Document = dynamic_cast<TVisualizationDataModel&>(*Stored);
            Document.Initialize();
            Document.UpdateScene();
            EXPECT_EQ(WholeTitle(Document), WholeTitle(View.Document));
            EXPECT_EQ(ItemsThatPass(Document, Case.Items), Expected);
        }
        EXPECT_EQ(WholeTitle(View.Document), Title);

        View.Document.ShowAllFiltered();
        View.Document.UpdateScene();
        EXPECT_EQ(ItemsThatPass(View.Document, Case.Items), All);
        EXPECT_THAT(WholeTitle(View.Document), testing::Not(HasSubstr("Hidden")));
    }
}

// A place is the same in every phase, also of what is dug out before the last one, or built after the first.
TEST(PlotFilters, OfPlacesHoldInEveryPhase)
{
    constexpr TFilterEnableDisable Effects[] = {fedDisable, fedEnable};
    for (const TSampleKind Kind : {skFooting, skSoftGround3D})
        for (const TFilterEnableDisable Effect : Effects) {
            SCOPED_TRACE(std::to_string(Kind) + (Effect == fedEnable ? ", enabling" : ", disabling"));
            const auto Apply = [&](TVisualizationData& Document) {
                const TFilterList Filters = Document.GetFilters();
                auto& Filter = dynamic_cast<TCoordinatesFilter&>(Filters.at(0).Filter());
                const TBox Bounds = Filter.Modelbounds;
                // Starts from a new selection, so that Apply can be repeated without building on
                // its former result.
                Filter.StartPos = fspNewSelection;
                Filter.EnableDisable = Effect;
                Filter.CompareType = fctLarger;
                // For a model from X = 0 to 50 the limit is 15.
                Filter.TestValue = std::lerp(Bounds.Min.X, Bounds.Max.X, 0.3);
                Filters[0].ExecuteFilter();
            };
            TView View(Kind);
            View.Show(ctUtot);
            TVisualizationDataStructures Walls(*View.Project, nullptr, {esPlate, esWall}, std::nullopt);
            Walls.Initialize();
            // Reads what is both active in the current phase and visible, so an item that the
            // phase does not have is missing here whatever the filter decided about it.
            const auto Shown = [&](const TVisualizationData& Document, TEntityKind Items) {
                std::vector<int> Result;
                const TLeafStates& States = Document.VisibilityManager().Leaves(Items);
                for (int Index = 0; Index < States.Count(); ++Index)
                    if (States.Get(Index, stActive) && States.Get(Index, stVisibility))
                        Result.push_back(Index);
                return Result;
            };
            const int Last = View.Project->PhaseList().Count() - 1;
            // Judged is the phase in which the filters first run. The last phase and the first one
            // are both tried, because either may lack items that the other has.
            for (const int Judged : {Last, 0}) {
                GoTo(View, Judged);
                Walls.ReInitialize();
                Apply(View.Document);
                Apply(Walls);
                for (int Phase = Last; Phase >= 0; --Phase) {
                    SCOPED_TRACE(testing::Message() << "from phase " << Judged << " to " << Phase);
                    GoTo(View, Phase);
                    Walls.ReInitialize();
                    // Taken before the filters run again: this is the state that was carried over
                    // from another phase, and running them here must not change it.
                    const auto Soil = Shown(View.Document, TEntityKind::SoilElem);
                    const auto Plates = Shown(Walls, TEntityKind::Structure);
                    // Also sets the state for the next pass. With four phases and Judged 0 the
                    // passes carry from 0 to 3, 3 to 2, 2 to 1 and 1 to 0.
                    Apply(View.Document);
                    Apply(Walls);
                    EXPECT_EQ(Soil, Shown(View.Document, TEntityKind::SoilElem));
                    EXPECT_EQ(Plates, Shown(Walls, TEntityKind::Structure));
                }
            }
        }
}

TEST(PlotFilters, LeaveAloneWhatTheUserHidHimself)
{
    TView View(skFooting);
    View.Show(ctUtot);
    const std::vector<int> All = View.Document.GetVisibleSoilElements(false);
    // Two clusters that surely have visible elements, as they are taken from the first and the
    // last of these. They must differ, or hiding the second would add nothing to the test.
    const int Clay = View.Mesh.ClusterOf(All.front()), Sand = View.Mesh.ClusterOf(All.back());
    ASSERT_NE(Clay, Sand);
    const double Middle = View.Display.DisplayedRange().MaxValue / 2;
    const auto Hide = [&](int Cluster) {
        View.Document.VisibilityManager().Visibilities.SetStates(
            TLeafRange::Of(TEntityKind::SoilElem, View.Mesh.ElementsOfCluster(Cluster)), false);
    };
    Hide(Clay);
    HideBelow(View, Middle);
    Hide(Sand); // of which the filter has hidden a part
    GoTo(View, 1);
    GoTo(View, View.Project->PhaseList().Count() - 1);
    View.Document.ShowAllFiltered();
    // ShowAllFiltered may bring back what the filter alone has hidden. Both clusters stay away,
    // also those elements of the second that the filter had hidden before the user did.
    std::vector<int> Others = All;
    std::erase_if(Others, [&](int Element) {
        return View.Mesh.ClusterOf(Element) == Clay || View.Mesh.ClusterOf(Element) == Sand;
    });
    EXPECT_EQ(View.Document.GetVisibleSoilElements(false), Others);

    // Another filter can show it.
    View.Filter<TValueFilter>(1, [&](TValueFilter& Filter) {
        // With fedEnable the filter shows what meets it instead of hiding. The limit of -1 is met
        // by all elements here, so the two clusters that were hidden by hand return too.
        Filter.EnableDisable = fedEnable;
        Filter.CompareType = fctLarger;
        Filter.TestValue = -1;
    });
    EXPECT_EQ(View.Document.GetVisibleSoilElements(false), All);

    // "Whole model" starts from all of it.
    Hide(Clay);
    View.Filter<TValueFilter>(1, [&](TValueFilter& Filter) {
        Filter.StartPos = fspNewSelection;
        Filter.TestValue = Middle;
    });
    // The new selection has replaced what was hidden by hand, so once the filter is undone nothing
    // of that is left either.
    View.Document.ShowAllFiltered();
    EXPECT_EQ(View.Document.GetVisibleSoilElements(false), All);
}

TEST(PlotFilters, AreNamedWhereTheyHideSomething)
{
    TView View(skFooting);
    View.Show(ctUtot, ptNodeArrows);
    const double Middle = View.Display.DisplayedRange().MaxValue / 2;
    View.Filter<TValueFilter>(1, [&](TValueFilter& Filter) {
        Filter.CompareType = fctLarger;
        Filter.TestValue = Middle;
    });
    // One entry for the one filter. It is kept to be compared with the entries after the plot type
    // has changed twice.
    const QStringList OfArrows = View.Document.LeftOut();
    EXPECT_EQ(OfArrows.size(), 1);

    View.Show(ctUtot);
    // The filter has hidden nodes, and shadings show soil elements, so in this plot nothing is
    // left out.
    EXPECT_EQ(View.Document.LeftOut(), QStringList());
    HideBelow(View, Middle);
    // The filter on the nodes still exists but does not count here. Dots would mean that the title
    // had taken it for a second filter of this plot.
    EXPECT_THAT(WholeTitle(View.Document), testing::Not(HasSubstr("...")));
    View.Document.CompleteSoilSelection(true);
    View.Show(ctUtot, ptNodeArrows);
    // The filter on the nodes has lasted through the other plot, and nothing of the one on the
    // soil has been added to it.
    EXPECT_EQ(View.Document.LeftOut(), OfArrows);
}

TEST(PlotFilters, SayThatTheyComeFromAFormerCalculation)
{
    TVisualizationDataManager::Register(TViewKind::Model,
                                        TVisualizationDataBaseClass::Of<TVisualizationDataModel>());
    const QTemporaryDir Folder;
    const QString File = WriteSampleProject(Folder.path(), {.Kind = skFooting});
    // The view and its project live in this lambda only, so they are gone before the kernel runs.
    // What remains is the XML, from which TitleNow restores the view in a newly opened project
    // each time.
    const QByteArray Stored = [&] {
        TView View(skFooting, File);
        GoTo(View, 1);
        View.Show(ctUtot);
        HideBelow(View, View.Display.DisplayedRange().MaxValue / 2);
        return TStoredView(View.Document, "", false).Xml();
    }();
    const auto TitleNow = [&] {
        const TView Later(skFooting, File);
        const auto View = TStoredView::LoadFromXML(Stored).CreateDocument(*Later.Project);
        auto& Document = dynamic_cast<TVisualizationDataModel&>(*View);
        Document.Initialize();
        return WholeTitle(Document);
    };
    // The filter ran in phase 1, so its entry ends with "(1/" and a number. The last group demands
    // that nothing else follows within the entry.
    EXPECT_THAT(TitleNow(), HasMatch("Hidden: [^;]* < [^;,]*, [^;,]* \\(1/\\d+\\)(\n|;|$)"));
    // Once phase 1 has been calculated again, the values that the filter judged no longer exist.
    // The title must then say so in the place of the phase's number, hence no parentheses in the
    // second pattern.
    TKernelAtWork(File, 1).Calculate();
    EXPECT_THAT(TitleNow(), HasMatch("Hidden: [^;]* < [^;,]*, [^;,()]*, former calculation"));
}

TEST(PlotFilters, SayThatTheirFormulaWasEdited)
{
    TView View(skFooting);
    TCalculatedResults& Formulas = View.Project->DataModel().CalculatedResults;
    const TExtendedContourType Used{ctCalcParameter, TResultParameter("Used")};
    // Total takes Used as its input A, and Used takes ctUtot, so a filter on Total depends on two
    // formulas. Nothing depends on Other.
    Formulas = TCalculatedResults(
        {{{}, "Other", "L", "1"}, {{Used}, "Total", "L", "A"}, {{{ctUtot}}, "Used", "L", "A"}});
    View.Display.Parameter = TResultParameter("Total");
    View.Show(ReportCatalogue()[riCalculatedResults], ptShadings);
    HideBelow(View, View.Display.DisplayedRange().MaxValue / 2);
    const auto TitleNow = [&] {
        View.Document.ReInitialize();
        return WholeTitle(View.Document);
    };
    // Deleting Other moves Total from 1 to 0 and Used from 2 to 1, which are the two values of
    // Edited. The first check in the loop expects that this alone does not make the filter
    // outdated.
    Formulas.Delete(0);
    // Sound is a copy to go back to after each edit, so the second round also checks that the
    // title recovers when the formula is what it was. With Edited 1 only Used changes, and the
    // filter on Total has to notice that through its input.
    for (const TCalculatedResults Sound = Formulas; const int Edited : {0, 1}) {
        EXPECT_THAT(TitleNow(), HasMatch("Hidden: Total < [^;,]*, [^;,]* \\(\\d+/\\d+\\)(\n|;|$)"));
        TCalculatedResult Formula = Formulas[Edited];
        Formula.Formula = "2*A";
        Formulas.Put(Formula, Edited);
        EXPECT_THAT(TitleNow(), HasMatch("Hidden: Total < [^;]*former calculation")) << Edited;
        Formulas = Sound;
    }
}

TEST(PlotFilters, OfPlacesNameTheirPhaseOnAMeshThatHasMoved)
{
    TView View(skSoftGround);
    const int Last = View.Project->PhaseList().Count() - 1;
    const auto HideRight = [&] {
        View.Filter<TCoordinatesFilter>(0, [](TCoordinatesFilter& Filter) {
            // Replaces the filter of the former case, as the same view serves all three.
            Filter.StartPos = fspNewSelection;
            Filter.CompareType = fctLarger;
            Filter.TestValue = Filter.Modelbounds.CenterPoint().X;
        });
    };
    // Judged is the phase in which the filter runs, Shown the one in which the title is read. A
    // filter from phase 1 is not given a phase when seen in phase 0; from 1 to the last phase and
    // from the last back to 0 it is. For Judged 1 the text looked for is " (1/".
    for (const auto& [Judged, Shown, IsNamed] : {std::tuple(1, 0, false), {1, Last, true}, {Last, 0, true}}) {
        GoTo(View, Judged);
        View.Show(ctUtot);
        HideRight();
        GoTo(View, Shown);
        const std::string Phase = FormatText(u" (%d/", Judged).toStdString();
        EXPECT_EQ(WholeTitle(View.Document).find(Phase) != std::string::npos, IsNamed)
            << WholeTitle(View.Document);
    }
}

// Not only by filters.
TEST(LeftOut, IsNamedAsLongAsItLasts)
{
    // A new view leaves nothing out, whatever the phase has.
    for (const TSampleKindInfo& Kind : SampleKinds) {
        SCOPED_TRACE(Kind.Name);
        TView View(Kind.Kind);
        for (int Phase = 0; Phase < View.Project->PhaseList().Count(); ++Phase) {
            ASSERT_EQ(View.Project->SetPhase(Phase), ceNone);
            EXPECT_EQ(View.Document.LeftOut(), QStringList()) << "phase " << Phase;
        }
    }

    for (const TSampleKind Kind : {skFooting, skBlock}) {
        TView View(Kind);
        View.Show(ctUtot);
        TStateAccessor& Visibility = View.Document.VisibilityManager().Visibilities;
        const TStructure* Anchor = &View.Project->DataModel().Structures.Items(fsNodeToNodeAnchor)[0];
        const int Element = View.Document.GetVisibleSoilElements(false).front();
        // Hidden first and then shown again. The check compares "not found" with IsShown, so both
        // texts must be in the title in the first round and gone in the second.
        for (const bool IsShown : {false, true}) {
            Visibility.SetState(TEntityKind::SoilElem, Element, IsShown);
            Visibility.SetState(*Anchor, IsShown);
            View.Document.UpdateScene();
            for (const char* Text : {"Soil: ", "Structures: "})
                EXPECT_EQ(WholeTitle(View.Document).find(Text) == std::string::npos, IsShown) << Text;
        }
        Visibility.SetStates({TEntityKind::SoilElem, View.Mesh.ElementCount()}, false);
        View.Document.UpdateScene();
        EXPECT_THAT(WholeTitle(View.Document), HasSubstr("No results"));
        // Brings the soil back, because the checks of the legend below expect that nothing else is
        // left out.
        View.Document.VisibilityManager().AutomaticStates.SetStates(
            {TEntityKind::SoilElem, View.Mesh.ElementCount()}, true);
        View.Document.UpdateScene();

        // A part of the values has no colour in a legend that the user has typed.
        const TDisplayedRange Range = View.Display.DisplayedRange();
        TLegendData& Legend = View.Display.LegendData();
        // With values from 0 to 10 the legend ends at 5 first, which leaves the upper half without
        // a colour, and then at 10, which covers them all.
        for (const double Share : {0.5, 1.0}) {
            Legend.SetManual(Range.MinValue, std::lerp(Range.MinValue, Range.MaxValue, Share), 10);
            EXPECT_EQ(View.Document.LeftOut(),
                      Share < 1 ? QStringList("Hidden: values outside the legend") : QStringList());
        }
        // This sets the range of the values and not the legend, which was typed and stays: with a
        // legend up to 10 all values now lie at 20.
        View.Display.SetMinMaxValues({2 * Range.MaxValue, 2 * Range.MaxValue});
        EXPECT_EQ(View.Document.LeftOut(), QStringList("Hidden: values outside the legend"));
        View.Display.SetMinMaxValues(Range);
        Legend.SetAutomatic();
        // The same of a legend that is kept, as in an animation.
        View.Display.LockMinMax();
        EXPECT_EQ(View.Document.LeftOut(), QStringList());
        // The lock keeps the legend as it was while the values now reach twice as far, so the
        // upper ones lie outside. With the unchanged range above nothing was left out.
        TDisplayedRange Larger = Range;
        Larger.MaxValue *= 2;
        View.Display.SetMinMaxValues(Larger);
        EXPECT_EQ(View.Document.LeftOut(), QStringList("Hidden: values outside the legend"));
        View.Display.UnlockMinMax();
        View.Display.SetMinMaxValues(Range);

        // All loads together are a menu item.
        Visibility.SetStateByClass(TEntityClass::StructureLoadEntityAdapter, false);
        EXPECT_EQ(View.Document.LeftOut(), QStringList());

        View.Show(ctSigyyE);
        TCluster& Cluster = View.Project->DataModel().Clusters[View.Mesh.ClusterOf(Element)];
        TMatSoil Concrete;
        Concrete.SetDrainage(dsNonPorous);
        // The cluster now points to a local object. The former material has to be put back before
        // Concrete goes out of scope, which happens at the end of this part.
        const auto* Material = std::exchange(Cluster.Material, &Concrete);
        View.Project->SetShowStressForNonPorous(false);
        EXPECT_EQ(View.Document.LeftOut(), QStringList("Hidden: nonporous material"));
        // The setting is still off and the material still nonporous, but this result is not hidden
        // by them, so the entry must be gone.
        View.Show(ctUtot);
        EXPECT_EQ(View.Document.LeftOut(), QStringList());
        View.Project->SetShowStressForNonPorous(true);
        Cluster.Material = Material;

        // Plastic points have their key in the place of most of the title.
        const auto Entry = std::ranges::find_if(ReportCatalogue().Entries(), [](const auto& Other) {
            return Other.HasPlasticPoints() && Other.HasVector;
        });
        View.Show(*Entry, ptNone);
        EXPECT_EQ(View.Document.LeftOut(), QStringList());
        TGeometryFlagSet Shown = View.Display.DisplayedPlasticPoints();
        // Both the accurate and the inaccurate points of this kind are taken out, so the kind as a
        // whole is missing and the title names it. Shown itself keeps the full set for use further
        // down.
        View.Display.SetDisplayedPlasticPoints(
            Shown - TGeometryFlagSet{gfPlasticPointsMohrCoulomb, gfPlasticPointsMohrCoulombInaccurate});
        EXPECT_THAT(WholeTitle(View.Document), HasSubstr("(Hidden: Failure points)"));

        // The history of one state shows that one, whatever is hidden there.
        const auto History = std::ranges::find_if(ReportCatalogue().Entries(), [](const auto& Other) {
            return Other.HasScalar() && Other.PrimaryContourType() == ctPlasticPointHistoryMohrCoulomb;
        });
        View.Display.SetDisplayType(*History);
        // Asks for another kind of point than the history is about. The key must follow the
        // history: it paints the failure point and not the tension cut-off.
        View.Display.SetDisplayedPlasticPoints({gfPlasticPointsTensionCutoff});
        EXPECT_EQ(View.Document.LeftOut(), QStringList());
        View.Document.UpdateDrawers();
        EXPECT_TRUE(View.Document.TitleDrawer().PaintFailurePoint);
        EXPECT_FALSE(View.Document.TitleDrawer().PaintTensionCutOff);
        View.Display.SetDisplayType(*Entry);
        // Starts from the full set again and takes out the accurate flag of each kind, so that the
        // inaccurate points are what remains.
        for (const TPlasticPointKind& Points : PlasticPointKinds)
            Shown.Exclude(Points.Accurate);
        View.Display.SetDisplayedPlasticPoints(Shown);
        EXPECT_THAT(WholeTitle(View.Document), HasSubstr("(Only inaccurate points)"));
    }
}

// Another mesh can only hide whole clusters, and list whole structures.
TEST(LeftOut, PartsOfSoilAndStructuresCountAsLostInAnotherMesh)
{
    const QTemporaryDir Folder;
    const QString Renumbered =
        WriteSampleProject(Folder.path(), {.Kind = skFooting, .StepCount = 1, .Numbering = 7});
    TVisualizationDataManager::Register(TViewKind::Model,
                                        TVisualizationDataBaseClass::Of<TVisualizationDataModel>());
    TVisualizationDataManager::Register(TViewKind::Structures,
                                        TVisualizationDataBaseClass::Of<TVisualizationDataStructures>());
    // The same sample twice, the second with another numbering of its mesh. A view is stored from
    // the first and created in the second, where element and plate numbers alone would point to
    // other places.
    TView View(skFooting), Other(skFooting, Renumbered);
    const auto LostPlaces = [&](const TVisualizationData& Document) {
        return TStoredView(Document, "", false).CreateDocument(*Other.Project)->LostPlaces();
    };
    const auto Cluster = View.Mesh.ElementsOfCluster(0);
    const auto Plates = View.Project->DataModel().Structures.Items(fsPlate2D);
    // The plates that share the chain of the first one, which together make a whole structure.
    std::vector<int> Wall;
    for (const TStructure& Plate : Plates)
        if (Plate.ChainNo == Plates[0].ChainNo)
            Wall.push_back(Plate.GlobalID);
    // First a part and then the whole. The second round hides the same first element and the rest
    // of its cluster, so nothing has to be shown again in between.
    for (const bool IsWhole : {false, true}) {
        TStateAccessor& Visibility = View.Document.VisibilityManager().Visibilities;
        Visibility.SetStates(
            TLeafRange::Of(TEntityKind::SoilElem, Cluster.first(IsWhole ? Cluster.size() : 1)), false);
        EXPECT_EQ(LostPlaces(View.Document), IsWhole ? 0 : 1);
        // Lists the wall without its last plate in the first round, for example three plates out
        // of four, and this part counts as one lost place. The full list can be found again in the
        // other mesh and loses none.
        const TVisualizationDataStructures Structures(
            *View.Project, nullptr, {esPlate}, std::vector(Wall.begin(), Wall.end() - (IsWhole ? 0 : 1)));
        EXPECT_EQ(LostPlaces(Structures), IsWhole ? 0 : 1);
    }
}
