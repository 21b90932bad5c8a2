#pragma once

#include "visualization/settings/DisplayManager.h"

#include <span>

class TResultQuery;

// The values of a quantity at the nodes of every soil element, and their extremes.
class TSoilNodeValues
{
public:
    TSoilNodeValues(const TDataModel& Model, TContourType Quantity, const TResultQuery& Query);

    std::span<const double> OfElement(int Element) const
    {
        return std::span(FValues).subspan(std::size_t(Element) * FNodesPerElement, FNodesPerElement);
    }
    // Of the finite values in active soil to which the quantity applies. Of equal values the first counts.
    const TDisplayedRange& Range() const { return FRange; }

private:
    int FNodesPerElement;
    std::vector<double> FValues;
    TDisplayedRange FRange;
};
