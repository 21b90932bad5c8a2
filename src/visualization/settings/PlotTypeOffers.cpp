/*
 * Chooses the plot types that a view offers for a quantity, with the one to fall back to. The
 * facts of the quantity name a way of drawing, which picks a row of a constant table; the place
 * picks the column. A cell holds either an offer of its own or nothing, and nothing means that the
 * caller's former offer is returned. The offers are put together from shared sets at compile time,
 * and a static assertion ties the rows to the enumeration.
 */
#include "visualization/settings/PlotTypeOffers.h"

#include "storage/quantities/QuantityFacts.h"

#include <iterator>

namespace {

struct TOffer
{
    TBits<TPlotType> PlotTypes{};
    TPlotType Default = ptNone;
};
// Empty: the view keeps the plot types that it offered for the quantity before.
using TOfferOrFormer = std::optional<TOffer>;

constexpr TOfferOrFormer Former = std::nullopt;
// Not the same as Former: this has a value, an empty set with ptNone, so it replaces the former
// offer and leaves the view without plot types.
constexpr TOffer NoPlotTypes;

// In a model
constexpr TBits<TPlotType> Contours = {ptContourLines, ptShadings, ptIsoAreas};
constexpr TBits<TPlotType> Directions = {ptPrincipalDirectionsNoColour, ptCenterPrincipalDirectionsNoColour,
                                         ptPrincipalDirections, ptCenterPrincipalDirections};
constexpr TOffer NodeVector{Contours + ptNodeLabels + ptNodeArrows, ptShadings};
constexpr TOffer NodeScalar{Contours + ptNodeLabels, ptShadings};
constexpr TOffer PointScalar{Contours + ptStressPointLabels, ptShadings};
constexpr TOffer PointVector{Contours + ptStressPointLabels + ptStressPointArrows, ptShadings};
constexpr TOffer Principal{Contours + ptStressPointLabels + Directions, ptShadings};
constexpr TOffer OnlyDirections{Directions, ptCenterPrincipalDirectionsNoColour};
constexpr TOffer WithCutoff{ptFilterShading, ptFilterShading};
constexpr TOffer OnlyShadings{ptShadings, ptShadings};

// On structures
constexpr TBits<TPlotType> Envelopes = {ptDistributionEnvelope, ptDistributionEnvelopeOpen};
constexpr TBits<TPlotType> OpenOrLabels = {ptDistributionOpen, ptNodeLabels};
constexpr TOffer Planes{OpenOrLabels + ptDistributionPlane, ptDistributionPlane};
// Derived offers take over the set of an earlier one, so a plot type added to Planes also reaches
// the shaded and moved planes. The default isn't taken over and has to be stated anew.
constexpr TOffer PlanesWithEnvelope{Planes.PlotTypes + Envelopes, ptDistributionPlane};
constexpr TOffer ShadedPlanes{Planes.PlotTypes + TBits{ptContourLines, ptShadings}, ptDistributionPlane};
constexpr TOffer MovedPlanes{ShadedPlanes.PlotTypes + ptDeformationsPlane, ptDeformationsPlane};
constexpr TOffer MovedPlanesWithEnvelope{MovedPlanes.PlotTypes + Envelopes, ptDeformationsPlane};
constexpr TOffer Lines{OpenOrLabels + ptDistribution, ptDistribution};
constexpr TOffer MovedLines{Lines.PlotTypes + ptDeformation, ptDeformation};
constexpr TOffer MovedLinesWithEnvelope{MovedLines.PlotTypes + Envelopes, ptDeformation};

// On a cut through structures
constexpr TOffer Diagram{{ptDistribution, ptDistributionOpen}, ptDistribution};
constexpr TOffer MovedCut{Diagram.PlotTypes + ptDeformation, ptDeformation};
constexpr TOffer MovedCutWithEnvelope{MovedCut.PlotTypes + Envelopes, ptDeformation};

// One way of drawing, with a cell for each TPlotPlace. Cells left out of a row take the defaults
// here: {PointValue, PointScalar} offers Planes for both kinds of structure view and Diagram on a
// cut.
struct TRow
{
    TDrawnAs DrawnAs;
    TOfferOrFormer Model = Former;
    TOfferOrFormer Areas = Planes;
    TOfferOrFormer Lines = Planes;
    TOfferOrFormer Cut = Diagram;
};

// clang-format off
using enum TDrawnAs;
constexpr TRow Rows[] = { // in the order of the enumeration
    {Unlisted},

    {Motion,          NodeVector,     MovedPlanesWithEnvelope, MovedLinesWithEnvelope, MovedCutWithEnvelope},
    {PhaseMotion,     NodeVector,     MovedPlanesWithEnvelope, MovedLinesWithEnvelope, MovedCut},
    {StepMotion,      NodeVector,     MovedPlanes,             MovedLines,             MovedCut},
    {RelativeMotion,  Former,         MovedPlanes,             MovedLines,             MovedCut},
    {LocalMotion,     Former,         MovedPlanes,             MovedLines,             MovedCut},
    {Extreme,         NodeScalar,     ShadedPlanes,            Lines},
    {NodeValue,       NodeScalar},

    {PointValue,      PointScalar},
    {WaterValue,      PointScalar,    ShadedPlanes,            ShadedPlanes},
    {PorePressure,    Principal,      ShadedPlanes,            ShadedPlanes},
    {PressureExtreme, Principal},
    {PrincipalValue,  Principal},
    {PrincipalValues, OnlyDirections},
    {Flux,            PointVector},
    {HeatFlux,        PointVector,    Lines,                   Lines},

    {ElementQuality,  WithCutoff,     OnlyShadings,            OnlyShadings},
    {SoilQuality,     WithCutoff},
    {LineQuality,     Former,         OnlyShadings,            OnlyShadings},
    {ElementValue,    OnlyShadings,   OnlyShadings,            OnlyShadings},
    {SoilValue,       OnlyShadings},

    {InterfaceValue,  Former,         ShadedPlanes,            ShadedPlanes},
    {BeamForce,       Former,         Lines,                   Lines},
    {PlateForce,      Former,         ShadedPlanes,            Former},
    {Force2D,         Former,         PlanesWithEnvelope,      PlanesWithEnvelope},

    {Connectivity,    NoPlotTypes,    NoPlotTypes,             NoPlotTypes,            NoPlotTypes},
    {Nothing,         NoPlotTypes,    NoPlotTypes,             NoPlotTypes,            NoPlotTypes},
};
// clang-format on

constexpr bool IsComplete()
{
    for (int Index = 0; Index < int(std::size(Rows)); ++Index)
        if (int(Rows[Index].DrawnAs) != Index)
            return false;
    // The loop also passes when rows are missing at the end, so the count is compared too.
    return std::size(Rows) == DrawnAsCount;
}
static_assert(IsComplete());

} // namespace

TPlotTypeOffer OfferFor(TContourType Quantity, TPlotPlace Place, const TPlotTypeOffer& FormerOffer)
{
    // Indexed by the ordinal of TPlotPlace, so both must keep the same order.
    constexpr TOfferOrFormer TRow::*Columns[] = {&TRow::Model, &TRow::Areas, &TRow::Lines, &TRow::Cut};
    // For PlateForce, Areas gives ShadedPlanes, but Lines gives Former and so the offer that came
    // in.
    const TOfferOrFormer& Offer = Rows[int(FactsOf(Quantity).DrawnAs)].*Columns[int(Place)];
    // Tests whether the cell has a value, not whether its set is empty: NoPlotTypes passes and is
    // returned.
    return Offer ? TPlotTypeOffer{Offer->PlotTypes, Offer->Default} : FormerOffer;
}
