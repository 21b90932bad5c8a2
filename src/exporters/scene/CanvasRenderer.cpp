/*
 * Writes an HTML page whose script repeats the scene as canvas calls. The header opens the draw
 * function and leaves it open, the draw methods add statements to its body, and the footer closes
 * it and adds the canvas element. The statements run in file order, so later shapes paint over
 * earlier ones.
 */
#include "exporters/scene/CanvasRenderer.h"

void TCanvasRenderer::WriteHeader()
{
    File().WriteLines({
        u"<html>",
        u"<head>",
        u"  <title>Canvas test</title>",
        u"<script type=\"text/javascript\">",
        u"function draw(){",
        u"  var canvas = document.getElementById('tutorial');",
        u"  if (canvas.getContext){",
        u"    var ctx = canvas.getContext('2d');",
    });
}

// The closing braces match those that the header leaves open, so the two must change together.
void TCanvasRenderer::WriteFooter()
{
    File().WriteLines({
        u"  }",
        u"}",
        u"</script>",
        u"  <style type=\"text/css\">",
        u"     canvas { border: 1px solid black; }",
        u"  </style>",
        u"</head>",
        u"<body onload=\"draw();\">",
    });
    File().FormatLine(uR"(  <canvas id="tutorial" width="%d" height="%d"></canvas>)", DrawingWidth,
                      DrawingHeight);
    File().WriteLines({u"</body>", u"</html>"});
}

void TCanvasRenderer::DrawTris(const TPlotRecTris& Tris)
{
    for (int Index = 0; Index < Tris.Count(); ++Index) {
        File().FormatLine(u"ctx.fillStyle = '%s';", ColorText(Tris.Colors()[Index]));
        // The path has no closing line, since fill closes it by itself.
        WritePath({Tris.Corner(Index, 0), Tris.Corner(Index, 1), Tris.Corner(Index, 2)});
        File().WriteLine(u"ctx.fill();");
    }
}

void TCanvasRenderer::DrawLinePieces(const TPlotRecLinePieces& Pieces)
{
    File().WriteLine(u"ctx.lineWidth = 1;");
    for (int Index = 0; Index < Pieces.Count(); ++Index) {
        File().FormatLine(u"ctx.strokeStyle = '%s';", ColorText(Pieces.Colors()[Index]));
        WritePath({Pieces.EndPoint(Index, 0), Pieces.EndPoint(Index, 1)});
        File().WriteLine(u"ctx.stroke();");
    }
}

void TCanvasRenderer::WritePath(std::initializer_list<TSvkPoint> Points)
{
    constexpr double PixelsPerUnit = 100;
    File().WriteLine(u"ctx.beginPath();");
    // By reference, because the first point is recognised by its address; a copy would never match
    // and no path would get its moveTo.
    for (const TSvkPoint& Point : Points)
        File().FormatLine(&Point == Points.begin() ? u"ctx.moveTo(%f,%f);" : u"ctx.lineTo(%f,%f);",
                          PixelsPerUnit * Point.X, PixelsPerUnit * Point.Y);
}
