/*
 * Decides whether the mouse is near a point or segment and cuts lines to a rectangle, by plain
 * arithmetic without shared state.
 */
#include "core/math/ScreenGeometry.h"

#include <algorithm>
#include <cmath>

bool NearPoint(QPoint P, QPoint Point)
{
    return std::hypot(P.x() - Point.x(), P.y() - Point.y()) <= 8;
}

TNearLine NearLine(QPoint P, QPoint A, QPoint B)
{
    const QPointF Line = B - A, Offset = P - A;
    const double Length = std::hypot(Line.x(), Line.y());
    if (Length == 0)
        return {false, std::hypot(Offset.x(), Offset.y())};
    // The cross product over the length is the offset across the line; Foot is the position along
    // it, 0 at A and 1 at B. A (0, 0), B (10, 0), P (5, 3) give 3 and 0.5.
    const double Distance = (Line.x() * Offset.y() - Line.y() * Offset.x()) / Length;
    const double Foot = QPointF::dotProduct(Line, Offset) / (Length * Length);
    return {std::abs(Distance) < 5 && Foot > -0.0001 && Foot < 1.0001, Distance};
}

std::optional<QLineF> ClipLine(const QLineF& Line, const QRectF& Rectangle)
{
    // Each edge cuts the line's parameter to a smaller range.
    double First = 0, Last = 1;
    const auto Cut = [&](double Speed, double Room) {
        if (Speed < 0)
            First = std::max(First, Room / Speed);
        else if (Speed > 0)
            Last = std::min(Last, Room / Speed);
        // A line parallel to an edge has no crossing to divide by; it survives only on the inner
        // side.
        return Speed != 0 || Room >= 0;
    };
    if (!Cut(-Line.dx(), Line.x1() - Rectangle.left()) || !Cut(Line.dx(), Rectangle.right() - Line.x1()) ||
        !Cut(-Line.dy(), Line.y1() - Rectangle.top()) || !Cut(Line.dy(), Rectangle.bottom() - Line.y1()) ||
        First > Last)
        return {};
    return QLineF(Line.pointAt(First), Line.pointAt(Last));
}
