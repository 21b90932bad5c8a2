/*
 * Lays out and paints the plates and rotation springs around a hinge, and lets a click choose one
 * of them. The constructor does all the work on the model: it makes a symbol for each plate, sorts
 * these by angle, adds springs between neighbours and sorts both kinds together. Painting and
 * clicking then need only this list, in which the active symbol is an index. Angles follow the
 * screen, where y points down.
 */
#include "views/structures/HingeSketch.h"

#include "model/DataModel.h"

#include <QMouseEvent>
#include <QPainter>
#include <QtMath>

#include <numbers>

namespace {

constexpr int HalfSize = 130, PlateGap = 16, ClickRadius = 8;
constexpr QPoint Center(HalfSize, HalfSize);
constexpr double DiscRadius = 7.5;
// The colours are made for light paper, so it does not follow a dark desktop.
constexpr QRgb Paper = 0xF0F0F0, Blue = 0x0000FF, Silver = 0xC0C0C0, Red = 0xFF0000, Cornflower = 0x6495ED,
               Black = 0x000000, White = 0xFFFFFF;

// Equal angles keep their order, so a plate, which is added first, stays before a spring.
void SortByAngle(std::vector<THingeSpring>& Symbols)
{
    std::ranges::stable_sort(Symbols, {}, &THingeSpring::Angle);
}

QPoint Towards(double Angle, double Distance)
{
    return (Distance * QPointF(std::cos(Angle), std::sin(Angle))).toPoint();
}

std::vector<THingeSpring> PlateSymbols(const TDataModel& Model, const TStructure& Hinge)
{
    std::vector<THingeSpring> Symbols;
    for (const TPlateHinge& End : Hinge.Get<THingeFacts>().Plates) {
        const TSvkPoint Along = Model.Mesh.Coords()[End.OtherNode] - Model.Mesh.Coords()[Hinge.FirstNode()];
        // Y is negated for the screen: a plate going straight up gets -pi/2. One to the left gets
        // pi and is sorted last.
        const double Angle = std::atan2(0.0 - Along.Y, Along.X); // never -0, which would give -pi
        const TStructure* Plate = Model.Structures.Find(End.Plate);
        // The circle lies 16 pixels from the centre and the far end another 0.75 * 130 = 97.5, so
        // the line ends at about 113 of 130 pixels, inside the widget.
        const QPoint Circle = Center + Towards(Angle, PlateGap);
        Symbols.push_back({.IsPlate = true,
                           .Angle = Angle,
                           .Circle = Circle,
                           .Filled = !End.IsHinge,
                           .PlateID = End.Plate,
                           .Enabled = Plate && Plate->Enabled,
                           .StartPoint = Circle + Towards(Angle, 0.75 * HalfSize)});
    }
    SortByAngle(Symbols);
    return Symbols;
}

// Between plate Index and the next one. Two plates have a single spring, in the centre.
THingeSpring SpringSymbol(std::span<const THingeSpring> Plates, std::size_t Index, const THingeFacts& Facts)
{
    const bool IsLast = Index + 1 == Plates.size();
    const THingeSpring &First = Plates[Index], &Second = Plates[IsLast ? 0 : Index + 1];
    // After the last plate comes the first, a full turn later. With plates at 0, pi/2 and pi, the
    // last spring runs from pi to 2 pi and has its middle at 1.5 pi; without the turn it would lie
    // at pi/2, among the others. A single plate is its own neighbour, and its spring lies
    // opposite.
    THingeSpring Symbol{.Angle1 = First.Angle, .Angle2 = Second.Angle + (IsLast ? 2 * std::numbers::pi : 0)};
    Symbol.Angle = (Symbol.Angle1 + Symbol.Angle2) / 2;
    // For other numbers of plates than two the distance is 184 / 2 = 92 pixels.
    Symbol.Circle = Center + Towards(Symbol.Angle,
                                     Plates.size() == 2 ? 0 : std::round(HalfSize * std::numbers::sqrt2) / 2);
    // The order of the two plates does not matter: a spring from 7 to 3 fits the neighbours 3 and
    // 7. If several fit, the last one counts; if none does, the symbol stays unfilled.
    for (const TRotationSpring& Spring : Facts.RotationSprings)
        if (std::minmax(Spring.Plate1, Spring.Plate2) == std::minmax(First.PlateID, Second.PlateID)) {
            Symbol.Filled = true;
            Symbol.Spring = Spring;
        }
    return Symbol;
}

void DrawDisc(QPainter& Painter, const QPointF& Position, QRgb Fill, QRgb Outline)
{
    Painter.setPen(QColor(Outline));
    Painter.setBrush(QColor(Fill));
    Painter.drawEllipse(Position, DiscRadius, DiscRadius);
}

void DrawPlate(QPainter& Painter, const THingeSpring& Plate)
{
    const QRgb Color = Plate.Enabled ? Blue : Silver;
    Painter.setPen(QPen(QColor(Color), 2));
    Painter.drawLine(Plate.Circle, Plate.StartPoint);
    DrawDisc(Painter, Plate.Circle, Plate.Filled ? Color : White, Color);
}

void DrawSpring(QPainter& Painter, const THingeSpring& Spring, bool IsSelected)
{
    const QRgb Color = Spring.Filled ? Black : Silver;
    // A spring in the centre has radius 0 and gets no arc.
    if (const int Radius = qRound(QLineF(Center, Spring.Circle).length())) {
        // Qt counts arcs in sixteenths of a degree and counterclockwise, hence the factor and the
        // minus. From 0 to pi/2 the arc starts at -1440 and spans +1440.
        const auto ArcAngle = [](double Angle) { return -qRound(16 * qRadiansToDegrees(Angle)); };
        Painter.setPen(QPen(QColor(Color), 2));
        Painter.drawArc(HalfSize - Radius, HalfSize - Radius, 2 * Radius, 2 * Radius, ArcAngle(Spring.Angle2),
                        ArcAngle(Spring.Angle1 - Spring.Angle2));
    }
    DrawDisc(Painter, Spring.Circle, Spring.Filled ? Cornflower : White, IsSelected ? Red : Color);
}

} // namespace

THingeSketch::THingeSketch(const TDataModel& Model, const TStructure& Hinge)
{
    setObjectName("PaintBox");
    setFixedSize(2 * HalfSize, 2 * HalfSize);
    const std::vector<THingeSpring> Plates = PlateSymbols(Model, Hinge);
    FSymbols = Plates;
    // Two plates would give the same pair twice, so only index 1 is used, which wraps round to
    // plate 0.
    for (std::size_t Index = Plates.size() == 2 ? 1 : 0; Index < Plates.size(); ++Index)
        FSymbols.push_back(SpringSymbol(Plates, Index, Hinge.Get<THingeFacts>()));
    SortByAngle(FSymbols);
}

void THingeSketch::paintEvent(QPaintEvent*)
{
    QPainter Painter(this);
    Painter.fillRect(rect(), QColor(Paper));
    Painter.setPen(palette().color(QPalette::Mid));
    // An outline one pixel wide reaches one pixel beyond its rectangle at the right and bottom,
    // where it would be clipped.
    Painter.drawRect(rect().adjusted(0, 0, -1, -1));

    Painter.setRenderHint(QPainter::Antialiasing);
    Painter.setPen(Qt::NoPen);
    Painter.setBrush(QColor(Blue));
    Painter.drawEllipse(Center, 6, 6);
    // The active symbol is recognized by its address, so the loop must go by reference and not by
    // copy.
    for (const THingeSpring& Symbol : FSymbols)
        Symbol.IsPlate ? DrawPlate(Painter, Symbol) : DrawSpring(Painter, Symbol, &Symbol == ActiveSymbol());
}

void THingeSketch::mousePressEvent(QMouseEvent* Event)
{
    const auto SquaredDistance = [Event](const THingeSpring& Symbol) {
        const QPoint Offset = Symbol.Circle - Event->pos();
        return QPoint::dotProduct(Offset, Offset);
    };
    const auto Nearest = std::ranges::min_element(FSymbols, {}, SquaredDistance);
    // Squares are compared with 64: an offset of (5, 6) gives 61 and hits, (6, 6) gives 72 and
    // misses. The test for the end comes first, as an empty sketch has no nearest symbol.
    if (Nearest == FSymbols.end() || SquaredDistance(*Nearest) > ClickRadius * ClickRadius)
        return;
    FActive = int(Nearest - FSymbols.begin());
    update();
    // Also sent when the active symbol is clicked again.
    Q_EMIT ActiveSymbolChanged();
}
