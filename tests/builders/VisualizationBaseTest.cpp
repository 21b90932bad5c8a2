/*
 * Checks when the base class of the plot builders redraws, which range of values it finds, where
 * it puts moved points and what it reads at a picked place. Most tests open a view of a sample,
 * show a quantity, change something and update the scene. They then compare the probe's counters
 * and the revisions and records of the layers, or values that are worked out here in a second way.
 * Results edited in place reach the view with the next rebuild, so that comes before the reading.
 */
#include "builders/drawers/Overlays.h"
#include "builders/drawers/ScanLines.h"
#include "builders/drawers/Structures.h"
#include "core/program/Log.h"
#include "entities/selection/SelectionManager.h"
#include "tests/builders/ProbeBuilder.h"

#include <QScopeGuard>

namespace {

T3DElemSide FirstPlate(const TProbeView& View)
{
    // The sample must have a plate, as the first one is taken without asking.
    return CreateDummyStructuralElementSide(View.Model().Structures.Items(fsPlate).front());
}

void SetLengthUnit(TProbeView& View, const char* Unit)
{
    // This writes straight into the project's data, so the project has to be told in a separate
    // call.
    View.Project.DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, Unit);
    View.Project.DisplayUnitsChanged();
}

} // namespace

TEST(VisualizationBase, TheSurfaceIsRebuiltExactlyWhenWhatItShowsChanges)
{
    TProbeView View(skBlock);
    View.Show(ctUy, ptShadings);
    TDisplayManager& Display = View.Display;
    const auto Cluster = TLeafRange::Of(TEntityKind::SoilElem, View.Model().Mesh.ElementsOfCluster(scSand));

    // The changes add up: a row starts from what the rows before it have left, so their order
    // matters. The deformation scale, for example, is changed on the deformed mesh that the row
    // before it has chosen, and the second "nothing" runs with the logarithmic legend.
    const struct
    {
        const char* Name;
        bool Rebuilds;
        std::function<void()> Change;
    } Changes[] = {
        {"nothing", false, [] {}},
        {"zebra legend", false, [&] { Display.LegendData().SetZebra(true); }},
        {"legend colours", false, [&] { Display.LegendData().SetColorMode(TLegendData::BlueCyan); }},
        {"axes", false, [&] { Display.FlagManager().SwitchViewFlag(vfAxes); }},
        {"nodes", false, [&] { View.Visibility.Visibilities.SetState(View.Model().Mesh.Node(0), true); }},
        {"hidden soil", true, [&] { View.Visibility.Visibilities.SetStates(Cluster, false); }},
        {"hidden plate", true,
         [&] { View.Visibility.Visibilities.SetState(View.Model().Structures.Items(fsPlate)[0], false); }},
        {"smoothing", true, [&] { Display.SmoothMode = false; }},
        {"explosion", true, [&] { Display.ExplodeFactor = 2; }},
        {"mesh lines", true, [&] { Display.FlagManager().SwitchGeometryFlag(gfElementContours); }},
        {"colour table", true, [&] { View.Project.ColorManager().SetColor(clSoilContour, Qt::magenta); }},
        {"units", true, [&] { SetLengthUnit(View, "mm"); }},
        {"step", true, [&] { ASSERT_EQ(View.Project.SetStep(View.Project.Step() - 1), ceNone); }},
        {"logarithmic legend", true, [&] { Display.LegendData().SetLogarithmic(true); }},
        {"nothing, with that legend", false, [] {}},
        {"its decades", true, [&] { Display.LegendData().SetLogScale(3); }},
        {"quantity", true, [&] { Display.SetDisplayType(ReportCatalogue()[riDeformedMesh]); }},
        {"deformation scale", true, [&] { Display.SetScalingType(stTrueScaling); }},
    };
    for (const auto& [Name, Rebuilds, Change] : Changes) {
        SCOPED_TRACE(Name);
        const int Before = View.Builder.Surfaces;
        Change();
        View.Rebuild();
        // The difference must be exactly 1 or 0, so a surface drawn twice for one change fails as
        // well.
        EXPECT_EQ(View.Builder.Surfaces - Before, int(Rebuilds));
        // Checked after the rows without a rebuild too: the former record must still be there, and
        // its intervals must follow a legend that has changed without it.
        const auto& Shadings = View.Records<TPlotRecContourTris>(layerSurface);
        ASSERT_EQ(Shadings.size(), 1u);
        EXPECT_TRUE(std::ranges::equal(Shadings[0].Intervals(), Display.LegendData().ContourIntervalArray()));
    }
}

TEST(VisualizationBase, LogsWhyAPlotIsBlank)
{
    QString Line;
    // Other messages can pass through the same sink, so it keeps the latest line about a plot and
    // leaves Line alone otherwise.
    LogSettings().Sink = [&](TLogLevel, const QString& Text) {
        Line = Text.startsWith("Plot of") ? Text : Line;
        return true;
    };
    QLoggingCategory::setFilterRules("sorvik.diagnostics.debug=true");
    // The sink refers to Line, so it has to go before Line does. Restore is declared later and
    // therefore runs earlier, also when an exception ends the test.
    const auto Restore = qScopeGuard([] {
        LogSettings() = {};
        QLoggingCategory::setFilterRules({});
    });

    TProbeView View(skBlock);
    View.Show(ctUy, ptShadings);
    EXPECT_TRUE(Line.startsWith("Plot of ctUy; ptShadings; results loaded; ")) << Line.toStdString();
    EXPECT_TRUE(Line.contains(" values from ") && Line.contains(" 0 hidden")) << Line.toStdString();

    View.Visibility.Visibilities.SetStateByClass(TEntityClass::SoilElemEntityAdapter, false);
    View.Rebuild();
    // The space before the 0 matters: "120 hidden" contains "0 hidden" too, but does not mean that
    // nothing is hidden.
    EXPECT_TRUE(Line.contains("; no values; ") && !Line.contains(" 0 hidden")) << Line.toStdString();
}

TEST(VisualizationBase, CameraSelectionAndHighlightLeaveTheModelAlone)
{
    TProbeView View(skBlock);
    View.Builder.Draw = DrawStructures;
    View.Show(riDeformedMesh);
    // A revision also tells when a layer has been filled again with equal records, which a count
    // of records would miss.
    const auto Structures = View.Scene.Layer(layerStructures).Revision();
    TSelectionManager& Selection = View.Project.SelectionManager();

    View.Camera->Rotate(0.1, 0.1);
    View.Builder.UpdateScene();
    Selection.AddElement(FirstPlate(View));
    View.Builder.UpdateScene();
    EXPECT_EQ(View.Records<TPlotRecTriangle>(layerSelection).size(), 4u);

    const auto Selected = View.Scene.Layer(layerSelection).Revision();
    Selection.HighLightAddElement(FirstPlate(View));
    Selection.HighLightAddElement(T3DElemSide::Node(1));
    // A node number far beyond the mesh, which must be passed over without a record.
    Selection.HighLightAddElement(T3DElemSide::Node(1 << 30));
    View.Builder.UpdateScene();
    // The plate gives four records, as it does in the selection above, and node 1 gives one
    // symbol: 4 + 1 = 5.
    EXPECT_EQ(View.Scene.Layer(layerInteraction).RecordCount(), 5);
    EXPECT_FALSE(View.Records<TPlotRecSymbol>(layerInteraction).at(0).Text);

    // The one plot is that of Show(); the three updates since then have added none.
    EXPECT_EQ(View.Builder.Plots, 1);
    EXPECT_EQ(View.Scene.Layer(layerStructures).Revision(), Structures);
    EXPECT_EQ(View.Scene.Layer(layerSelection).Revision(), Selected);

    View.Display.FlagManager().SwitchGeometryFlag(gfFixities);
    View.Builder.UpdateScene();
    // Nothing has changed since the update before, so the switched flag costs one plot, from 1 to
    // 2, and not two.
    View.Builder.UpdateScene();
    EXPECT_EQ(View.Builder.Plots, 2);
}

TEST(VisualizationBase, ASelectionMadeWhileDraggingAppearsAfterwards)
{
    TProbeView View(skBlock);
    View.Show(riConnectivityPlot);
    View.Renderer.SetQuality(rqLower);
    View.Project.SelectionManager().AddElement(FirstPlate(View));
    // The selection must stay undrawn through a rebuild and a plain update alike, yet not be
    // forgotten: the first update at normal quality has to bring it.
    View.Rebuild();
    View.Builder.UpdateScene();
    EXPECT_EQ(View.Scene.Layer(layerSelection).RecordCount(), 0);

    View.Renderer.SetQuality(rqNormal);
    View.Builder.UpdateScene();
    EXPECT_EQ(View.Scene.Layer(layerSelection).RecordCount(), 4);
    EXPECT_EQ(View.Builder.Plots, 2);
}

TEST(VisualizationBase, AFailedRebuildLeavesNoFormerPictureAndIsRepeated)
{
    TProbeView View(skSlope);
    View.Show(ctUy);
    // Fails in the middle of the build, once the range has been calculated, when part of the work
    // is already done.
    TEventLink OutOfMemory = View.Builder.OnMinMaxCalculated.AddHandler([] { throw std::bad_alloc(); });
    // Another step puts the range and the surface out of date, so that the rebuild has to
    // calculate them and reaches the handler.
    ASSERT_EQ(View.Project.SetStep(View.Project.Step() - 1), ceNone);
    EXPECT_THROW(View.Rebuild(), std::bad_alloc);
    // All layers count, not just the surface: whatever stayed would show the former step under the
    // new one.
    for (int Layer = 0; Layer < PlotRecLayerCount; ++Layer)
        EXPECT_EQ(View.Scene.Layer(TPlotRecLayer(Layer)).RecordCount(), 0) << Layer;
    EXPECT_TRUE(View.Display.DisplayedRange().IsEmpty());

    OutOfMemory.Unlink();
    // Without Initialize() on purpose: the failed build must have left itself marked as still to
    // be done.
    View.Builder.UpdateScene();
    EXPECT_EQ(View.Records<TPlotRecContourTris>(layerSurface).size(), 1u);
}

TEST(VisualizationBase, TheAxesBesideA2DModelLeaveItInTheMiddle)
{
    TProbeView View(skSlope);
    const TBox Bounds = View.Model().Mesh.Bounds();
    // The diagonal takes the place of a drawn model, as its box is that of the mesh. It is set
    // before Show(), which draws the scene.
    View.Builder.Draw = [&](const TPlotContext& Context) {
        Context.PlotData.AddLine(Bounds.Min, Bounds.Max, layerGeo, {});
    };
    View.Show(ctUy);
    // These are the axes. Without them the middle could not have moved, and the next check would
    // prove nothing.
    ASSERT_EQ(View.Records<TPlotRecArrow>(layerGeo).size(), 2u);
    EXPECT_TRUE(IsNear(View.Camera->BoundingBox().CenterPoint(), Bounds.CenterPoint()));
}

TEST(VisualizationBase, AnEmptySceneStillHasABoxForTheCamera)
{
    TProbeView View(skBlock);
    View.Show(ctUy);
    const TBox& Box = View.Camera->BoundingBox();
    // A cube with sides of 2 has the diagonal sqrt(12), so this ratio fits a box that reaches a
    // fiftieth of MeshDiag to either side of its centre. With a MeshDiag of 50 it would be 2 wide,
    // with a diagonal of about 3.46.
    EXPECT_NEAR(Box.Diagonal() / View.Camera->MeshDiag(), std::sqrt(12) / 50, 1e-9);
}

// ---- Values ----

TEST(DisplayedValues, TheRangeIsThatOfAPlainLoopOverTheShownSoil)
{
    // Large enough for several blocks. The fixed bottom has thousands of equal extremes.
    const QTemporaryDir Folder;
    TProbeView View(skBlock,
                    WriteSampleProject(Folder.path(), {.Kind = skBlock, .NodeCount = 20000, .StepCount = 1}));
    const TMesh& Mesh = View.Model().Mesh;
    View.Show(ctSigyyE);
    View.Visibility.Visibilities.SetStates(
        TLeafRange::Of(TEntityKind::SoilElem, Mesh.ElementsOfCluster(scClayBelow)), false);

    for (const auto& [Quantity, Source] : {std::pair{ctSigyyE, TValueSource::ElementNodes},
                                           {ctSigyyE, TValueSource::StressPoints},
                                           {ctUx, TValueSource::ElementNodes},
                                           {ctPActive, TValueSource::ElementNodes}}) {
        SCOPED_TRACE(qPrintable(IdentifierOf(Quantity)));
        // Set before Show(), because the range is looked for during the rebuild.
        View.Builder.RangeOf = {Source};
        View.Show(Quantity);

        const bool AtNodes = Source == TValueSource::ElementNodes;
        // Smoothed like the view, which nothing here has switched from its default.
        const TResultQuery Query(View.Project.ResultData(), Quantity, {.IsSmoothed = true});
        // The loop relies on an empty range that has its minimum above and its maximum below the
        // values to come, so that the first value sets both.
        TDisplayedRange Expected;
        for (int Index = 0; Index < Mesh.ElementCount(); ++Index) {
            const TSoilElem Element = Mesh.Element(Index);
            if (!Element.IsActive() || Element.ClusterIndex() == scClayBelow)
                continue;
            for (int Local = 0; Local < (AtNodes ? Element.NrNodes() : Element.NrStressPoints()); ++Local) {
                const double Value = Query.Value({AtNodes ? nspNode : nspStressPoint, Index, Local});
                const int Point =
                    AtNodes ? Element.Node(Local).Number() : Element.StressPoint(Local).Number();
                // The strict comparison keeps the first of equal extremes, by element and then by
                // local point, and the builder must name that same one however it divides the
                // work. The range counts elements from 1, so index 0 is stored as 1.
                if (Value < Expected.MinValue)
                    std::tie(Expected.MinValue, Expected.MinMeshPoint, Expected.MinElement) =
                        std::tuple(Value, Point, Index + 1);
                if (Value > Expected.MaxValue)
                    std::tie(Expected.MaxValue, Expected.MaxMeshPoint, Expected.MaxElement) =
                        std::tuple(Value, Point, Index + 1);
            }
        }
        EXPECT_TRUE(View.Display.DisplayedRange() == Expected);
    }
}

TEST(DisplayedValues, NaNAndInfinityAreNeitherExtremesNorValues)
{
    TProbeView View(skSlope);
    View.Show(ctUy);
    const std::span<double> Displacements = View.Project.ResultData().Edit(rbTotalDisplacements);
    // Odd entries become NaN and even ones infinite, so that not one finite displacement is left.
    for (std::size_t Index = 0; Index < Displacements.size(); ++Index)
        Displacements[Index] = Index % 2 ? std::nan("") : HUGE_VAL;
    View.Rebuild();
    EXPECT_TRUE(View.Display.DisplayedRange() == TDisplayedRange());
    EXPECT_TRUE(View.Builder.GetValues().empty());

    // The deformed mesh moves its nodes by these same displacements, and they must not get into
    // the coordinates.
    View.Show(riDeformedMesh);
    EXPECT_TRUE(View.Builder.Context().Deformation.GetNodePosition(1).IsFinite());
}

// ---- Positions ----

TEST(Deformation, ThePictureAndItsScaleFactorDoNotDependOnTheDisplayUnits)
{
    TProbeView View(skSlope);
    View.Show(riDeformedMesh);
    const double Factor = View.Display.GetScaleFactor();
    const double Longest = View.Display.ScaleValue(View.Display.DisplayedRange().MaxValue);
    // MaxMeshPoint is a number counted from 1, while Mesh.Node() takes an index from 0: point 1 is
    // node 0.
    const TNode Node = View.Model().Mesh.Node(View.Display.DisplayedRange().MaxMeshPoint - 1);
    // Worked out from the closed form and not from the results: with a factor of 100, a
    // displacement of 0.01 draws the node 1 away from its place.
    const TSvkPoint Expected = Node.Coord() + Factor * View.Exact().TotalDisplacement(Node.Coord());

    for (const char* Unit : {"m", "mm"}) {
        SetLengthUnit(View, Unit);
        View.Rebuild();
        EXPECT_TRUE(IsNear(View.Builder.Context().Deformation.GetNodePosition(Node.Index()), Expected))
            << Unit;
        EXPECT_DOUBLE_EQ(View.Display.GetScaleFactor(), Factor) << Unit;
        // Whatever unit the maximum is given in, the length that it is drawn with must stay the
        // same.
        EXPECT_NEAR(View.Display.ScaleValue(View.Display.DisplayedRange().MaxValue), Longest, 1e-9) << Unit;
    }
}

TEST(Deformation, SoilExplodesAndShrinksButStructuresOnlyExplode)
{
    TProbeView View(skBlock);
    View.Show(ctUy);
    const TSoilElem Element = View.Model().Mesh.Element(View.Model().Mesh.ElementsOfCluster(scSand)[0]);
    const TStructure& Plate = View.Model().Structures.Items(fsPlate).front();
    const TSvkPoint Middle = View.Model().Mesh.Bounds().CenterPoint(),
                    Cluster = View.Model().Clusters[scSand].CenterPoint, Soil = Element.Node(0).Coord(),
                    Corner = View.Model().Mesh.Coords()[Plate.Nodes[0]];
    // On one axis, with the middle of the model at 0 and the centre of the cluster at 5, a soil
    // node at 6 goes to 6 + 5 - 0 = 11 at a factor of 2, and to 5.5, half way to the centre, at
    // 0.5. The plate stays in place at 0.5. A factor of 1.000001 has to count as 1: a millionth of
    // those 5 would be 0.000005, far more than the tolerance of 1e-9.
    const struct
    {
        double Factor;
        TSvkPoint Soil, Plate;
    } Cases[] = {{1.000001, Soil, Corner},
                 {2, Soil + Cluster - Middle, Corner + Plate.LocalCoords.Location - Middle},
                 {0.5, TSvkPoint::Average(Soil, Cluster), Corner}};
    for (const auto& Case : Cases) {
        View.Display.ExplodeFactor = Case.Factor;
        // Taken without a rebuild, so the context has to follow the present factor by itself.
        const TPlotContext Context = View.Builder.Context();
        EXPECT_TRUE(IsNear(Context.Deformation.GetSoilNodePosition(Element.Index(), Element.Node(0).Index()),
                           Case.Soil, 1e-9));
        EXPECT_TRUE(
            IsNear(Context.Deformation.GetStructureNodePosition(Plate, Plate.Nodes[0]), Case.Plate, 1e-9));
    }
}

TEST(Deformation, AFlatPlateHasOneNormalAtAllItsNodes)
{
    TProbeView View(skBlock);
    View.Show(ctUy);
    const TPlotContext Context = View.Builder.Context();
    for (const TStructure& Plate : View.Model().Structures.Items(fsPlate)) {
        const TSvkPoint First = Context.Deformation.GetDeformedPlateNodeNormal(Plate, Plate.Nodes[0]);
        // The normal may point either way along Axis3, hence the absolute value.
        ASSERT_NEAR(std::abs(TSvkPoint::InProd(First, Plate.LocalCoords.Axis3)), 1, 1e-6);
        // Within the plate the direction does count: the normals are compared as vectors, so one
        // that is turned round fails.
        for (int Local = 1; Local < Plate.NodeCount; ++Local)
            ASSERT_TRUE(
                IsNear(Context.Deformation.GetDeformedPlateNodeNormal(Plate, Plate.Nodes[Local]), First));
    }
}

// ---- Picks ----

// A point on a face as the scene has it: rounded to floats, and wherever the view has moved it.
TEST(HitData, APickOnAFaceReadsTheValueOfThatPointOfTheSoil)
{
    for (const TSampleKind Kind : {skFooting, skSlope, skBlock, skWedges}) {
        TProbeView View(Kind);
        const TMesh& Mesh = View.Model().Mesh;
        for (const auto& [Entry, Explosion] :
             {std::pair{riTotalDisplacements, 1.0}, {riDeformedMesh, 1.0}, {riTotalDisplacements, 2.0}}) {
            SCOPED_TRACE(std::string(InfoOf(Kind).Name) + ' ' + std::to_string(Entry));
            View.Display.ExplodeFactor = Explosion;
            View.Show(Entry);
            const TPlotContext Context = View.Builder.Context();
            for (const int Index : Mesh.ElementsOfCluster(scSand)) {
                const TSoilElem Element = Mesh.Element(Index);
                // Goes round the sides with the index of the element: with four sides, element 6
                // gets FirstSide + 2.
                const int Side = Mesh.ElementType().FirstSide + Index % Mesh.ElementType().SideCount;
                // A 2D element is its own face and has the shape of its type; in 3D the shape is
                // that of the side.
                const TShapeData* Shape =
                    Mesh.ElementType().Is3D() ? Element.SideShapeData(Side) : Mesh.ElementType().ShapeData;
                TSvkPoint Drawn, Place;
                // The mean of three corners lies inside their triangle: (0, 0), (3, 0) and (0, 3)
                // give (1, 1). Drawn is that point where the view has moved it, Place the same
                // point in the undeformed soil.
                for (const int Local : Shape->Faces[0]) {
                    Drawn +=
                        1.0 / 3 * Context.Deformation.GetSoilNodePosition(Index, Element.Node(Local).Index());
                    Place += 1.0 / 3 * Element.Node(Local).Coord();
                }
                THitData Hit(View.Model(), CreateDummySoilSide(View.Model(), Element, TElementType(Side)),
                             {float(Drawn.X), float(Drawn.Y), float(Drawn.Z)});
                View.Builder.ProcessHitData(Hit);
                // Coordinates can be asked for like any quantity. They show which place the pick
                // was traced back to, so a displacement or an explosion that was not undone is
                // noticed here.
                ASSERT_NEAR(View.Builder.GetHitDataContourTypeValues(ctX, Hit), Place.X, 0.01);
                ASSERT_NEAR(View.Builder.GetHitDataContourTypeValues(ctY, Hit), Place.Y, 0.01);
            }
        }
    }
}

TEST(HitData, APickIsSmoothedExactlyWhenThePlotIs)
{
    TProbeView View(skSlope);
    const TMesh& Mesh = View.Model().Mesh;
    double LargestDifference = 0;
    for (const bool IsSmoothed : {true, false}) {
        View.Display.SmoothMode = IsSmoothed;
        View.Show(ctSigxxE);
        const TResultQuery Shown(View.Project.ResultData(), ctSigxxE, {.IsSmoothed = IsSmoothed});
        const TResultQuery Other(View.Project.ResultData(), ctSigxxE, {.IsSmoothed = !IsSmoothed});
        for (const int Index : Mesh.ElementsOfCluster(scSand)) {
            const TSoilElem Element = Mesh.Element(Index);
            const TResultEntity Corner = TResultEntity::SoilNode(Index, 0);
            THitData OnSide(
                View.Model(),
                CreateDummySoilSide(View.Model(), Element, TElementType(Mesh.ElementType().FirstSide)),
                Element.Node(0).Coord());
            THitData OnNode(View.Model(), T3DElemSide::Node(Element.Node(0).Number()), {});
            // The same corner picked in two ways: as a point on a side of a known element, and as
            // a bare node, for which an element has yet to be found.
            for (THitData* Hit : {&OnSide, &OnNode}) {
                View.Builder.ProcessHitData(*Hit);
                // For the bare node that may be a neighbour of the element in this loop, so the
                // local index is looked up in the element that the hit has settled on.
                const int Local = Hit->SoilElem.LocalIndexOf(Element.Node(0));
                ASSERT_NEAR(View.Builder.GetHitDataContourTypeValues(ctSigxxE, *Hit),
                            Shown.Value(TResultEntity::SoilNode(Hit->SoilElem.Index(), Local)), 0.01);
            }
            // If smoothed and raw values were alike in this sample, the checks above would pass
            // whatever the builder did; the largest difference rules that out.
            LargestDifference =
                std::max(LargestDifference, std::abs(Shown.Value(Corner) - Other.Value(Corner)));
        }
    }
    EXPECT_GT(LargestDifference, 1) << "smoothing changes nothing here";
}

TEST(HitData, APickedNodeReadsItsValueInAnElementThatIsShown)
{
    TProbeView View(skSlope);
    View.Show(ctSigxxE);
    const TMesh& Mesh = View.Model().Mesh;
    const TSoilElem Shown = Mesh.Element(Mesh.ElementsOfCluster(scSand).back());
    // With everything else hidden, a node that several elements share has just one shown element
    // to be read in.
    View.Visibility.Visibilities.SetRootState(false);
    View.Visibility.Visibilities.SetState(Shown, true);
    for (int Local = 0; Local < Shown.NrNodes(); ++Local) {
        THitData Hit(View.Model(), T3DElemSide::Node(Shown.Node(Local).Number()), {});
        View.Builder.ProcessHitData(Hit);
        EXPECT_EQ(Hit.SoilElem.Index(), Shown.Index());
        // NaN and 0 fail this comparison too, so a value that was not found cannot pass.
        EXPECT_LT(View.Builder.GetHitDataContourTypeValues(ctSigxxE, Hit), 0);
    }

    THitData Nothing(View.Model(), T3DElemSide::Node(1 << 30), {});
    // An unknown node is no error: it is processed like the others and then reads as NaN.
    View.Builder.ProcessHitData(Nothing);
    EXPECT_TRUE(std::isnan(View.Builder.GetHitDataContourTypeValues(ctSigxxE, Nothing)));
}

// Also beside interfaces, and at the middle of a curved side, which lies in the straight neighbour.
TEST(HitData, EveryNodeOfTheSoilHasAnElementInEveryStep)
{
    TProbeView View(skTunnel);
    for (const TStep& Step : View.Project.ExistingSteps()) {
        ASSERT_EQ(View.Project.SetStep(Step.Step), ceNone);
        // Shown again after the change of step, so that the picks work on the elements of that
        // step.
        View.Show(ctSigxxE);
        int Missing = 0;
        for (int Node = 0; Node < View.Model().Mesh.NodeCount(); ++Node) {
            THitData Hit(View.Model(), T3DElemSide::Node(Node + 1), {});
            View.Builder.ProcessHitData(Hit);
            // Adds 1 for a soil node that is left without an element; other nodes need none.
            // Counting gives one message for a step instead of one for each node.
            Missing += Hit.Node.IsSoilNode() && !Hit.SoilElem;
        }
        EXPECT_EQ(Missing, 0) << "step " << Step.Step;
    }
}

TEST(DisplayedRange, RoundOffInOneComponentIsNoPicture)
{
    TProbeView View(skSlope);
    View.Show(ctUx);
    EXPECT_FALSE(View.Display.DisplayedRange().IsUniform());
    // The shown component swings by 1e-16 or 1e-9 beside another of 0.01. That is 1e-14 of it,
    // which is round-off, or 1e-7, which is a picture. The shown values alone cannot tell the two
    // apart, so the builder must look at the component beside them.
    for (const auto& [Across, IsUniform] : {std::pair{1e-16, true}, {1e-9, false}}) {
        const std::span<double> Values = View.Project.ResultData().Edit(rbTotalDisplacements);
        // A node has three entries: those of node 2 are 6, 7 and 8. The third is left as it is.
        for (std::size_t Node = 0; Node < Values.size() / 3; ++Node) {
            Values[3 * Node] = Node % 2 == 0 ? Across : -Across;
            Values[3 * Node + 1] = -0.01;
        }
        View.Rebuild();
        EXPECT_EQ(View.Display.DisplayedRange().IsUniform(), IsUniform) << Across;
    }
}

// Whatever the units of the project, and whatever was shown before.
TEST(DisplayedRange, RoundOffBesideHiddenPressuresIsNoPicture)
{
    for (const double Unit : {1.0, 1e6, 1e-6}) {
        TProbeView View(skSlope);
        const TMesh& Mesh = View.Model().Mesh;
        View.Show(ctPActive);
        const auto FillDry = [&](double Pressure) {
            TResultData& Results = View.Project.ResultData();
            const std::span<double> Values = Results.IsAtElementNodes(rbPSteadyWithSuction)
                                                 ? Results.EditAtElementNodes(rbPSteadyWithSuction)
                                                 : Results.Edit(rbPSteadyWithSuction);
            // The number of points in an element follows from the storage found above: 600 values
            // in 100 elements make 6 each, and value 13 belongs to element 13 / 6 = 2.
            const int PerElement = int(Values.size()) / Mesh.ElementCount();
            // The sand swings around zero by the given pressure, while the rest of the soil gets
            // -100, all in the unit of this pass.
            for (int Index = 0; Index < std::ssize(Values); ++Index)
                Values[Index] = Mesh.ClusterOf(Index / PerElement) != scSand ? -100 * Unit
                                : Index % 2 == 0                             ? Pressure * Unit
                                                                             : -Pressure * Unit;
            // Zeroed so that the steady pressures written above are what varies.
            std::ranges::fill(Results.Edit(rbPExcess), 0);
            View.Rebuild();
        };
        // Scaled like the pressures, so that the passes differ in their units and not in their
        // proportions.
        View.Project.DataModel().GenInfo.WWater *= Unit;
        FillDry(1e-13);
        // All soil is still shown, and nearly 0 beside -100 is a picture.
        EXPECT_FALSE(View.Display.DisplayedRange().IsUniform());
        // From here the sand alone is shown, and the pressures that give its values away as
        // round-off are hidden.
        View.Visibility.Visibilities.SetRootState(false);
        View.Visibility.Visibilities.SetStates(
            TLeafRange::Of(TEntityKind::SoilElem, Mesh.ElementsOfCluster(scSand)), true);
        FillDry(1e-13);
        EXPECT_TRUE(View.Display.DisplayedRange().IsUniform()) << Unit;
        // This is 1e-8 of the hidden 100 and has to show, while 1e-13 is 1e-15 of it and must not.
        // Both ratios are the same in any unit.
        FillDry(1e-6);
        EXPECT_FALSE(View.Display.DisplayedRange().IsUniform()) << Unit;
    }
}

TEST(ScanLine, ALegendOfSixtyIntervalsLabelsEveryThirdLine)
{
    TLegendData Legend;
    // Sixty intervals from 0 to 60 are 1 wide, so that a bound has its own index as its value.
    Legend.SetManual(0, 60, 60);
    TPlotRecScanline ScanLine;
    ScanLine.ScanLineType = sltMinMax;
    ScanLine.CreateMinMaxScanLine({0, 0, 0}, 0, {60, 0, 0}, 60, TSvkPoint::UnitZ());
    // Sixty intervals have 59 bounds between them. The segment for a bound crosses the scan line,
    // which runs along x with values equal to x, at x = Iso.
    for (int Iso = 1; Iso < 60; ++Iso)
        CheckScanLineCrossing(ScanLine, Legend, {double(Iso), -1, 0}, {double(Iso), 1, 0}, TSvkPoint::UnitZ(),
                              Iso);
    // The multiples of 3 from 3 to 57 are 57 / 3 = 19.
    ASSERT_EQ(ScanLine.Crossings().size(), 19u);
    for (const TScanPoint& Point : ScanLine.Crossings())
        EXPECT_EQ(Point.Value, Legend.IntervalBound(3 * Point.ID));
}
