#pragma once

#include "catalogue/DisplayVocabulary.h"
#include "storage/quantities/ContourTypes.h"

#include <algorithm>
#include <span>

// For the display managers' tables: lists of quantities such as {{ctUx, ctUtot}, ctHeight}.

// The quantities from First to Last in the order of TContourType, or a single one.
struct TQuantityRange
{
    TContourType First, Last;

    constexpr TQuantityRange(TContourType Only) : First(Only), Last(Only) {}
    constexpr TQuantityRange(TContourType From, TContourType To) : First(From), Last(To) {}
};
using TQuantityRanges = std::initializer_list<TQuantityRange>;

inline bool IsAmong(TContourType Quantity, TQuantityRanges Ranges)
{
    return std::ranges::any_of(Ranges, [&](const TQuantityRange& Range) {
        return Quantity >= Range.First && Quantity <= Range.Last;
    });
}

// The plot types that a view offers, and the one it falls back to.
struct TPlotTypeOffer
{
    TPlotTypes PlotTypes{};
    TPlotType Default = ptNone;
};

struct TPlotTypeRule
{
    TQuantityRanges Quantities;
    TPlotTypeOffer Offer;
};

// The offer of the first rule that lists the quantity.
inline TPlotTypeOffer OfferFor(TContourType Quantity, std::span<const TPlotTypeRule> Rules,
                               const TPlotTypeOffer& Otherwise)
{
    const auto Found = std::ranges::find_if(
        Rules, [&](const TPlotTypeRule& Rule) { return IsAmong(Quantity, Rule.Quantities); });
    return Found == Rules.end() ? Otherwise : Found->Offer;
}
