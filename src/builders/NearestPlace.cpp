/*
 * Finds the closest point by offering candidates to a running minimum. The segment form of Try
 * reduces a segment to its closest point and hands that to the point form, which alone changes the
 * result. A face offers its three edges and, if the pick projects into it, the projection too.
 * With nothing to offer, Distance stays infinite.
 */
#include "builders/NearestPlace.h"

#include <algorithm>

namespace {

void TryFace(TNearestPlace& Nearest, const TSvkPoint& Picked, std::span<const TSvkPoint> At,
             const TFaceNodes& Face, std::span<const TLocalPos> Locations)
{
    // Not normalised: its squared length scales the weights below so that they add up to 1.
    const TSvkPoint Normal = TSvkPoint::CrossProd(At[Face[1]] - At[Face[0]], At[Face[2]] - At[Face[0]]);
    TSvkPoint Projected;
    TLocalPos Local;
    bool IsInside = true;
    for (int Corner = 0; Corner < 3; ++Corner) {
        const int Own = Face[Corner], Next = Face[(Corner + 1) % 3], Last = Face[(Corner + 2) % 3];
        // Share of the corner in the projected pick. For corners (0,0,0), (1,0,0), (0,1,0) and a
        // pick at (0.25,0.25,3) the weights are 0.5, 0.25 and 0.25. A negative one means outside.
        // A face without area gives NaN, which fails the test as well, so its edges alone count.
        const double Weight =
            TSvkPoint::InProd(Normal, TSvkPoint::CrossProd(At[Next] - Picked, At[Last] - Picked)) /
            Normal.GetSquaredLength();
        IsInside = IsInside && Weight >= 0;
        Projected += Weight * At[Own];
        Local = Local + Weight * Locations[Own];
        Nearest.Try(Picked, At[Own], Locations[Own], At[Next], Locations[Next]);
    }
    if (IsInside)
        Nearest.Try(Picked, Projected, Local);
}

} // namespace

TNearestPlace TNearestPlace::On(const TStructure& Structure, std::span<const TSvkPoint> At, bool HasFaces,
                                const TSvkPoint& Picked)
{
    if (HasFaces)
        return OnFaces({Structure.ShapeData()->Faces.begin(), Structure.ShapeData()->Faces.end()},
                       {Structure.ShapeData()->Locations.begin(), Structure.ShapeData()->Locations.end()}, At,
                       Picked);
    TNearestPlace Nearest;
    Nearest.Try(Picked, At[0], {});
    // Nodes count as evenly spaced: three get 0, 0.5 and 1. A single one never enters the loop.
    const double Step = 1.0 / double(At.size() - 1);
    for (std::size_t End = 1; End < At.size(); ++End)
        Nearest.Try(Picked, At[End - 1], {double(End - 1) * Step}, At[End], {double(End) * Step});
    return Nearest;
}

TNearestPlace TNearestPlace::OnFaces(std::span<const TFaceNodes> Faces, std::span<const TLocalPos> Locations,
                                     std::span<const TSvkPoint> At, const TSvkPoint& Picked)
{
    TNearestPlace Nearest;
    for (const TFaceNodes& Face : Faces)
        TryFace(Nearest, Picked, At, Face, Locations);
    return Nearest;
}

void TNearestPlace::Try(const TSvkPoint& Picked, const TSvkPoint& At, const TLocalPos& LocalAt)
{
    // A tie keeps the earlier candidate.
    if (const double Away = TSvkPoint::Distance(Picked, At); Away < Distance)
        *this = {LocalAt, Away, At};
}

void TNearestPlace::Try(const TSvkPoint& Picked, const TSvkPoint& A, const TLocalPos& LocalA,
                        const TSvkPoint& B, const TLocalPos& LocalB)
{
    const TSvkPoint Along = B - A;
    const double Share =
        A == B ? 0 : std::clamp(TSvkPoint::InProd(Picked - A, Along) / Along.GetSquaredLength(), 0.0, 1.0);
    Try(Picked, A + Share * Along, (1 - Share) * LocalA + Share * LocalB);
}
