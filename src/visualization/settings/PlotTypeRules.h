#pragma once

#include "catalogue/DisplayVocabulary.h"
#include "storage/quantities/QuantityRuns.h"

#include <algorithm>
#include <span>

// The plot types that a view offers, and the one it falls back to.
struct TPlotTypeOffer
{
    TPlotTypes PlotTypes{};
    TPlotType Default = ptNone;
};

struct TPlotTypeRule
{
    TQuantityRuns Quantities;
    TPlotTypeOffer Offer;
};

// The offer of the first rule that lists the quantity.
inline TPlotTypeOffer OfferFor(TContourType Quantity, std::span<const TPlotTypeRule> Rules,
                               const TPlotTypeOffer& Otherwise)
{
    const auto Found = std::ranges::find_if(
        Rules, [&](const TPlotTypeRule& Rule) { return IsIn(Quantity, Rule.Quantities); });
    return Found == Rules.end() ? Otherwise : Found->Offer;
}
