/*
 * Checks what the 2D model view makes of soil: filled triangles, contour lines, outlines, circles,
 * numbers and picks. A test builds a view of a sample project, sets flags, legend or model data,
 * and calls Show or Rebuild. It then reads the records of a layer and compares their total area,
 * colours or count with figures taken straight from the mesh or from the closed-form solution.
 * Data edited directly in the model needs ModelChanged() first, then Show or Rebuild, before the
 * records are read.
 */
#include "tests/builders/ProbeBuilder.h"
#include "tests/builders/model2d/View2D.h"

#include <set>

namespace {

// Triangles that overlap count twice, so a result equal to the soil's area shows both that nothing
// is missing and that nothing is drawn double. Without a colour all triangles count.
double AreaOf(const TPlotRecTris& Set, std::optional<TColor> Color = {})
{
    double Area = 0;
    for (int Face = 0; Face < Set.Count(); ++Face)
        if (!Color || Set.Colors()[Face] == Color)
            Area += TSvkPoint::TriArea(Set.Corner(Face, 0), Set.Corner(Face, 1), Set.Corner(Face, 2));
    return Area;
}

// The caller names TRec, as it cannot be deduced from the view. If the layer has no such record
// the sum is exactly 0, so tests can compare it with EXPECT_EQ.
template <typename TRec> double AreaOf(const TView2D& View)
{
    double Area = 0;
    for (const TRec& Set : View.Records<TRec>(layerSurface))
        Area += AreaOf(Set);
    return Area;
}

// Of the active elements, in one cluster or in all.
double SoilArea(const TMesh& Mesh, int Cluster = -1)
{
    double Area = 0;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        if (Mesh.IsActive(Element) && (Cluster < 0 || Mesh.ClusterOf(Element) == Cluster))
            Area += std::abs(Mesh.Det(Element)) / 2;
    return Area;
}

TEST(Soil2D, AShadingCoversTheActiveSoilWithTheExactValues)
{
    for (const int Nodes : {3, 6, 15}) {
        SCOPED_TRACE(Nodes);
        TView2D View(skFooting, Nodes);
        View.Show(ctUy, ptShadings);
        const TPlotRecContourTris& Shading = View.Records<TPlotRecContourTris>(layerSurface).at(0);
        EXPECT_NEAR(AreaOf(Shading), SoilArea(View.Mesh), 0.01);
        // The shading has to come as triangles with corner values. Soil filled in plain colours
        // would turn up here.
        EXPECT_EQ(AreaOf<TPlotRecTris>(View), 0);

        const TClosedForm Exact = View.Exact();
        for (int Face = 0; Face < Shading.Count(); ++Face)
            for (int Corner = 0; Corner < 3; ++Corner)
                ASSERT_NEAR(Shading.CornerValues(Face)[Corner],
                            Exact.TotalDisplacement(Shading.Corner(Face, Corner)).Y, 1e-5);
        const TDisplayedRange& Range = View.Display.DisplayedRange();
        EXPECT_EQ(Range.MinValue, std::ranges::min(Shading.Values()));
        // MinMeshPoint counts from one, the coordinates from zero: mesh point 1 is Coords()[0].
        EXPECT_NEAR(Range.MinValue, Exact.TotalDisplacement(View.Mesh.Coords()[Range.MinMeshPoint - 1]).Y,
                    1e-9);
    }
}

TEST(Soil2D, ALargeMeshLooksTheSameInTheQuickFramesOfADrag)
{
    // Declared before the view, so that the folder is deleted after the view is gone. TView2D
    // cannot be used here, since it has no way to ask for a number of nodes.
    const QTemporaryDir Folder;
    TBuilderView<TVisualizationModel2D> View(
        skFooting, WriteSampleProject(Folder.path(), {.NodeCount = 120'000, .StepCount = 1}));
    View.Display.FlagManager().SetGeometryFlags({gfMaterials});
    for (const TPlotType PlotType : {ptShadings, ptNone}) {
        View.Show(PlotType == ptNone ? ReportCatalogue()[riDeformedMesh] : EntryOf(ctUy), PlotType);
        // With a single set of triangles both qualities would have the same surface to draw, and
        // comparing the pictures would prove nothing.
        ASSERT_EQ(View.Records<TPlotRecTris>(layerSurface).size(), 2u)
            << "the sample is too small to be in the scene twice";
        const QImage Full = View.Picture({300, 200});
        const QImage Quick = View.Renderer.Picture(Full.size(), {.Quality = rqLower});
        int Differing = 0;
        for (int Y = 0; Y < Full.height(); ++Y)
            for (int X = 0; X < Full.width(); ++X)
                Differing += Full.pixel(X, Y) != Quick.pixel(X, Y);
        // The picture has 300 * 200 = 60000 pixels, so less than 5 percent of them may differ. A
        // soil surface in other colours or places would go far beyond that.
        EXPECT_LT(Differing, 3000); // loads, axes and edges; the soil has over 20000 pixels
    }
}

TEST(Soil2D, ALogarithmicLegendCutsTheSameSoilIntoBands)
{
    TView2D View(skSlope);
    View.Show(EntryOf(ctUtot), ptShadings);
    View.Display.LegendData().SetLogarithmic(true);
    View.Rebuild();
    // With this legend each band is made of triangles in one colour, not of triangles with corner
    // values. The equal area below shows that the bands neither overlap nor leave gaps.
    EXPECT_EQ(AreaOf<TPlotRecContourTris>(View), 0);
    EXPECT_NEAR(AreaOf<TPlotRecTris>(View), SoilArea(View.Mesh), 0.01);
}

TEST(Soil2D, ADryClusterShowsItsMaterialInsteadOfPorePressures)
{
    TView2D View(skFooting);
    const int Dry = View.Model().FindSoilElementAt({5, -15, 0}).ClusterIndex();
    View.Editable.Clusters[Dry].IsDry = true;
    // The cluster was changed behind the back of the results, which have to be told before the
    // next Show.
    View.Project.ResultData().ModelChanged();
    // Switched off so that the material fill counted below cannot be due to this flag.
    View.Flags.Exclude(gfMaterials);

    View.Show(ctPActive, ptShadings);
    // The two kinds of triangles share out the soil: the dry cluster has the plain ones, the rest
    // those with values. Their areas add up to the whole.
    EXPECT_NEAR(AreaOf<TPlotRecTris>(View), SoilArea(View.Mesh, Dry), 0.01);
    EXPECT_NEAR(AreaOf<TPlotRecContourTris>(View), SoilArea(View.Mesh) - SoilArea(View.Mesh, Dry), 0.01);

    View.Show(ctPActive, ptContourLines);
    EXPECT_EQ(AreaOf<TPlotRecTris>(View), 0);
    const TPlotRecLinePieces& Lines = View.Records<TPlotRecLinePieces>(layerMain).at(0);
    EXPECT_GT(Lines.Count(), 0);
    // The dry layer begins at a height of -12. The extra 0.001 lets a line end on that border.
    for (int Line = 0; Line < Lines.Count(); ++Line)
        ASSERT_GT(Lines.EndPoint(Line, 0).Y, -12.001) << "a contour line in the dry layer";
    EXPECT_EQ(View.Display.ScanLineType, sltMinMax);
    EXPECT_FALSE(View.Records<TPlotRecScanline>(layerScanLine).at(0).Crossings().empty());
}

TEST(Soil2D, EveryEdgeOfTheShownElementsIsOutlinedOnce)
{
    for (const int Nodes : {3, 6, 15}) {
        SCOPED_TRACE(Nodes);
        TView2D View(skFooting, Nodes);
        const TMesh& Mesh = View.Mesh;
        std::set<std::pair<int, int>> Edges;
        const auto& Contour = Mesh.ElementType().ShapeData->OutsideContour;
        for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
            if (Element % 5 == 0)
                View.Visibility.Visibilities.SetState(Mesh.Element(Element), false);
            else if (Mesh.IsActive(Element))
                for (int Index = 0; Index < Contour.Count(); ++Index)
                    Edges.insert(
                        std::minmax(Mesh.ElementNodes(Element)[Contour[Index]],
                                    Mesh.ElementNodes(Element)[Contour[(Index + 1) % Contour.Count()]]));

        // The lines' middles, weighted by their lengths: the same however a straight side is divided.
        const auto Moment = [](const TSvkPoint& From, const TSvkPoint& To) {
            // A side from 0 to 4 gives 4 * 2 = 8, and its halves give 2 * 1 + 2 * 3 = 8 as well.
            // An edge drawn twice or left out changes the sum.
            return TSvkPoint::Distance(From, To) * TSvkPoint::Average(From, To);
        };
        for (const bool IsBent : {false, true}) {
            View.Show(IsBent ? ReportCatalogue()[riDeformedMesh] : EntryOf(ctUy));
            const TPlotContext Context = View.Builder.Context();
            TSvkPoint Expected, Drawn;
            for (const auto& [From, To] : Edges)
                Expected += Moment(Context.Deformation.GetNodePosition(From),
                                   Context.Deformation.GetNodePosition(To));
            const TPlotRecLinePieces& Lines = View.Records<TPlotRecLinePieces>(layerSurface).at(0);
            for (int Line = 0; Line < Lines.Count(); ++Line)
                Drawn += Moment(Lines.EndPoint(Line, 0), Lines.EndPoint(Line, 1));
            EXPECT_TRUE(IsNear(Drawn, Expected, 0.01)) << IsBent;
            if (!IsBent) {
                // On the undeformed mesh a whole side is one line. Six contour nodes make 6 / 3 =
                // 2 node pairs a side, so there are half as many lines as pairs.
                EXPECT_EQ(Lines.Count(), int(Edges.size()) / (Contour.Count() / 3));
            }
        }
    }
}

TEST(Soil2D, MeshQualityFillsElementsFollowsTheLegendAndCirclesAPoorOne)
{
    TView2D View(skFooting, 3);
    View.Show(ctQualityMesh);
    EXPECT_EQ(View.Display.PlotType(), ptSoilFill);
    EXPECT_TRUE(View.Records<TPlotRecDisk>(layerMain).empty());

    View.Display.LegendData().SetColorMode(TLegendData::BlueCyan);
    View.Rebuild();
    const TPlotRecTris& Fill = View.Records<TPlotRecTris>(layerSurface).at(0);
    const TResultQuery Quality(View.Project.ResultData(), ctQualityMesh, {.IsSmoothed = true});
    ASSERT_GT(Fill.Count(), 0);
    // The colour of each triangle is worked out again from its element's quality. Elem counts from
    // one and SoilElement from zero, hence the - 1.
    for (int Face = 0; Face < Fill.Count(); ++Face)
        ASSERT_EQ(Fill.Colors()[Face],
                  View.Display.LegendData().GetValueColor(
                      Quality.Value(TResultEntity::SoilElement(Fill.SubItem(Face).Elem - 1)), 0));

    // Flattens one element.
    const TSoilElem Poor = View.Model().FindSoilElementAt({5, -15, 0});
    std::vector<TSvkPoint> Coords(View.Mesh.Coords().begin(), View.Mesh.Coords().end());
    TSvkPoint& Tip = Coords[Poor.Node(0).Index()];
    // Moves the tip 99 percent of the way to the middle of the opposite side, so a height of 2
    // becomes 0.02. Stopping short of the side keeps the element from having no area or turning
    // over.
    Tip += 0.99 * (TSvkPoint::Average(Poor.Node(1).Coord(), Poor.Node(2).Coord()) - Tip);
    View.Editable.Mesh.SetUpdatedCoords(Coords);
    // The new coordinates and this flag have to be in place before ModelChanged(), and the view is
    // rebuilt last.
    View.Editable.CalcInfo.UpdatedMesh = true;
    View.Project.ResultData().ModelChanged();
    View.Rebuild();
    ASSERT_EQ(View.Records<TPlotRecDisk>(layerMain).size(), 1u);
    EXPECT_EQ(View.Records<TPlotRecDisk>(layerMain)[0].ElemSide.Elem,
              View.Display.DisplayedRange().MinElement);
}

TEST(Soil2D, NumbersStandOnEveryElementOrOncePerCluster)
{
    TView2D View(skSlope);
    std::set<int> Clusters;
    std::size_t Elements = 0;
    for (int Element = 0; Element < View.Mesh.ElementCount(); ++Element)
        if (View.Mesh.IsActive(Element)) {
            Clusters.insert(View.Mesh.ClusterOf(Element));
            ++Elements;
        }
    View.Flags.Include(gfClusterNumbers);
    View.Show(riDeformedMesh);
    EXPECT_EQ(View.Records<TPlotRecTriText>(layerSurface).size(), Elements);
    // Numbers per cluster replace those per element, so the count falls from the active elements
    // to the distinct clusters among them.
    View.Flags.Include(gfGroupClusters);
    View.Rebuild();
    EXPECT_EQ(View.Records<TPlotRecTriText>(layerSurface).size(), Clusters.size());
}

TEST(Soil2D, APickOnTheDeformedMeshReadsTheValueOfTheMaterialPointThere)
{
    TView2D View(skFooting);
    View.Show(riDeformedMesh);
    View.Picture();
    const TSvkPoint Point{21.3, -2.2, 0};
    const TSvkPoint Displacement = View.Exact().TotalDisplacement(Point);
    // The mesh is drawn displaced by a scaled amount, so the click goes where the material point
    // appears. ProcessHitData has to lead back to the element and value at the undeformed Point.
    const TSvkPoint Drawn = Point + View.Display.ScaleDeformation(Displacement);
    const QPoint Pixel = *View.Renderer.WorldToClient(Drawn);

    THitData Hit(View.Model(), View.Renderer.PlotRecsAt(Pixel.x(), Pixel.y()).at(0).ElemSide, Drawn);
    View.Builder.ProcessHitData(Hit);
    EXPECT_EQ(Hit.SoilElem, View.Model().FindSoilElementAt(Point));
    EXPECT_NEAR(View.Builder.GetHitDataContourTypeValues(ctUy, Hit), Displacement.Y,
                0.01 * std::abs(Displacement.Y));
}

} // namespace
