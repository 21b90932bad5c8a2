#pragma once

#include "core/math/SvkPoint.h"

#include <array>
#include <optional>

class QRect;
class TRenderer;

// The part of the model that is seen through a rectangle of the screen, at any depth: the space between four
// side planes.
class TSelectionVolume
{
public:
    enum class TPlace : std::uint8_t { Inside, Outside, Crossing };

    // Rect is in pixels. Nullopt when the view has no valid camera.
    static std::optional<TSelectionVolume> Of(const TRenderer& Renderer, const QRect& Rect);

    bool Contains(const TSvkPoint& Point) const;
    // Whether all, none or some of the points lie inside. PointAt takes the indices 0 .. Count - 1.
    template <typename F> TPlace Classify(int Count, F PointAt) const
    {
        const bool IsFirstInside = Count > 0 && Contains(PointAt(0));
        for (int Index = 1; Index < Count; ++Index)
            if (Contains(PointAt(Index)) != IsFirstInside)
                return TPlace::Crossing;
        return IsFirstInside ? TPlace::Inside : TPlace::Outside;
    }
    // Whether the line from A to B passes through one of the four sides.
    bool IsCrossedBy(const TSvkPoint& A, const TSvkPoint& B) const;

private:
    static constexpr int SideCount = 4;

    // Negative on the inner side.
    double Distance(int Side, const TSvkPoint& Point) const;

    // Top, right, bottom, left: the planes Normal . x = Gamma
    std::array<TSvkPoint, SideCount> FSideNormals;
    std::array<double, SideCount> FSideGamma{};
};
