/*
 * Exports a scene as four scripts for WebGL: buffer data, camera, variable declarations and
 * drawing calls. Render creates a TScripts, lets the base class visit the records, and commits the
 * files at the end. Triangles and line pieces become plain vertex buffers, nodes become indexed
 * spheres. The scripts fit together through the number of the buffer set, which is part of the
 * names in all but the camera file.
 */
#include "exporters/scene/WebGLRenderer.h"

#include "exporters/ExportFile.h"
#include "render/shapes/UnitShapes.h"
#include "storage/project/FileParts.h"

#include <QtMath>

namespace {

// How the scripts name and fill one kind of buffer.
struct TBufferKind
{
    // The first two are stems of script names, to which the set number is added: set 3 has
    // vertices3 and VertexPositionBuffer3.
    const char *Buffer, *Array, *Target, *ArrayType;
    int ItemSize;
};
constexpr TBufferKind Positions{"VertexPositionBuffer", "vertices", "ARRAY_BUFFER", "Float32Array", 3};
constexpr TBufferKind Colors{"VertexColorBuffer", "colors", "ARRAY_BUFFER", "Float32Array", 4};
// Uint16Array has to match the gl.UNSIGNED_SHORT in the drawElements call of WriteShapes.
constexpr TBufferKind Indices{"VertexIndexBuffer", "indices", "ELEMENT_ARRAY_BUFFER", "Uint16Array", 1};

// This many vertices have the indices 0 to 65534, which all fit in 16 bits.
constexpr std::size_t MaxIndexedVertices = 65535;
constexpr int SpherePrecision = 5; // 8 slices, 4 stacks
constexpr TColor NodeColor = 0x0000FF;

} // namespace

// The four files. A buffer set is the buffers of one drawing call; they share a number.
class TWebGLRenderer::TScripts
{
public:
    // Writes the whole camera file and opens the two script functions that Commit closes.
    TScripts(const QString& Stem, const TCamera& Camera)
        : FData(Stem + ".data.js"), FCameraData(Stem + ".camera.js"), FVariableData(Stem + ".variables.js"),
          FRenderingData(Stem + ".render.js")
    {
        FCameraData.WriteLines({u"//Camera data", u""});
        FCameraData.FormatLine(u"  var eye = [%.3f,%.3f,%.3f];", Camera.Position);
        FCameraData.FormatLine(u"  var center = [%.3f,%.3f,%.3f];", Camera.LookAtPoint);
        FCameraData.FormatLine(u"  var up = [%.3f,%.3f,%.3f];", Camera.Up);
        // The product is formed in floating point from left to right, so the ratio is not cut to a
        // whole number: 20 degrees are written as 26.667.
        FCameraData.FormatLine(u"  var fov = %.3f;",
                               qRadiansToDegrees(Camera.FOV) * DrawingWidth / DrawingHeight);
        FCameraData.WriteLine();
        FData.WriteLine(u"function initBuffers(){");
        FRenderingData.WriteLine(u"function renderdata(){");
    }

    void Commit()
    {
        FData.WriteLine(u"}");
        FRenderingData.WriteLine(u"}");
        const auto Files = {&FData, &FCameraData, &FVariableData, &FRenderingData};
        // All files are flushed before the first is committed, so a failure to write shows up
        // while none of the four has been committed.
        std::ranges::for_each(Files, &TExportFile::Flush);
        std::ranges::for_each(Files, &TExportFile::Commit);
    }

    // A buffer set of separate triangles or lines, one per colour.
    void WritePrimitives(TPrimitive Primitive, std::span<const TColor> PrimitiveColors, double Opacity,
                         const std::function<TSvkPoint(int Index, int Corner)>& CornerAt)
    {
        // Returning here avoids using up a number on a set of empty buffers.
        if (PrimitiveColors.empty())
            return;
        const int Corners = CornersOf(Primitive);
        // Writes one line per corner. A colour is thus repeated for each corner of its primitive,
        // as WebGL reads colours per vertex.
        const auto WriteBuffer = [&](const TBufferKind& Kind,
                                     const std::function<void(int, int)>& WriteItem) {
            CreateBuffer(Kind);
            OpenArray(Kind);
            for (int Index = 0; Index < std::ssize(PrimitiveColors); ++Index)
                for (int Corner = 0; Corner < Corners; ++Corner)
                    WriteItem(Index, Corner);
            CloseArray();
            // Items are vertices, not primitives: two triangles give 6, which is also the count
            // that drawArrays uses.
            FillBuffer(Kind, Corners * PrimitiveColors.size());
            FData.WriteLines({u"", u""});
        };
        BeginBufferSet();
        WriteBuffer(Positions, [&](int Index, int Corner) { WriteVertex(CornerAt(Index, Corner)); });
        WriteBuffer(Colors, [&](int Index, int) { WriteColor(PrimitiveColors[Index], Opacity); });
        FRenderingData.WriteLine(u"setMatrixUniforms();");
        FRenderingData.FormatLine(u"  gl.drawArrays(gl.%s, 0, VertexPositionBuffer%d.numItems);",
                                  Primitive == prLines ? "LINES" : "TRIANGLES", FTriCounter);
        FRenderingData.WriteLine();
    }

    // A buffer set of indexed triangles: the shape, scaled by Size, around each centre.
    void WriteShapes(const TUnitShape& Shape, double Size, std::span<const TSvkPoint> Centers)
    {
        const std::size_t Vertices = Shape.Vectors.size() / 3;
        // Each line holds one vertex, one colour or the three indices of one triangle.
        const auto WriteBuffer = [&](const TBufferKind& Kind, std::size_t LinesPerShape,
                                     const std::function<void(std::size_t, std::size_t)>& WriteItem) {
            OpenArray(Kind);
            for (std::size_t Copy = 0; Copy < Centers.size(); ++Copy)
                for (std::size_t Line = 0; Line < LinesPerShape; ++Line)
                    WriteItem(Copy, Line);
            CloseArray();
            CreateBuffer(Kind);
            // The kind is recognised by its address, which works because callers pass the
            // constants themselves. For indices the count is that of the single numbers, as
            // drawElements expects, not of the lines.
            FillBuffer(Kind, Centers.size() * (&Kind == &Indices ? Shape.Indices.size() : Vertices));
        };
        BeginBufferSet();
        WriteBuffer(Positions, Vertices, [&](std::size_t Copy, std::size_t Vertex) {
            const float* V = &Shape.Vectors[3 * Vertex];
            WriteVertex(Centers[Copy] + Size * TSvkPoint{V[0], V[1], V[2]});
        });
        WriteBuffer(Colors, Vertices, [&](std::size_t, std::size_t) { WriteColor(NodeColor, 1); });
        WriteBuffer(Indices, Shape.Indices.size() / 3, [&](std::size_t Copy, std::size_t Triangle) {
            const std::uint32_t* Index = &Shape.Indices[3 * Triangle];
            // The vertices of the copies follow each other in the buffer, so indices are shifted
            // by those before: with 10 vertices per shape, index 3 of copy 2 becomes 23.
            const std::size_t First = Copy * Vertices;
            FData.FormatLine(u"   %d, %d, %d, ", First + Index[0], First + Index[1], First + Index[2]);
        });
        // BeginBufferSet binds positions and colours but not the indices, which drawElements needs
        // as well.
        FRenderingData.FormatLine(u"  gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, VertexIndexBuffer%d);",
                                  FTriCounter);
        FRenderingData.WriteLine(u"  setMatrixUniforms();");
        FRenderingData.FormatLine(
            u"  gl.drawElements(gl.TRIANGLES, VertexIndexBuffer%d.numItems, gl.UNSIGNED_SHORT, 0);",
            FTriCounter);
        FRenderingData.WriteLine();
    }

private:
    // Takes the next number, and binds positions and colours for drawing.
    void BeginBufferSet()
    {
        // Has to happen before any name of the set is written, since they all take the current
        // number. The first set is 1.
        ++FTriCounter;
        // The order counts: vertexAttribPointer ties the attribute to the buffer bound at that
        // moment, so each buffer is bound right before its own call.
        FRenderingData.FormatLine(u"  gl.bindBuffer(gl.ARRAY_BUFFER, VertexPositionBuffer%d);", FTriCounter);
        FRenderingData.FormatLine(u"  gl.vertexAttribPointer(shaderProgram.vertexPositionAttribute, "
                                  "VertexPositionBuffer%d.itemSize, gl.FLOAT, false, 0, 0)",
                                  FTriCounter);
        FRenderingData.FormatLine(u"  gl.bindBuffer(gl.ARRAY_BUFFER, VertexColorBuffer%d);", FTriCounter);
        FRenderingData.FormatLine(u"  gl.vertexAttribPointer(shaderProgram.vertexColorAttribute, "
                                  "VertexColorBuffer%d.itemSize, gl.FLOAT, false, 0, 0);",
                                  FTriCounter);
    }

    // The variable is declared in a file of its own, outside the functions, so that both
    // initBuffers and renderdata can reach it.
    void CreateBuffer(const TBufferKind& Kind)
    {
        FVariableData.FormatLine(u"  var %s%d;", Kind.Buffer, FTriCounter);
        FData.FormatLine(u" %s%d = gl.createBuffer();", Kind.Buffer, FTriCounter);
        FData.FormatLine(u" gl.bindBuffer(gl.%s, %s%d);", Kind.Target, Kind.Buffer, FTriCounter);
    }

    // Must follow CreateBuffer for the same kind, because bufferData fills the buffer that is
    // bound, and the array must be complete by then.
    void FillBuffer(const TBufferKind& Kind, std::size_t Items)
    {
        FData.FormatLine(u" gl.bufferData(gl.%s, new %s(%s%d), gl.STATIC_DRAW);", Kind.Target, Kind.ArrayType,
                         Kind.Array, FTriCounter);
        FData.FormatLine(u" %s%d.itemSize = %d;", Kind.Buffer, FTriCounter, Kind.ItemSize);
        FData.FormatLine(u" %s%d.numItems = %d;", Kind.Buffer, FTriCounter, Items);
    }

    void OpenArray(const TBufferKind& Kind) { FData.FormatLine(u" var %s%d= [", Kind.Array, FTriCounter); }
    // The last item also ends in a comma, which JavaScript allows before the bracket.
    void CloseArray() { FData.WriteLine(u" ]"); }
    void WriteVertex(const TSvkPoint& Point) { FData.FormatLine(u"   %.3f, %.3f, %.3f,", Point); }
    void WriteColor(TColor Color, double Opacity)
    {
        FData.FormatLine(u"   %.3f, %.3f, %.3f, %.3f,", ColorFractions(Color), Opacity);
    }

    TExportFile FData, FCameraData, FVariableData, FRenderingData;
    int FTriCounter = 0; // number of the last buffer set
};

void TWebGLRenderer::Render()
{
    const TFileParts Parts(Filename);
    TScripts Scripts(Parts.Folder + Parts.Stem, Camera());
    // Points to a local object, so the Draw functions may use it only while Render runs. If one of
    // them throws, Commit is not reached.
    FScripts = &Scripts;
    DrawPlotRecs();
    Scripts.Commit();
}

void TWebGLRenderer::DrawTris(const TPlotRecTris& Tris)
{
    // Swapping the last two corners reverses the winding of each triangle.
    constexpr int CornerOrder[] = {0, 2, 1};
    FScripts->WritePrimitives(prTriangles, Tris.Colors(), Tris.IsTransparent ? 0.3 : 1,
                              [&](int Index, int Corner) { return Tris.Corner(Index, CornerOrder[Corner]); });
}

void TWebGLRenderer::DrawLinePieces(const TPlotRecLinePieces& Pieces)
{
    FScripts->WritePrimitives(prLines, Pieces.Colors(), 1,
                              [&](int Index, int End) { return Pieces.EndPoint(Index, End); });
}

// Indices have 16 bits, so many nodes take several buffer sets.
void TWebGLRenderer::DrawNodeCollection(const TPlotRecSymbolCollection& Nodes)
{
    // Nodes that are not finite are dropped here, since the base class does not filter symbol
    // collections.
    std::vector<TSvkPoint> Centers;
    for (int Index = 0; Index < Nodes.Count(); ++Index)
        if (Nodes.Position(Index).IsFinite())
            Centers.push_back(Nodes.Position(Index));
    const TUnitShape& Sphere = UnitSphere(SpherePrecision);
    // The division rounds down, so no sphere is split between two sets: with 100 vertices per
    // sphere a set takes 655.
    const std::size_t PerSet = MaxIndexedVertices / (Sphere.Vectors.size() / 3);
    // The last set takes what is left: 1000 nodes at 655 per set give sets of 655 and 345. Without
    // nodes nothing is written.
    for (std::size_t First = 0; First < Centers.size(); First += PerSet)
        FScripts->WriteShapes(Sphere, GetSymbolDrawFactor(),
                              std::span(Centers).subspan(First, std::min(PerSet, Centers.size() - First)));
}
