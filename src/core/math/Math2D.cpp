/*
 * Finds a circle's centre by going from the middle of AB along its bisector to that of BC.
 */
#include "core/math/Math2D.h"

#include "core/math/Tolerances.h"

std::optional<TSvkPoint> TMath2D::ComputeCircleMidpoint(const TSvkPoint& A, const TSvkPoint& B,
                                                        const TSvkPoint& C)
{
    const double Chord = std::hypot(C.X - A.X, C.Y - A.Y);
    const double Scale = Chord < MinDivisor ? 1 : Chord;
    const double U = (C.X - B.X) * (B.Y - A.Y) - (A.X - B.X) * (B.Y - C.Y);
    // The quotient is B's distance from line AC relative to the chord, independent of scale.
    if (std::abs(U) / (Scale * Scale) <= 1e-4)
        return std::nullopt;
    const double S = ((C.X - B.X) * (C.X - A.X) / 2 - (B.Y - C.Y) * (C.Y - A.Y) / 2) / U;
    return TSvkPoint{(A.X + B.X) / 2 + S * (B.Y - A.Y), (A.Y + B.Y) / 2 + S * (A.X - B.X), B.Z};
}
