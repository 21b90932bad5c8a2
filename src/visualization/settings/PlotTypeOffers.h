#pragma once

#include "catalogue/DisplayVocabulary.h"
#include "storage/quantities/ContourTypes.h"

// The plot types that a view offers, and the one it falls back to.
struct TPlotTypeOffer
{
    TPlotTypes PlotTypes{};
    TPlotType Default = ptNone;
};

enum class TPlotPlace : std::uint8_t {
    Model,
    Areas, // a structure view with walls, plates, interfaces or geogrids
    Lines, // one with other structures only
    Cut    // the structures on a cut
};

// What follows from the quantity alone. FormerOffer is what the view offered until now.
TPlotTypeOffer OfferFor(TContourType Quantity, TPlotPlace Place, const TPlotTypeOffer& FormerOffer);
