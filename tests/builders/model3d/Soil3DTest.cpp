/*
 * Checks the soil of the 3D model view by summing over its drawn triangles: area, enclosed volume
 * and whether the surface is closed. SumsOf reads the records of the surface layer, and the tests
 * compare the sums with volumes from the mesh. The parameterised tests run on several element
 * types with a linear displacement field written over the results, for which the place of each
 * contour is known. The later tests use one or two samples each for dry clusters, collapsed
 * wedges, water, highlighting, ranges and coarse copies. Edited results reach the records at the
 * next Show or Rebuild.
 */
#include "entities/selection/SelectionManager.h"
#include "tests/builders/model3d/View3D.h"

#include "builders/model3d/NodeResults.h"

#include <set>

namespace {

// Sums over the triangles of the soil. Volume is positive if they enclose it and face outwards.
struct TSurfaceSums
{
    double Area = 0, Volume = 0;
    TSvkPoint AreaVector;
    std::set<int> Elements;

    void Add(const TPlotRecTris& Tris)
    {
        for (int Index = 0; Index < Tris.Count(); ++Index) {
            const TSvkPoint A = Tris.Corner(Index, 0), B = Tris.Corner(Index, 1), C = Tris.Corner(Index, 2);
            // The vector stands upright on the triangle and its length is the area. Legs of 2 and
            // 3 give a cross product of 6 and so a length of 3.
            const TSvkPoint Vector = 0.5 * TSvkPoint::CrossProd(B - A, C - A);
            Area += Vector.GetLength();
            // Over a closed surface these vectors cancel out. A missing face leaves its own vector
            // behind.
            AreaVector += Vector;
            // This is the signed volume of the tetrahedron between the triangle and the origin.
            // For a unit cube with a corner at the origin, the three faces through the origin add
            // 0 and the other three 1/3 each, together 1. If the surface has a hole, the sum
            // depends on where the origin lies.
            Volume += TSvkPoint::InProd(A, Vector) / 3;
            // Kept from zero, as the mesh counts its elements, while Elem counts from one.
            Elements.insert(Tris.SubItem(Index).Elem - 1);
        }
    }
};

// TSet picks plain triangles or those with corner values. A large model has its surface in the
// scene a second time in coarse form; unless asked for, that copy is left out, or it would double
// the sums.
template <typename TSet = TPlotRecTris> TSurfaceSums SumsOf(const TView3D& View, bool IsCoarse = false)
{
    TSurfaceSums Sums;
    for (const TSet& Tris : View.Records<TSet>(layerSurface))
        if ((Tris.Detail == TSurfaceDetail::Coarse) == IsCoarse)
            Sums.Add(Tris);
    return Sums;
}

// The block of soil without its structures, in each element type. Ux is linear and varies with height only.
struct Soil3D : testing::TestWithParam<std::pair<TSampleKind, int>>
{
    Soil3D()
    {
        View.ShowStructures(false);
        View.Show(ctUx);
        const std::span<double> Displacements = View.Project.ResultData().Edit(rbTotalDisplacements);
        // The results hold three components per node, so 3 * Node is Ux. The plot was shown before
        // this edit, hence a test has to call Show or Rebuild before it reads any records.
        for (int Node = 0; Node < Mesh.NodeCount(); ++Node)
            Displacements[3 * Node] = Field(Mesh.Coords()[Node]);
    }

    double Field(const TSvkPoint& P) const
    {
        const TSvkPoint FromBase = P - Mesh.Bounds().Min;
        // The value is the height above the base plus 0.013, so the value 2.5 is found 2.487 above
        // the base. Which axis points up depends on the model.
        return 0.013 + (View.Model().GenInfo.IsYUP ? FromBase.Y : FromBase.Z);
    }
    double BaseArea() const
    {
        const TSvkPoint Size = Mesh.Bounds().Max - Mesh.Bounds().Min;
        return Size.X * (View.Model().GenInfo.IsYUP ? Size.Z : Size.Y);
    }
    template <typename F> double VolumeWhere(F IsCounted) const
    {
        double Volume = 0;
        for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
            if (Mesh.IsActive(Element) && IsCounted(Element))
                Volume += Mesh.Det(Element);
        return Volume;
    }
    double ShownVolume() const
    {
        return VolumeWhere(
            [&](int Element) { return View.Visibility.Visibilities.GetState(Mesh.Element(Element)); });
    }
    // Finds an active element without a face on the outside. It reads the records, so the scene
    // has to be built with the soil shown. The search has no end of its own: such an element must
    // exist.
    int InnerElement() const
    {
        const std::set<int> Outer = SumsOf<TPlotRecContourTris>(View).Elements;
        int Element = 0;
        while (!Mesh.IsActive(Element) || Outer.contains(Element))
            ++Element;
        return Element;
    }

    TView3D View{GetParam().first, GetParam().second};
    // Refers into View and so has to be declared after it.
    const TMesh& Mesh = View.Mesh;
};

TEST_P(Soil3D, TheOuterFacesEncloseExactlyTheShownSoil)
{
    // Rebuilds, checks that the surface is closed and holds the volume of the shown elements, and
    // returns its area so that the steps can be compared.
    const auto ExpectClosed = [&](const char* What) {
        View.Rebuild();
        const TSurfaceSums Sums = SumsOf<TPlotRecContourTris>(View);
        EXPECT_NEAR(Sums.Volume, ShownVolume(), 0.01) << What;
        EXPECT_LT(Sums.AreaVector.GetLength(), 0.001) << What;
        return Sums.Area;
    };
    const double Whole = ExpectClosed("whole");
    const int Inner = InnerElement();
    // Hiding an inner element bares the faces of its neighbours. They face into the cavity, so the
    // volume falls by that of the element while the area grows.
    View.Visibility.Visibilities.SetState(Mesh.Element(Inner), false);
    EXPECT_GT(ExpectClosed("with a cavity"), Whole);
    View.Display.ExplodeFactor = 2;
    // Moving parts away from each other leaves their volumes as they are but shows the border
    // between two layers from both sides. That adds at least twice the base area.
    EXPECT_GT(ExpectClosed("exploded"), Whole + 2 * BaseArea());
    View.Display.ExplodeFactor = 1;
    View.ShowCluster(Mesh.ClusterOf(Inner), false);
    ExpectClosed("without a cluster");
}

TEST_P(Soil3D, AnElementAloneShowsEachOfItsEdgesOnce)
{
    View.Rebuild();
    const int Element = InnerElement();
    // The root state covers all elements, so it has to be set before the single one is shown
    // again.
    View.Visibility.Visibilities.SetRootState(false);
    View.Visibility.Visibilities.SetState(Mesh.Element(Element), true);
    View.Rebuild();
    // An edge belongs to two faces, so outlining face by face would draw it twice. A tetrahedron
    // has 6 edges, but its 4 faces have 12 sides.
    EXPECT_EQ(View.Records<TPlotRecLinePieces>(layerSurface).at(0).Count(),
              Mesh.ElementType().ShapeData->Edges.Count());
}

TEST_P(Soil3D, AVisiblePlateReplacesTheFaceUnderItUnlessTheViewIsExploded)
{
    const TStructureType Type = View.Model().Structures.Exists(fsFloor) ? fsFloor : fsPlate;
    const auto Plates = View.Model().Structures.Items(Type);
    if (GetParam().second == 4)
        return; // that mesh has no structures
    const auto OnTop = std::ranges::find_if(Plates, [&](const TStructure& Plate) {
        const auto Soil = View.Model().SoilStructureLink.GetLinkedSoil(Plate.GlobalID);
        // Soil on one side only means that the plate lies on the outside, where the face under it
        // would otherwise be drawn.
        return Soil[0] && !Soil[1] && Mesh.IsActive(Soil[0].Element);
    });
    ASSERT_NE(OnTop, Plates.end());
    const auto Area = [&](bool ShowsPlate) {
        View.Visibility.Visibilities.SetState(*OnTop, ShowsPlate);
        View.Rebuild();
        return SumsOf<TPlotRecContourTris>(View).Area;
    };
    // The face hidden by the plate is exactly as large as the plate, so nothing beyond its border
    // may vanish.
    EXPECT_NEAR(Area(false) - Area(true), OnTop->AreaLength, 1e-4);
    View.Display.ExplodeFactor = 2;
    // Pulled apart, the plate no longer covers its soil. The face has to be there whether the
    // plate is shown or not.
    EXPECT_EQ(Area(false), Area(true));
}

TEST_P(Soil3D, ShadingsAndContourLinesReproduceALinearField)
{
    View.Rebuild();
    const TPlotRecContourTris& Shading = View.Records<TPlotRecContourTris>(layerSurface).at(0);
    // Plain() holds the triangles without values. Here each node has a value, so there must be
    // none.
    ASSERT_EQ(Shading.Plain().Count(), 0);
    for (int Index = 0; Index < 3 * Shading.Count(); ++Index)
        ASSERT_NEAR(Shading.Values()[Index], Field(Shading.Corner(Index / 3, Index % 3)), 1e-4);

    View.Show(ctUx, ptColorContourLines);
    const TPlotRecLinePieces& Lines = View.Records<TPlotRecLinePieces>(layerMain).at(0);
    ASSERT_GT(Lines.Count(), 100);
    for (int Index = 0; Index < 2 * Lines.Count(); ++Index) {
        // A line has the colour of the band above it, so the colour leads to the band and its
        // lower bound is the value expected along the line.
        const auto Band = std::ranges::find(View.Legend.ContourIntervalArray(), Lines.Colors()[Index / 2],
                                            &TContourInterval::Color);
        ASSERT_NEAR(Field(Lines.EndPoint(Index / 2, Index % 2)), Band->Low, 1e-4);
    }
    const auto Letters = View.Records<TPlotRecScanline>(layerScanLine).at(0).Crossings();
    // N bands have N - 1 bounds between them, and the scan line has to cross each at least once: 5
    // bands need 4 letters.
    EXPECT_GE(std::ssize(Letters), View.Legend.NumberIntervals() - 1);
}

TEST_P(Soil3D, IsoSurfacesOfALinearFieldAreWholePlanes)
{
    // Four of them, all below the excavation.
    View.Show(ctUx, ptIsoAreas);
    View.Legend.SetManual(1, 5, 4);
    View.Rebuild();
    // At these heights a level plane cuts through the whole block, so each has the area of the
    // base. A gap or a piece drawn twice would change the sum.
    EXPECT_NEAR(SumsOf(View).Area, 4 * BaseArea(), 0.01);

    View.Legend.SetIsoValue(2.5);
    View.Show(ctUx, ptSingleIsoArea);
    EXPECT_NEAR(SumsOf(View).Area, BaseArea(), 0.01);
    for (const TPlotRecTris& Tris : View.Records<TPlotRecTris>(layerSurface))
        for (int Index = 0; Index < 3 * Tris.Count(); ++Index)
            ASSERT_NEAR(Field(Tris.Corner(Index / 3, Index % 3)), 2.5, 1e-4);
}

// As that of a pore pressure is where the water level lies on the border of a layer.
TEST_P(Soil3D, ASurfaceOnTheBordersOfElementsIsWhole)
{
    const double Border = Field(View.Drawn.Global({0, View.Drawn.Layers()[1].Bottom, 0}));
    const std::span<double> Displacements = View.Project.ResultData().Edit(rbTotalDisplacements);
    // Below the border the field falls with depth, above it is level at zero: 2 below gives -2, 3
    // above gives 0. The surface for zero then coincides with faces of elements, where the tiny
    // differences put nodes on either side of it. It still has to come out once and without holes.
    for (int Node = 0; Node < Mesh.NodeCount(); ++Node)
        Displacements[3 * Node] = std::min(Field(Mesh.Coords()[Node]) - Border, 0.) +
                                  1e-13 * std::sin(double(Node)); // rounding errors
    View.Legend.SetIsoValue(0);
    View.Show(ctUx, ptSingleIsoArea);
    EXPECT_NEAR(SumsOf(View).Area, BaseArea(), 0.01);
    // The other bounds have no surface: the field has neither value.
    View.Show(ctUx, ptIsoAreas);
    // Two intervals over this range meet at 0, the one bound the field reaches.
    View.Legend.SetManual(-1e6, 1e6, 2);
    View.Rebuild();
    EXPECT_NEAR(SumsOf(View).Area, BaseArea(), 0.01);
}

TEST_P(Soil3D, ShrunkElementsAreClosedAndHalfTheSize)
{
    View.Show(ctUx, ptShrinkShading);
    // Half the size in three directions is 1/2 * 1/2 * 1/2 = 1/8 of the volume, if each shrunken
    // element is closed and faces outwards.
    EXPECT_NEAR(SumsOf<TPlotRecContourTris>(View).Volume, ShownVolume() / 8, 0.01);
    View.Show(ctVolume, ptSoilFill);
    EXPECT_NEAR(SumsOf(View).Volume, ShownVolume() / 8, 0.01);
    const TPlotRecTris& Fill = View.Records<TPlotRecTris>(layerSurface).at(0);
    // A sample of the triangles is enough: every seventh. The shown quantity is the element's
    // volume, so its determinant gives the colour.
    for (int Index = 0; Index < Fill.Count(); Index += 7)
        ASSERT_EQ(Fill.Colors()[Index], View.Legend.GetValueColor(Mesh.Det(Fill.SubItem(Index).Elem - 1), 0));
}

TEST_P(Soil3D, TheCutoffKeepsThePoorElementsAndLeavesTheVisibilitiesAlone)
{
    // The revision tells whether visibilities were touched at all, even if they were put back
    // afterwards.
    const std::uint64_t States = View.Visibility.Leaves(TEntityKind::SoilElem).Revision();
    View.Show(ctQualityMesh, ptFilterShading);
    // Copied, so that both cutoffs are measured on the range of the first picture and not on one
    // from a later rebuild.
    const TDisplayedRange Range = View.Display.DisplayedRange();
    const TResultQuery Quality = View.Display.Query(View.Project.ResultData());
    for (const double Fraction : {0.3, 0.6}) {
        View.Legend.SetIsoValue(std::lerp(Range.MinValue, Range.MaxValue, Fraction));
        View.Rebuild();
        const double Poor = VolumeWhere([&](int Element) {
            // An element exactly at the cutoff counts as poor. With qualities from 0.2 to 1, the
            // fraction 0.3 puts the cutoff at 0.44.
            return Quality.Value(TResultEntity::SoilElement(Element)) <= View.Legend.IsoValue();
        });
        EXPECT_GT(Poor, 0);
        EXPECT_NEAR(SumsOf<TPlotRecContourTris>(View).Volume, Poor, 0.01);
    }
    EXPECT_EQ(View.Visibility.Leaves(TEntityKind::SoilElem).Revision(), States);
}

TEST_P(Soil3D, MissingOrEqualValuesLeaveNoHoleAndNoStrayGeometry)
{
    const double Volume = ShownVolume();
    const auto Spoil = [&](int Every, double Value) {
        const std::span<double> Displacements = View.Project.ResultData().Edit(rbTotalDisplacements);
        for (int Node = 0; Node < Mesh.NodeCount(); Node += Every)
            Displacements[3 * Node] = Value;
    };
    // The cases build on each other, as nothing is reset between them. At every 11th node infinity
    // joins the missing values left by the first case, until 0.5 overwrites them all.
    const std::pair<int, double> Cases[] = {{7, NAN}, {11, INFINITY}, {1, 0.5}, {1, NAN}};
    for (const auto& [Every, Value] : Cases) {
        Spoil(Every, Value);
        for (const TPlotType PlotType : {ptShadings, ptContourLines, ptIsoAreas, ptSingleIsoArea})
            for (const bool IsLogarithmic : {false, true}) {
                SCOPED_TRACE(testing::Message() << Value << " at every " << Every << ", plot type "
                                                << int(PlotType) << ", logarithmic " << IsLogarithmic);
                View.Legend.SetLogarithmic(IsLogarithmic);
                View.Show(ctUx, PlotType);
                TSurfaceSums Sums = SumsOf(View);
                for (const TPlotRecContourTris& Shading : View.Records<TPlotRecContourTris>(layerSurface)) {
                    Sums.Add(Shading);
                    // Triangles without values are kept apart in Plain(). They close the holes
                    // between the others, so the volume is right only with both.
                    Sums.Add(Shading.Plain());
                }
                // One corner that is not a number would make the whole area so, which makes this a
                // check of all the triangles.
                EXPECT_TRUE(std::isfinite(Sums.Area));
                // The other two plots draw surfaces inside the soil, which need not enclose it.
                if (PlotType == ptShadings || PlotType == ptContourLines) {
                    EXPECT_NEAR(Sums.Volume, Volume, 0.05);
                }
                for (const TPlotRecLinePieces& Lines : View.Records<TPlotRecLinePieces>(layerMain))
                    EXPECT_TRUE(
                        std::ranges::all_of(Lines.Vectors(), [](float X) { return std::isfinite(X); }));
            }
    }
}

INSTANTIATE_TEST_SUITE_P(ElementTypes, Soil3D,
                         testing::Values(std::pair{skBlock, 10}, std::pair{skBlock, 4},
                                         std::pair{skWedges, 15}),
                         [](const auto& Info) { return std::to_string(Info.param.second) + "Nodes"; });

TEST(Model3D, AClusterWithoutTheQuantityKeepsItsMaterialColourAndHasNoIsoSurfaces)
{
    TView3D View(skBlock);
    const int Dry = View.Mesh.ClusterOf(View.Mesh.ElementCount() - 1); // at the base
    View.Project.DataModel().Clusters[Dry].IsDry = true;
    const auto IsDry = [&](int Element) { return View.Mesh.ClusterOf(Element) == Dry; };

    View.Show(ctPActive);
    EXPECT_TRUE(std::ranges::none_of(SumsOf<TPlotRecContourTris>(View).Elements, IsDry));
    // Needed because all_of is also true of an empty set. The iso surfaces below get the same
    // check.
    ASSERT_FALSE(SumsOf(View).Elements.empty());
    EXPECT_TRUE(std::ranges::all_of(SumsOf(View).Elements, IsDry));
    View.Show(ctPActive, ptIsoAreas);
    ASSERT_FALSE(SumsOf(View).Elements.empty());
    EXPECT_TRUE(std::ranges::none_of(SumsOf(View).Elements, IsDry));
}

// A layer wedges out along one edge of an element: its side faces become a line and two triangles.
TEST(Model3D, CollapsedWedgesLeaveTheSurfaceClosed)
{
    TView3D View(skHeatPipes);
    TMesh& Mesh = View.Project.DataModel().Mesh;
    const auto Own = Mesh.ElementNodes(0);
    // Five nodes of the first element fall onto three others: 3 and 9 onto 0, 4 and 10 onto 1, 12
    // onto 6. One edge of the upper triangle then lies on the edge below it.
    const std::map<int, int> Merged{
        {Own[3], Own[0]}, {Own[9], Own[0]}, {Own[4], Own[1]}, {Own[10], Own[1]}, {Own[12], Own[6]}};
    std::vector<std::int32_t> Numbers, Clusters;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element) {
        Clusters.push_back(Mesh.ClusterOf(Element));
        // The merging applies to all elements, so neighbours that share these nodes stay joined to
        // the first one. The lists for SetElements count from one: node 0 is written as 1.
        for (const int Node : Mesh.ElementNodes(Element))
            Numbers.push_back(1 + (Merged.contains(Node) ? Merged.at(Node) : Node));
    }
    // Copied, like the numbers above, before SetElementType starts the mesh anew.
    std::vector Coords(Mesh.Coords().begin(), Mesh.Coords().begin() + Mesh.FileNodeCount());
    Mesh.SetElementType(15, true);
    Mesh.SetNodes(std::move(Coords));
    Mesh.SetElements(Numbers, Clusters);
    Mesh.Finish();
    // The entity tree and the cached results refer to the former mesh.
    View.Visibility.Initialize();
    View.Project.ResultData().ModelChanged();
    // A side that has become a line has no shape left. This makes sure that the merging has
    // produced one before the drawing is tested.
    ASSERT_EQ(Mesh.Element(0).SideShapeData(7), nullptr);

    View.Visibility.Visibilities.SetRootState(false);
    View.Visibility.Visibilities.SetState(Mesh.Element(0), true);
    View.ShowPoints(true);
    View.Flags.Include(gfElementNumbers).Include(gfElementDeformationContours).Exclude(gfPhreaticSurface);
    for (const TPlotType PlotType : {ptShadings, ptShrinkShading}) {
        View.Show(ctUtot, PlotType);
        const TSurfaceSums Sums = SumsOf<TPlotRecContourTris>(View);
        EXPECT_GT(Sums.Volume, 0);
        EXPECT_LT(Sums.AreaVector.GetLength(), 1e-4);
    }
    // This sample does not move by itself.
    const std::span<double> Displacements = View.Project.ResultData().Edit(rbTotalDisplacements);
    // Gives the iso surfaces a range to cut: node 0 moves by (0, 1, 2), node 1 by (3, 4, 5), node
    // 2 by (6, 0, 1).
    for (std::size_t Index = 0; Index < Displacements.size(); ++Index)
        Displacements[Index] = double(Index % 7);
    View.Show(ctUtot, ptIsoAreas);
    EXPECT_GT(SumsOf(View).Area, 0);
}

// In the sample the water was lowered to the floor of the excavation, which then heaved. Elsewhere the level
// lies inside the soil: only its edge shows, as a line around the model.
TEST(Model3D, TheWaterLevelLeavesTheColorsOfSurfacesAlone)
{
    for (const TSampleKind Kind : {skBlock, skWedges}) {
        TView3D View(Kind);
        for (const TFixedReportInformation Entry : {riTotalDisplacements, riDeformedMesh}) {
            SCOPED_TRACE(std::string(InfoOf(Kind).Name) + ' ' + std::to_string(Entry));
            std::array<QImage, 2> Pictures;
            for (const bool HasWater : {false, true}) {
                HasWater ? View.Flags.Include(gfPhreaticSurface) : View.Flags.Exclude(gfPhreaticSurface);
                View.Show(Entry);
                // HasWater serves as the index: 0 without water, 1 with it. The format has no
                // transparency, so the comparison below sees colours alone.
                Pictures[HasWater] = View.Picture({600, 400}).convertToFormat(QImage::Format_RGB32);
            }
            int Changed = 0;
            for (int Y = 0; Y < Pictures[0].height(); ++Y)
                for (int X = 0; X < Pictures[0].width(); ++X)
                    Changed += Pictures[0].pixel(X, Y) != Pictures[1].pixel(X, Y);
            // The limit is about 1 percent of the picture. A line fits into it, a tint over the
            // surfaces would not.
            EXPECT_LT(Changed, 2500) << "of 240000 pixels";
            EXPECT_GT(Changed, 0) << "no water level";
        }
    }
}

TEST(Model3D, AHighlightedElementIsMarkedOnItsOuterFacesOnly)
{
    TView3D View(skBlock);
    View.ShowStructures(false);
    View.Show(ctUz);
    const TPlotRecContourTris& Shading = View.Records<TPlotRecContourTris>(layerSurface).at(0);
    const T3DElemSide Item = Shading.SubItem(0);
    std::size_t Triangles = 0;
    // Counts the triangles of the first element, which come one after another at the start of the
    // record. The count ends at the next element.
    while (Shading.SubItem(int(Triangles)).Elem == Item.Elem)
        ++Triangles;
    View.Project.SelectionManager().HighLightAddElement(Item);
    View.Builder.UpdateScene();
    // As many marks as drawn triangles: marking the inner faces too would give more.
    EXPECT_EQ(View.Records<TPlotRecTriangle>(layerInteraction).size(), Triangles);
}

TEST(Model3D, HiddenElementsCountOnlyInTheRangesOfTheDeformedMeshAndOfArrows)
{
    TView3D View(skBlock);
    View.ShowStructures(false);
    View.Show(ctUtot);
    // Copied, because the range of the view changes with the plots below and this one is their
    // yardstick.
    const TDisplayedRange Whole = View.Display.DisplayedRange();
    EXPECT_NEAR(Whole.MaxValue,
                View.Exact().TotalDisplacement(View.Mesh.Coords()[Whole.MaxMeshPoint - 1]).GetLength(), 1e-9);
    View.ShowCluster(View.Mesh.ClusterOf(Whole.MaxElement - 1), false);
    for (const TPlotType PlotType : {ptShadings, ptStressPointLabels}) {
        View.Show(ctUtot, PlotType);
        EXPECT_LT(View.Display.DisplayedRange().MaxValue, 0.99 * Whole.MaxValue);
    }
    View.Show(ctUtot, ptNodeArrows);
    // Arrows keep the hidden cluster in their range, so the largest value is still at the same
    // node, unlike in the two plots above.
    EXPECT_EQ(View.Display.DisplayedRange().MaxMeshPoint, Whole.MaxMeshPoint);
    const int Node = Whole.MaxMeshPoint - 1;
    EXPECT_NEAR(
        TSvkPoint::Distance(GetDisplacedNodePosition(View.Builder.Context(), Node), View.Mesh.Coords()[Node]),
        View.Display.ScaleValue(Whole.MaxValue), 1e-9);
    View.Show(riDeformedMesh);
    EXPECT_EQ(View.Display.DisplayedRange().MaxValue, Whole.MaxValue);
    EXPECT_DOUBLE_EQ(GetMaxDisplacement(View.Builder.Context(), ctUtot), Whole.MaxValue);
}

TEST(Model3D, ADisplacementBeginsWhereANodeOfAnUpdatedMeshWasBeforeIt)
{
    TView3D View(skSoftGround3D);
    View.Show(ctUtot);
    const TDisplayedRange Range = View.Display.DisplayedRange();
    const int Node = Range.MaxMeshPoint - 1;
    // The updated coordinates already contain the displacement. The drawing goes back by it and
    // then forward by its scaled length, so a displacement of 0.2 drawn as 3 ends 2.8 from the
    // updated node.
    EXPECT_NEAR(TSvkPoint::Distance(GetDisplacedNodePosition(View.Builder.Context(), Node),
                                    View.Mesh.UpdatedCoords()[Node]),
                View.Display.ScaleValue(Range.MaxValue) - Range.MaxValue, 1e-9);
}

TEST(Model3D, ANewLegendKeepsTheShading)
{
    TView3D View(skBlock);
    View.Show(ctUz);
    const auto Before = View.Scene.Layer(layerSurface).Revision();
    const QImage Picture = View.Picture({200, 150});
    View.Legend.SetManual(View.Legend.MinValue(), View.Legend.MaxValue(), 3);
    View.Builder.UpdateScene();
    // The triangles hold values, not colours, so a new legend can repaint them without making them
    // again. The differing picture below shows that it did take effect.
    EXPECT_EQ(View.Scene.Layer(layerSurface).Revision(), Before);
    EXPECT_TRUE(View.Picture({200, 150}) != Picture);
}

TEST(Model3D, ALargeModelHasACoarseCopyOfItsSurfaceThatOnlyAMovingViewDraws)
{
    for (const TSampleKind Kind : {skBlock, skWedges}) {
        TView3D View(Kind, 0, 70000);
        View.ShowStructures(false);
        View.Show(ctUz);
        const auto& Shadings = View.Records<TPlotRecContourTris>(layerSurface);
        ASSERT_EQ(Shadings.size(), 2u);
        // The first set is the fine one, with four triangles for each coarse one. Both have to
        // enclose the same volume.
        EXPECT_EQ(Shadings[0].Count(), 4 * Shadings[1].Count());
        EXPECT_NEAR(SumsOf<TPlotRecContourTris>(View, true).Volume, SumsOf<TPlotRecContourTris>(View).Volume,
                    0.01);

        // Drawn together, two transparent surfaces would be darker than one.
        View.Display.SetContourTransparent(true);
        // Lines, symbols and other extras are switched off, so that the sampled pixel shows the
        // surface alone.
        View.Flags = {gfMaterials};
        View.Display.FlagManager().SetViewFlags({});
        View.Rebuild();
        View.Picture({200, 150});
        const auto Center = [&](TRenderQuality Quality) {
            return View.Renderer.Picture({200, 150}, {.Quality = Quality}).pixelColor(50, 75).lightness();
        };
        // Makes sure that the pixel lies on the soil and not on the light background, where both
        // qualities would agree anyway.
        EXPECT_LT(Center(rqNormal), 240);
        EXPECT_NEAR(Center(rqLower), Center(rqNormal), 8);
    }
}

} // namespace
