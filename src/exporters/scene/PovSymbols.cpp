// The symbols, glyphs and texts of TPovRenderer.

#include "exporters/scene/PovRenderer.h"

#include "core/text/Letters.h"
#include "render/families/AreaTextRenderer.h"

namespace {

// A body around the origin; its corners are in half symbol sizes.
using TFaces = std::vector<std::vector<TSvkPoint>>;

// With scale 1 the corners lie half a symbol size from the centre along each axis, so the edges
// are exactly one symbol size long.
const TFaces Cube{
    {{-1, -1, -1}, {1, -1, -1}, {1, 1, -1}, {-1, 1, -1}},
    {{1, -1, -1}, {1, -1, 1}, {1, 1, 1}, {1, 1, -1}},
    {{-1, 1, -1}, {1, 1, -1}, {1, 1, 1}, {-1, 1, 1}},
    {{-1, -1, -1}, {-1, -1, 1}, {1, -1, 1}, {1, -1, -1}},
    {{1, 1, 1}, {1, -1, 1}, {-1, -1, 1}, {-1, 1, 1}},
    {{-1, -1, -1}, {-1, 1, -1}, {-1, 1, 1}, {-1, -1, 1}},
};
// The apex points along +Y and the base lies at Y = -1. A negative scale mirrors the body through
// its centre, which puts the apex below the base.
const TFaces Pyramid{
    {{-1, -1, -1}, {0, 1, 0}, {-1, -1, 1}},
    {{-1, -1, 1}, {0, 1, 0}, {1, -1, 1}},
    {{1, -1, 1}, {0, 1, 0}, {1, -1, -1}},
    {{1, -1, -1}, {0, 1, 0}, {-1, -1, -1}},
    {{-1, -1, 1}, {1, -1, 1}, {1, -1, -1}, {-1, -1, -1}},
};
// The six corners lie on the axes at distance 1, so with scale 1.5 each is 0.75 symbol size away
// from the centre.
const TFaces Octahedron{
    {{-1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, {{0, 0, 1}, {0, -1, 0}, {-1, 0, 0}},
    {{1, 0, 0}, {0, -1, 0}, {0, 0, 1}},   {{0, 0, -1}, {0, -1, 0}, {1, 0, 0}},
    {{0, 0, -1}, {0, 1, 0}, {-1, 0, 0}},  {{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
    {{0, 0, 1}, {0, 1, 0}, {1, 0, 0}},    {{1, 0, 0}, {0, 1, 0}, {0, 0, -1}},
};

constexpr double SuperellipsoidExponent = 0.5;

// The contents of a string literal of the scene language.
QString Escaped(QString Text)
{
    // Backslashes must be doubled first. If quotes came first, a"b would become a\"b and then
    // a\\"b, where the quote ends the literal too early.
    return Text.replace('\\', "\\\\").replace('"', "\\\"").replace('\r', "\\r").replace('\n', "\\n");
}

TSvkPoint Raised(const TSvkPoint& Point, double Height)
{
    return Point + TSvkPoint{0, Height, 0};
}

} // namespace

// Picks a body by symbol type and centres it on the symbol's position. All measures are multiples
// of the draw factor, so the shapes keep their proportions at every symbol size.
void TPovRenderer::DrawSymbol(const TPlotRecSymbol& Symbol)
{
    UseTextureOf(Symbol);
    const TSvkPoint& P = Symbol.Position;
    const double Size = GetSymbolDrawFactor();
    // Each face is copied, because its corners are overwritten with model coordinates while the
    // tables are shared by all symbols. With Size 2 and Scale 1.5 the corner (1, 0, 0) ends up at
    // P + (1.5, 0, 0).
    const auto AddBody = [&](const TFaces& Faces, double Scale) {
        for (std::vector<TSvkPoint> Face : Faces) {
            for (TSvkPoint& Corner : Face)
                Corner = P + Scale * Size / 2 * Corner;
            AddPolygon(Face);
        }
    };
    // Places two cones on opposite sides of P. With Size 1 and the X axis they span x from 0.2 to
    // 1 and from -0.2 to -1, which leaves the point itself free.
    const auto AddFixity = [&](const TSvkPoint& Axis) {
        for (const TSvkPoint& Offset : {Size * Axis, -Size * Axis})
            AddCone(P + Offset, 0.3 * Size, P + 0.2 * Offset);
    };
    // Each case returns the result of a void call, so no case runs on into the default.
    switch (Symbol.SymbolType) {
    case symPlasticPointRect:
        return AddBody(Cube, 1);
    case symHardening:
    case symCapHardening:
        return AddBody(Pyramid, 1);
    case symCap:
        return AddBody(Pyramid, -1); // upside down
    case symStressPoint:
        return AddBody(Octahedron, 1);
    case symPointSupport:
    case symAnchor:
        return AddBody(Octahedron, 1.5);
    case symNode:
        // The radius is half a symbol size, which makes a node as wide as the cube of a plastic
        // point.
        return AddSphere(P, Size / 2);
    case symXFixation:
        return AddFixity(TSvkPoint::UnitX());
    case symYFixation:
        return AddFixity(TSvkPoint::UnitY());
    case symZFixation:
        return AddFixity(TSvkPoint::UnitZ());
    default:
        // This relies on the order of the enumeration: a type from symXFixation through
        // symZNFixation that has no case above gets neither a shape nor a label.
        if (Symbol.SymbolType < symXFixation || Symbol.SymbolType > symZNFixation)
            DrawSymbolLabel(Symbol);
    }
}

// For symbols without a shape here, and only in a view that is zoomed in on its elements.
void TPovRenderer::DrawSymbolLabel(const TPlotRecSymbol& Symbol)
{
    // The size is rounded before the test and must exceed this limit: 20.4 becomes 20 and gives no
    // label, 20.6 becomes 21 and does.
    constexpr double MinZoomedElementSize = 20;
    const double ElementSize = PlotOutputSettings().SmallestElement * PlotWorld().ShownFactor();
    // A symbol with Text set but an empty Script passes this test and is labelled "0" below.
    if ((!Symbol.Text && Symbol.Script.isEmpty()) || std::nearbyint(ElementSize) <= MinZoomedElementSize)
        return;
    TPlotRecText Label;
    // The label starts half a symbol size above the symbol, and the thin line drawn below joins
    // the two.
    Label.Position = Raised(Symbol.Position, GetSymbolDrawFactor() / 2);
    Label.Text = Symbol.Script.isEmpty() ? QStringLiteral("0") : Symbol.Script;
    Label.Font.Name = QStringLiteral("Arial");
    Label.Color = ColorOf(clPenColor);
    AddThinLine(Symbol.Position, Label.Position);
    DrawText(Label);
}

// Glyph.Size is the full width, so every shape is built from half of it around the position.
void TPovRenderer::DrawPlotRecPositionGlyph(const TPlotRecPositionGlyph& Glyph)
{
    UseTextureOf(Glyph);
    const TSvkPoint& P = Glyph.Position;
    const double Half = Glyph.Size / 2;
    const TSvkPoint ToCorner{Half, Half, Half};
    // A point fills three placeholders of the format. The superellipsoid spans -1 to 1 and gets
    // its size from a scale with three decimals, where a half size below 0.0005 would be written
    // as 0.000; glyphs with a half size up to 0.001 are therefore left out.
    if (Glyph.GlyphType == pgtBox)
        AddObject(u"box{<%.3f,%.3f,%.3f>,<%.3f,%.3f,%.3f>}", P - ToCorner, P + ToCorner);
    else if (Glyph.GlyphType == pgtSphere)
        AddObject(u"sphere{<%.3f,%.3f,%.3f>%.3f }", P, Half);
    else if (Half > 0.001)
        AddObject(u"superellipsoid {<%.3f,%.3f> scale %.3f translate <%.3f,%3f,%.3f> }",
                  SuperellipsoidExponent, SuperellipsoidExponent, Half, P);
}

// Writes a body that spans -1 to 1 on each axis and leaves size and direction to Shear_Trans,
// which maps the X, Y and Z axes of the body to the three half axes of the glyph.
void TPovRenderer::DrawPlotRecDirectionGlyph(const TPlotRecDirectionGlyph& Glyph)
{
    // The ray tracer stops at a singular transformation, so a principal value of 0 gives a thin glyph.
    constexpr double MinHalfAxis = 0.002;
    UseTextureOf(Glyph);
    const auto& [A, B, C] = Glyph.Axes;
    // The triple product is the volume that the three directions span. It vanishes when they lie
    // in one plane or one of them is zero, and then no invertible transformation exists. The
    // principal values play no part here; HalfAxis deals with small ones.
    if (std::abs(TSvkPoint::InProd(A.Axis, TSvkPoint::CrossProd(B.Axis, C.Axis))) < MinDivisor)
        return;
    // Raises the length to the minimum but keeps the sign: -0.0005 becomes -0.002, 0 becomes 0.002
    // and 0.5 stays as it is.
    const auto HalfAxis = [&](const TPlotRecDirectionGlyph::TAxis& Axis) {
        return std::copysign(std::max(std::abs(Axis.Value), MinHalfAxis), Axis.Value) * Axis.Axis;
    };
    // The brace of the body stays open here, since the transformations must stand inside it; the
    // format below closes it. Types other than box and ellipsoid become a superellipsoid.
    const QString Body =
        Glyph.GlyphType == dgtBox ? "box{<-1,-1,-1>,<1,1,1>"
        : Glyph.GlyphType == dgtEllips
            ? "sphere{<0,0,0>,1"
            : FormatText(u"superellipsoid {<%.3f,%.3f>", SuperellipsoidExponent, SuperellipsoidExponent);
    // The ray tracer applies transformations in the order written. The translation has to come
    // last, or the position would be sheared along with the body.
    AddObject(
        u"%s Shear_Trans(<%.5f,%.3f,%.5f> <%.5f,%.5f,%.5f> <%.5f,%.5f,%.5f>) translate <%.3f,%3f,%.3f> }",
        Body, HalfAxis(A), HalfAxis(B), HalfAxis(C), Glyph.Position);
}

void TPovRenderer::DrawScanLine(const TPlotRecScanline& ScanLine)
{
    UseBlackTexture();
    // Draws a sphere and, unless the label is empty, a text that starts at the top of the sphere.
    const auto AddMark = [&](const TSvkPoint& Point, double Radius, const QString& Label) {
        AddSphere(Point, Radius);
        if (!Label.isEmpty())
            AddText(uR"pov(text{ ttf Font("Arial"),"%s",1,0   translate <%.3f,%3f,%.3f>})pov", Escaped(Label),
                    Raised(Point, Radius));
    };
    // With any other number of ends there is no line to draw, but the marks below are still made.
    if (const auto Ends = ScanLine.Ends(); Ends.size() == 2)
        AddThinLine(Ends[0].Position, Ends[1].Position);
    // The ends of a line that the user drew are no extremes.
    for (const TScanPoint& End : ScanLine.Ends())
        AddMark(End.Position, GetSymbolDrawFactor(),
                End.ID == TScanPoint::MinimumID   ? "Min"
                : End.ID == TScanPoint::MaximumID ? "Max"
                                                  : "");
    // Crossings are smaller than the ends, at 0.7 of their radius, and carry the letters that
    // belong to their ID.
    for (const TScanPoint& Crossing : ScanLine.Crossings())
        AddMark(Crossing.Position, 0.7 * GetSymbolDrawFactor(), LettersOf(Crossing.ID));
}

void TPovRenderer::DrawText(const TPlotRecText& Text)
{
    UseTextureOf(Text);
    // Font name and text both stand between quotes in the scene, so both are escaped. The 0.1 is
    // the depth of the letters.
    AddText(uR"pov(text{ ttf Font("%s"),"%s",0.1,0   translate <%.3f,%3g,%.3f>})pov", Escaped(Text.Font.Name),
            Escaped(Text.Text), Text.Position);
}

void TPovRenderer::DrawTriTexts(const TPlotRecTriText& Text)
{
    // The label stands at the centroid, with half the circle's radius as its font size. Without a
    // circle there is no label.
    if (const auto Circle = TextCircleOf(Text))
        DrawFaceLabel(Text, {1.0 / 3 * (Text.P1 + Text.P2 + Text.P3), Circle->Radius / 2, Circle->Normal});
}

void TPovRenderer::DrawQuadTexts(const TPlotRecQuadText& Text)
{
    // Unlike a triangle, a quad uses the full radius of its circle; the centre is the mean of the
    // four corners.
    if (const auto Circle = TextCircleOf(Text))
        DrawFaceLabel(Text, {0.25 * (Text.P1 + Text.P2 + Text.P3 + Text.P4), Circle->Radius, Circle->Normal});
}

// The label stands as on the screen, and rises a little from the front of its face. The circle's radius is
// the size of its font.
void TPovRenderer::DrawFaceLabel(const TPlotRecTriText& Text, const TTextCircle& Circle)
{
    // Half the width reckoned for one character, in units of the font size. A label of 4
    // characters is shifted left by 1.4, which roughly centres it on the face.
    constexpr double HalfCharacter = 0.35, MinSize = 0.00001;
    const QString Label = AreaText(Text.ElemSide, Text.MaterialInfoText);
    const TSvkPoint Normal = PlotWorld().Is3D() ? Circle.Normal : TSvkPoint::UnitZ();
    // MinSize is the smallest scale that five decimals can show, and a zero normal gives the label
    // no plane to stand in.
    if (Label.isEmpty() || Circle.Radius < MinSize || Normal == TSvkPoint::Zero())
        return;
    const TSvkPoint Up = TextUpDirection(Normal, Text.ElemSide.Side, PlotWorld().IsZUp());
    UseBlackTexture();
    // The order of the steps matters: the text is centred while still in character units, then
    // scaled, then turned so that its Y axis follows Up and its Z axis the normal, and moved to
    // the face last.
    AddText(u"text{ ttf Font(\"Tahoma\"),\"%s\",0.02,0 "
            "\r    translate <%.5f,-0.35,0>"
            "\r    scale <%.5f,%.5f,%.5f>"
            "\r    Shear_Trans(<%.3f,%.3f,%.3f> <%.3f,%.3f,%.3f> <%.3f,%.3f,%.3f>)"
            "\r    translate <%g, %g, %g>}",
            Label, -HalfCharacter * double(Label.size()), Circle.Radius, Circle.Radius, Circle.Radius,
            TSvkPoint::UitProd(Up, Normal), Up, Normal, Circle.Center);
}
