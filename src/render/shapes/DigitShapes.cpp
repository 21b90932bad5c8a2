/*
 * Turns the digits 0 to 9 into flat triangle shapes and measures texts made of them. MakeDigit
 * takes the outline of a digit from the font, fits it to a unit cell and has GLU cut it into
 * triangles, while UnitDigit picks the cached shape from a table. Shapes lose their proportions in
 * the unit cell, so DigitTextWidth supplies the widths, measured with the same font.
 */
#include "render/shapes/DigitShapes.h"

#include <QFontMetricsF>
#include <QPainterPath>
#include <QTransform>

#include <GL/glu.h>

#include <array>
#include <memory>
#include <utility>

namespace {
constexpr int DigitCount = 10;

QFont DigitFont()
{
    QFont Font(QStringLiteral("Tahoma"));
    Font.setPixelSize(96);
    return Font;
}

// GLU passes this pointer back to the callbacks; it holds the index of the vertex.
void* AddCorner(TUnitShape& Shape, double X, double Y)
{
    return reinterpret_cast<void*>(std::size_t(Shape.AddVertex({X, Y, 0}, {0, 0, 1})));
}

void GLAPIENTRY UseCorner(void* Corner, void* Shape)
{
    static_cast<TUnitShape*>(Shape)->Indices.push_back(std::uint32_t(reinterpret_cast<std::size_t>(Corner)));
}

// GLU calls this where outlines meet or cross and a new vertex is needed. The weights can be
// ignored, since all corners have the same normal.
void GLAPIENTRY AddCrossing(const double Place[3], void* [4], float[4], void** Corner, void* Shape)
{
    *Corner = AddCorner(*static_cast<TUnitShape*>(Shape), Place[0], Place[1]);
}

// Does nothing, but must be registered: with an edge flag callback GLU sends separate triangles
// only, no fans or strips, so UseCorner can simply append each corner.
void GLAPIENTRY TakeSeparateTriangles(GLboolean) {}

TUnitShape CutIntoTriangles(const QList<QPolygonF>& Outlines)
{
    TUnitShape Result;
    const std::unique_ptr<GLUtesselator, decltype(&gluDeleteTess)> Owner(gluNewTess(), &gluDeleteTess);
    GLUtesselator* Tess = Owner.get();
    const auto SetCallback = [Tess](GLenum Event, auto Function) {
        gluTessCallback(Tess, Event, reinterpret_cast<void(GLAPIENTRY*)()>(Function));
    };
    SetCallback(GLU_TESS_VERTEX_DATA, UseCorner);
    SetCallback(GLU_TESS_COMBINE_DATA, AddCrossing);
    SetCallback(GLU_TESS_EDGE_FLAG, TakeSeparateTriangles);
    // Fills overlapping parts of a digit, while a hole whose outline runs the other way round adds
    // up to 0 and stays open.
    gluTessProperty(Tess, GLU_TESS_WINDING_RULE, GLU_TESS_WINDING_NONZERO);
    gluTessNormal(Tess, 0, 0, 1);
    gluTessBeginPolygon(Tess, &Result);
    for (const QPolygonF& Outline : Outlines) {
        gluTessBeginContour(Tess);
        for (const QPointF& Point : Outline) {
            double Place[3] = {Point.x(), Point.y(), 0};
            gluTessVertex(Tess, Place, AddCorner(Result, Place[0], Place[1]));
        }
        gluTessEndContour(Tess);
    }
    gluTessEndPolygon(Tess);
    return Result;
}

template <int Digit> TUnitShape MakeDigit(int Precision)
{
    const QFont Font = DigitFont();
    const QFontMetricsF Metrics(Font);
    const QChar Text(u'0' + Digit);
    QPainterPath Path;
    Path.addText(0, 0, Font, Text);
    // Qt flattens curves to within half a unit, so the number of units sets the precision.
    const double Units = 8.0 * Precision;
    // Fits the advance width and the line height to Units and turns Y upwards. With an ascent of
    // 80 and a descent of 20, the baseline lands at 0.2 of the height, the lowest point at 0 and
    // the top at 1.
    const QTransform ToUnits(Units / Metrics.horizontalAdvance(Text), 0, 0, -Units / Metrics.height(), 0,
                             Units * Metrics.descent() / Metrics.height());
    QList<QPolygonF> Outlines = Path.toSubpathPolygons(ToUnits);
    // Back to a cell of size 1, now that the curves are flattened.
    for (QPolygonF& Outline : Outlines)
        Outline = QTransform::fromScale(1 / Units, 1 / Units).map(Outline);
    return CutIntoTriangles(Outlines);
}

template <int... Digits> constexpr auto MakeTable(std::integer_sequence<int, Digits...>)
{
    // Holds addresses only, in the order of the digits, so the value of a digit is its index.
    return std::array<TShapeRef, DigitCount>{&CachedShape<MakeDigit<Digits>>...};
}

int ValueOf(QChar Digit)
{
    return Digit >= u'0' && Digit <= u'9' ? Digit.unicode() - u'0' : -1;
}
} // namespace

TShapeRef UnitDigit(QChar Digit)
{
    static constexpr auto Shapes = MakeTable(std::make_integer_sequence<int, DigitCount>());
    const int Value = ValueOf(Digit);
    return Value < 0 ? TShapeRef() : Shapes[Value];
}

int DigitTextLines(const QString& Text)
{
    return 1 + int(Text.count(u'#'));
}

double DigitTextWidth(const QString& Text)
{
    // Measured once, at the first call, as parts of the line height.
    static const auto Widths = [] {
        const QFontMetricsF Metrics(DigitFont());
        std::array<double, DigitCount> Result;
        for (int Digit = 0; Digit < DigitCount; ++Digit)
            Result[Digit] = Metrics.horizontalAdvance(QChar(u'0' + Digit)) / Metrics.height();
        return Result;
    }();
    double Width = 0;
    for (QChar Character : Text)
        if (const int Value = ValueOf(Character); Value >= 0)
            Width += Widths[Value];
    return Width;
}

double DigitTextHeight(const QString& Text)
{
    // One line gives 1.5, two give 2 and three give 2.5.
    return 1 + DigitTextLines(Text) / 2.0;
}
