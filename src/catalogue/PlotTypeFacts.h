#pragma once

#include "catalogue/DisplayVocabulary.h"
#include "catalogue/LegendMode.h"
#include "core/Bits.h"

// What the program knows of each plot type: its row in PlotTypes.cpp.

// The items of a plot that filters can hide.
enum class TFilteredItems : std::uint8_t {
    None,
    AnyElements, // by their place only
    Elements,
    StructureElements, // in views of structures only
    Nodes,
    StressPoints
};

enum class TPlotTrait : std::uint8_t {
    // Lengths
    Scalable,       // has a scale factor
    HasLengthScale, // in a 2D view, in place of a legend

    // Colours
    ShadesSoil, // faces in the colours of their values
    ShadesStructures,
    ShadesCuts,
    IsGradient,        // shaded without steps
    HasGradientLegend, // also when it only marks the iso value
    IsColorless,       // glyphs that all have one colour
    IsCutByLegend,     // another range changes its shapes, not only its colours
    KeepsTypedLegend,  // in an animation

    // Contour lines
    HasContourLines, // which a scan line can label
    HasLinesIn2D,

    // Diagrams along structures and lines
    IsDiagram,
    MarksExtremes,
    IsEnvelope,
    IsDeformation,

    // Glyphs in the soil, whose faces are only outlined
    IsInsideSoil,
    IsOnGrid,
    HasDirections, // principal ones
    IsAtCenters,
    HasStressPointValues, // not those of nodes

    // Where it is offered
    Only3D,
    OnStructuresIn2D,
    IsFlatOnCuts, // without symbols on both sides of the plane
    OnlyInList    // without a button of its own
};

struct TPlotTypeFacts
{
    TPlotType PlotType = ptNone;
    const char* Identifier = "";
    const char* Caption = "";
    const char* Picture = "";
    TLegendMode LegendMode = lmDistance;
    TFilteredItems Filtered = TFilteredItems::None;
    TBits<TPlotTrait> Traits{};
};

// Any ordinal is allowed. An unused one has no texts and no traits.
const TPlotTypeFacts& FactsOf(TPlotType PlotType);

inline bool Is(TPlotType PlotType, TPlotTrait Trait)
{
    return FactsOf(PlotType).Traits.Has(Trait);
}
TPlotTypes PlotTypesWith(TPlotTrait Trait);
