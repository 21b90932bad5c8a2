/*
 * Stores the arrows of a field in two parallel arrays, one with start point, colour and length,
 * the other with unit directions, so both must grow together and in the same order. Places are
 * floats relative to the set's origin, while the bounding box holds absolute points. Arrow() joins
 * the two arrays again into a full record.
 */
#include "render/scene/ArrowSet.h"

#include <cmath>

void TPlotRecArrows::Add(const TSvkPoint& StartPoint, const TSvkPoint& EndPoint, TColor Color)
{
    const TSvkPoint Vector = EndPoint - StartPoint;
    const double Length = Vector.GetLength();
    // The length is tested as a float, so 1e-50, which is a valid double but turns into 0 as a
    // float, is dropped too.
    if (!std::isnormal(float(Length)))
        return;
    FInstances.emplace_back(StartPoint - FOrigin, Color, Length);
    FDirections.push_back({float(Vector.X / Length), float(Vector.Y / Length), float(Vector.Z / Length)});
    FBox.ExpandToContain(StartPoint);
    FBox.ExpandToContain(EndPoint);
}

void TPlotRecArrows::Append(const TPlotRecArrows& Other)
{
    // A place 5 away from an origin at 100 becomes 65 when this set's origin is at 40.
    const TSvkPoint Shift = Other.FOrigin - FOrigin;
    for (TSymbolInstance Instance : Other.FInstances) {
        Instance.X = float(Instance.X + Shift.X);
        Instance.Y = float(Instance.Y + Shift.Y);
        Instance.Z = float(Instance.Z + Shift.Z);
        FInstances.push_back(Instance);
    }
    FDirections.insert(FDirections.end(), Other.FDirections.begin(), Other.FDirections.end());
    Other.ExpandBoundingBox(FBox);
}

void TPlotRecArrows::ExpandBoundingBox(TBox& Box) const
{
    if (FBox.IsEmpty())
        return;
    Box.ExpandToContain(FBox.Min);
    Box.ExpandToContain(FBox.Max);
}

TSvkPoint TPlotRecArrows::Direction(int Index) const
{
    Q_ASSERT(Index >= 0 && Index < Count());
    const auto [X, Y, Z] = FDirections[Index];
    return {X, Y, Z};
}

TPlotRecArrow TPlotRecArrows::Arrow(int Index) const
{
    const TSvkPoint Unit = Direction(Index);
    const TSymbolInstance& Instance = FInstances[Index];
    TPlotRecArrow Arrow;
    static_cast<TPlotRec&>(Arrow) = *this;
    Arrow.Color = Instance.Color();
    Arrow.StartPoint = FOrigin + Instance.Place();
    Arrow.EndPoint = Arrow.StartPoint + Instance.RelativeSize * Unit;
    return Arrow;
}
