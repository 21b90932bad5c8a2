/*
 * Compares, repairs and prints the local axes of structures. TestValid changes the axes if one
 * can't be used, so its result tells whether they are still the caller's own.
 */
#include "storage/quantities/StructureCoordSystem.h"

#include "core/math/Tolerances.h"
#include "core/text/LocalNumber.h"
#include "core/text/NumberText.h"

#include <QStringList>

// Compares each coordinate by itself, not the distance: with a tolerance of 0.001, points that
// differ by 0.001 in all three are equal though 0.0017 apart.
static bool AreClose(const TSvkPoint& A, const TSvkPoint& B, double Tolerance)
{
    // A difference of the tolerance itself counts as equal, also after rounding.
    const TSvkPoint Difference = A - B;
    const double Bound = Tolerance * (1 + 1e-12);
    return std::abs(Difference.X) <= Bound && std::abs(Difference.Y) <= Bound &&
           std::abs(Difference.Z) <= Bound;
}

bool TStructureCoordSystem::IsEqual(const TStructureCoordSystem& Other) const
{
    if (IsCircle != Other.IsCircle)
        return false;
    if (IsCircle)
        return AreClose(Location, Other.Location, 0.001);
    // Direction counts: an axis and its opposite differ.
    return AreClose(Axis1, Other.Axis1, 0.01) && AreClose(Axis2, Other.Axis2, 0.01) &&
           AreClose(Axis3, Other.Axis3, 0.01);
}

void TStructureCoordSystem::Normalize()
{
    Axis1.Normalize();
    Axis2.Normalize();
    Axis3.Normalize();
}

bool TStructureCoordSystem::TestValid()
{
    const auto IsUsable = [](const TSvkPoint& Axis) {
        return Axis.IsFinite() && Axis.GetSquaredLength() > MinDivisor;
    };
    // Looks only at each axis by itself, not at the angles between them. One bad axis replaces all
    // three, so that the set stays perpendicular.
    if (IsUsable(Axis1) && IsUsable(Axis2) && IsUsable(Axis3))
        return true;
    Axis1 = TSvkPoint::UnitX();
    Axis2 = TSvkPoint::UnitY();
    Axis3 = TSvkPoint::UnitZ();
    return false;
}

QString TStructureCoordSystem::ToString() const
{
    const auto Line = [](int Axis, const TSvkPoint& P) {
        return QStringLiteral("Axis%1: %2 %3 %4")
            .arg(Axis)
            .arg(FormatGeneral(P.X), FormatGeneral(P.Y), FormatGeneral(P.Z));
    };
    return QStringList{Line(1, Axis1), Line(2, Axis2), Line(3, Axis3)}.join(u'\n');
}
