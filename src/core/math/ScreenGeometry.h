#pragma once

#include <QLineF>
#include <QRect>

#include <optional>

// What the mouse is near to, in pixels.

bool NearPoint(QPoint P, QPoint Point);

// How far P is from the line through A and B: positive on the right of the way from A to B.
// IsNear also asks that it is beside the piece between them; a line without length is never near.
struct TNearLine
{
    bool IsNear;
    double Distance;
};
TNearLine NearLine(QPoint P, QPoint A, QPoint B);

// The piece of a line that lies in a rectangle; nothing when there is none.
std::optional<QLineF> ClipLine(const QLineF& Line, const QRectF& Rectangle);
