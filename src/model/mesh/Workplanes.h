#pragma once

#include "model/mesh/Mesh.h"

// The horizontal planes on which a layered model was drawn, from the lowest to the highest. A plane is named
// by its place in this order, from 0.
class TWorkplanes
{
public:
    static constexpr double Tolerance = 1e-5; // planes and nodes this close lie on the same level

    TWorkplanes() = default;
    // In any order; levels given twice make one plane.
    explicit TWorkplanes(std::vector<double> Levels);

    int Count() const { return int(FLevels.size()); }
    double Level(int Index) const { return FLevels.at(Index); }
    std::span<const double> Levels() const { return FLevels; }
    // The plane at a height, -1 when there is none. A node lies on the plane at its Y.
    int FindAt(double Y) const;
    // The nearest level that isn't below (above) a height; 1e100 when there is none.
    double LevelAbove(double Y) const;
    double LevelBelow(double Y) const;

private:
    std::vector<double> FLevels;
};

// Indices of the elements that touch a level from above, then of those from below.
std::vector<int> SoilElementsOfWorkplane(const TMesh& Mesh, double Level, bool IsIncludingInactive);
