#include "documents/PlotFilters.h"

#include "ModelView.h"
#include "project/views/StoredView.h"
#include "project/views/ViewKind.h"
#include "project/views/VisualizationDataManager.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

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

void GoTo(TView& View, int Phase)
{
    ASSERT_EQ(View.Project->SetPhase(Phase), ceNone);
    View.Document.ReInitialize();
    View.Document.UpdateScene();
}

void HideBelow(TView& View, double Below)
{
    View.Filter<TValueFilter>(1, [&](TValueFilter& Filter) { Filter.TestValue = Below; });
    View.Document.UpdateScene();
}

std::vector<int> ItemsThatPass(TView& View, TEntityKind Items)
{
    if (Items == TEntityKind::SoilElem)
        return View.Document.GetVisibleSoilElements(false);
    std::vector<int> Result;
    const TLeafStates& States = View.Document.VisibilityManager().Leaves(Items);
    for (int Index = 0; Index < States.Count(); ++Index)
        if (States.Get(Index, stFiltered))
            Result.push_back(Index);
    return Result;
}

} // namespace

TEST(PlotFilters, HoldInEveryPhaseAndAreNamed)
{
    TVisualizationDataManager::Register(TViewKind::Model,
                                        TVisualizationDataBaseClass::Of<TVisualizationDataModel>());
    for (const TFilteredPlot& Case : FilteredPlots) {
        SCOPED_TRACE(IdentifierOf(Case.Quantity).toStdString() + " of " + std::to_string(Case.Kind));
        TView View(Case.Kind);
        View.Show(Case.Quantity, Case.PlotType);
        const std::vector<int> All = ItemsThatPass(View, Case.Items);
        const double Limit =
            View.Display.DisplayedRange().MinValue / 3 + View.Display.DisplayedRange().MaxValue * 2 / 3;
        EXPECT_THAT(WholeTitle(View.Document), testing::Not(HasSubstr("Hidden")));
        HideBelow(View, Limit);
        ASSERT_LT(ItemsThatPass(View, Case.Items).size(), All.size());

        for (const int Phase : {1, 0, int(View.Project->PhaseList().Count()) - 1}) {
            GoTo(View, Phase);
            TView Fresh(Case.Kind);
            GoTo(Fresh, Phase);
            Fresh.Show(Case.Quantity, Case.PlotType);
            HideBelow(Fresh, Limit);
            EXPECT_EQ(ItemsThatPass(View, Case.Items), ItemsThatPass(Fresh, Case.Items)) << "phase " << Phase;
            EXPECT_THAT(WholeTitle(View.Document), HasSubstr("Hidden: "));
        }

        // In a copy, in a stored view, and with another result.
        const std::vector<int> Before = ItemsThatPass(View, Case.Items);
        const auto Stored = TStoredView(View.Document, "", false).CreateDocument(*View.Project);
        const auto Copy = View.Document.Clone();
        for (TVisualizationDataBase* Other : {Stored.get(), Copy.get()}) {
            auto& Document = dynamic_cast<TVisualizationDataModel&>(*Other);
            Document.Initialize();
            Document.UpdateScene();
            EXPECT_EQ(WholeTitle(Document), WholeTitle(View.Document));
        }
        View.Show(ctdUtot, Case.PlotType);
        EXPECT_EQ(ItemsThatPass(View, Case.Items), Before);
        EXPECT_THAT(WholeTitle(View.Document), HasSubstr("Hidden: "));

        View.Document.ShowAllFiltered();
        View.Document.UpdateScene();
        EXPECT_EQ(ItemsThatPass(View, Case.Items), All);
        EXPECT_THAT(WholeTitle(View.Document), testing::Not(HasSubstr("Hidden")));
    }
}

TEST(PlotFilters, LeaveAloneWhatTheUserHidHimself)
{
    TView View(skFooting);
    View.Show(ctUtot);
    const int Clay = View.Mesh.ClusterOf(View.Document.GetVisibleSoilElements(false).front());
    const auto ShownOfClay = [&] {
        return std::ranges::count(View.Document.GetVisibleSoilElements(false), Clay,
                                  [&](int Element) { return View.Mesh.ClusterOf(Element); });
    };
    const auto HideClay = [&] {
        View.Document.VisibilityManager().Visibilities.SetStates(
            TLeafRange::Of(TEntityKind::SoilElem, View.Mesh.ElementsOfCluster(Clay)), false);
    };
    const double Middle = View.Display.DisplayedRange().MaxValue / 2;
    HideBelow(View, Middle);
    HideClay();
    GoTo(View, 1);
    EXPECT_EQ(ShownOfClay(), 0);

    // Unless a filter shows it again, and then in every phase.
    View.Document.ShowAllFiltered();
    HideClay();
    View.Filter<TValueFilter>(1, [&](TValueFilter& Filter) {
        Filter.EnableDisable = fedEnable;
        Filter.CompareType = fctLarger;
        Filter.TestValue = -1;
    });
    EXPECT_GT(ShownOfClay(), 0);
    GoTo(View, View.Project->PhaseList().Count() - 1);
    EXPECT_GT(ShownOfClay(), 0);
    EXPECT_THAT(WholeTitle(View.Document), HasSubstr("Shown: also |u| > -1 m"));

    // An element that he shows comes back at once.
    View.Document.ShowAllFiltered();
    HideBelow(View, Middle);
    std::vector<int> Left = View.Document.GetVisibleSoilElements(false);
    int Hidden = 0;
    while (std::ranges::binary_search(Left, Hidden) || !View.Mesh.IsActive(Hidden))
        ++Hidden;
    View.Document.VisibilityManager().Visibilities.SetState(View.Mesh.Element(Hidden), true);
    EXPECT_THAT(View.Document.GetVisibleSoilElements(false), testing::Contains(Hidden));
}
