#include "widgets/chart/SeriesGeometry.h"

namespace {

using TPolyline = TSeriesGeometry::TPolyline;

// More markers than this are drawn only while they stand apart.
constexpr std::size_t FewMarkers = 100;
constexpr std::size_t FewPoints = 3000;

// The sides of Box that Point lies beyond, one bit each.
unsigned Outside(const QPointF& Point, const QRectF& Box)
{
    return unsigned(Point.x() < Box.left()) | unsigned(Point.x() > Box.right()) << 1 |
           unsigned(Point.y() < Box.top()) << 2 | unsigned(Point.y() > Box.bottom()) << 3;
}

// Moves Point along the line to Other onto the border of Box; false when the line misses it. After a deep
// zoom the ends lie far beyond the coordinates that QPainter can handle.
bool MoveInside(QPointF& Point, const QPointF& Other, const QRectF& Box)
{
    if (const double X = std::clamp(Point.x(), Box.left(), Box.right()); X != Point.x())
        Point = {X, Other.y() + (Point.y() - Other.y()) * ((X - Other.x()) / (Point.x() - Other.x()))};
    if (Outside(Point, Box) & Outside(Other, Box))
        return false;
    if (const double Y = std::clamp(Point.y(), Box.top(), Box.bottom()); Y != Point.y())
        Point = {Other.x() + (Point.x() - Other.x()) * ((Y - Other.y()) / (Point.y() - Other.y())), Y};
    return Outside(Point, Box) == 0;
}

// Of each run of points within one pixel column (or row) only the first, the last and the two extremes
// matter.
template <qreal (QPointF::*Across)() const, qreal (QPointF::*Along)() const>
void Reduce(TPolyline& Line, double DevicePixel)
{
    std::size_t Kept = 0;
    for (std::size_t First = 0, End; First < Line.size(); First = End) {
        const double Start = std::floor((Line[First].*Across)() / DevicePixel) * DevicePixel;
        std::size_t Low = First, High = First;
        for (End = First + 1; End < Line.size(); ++End) {
            if (const double Offset = (Line[End].*Across)() - Start; Offset < 0 || Offset >= DevicePixel)
                break;
            if ((Line[End].*Along)() < (Line[Low].*Along)())
                Low = End;
            if ((Line[End].*Along)() > (Line[High].*Along)())
                High = End;
        }
        std::size_t Previous = End;
        for (const std::size_t Index : {First, std::min(Low, High), std::max(Low, High), End - 1})
            if (std::exchange(Previous, Index) != Index)
                Line[Kept++] = Line[Index];
    }
    Line.resize(Kept);
}

// One point per cell of half a marker's size: the others would be hidden.
void DropCoveredMarkers(std::vector<QPointF>& Markers, const QRectF& Box)
{
    constexpr double Cell = ChartMarkerSize / 2;
    const auto Columns = std::size_t(Box.width() / Cell) + 1;
    std::vector<bool> Taken(Columns * (std::size_t(Box.height() / Cell) + 1));
    std::erase_if(Markers, [&](const QPointF& Point) {
        const QPointF Place = (Point - Box.topLeft()) / Cell;
        auto IsTaken = Taken[std::size_t(Place.y()) * Columns + std::size_t(Place.x())];
        const bool Covered = IsTaken;
        IsTaken = true;
        return Covered;
    });
}

} // namespace

TSeriesGeometry::TSeriesGeometry(const TChartSeries& Series, const TChartLayout& Layout, double DevicePixel)
{
    const QRectF Box = Layout.Plot + (QMarginsF() + ChartMarkerSize);
    const QRectF MarkerBox = Layout.Plot + (QMarginsF() + 0.5);
    const std::vector<QPointF>& Points = Series.Points;
    const bool HasLine = Series.LineStyle != Qt::NoPen, HasMarkers = Series.Marker != TChartMarker::None;

    std::vector<QPointF> JoinedMarkers;
    QPointF Previous;
    bool HasPrevious = false, LineIsOpen = false;
    for (std::size_t Index = 0; Index < Points.size(); ++Index) {
        if (!IsPlottable(Points[Index])) {
            HasPrevious = LineIsOpen = false;
            continue;
        }
        const QPointF Pixel = Layout.ToPixel(Points[Index]);
        if (!Outside(Pixel, MarkerBox)) {
            if (!HasLine || !(HasPrevious || (Index + 1 < Points.size() && IsPlottable(Points[Index + 1]))))
                Markers.push_back(Pixel);
            else if (HasMarkers)
                JoinedMarkers.push_back(Pixel);
        }
        if (HasLine && HasPrevious) {
            QPointF From = Previous, To = Pixel;
            const unsigned FromSides = Outside(From, Box), ToSides = Outside(To, Box);
            const bool Visible =
                !(FromSides | ToSides) ||
                (!(FromSides & ToSides) && MoveInside(From, To, Box) && MoveInside(To, From, Box));
            if (Visible) {
                if (!LineIsOpen)
                    Lines.push_back({From});
                Lines.back().push_back(To);
            }
            LineIsOpen = Visible && !ToSides;
        }
        Previous = Pixel;
        HasPrevious = true;
    }

    for (TPolyline& Line : Lines) {
        // Whole pixels visibly flatten the top of an arc, so they are only for lines that need them.
        for (const double Cell : {DevicePixel / 8, DevicePixel}) {
            Reduce<&QPointF::x, &QPointF::y>(Line, Cell);
            Reduce<&QPointF::y, &QPointF::x>(Line, Cell);
            if (Line.size() <= FewPoints)
                break;
        }
        PointCount += Line.size();
        for (std::size_t Index = 1; Index < Line.size(); ++Index) {
            const QPointF Step = Line[Index] - Line[Index - 1];
            Length += std::sqrt(QPointF::dotProduct(Step, Step));
        }
    }
    const double Room = std::min(Length, 2 * (Box.width() + Box.height())) / ChartMarkerSize;
    if (JoinedMarkers.size() <= FewMarkers || double(JoinedMarkers.size()) <= Room)
        Markers.insert(Markers.end(), JoinedMarkers.begin(), JoinedMarkers.end());
    DropCoveredMarkers(Markers, Box);
}
