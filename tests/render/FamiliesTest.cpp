/*
 * Builds small sets of plot records and checks what the renderers make of them. Most tests go
 * through Measure, which turns the records into renderers layer by layer, gives each the camera
 * and gathers the size, volume, axes and labels of its batches in a TMeasures. They vary the
 * TFrame to see how zoom, screen and dimension change the result. The tests at the end draw real
 * pictures through TTestView instead and look at pixels or at what a click finds.
 */
#include "render/Points.h"
#include "render/Specimens.h"
#include "render/TestView.h"
#include "render/families/AreaTextRenderer.h"
#include "render/shapes/Superquadric.h"

#include <gmock/gmock.h>

// What each family makes of its records, measured on the batches and without OpenGL.

namespace {

// Looks along -Z at the square from -5 to 5, with a symbol draw factor of 1.
TFrame FrontFrame(bool Is3D = true)
{
    TFrame Frame;
    // The square is 10 units wide on 1000 pixels, which is the 0.01 of UnitsPerPixel below. The
    // two have to agree, because the tests convert lengths to pixels with it.
    Frame.View = {TMatrix4::Identity(), TMatrix4::Ortho(-5, 5, -5, 5, -9, 9), 1000, 1000};
    Frame.Is3D = Is3D;
    Frame.UnitsPerPixel = 0.01;
    Frame.Precision = 96;
    return Frame;
}

// Gathers the results of all layers and renderers of one Measure call. Axes keeps the order in
// which the instances were met, so Axes[0] belongs to the first instance of the first layer that
// has one.
struct TMeasures
{
    std::string Passes;
    TBox Box;          // of the instanced shapes
    double Volume = 0; // signed: negative when triangles face inwards
    int Lines = 0;
    std::vector<std::array<TSvkPoint, 3>> Axes; // of each instance
    QStringList Labels;

    // Looks at instances and labels only. A batch without a unit shape leaves its mark in Passes
    // and nowhere else.
    bool IsEmpty() const { return Axes.empty() && Labels.isEmpty(); }
};

// Rebuilds on the processor where each corner of an instanced shape ends up: batch origin plus
// place of the instance plus the unit corner expressed in the scaled axes. Results are added to
// Result, so calls for several batches accumulate.
void MeasureInstances(const TBatch& Batch, const TFrame& Frame, TMeasures& Result)
{
    const auto PointOf = [](const float* P) { return TSvkPoint{P[0], P[1], P[2]}; };
    const TUnitShape& Shape = Batch.Shape(Frame.Precision);
    const auto Scale = TShapeScale::Of(Batch.ShapeUnit, Frame);
    for (std::size_t Index = 0; Index < Batch.Instances.size(); ++Index) {
        // With suOneSymbol the instance's own size is left out and 1 is used.
        const float Size = Batch.ShapeUnit == suOneSymbol ? 1 : Batch.Instances[Index].RelativeSize;
        const TShapeAxes Unit = Batch.Axes.empty() ? TShapeAxes() : Batch.Axes[Index];
        // The first two axes get their length from WidthOf and the third from Along, so the
        // thickness of a shape need not grow in step with its length.
        const auto& Axes = Result.Axes.emplace_back(std::array{Scale.WidthOf(Size) * PointOf(Unit.X),
                                                               Scale.WidthOf(Size) * PointOf(Unit.Y),
                                                               Scale.Along * Size * PointOf(Unit.Z)});
        std::vector<TSvkPoint> Corners;
        for (std::uint32_t Vertex : Shape.Indices) {
            const TSvkPoint P = PointOf(&Shape.Vectors[3 * Vertex]);
            Corners.push_back(Batch.Origin + Batch.Instances[Index].Place() + P.X * Axes[0] + P.Y * Axes[1] +
                              P.Z * Axes[2]);
        }
        Result.Box.ExpandToContain(Corners);
        // A line has two corners. A triangle adds the signed volume of the tetrahedron that it
        // forms with the zero point, A · (B × C) / 6. Over a closed shape the parts outside cancel
        // out, so the sum is the enclosed volume wherever the shape lies.
        if (Shape.Primitive == prLines)
            Result.Lines += int(Corners.size() / 2);
        else
            for (auto Corner = Corners.begin(); Corner != Corners.end(); Corner += 3)
                Result.Volume += TSvkPoint::InProd(Corner[0], TSvkPoint::CrossProd(Corner[1], Corner[2])) / 6;
    }
}

// Runs the records that Add creates through their renderers, without drawing. Add is called once,
// on empty data. The default frame is the 3D one; tests for 2D have to pass their own.
TMeasures Measure(const std::function<void(TPlotData&)>& Add, const TFrame& Frame = FrontFrame())
{
    TPlotData Data;
    Add(Data);
    TMeasures Result;
    TRenderPasses Passes;
    for (int Layer = 0; Layer < PlotRecLayerCount; ++Layer)
        for (const auto& Renderer :
             MakePlotRecRenderers(Data.Layer(TPlotRecLayer(Layer)), Frame.Is3D, [](int) { return 0; })) {
            // The renderer has to know the frame before its batches and labels are read: which
            // instances and labels there are depends on the zoom.
            Renderer->FollowCamera(Frame);
            for (const TBatch& Batch : Renderer->Batches()) {
                // Empty batches do not count, otherwise a renderer that only prepared a batch
                // would report its passes.
                if (Batch.ItemCount() > 0)
                    Passes = Passes | Batch.Passes;
                // The passes above are noted even for a batch without a unit shape or one that is
                // invisible in this frame; only the geometry is skipped.
                if (Batch.Shape && Batch.OpacityIn(Frame) > 0)
                    MeasureInstances(Batch, Frame, Result);
            }
            for (const TLabel& Label : Renderer->Labels()) {
                Passes = Passes | Label.Passes;
                Result.Labels << Label.Text;
            }
        }
    // The value of the pass picks its letter, so the string has to keep the order of
    // TRenderQuality and needs a letter for each value.
    Passes.ForEach([&](TRenderQuality Pass) { Result.Passes += "pqne"[Pass]; });
    return Result;
}

MATCHER_P2(IsNear, Expected, Tolerance, "")
{
    // Compares the straight distance between the points, not each coordinate on its own.
    return TSvkPoint::Distance(arg, Expected) <= Tolerance;
}
} // namespace

TEST(Families, EveryRecordHasItsSizeVolumeAndPasses)
{
    for (const TSpecimen& Specimen : Specimens()) {
        SCOPED_TRACE(Specimen.Name);
        const TMeasures Drawn = Measure(Specimen.Add);
        EXPECT_EQ(Drawn.Passes, Specimen.Passes);
        if (Specimen.Box) {
            EXPECT_THAT(Drawn.Box.Min, IsNear(Specimen.Box->Min, 0.015));
            EXPECT_THAT(Drawn.Box.Max, IsNear(Specimen.Box->Max, 0.015));
        }
        if (Specimen.Volume) {
            // The ratio may lie between 0.985 and 1.001, as a round shape built from flat faces
            // encloses less than the true one. Triangles facing inwards would make it negative.
            EXPECT_NEAR(Drawn.Volume / *Specimen.Volume, 0.993, 0.008) << "round shapes are a little smaller";
        }
    }
}

TEST(Families, DegenerateRecordsDrawNothing)
{
    const T3DElemSide Soil{.Side = esSoil_TSide_1, .ElemNo = 1};
    const std::pair<const char*, std::function<void(TPlotData&)>> Cases[] = {
        {"pipe without length", [](auto& Data) { Data.AddPipe(X, X, layerMain, {.Width = 2}); }},
        {"pipe without width", [](auto& Data) { Data.AddPipe(O, X, layerMain, {}); }},
        {"pipe to NaN",
         [](auto& Data) {
             Data.AddPipe(O, {NaN, 0, 0}, layerMain, {.Width = 2});
         }},
        {"arrow without length", [](auto& Data) { Data.AddArrow(X, X, layerMain, {.Width = 2}); }},
        {"arrow set", [](auto& Data) { Data.AddArrows(layerMain).Add(X, X, 0); }},
        {"arrow set with NaN",
         [](auto& Data) {
             Data.AddArrows(layerMain).Add(X, {NaN, 0, 0}, 0);
         }},
        {"anchor without normal",
         [](auto& Data) { Data.AddSymbol(X, symAnchor, layerMain, {.HasText = true, .Normal = &O}); }},
        {"torus without frame", [](auto& Data) { Data.AddTorusWithArrow(O, O, O, O, 1, 1, 0, 1); }},
        {"glyph of size 0", [](auto& Data) { Data.AddPosGlyph(O, 0, 0, pgtSphere, layerMain); }},
        {"three zero values",
         [](auto& Data) {
             Data.AddDirGlyph(O, {X, 0, 1}, {Y, 0, 2}, {Z, 0, 3}, dgtSuperQuadric, layerMain);
         }},
        {"NaN value",
         [](auto& Data) {
             Data.AddDirGlyph(O, {X, 1, 1}, {Y, NaN, 2}, {Z, 0, 3}, dgtSuperQuadric, layerMain);
         }},
        {"text on a line",
         [&](auto& Data) { Data.AddTriAreaText(O, X, 2 * X, layerMain, Soil, mitElement); }},
        {"number -1", [&](auto& Data) { Data.AddTriAreaText(O, Y, X, layerMain, Soil, mitGroup); }},
        {"cut without normal",
         [](auto& Data) {
             Data.AddCrossSectionPlane({O, X, 2 * X}, 0, 0, Qt::SolidLine, layerMain);
         }},
        {"scan line off",
         [](auto& Data) { Data.AddScanline(layerMain).CreateMinMaxScanLine(O, 0, X, 1, Z); }},
    };
    // Both dimensions are tried because MakePlotRecRenderers is told which one it builds for and
    // may choose differently.
    for (const auto& [Name, Add] : Cases)
        for (bool Is3D : {true, false})
            EXPECT_TRUE(Measure(Add, FrontFrame(Is3D)).IsEmpty()) << Name << (Is3D ? " in 3D" : " in 2D");
}

TEST(Families, LabelsOnlyWhatHasANumberAndIsInView)
{
    const auto Add = [](TPlotData& Data) {
        Data.AddNodeCollection(layerMain);
        Data.AddNode(O, 1, 1, 0, true, Y);
        Data.AddNode(O, 2, 1, 0, false, Y);
        Data.AddNode(O, 3, 1, 0, false, Y, {12.345, 3});
        Data.AddNode(O, 0, 1, 0, true, Y);
        Data.AddNode(6 * X, 5, 1, 0, true, Y);
        Data.AddSymbol(O, symStressPoint, layerGeo, {.HasText = true, .Item = T3DElemSide::StressPoint(0)});
        Data.AddSymbol(O, symStressPoint, layerGeo, {.HasText = true, .Item = T3DElemSide::StressPoint(7)});
        Data.AddSymbol(O, symCap, layerGeo, {.HasText = true, .Item = T3DElemSide::StressPoint(8)});
        Data.AddCrossSectionLine(O, X, 1, 0, Qt::SolidLine, layerCrossSection);
        TPlotRecScanline& Line = Data.AddScanline(layerScanLine);
        Line.ScanLineType = sltUser;
        Line.CreateUserDefScanLine(-Y, Y, Z);
        Line.CheckScanLine(-X, X, Z, 2, 123.456);
    };
    // Node 1 shows its number and node 3 its value, 12.345 with 3 digits. Node 2 has neither,
    // number 0 is no number, and node 5 lies at X = 6, outside the square that ends at 5. Of the
    // stress points only 7 remains, and symCap gets no label. The cross-section gives B and B*,
    // and the scan line gives 123.456 as 123.
    EXPECT_EQ(Measure(Add).Labels.join(u' '), "1 12.3 7 B B* 123");

    const TMeasures Crowd = Measure(
        [](TPlotData& Data) {
            Data.AddNodeCollection(layerMain, true);
            // The nodes span 3000 * 1e-4 = 0.3 units, which is 30 pixels at 0.01 units per pixel.
            // Nearly all labels have to give way there.
            for (int Node = 1; Node <= 3000; ++Node)
                Data.AddNode({Node * 1e-4, 0, 0}, Node, 1, 0, true, Y);
        },
        FrontFrame(false));
    EXPECT_THAT(Crowd.Labels.size(), testing::AllOf(testing::Ge(1), testing::Le(2))) << "within 30 pixels";
}

TEST(Families, LettersOfDenseContourLinesDoNotLieOnEachOther)
{
    const TMeasures Dense = Measure(
        [](TPlotData& Data) {
            TPlotRecScanline& Line = Data.AddScanline(layerScanLine);
            Line.ScanLineType = sltUser;
            Line.ScanlineLabel = true;
            Line.CreateUserDefScanLine(-X, X, Z);
            for (int Iso = 0; Iso < 10; ++Iso) // 5 pixels apart
                Line.CheckScanLine({0.05 * Iso, -1, 0}, {0.05 * Iso, 1, 0}, Z, Iso, Iso);
        },
        FrontFrame(false));
    // Letters 0, 4 and 8 remain, which are 20 pixels apart. Those 5, 10 and 15 pixels after a
    // drawn letter are left out as too close.
    EXPECT_EQ(Dense.Labels.join(u' '), "A E I");
}

TEST(Families, LightPlasticPointsAreOutlinedIn2D)
{
    // The outline starts just above a sum of 500 and has three lines, one for each side of the
    // shape. A point in a collection and a single symbol must follow the same rule, and in 3D
    // there is no outline.
    for (const auto& [Color, Lines] : {std::pair{0x00F5FF, 0}, {0x00F6FF, 3}}) { // R + G + B = 500, 501
        const auto Collected = [&](TPlotData& Data) {
            Data.AddPlasticPoint(O, symCap, 1, 1, Color, layerMain);
        };
        const auto Single = [&](TPlotData& Data) { Data.AddSymbol(O, symCap, layerMain, {.Color = Color}); };
        EXPECT_EQ(Measure(Collected, FrontFrame(false)).Lines, Lines);
        EXPECT_EQ(Measure(Single, FrontFrame(false)).Lines, Lines);
        EXPECT_EQ(Measure(Collected).Lines, 0);
    }
}

TEST(Families, CirclesGetTheirSegmentsFromTheirSizeOnTheScreen)
{
    TFrame Frame = FrontFrame(false);
    Frame.SymbolDrawFactor = 30; // a model of some kilometres
    // The number of segments grows more slowly than the radius: 160 times the radius, from 0.1 to
    // 16, gives 20 and then 192 segments. Even a huge circle stops at 256, which bounds the
    // vertices.
    for (const auto& [Radius, Segments] : {std::pair{0.1, 20}, {16.0, 192}, {1e9, 256}})
        EXPECT_EQ(
            Measure([&](TPlotData& Data) { Data.AddCircle(O, Radius, layerMain, {.IsFilled = true}); }, Frame)
                .Lines,
            Segments);
}

TEST(Families, ArrowsIn2DAreOneToFourPixelsWide)
{
    TFrame Frame = FrontFrame(false);
    Frame.DrawingScale = 52. / 1200 / Frame.UnitsPerPixel; // a usual model, not zoomed
    // Width follows length only between two limits: the shortest arrow still gets 1 pixel, the
    // longest no more than 4. Both ways to add an arrow have to give the same result.
    for (const auto& [Length, Pixels] : {std::pair{0.1, 1.0}, {5.0, 2.5}, {50.0, 4.0}}) {
        const auto Single = [&](TPlotData& Data) { Data.AddArrow(O, Length * X, layerMain, {.Width = 2}); };
        const auto InSet = [&](TPlotData& Data) { Data.AddArrows(layerMain).Add(O, Length * X, 0); };
        for (const TMeasures& Drawn : {Measure(Single, Frame), Measure(InSet, Frame)}) {
            // The second axis of the first instance lies across the arrow, so its length divided
            // by the size of a pixel is the width in pixels.
            EXPECT_NEAR(Drawn.Axes[0][1].GetLength() / Frame.UnitsPerPixel, Pixels, 1e-4);
            // The tip stays one percent short of the end point: an arrow of length 5 ends at 4.95.
            EXPECT_NEAR(Drawn.Box.Max.X, 0.99 * Length, 1e-4);
        }
    }
}

TEST(Families, ShortArrowsIn2DAreAsThickOnFineScreensAndPaper)
{
    TFrame Frame = FrontFrame(false);
    Frame.PixelRatio = 6;
    const TMeasures Drawn =
        Measure([](TPlotData& Data) { Data.AddArrow(O, 0.1 * X, layerMain, {.Width = 2}); }, Frame);
    // An arrow of this length is 1 pixel wide at a pixel ratio of 1, so a ratio of 6 has to give 6
    // pixels to look equally thick.
    EXPECT_NEAR(Drawn.Axes[0][1].GetLength() / Frame.UnitsPerPixel, 6, 1e-4);
}

TEST(Families, DotsIn2DCoverHalfTheWayToTheirNeighboursAtMost)
{
    // A wall where an anchor meets it, and the soil on its sides, of which one has slipped.
    constexpr double Places[] = {0, 0, 0, 0, 0, 0.02, 0.2, 0.4, 0.6, 3};
    const auto Nodes = [&](TPlotData& Data) {
        Data.AddNodeCollection(layerMain, true);
        for (int Node = 1; const double Place : Places)
            Data.AddNode(Place * X, Node++, 1, 0, false, Z);
    };
    const auto StressPoints = [&](TPlotData& Data) {
        Data.AddStressPointCollection(layerMain);
        for (int Point = 1; const double Place : Places)
            Data.AddStressPoint(Place * X, Point++, 1, 0, false);
    };
    for (const auto& Drawn : {Measure(Nodes, FrontFrame(false)), Measure(StressPoints, FrontFrame(false))}) {
        ASSERT_EQ(Drawn.Axes.size(), std::size(Places));
        // The usual distance is 0.2, and half of it is 0.1. The dots at 0 and 0.02 must not shrink
        // because of each other, so such close neighbours are passed over; from 0.02 to 0.2 it is
        // 0.18, of which half is 0.09, and the tolerance allows for that. The last dot has 2.4
        // units of room and keeps its full size of 1.
        for (int Dot = 0; Dot < 10; ++Dot)
            EXPECT_NEAR(Drawn.Axes[Dot][0].X, Dot < 9 ? 0.1 : 1, 0.011) << Dot;
    }
}

TEST(Families, DenseArrowsAndPlasticPointsKeepADistanceUntilTheUserZoomsIn)
{
    constexpr int Side = 64;
    const auto AtEachNode = [](const auto& Add) {
        // Fills a square grid with a spacing of 1, row by row: node 65 gets column 1 and row 1.
        for (int Node = 0; Node < Side * Side; ++Node)
            Add(TSvkPoint{double(Node % Side), double(Node / Side), 0});
    };
    const auto PlasticPoints = [&](TPlotData& Data) {
        AtEachNode([&](const TSvkPoint& P) { Data.AddPlasticPoint(P, symCap, 1, 1, 0, layerMain); });
    };
    const auto Arrows = [&](TPlotData& Data) {
        TPlotRecArrows& Set = Data.AddArrows(layerMain);
        // Thinning out is switched on for this set of arrows, while the plastic points need no
        // such switch.
        Set.IsThinnedOut = true;
        AtEachNode([&](const TSvkPoint& P) {
            Set.Add(P, P + X, 0); // the two sides of a wall
            Set.Add(P, P + Y, 0);
        });
    };
    TFrame Frame = FrontFrame(false);
    // At 0.001 pixels per unit the whole grid is smaller than a pixel and one item stands for all.
    // At 1 pixel per unit 4 of 64 remain in each direction, one for every 16 pixels. At 20 pixels
    // per unit neighbours are further apart than that, so all are shown.
    for (const auto& [PixelsPerUnit, Shown] : {std::pair(0.001, 1), {1.0, 4 * 4}, {20.0, Side * Side}}) {
        Frame.PixelsPerUnit = PixelsPerUnit;
        EXPECT_EQ(std::ssize(Measure(PlasticPoints, Frame).Axes), Shown) << PixelsPerUnit;
        const int ShaftAndHead = 2;
        // Both arrows of a chosen node have to stay, as they start at the same point but belong to
        // different sides. Each consists of two instances.
        EXPECT_EQ(std::ssize(Measure(Arrows, Frame).Axes), 2 * ShaftAndHead * Shown) << PixelsPerUnit;
    }
}

TEST(Families, SymbolsPointUpAndTheirLabelsStandAboveThem)
{
    for (const bool IsZUp : {false, true}) {
        TFrame Frame = FrontFrame();
        Frame.IsZUp = IsZUp;
        const auto HeightOf = [&](const TSvkPoint& P) { return IsZUp ? P.Z : P.Y; };
        TPlotData Data;
        Data.AddPlasticPoint(O, symHardening, 1, 1, 0, layerMain);
        Data.AddSymbol(O, symPointSupport, layerGeo,
                       {.HasText = true, .Item = {.Side = esPointSupport, .Elem = 3, .ElemNo = 3}});
        Data.AddCrossSectionLine(O, X, 1, 0, Qt::SolidLine, layerCrossSection);
        int Labels = 0;
        for (const TPlotRecLayer Layer : {layerMain, layerGeo, layerCrossSection})
            for (const auto& Renderer :
                 MakePlotRecRenderers(Data.Layer(Layer), true, [](int) { return 0; })) {
                Renderer->FollowCamera(Frame);
                for (const TLabel& Label : Renderer->Labels()) {
                    ++Labels;
                    EXPECT_GE(HeightOf(Label.Position), 1) << qPrintable(Label.Text);
                }
                // Only the hardening point in layerMain has its shape examined; the other layers
                // are here for their labels.
                if (Layer != layerMain || Renderer->Batches().empty())
                    continue;
                const std::vector<float>& Corners = Renderer->Batches()[0].Shape(4).Vectors;
                // The corners are stored as three floats each. Any corner above the centre has to
                // be the apex, half a unit up, so a shape that lies on its side or stands on its
                // tip fails.
                for (std::size_t Corner = 0; Corner < Corners.size(); Corner += 3)
                    if (const TSvkPoint P{Corners[Corner], Corners[Corner + 1], Corners[Corner + 2]};
                        HeightOf(P) > 0) {
                        EXPECT_THAT(P, IsNear(0.5 * (IsZUp ? Z : Y), 1e-6)) << "the apex";
                    }
            }
        // One label comes from the point support and two from the cross-section line. The count
        // also makes sure that the height check above ran at all.
        EXPECT_EQ(Labels, 3);
    }
}

TEST(Families, TensorGlyphsShowAnisotropy)
{
    const auto [Along, Around] = TensorExponents({3, 2, 1});
    EXPECT_NEAR(Along, 0.5580, 1e-4);
    EXPECT_NEAR(Around, 0.2732, 1e-4);

    const auto Unordered = [](TPlotData& Data) {
        Data.AddDirGlyph(O, {X, 1, 1}, {Y, -3, 2}, {Z, 2, 3}, dgtSuperQuadric, layerMain);
    };
    // The values are 1 along X, -3 along Y and 2 along Z. Without their signs the order is 3, 2,
    // 1, hence Y, Z, X.
    EXPECT_THAT(Measure(Unordered).Axes[0], testing::ElementsAre(Y, Z, X)) << "ordered by magnitude";
}

TEST(AreaText, ShowsTheNumbersThatTheItemHas)
{
    T3DElemSide Item{.ElemNo = 1, .MatNo = 2, .ChainNo = 3, .GroupId = 4, .ClusterID = 5, .ClusterNo = 6};
    // The texts of all modes are joined by bars, so neighbouring bars mean a mode without text.
    // The soil has no chain number, the plate no cluster, and the beam shows nothing.
    for (const auto& [Side, Expected] :
         {std::pair{esSoil_Tr_Front, "|1|5|5#6|2||4|4"}, {esPlate, "|1|||2|3|4|19"}, {esBeam, "|||||||"}}) {
        Item.Side = Side;
        QStringList Texts;
        for (int Mode = mitNone; Mode <= mitSide; ++Mode)
            Texts << AreaText(Item, TMaterialInfoText(Mode));
        EXPECT_EQ(Texts.join(u'|'), Expected);
    }
}

TEST(AreaText, FitsItsFaceAndReadsFromTheFront)
{
    const T3DElemSide Soil{.Side = esSoil_TSide_1, .ElemNo = 88};
    const auto Text = [&](const TSvkPoint& A, const TSvkPoint& B, const TSvkPoint& C, bool TwoSided = false) {
        // Captures copies, because the function runs inside Measure, after Text has returned and
        // its parameters are gone.
        return [=](TPlotData& Data) { Data.AddTriAreaText(A, B, C, layerMain, Soil, mitElement, TwoSided); };
    };
    // The 3-4-5 triangle has its incircle at (1, 1) with radius 1.
    const TMeasures Drawn = Measure(Text(O, 3 * Y, 4 * X));
    ASSERT_EQ(Drawn.Axes.size(), 2u);
    // The text "88" is two characters, one instance each, so its box is two widths by one height.
    // A diagonal of 2 is the diameter of the incircle: the box just fits into it.
    EXPECT_NEAR((2 * Drawn.Axes[0][0] + Drawn.Axes[0][1]).GetLength(), 2, 1e-5) << "the diagonal of the box";
    EXPECT_THAT(Drawn.Box.CenterPoint(), IsNear(X + Y, 0.1));
    TFrame Small = FrontFrame();
    Small.FontSize = 0.5;
    // The font size is an upper limit. The face has room for more, but the height of the
    // characters stops at 0.5.
    EXPECT_THAT(Measure(Text(O, 3 * Y, 4 * X), Small).Axes[0][1], IsNear(0.5 * Y, 1e-6));
    EXPECT_TRUE(Measure(Text(8 * X, 8 * X + Y, 9 * X)).IsEmpty()) << "out of view";
    // A two-sided text is there once for each side, so the two characters become four instances.
    EXPECT_EQ(Measure(Text(O, Y, X, true)).Axes.size(), 4u);

    // Builders give the corners clockwise, seen from the front.
    TFrame ZUp = FrontFrame();
    ZUp.IsZUp = true;
    // Right and Up tell how the first character must lie. On a steep face Up is the direction in
    // the face that climbs most. Nearly level ground reads like a map, with Y up when Z is the
    // vertical, so a slope of 0.1 does not turn the text. In 2D a face that looks away still reads
    // along X, where 3D gives -X.
    const struct
    {
        const char* Front;
        TMeasures Drawn;
        TSvkPoint Right, Up;
    } Cases[] = {
        {"+Z", Measure(Text(O, Y, X)), X, Y},
        {"-Z", Measure(Text(O, X, Y)), -X, Y},
        {"-Z in 2D", Measure(Text(O, X, Y), FrontFrame(false)), X, Y},
        {"+Y", Measure(Text(O, X, Z)), -Z, -X},
        {"-Y", Measure(Text(O, Z, X)), X, Z},
        {"+Y +Z", Measure(Text(O, Y - Z, X)), X, (Y - Z).Normalized()},
        {"+X, Z up", Measure(Text(O, Z, Y), ZUp), Y, Z},
        {"+Y, Z up", Measure(Text(O, X, Z), ZUp), -X, Z},
        {"steep slope, Z up", Measure(Text(O, Z - X, Y), ZUp), Y, (Z - X).Normalized()},
        {"uneven ground, Z up", Measure(Text(O, Y, X + 0.1 * Z), ZUp), (X + 0.1 * Z).Normalized(), Y},
        {"quadrilateral",
         Measure([&](TPlotData& Data) { Data.AddQuadAreaText(O, Y, X + Y, X, layerMain, Soil, mitElement); }),
         X, Y},
    };
    for (const auto& Case : Cases) {
        // Stops here when nothing was drawn, as Axes[0] below would not exist.
        ASSERT_FALSE(Case.Drawn.IsEmpty()) << Case.Front;
        EXPECT_THAT(Case.Drawn.Axes[0][0].Normalized(), IsNear(Case.Right, 1e-5)) << Case.Front;
        EXPECT_THAT(Case.Drawn.Axes[0][1].Normalized(), IsNear(Case.Up, 1e-5)) << Case.Front;
    }
}

// ---- What needs a renderer ----

namespace {
// The bounding rectangle of the pixels in a colour.
QRect Extent(const QImage& Image, QRgb Color)
{
    // Starts as a null rectangle, which the first match replaces and later ones extend. Without
    // any match it stays null.
    QRect Result;
    for (int Row = 0; Row < Image.height(); ++Row)
        for (int Column = 0; Column < Image.width(); ++Column)
            if (Image.pixel(Column, Row) == Color)
                Result |= QRect(Column, Row, 1, 1);
    return Result;
}
} // namespace

TEST(Families, SoftEdgesFollowTheSilhouette)
{
    TTestView<TPlotWorldGimbleLock> View;
    View.Data.AddSoftClusterPipe(-Y, Y, (X + Z).Normalized(), (X - Z).Normalized(), layerMain, {.Width = 20});
    View.Fit();
    // An edge is part of the silhouette when only one of its two directions points towards the
    // viewer. From the front and the back that is so: X + Z and X - Z have opposite signs along Z.
    // From the sides both point towards the viewer or both away.
    for (const auto& [Azimuth, IsDrawn] :
         {std::pair{0.0, true}, {-Pi / 2, false}, {Pi, true}, {Pi / 2, false}}) {
        View.World.SetViewPoint(Azimuth, 0);
        EXPECT_EQ(View.Draw(rqLower).pixel(100, 100) == qRgb(0, 0, 0), IsDrawn) << Azimuth;
    }
}

// The freedoms of a connection are straight and curved arrows.
TEST(Families, SurfacesHideTheArrowsBehindThem)
{
    const std::pair<const char*, std::function<void(TPlotData&)>> Symbols[] = {
        {"arrow", [](auto& Data) { Data.AddArrow(-X, X, layerAboveStructures, {.Width = 2}); }},
        {"rotation", [](auto& Data) { Data.AddTorusWithArrow(O, X, Y, Z, 1, 3, 0, 4); }},
    };
    for (const auto& [Name, Add] : Symbols) {
        TTestView<TPlotWorldGimbleLock> View;
        View.Data.AddPlotRecTris(layerMain, false, true)
            .AddQuad({-3, -3, 1}, {3, -3, 1}, {3, 3, 1}, {-3, 3, 1}, View.Rgb(200, 200, 200));
        // The view is fitted before the arrow is added, so both pictures have the same camera and
        // can be compared pixel by pixel. The surface lies at Z = 1, in front of the arrow at Z =
        // 0, though in another layer.
        View.Fit();
        View.World.SetViewPoint(0, 0);
        const QImage Surface = View.Draw();
        Add(View.Data);
        EXPECT_TRUE(View.Draw() == Surface) << Name;
    }
}

TEST(Families, AxesRotateWithTheCameraAndKeepTheirSize)
{
    TTestView<TPlotWorldGimbleLockZTop> View(400);
    // Without diffuse light the arrow keeps the exact red that Extent looks for.
    View.Settings.SetDiffuseFactor(0);
    View.Data.Add3DModelAxes();
    View.Fit();
    View.World.SetViewPoint(0, 0);
    const QImage Front = View.Draw();
    // The square is 150 pixels, for 31.5 units; the arrow is 10 long.
    const QRect Red = Extent(Front, qRgb(255, 0, 0));
    // The square sits in the lower right corner of 400 pixels, so its centre is at 400 - 75 = 325.
    // The arrow takes 10 * 150 / 31.5, about 47 pixels.
    EXPECT_NEAR(Red.left(), 325, 4);
    EXPECT_NEAR(Red.right(), 325 + 47, 2);
    EXPECT_NEAR(Red.center().y(), 325, 2);
    View.World.Zoom(5);
    View.World.Pan(0.2, 0.1);
    EXPECT_EQ(Extent(View.Draw(), qRgb(255, 0, 0)), Red);
    View.World.SetViewPoint(Pi, 0);
    // After half a turn the same arrow points to the left.
    EXPECT_NEAR(Extent(View.Draw(), qRgb(255, 0, 0)).left(), 325 - 47, 2);
}

TEST(Families, PickedPipesLinesAndSymbolsGiveTheirPoint)
{
    const auto Check = [](auto&& View) {
        const T3DElemSide Beam{.Side = esBeam, .ElemNo = 5};
        View.Settings.SetSymbolSize(0.05);
        View.Data.AddPipe(O, 4 * X, layerStructures, {.Width = 2.5, .Item = Beam});
        View.Data.AddLine(4 * Y, 4 * X + 4 * Y, layerStructures, {.Width = 3, .Item = Beam});
        View.Data.AddSymbol(2 * X + 2 * Y, symAnchor, layerStructures,
                            {.Normal = &X, .Item = {.Side = esFixedNodeAnchor, .ElemNo = 6}});
        View.Data.AddStressPointCollection(layerMain);
        View.Data.AddStressPoint(2 * Y, 77, 1, 0, false);
        View.Fit();
        // Clicks are given as points of the model and converted to pixels, so the test does not
        // depend on the scale that Fit chose.
        const auto PickAt = [&](const TSvkPoint& Point) {
            const QPoint Pixel = *View.Renderer.WorldToClient(Point);
            return View.Renderer.PlotRecsAt(Pixel.x(), Pixel.y(), 5);
        };
        // Pipe and line give the place on them that was clicked. The symbol gives its own place,
        // 2X + 2Y, although the click lies half a unit beside it.
        for (const auto& [Clicked, Point] :
             {std::pair{4 * X, 4 * X}, {X, X}, {X + 4 * Y, X + 4 * Y}, {2.5 * X + 2 * Y, 2 * X + 2 * Y}}) {
            EXPECT_THAT(*PickAt(Clicked).at(0).WorldPoint, IsNear(Point, 0.05));
        }
        const auto Pipe = PickAt(4 * X);
        ASSERT_EQ(Pipe.size(), 1u) << "tube and rounded end are one item";
        EXPECT_EQ(Pipe[0].ElemSide, Beam);
        EXPECT_EQ(Pipe[0].PipeEnds, (std::array{O, 4 * X}));
        EXPECT_EQ(PickAt(2 * Y).at(0).ShortDescription, "Stress point 77");
    };
    Check(TTestView<TPlotWorldGimbleLock>(400));
    Check(TTestView<TPlotWorld2D>(400));
}
