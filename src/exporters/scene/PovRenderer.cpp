/*
 * Translates the records of a scene into POV-Ray objects. The header writes camera, lights and the
 * line width at once, but objects are not written as they come: each draw method first makes a
 * texture current, and the Add methods collect objects under it. The footer then writes the
 * definitions of all textures, followed by their objects. A drawing therefore needs the header
 * first, to create the texture list, and the footer last, to write and release it.
 */
#include "exporters/scene/PovRenderer.h"

#include "core/math/Math3D.h"
#include "render/shapes/SymbolShapes.h"

#include <QtMath>

namespace {

// Coordinates are written with three decimals, and an axis needs two points that still differ then.
bool DifferAsWritten(const TSvkPoint& A, const TSvkPoint& B)
{
    // More than 0.002 apart, two values surely differ after rounding, which spares the conversion
    // to text. Closer ones are compared as written: 0.0006 and 0.0014 both become 0.001, but
    // 0.0004 and 0.0006 become 0.000 and 0.001. Comparing numbers and not texts makes -0.000 equal
    // to 0.000.
    const auto Differ = [](double U, double V) {
        return std::abs(U - V) > 0.002 ||
               QString::number(U, 'f', 3).toDouble() != QString::number(V, 'f', 3).toDouble();
    };
    return Differ(A.X, B.X) || Differ(A.Y, B.Y) || Differ(A.Z, B.Z);
}

} // namespace

void TPovRenderer::WriteHeader()
{
    // Both are set anew here, so nothing of an earlier drawing remains.
    FTextures.emplace();
    FHasTexts = false;
    for (const char* Name :
         {"colors", "textures", "shapes", "metals", "glass", "woods", "stones", "skies", "transforms"})
        File().FormatLine(u"#include \"%s.inc\"", Name);

    constexpr double MaxAngle = 170; // the ray tracer refuses 180 degrees and more
    const TCamera View = Camera();
    File().WriteLine(u"camera {");
    File().FormatLine(u"  location <%.3f,%.3f,%.3f>", View.Position);
    File().FormatLine(u"  look_at <%.3f,%.3f,%.3f>", View.LookAtPoint);
    File().FormatLine(u"  sky <%.3f,%.3f,%.3f>", View.Up);
    // The field of view is in radians and is doubled for the full angle; zooming in divides it. A
    // FOV of 0.5 gives 57.3 degrees, and 28.6 at zoom factor 2.
    File().FormatLine(u"  angle %g",
                      std::min(2 * qRadiansToDegrees(View.FOV / PlotWorld().ZoomInfo().Factor), MaxAngle));
    // The negative value mirrors the picture, which makes POV-Ray's left-handed coordinates
    // right-handed.
    File().WriteLines({u"  right -0.75", u"}", u""});

    // Twice the diagonal of the scene above the point looked at, so this light is outside the
    // scene. The second light is at the camera and lights what faces the viewer.
    const TSvkPoint Above = View.LookAtPoint + TSvkPoint{0, 2 * PlotWorld().BoundingBox().Diagonal(), 0};
    for (const TSvkPoint& Light : {Above, View.Position})
        File().FormatLine(u"light_source { <%g, %g, %g> color rgb<1,1,1> shadowless}", Light);
    File().WriteLine();
    File().FormatLine(u"sky_sphere { pigment {rgb <%g, %g, %g> }}",
                      ColorFractions(ColorOf(PlotOutputSettings().BackgroundColorIndex)));
    File().WriteLine();
    // Declared before any object, since the thin lines refer to it by name as their radius.
    File().FormatLine(u"#declare SLW = %.5f; //Single Line Width", GetSymbolDrawFactor() / 10);
    File().WriteLine();
}

// POV-Ray reads from top to bottom, so the macro and the definitions must precede the objects.
void TPovRenderer::WriteFooter()
{
    if (FHasTexts) // the ray tracer stops at a font that it cannot find
        File().WriteLine(
            uR"pov(#macro Font(Name) #if (file_exists(concat(Name, ".ttf"))) Name #else "cyrvetic.ttf" #end #end)pov");
    for (const TTexture& Texture : FTextures->Textures())
        File().WriteLine(Texture.ToDefinitionString());
    for (const TTexture& Texture : FTextures->Textures())
        File().WriteLine(Texture.ToString());
    // FTexture points into this list and must not be used until a draw method has set it again.
    FTextures.reset();
}

// ---- Records ----

void TPovRenderer::DrawLine(const TPlotRecLine& Line)
{
    UseTextureOf(Line);
    // Width 0 means a line of the common thin width and not an invisible one.
    if (Line.LineWidth != 0)
        AddCylinder(Line.StartPoint, Line.EndPoint, RadiusOf(Line));
    else
        AddThinLine(Line.StartPoint, Line.EndPoint);
}

void TPovRenderer::DrawPipe(const TPlotRecPipe& Pipe)
{
    UseTextureOf(Pipe);
    AddCylinder(Pipe.StartPoint, Pipe.EndPoint, RadiusOf(Pipe));
}

void TPovRenderer::DrawArrow(const TPlotRecArrow& Arrow)
{
    constexpr double MinLength = 0.01, ShaftEnd = 0.8;
    UseTextureOf(Arrow);
    const TSvkPoint &Start = Arrow.StartPoint, &End = Arrow.EndPoint;
    const double Length = TSvkPoint::Distance(Start, End);
    if (Length < MinLength)
        return;
    // Shaft and head radius grow with the length, so all arrows have the same shape. For a length
    // of 5 the shaft ends at 4.
    AddCylinder(Start, TMath3D::Interpolate(Start, End, ShaftEnd), ArrowShaftRadius * Length);
    AddCone(TMath3D::Interpolate(Start, End, ArrowHeadStart), ArrowHeadRadius * Length, End);
}

void TPovRenderer::DrawDisk(const TPlotRecDisk& Disk)
{
    UseTextureOf(Disk);
    // A disk is a flat cylinder around its axis. With Radius 2 and a draw factor of 1.5 its radius
    // is 0.5 * 2 * 1.5 = 1.5.
    const auto [Start, End] = AxisOf(Disk, GetSymbolDrawFactor());
    AddCylinder(Start, End, 0.5 * Disk.Radius * GetSymbolDrawFactor());
}

void TPovRenderer::DrawArea(const TPlotRecTriangle& Triangle)
{
    UseTextureOf(Triangle);
    AddTriangle(Triangle.P1, Triangle.P2, Triangle.P3);
}

void TPovRenderer::DrawTris(const TPlotRecTris& Tris)
{
    constexpr double MinArea = 0.00001;
    for (int Index = 0; Index < Tris.Count(); ++Index) {
        UseTextureOf(Tris, Tris.Colors()[Index]);
        const TSvkPoint P1 = Tris.Corner(Index, 0), P2 = Tris.Corner(Index, 1), P3 = Tris.Corner(Index, 2);
        // Slivers are left out: a right triangle with legs of 0.004 has area 0.000008, too little.
        if (TSvkPoint::TriArea(P1, P2, P3) >= MinArea)
            AddTriangle(P1, P2, P3);
    }
}

void TPovRenderer::DrawLinePieces(const TPlotRecLinePieces& Pieces)
{
    for (int Index = 0; Index < Pieces.Count(); ++Index) {
        UseTextureOf(Pieces, Pieces.Colors()[Index]);
        AddThinLine(Pieces.EndPoint(Index, 0), Pieces.EndPoint(Index, 1));
    }
}

void TPovRenderer::DrawCrossSec(const TPlotRecCrossSec& Cut)
{
    // A cut whose points define no plane has no normal and cannot be drawn as a polygon.
    if (!PlotOutputSettings().IsCrossSecDisplayed || !Cut.Poly.GetNormal())
        return;
    UseBlackTexture();
    for (int Side = 0; Side < 2; ++Side) // front and back
        AddPolygon(Cut.Poly.Points());
}

// ---- Objects ----

void TPovRenderer::AddCylinder(const TSvkPoint& A, const TSvkPoint& B, double Radius)
{
    if (DifferAsWritten(A, B))
        AddObject(u"cylinder{<%.3f,%.3f,%.3f>,<%.3f,%.3f,%.3f>,%.4f }", A, B, Radius);
}

void TPovRenderer::AddThinLine(const TSvkPoint& A, const TSvkPoint& B)
{
    constexpr double MinLength = 0.001;
    // Both tests are needed: points 0.0008 apart may still differ as written, and are dropped for
    // their length.
    if (TSvkPoint::Distance(A, B) >= MinLength && DifferAsWritten(A, B))
        AddObject(u"cylinder{<%.3f,%.3f,%.3f>,<%.3f,%.3f,%.3f>,SLW }", A, B);
}

void TPovRenderer::AddCone(const TSvkPoint& Base, double Radius, const TSvkPoint& Tip)
{
    // The radius is written with four decimals, so a smaller one could come out as zero.
    constexpr double MinRadius = 0.0001;
    if (Radius >= MinRadius && DifferAsWritten(Base, Tip))
        AddObject(u"cone{<%.3f,%.3f,%.3f>,%.4f,<%.3f,%.3f,%.3f>,%.4f }", Base, Radius, Tip, 0.0);
}

void TPovRenderer::AddSphere(const TSvkPoint& Center, double Radius)
{
    AddObject(u"sphere{<%.3f,%.3f,%.3f>,%g }", Center, Radius);
}

void TPovRenderer::AddTriangle(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3)
{
    AddObject(u"triangle{<%.3f,%.3f,%.3f>,<%.3f,%.3f,%.3f>,<%.3f,%.3f,%.3f>}", P1, P2, P3);
}

void TPovRenderer::AddPolygon(std::span<const TSvkPoint> Points)
{
    // The text is put together here, as the number of points varies, and so bypasses the check in
    // AddObject. One point that is not finite drops the whole polygon.
    if (!std::ranges::all_of(Points, &TSvkPoint::IsFinite))
        return;
    // POV-Ray wants the outline closed, so the modulo repeats the first point at the end: a
    // triangle is written with count 4 as points 0, 1, 2, 0. Points must not be empty.
    QString Object = FormatText(u"polygon { %d", Points.size() + 1);
    for (std::size_t Index = 0; Index <= Points.size(); ++Index)
        Object += FormatPoints(u",<%.3f,%.3f,%.3f>", Points[Index % Points.size()]);
    FTexture->AddObject(Object + " }");
}
