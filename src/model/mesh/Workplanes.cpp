/*
 * Keeps a sorted list of distinct levels, and collects the elements that touch a level by testing
 * each one in the mesh.
 */
#include "model/mesh/Workplanes.h"

#include "model/mesh/SoilElem.h"

#include <algorithm>
#include <cmath>

TWorkplanes::TWorkplanes(std::vector<double> Levels) : FLevels(std::move(Levels))
{
    // Must come before sorting: NaN has no place in an order.
    std::erase_if(FLevels, [](double Level) { return !std::isfinite(Level); });
    std::ranges::sort(FLevels);
    // Sorted levels make B - A non-negative: 1 and 1.000001 merge, 1 and 1.1 do not.
    const auto Same = std::ranges::unique(FLevels, [](double A, double B) { return B - A < Tolerance; });
    FLevels.erase(Same.begin(), Same.end());
}

int TWorkplanes::FindAt(double Y) const
{
    const auto Found =
        std::ranges::find_if(FLevels, [=](double Level) { return std::abs(Level - Y) < Tolerance; });
    return Found == FLevels.end() ? -1 : int(Found - FLevels.begin());
}

std::vector<int> SoilElementsOfWorkplane(const TMesh& Mesh, double Level, bool IsIncludingInactive)
{
    // Two lists keep index order within each side of the level.
    std::vector<int> Above, Below;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element) {
        if (!IsIncludingInactive && !Mesh.IsActive(Element))
            continue;
        const TWorkplanePos Position = Mesh.Element(Element).TestOnWorkplane(Level);
        if (Position != wppNotOnWorkplane)
            (Position == wppAboveWorkplane ? Above : Below).push_back(Element);
    }
    Above.insert(Above.end(), Below.begin(), Below.end());
    return Above;
}
