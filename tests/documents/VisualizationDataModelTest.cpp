/*
 * Checks the model view as a user meets it: titles, filters, hidden elements, labels, picking and
 * views stored and opened again. Most tests show a quantity of a sample in a TView, change its
 * display manager, filters or visibilities, and compare the outcome with a closed-form solution,
 * the mesh or a second picture. Stored views are rebuilt through CreateDocument, and those tests
 * register the document class for model views first. Node and element numbers start at 1 while
 * mesh indices start at 0, which explains the steps by one between them.
 */
#include "documents/VisualizationDataModel.h"
#include "project/views/StoredView.h"
#include "project/views/ViewKind.h"
#include "project/views/VisualizationDataManager.h"

#include "ModelView.h"
#include "core/text/MarkupText.h"
#include "core/text/SignificantDigits.h"
#include "documents/PlotFilters.h"
#include "model/mesh/SoilElem.h"
#include "visualization/settings/GlobalSettings.h"

#include <gmock/gmock.h>

#include <set>

using testing::HasSubstr;

namespace {

// The scene is updated first, so that changes to filters or visibilities show in the picture.
QImage Picture(TVisualizationData& Document)
{
    Document.UpdateScene();
    return Document.Renderer().Picture({400, 300});
}

} // namespace

TEST(ModelDocument, TitleNamesTheExtremesAndWhereTheyAre)
{
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        TView View(Kind);
        View.Show(ctUx);
        View.ShowInMillimetres();
        const TDisplayedRange& Range = View.Display.DisplayedRange();
        // MinMeshPoint is a node number, so node 1 is found at index 0 of the coordinates.
        const double Exact = TClosedForm(TSampleModel(Kind), View.Project->Step())
                                 .TotalDisplacement(View.Mesh.Coords()[Range.MinMeshPoint - 1])
                                 .X;
        // The closed form is in metres and the view in millimetres, hence the factor 1000. A
        // displacement of -0.0123 is expected as -12.3 mm, written with four digits.
        EXPECT_EQ(View.Title(2), QString("Minimum value = %1 mm (Element %2 at Node %3)")
                                     .arg(FloatToMarkupText(4, 1000 * Exact))
                                     .arg(Range.MinElement)
                                     .arg(Range.MinMeshPoint)
                                     .toStdString());
        EXPECT_THAT(View.Title(1), testing::StartsWith("Maximum value = "));
    }
}

TEST(ModelDocument, TitleSaysWhenThereIsNothingToCompare)
{
    TView View(skFooting);
    View.Show(ctSigxxE);
    // A range from 0 to 0 holds results that are all alike, whereas a default range holds none,
    // and the title tells the two apart.
    for (const auto& [Range, Expected] :
         {std::pair(TDisplayedRange{0, 0}, "Uniform value of 0"), {TDisplayedRange(), "No results"}}) {
        View.Display.SetMinMaxValues(Range);
        EXPECT_THAT(View.Title(1), testing::StartsWith(Expected));
        EXPECT_EQ(View.Title(2), " ");
    }
    View.Show(ctQualityArea);
    // Where the unit is missing, no double space may be left in its place.
    EXPECT_THAT(View.Title(1), testing::Not(HasSubstr("  "))) << "without a unit";
    View.Show(ctSigxxE);
    View.Display.SetMinMaxValues({});
    // The legend now has limits of its own, but these must not pass for results.
    View.Display.LegendData().SetManual(0, 1, 10);
    EXPECT_EQ(View.Title(1), "No results") << "with a manual legend";

    // The filter dialog agrees with the title on what is a rounding error.
    for (const auto& [Min, Text] : {std::pair(4.96e-17, "0.000 "), {4.96e-9, "4.960*10^-9# "}}) {
        // Against a maximum of 0.05, a minimum of 4.96e-17 is about 1e-15 of it and shows as zero,
        // while 4.96e-9 is about 1e-7 of it and keeps its digits.
        View.Display.SetMinMaxValues({Min, 0.05});
        EXPECT_THAT(View.Title(2), testing::StartsWith(std::string("Minimum value = ") + Text));
        const TFilterList Filters = View.Document.GetFilters();
        // The value filter is the second in the list. The cast to a reference throws should
        // another kind of filter stand there.
        EXPECT_THAT(dynamic_cast<TValueFilter&>(Filters.at(1).Filter()).MinValueText.toStdString(),
                    testing::StartsWith(Text));
    }

    // An animation that starts without displacements locks a legend of one value.
    View.Show(ctUy);
    View.Display.SetMinMaxValues({0, 0});
    View.Display.LockMinMax();
    // The title has to follow the new range although the legend is still locked at zero.
    View.Display.SetMinMaxValues({-0.5, 0.25});
    EXPECT_THAT(View.Title(1), testing::StartsWith("Maximum value = 0.25"));
}

TEST(ModelDocument, TitleExplainsScaleSignAndStep)
{
    TView View(skFooting);
    View.Show(ReportCatalogue()[riDeformedMesh], ptNone);
    View.Display.SetScalingType(stManualScaling);
    View.Display.SetManualScaleFactor(50);
    EXPECT_THAT(View.Title(0), HasSubstr("(scaled up 50.0 times)"));
    // A factor of exactly 1 is worded as true scale. With logarithmic scaling, below, the same
    // factor is still given as a number.
    View.Display.SetManualScaleFactor(1);
    EXPECT_THAT(View.Title(0), HasSubstr("(at true scale)"));
    View.Display.SetScalingType(stLogManualScaling);
    View.Display.ScaleFactors().SetScaleFactorOfType(sgDeformation, stLogManualScaling, 1);
    EXPECT_THAT(View.Title(0), HasSubstr("(logarithmically scaled up 1.00 times)"));

    View.Show(ctPActive);
    View.Document.SetAnimation(true);
    // The note on the sign and the step are expected right after each other, the step because the
    // view is part of an animation.
    EXPECT_THAT(View.Title(0),
                HasSubstr("(Pressure = negative) (Step " + std::to_string(View.Project->Step())));

    // A value of -1 means that the element or the point is unknown, and its part of the text is
    // left out.
    EXPECT_EQ(View.Document.GetMinMaxLocationText(-1, -1), "");
    EXPECT_EQ(View.Document.GetMinMaxLocationText(-1, 7), " (at Node 7)");
    EXPECT_EQ(View.Document.GetMinMaxLocationText(12, -1), " (Element 12)");
    // The second number is a node or a stress point depending on the plot type, and the text has
    // to name the right one.
    View.Display.SetPlotType(ptStressPointLabels);
    EXPECT_EQ(View.Document.GetMinMaxLocationText(12, 7), " (Element 12 at Stress point 7)");
}

TEST(ModelDocument, AStoredViewGivesTheSamePicture)
{
    TVisualizationDataManager::Register(TViewKind::Model,
                                        TVisualizationDataBaseClass::Of<TVisualizationDataModel>());
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        TView View(Kind);
        View.Show(ctUy);
        // Only a corner stays, so the scene lies far from the middle of the mesh.
        View.Filter<TCoordinatesFilter>(0, [](TCoordinatesFilter& Filter) {
            Filter.CompareType = fctLarger;
            // For a model from 0 to 100 the limit is 20. The filter takes away what is larger, so
            // the fifth with the lowest X stays.
            Filter.TestValue = 0.8 * Filter.Modelbounds.Min.X + 0.2 * Filter.Modelbounds.Max.X;
        });
        View.Document.VisibilityManager().Visibilities.SetStateByClass(TEntityClass::StructureEntityAdapter,
                                                                       false);
        View.Document.PlotWorld().SetDrawingSize(400, 300);
        View.Document.UpdateScene();
        View.Document.PlotWorld().Zoom(1.5);
        View.Document.PlotWorld().Pan(0.1, 0.2);
        // Manual limits are part of what has to come back, as they change the colours of the
        // picture.
        View.Display.LegendData().SetManual(-0.04, 0.01, 5);
        const QImage Expected = Picture(View.Document);

        // The project is opened a second time, so that the picture cannot lean on the state of the
        // first one.
        const auto SecondRun = Open(Kind);
        const auto Stored = TStoredView(View.Document, "", false).CreateDocument(*SecondRun);
        ASSERT_TRUE(Stored);
        Stored->Initialize();
        EXPECT_TRUE(Picture(dynamic_cast<TVisualizationData&>(*Stored)) == Expected) << InfoOf(Kind).Name;
    }
}

TEST(ModelDocument, AStoredViewTellsOtherProgramsOfAnUpdatedMesh)
{
    // The first sample has no updated mesh and the second has one, so both answers are covered.
    for (const auto& [Kind, Answer] : {std::pair(skFooting, "False"), {skSoftGround, "True"}}) {
        const TView View(Kind);
        EXPECT_THAT(TStoredView(View.Document, "", false).Xml().toStdString(),
                    HasSubstr(std::string("<DeformedResultView>") + Answer));
    }
}

TEST(ModelDocument, HidesAndShowsElements)
{
    TView View(skBlock);
    TVisualizationDataModel& Document = View.Document;
    const std::vector<int> All = Document.GetVisibleSoilElements(false);
    // An element from the middle of the list, used below for its cluster, its neighbours and its
    // first node.
    const TSoilElem Element = View.Mesh.Element(All[All.size() / 2]);
    // Collects indices, not numbers, so that they can be compared with those the mesh gives for
    // the cluster.
    const auto VisibleInCluster = [&] {
        std::set<int> Found;
        for (const int Index : Document.GetVisibleSoilElements(false))
            if (View.Mesh.ClusterOf(Index) == Element.ClusterIndex())
                Found.insert(Index);
        return Found;
    };
    int Notifications = 0;
    const TEventLink Link = Document.VisibilityManager().OnStateChanged.AddHandler([&] { ++Notifications; });

    // Valid numbers run from 1 to the element count. Anything outside has to be ignored, without
    // even a notification.
    for (const int Unknown : {0, -1, View.Mesh.ElementCount() + 1}) {
        Document.DeleteSoilElement(Unknown);
        Document.DeleteSoilElementClusterException(Unknown);
    }
    EXPECT_EQ(Notifications, 0);

    // What should remain of the cluster is the element itself and the members that share a side
    // with it.
    std::set<int> Expected{Element.Index()};
    for (const int Other : View.Mesh.ElementsOfCluster(Element.ClusterIndex()))
        if (View.Mesh.SideTowards(Element.Index(), Other))
            Expected.insert(Other);
    Document.DeleteSoilElementClusterException(Element.Number());
    EXPECT_EQ(VisibleInCluster(), Expected);
    // One call gives one notification, however many elements it hides.
    EXPECT_EQ(Notifications, 1);

    // Now the rest of the cluster goes too. The count shows that the elements of other clusters
    // were left alone by both calls.
    Document.DeleteSoilElementClusterGroup(Element.Number());
    EXPECT_EQ(Document.GetVisibleSoilElements(false).size(),
              All.size() - View.Mesh.ElementsOfCluster(Element.ClusterIndex()).size());

    Document.DeleteSoilElementExceptNode(Element.Node(0).Number());
    // The element is found again although its whole cluster was hidden by the step before.
    EXPECT_THAT(Document.GetVisibleSoilElements(true), testing::Contains(Element.Index()));
    // A local index below zero would mean that the element does not have the node.
    for (const int Index : Document.GetVisibleSoilElements(true))
        EXPECT_GE(View.Mesh.Element(Index).LocalIndexOf(Element.Node(0)), 0);
    // There is no node 0, so no element can touch it and none is left.
    Document.DeleteSoilElementExceptNode(0);
    EXPECT_THAT(Document.GetVisibleSoilElements(true), testing::IsEmpty());
}

TEST(ModelDocument, FiltersTakeTheirLimitsInDisplayUnits)
{
    TView View(skFooting);
    View.Show(ctUy);
    View.ShowInMillimetres();
    const TSampleModel Drawn(skFooting);
    const TClosedForm Exact(Drawn, View.Project->Step());
    // The limit is in millimetres like the displayed range: a minimum of -30 gives -10. The middle
    // is in metres and moved by 0.01, so that nodes right on the centre line do not sit on the
    // limit.
    const double Limit = View.Display.DisplayedRange().MinValue / 3,
                 Middle = View.Mesh.Bounds().CenterPoint().X + 0.01;
    // Works out from the mesh alone which elements should be seen: active ones with at least one
    // node that passes. The result must not be empty, or the comparison would prove little.
    const auto ExpectVisible = [&](const std::function<bool(const TSvkPoint&)>& Keeps) {
        std::vector<int> Expected;
        for (int Index = 0; Index < View.Mesh.ElementCount(); ++Index)
            if (View.Mesh.IsActive(Index) &&
                std::ranges::any_of(View.Mesh.ElementNodes(Index),
                                    [&](int Node) { return Keeps(View.Mesh.Coords()[Node]); }))
                Expected.push_back(Index);
        EXPECT_GT(Expected.size(), 0u);
        EXPECT_EQ(View.Document.GetVisibleSoilElements(false), Expected);
    };

    View.Filter<TValueFilter>(1, [&](TValueFilter& Filter) {
        // The comparison names what is taken away, so values up to the limit stay.
        Filter.CompareType = fctLarger;
        Filter.TestValue = Limit;
    });
    ExpectVisible([&](const TSvkPoint& P) { return 1000 * Exact.TotalDisplacement(P).Y <= Limit; });

    View.Filter<TCoordinatesFilter>(0, [&](TCoordinatesFilter& Filter) {
        // Starts from all elements again, so the value filter above no longer counts and only X
        // decides.
        Filter.StartPos = fspNewSelection;
        // A middle at 12.01 m has to be entered as 12010, since the filter reads its limit in the
        // unit shown.
        Filter.TestValue = 1000 * Middle;
    });
    ExpectVisible([&](const TSvkPoint& P) { return P.X >= Middle; });

    View.Document.ShowAllFiltered();
    ExpectVisible([](const TSvkPoint&) { return true; });
}

// As a concrete wall is, in a plot of stresses of the soil.
TEST(ModelDocument, AnElementWithoutValuesIsNoLargerThanAnything)
{
    TValueFilter Filter;
    Filter.WholeorOne = fwoOne;
    // A span that no value was added to, as an element without results has.
    const TValueSpan None;
    const bool PassesLess = !Filter.FilterValues(None.Min, None.Max);
    Filter.CompareType = fctLarger;
    // FilterValues tells what is taken out, hence the negation. Exactly one of the two comparisons
    // may let the empty span through.
    EXPECT_NE(!Filter.FilterValues(None.Min, None.Max), PassesLess);
}

TEST(ModelDocument, AFilterOnStressLabelsSeesTheirValues)
{
    TView View(skFooting);
    View.Show(ctSigyyE, ptNodeLabels);
    const TDisplayedRange Range = View.Display.DisplayedRange();
    // The limit lies halfway, -50 for a range from -100 to 0, so the node with the maximum has to
    // pass and the one with the minimum has to fail.
    View.Filter<TValueFilter>(
        1, [&](TValueFilter& Filter) { Filter.TestValue = (Range.MinValue + Range.MaxValue) / 2; });
    const TStateAccessor& Passes = View.Document.VisibilityManager().FilterStates;
    EXPECT_TRUE(Passes.GetState(View.Mesh.Node(Range.MaxMeshPoint - 1)));
    EXPECT_FALSE(Passes.GetState(View.Mesh.Node(Range.MinMeshPoint - 1)));

    View.Show(ReportCatalogue()[riConnectivityPlot], ptNone);
    // A connectivity plot shows no values and offers no filters at all.
    EXPECT_TRUE(View.Document.GetFilters().empty());
}

TEST(ModelDocument, FindsItsFormulaWhenItIsDefinedAgain)
{
    TVisualizationDataManager::Register(TViewKind::Model,
                                        TVisualizationDataBaseClass::Of<TVisualizationDataModel>());
    TView View(skFooting);
    TCalculatedResults& Formulas = View.Project->DataModel().CalculatedResults;
    // Two formulas, of which the view shows the second, twice the vertical displacement.
    Formulas = TCalculatedResults({{{{ctUx}}, "One", "L", "A"}, {{{ctUy}}, "Two", "L", "2*A"}});
    View.Show(ReportCatalogue()[riCalculatedResults], ptShadings);
    View.Display.Parameter = TResultParameter("Two");
    const TStoredView Stored(View.Document, "", false);
    // Taken away only after the view was stored, so the reopened document knows its formula by
    // name but finds no definition.
    Formulas = {};
    const auto Opened = Stored.CreateDocument(*View.Project);
    auto& Document = dynamic_cast<TVisualizationDataModel&>(*Opened);
    Document.Initialize();
    EXPECT_THAT(Document.DetermineTitleText()[0].toStdString(), testing::HasSubstr("Two (not available)"));
    // Only "Two" comes back and is now the first in the list, so a document that remembered the
    // position would miss it.
    Formulas = TCalculatedResults({{{{ctUy}}, "Two", "L", "2*A"}});
    // The document stays open and has to pick up the new definition by itself.
    Document.ReInitialize();
    Document.UpdateScene();
    EXPECT_THAT(Document.DetermineTitleText()[0].toStdString(), testing::StartsWith("Two"));
    EXPECT_FALSE(Document.DisplayManager().DisplayedRange().IsEmpty());
}

TEST(ModelDocument, ANodesLabelIsWhatTitlePickAndFilterSayAlsoWithoutSmoothing)
{
    TView View(skFooting);
    // Switched off before Show, so that the labels are already built from unsmoothed values.
    View.Display.SmoothMode = false;
    View.Show(ctSigyyE, ptNodeLabels);
    const TDisplayedRange Range = View.Display.DisplayedRange();
    std::map<int, QString> Labels;
    for (const auto& Nodes :
         View.Document.PlotData().Layer(layerAboveStructures).Records<TPlotRecSymbolCollection>())
        for (const TSymbolLabel& Label : Nodes.Labels())
            Labels[Nodes.Instances()[Label.Index].ID] = Label.Script();
    // Without this the loop below would pass on a plot that has hardly any labels.
    ASSERT_GT(Labels.size(), 1000u);
    // The number in the title comes from this range, so the label has to show the same four
    // digits.
    EXPECT_EQ(Labels[Range.MinMeshPoint], FormatSignificant(4, Range.MinValue));
    for (const auto& [Node, Label] : Labels) {
        // Stands in for a click on the node. The hit has to be processed before its value can be
        // asked for.
        THitData Hit(View.Project->DataModel(), T3DElemSide::Node(Node), {});
        View.Document.Visualization().ProcessHitData(Hit);
        const double Picked = View.Document.Visualization().GetHitDataContourTypeValues(ctSigyyE, Hit);
        ASSERT_EQ(FormatSignificant(4, Picked), Label) << "node " << Node;
    }
}

TEST(ModelDocument, AFilterRemovesLabelsFromThePicture)
{
    for (const auto& [PlotType, Class] : {std::pair{ptNodeLabels, TEntityClass::NodeGroupEntity},
                                          {ptStressPointLabels, TEntityClass::StressPointGroupEntity}}) {
        TView View(skFooting);
        // Makes sure the labels of this class are shown, as hidden ones could not vanish from the
        // picture.
        View.Document.VisibilityManager().AutomaticStates.SetStateByClass(Class, true);
        View.Show(ctUy, PlotType);
        const QImage All = Picture(View.Document);
        View.Filter<TCoordinatesFilter>(
            0, [](TCoordinatesFilter& Filter) { Filter.TestValue = Filter.Modelbounds.CenterPoint().X; });
        // Only a difference is asked for: half of the labels should be gone, wherever they are
        // drawn.
        EXPECT_TRUE(Picture(View.Document) != All) << IdentifierOf(PlotType).toStdString();
    }
}

// Windows call SetPlotTypes whenever they are activated.
TEST(ModelDocument, TheCutoffOfAQualityPlotStaysAsTheUserSetIt)
{
    TVisualizationDataManager::Register(TViewKind::Model,
                                        TVisualizationDataBaseClass::Of<TVisualizationDataModel>());
    TView View(skBlock);
    View.Show(ctQualityQ, ptFilterShading);
    // The default for this quantity, which a later SetPlotTypes must not bring back.
    EXPECT_EQ(View.Display.LegendData().IsoValue(), 0.1);
    View.Display.LegendData().SetIsoValue(0.4);
    const auto Stored = TStoredView(View.Document, "", false).CreateDocument(*View.Project);
    // Both the open view and its stored copy go through the call, since the copy could lose the
    // value on its way as well.
    for (TDisplayManager* Display :
         {&View.Display, &dynamic_cast<TVisualizationData&>(*Stored).DisplayManager()}) {
        Display->SetPlotTypes();
        EXPECT_EQ(Display->LegendData().IsoValue(), 0.4);
    }
}

// Stress points inside a 3D model need its soil to be hidden, but a stored view may lack both.
TEST(ModelDocument, AStoredViewShowsTheSoilAsItWasWhateverNewViewsShow)
{
    TVisualizationDataManager::Register(TViewKind::Model,
                                        TVisualizationDataBaseClass::Of<TVisualizationDataModel>());
    // The settings are shared by the whole program. The copy is put back however the test ends, so
    // that later tests do not see the change.
    const auto Restore = qScopeGuard([Before = GlobalSettings()] { GlobalSettings() = Before; });
    for (const bool ShowsSoil : {false, true}) {
        GlobalSettings().Set(TGlobalSettings::DisplayStressPoints, false);
        TView View(skBlock);
        if (!ShowsSoil)
            View.Display.FlagManager().RemoveGeometryFlag(gfMaterials);
        // Changed between storing and opening, so a document that took its flags from the settings
        // for new views would show up here.
        GlobalSettings().Set(TGlobalSettings::DisplayStressPoints, true);
        const auto Stored = TStoredView(View.Document, "", false).CreateDocument(*View.Project);
        const TFlagManager& Flags = dynamic_cast<TVisualizationData&>(*Stored).DisplayManager().FlagManager();
        EXPECT_EQ(Flags.IsGeometryFlagSet(gfMaterials), ShowsSoil);
    }
}

TEST(ModelDocument, OffersTheElevenNearestVisiblePoints)
{
    TView View(skFooting);
    // The target is a stress point of a visible element, so it is itself among the candidates, at
    // distance zero.
    const TSoilElem Element = View.Mesh.Element(View.Document.GetVisibleSoilElements(false).back());
    const TNodeStressPoint Target(Element.StressPoint(2));
    const auto Points = View.Document.GetClosestNodesandStressPoints(Target.Coord());
    ASSERT_EQ(Points.size(), 11u);
    EXPECT_EQ(Points.front(), Target);
    // Nearest first, measured from the target. Points at equal distance may come in any order.
    EXPECT_TRUE(std::ranges::is_sorted(Points, {}, [&](const TNodeStressPoint& Point) {
        return TSvkPoint::Distance(Point.Coord(), Target.Coord());
    }));

    // With its element hidden, the stress point is no longer visible and must not be offered.
    View.Document.DeleteSoilElement(Element.Number());
    EXPECT_THAT(View.Document.GetClosestNodesandStressPoints(Target.Coord()),
                testing::Not(testing::Contains(Target)));

    // Excavated soil has no points, so a place in it leads to the soil around, however far.
    View.Document.VisibilityManager().Visibilities.SetStateByClass(TEntityClass::StructureEntityAdapter,
                                                                   false);
    // This place lies far outside the mesh, and the search still has to fill the list rather than
    // stop at some radius.
    EXPECT_EQ(View.Document.GetClosestNodesandStressPoints({1e4, 1e4, 0}).size(), 11u);
}

// Many plates of a wall meet at the head of an anchor.
TEST(ModelDocument, OffersEachStructureAtANode)
{
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        TView View(Kind);
        const TDataModel& Model = View.Project->DataModel();
        int Heads = 0;
        for (const TStructure& Anchor : Model.Structures.Items(fsNodeToNodeAnchor)) {
            // Anchors that are not active in this step are not there to be picked.
            if (!Anchor.Enabled)
                continue;
            // Built from the first node together with the anchor, as the same node can also be
            // offered for the soil or for a plate.
            const TNodeStressPoint Head(Model.Mesh.Node(Anchor.Nodes[0]), Anchor);
            EXPECT_THAT(View.Document.GetClosestNodesandStressPoints(Head.Coord()), testing::Contains(Head));
            ++Heads;
        }
        // Fails if the sample has no active anchor, as the loop would then have checked nothing.
        EXPECT_GT(Heads, 0);
    }
}
