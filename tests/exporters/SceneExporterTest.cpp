/*
 * Builds small scenes in memory, sends them through the exporters and compares the outcome with
 * geometry or text worked out by hand. Flatten and AreaByColor look at the collected triangles,
 * lines and pipes without writing a file, while the other tests render into the test's folder and
 * read the files back. A renderer takes its scene from View, so records have to be added before
 * Render is called. Coordinates and colours differ enough that a swapped corner, a lost record or
 * a wrong byte order changes the result.
 */
#include "exporters/scene/CanvasRenderer.h"
#include "exporters/scene/SilverlightRenderer.h"
#include "exporters/scene/VisualizationGeometryRenderer.h"
#include "exporters/scene/WebGLRenderer.h"
#include "tests/exporters/TestScene.h"

#include <QRegularExpression>

#include <gmock/gmock.h>

using namespace testing;

namespace {

struct SceneExport : Test, TTestScene
{
    TVisualizationGeometry Flatten(bool SkipLines = false)
    {
        TVisualizationGeometryRenderer Renderer(View());
        Renderer.SkipLines = SkipLines;
        Renderer.Render();
        Renderer.Render(); // must not double anything
        return Renderer.VisualizationGeometry;
    }
    // Signed: positive for triangles that face +Z.
    std::map<TColor, double> AreaByColor()
    {
        std::map<TColor, double> Result;
        // The Z part of the cross product is twice the area seen from +Z, so a triangle that is
        // turned over would subtract. The map is sorted by colour number, which is why the
        // expected lists below run 0, Red, Green, Blue.
        for (const TVGTriangle& T : Flatten().VGTriangleList)
            Result[T.Color] += TSvkPoint::CrossProd(T.P2 - T.P1, T.P3 - T.P1).Z / 2;
        return Result;
    }
    // The set without triangles stands between the other two records, so it would use up a number
    // if an exporter counted it.
    void AddSets()
    {
        Scene.AddPlotRecTris(layerMain, true).AddTri({0, 1.5, 0}, {1, 0, 0}, {0, 0, -2}, Red);
        Scene.AddPlotRecTris(layerMain);
        Scene.AddPlotRecLinePieces(layerMain).AddLine({1, 2, 3}, {4, 5.25, 6}, 0x33CC00);
    }
};

TEST_F(SceneExport, VisitsLayersAndRecordsInOrderAndLeavesOutWhatIsNotShown)
{
    Scene.SetOrigin({1000, 0, 0});
    const TSvkPoint A{1000, 0, 0}, B{1001, 0, 0}, C{1000, 1, 0}, Lost{NAN, 0, 0};
    // Added first but expected last, because the selection layer is visited after the main one.
    // Colours 1 to 4 give the expected order of the triangles, 5 to 7 mark the lines and the pipe,
    // and 9 marks what must not appear.
    Scene.AddSelectedTriangle(A, B, C, true, false, layerSelection, 4);
    Scene.AddTriangle(A, B, C, layerMain, {.Color = 1});
    TPlotRecTris& Set = Scene.AddPlotRecTris(layerMain);
    Set.AddTri(A, B, C, 2);
    // A NaN corner drops only this triangle; the one before it in the same set stays.
    Set.AddTri(A, B, Lost, 9);
    Scene.AddTriangle(A, B, C, layerMain, {.Color = 3});
    TPlotRecTris& Coarse = Scene.AddPlotRecTris(layerMain);
    TPlotRecContourTris& CoarseShading = Scene.AddPlotRecContourTris(layerMain);
    Coarse.Detail = CoarseShading.Detail = TSurfaceDetail::Coarse;
    Coarse.AddTri(A, B, C, 9);
    CoarseShading.AddTri(A, B, C, {0, 0, 0}, 9);
    Scene.AddLine(A, B, layerMain, {.Color = 5, .Width = 1});
    Scene.AddPlotRecLinePieces(layerMain).AddLine(B, C, 6);
    Scene.AddPipe(A, C, layerMain, {.Color = 7, .Width = 2});
    Scene.AddArrow(A, B, layerMain, {.Color = 9, .Width = 1});

    const TVisualizationGeometry Geometry = Flatten();
    const auto Colored = [](TColor Color) { return Field(&TVGTriangle::Color, Color); };
    ASSERT_THAT(Geometry.VGTriangleList, ElementsAre(Colored(1), Colored(2), Colored(3), Colored(4)));
    // The last corner of a triangle in a set comes first. It is still at x = 1000, so the origin
    // of the scene is not subtracted here.
    EXPECT_EQ(Geometry.VGTriangleList[1].P1, C);
    EXPECT_TRUE(Geometry.VGTriangleList[3].IsTransparent);
    ASSERT_EQ(Geometry.VGLineList.size(), 2u);
    EXPECT_EQ(Geometry.VGLineList[1].P2, C);
    EXPECT_THAT(Geometry.VGPipeList, ElementsAre(Field(&TVGPipe::Width, DoubleEq(0.5))));
    EXPECT_THAT(Flatten(true).VGLineList, testing::IsEmpty());
    EXPECT_THAT(Flatten(true).VGPipeList, SizeIs(1));
}

TEST_F(SceneExport, CutsAShadingIntoBandsThatFaceAsItDoes)
{
    // The value is x, on a triangle of area 8 that faces +Z.
    TPlotRecContourTris& Shading = Scene.AddPlotRecContourTris(layerMain);
    Shading.AddTri({0, 4, 0}, {4, 0, 0}, {0, 0, 0}, {0, 4, 0}, Blue);
    // With a value missing in one corner there is nothing to cut by, so the area of 1 * 1 / 2 =
    // 0.5 stays whole in its own colour 0, whatever the bands.
    Shading.AddTri({0, 1, 0}, {1, 0, 0}, {0, 0, 0}, {0, NAN, 0}, 0);
    const auto Area = [](TColor Color, double Value) { return Pair(Color, DoubleNear(Value, 1e-6)); };
    EXPECT_THAT(AreaByColor(), ElementsAre(Area(0, 0.5), Area(Blue, 8)));

    const TContourInterval Intervals[] = {{0, 1, Red}, {1, 2, Green}};
    // At x the triangle is 4 - x high, so the band from 0 to 1 gets 3.5 and the one from 1 to 2
    // gets 2.5. The remaining 2 * 2 / 2 = 2 lies outside the bands and keeps Blue; with false it
    // is left out.
    Shading.SetBands(Intervals, true);
    EXPECT_THAT(AreaByColor(), ElementsAre(Area(0, 0.5), Area(Red, 3.5), Area(Green, 2.5), Area(Blue, 2)));
    Shading.SetBands(Intervals, false);
    EXPECT_THAT(AreaByColor(), ElementsAre(Area(0, 0.5), Area(Red, 3.5), Area(Green, 2.5)));
}

TEST_F(SceneExport, ReportsAFileThatCannotBeWrittenAndKeepsTheOthers)
{
    EXPECT_THAT([&] { TCanvasRenderer(View(), Path("missing/a.html")).Render(); },
                ThrowsMessage<EExport>(HasSubstr("a.html")));
    TWebGLRenderer(View(), Path("a.txt")).Render();
    AddSets();
    // A folder with the name of the file makes writing that one file fail. The old file has to go
    // first, or mkdir would fail.
    ASSERT_TRUE(QFile::remove(Path("a.render.js")) && QDir().mkdir(Path("a.render.js")));
    EXPECT_THROW(TWebGLRenderer(View(), Path("a.txt")).Render(), EExport);
    // This is still the text of the empty scene. If the failed export had replaced the file, it
    // would hold the buffers of AddSets.
    EXPECT_EQ(Text("a.data.js"), "function initBuffers(){\n}\n");
}

TEST_F(SceneExport, XamlHoldsLinesAndPipesOnly)
{
    AddSets();
    // Ending at y = 5.5 tells the pipe from the line piece of AddSets, which ends at 5.25 and is
    // not in the expected block. The red of the pipe becomes black.
    Scene.AddPipe({1, 2, 3}, {4, 5.5, 6}, layerMain, {.Color = Red, .Width = 1});
    const std::string Xaml = Export<TSilverlightRenderer>();
    EXPECT_THAT(Xaml, HasSubstr(R"(">
<Line X1="1.000" Y1="2.000" X2="4.000" Y2="5.500" Stroke="Black" />
<Canvas.RenderTransform>)"));
    // The file ends its lines with \r\n, while the text compared above has plain \n.
    EXPECT_EQ(Bytes("scene.out").count("\r\n"), 10);
}

TEST_F(SceneExport, CanvasDrawsTheSetsInHundredthsOfAUnit)
{
    // Z is dropped and the rest multiplied by 100, so 5.25 becomes 525.00. A TColor has red in its
    // lowest byte, so 0x33CC00 is written as #00CC33.
    AddSets();
    EXPECT_THAT(Export<TCanvasRenderer>(), HasSubstr(R"(getContext('2d');
ctx.fillStyle = '#FF0000';
ctx.beginPath();
ctx.moveTo(0.00,0.00);
ctx.lineTo(100.00,0.00);
ctx.lineTo(0.00,150.00);
ctx.fill();
ctx.lineWidth = 1;
ctx.strokeStyle = '#00CC33';
ctx.beginPath();
ctx.moveTo(100.00,200.00);
ctx.lineTo(400.00,525.00);
ctx.stroke();
  }
)"));
}

TEST_F(SceneExport, WebGLNumbersItsBufferSetsAndSkipsEmptyOnes)
{
    AddSets();
    TWebGLRenderer(View(), Path("a.txt")).Render();
    EXPECT_THAT(Text("a.data.js"), StartsWith(R"(function initBuffers(){
 VertexPositionBuffer1 = gl.createBuffer();
 gl.bindBuffer(gl.ARRAY_BUFFER, VertexPositionBuffer1);
 var vertices1= [
   0.000, 0.000, -2.000,
   0.000, 1.500, 0.000,
   1.000, 0.000, 0.000,
 ]
 gl.bufferData(gl.ARRAY_BUFFER, new Float32Array(vertices1), gl.STATIC_DRAW);
 VertexPositionBuffer1.itemSize = 3;
 VertexPositionBuffer1.numItems = 3;


 VertexColorBuffer1 = gl.createBuffer();
 gl.bindBuffer(gl.ARRAY_BUFFER, VertexColorBuffer1);
 var colors1= [
   1.000, 0.000, 0.000, 0.300,
)"));
    // The line piece gets number 2, directly after the triangles, as the empty set takes none. Its
    // colour is 0, 0xCC / 255 = 0.8 and 0x33 / 255 = 0.2.
    EXPECT_THAT(Text("a.data.js"), HasSubstr("colors2= [\n   0.000, 0.800, 0.200, 1.000,\n"));
    EXPECT_EQ(Text("a.variables.js"), "  var VertexPositionBuffer1;\n  var VertexColorBuffer1;\n"
                                      "  var VertexPositionBuffer2;\n  var VertexColorBuffer2;\n");
    EXPECT_THAT(Text("a.render.js"),
                EndsWith("gl.drawArrays(gl.LINES, 0, VertexPositionBuffer2.numItems);\n\n}\n"));
    EXPECT_THAT(Text("a.camera.js"), HasSubstr("  var center = [2.000,2.000,1.000];\n"));
    // The box of 4 by 4 by 2 has a diagonal of 6, so a sphere of radius 3 around its centre has to
    // fit the view. The file holds this angle in degrees, times 4 / 3.
    const double Vertical = 2 * std::atan(3 / TSvkPoint::Distance(Camera->CamPosition(), {2, 2, 1}));
    EXPECT_NEAR(Bytes("a.camera.js").split('=').last().split(';').first().toDouble(),
                Vertical * 180 / std::numbers::pi * 4 / 3, 1e-3);
}

TEST_F(SceneExport, WebGLSplitsNodesSoThatEveryIndexFitsItsBuffer)
{
    // 2600 * 26 = 67600 vertices are more than the 65536 that a 16-bit index can reach, so one set
    // of buffers is not enough.
    constexpr int Nodes = 2600, VerticesPerNode = 26;
    Scene.AddNodeCollection(layerMain);
    for (int Node = 1; Node <= Nodes; ++Node)
        Scene.AddNode({double(Node), 0, 0}, Node, 1, Blue, false, {0, 1, 0});
    TWebGLRenderer(View(), Path("a.txt")).Render();

    // Each array, with the item size and count that follow it.
    std::vector<QByteArray> Arrays;
    std::vector<int> Counts;
    for (const QByteArray& Part : Bytes("a.data.js").split('[').mid(1)) {
        const qsizetype End = Part.indexOf(']');
        const auto Told = QRegularExpression(R"(itemSize = (\d+);\s+\S+numItems = (\d+);)")
                              .match(QString::fromLatin1(Part.mid(End)));
        Arrays.push_back(Part.left(End));
        Counts.push_back(Told.captured(2).toInt());
        // Each number is followed by a comma, the last one too, so the commas count the numbers.
        EXPECT_EQ(Arrays.back().count(','), Told.captured(1).toInt() * Counts.back());
    }
    ASSERT_EQ(Arrays.size(), 6u); // twice vertices, colours and indices
    EXPECT_EQ(Counts[0] + Counts[3], Nodes * VerticesPerNode);
    for (const int Set : {0, 3}) {
        int Highest = 0;
        // The blank piece after the last comma converts to 0 and cannot raise the maximum. Indices
        // start again at 0 in the second set, so the highest must be the set's own vertex count
        // less one.
        for (const QByteArray& Index : Arrays[Set + 2].split(','))
            Highest = std::max(Highest, Index.trimmed().toInt());
        EXPECT_EQ(Highest, Counts[Set] - 1);
        EXPECT_LE(Highest, 65535);
    }
}

} // namespace
