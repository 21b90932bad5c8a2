#pragma once

#include <QLineF>
#include <QRect>

#include <optional>

// Hit tests for the mouse, in pixels.

bool NearPoint(QPoint P, QPoint Point);

// Distance is the signed distance from P to the line through A and B, positive on the right looking from A to
// B. IsNear also requires P to be beside the segment, and is false if A equals B.
struct TNearLine
{
    bool IsNear;
    double Distance;
};
TNearLine NearLine(QPoint P, QPoint A, QPoint B);

// Clips a line to a rectangle; nullopt if nothing is left.
std::optional<QLineF> ClipLine(const QLineF& Line, const QRectF& Rectangle);
