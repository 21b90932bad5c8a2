/*
 * Draws force, moment and displacement diagrams of structures in sample models and compares the
 * scene, the titles and the picked values with closed-form solutions. A typical test opens a
 * TStructuresView on a sample, chooses structures, shows a quantity and then reads the records
 * back. The expected tip of a diagram line is the node plus scale factor times exact value times
 * side. Tests that edit the model, the step or the legend after showing must rebuild or update the
 * scene before they read it again. The later groups repeat this for cross sections, and a few
 * check helper functions on plain numbers.
 */
#include "builders/structures/CapacityLines.h"
#include "builders/structures/CutSegments.h"
#include "core/text/MarkupText.h"
#include "documents/PlotFilters.h"
#include "documents/PlotOutput.h"
#include "entities/selection/PickedItems.h"
#include "materials/Material.h"
#include "model/MaterialLookup.h"
#include "samples/Lining.h"
#include "tests/documents/structures/StructuresView.h"

namespace {

using F = TSampleForces;
// A direction at 45 degrees, such as {Half, -Half, 0}, has length 1 with this component, so that
// scale times value stays the true length of a diagram line.
constexpr double Half = std::numbers::sqrt2 / 2;

// One row of the table for the parameterized test below: which structure of which sample to show,
// which quantity, and what the closed form says about it.
struct TSideCase
{
    // Becomes part of the test's name, so it must be unique in the table and hold letters, digits
    // or underscores, as GoogleTest demands.
    const char* Name;
    TSampleKind Kind;
    const char* Structure;
    TContourType Quantity;
    // A pointer to member, so that one test body can read a different force of the closed form for
    // each row.
    double F::*Exact;
    // Where a positive value is drawn. 2D: in the model's axes, or zero for outwards from the tunnel. 3D: in
    // the structure's own.
    TSvkPoint Side;
    // The factor from kN and m to N and mm for this quantity. A force per metre keeps its number
    // (1 kN/m = 1 N/mm), a moment per metre grows by 1e3 (1 kNm/m = 1000 Nmm/mm), a force by 1e3
    // and a moment by 1e6.
    double ToNewtonsAndMillimetres;
};

// clang-format off
constexpr TSideCase SideCases[] = {
    {"Wall2D",        skFooting, "Wall",          ct2DM,                &F::M,  {1, 0, 0},         1e3},
    {"Deck2D",        skTunnel,  "Road deck",     ct2DQ,                &F::Q,  {0, 1, 0},         1},
    {"Lining",        skTunnel,  "Lining",        ct2DM,                &F::M,  {},                1e3},
    {"Geogrid2D",     skTank,    "Geogrid",       ct2DNz,               &F::N2, {0, 1, 0},         1},
    {"PileRow",       skTank,    "Outer piles",   ct2DM,                &F::M,  {1, 0, 0},         1e3},
    {"Anchor2D",      skFooting, "Ground anchor", ct2DAnchorForce,      &F::N,  {Half, -Half, 0},  1},
    {"Plate",         skPiles,   "Platform",      ctPlaneStructureM11,  &F::M,  {0, 0, 1},         1e3},
    {"Wall",          skWedges,  "Wall",          ctPlaneStructureM11,  &F::M,  {0, 0, 1},         1e3},
    {"Floor",         skWedges,  "Footing",       ctPlaneStructureQ13,  &F::Q,  {0, 0, 1},         1},
    {"Geogrid",       skPiles,   "Mattress",      ctPlaneStructureN11,  &F::N,  {0, 0, 1},         1},
    {"BeamQ12",       skPiles,   "Tie beam",      ctLinearStructureQ12, &F::Q,  {0, 1, 0},         1e3},
    {"BeamQ13",       skPiles,   "Tie beam",      ctLinearStructureQ13, &F::Q2, {0, 0, 1},         1e3},
    {"BeamM2",        skPiles,   "Tie beam",      ctLinearStructureM2,  &F::M2, {0, 0, 1},         1e6},
    {"BeamM3",        skPiles,   "Tie beam",      ctLinearStructureM3,  &F::M,  {0, -1, 0},        1e6},
    {"PileN",         skPiles,   "Raking pile 1", ctLinearStructureN,   &F::N,  {0, Half, Half},   1e3},
    {"PileM3",        skPiles,   "Pile 1",        ctLinearStructureM3,  &F::M,  {0, -1, 0},        1e6},
    {"VolumePileM3",  skPiles,   "Pier",          ctLinearStructureM3,  &F::M,  {0, 1, 0},         1e6},
    {"Anchor",        skBlock,   "Ground anchor 1", ctLinearStructureN,   &F::N,  {0, Half, Half},   1e3},
};
// clang-format on

class DiagramSide : public testing::TestWithParam<TSideCase>
{
};

// For each node the exact value is compared with the drawing, with the pick and with the normal of
// the pick, and the largest one with the title. The loop over the units runs twice on the same
// view: the first pass has the units the view opens with, the second has N and mm.
TEST_P(DiagramSide, PictureTitleAndPickAgreeWithTheClosedFormInBothSystemsOfUnits)
{
    const TSideCase& Case = GetParam();
    TStructuresView View(Case.Kind);
    const TDrawnStructure& Drawn = *View.Drawn.FindStructure(Case.Structure);
    // Stays in kN and m in both passes. Where a displayed number is compared, the caller
    // multiplies by Unit.
    const auto Exact = [&](const TSvkPoint& P) { return View.Exact().Forces(Drawn, P).*Case.Exact; };
    // Gives the direction in which a positive value is drawn at P. A ring has no single side, so
    // its normal is taken at the point itself. In 3D the X of Case.Side is not used, since a
    // diagram stands across axis 1.
    const auto Side = [&](const TStructure& Structure, const TSvkPoint& P) {
        if (!View.Drawn.Is3D())
            return Drawn.IsRing ? LiningNormal(View.Drawn, P) : Case.Side;
        // The files give no axes for these.
        const bool HasOwnAxes = TStructureTypeSet{fsVolumePile, fsNodeToNodeAnchor}.Has(Drawn.Type);
        // These axes come from the element in the model, whereas AxesOf gives those of the
        // sample's description. Comparing with the latter where possible also tests the axes that
        // the model ends up with.
        const TStructureCoordSystem& Own = Structure.LocalCoords;
        const auto Axes = HasOwnAxes ? std::array{Own.Axis1, Own.Axis2, Own.Axis3} : View.Drawn.AxesOf(Drawn);
        return Case.Side.Y * Axes[1] + Case.Side.Z * Axes[2];
    };
    // The structure is chosen before the quantity is shown, and the scale factor is read after
    // both, because it belongs to the diagram that is on display.
    View.Choose(Case.Structure);
    View.Show(Case.Quantity);
    const double Scale = View.Display().GetScaleFactor();

    // Scale is not read again in the second pass. The tips are expected at the same places, so a
    // change of units must leave the drawing as it is and alter just the numbers.
    for (const double Unit : {1.0, Case.ToNewtonsAndMillimetres}) {
        // Collects the exact values in display units, for comparison with the extreme in the
        // title.
        TValueSpan Range;
        for (const TStructure& Structure : View.Structures())
            for (int Local = 0; Local < Structure.NodeCount; ++Local) {
                const TSvkPoint P = View.Coord(Structure, Local);
                Range.Add(Unit * Exact(P));
                // No Unit here: a tip at 50 kNm/m stays where it is when the title says 50000
                // Nmm/mm.
                ASSERT_TRUE(View.HasLineEndAt(P + Scale * Exact(P) * Side(Structure, P)))
                    << "element " << Structure.ID << ", node " << Local << ", factor " << Unit;

                // Picks at the node itself, on the side of a dummy element face. ProcessHitData
                // must come first, as it completes the hit whose value and normal are read next.
                THitData Hit(View.Model(), CreateDummyStructuralElementSide(Structure), P);
                View.Document->Visualization().ProcessHitData(Hit);
                // The tolerance grows with the unit, so both passes ask for the same relative
                // accuracy.
                ASSERT_NEAR(View.Document->Visualization().GetHitDataContourTypeValues(Case.Quantity, Hit),
                            Unit * Exact(P), Unit * 1e-6);
                // For two unit vectors a product of 1 means the same direction. A normal on the
                // wrong side would give -1, even if the value were right.
                ASSERT_NEAR(TSvkPoint::InProd(Hit.Normal, Side(Structure, P)), 1, 1e-3) << "the ruler's side";
            }
        // The extreme that is larger in size, with its sign. For a range of -50 to 30 the test 30
        // > 50 fails, which gives -50.
        const double Largest = Range.Max > -Range.Min ? Range.Max : Range.Min;
        // Range is in display units but Scale belongs to kN and m, so dividing by Unit gives the
        // drawn length in the model.
        EXPECT_GT(Scale * std::abs(Largest) / Unit, 0.3) << "too small to see";
        // Both lines are joined because the extreme may stand in either of them.
        const std::string Title = View.Title(1) + View.Title(2);
        const QString Value = FloatToMarkupText(4, Largest) + u' ' + View.Document->GetUnitText();
        EXPECT_NE(Title.find(Value.toStdString()), std::string::npos)
            << Title << " lacks " << Value.toStdString();
        // Prepares the second pass. It must stay at the end, since the first pass checks the units
        // that the view starts with.
        View.ShowInNewtonsAndMillimetres();
    }
}

// The names of the rows replace GoogleTest's running numbers, which keeps a test's name the same
// when rows are inserted.
INSTANTIATE_TEST_SUITE_P(Kinds, DiagramSide, testing::ValuesIn(SideCases),
                         [](const auto& Info) { return std::string(Info.param.Name); });

// By statics: a load presses on one side of a span, and the other side is in tension.
struct TTensionCase
{
    // Appears in the failure messages and in the file names of the optional pictures.
    const char* Name;
    TSampleKind Kind;
    // Set before the structure is chosen, since the known moment holds for this phase.
    int Phase;
    const char* Structure;
    TContourType Moment;
    // The side in tension, as a direction in the axes of the model. Size gives a positive amount,
    // so the sign of the moment plays no part in the expectation.
    TSvkPoint Side;
    // Where the moment is known, in the local axes of the sample; else NaN.
    double (*Size)(const TSvkPoint& P);
    // With true the nodes are reversed before the drawing. The expected side stays the same,
    // because tension does not depend on the direction in which an element is numbered.
    bool RunsBackwards = false; // the elements' nodes, in a 2D model
};

// Node coordinates carry rounding errors, so a point is recognized within 1e-6 and not by
// equality.
bool IsAt(double A, double B)
{
    return std::abs(A - B) < 1e-6;
}
// Known at one level only. The NaN elsewhere makes the test pass over the node.
double AtCrown(const TSvkPoint& P)
{
    return IsAt(P.Y, -5) ? 45 : NAN;
}
// Asks for X as well as Y, so the opposite springing is left out. There the outward side would be
// the left one, which contradicts the Right in the table.
double AtSpringing(const TSvkPoint& P)
{
    return IsAt(P.X, 27) && IsAt(P.Y, -8) ? 67.5 : NAN;
}
// The parabola of a simply supported span from 21 to 27 under a uniform load of 10: half the load
// times the distances to both ends. The middle, at 24, has 5 * 3 * 3 = 45. Beyond the ends it is
// negative, which the test passes over.
double OfDeck(const TSvkPoint& P)
{
    return 5 * (P.X - 21) * (27 - P.X);
}
// The size of the slab's moment at its middle. It agrees with 1.6 * (100 - 0) = 160 from the
// formula in the test of the capacity lines.
double AtAxis(const TSvkPoint& P)
{
    return IsAt(P.X, 0) ? 160 : NAN;
}
// One value serves the 2D wall and both 3D walls, because the test hands over coordinates in the
// local axes of the sample.
double OfWall(const TSvkPoint& P)
{
    return IsAt(P.Y, -8) ? 185 : NAN;
}

// clang-format off
constexpr TSvkPoint Down{0, -1, 0}, Right{1, 0, 0};
// Each backwards row repeats the row before it with the same side and the same size. A diagram
// that followed the order of the nodes would pass one of the two and fail the other.
const TTensionCase TensionCases[] = {
    // The ground presses the roof down, which pushes its springings out.
    {"Crown",              skTunnel,  1, "Lining",    ct2DM, Down,  AtCrown},
    {"CrownBackwards",     skTunnel,  1, "Lining",    ct2DM, Down,  AtCrown, true},
    {"Springing",          skTunnel,  1, "Lining",    ct2DM, Right, AtSpringing},
    {"SpringingBackwards", skTunnel,  1, "Lining",    ct2DM, Right, AtSpringing, true},
    {"Deck",               skTunnel,  2, "Road deck", ct2DM, Down,  OfDeck},
    {"DeckBackwards",      skTunnel,  2, "Road deck", ct2DM, Down,  OfDeck, true},
    {"TankSlab",           skTank,    2, "Base slab", ct2DM, Down,  AtAxis},
    // Soil presses on the wall from the left.
    {"Wall",               skFooting, 4, "Wall",      ct2DM, Right, OfWall},
    {"WallOfWedges",       skWedges,  4, "Wall",      ctPlaneStructureM11, Right, OfWall},
    {"WallOfTetrahedra",   skBlock,   4, "Wall",      ctPlaneStructureM11, Right, OfWall},
};
// clang-format on

// The same forces as seen along the other way: the left side becomes the right one.
void RunBackwards(TDataModel& Model, std::span<const int> IDs)
{
    // Edits the forces of 2D plates, so the IDs must belong to that kind. Other structures keep
    // their forces elsewhere.
    TStructureForces& Forces = Model.Structures.Kind(fsPlate2D).Forces;
    for (const int ID : IDs) {
        TStructure& Plate = *Model.Structures.Find(ID);
        // Just the first NodeCount entries are in use. Reversing the whole array could bring
        // unused entries to the front.
        std::reverse(Plate.Nodes.begin(), Plate.Nodes.begin() + Plate.NodeCount);
        // Comes after the reversal, so that the geometry is set up from the new order of the
        // nodes.
        Plate.InitializeGeometry(Model.Mesh);
        // The moments of an element lie together from FirstForces on, in the order of its nodes.
        // They have to be reversed along with the nodes, or each would move to the other end.
        const auto Moments = Forces.Edit(ffM11).subspan(Plate.FirstForces, Plate.NodeCount);
        std::ranges::reverse(Moments);
        // The sign depends on the direction of travel. Moments of 10, 20 and 30 become -30, -20
        // and -10, which describes the same bending.
        for (double& Moment : Moments)
            Moment = -Moment;
    }
}

// Looks for a line on the side in tension and for none on the opposite side, at the nodes where
// statics gives the size of the moment.
TEST(StructureDiagrams, AMomentIsDrawnOnTheSideInTension)
{
    for (const TTensionCase& Case : TensionCases) {
        TStructuresView View(Case.Kind);
        ASSERT_EQ(View.Project->SetPhase(Case.Phase), ceNone);
        const std::vector<int> IDs = View.IDsOf(Case.Structure);
        // Done after the phase is set and before the structure is chosen, so that the forces of
        // the right phase are turned and the view is built from the turned elements.
        if (Case.RunsBackwards)
            RunBackwards(View.Project->DataModel(), IDs);
        View.Choose(Case.Structure);
        View.Show(Case.Moment);
        const double Scale = View.Display().GetScaleFactor();
        int Count = 0;
        for (const TStructure& Structure : View.Structures())
            for (int Local = 0; Local < Structure.NodeCount; ++Local) {
                const TSvkPoint P = View.Coord(Structure, Local);
                // The closed forms use the local axes of the sample, while P and the side are in
                // the axes of the model.
                const double Size = Case.Size(View.Drawn.Local(P));
                // Written as a negation because a comparison with NaN is false: unknown moments
                // are skipped as well. Small ones are too, since near zero the tips on both sides
                // would fall together and the second assertion below would fail.
                if (!(Size > 1))
                    continue;
                // Counts the nodes that were really compared. Without it a sample whose nodes miss
                // the known points would pass with nothing tested.
                ++Count;
                ASSERT_TRUE(View.HasLineEndAt(P + Scale * Size * Case.Side)) << Case.Name;
                ASSERT_FALSE(View.HasLineEndAt(P - Scale * Size * Case.Side)) << Case.Name;
            }
        EXPECT_GT(Count, 0) << Case.Name;

        // Pictures are written only if the environment variable names a folder, so an ordinary run
        // leaves no files. A failed assertion ends the test before this point.
        if (const QString Folder = qEnvironmentVariable("SORVIK_GALLERY"); !Folder.isEmpty()) {
            View.Document->PlotWorld().SetDrawingSize(900, 600);
            View.Document->PlotWorld().ResetZoom();
            PlotToBitmap(*View.Document, {1000, 750}, {.PrintFrame = false, .FontScaling = 110})
                .save(QStringLiteral("%1/tension-%2.png").arg(Folder, Case.Name));
        }
    }
}

// The walls stand at a constant X.
TEST(StructureDiagrams, PressureOnAnInterfaceStandsInItsOwnSoil)
{
    // The last pair repeats the block sample on a horizontal cut, where the diagram is drawn from
    // pieces of the interfaces instead of whole elements.
    for (const auto& [Kind, IsCut] :
         {std::pair{skFooting, false}, {skBlock, false}, {skWedges, false}, {skBlock, true}}) {
        TStructuresView View(Kind);
        const TDataModel& Model = View.Model();
        // The wall serves as the origin: the sign of X minus WallX tells on which side of it
        // something lies.
        const double WallX = View.Drawn.WallX(0);
        // One side at a time. If both were shown together, a diagram on the wrong side could hide
        // behind the correct one of the other interface.
        for (const double Side : {-1, 1}) {
            std::vector<int> IDs;
            // Selects the enabled interfaces whose linked soil lies on this side, judged by the
            // soil's first stress point, which is inside the element and not on the wall. The link
            // is tested first, because its element number is used to look up the mesh.
            for (const TStructure& Interface : Model.Structures.Items(fsInterface))
                if (const TSoilElemSide Soil = Model.SoilStructureLink.GetLinkedSoil(Interface.GlobalID)[0];
                    Soil && Interface.Enabled &&
                    Side * (Model.Mesh.Element(Soil.Element).StressPoint(0).Coord().X - WallX) > 0)
                    IDs.push_back(Interface.GlobalID);
            View.Choose(esInterface, IDs,
                        IsCut ? std::optional(CrossSectionPointsHorizontal(false, -10.3)) : std::nullopt);
            View.Show(ctInterfaceEffectiveNormalStress);

            // Distances from the wall, counted positive into the soil of this side. For the left
            // side (-1), an end 2 m left of the wall gives -1 * -2 = 2.
            TValueSpan Reach;
            // The lines are sought on both layers, so the check holds whichever of them carries
            // the diagram.
            for (const TPlotRecLayer Layer : {layerGeo, layerStructures})
                for (const TPlotRecLinePieces& Lines : View.Records<TPlotRecLinePieces>(Layer))
                    for (int Line = 0; Line < Lines.Count(); ++Line)
                        Reach.Add(Side * (Lines.EndPoint(Line, 0).X - WallX));
            // Compression is negative, so the largest pressure is the minimum with its sign
            // turned.
            const double Pressure = -View.Display().DisplayedRange().MinValue;
            // The minimum keeps the diagram out of the soil across the wall, and the maximum makes
            // sure that it has its full length. Either alone would accept a wrong picture, such as
            // one with no length.
            EXPECT_GT(Reach.Min, -1e-3) << InfoOf(Kind).Name << Side << IsCut;
            EXPECT_GT(Reach.Max, 0.99 * Pressure * View.Display().GetScaleFactor())
                << InfoOf(Kind).Name << Side;

            // The ruler shows a pressure on the same side.
            for (const TStructure& Interface : View.Structures()) {
                const TSvkPoint P = View.Coord(Interface, 0);
                THitData Hit(Model, CreateDummyStructuralElementSide(Interface), P);
                View.Document->Visualization().ProcessHitData(Hit);
                // The normal points away from the soil because it is the side of positive values.
                // On the right side it is -1 in X, and a pressure of -50 is drawn against it, to
                // the right.
                ASSERT_NEAR(Hit.Normal.X, -Side, 1e-6) << InfoOf(Kind).Name << Side << IsCut;
            }
        }
    }
}

TEST(StructureDiagrams, InterfacesThatMeetAtTheToeOfAWallEachShowTheirOwnAxes)
{
    TStructuresView View(skFooting);
    View.Choose(esInterface);
    // Switched on before Show, so that the scene is built with the axes. Their numbers are texts,
    // which is how the axes are found below.
    View.Display().FlagManager().AddGeometryFlag(gfStructureAxes);
    View.Show(ctInterfaceShearStress);

    // Axis 2 points from the soil across the wall: once behind it, through all layers, and once in front.
    std::vector<bool> FromBehind;
    for (const TSvkPoint& Tip : View.PlacesOfText("2"))
        FromBehind.push_back(Tip.X > View.Drawn.WallX(0));
    // Exact counts, as a shared axis system is drawn once. Zero would mean that one side has lost
    // its axes, and two that parts of the same side each drew theirs.
    EXPECT_EQ(std::ranges::count(FromBehind, true), 1);
    EXPECT_EQ(std::ranges::count(FromBehind, false), 1);
}

// All nodes are shifted by the same vector, which turns nothing. The label of each axis must
// therefore move by exactly that vector.
TEST(StructureDiagrams, LocalAxesStandWhereAnUpdatedMeshHasMovedTheStructure)
{
    TStructuresView View(skBlock);
    View.Choose(esPlate);
    View.Display().FlagManager().AddGeometryFlag(gfStructureAxes);
    View.Show(ctPlaneStructureN11);
    const std::vector<TSvkPoint> Before = View.PlacesOfText("1");
    const TSvkPoint Movement{0.3, -0.2, 0.1};
    // Changes the updated coordinates in place. The scene on display knows nothing of it until
    // Rebuild.
    for (TSvkPoint& Node : View.Project->DataModel().Mesh.EditUpdatedCoords())
        Node += Movement;
    View.Rebuild();
    const std::vector<TSvkPoint> After = View.PlacesOfText("1");
    // Without labels the loop below would compare nothing and pass.
    ASSERT_FALSE(Before.empty());
    ASSERT_EQ(After.size(), Before.size());
    // Labels are paired by index, which relies on both scenes listing them in the same order.
    for (std::size_t Index = 0; Index < Before.size(); ++Index)
        EXPECT_LT(TSvkPoint::Distance(After[Index], Before[Index] + Movement), 1e-9);
}

// The coordinates of an updated mesh already contain the displacement. If the drawing added it
// once more, the wall would leave the box between its old and its new position.
TEST(StructureDiagrams, ADisplacedWallOnAnUpdatedMeshStandsWhereItIsAtTrueScale)
{
    const struct
    {
        TSampleKind Kind;
        TPlotType PlotType;
        // Empty for a whole structure, else the plane on which the wall is shown.
        std::optional<TCrossSectionPoints> Cut;
    } Cases[] = {{skSoftGround, ptDeformation, {}},
                 {skSoftGround3D, ptDeformationsPlane, {}},
                 {skSoftGround3D, ptDeformation, CrossSectionPointsHorizontal(false, -4.5)}};
    for (const auto& [Kind, PlotType, Cut] : Cases) {
        SCOPED_TRACE(InfoOf(Kind).Keyword + IdentifierOf(PlotType).toStdString());
        TStructuresView View(Kind);
        View.Choose("Wall", Cut);
        View.Show(ctUtot, PlotType);
        // At true scale a displacement is drawn in its real size, which allows a comparison with
        // the coordinates. The rebuild applies the new scaling.
        View.Display().ScaleFactors().SetScalingType(View.Display().GetScaleGroup(), stTrueScaling);
        View.Rebuild();
        // Wall encloses where the wall was and is, and Drawn encloses what the scene shows of it.
        TBox Wall, Drawn;
        const auto Displacements = View.Project->ResultData().Values(rbTotalDisplacements);
        for (const TStructure& Structure : View.Structures())
            for (const int Node : std::span(Structure.Nodes).first(Structure.NodeCount)) {
                const TSvkPoint Now = View.Model().Mesh.UpdatedCoords()[Node];
                // Displacements are stored as three values per node, so 3 * Node is the X
                // component. Y and Z are not taken back, as the checks below look at X alone.
                const TSvkPoint Before = Now - TSvkPoint{Displacements[3 * Node], 0, 0};
                Wall.ExpandToContain(std::array{Now, Before});
            }
        // Generic, because pipes and triangles are different record types that share
        // ExpandBoundingBox.
        const auto AddRecords = [&](const auto& Records) {
            for (const auto& Record : Records)
                Record.ExpandBoundingBox(Drawn);
        };
        AddRecords(View.Records<TPlotRecPipe>(layerStructures));
        AddRecords(View.Records<TPlotRecTris>(layerStructures));
        // The drawing must spread by more than 0.3 in X. This excludes a scene that is empty or
        // shows the wall in one position without its movement.
        EXPECT_GT(Drawn.Max.X, Drawn.Min.X + 0.3);
        EXPECT_GT(Drawn.Min.X, Wall.Min.X - 0.02);
        EXPECT_LT(Drawn.Max.X, Wall.Max.X + 0.02);
    }
}

TEST(StructureDiagrams, SignsMarkTheExtremesAlsoWhereKindsShareTheirNumbers)
{
    TStructuresView View(skTank);
    // Elements of two kinds in one selection. Numbers that are unique within a kind can occur
    // twice here, so a sign may be put at the wrong element if the kind is ignored.
    std::vector<int> IDs = View.IDsOf("Base slab");
    std::ranges::copy(View.IDsOf("Inner piles"), std::back_inserter(IDs));
    View.Choose(esPlate, IDs);
    View.Show(ct2DNx);

    // The slab is in tension, and the piles are compressed most at their heads.
    const double Scale = View.Display().GetScaleFactor(), Gap = 0.005 * View.Model().Mesh.Bounds().Diagonal();
    const std::vector<TSvkPoint> Minus = View.PlacesOfText("-"), Plus = View.PlacesOfText("+");
    ASSERT_EQ(Minus.size(), 1u);
    ASSERT_EQ(Plus.size(), 1u);
    // The inner piles stand at X = 5 with their heads at Y = 0, where N is -260. The minus sign
    // stands that length to the left, plus the gap.
    EXPECT_NEAR(TSvkPoint::Distance(Minus[0], {5 - 260 * Scale - Gap, 0, 0}), 0, 1e-6);
    // Only the height is checked, since the slab has the same force of 40 along its length and the
    // sign may stand at any of its nodes.
    EXPECT_NEAR(Plus[0].Y, 40 * Scale + Gap, 1e-6);

    // Half the range decides the factor, unless an animation has locked it.
    EXPECT_EQ(Scale, RoundToNice(0.03 * View.Model().Mesh.Bounds().Diagonal() / 150));
    // Locked before the phase changes. The other phase has forces of its own, and they must be
    // drawn with the factor kept from here.
    View.Display().LockMinMax();
    ASSERT_EQ(View.Project->SetPhase(1), ceNone);
    View.Rebuild();
    EXPECT_EQ(View.Display().GetScaleFactor(), Scale);

    // Back to normal for phase 0, which has no results: the title has to say so, and no sign may
    // be left over from the last scene.
    View.Display().UnlockMinMax();
    ASSERT_EQ(View.Project->SetPhase(0), ceNone);
    View.Rebuild();
    EXPECT_EQ(View.Title(1), "No results");
    EXPECT_TRUE(View.PlacesOfText("-").empty());
}

TEST(StructureDiagrams, NoSignStandsBesideAnAnchorOfOneNode)
{
    TStructuresView View(skFooting);
    View.Choose("Strut");
    View.Show(ct2DAnchorForce);
    // Shows that the strut has a force, so the absence of signs below is not due to missing data.
    EXPECT_EQ(View.Display().DisplayedRange().MaxValue, View.Exact().StrutForce());
    EXPECT_TRUE(View.PlacesOfText("+").empty() && View.PlacesOfText("-").empty());
}

// An envelope has three values at a node: the smallest and largest of the history and the present
// one. The exact history gives their tips, and the extremes over the lining give the displayed
// range.
TEST(StructureDiagrams, AnEnvelopeSpansTheHistoryAndSetsTheRange)
{
    TStructuresView View(skTunnel);
    View.Choose("Lining");
    View.Show(ct2DM, ptDistributionEnvelope);
    const double Scale = View.Display().GetScaleFactor();
    TValueSpan All;
    for (const TStructure& Structure : View.Structures()) {
        for (int Local = 0; Local < Structure.NodeCount; ++Local) {
            const TSvkPoint P = View.Coord(Structure, Local), Outwards = LiningNormal(View.Drawn, P);
            const TDrawnStructure& Lining = *View.Drawn.FindStructure("Lining");
            // The history of this one node, whereas All gathers the values of the whole lining.
            TValueSpan Span;
            for (const TClosedForm& Step : View.Exact().History())
                Span.Add(Step.Forces(Lining, P).M);
            // With Outwards as the side, a negative minimum lands inside the tunnel and a positive
            // maximum outside it.
            for (const double Value : {Span.Min, Span.Max, View.Exact().Forces(Lining, P).M}) {
                ASSERT_TRUE(View.HasLineEndAt(P + Scale * Value * Outwards));
                All.Add(Value);
            }
        }
    }
    EXPECT_NEAR(View.Display().DisplayedRange().MinValue, All.Min, 1e-6);
    EXPECT_NEAR(View.Display().DisplayedRange().MaxValue, All.Max, 1e-6);
}

// An animation keeps the plot type in all its steps.
TEST(StructureDiagrams, AStepWithoutExtremesHasNoEnvelope)
{
    TStructuresView View(skPiles);
    View.Choose(esEmbeddedPile);
    View.Show(ReportCatalogue()[riTotalDisplacements], ptDistributionEnvelope);
    // First the envelope is available and has results, so that the change of step is what removes
    // them.
    ASSERT_TRUE(View.Display().PlotTypeSet().Has(ptDistributionEnvelope));
    EXPECT_NE(View.Title(1), "No results");

    // Followed by Rebuild and not by Show, as Show would choose the plot type anew and miss the
    // case.
    ASSERT_EQ(View.Project->SetStep(5), ceNone);
    View.Rebuild();
    // Checks the sample and not the view: the last expectation means something only if this step
    // really lacks the extremes.
    ASSERT_FALSE(View.Project->ResultData().IsContourTypePresent(ctUtotMax));
    EXPECT_EQ(View.Title(1), "No results");
}

// A displaced structure is drawn away from its nodes. A pick at the drawn place has to find the
// undeformed coordinates, and a label tied to a node has to follow the drawing.
TEST(StructureDiagrams, ADisplacedStructureIsPickedAndLabelledWhereItIsDrawn)
{
    for (const auto& [Kind, Name] : {std::pair{skFooting, "Footing"}, {skPiles, "Platform"}}) {
        TStructuresView View(Kind);
        View.Choose(Name);
        const TStructure& Element = View.Structures().front();
        auto Label = std::make_unique<TLabelAnnotation>();
        Label->Caption = "Here";
        // Nodes holds indices from zero, while an annotation counts nodes from one.
        Label->Position = TNodeAnnotationPoint{Element.Nodes[1] + 1};
        Label->ContextType = ctStructuralElement;
        Label->ContextID = Element.GlobalID;
        // Added before Show, so that the scene is built with the label. Ownership passes to the
        // document, and Label is empty afterwards.
        View.Document->LocalPlotAnnotations().Add(std::move(Label));
        View.Show(ReportCatalogue()[riTotalDisplacements]);

        // The displacement is read through the view's own query for local node 1, the node the
        // label is attached to.
        const TSvkPoint U = View.Display()
                                .Query(View.Project->ResultData())
                                .Vector(TResultEntity::StructureNode(Element.GlobalID, 1));
        const TSvkPoint Moved = View.Coord(Element, 1) + View.Display().GetScaleFactor() * U;
        THitData Hit(View.Model(), CreateDummyStructuralElementSide(Element), Moved);
        View.Document->Visualization().ProcessHitData(Hit);
        // Asks for X at the drawn position and expects X of the node before the displacement. An
        // answer of Moved.X would mean that the pick did not take the displacement back.
        EXPECT_NEAR(View.Document->Visualization().GetHitDataContourTypeValues(ctX, Hit),
                    View.Coord(Element, 1).X, 1e-9);
        // The 3D case looks for a line end at the displaced node, the 2D case for the label
        // itself.
        if (View.Drawn.Is3D())
            EXPECT_TRUE(View.HasLineEndAt(Moved));
        else
            EXPECT_NEAR(TSvkPoint::Distance(View.PlacesOfText("Here").at(0), Moved), 0, 1e-9);
    }
}

TEST(StructureDiagrams, OnlyVisibleStructuresHaveLabelsWithTheirResults)
{
    TStructuresView View(skTunnel);
    View.Choose("Lining");
    const TStructure& Element = View.Structures().front();
    auto Label = std::make_unique<TLabelAnnotation>();
    Label->Position = TNodeAnnotationPoint{Element.Nodes[1] + 1};
    // The caption is the result at the node, so no text is set here.
    Label->CaptionType = ctResultValue;
    Label->ContextType = ctStructuralElement;
    Label->ContextID = Element.GlobalID;
    // Kept with the project and not with the document, so both structures chosen below are shown
    // with the same label present.
    View.Project->GlobalPlotAnnotations().Add(std::move(Label));
    for (const char* Name : {"Lining", "Road deck"}) {
        View.Choose(Name);
        View.Show(ct2DM);
        // The comparison yields true or false, which count as one label for the lining and none
        // for the deck. One side is a std::string so that the texts are compared and not two
        // pointers.
        EXPECT_EQ(View.Records<TPlotRecText>(layerTopMost).size(), Name == std::string("Lining")) << Name;
    }
    View.Project->GlobalPlotAnnotations().Clear(); // closing the project would store it in the shared sample
}

TEST(StructureDiagrams, ANodeOnTheWallSideOfAnInterfaceHasItsOwnDisplacement)
{
    TStructuresView View(skPiles);
    const auto Interfaces = View.Model().Structures.Items(fsInterface);
    // The result is used without a check, so the sample must contain an enabled interface whose
    // two sides have separate nodes.
    const TStructure& Interface = *std::ranges::find_if(
        Interfaces, [](const TStructure& Item) { return Item.Enabled && !Item.HasLinkedNodes(); });
    View.Choose(esInterface, std::vector{Interface.GlobalID});
    View.Show(ReportCatalogue()[riTotalDisplacements]);
    // Picks a node instead of an element face. The node index starts at zero and the pick counts
    // from one.
    const auto ValueAt = [&](int Node, TContourType Quantity) {
        THitData Hit(View.Model(), T3DElemSide::Node(Node + 1), {});
        View.Document->Visualization().ProcessHitData(Hit);
        return View.Document->Visualization().GetHitDataContourTypeValues(Quantity, Hit);
    };
    const int Soil = Interface.Nodes[0], Wall = Interface.NodeW(0);
    // Both sides move in proportion, with the wall side larger by the sample's slip. Reading the
    // soil node for both would give a ratio of 1.
    EXPECT_NEAR(ValueAt(Wall, ctUtot) / ValueAt(Soil, ctUtot), 1 + View.Drawn.Slip, 1e-9);
    // The stress belongs to the pair of nodes, so either side must give the same number. Both come
    // from the same source, hence the exact comparison.
    EXPECT_EQ(ValueAt(Wall, ctInterfaceEffectiveNormalStress),
              ValueAt(Soil, ctInterfaceEffectiveNormalStress));
}

TEST(StructureDiagrams, EachPileHasOneFootForceInDisplayUnits)
{
    // Unit converts to N and mm: a row of piles has a force per metre, which keeps its number, and
    // a single pile has a force in kN, which grows by 1e3.
    for (const auto& [Kind, Name, Quantity, Unit] :
         {std::tuple{skTank, "Outer piles", ct2DNx, 1.0}, {skPiles, "Pile 2", ctLinearStructureN, 1e3}}) {
        TStructuresView View(Kind);
        View.Choose(Name);
        View.Show(Quantity);
        View.ShowInNewtonsAndMillimetres();
        const TDrawnStructure& Pile = *View.Drawn.FindStructure(Name);
        // The sample describes the pile in its local axes, so its lower end is converted to the
        // axes of the model.
        const TSvkPoint Foot = View.Drawn.Global(Pile.To);
        const double Force = View.Exact().Forces(Pile, Foot).N;
        // Finds the label by its full text, which checks the value and the unit at once.
        const auto Places =
            View.PlacesOfText(FloatToMarkupText(4, Unit * Force) + u' ' + View.Document->GetUnitText());
        ASSERT_EQ(Places.size(), 1u) << Name;
        // The foot force is compression and negative, so its sign is turned to get a length. Unit
        // is left out because the arrow does not grow with the units.
        EXPECT_NEAR(TSvkPoint::Distance(Places[0], Foot), -Force * View.Display().GetScaleFactor(), 1e-6);
        // Applies to 3D only. A text that respects depth could disappear behind the pile.
        EXPECT_FALSE(View.Drawn.Is3D() &&
                     View.Records<TPlotRecText>(layerAboveStructures).at(0).IsDepthSensitive)
            << "the pile would hide the minus sign";
    }
}

TEST(StructureDiagrams, FootForcesStayReadableWhenTheirArrowsHaveNoLength)
{
    TStructuresView View(skTank);
    View.Choose(esEmbeddedPileRow);
    View.Show(ct2DNx);
    // With a manual factor of 0 the arrows shrink to points and the labels lose the distance that
    // the arrows gave them. They must then be kept apart in another way.
    View.Display().SetScalingType(stManualScaling);
    View.Display().SetManualScaleFactor(0);
    View.Rebuild();
    const auto& Labels = View.Records<TPlotRecText>(layerAboveStructures);
    // At least two labels are needed for a comparison. The loop starts at 1 and looks at
    // neighbours in the list, not at all pairs.
    ASSERT_GT(std::ssize(Labels), 1);
    for (int Index = 1; Index < std::ssize(Labels); ++Index)
        EXPECT_GT(std::abs(Labels[Index].Position.Y - Labels[Index - 1].Position.Y), 0.5) << "near piles";
}

TEST(StructureDiagrams, APileInElasticSoilHasNoSkinFriction)
{
    TStructuresView View(skPiles);
    View.Choose("Pile 1");
    View.Show(ctLinearStructureT1);
    // Skin friction is there at first, so its later absence comes from the change of material.
    EXPECT_FALSE(View.Document->GetValues().empty());

    TDataModel& Model = View.Project->DataModel();
    // The last cluster is the source for all of them. It also receives its own material, which
    // changes nothing.
    for (TCluster& Cluster : Model.Clusters)
        Cluster.Material = Model.Clusters.back().Material; // the pier's concrete
    View.Rebuild();
    EXPECT_EQ(View.Title(1), "No results");
    // The record is still expected, but without lines. If it were missing, at(0) would throw.
    EXPECT_EQ(View.Records<TPlotRecLinePieces>(layerGeo).at(0).Count(), 0);
    // The axial force comes from the pile and not from the soil, so it has to survive the change.
    View.Show(ctLinearStructureN);
    EXPECT_FALSE(View.Document->GetValues().empty());
}

// The soil around it moves all the same, and the scale is still that of another step.
TEST(StructureDiagrams, AStructureThatIsShownWhileItIsInactiveHasNoResult)
{
    for (const auto& [Kind, Type] : {std::pair{skDewatering, esGeoGrid}, {skPiles, esEmbeddedPile}}) {
        TStructuresView View(Kind);
        View.Choose(Type);
        // Counts arrows and lines as results. A record of line pieces can exist with no lines in
        // it, so its presence alone proves nothing.
        const auto HasResult = [&] {
            return !View.Records<TPlotRecArrow>(layerStructures).empty() ||
                   std::ranges::any_of(View.Records<TPlotRecLinePieces>(layerGeo),
                                       [](const TPlotRecLinePieces& Lines) { return Lines.Count() > 0; });
        };
        for (const TPlotType PlotType : {ptDeformation, ptDistribution}) {
            // Needed in each round, because the round before has left the view in phase 1.
            ASSERT_EQ(View.Project->SetStep(View.Drawn.LastStep()), ceNone);
            View.Show(ReportCatalogue()[riTotalDisplacements], PlotType);
            EXPECT_TRUE(HasResult());

            ASSERT_EQ(View.Project->SetPhase(1), ceNone);
            // Makes everything visible, including the structure that is inactive in this phase.
            // Otherwise it might not be shown, and the case would not arise.
            View.Document->VisibilityManager().Visibilities.SetRootState(true);
            View.Rebuild();
            EXPECT_EQ(View.Title(1), "No results");
            // The structure itself must still be drawn, or the missing diagram would be explained
            // by an empty scene.
            EXPECT_FALSE(View.Records<TPlotRecPipe>(layerStructures).empty());
            EXPECT_FALSE(HasResult());
            const TStructure& First = *View.Structures().begin();
            THitData Hit(View.Model(), CreateDummyStructuralElementSide(First), View.Coord(First, 0));
            View.Document->Visualization().ProcessHitData(Hit);
            // NaN stands for no value. A zero would claim that the structure has not moved.
            EXPECT_TRUE(std::isnan(View.Document->Visualization().GetHitDataContourTypeValues(ctUtot, Hit)));
        }
    }
}

TEST(StructureDiagrams, HiddenStructuresCountForNothing)
{
    for (const auto& [Kind, Hidden, Shown, Quantity, Force] :
         {std::tuple{skFooting, "Wall", "Footing", ct2DM, &F::M},
          {skTank, "Outer piles", "Inner piles", ct2DNx, &F::N}}) {
        TStructuresView View(Kind);
        const TDrawnStructure& Left = *View.Drawn.FindStructure(Shown);
        std::vector<int> IDs = View.IDsOf(Hidden);
        // The hidden IDs stand first in the list, and this count separates them from the shown
        // ones when the visibility is set.
        const std::size_t HiddenCount = IDs.size();
        std::ranges::copy(View.IDsOf(Shown), std::back_inserter(IDs));
        // The view is opened with the element type of the hidden structure, although the list also
        // holds the other one.
        View.Choose(View.Model().Structures.Find(IDs[0])->ElementType(), IDs);
        View.Document->VisibilityManager().Visibilities.SetStates(
            TLeafRange::Of(TEntityKind::Structure, std::span(IDs).first(HiddenCount)), false);
        View.Show(Quantity);

        // Built from the shown structure alone. If the hidden one still counted, its larger or
        // smaller forces would widen the displayed range.
        TValueSpan Range;
        for (const int ID : View.IDsOf(Shown))
            for (int Local = 0; Local < View.Model().Structures.Find(ID)->NodeCount; ++Local)
                Range.Add(View.Exact().Forces(Left, View.Coord(*View.Model().Structures.Find(ID), Local)).*
                          Force);
        EXPECT_NEAR(View.Display().DisplayedRange().MinValue, Range.Min, 1e-6);
        EXPECT_NEAR(View.Display().DisplayedRange().MaxValue, Range.Max, 1e-6);
        // The labels of foot forces have to stay within 1 of the shown structure in X. One further
        // away would belong to a hidden pile.
        for (const TPlotRecText& Text : View.Records<TPlotRecText>(layerAboveStructures))
            EXPECT_LT(std::abs(Text.Position.X - Left.From.X), 1) << "a foot force in the air";
    }
}

// The capacity falls in proportion to the share used, whatever its sign: 1000 * (1 - 25 / 100) =
// 750. Beyond full use it stops at 0, and a second capacity of 0 takes nothing away instead of
// causing a division by zero.
TEST(CapacityLines, ForceAndMomentShareThePlasticCapacity)
{
    EXPECT_EQ(RemainingCapacity(1000, 0, 100), 1000);
    EXPECT_EQ(RemainingCapacity(1000, -25, 100), 750);
    EXPECT_EQ(RemainingCapacity(1000, 150, 100), 0);
    EXPECT_EQ(RemainingCapacity(1000, 25, 0), 1000);
}

TEST(CapacityLines, RunAlongAChainThatUsesMoreThan85PercentInAnyUnits)
{
    // The slab carries N = 40 kN/m, and M = -1.6 (100 - x^2) kNm/m.
    TStructuresView View(skTank);
    View.Choose("Base slab");
    // A reference to the material in the model, so the values set in Dashes reach the next Show.
    TSvkMaterial& Material = *GetStructureMaterialByNumber(*View.Model().Materials, fsPlate2D, 1);
    // Sets the plastic moment in kNm/m, shows the moments again and returns the capacity lines.
    // These are told from the other lines by their color, 0.
    const auto Dashes = [&](double Mp) {
        Material.SetValue(ppElasticity, 1);
        // The force of 40 kN/m uses 40 / 160 of this, so 0.75 of the plastic moment remains.
        Material.SetValue(ppNp, 160e3); // N and m; a quarter is used
        Material.SetValue(ppMp, 1e3 * Mp);
        View.Show(ct2DM);
        std::vector<TPlotRecLine> Lines;
        std::ranges::copy_if(View.Records<TPlotRecLine>(layerGeo), std::back_inserter(Lines),
                             [](const TPlotRecLine& Line) { return Line.Color == 0; });
        return Lines;
    };
    for (int Pass = 0; Pass < 2; ++Pass) {
        // Just below the limit: 0.75 * 252 = 189, and 160 / 189 is 0.847. With 250.9 the remainder
        // is 188.2 and the use 0.8503, just above 85 percent.
        EXPECT_TRUE(Dashes(252).empty());
        // The lines stand at the remaining capacity, drawn with the factor of the moment diagram.
        const double Offset = 0.75 * 250.9 * View.Display().GetScaleFactor();
        // The keys are -1 and 1, for the lines below and above the slab. Both must occur, since
        // the capacity holds for moments of either sign.
        std::map<double, double> Covered; // by side
        for (const TPlotRecLine& Line : Dashes(250.9)) {
            EXPECT_NEAR(std::abs(Line.StartPoint.Y), Offset, 1e-9);
            Covered[std::copysign(1, Line.StartPoint.Y)] += Line.EndPoint.X - Line.StartPoint.X;
        }
        ASSERT_EQ(Covered.size(), 2u);
        // Adds up the dashes without their gaps, which is why 6.25 is expected and not the full
        // length they span.
        for (const auto& [Side, Length] : Covered)
            EXPECT_NEAR(Length, 10 / 1.6, 0.5) << "most of the slab, with even gaps";
        View.ShowInNewtonsAndMillimetres();
    }
}

// ---- On a cross section ----

TEST(CutStructureDiagrams, ValuesAreDrawnInThePlaneOfTheCutOnTheSideOfTheWholeStructure)
{
    // Slanted against the mattress, whose force is linear.
    TStructuresView View(skPiles);
    View.Choose("Mattress", CrossSectionPointsFree({0, 11, -4}, {48, 14, -4}, {0, 15, 0}));
    View.Show(ctPlaneStructureN11);
    // The cast is to a reference, so a document without a cross section throws instead of giving a
    // null pointer.
    const TBaseCrossSection& Cut =
        dynamic_cast<TVisualizationDataCSStructures&>(*View.Document).CrossSectionData();
    // Both directions lie in the cut: Along is the difference of its first two points, and Rising
    // that of the first and the third.
    const TSvkPoint Along = TSvkPoint{48, 3, 0}.Normalized(), Rising{0, 4, 4};
    // Taking away the part of Rising that runs along the cut leaves the upward direction in its
    // plane. The diagram stands in this plane and not on the slanted normal of the mattress.
    const TSvkPoint Side = (Rising - TSvkPoint::InProd(Rising, Along) * Along).Normalized();
    const double Scale = View.Display().GetScaleFactor();

    for (int Pass = 0; Pass < 2; ++Pass) {
        TValueSpan Range;
        for (const TCrossSectionStructure& Piece : Cut.CSStructureList()) {
            // The cut also meets other structures, whose pieces are not on display.
            if (!View.Document->Structures().Has(Piece.Structure))
                continue;
            for (const TCSStructurePoint& Point : Piece.Points) {
                const double N = View.Exact().Forces(*View.Drawn.FindStructure("Mattress"), Point.Coord).N;
                Range.Add(N);
                ASSERT_TRUE(View.HasLineEndAt(Point.Coord + Scale * N * Side));
                // Picks slightly off the mattress, inside the diagram's plane. The value must
                // still be that of the point at its foot.
                THitData Hit(View.Model(),
                             CreateDummyStructuralElementSide(*View.Model().Structures.Find(Piece.Structure)),
                             Point.Coord + 0.05 * Side);
                View.Document->Visualization().ProcessHitData(Hit);
                EXPECT_NEAR(
                    View.Document->Visualization().GetHitDataContourTypeValues(ctPlaneStructureN11, Hit), N,
                    1e-6);
                EXPECT_NEAR(TSvkPoint::InProd(Hit.Normal, Side), 1, 1e-9);
            }
        }
        EXPECT_NEAR(View.Display().DisplayedRange().MinValue, Range.Min, 1e-6);
        EXPECT_NEAR(View.Display().DisplayedRange().MaxValue, Range.Max, 1e-6);
        View.ShowInNewtonsAndMillimetres(); // kN/m are N/mm
    }
}

TEST(CutStructureDiagrams, APileInTheCutShowsItsForceWhicheverWayTheCutRuns)
{
    TStructuresView View(skPiles);
    const TSvkPoint Head{14, 16, 0};
    // The two cuts both pass through the pile's head, at right angles to each other. The diagram
    // has to turn with the cut, or it would be seen edge-on in one of them.
    for (const TSvkPoint& Along : {TSvkPoint::UnitX(), TSvkPoint::UnitY()}) {
        View.Choose("Pile 2", CrossSectionPointsVertical(Head - Along, Head + Along, false, true));
        View.Show(ctLinearStructureN);
        TValueSpan Reach;
        for (const TPlotRecLayer Layer : {layerGeo, layerStructures})
            for (const TPlotRecLinePieces& Lines : View.Records<TPlotRecLinePieces>(Layer))
                for (int End = 0; End < 2 * Lines.Count(); ++End)
                    Reach.Add(TSvkPoint::InProd(Lines.EndPoint(End / 2, End % 2) - Head, Along));
        const auto Range = View.Display().DisplayedRange();
        // Excludes a pile without force, for which a diagram of no length would pass.
        EXPECT_GT(Range.MaxValue - Range.MinValue, 1);
        // Compares sizes only, so the diagram may stand on either side of the pile.
        EXPECT_NEAR(std::max(-Reach.Min, Reach.Max),
                    std::max(-Range.MinValue, Range.MaxValue) * View.Display().GetScaleFactor(), 1e-3);
    }
}

// At the level of the excavation's floor elements meet. The cut shows the lower ones, unless they are hidden.
TEST(CutStructureDiagrams, AHiddenElementDoesNotStandForItsNeighbour)
{
    TStructuresView View(skBlock);
    View.Choose(esPlate, {}, CrossSectionPointsHorizontal(false, -8));
    const TBaseCrossSection& Cut =
        dynamic_cast<TVisualizationDataCSStructures&>(*View.Document).CrossSectionData();
    // Shows the quantity again, so that the pieces are found anew for the present visibility, and
    // adds up the lengths of the visible ones from point 0 to point 2.
    const auto Length = [&] {
        View.Show(ctUx);
        double Sum = 0;
        for (const TCrossSectionStructure& Piece : Cut.CSStructureList())
            if (View.Document->VisibilityManager().Visibilities.GetState(
                    *View.Model().Structures.Find(Piece.Structure)))
                Sum += TSvkPoint::Distance(Piece.GetPoint(0).Coord, Piece.GetPoint(2).Coord);
        return Sum;
    };
    const double All = Length();
    EXPECT_GT(All, 0);
    // Loops over a copy, because the cut's own list may change while its elements are being
    // hidden.
    for (const TCrossSectionStructure& Piece : std::vector(Cut.CSStructureList()))
        View.Document->VisibilityManager().Visibilities.SetState(TEntityKind::Structure, Piece.Structure,
                                                                 false);
    // The neighbours above take the place of the hidden elements along the same line, so the total
    // length is the same.
    EXPECT_NEAR(Length(), All, 1e-9);
}

TEST(CutStructureDiagrams, OnlyPlotTypesThatShowTheQuantityAreOfferedWhateverWasShownBefore)
{
    for (const TSampleKind Kind : {skPiles, skBlock}) {
        TStructuresView View(Kind);
        View.Choose(esPlate, {}, CrossSectionPointsHorizontal(false, -5.3));
        // ctU3 comes twice, once after a displacement and once after a moment. What is offered
        // must be the same both times.
        for (const TContourType Quantity : {ctUx, ctU3, ctPlaneStructureM11, ctU3}) {
            View.Show(Quantity);
            const TPlotTypes Offered = View.Display().PlotTypeSet();
            EXPECT_EQ(Offered.Has(ptDeformation), Quantity != ctPlaneStructureM11);
            // An envelope needs a recorded history, and of these quantities just ctUx has one.
            EXPECT_EQ(Offered.Has(ptDistributionEnvelope), Quantity == ctUx && View.Drawn.RecordsHistory);
            EXPECT_NE(View.Title(1), "No results");
        }
    }
}

TEST(CutStructureDiagrams, OnlyPiecesOfOneCurvedGroupShareTheirNormal)
{
    TStructure Arc, Other;
    Arc.CurvedGroup = 1;
    Other.CurvedGroup = 2;
    // Gives both ends the normal of the straight piece, as before smoothing.
    const auto Segment = [](const TStructure& Structure, const TSvkPoint& A, const TSvkPoint& B) {
        const TSvkPoint Normal = (B - A).Perp2D().Normalized();
        return TDistributionSegment{&Structure, {TDiagramEnd{{A, Normal}}, TDiagramEnd{{B, Normal}}}};
    };
    // The two pieces of Arc meet at (0, 1) with slopes of 1/4 up and 1/4 down, so their shared
    // normal points straight up. Other lies between them in the array and touches Arc at (4, 0),
    // but belongs to another group. The offset of 1e-12 is within the tolerance of 1e-9.
    std::array Segments{Segment(Arc, {-4, 0, 0}, {0, 1, 0}), Segment(Other, {4, 0, 0}, {4, -3, 0}),
                        Segment(Arc, {1e-12, 1, 0}, {4, 0, 0})};
    const auto Before = Segments;
    SmoothSegmentNormals(Segments, 1e-9);
    EXPECT_NEAR(Segments[0].Ends[1].Direction.Y, 1, 1e-12);
    EXPECT_NEAR(Segments[2].Ends[0].Direction.Y, 1, 1e-12);
    // Compared exactly, because these ends must not be touched at all, even where two groups meet.
    EXPECT_TRUE(Segments[2].Ends[1].Direction == Before[2].Ends[1].Direction);
    EXPECT_TRUE(Segments[1].Ends[0].Direction == Before[1].Ends[0].Direction);
}

} // namespace

TEST(DiagramPick, ReadsTheForceOfItsOwnElementWhenSmoothingIsOff)
{
    TStructuresView View(skBlock);
    // Constant within an element and 0, 10 or 20 by its number, so elements with successive
    // numbers disagree at the node they share.
    const auto JumpingForce = [](const TStructure& Element) { return 10.0 * (Element.ID % 3); };
    TStructureForces& Forces = View.Project->DataModel().Structures.Kind(fsBeam).Forces;
    for (const TStructure& Element : View.Model().Structures.Items(fsBeam))
        for (int Local = 0; Local < Element.NodeCount; ++Local)
            Forces.Set(Element.FirstForces + Local, ffQy, JumpingForce(Element));
    View.Choose("Waler");
    // With smoothing on, the values that meet at a node could be blended, and the jumps would be
    // lost.
    View.Display().SmoothMode = false;
    View.Show(ctLinearStructureQ13);
    for (const TStructure& Element : View.Structures())
        for (int Local = 0; Local < Element.NodeCount; ++Local) {
            // A shared node is picked once for each of its elements, at the same place. Only the
            // element in the hit tells which of the values is meant.
            THitData Hit(View.Model(), CreateDummyStructuralElementSide(Element), View.Coord(Element, Local));
            View.Document->Visualization().ProcessHitData(Hit);
            ASSERT_NEAR(View.Document->Visualization().GetHitDataContourTypeValues(ctLinearStructureQ13, Hit),
                        JumpingForce(Element), 1e-6);
        }
}

// Tests both directions: the envelope must be named, and the plain distribution must not be.
TEST(DiagramTitle, NamesAnEnvelopeWhichBelongsToNoStep)
{
    TStructuresView View(skFooting);
    View.Choose("Wall");
    for (const TPlotType PlotType : {ptDistribution, ptDistributionEnvelope}) {
        View.Show(ct2DM, PlotType);
        // Stored views and windows have the description.
        for (const std::string& Text : {View.Title(0), View.Document->GetDescription().toStdString()})
            EXPECT_EQ(Text.find("Distribution envelope") != std::string::npos,
                      PlotType == ptDistributionEnvelope)
                << Text;
    }
}

// A plate is as blue as the lowest band.
TEST(StructurePlots, AValueOutsideTheLegendHasNoneOfItsColors)
{
    TStructuresView View(skPiles);
    View.Choose("Platform");
    View.Show(ctPlaneStructureM11, ptShadings);
    const TDisplayedRange Range = View.Display().DisplayedRange();
    TLegendData& Legend = View.Display().LegendData();
    // The legend ends at 30 percent of the range. With values from -10 to 90 it would cover -10 to
    // 20, so larger values fall outside.
    Legend.SetManual(Range.MinValue, std::lerp(Range.MinValue, Range.MaxValue, 0.3), 10);
    for (const int Mode : {TLegendData::Rainbow, TLegendData::Gray, TLegendData::BlueCyan}) {
        Legend.SetColorMode(Mode);
        View.Document->UpdateScene();
        int Triangles = 0;
        for (const TPlotRecContourTris& Shading : View.Records<TPlotRecContourTris>(layerMaterial))
            for (const TColor Color : Shading.Colors()) {
                // Counts the colors that were compared, so that a scene without such triangles
                // fails.
                ++Triangles;
                for (const TContourInterval& Interval : Legend.ContourIntervalArray()) {
                    const QColor Outside = ToQColor(Color), Band = ToQColor(Interval.Color);
                    // The largest difference of the three channels has to exceed 40. A color that
                    // differs by 50 in blue alone therefore passes.
                    ASSERT_GT(std::max({std::abs(Outside.red() - Band.red()),
                                        std::abs(Outside.green() - Band.green()),
                                        std::abs(Outside.blue() - Band.blue())}),
                              40)
                        << Mode;
                }
            }
        EXPECT_GT(Triangles, 0);
    }
}

// The kernel writes no extremes for the nodes of volume piles; 0 would say that they never moved.
TEST(StructurePlots, AVolumePileHasNoEnvelopeOfDisplacements)
{
    TStructuresView View(skPiles);
    View.Choose(esVolumePile);
    // A range without values has its minimum above its maximum.
    const auto HasValues = [&] {
        const TDisplayedRange& Range = View.Display().DisplayedRange();
        return Range.MinValue <= Range.MaxValue;
    };
    // The plain distribution comes first, to show that the piles do have displacements and lack
    // just the extremes.
    View.Show(ctUtot, ptDistribution);
    EXPECT_TRUE(HasValues());
    View.Show(ctUtot, ptDistributionEnvelope);
    EXPECT_FALSE(HasValues());
}

// In a level settlement nothing moves sideways, although the numbers in the file say so.
TEST(StructurePlots, RoundingErrorsOfADisplacementAreNoDiagram)
{
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        TStructuresView View(Kind);
        View.Choose("Wall");
        View.Show(ctUx);
        // Edits the results in place, three values per node. X alternates between tiny positive
        // and negative numbers, and Y is a uniform settlement of 0.01.
        const std::span<double> Values = View.Project->ResultData().Edit(rbTotalDisplacements);
        for (std::size_t Node = 0; Node < Values.size() / 3; ++Node) {
            Values[3 * Node] = Node % 2 == 0 ? 1e-17 : -1e-17;
            Values[3 * Node + 1] = -0.01;
        }
        View.Rebuild();
        EXPECT_EQ(View.Title(1), "Uniform value of 0.000 m") << Kind;
        // With such values a scale factor chosen to fit the range would be enormous, so the title
        // may not speak of scaling either.
        EXPECT_THAT(View.Title(0), testing::Not(testing::HasSubstr("scaled"))) << Kind;
    }
}
