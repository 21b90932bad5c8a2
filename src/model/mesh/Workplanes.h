#pragma once

#include "model/mesh/Mesh.h"

// The horizontal planes on which a layered model was drawn, indexed from 0, lowest first.
class TWorkplanes
{
public:
    static constexpr double Tolerance = 1e-5; // planes and nodes this close lie on the same level

    TWorkplanes() = default;
    // Levels may be unsorted and contain duplicates.
    explicit TWorkplanes(std::vector<double> Levels);

    int Count() const { return int(FLevels.size()); }
    double Level(int Index) const { return FLevels.at(Index); }
    std::span<const double> Levels() const { return FLevels; }
    // Index of the plane at height Y, or -1.
    int FindAt(double Y) const;

private:
    std::vector<double> FLevels;
};

// Indices of the elements that touch a level from above, then of those from below.
std::vector<int> SoilElementsOfWorkplane(const TMesh& Mesh, double Level, bool IsIncludingInactive);
