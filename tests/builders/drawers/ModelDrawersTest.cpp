/*
 * Draws structures, loads, points and open cuts of sample projects and compares the records in the
 * layers of the scene with the model or its exact solution. Most tests hand a single drawer to the
 * probe builder, show a quantity and read the records back; after a change to the model or the
 * display they draw again. The labels of selected points and the open cuts are refreshed by
 * UpdateScene alone, and the tests for them rely on that.
 */
#include "builders/drawers/Loads.h"
#include "builders/drawers/Overlays.h"
#include "builders/drawers/Points.h"
#include "builders/drawers/Structures.h"
#include "entities/selection/SelectionManager.h"
#include "project/OpenCuts.h"
#include "tests/builders/ProbeBuilder.h"

namespace {

// The drawer has to be set before Show, which builds the scene with it. Tests call this again
// after they have changed the model, to get records of the new state.
void Draw(TProbeView& View, void (*Drawer)(const TPlotContext&))
{
    View.Builder.Draw = Drawer;
    View.Show(ctUy);
}

// Joins the arrows of all sets in the layer, so a test can count them without knowing how the
// drawer groups them.
std::vector<TPlotRecArrow> ArrowsOf(const TProbeView& View)
{
    std::vector<TPlotRecArrow> Arrows;
    for (const TPlotRecArrows& Set : View.Records<TPlotRecArrows>(layerMain))
        for (int Index = 0; Index < Set.Count(); ++Index)
            Arrows.push_back(Set.Arrow(Index));
    return Arrows;
}

} // namespace

TEST(Structures, EveryVisibleElementIsDrawnWholeAndCanBePicked)
{
    for (const TSampleKind Kind : {skBlock, skWedges, skPiles, skHeatPipes}) {
        SCOPED_TRACE(InfoOf(Kind).Name);
        TProbeView View(Kind);
        const TStructureList& List = View.Model().Structures;
        // Hides every third structure before drawing. Its expected size below is 0 with a
        // tolerance of 0, so even a small piece of it would fail the test.
        for (int ID = 0; ID < List.IDCount(); ID += 3)
            View.Visibility.Visibilities.SetState(TEntityKind::Structure, ID, false);
        Draw(View, DrawStructures);

        // The ids come from the records themselves, as picking would find them. A piece with a
        // wrong id is missing from its own structure and adds to another one. Pieces with the same
        // id are summed, so an element may be drawn in several parts.
        std::map<int, double> Sizes; // area or length, by id
        for (const TPlotRecTris& Set : View.Records<TPlotRecTris>(layerStructures))
            for (int Index = 0; Index < Set.Count(); ++Index)
                Sizes[Set.SubItem(Index).Elem] +=
                    TSvkPoint::TriArea(Set.Corner(Index, 0), Set.Corner(Index, 1), Set.Corner(Index, 2));
        for (const TPlotRecPipe& Pipe : View.Records<TPlotRecPipe>(layerStructures))
            Sizes[Pipe.ElemSide.Elem] += TSvkPoint::Distance(Pipe.StartPoint, Pipe.EndPoint);
        // Makes sure that the sample has something to draw.
        EXPECT_FALSE(Sizes.empty());

        for (const TStructureType Type :
             {fsBeam, fsHeatpipe, fsEmbeddedPile, fsVolumePile, fsNodeToNodeAnchor, fsAnchorGroutBody,
              fsPlate, fsFloor, fsGeoGrid, fsWall, fsInterface})
            for (const TStructure& Structure : List.Items(Type)) {
                const auto Coords = View.Model().Mesh.Coords();
                // Areas are compared for plates and the like, and the straight distance between
                // the end nodes for the rest.
                const double Size =
                    !View.Visibility.Visibilities.GetState(Structure) ? 0
                    : IsAreaStructureType(Type)
                        ? Structure.AreaLength
                        : TSvkPoint::Distance(Coords[Structure.FirstNode()], Coords[Structure.LastNode()]);
                // The connectivity offset stretches elements at the edges of interfaces.
                EXPECT_NEAR(Sizes[Structure.GlobalID], Size, 0.2 * Size) << qPrintable(Structure.ToString());
            }
    }
}

TEST(Loads, LoadsPointAtTheirNodeAndPrescribedDisplacementsAwayFromIt)
{
    TProbeView View(skPiles);
    // In other display units the static and the dynamic part must still add up.
    View.Project.DataModel().GenInfo.PresentationUnits.SetProjectUnit(unForce, "N");
    // The length of an arrow for the largest load in the model: 5 % of the diagonal.
    const double Length = 0.05 * View.Model().Mesh.Bounds().Diagonal();
    const auto Global = [&](const TSvkPoint& Local) { return View.Drawn.Global(Local); };

    Draw(View, DrawPointLoads);
    const TDrawnStructure& Crane = *View.Drawn.FindStructure("Crane");
    // The load at the time shown: the static part plus the dynamic part times the current
    // oscillation.
    const TSvkPoint Force = Crane.Vector + View.Exact().Oscillation() * Crane.DynamicLoad;
    // At an oscillation of 0 the dynamic part would drop out and the test would say nothing about
    // the sum.
    ASSERT_NE(View.Exact().Oscillation(), 0);
    std::vector<TPlotRecArrow> Arrows = ArrowsOf(View);
    ASSERT_EQ(Arrows.size(), 1u);
    EXPECT_TRUE(IsNear(Arrows[0].EndPoint, Global(Crane.From)));
    // The arrow starts against the force and ends at the node. Its length is Length times the
    // force over the largest point load, so half of that load gives half the length.
    EXPECT_TRUE(
        IsNear(Arrows[0].StartPoint, Global(Crane.From - Length / View.Model().MaximumLoads.Point * Force)));

    constexpr int PlateLoadTest = 3;
    // The prescribed displacement is checked in another phase, so the phase has to change before
    // the drawing and the lookup of the plate.
    ASSERT_EQ(View.Project.SetPhase(PlateLoadTest), ceNone);
    Draw(View, DrawPrescribedDisplacements);
    const TDrawnStructure& Plate = *View.Drawn.FindStructure("Test plate");
    Arrows = ArrowsOf(View);
    ASSERT_EQ(Arrows.size(), 1u);
    EXPECT_TRUE(IsNear(Arrows[0].StartPoint, Global(Plate.From)));
    // The vector is normalized, so the arrow has the full length whatever the size of the
    // displacement.
    EXPECT_TRUE(IsNear(Arrows[0].EndPoint, Global(Plate.From + Length * Plate.Vector.Normalized())));
}

TEST(Loads, AWaterLoadEndsWhereItsPressureIsZero)
{
    TProbeView View(skPiles);
    TStructureKind& Kind = View.Project.DataModel().Structures.Kind(fsWDistLoad);
    const TStructure& Load = Kind.Items.front();
    ASSERT_EQ(Load.NodeCount, 6);
    const auto SetPressures = [&](std::array<double, 6> Pressures) {
        // Clears the pressures of the other water loads first, so that what is drawn comes from
        // this one load.
        std::ranges::fill(Kind.Forces.Edit(ffWaterPressure), 0);
        for (int Local = 0; Local < 6; ++Local) {
            Kind.Forces.Set(Load.FirstForces + Local, ffWaterPressure, Pressures[Local]);
            // The force follows the sign of the pressure and acts along Z. Both have to be set, as
            // the model stores them separately.
            Kind.Forces.SetVector(Load.FirstForces + Local, ffExternalForce, {0, 0, Pressures[Local]});
        }
        Draw(View, DrawWaterLoads);
    };
    const auto At = [&](int Local) { return View.Model().Mesh.Coords()[Load.Nodes[Local]]; };

    // With 0 at nodes 0, 2 and 4 nothing is drawn, although the nodes between them have a
    // pressure.
    SetPressures({0, 5, 0, 5, 0, 5});
    EXPECT_EQ(View.Scene.Layer(layerMain).RecordCount(), 0);

    // From -5 at node 0 to 5 at node 1 the pressure is zero halfway. From -5 to 15 at node 5 it is
    // zero after 5 / 20 of the way, hence the weights 0.75 and 0.25 below.
    SetPressures({-5, 5, 5, 5, 5, 15});
    const std::vector<TPlotRecArrow> Arrows = ArrowsOf(View);
    ASSERT_EQ(Arrows.size(), 1u);
    const TPlotRecLinePieces& Outline = View.Records<TPlotRecLinePieces>(layerMain).at(0);
    ASSERT_EQ(Outline.Count(), 3);
    for (const TSvkPoint& End :
         {Arrows[0].StartPoint, TSvkPoint::Average(At(0), At(1)), 0.75 * At(0) + 0.25 * At(5)}) {
        int Lines = 0;
        // Looks only at the second end of each line. Exactly one line may end at each of the three
        // places, which rules out a line drawn twice or left out.
        for (int Index = 0; Index < 3; ++Index)
            Lines += bool(IsNear(Outline.EndPoint(Index, 1), End));
        EXPECT_EQ(Lines, 1) << End.X;
    }
}

TEST(Points, EachPlasticStateHasItsSymbolAndItsFlag)
{
    TProbeView View(skSlope);
    TMesh& Mesh = View.Project.DataModel().Mesh;
    // Resets every stress point, so that only the one changed below can give a symbol.
    for (int Index = 0; Index < Mesh.StressPointCount(); ++Index)
        Mesh.SetPlasticity(Index, 0);
    const int Point = Mesh.Element(Mesh.ElementsOfCluster(scSand)[0]).StressPoint(1).Index();
    View.Builder.Draw = [](const TPlotContext& Context) {
        TStressPointDrawer(Context, 0).DrawSoilPlasticPoints();
    };
    const auto& Entries = ReportCatalogue().Entries();
    // Takes the first image report in the catalogue that has both plastic points and vectors, so
    // no particular report is needed.
    View.Show(*std::ranges::find_if(Entries, [](const TReportInformation& Entry) {
        return Entry.OutputType == otImage && Entry.HasPlasticPoints() && Entry.HasVector;
    }));

    using TDrawn = std::vector<std::tuple<TSymbol, TColor, int>>;
    // Shows the plastic points of the given flags and returns each symbol with its colour and id.
    // The flags take effect only with the rebuild.
    const auto Drawn = [&](const TGeometryFlagSet& Flags) {
        View.Display.SetDisplayedPlasticPoints(Flags);
        View.Rebuild();
        TDrawn Symbols;
        for (const TPlotRecSymbolCollection& Set : View.Records<TPlotRecSymbolCollection>(layerGeo))
            for (const TSymbolInstance& Instance : Set.Instances())
                Symbols.emplace_back(Set.SymbolType(), Instance.Color(), Instance.ID);
        return Symbols;
    };
    // States 1 and 12 share a symbol and differ in colour only, so both have to be compared.
    const struct
    {
        int State;
        TGeometryFlag Flag;
        TSymbol Symbol;
        TColorIndex Color;
    } States[] = {{1, gfPlasticPointsMohrCoulomb, symPlasticPointRect, clMohrCoulomb},
                  {4, gfPlasticPointsHardening1, symCapHardening, clCapHardening},
                  {12, gfPlasticPointsTensionCutoffInaccurate, symPlasticPointRect, clTensionCutOff},
                  {15, gfPlasticPointsHardening2Inaccurate, symHardening, clHardening}};
    for (const auto& [State, Flag, Symbol, Color] : States) {
        Mesh.SetPlasticity(Point, State);
        // Ids count from 1 but indices from 0, hence Point + 1. There is just one symbol, so the
        // points reset to 0 stay out.
        EXPECT_EQ(Drawn({Flag}),
                  (TDrawn{{Symbol, ToTColor(View.Project.ColorManager().Color(Color)), Point + 1}}))
            << State;
        // The reverse check: with its own flag off and the others on, the state must not show.
        // gfElasticPoint is taken out as well.
        EXPECT_TRUE(Drawn(PlasticPointFlags() - TGeometryFlagSet{Flag, gfElasticPoint}).empty()) << State;
    }
}

TEST(Selections, PointsAreLetteredBeforeACalculationAndNumberedAfterIt)
{
    const QTemporaryDir Folder; // closing saves the curve points
    TProbeView View(skSlope, WriteSampleProject(Folder.path(), {.Kind = skSlope}));
    View.Display.FlagManager().AddGeometryFlag(gfSelectionLabels);
    View.Show(ctUy);
    const TSoilElem Element = View.Model().Mesh.Element(View.Model().Mesh.ElementsOfCluster(scSand)[0]);
    // The texts in the order in which they are drawn, with a dash for a symbol without text. It
    // only updates the scene, so a change of the selection or of the flag has to take effect
    // without a rebuild.
    const auto Labels = [&] {
        View.Builder.UpdateScene();
        QStringList Texts;
        for (const TPlotRecSymbol& Symbol : View.Records<TPlotRecSymbol>(layerSelection))
            Texts << (Symbol.Text ? Symbol.Script : "-");
        return Texts.join(',').toStdString();
    };
    TSelectionManager& Selection = View.Project.SelectionManager();
    // Starts from an empty selection, so that the letters begin at A.
    Selection.Clear();
    Selection.SetNodeSelectionMode(nsmPreCalc);
    Selection.AddNode(Element.Node(0));
    Selection.AddNode(Element.Node(1));
    Selection.AddStressPoint(Element.StressPoint(0));
    // Nodes are lettered from A and stress points from K.
    EXPECT_EQ(Labels(), "A,B,K");

    Selection.SetNodeSelectionMode(nsmPostCalc);
    Selection.AddNode(Element.Node(2));
    // The new node comes after the other nodes and before the stress point. What was selected
    // earlier keeps its letter in the new mode.
    EXPECT_EQ(Labels(), "A,B,Node " + std::to_string(Element.Node(2).Number()) + ",K");

    View.Display.FlagManager().RemoveGeometryFlag(gfSelectionLabels);
    // Without labels the four symbols remain and only their texts go.
    EXPECT_EQ(Labels(), "-,-,-,-");
}

// The probe builder with the step for cross sections filled in, so that open cuts are drawn in
// these tests.
struct TWithCuts : TProbeBuilder
{
    using TProbeBuilder::TProbeBuilder;
    void DrawCrossSections(const TPlotContext& Context) override { DrawOpenCuts(Context); }
};

TEST(Overlays, AnOpenCutAppearsAndGoesWithoutARebuild)
{
    TBuilderView<TWithCuts> View(skSlope);
    View.Show(ctUy);
    auto Cut = View.Project.OpenCuts().ReserveCrossSectionNumber();
    Cut->Publish(CrossSectionPoints2D({40, 0, 0}, {40, -20, 0}, false));
    View.Builder.UpdateScene();
    EXPECT_EQ(View.Records<TPlotRecCrossSec>(layerCrossSection).size(), 1u);

    // Letting go of the handle withdraws the cut, so whoever shows a cut has to keep its handle.
    Cut.reset();
    View.Builder.UpdateScene();
    EXPECT_TRUE(View.Records<TPlotRecCrossSec>(layerCrossSection).empty());
    // One plot from Show and none after it: the cut came and went through UpdateScene.
    EXPECT_EQ(View.Builder.Plots, 1);
}

TEST(Overlays, AnOpenCutMovesWithTheDeformedSoil)
{
    TBuilderView<TWithCuts> View(skFooting);
    // Beside lies 3 above the soil surface, where there is no displacement. It is expected to move
    // along with Above, the point of the surface beneath it.
    const TSvkPoint Beside{13, 3, 0}, Above{13, 0, 0}, Below{13, -7, 0};
    auto Cut = View.Project.OpenCuts().ReserveCrossSectionNumber();
    Cut->Publish(CrossSectionPoints2D(Beside, Below, false));
    View.Show(riDeformedMesh);
    // The exact displacement, enlarged in the same way as the deformed mesh on display.
    const auto Shift = [&](const TSvkPoint& At) {
        return View.Display.ScaleDeformation(View.Exact().TotalDisplacement(At));
    };
    // The tolerances are a tenth of this shift. If it were close to zero, the test could not tell
    // a moved line from one that stayed.
    ASSERT_GT(Shift(Above).GetLength(), 0.1);
    const TPlotRecCrossSec& Line = View.Records<TPlotRecCrossSec>(layerCrossSection).at(0);
    EXPECT_LT(TSvkPoint::Distance(Line.Poly[0], Beside + Shift(Above)), 0.1 * Shift(Above).GetLength());
    EXPECT_LT(TSvkPoint::Distance(Line.Poly[1], Below + Shift(Below)), 0.1 * Shift(Above).GetLength());
}
