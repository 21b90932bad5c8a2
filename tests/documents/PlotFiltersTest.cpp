#include "documents/PlotFilters.h"

#include "ModelView.h"
#include "materials/soil/SoilMaterial.h"
#include "project/views/StoredView.h"
#include "project/views/ViewKind.h"
#include "project/views/VisualizationDataManager.h"
#include "visualization/settings/PlasticPointKinds.h"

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

TEST(PlotFilters, OfEarlierVersionsKeepWhatTheUserHidHimself)
{
    TView View(skFooting);
    View.Show(ctUtot);
    const std::vector<int> All = View.Document.GetVisibleSoilElements(false);
    View.Document.VisibilityManager().Visibilities.SetStates(
        {.Kind = TEntityKind::SoilElem, .Count = All.back()}, false);
    View.Filter<TValueFilter>(1, [&](TValueFilter& Filter) { // shows none of them
        Filter.EnableDisable = fedEnable;
        Filter.CompareType = fctLarger;
        Filter.TestValue = 1e6;
    });
    View.Document.UpdateScene();
    ASSERT_EQ(View.Document.GetVisibleSoilElements(false), std::vector{All.back()});

    const auto ShownOf = [&](const QString& HiddenBefore) {
        QString Xml = QString::fromUtf8(TStoredView(View.Document, "", false).Xml());
        Xml.replace("<PlotFilters>", "<PlotFilters mesh=\"" + View.Project->Places().Mesh() + "\">");
        const qsizetype Start = Xml.indexOf("<VisibilityManager", Xml.indexOf("<PlotFilter>"));
        const QString EndTag = "</VisibilityManager>";
        const qsizetype End = Xml.indexOf(EndTag, Start) + EndTag.size();
        Xml.replace(Start, End - Start, "<HiddenBefore>" + HiddenBefore + "</HiddenBefore>");
        const auto Stored = TStoredView::LoadFromXML(Xml.toUtf8()).CreateDocument(*View.Project);
        auto& Document = dynamic_cast<TVisualizationDataModel&>(*Stored);
        Document.Initialize();
        Document.UpdateScene();
        return std::pair(Document.GetVisibleSoilElements(false), Document.LostPlaces());
    };
    const int Count = View.Mesh.ElementCount();
    EXPECT_EQ(ShownOf(QString("0 %1 %2").arg(All.back()).arg(Count - All.back())),
              std::pair(std::vector{All.back()}, 0));
    EXPECT_EQ(ShownOf(QString("0 %1 1000000").arg(All.back())).second, 1) << "of other elements";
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
        for (const bool IsShown : {false, true}) {
            Visibility.SetState(TEntityKind::SoilElem, Element, IsShown);
            Visibility.SetState(*Anchor, IsShown);
            View.Document.UpdateScene();
            for (const char* Text : {"Soil: ", "Structures: "})
                EXPECT_EQ(WholeTitle(View.Document).find(Text) == std::string::npos, IsShown) << Text;
        }
        Visibility.SetStates({TEntityKind::SoilElem, View.Mesh.ElementCount()}, false);
        View.Document.UpdateScene();
        EXPECT_THAT(WholeTitle(View.Document), HasSubstr("No results in what is shown"));
        View.Document.VisibilityManager().AutomaticStates.SetStates(
            {TEntityKind::SoilElem, View.Mesh.ElementCount()}, true);
        View.Document.UpdateScene();

        // A part of the values has no colour in a legend that the user has typed.
        const TDisplayedRange Range = View.Display.DisplayedRange();
        TLegendData& Legend = View.Display.LegendData();
        for (const double Share : {0.5, 1.0}) {
            Legend.SetManual(Range.MinValue, std::lerp(Range.MinValue, Range.MaxValue, Share), 10);
            EXPECT_EQ(View.Document.LeftOut(),
                      Share < 1 ? QStringList("Hidden: values outside the legend") : QStringList());
        }
        Legend.SetAutomatic();

        // All loads together are a menu item.
        Visibility.SetStateByClass(TEntityClass::StructureLoadEntityAdapter, false);
        EXPECT_EQ(View.Document.LeftOut(), QStringList());

        View.Show(ctSigyyE);
        TCluster& Cluster = View.Project->DataModel().Clusters[View.Mesh.ClusterOf(Element)];
        TMatSoil Concrete;
        Concrete.SetDrainage(dsNonPorous);
        const auto* Material = std::exchange(Cluster.Material, &Concrete);
        View.Project->SetShowStressForNonPorous(false);
        EXPECT_EQ(View.Document.LeftOut(), QStringList("Hidden: nonporous material"));
        View.Show(ctUtot);
        EXPECT_EQ(View.Document.LeftOut(), QStringList());
        View.Project->SetShowStressForNonPorous(true);
        Cluster.Material = Material;

        // Plastic points have their key in the place of most of the title.
        const auto Entry =
            std::ranges::find_if(ReportCatalogue().Entries(), &TReportInformation::HasPlasticPoints);
        View.Show(*Entry, ptNone);
        EXPECT_EQ(View.Document.LeftOut(), QStringList());
        TGeometryFlagSet Shown = View.Display.DisplayedPlasticPoints();
        View.Display.SetDisplayedPlasticPoints(
            Shown - TGeometryFlagSet{gfPlasticPointsMohrCoulomb, gfPlasticPointsMohrCoulombInaccurate});
        EXPECT_THAT(WholeTitle(View.Document), HasSubstr("(Hidden: Failure points)"));
        for (const TPlasticPointKind& Points : PlasticPointKinds)
            Shown.Exclude(Points.Accurate);
        View.Display.SetDisplayedPlasticPoints(Shown);
        EXPECT_THAT(WholeTitle(View.Document), HasSubstr("(Only inaccurate points)"));
    }
}
