#pragma once

#include "core/math/SvkPoint.h"

#include <array>
#include <initializer_list>
#include <optional>
#include <span>
#include <vector>

// A planar polygon in space. Up to eight points, enough for every mesh face, need no allocation.
class TPoly
{
public:
    TPoly() = default;
    TPoly(std::initializer_list<TSvkPoint> Points) : TPoly(std::span(Points.begin(), Points.size())) {}
    explicit TPoly(std::span<const TSvkPoint> Points);

    int Count() const { return FCount; }
    std::span<TSvkPoint> Points() { return {Data(), std::size_t(FCount)}; }
    std::span<const TSvkPoint> Points() const { return {Data(), std::size_t(FCount)}; }
    const TSvkPoint* begin() const { return Data(); }
    const TSvkPoint* end() const { return Data() + FCount; }
    TSvkPoint& operator[](int Index) { return Data()[Index]; }
    const TSvkPoint& operator[](int Index) const { return Data()[Index]; }
    // Grows the polygon with (0, 0, 0) points until Index exists; null for a negative index.
    TSvkPoint* GetItems(int Index);

    void Add(const TSvkPoint& Point);
    void RemoveLast();
    void Clear();
    void Reverse();
    // Drops each point that is identical to its cyclic predecessor; a single point is its own predecessor.
    void RemoveDuplicates();

    // The average of the points; (0, 0, 0) without points.
    TSvkPoint GetMidPoint() const;
    // The unit normal, oriented as TSvkPoint::TriNormal; nullopt if all points are collinear.
    std::optional<TSvkPoint> GetNormal() const;
    // The intersection of a line with the polygon's plane: nullopt without a normal, (0, 0, 0) if the line is
    // parallel to the plane.
    std::optional<TSvkPoint> IntersectPoint(const TSvkPoint& StartPoint, const TSvkPoint& Direction) const;

private:
    static constexpr int InPlaceCount = 8;

    TSvkPoint* Data() { return FMany.empty() ? FFew.data() : FMany.data(); }
    const TSvkPoint* Data() const { return FMany.empty() ? FFew.data() : FMany.data(); }
    void Resize(int Count);

    std::array<TSvkPoint, InPlaceCount> FFew;
    std::vector<TSvkPoint> FMany; // holds all points once there are more than eight
    int FCount = 0;
};
