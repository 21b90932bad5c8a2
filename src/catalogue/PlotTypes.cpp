/*
 * Keeps the facts of each plot type in one constant table and answers from it: facts by ordinal,
 * the set of types with a trait, and texts to and from names. The rows are written as a list and
 * copied at compile time into an array indexed by ordinal, where unused ordinals stay blank.
 * Lookups by ordinal use the array; searches by name or trait go through the list, which holds
 * only real plot types.
 */
#include "catalogue/PlotTypeFacts.h"
#include "core/text/Translate.h"

#include <algorithm>
#include <array>
#include <iterator>

namespace {

using enum TFilteredItems;
using T = TPlotTrait;
// Leaves out cuts: ptGradient and ptGradientWithLines use this group and have no ShadesCuts.
constexpr TBits<T> Shaded = {T::ShadesSoil, T::ShadesStructures};
// Separate from Shaded, since ptFilterShading takes it with ShadesSoil alone and so does not shade
// structures.
constexpr TBits<T> ShadedCuts = {T::ShadesCuts, T::IsFlatOnCuts};
// The two traits can part: ptSingleIsoArea has HasGradientLegend without IsGradient.
constexpr TBits<T> Gradient = {T::IsGradient, T::HasGradientLegend};
// The two plots of contour lines in the model do not use this group, so they lack HasContourLines.
constexpr TBits<T> Lines = {T::HasContourLines, T::HasLinesIn2D, T::IsFlatOnCuts};
// Has no length scale, so most rows must add one; ptColoredDistribution takes the group as it is
// and has a colour bar. ptDistributionPlane lists its traits itself, as it lacks OnStructuresIn2D.
constexpr TBits<T> Diagram = {T::IsDiagram, T::Scalable, T::OnStructuresIn2D};
// Added to Diagram, and brings the length scale along. Envelopes do not mark extremes, unlike
// ptDistribution.
constexpr TBits<T> Envelope = {T::IsEnvelope, T::HasLengthScale};
// ptGridGradientBoxes is inside the soil too but has no scale factor, so its row does not use this
// group.
constexpr TBits<T> Glyphs = {T::IsInsideSoil, T::Scalable};
// Goes with Glyphs in the four plots of principal directions. The two uncoloured ones add
// IsColorless; the coloured ones have a shading legend.
constexpr TBits<T> Directions = {T::HasDirections, T::HasStressPointValues, T::OnStructuresIn2D};

// One row per plot type: name, caption, picture, legend, what filters hide, traits.
// clang-format off
#define P(Name) Name, #Name
// P writes the enumerator and its spelling, so renaming an enumerator also changes the identifier
// that stored views depend on. Trailing fields may be left out, as for ptPlasticPoints, which
// filters nothing and has no traits. The assertion below checks only that the last row has the
// last ordinal: a row forgotten in the middle would leave a blank place, not an error.
constexpr TPlotTypeFacts PlotTypeTable[] = {
    {P(ptNone), "None", "plot-none", lmDistance, AnyElements, {T::Scalable, T::HasLengthScale, T::IsFlatOnCuts}},
    {P(ptNodeArrows), "Arrows", "plot-arrows", lmDistance, Nodes, Glyphs + T::HasLengthScale + T::OnStructuresIn2D},
    {P(ptContourLines), "Contour lines", "plot-contour-lines", lmLines, Elements, Lines},
    {P(ptColorContourLines), "Coloured contour lines", "plot-color-contour-lines", lmColorLines, Elements,
     Lines + T::KeepsTypedLegend},
    {P(ptShadings), "Shadings", "plot-shadings", lmShading, Elements, Shaded + ShadedCuts + T::KeepsTypedLegend},
    {P(ptIsoAreas), "Iso surfaces", "plot-iso-surfaces", lmColorLines, Elements,
     {T::IsCutByLegend, T::KeepsTypedLegend, T::HasLinesIn2D, T::Only3D}},
    {P(ptGradient), "Gradient", "plot-gradient", lmShading, None, Shaded + Gradient + T::KeepsTypedLegend},
    {P(ptGradientWithLines), "Gradient with line", "plot-gradient-lines", lmShadingIso, None, Shaded + Gradient},
    {P(ptPrincipalDirectionsNoColour), "Principal directions", "plot-principal", lmDistance, StressPoints,
     Glyphs + Directions + T::IsColorless},
    {P(ptDeformationsPlane), "Deformations plane", "plot-deformations-plane", lmDistance, StructureElements,
     {T::Scalable, T::IsDeformation}},
    {P(ptDistributionPlane), "Distribution plane", "plot-distribution-plane", lmDistance, StructureElements,
     {T::Scalable, T::IsDiagram, T::MarksExtremes}},
    {P(ptDeformation), "Deformations", "plot-deformation", lmDistance, StructureElements,
     {T::Scalable, T::HasLengthScale, T::IsDeformation, T::OnStructuresIn2D}},
    {P(ptDistribution), "Distribution", "plot-distribution", lmDistance, StructureElements,
     Diagram + T::HasLengthScale + T::MarksExtremes},
    {P(ptDistributionOpen), "Wireframe distribution", "plot-distribution-open", lmDistance, StructureElements,
     Diagram + T::HasLengthScale + T::MarksExtremes},
    {P(ptStressPointColoring), "Stress point coloring", "plot-stress-points", lmShading, StressPoints,
     {T::KeepsTypedLegend, T::HasStressPointValues}},
    {P(ptShrinkShading), "Shading in model", "plot-shrink-shadings", lmShading, Elements,
     {T::ShadesSoil, T::KeepsTypedLegend, T::Only3D}},
    {P(ptShrinkContourLines), "Contour lines in model", "plot-shrink-lines", lmLines, None, T::Only3D},
    {P(ptShrinkColorContourLines), "Coloured contour lines in model", "plot-shrink-color-lines", lmColorLines, None,
     {T::KeepsTypedLegend, T::Only3D}},
    {P(ptSoilFill), "Colour soil", "plot-soil-fill", lmShading, Elements, T::IsCutByLegend},
    {P(ptGridPrincipalBoxes), "Principal boxes", "plot-grid-color-principal", lmShading, None,
     Glyphs + T::IsOnGrid + T::OnStructuresIn2D},
    {P(ptGridGradientBoxes), "Grid gradient boxes", "plot-grid-boxes", lmShading, None,
     {T::HasLengthScale, T::IsInsideSoil, T::IsOnGrid}},
    {P(ptGridArrows), "Grid arrows", "plot-grid-arrows", lmDistance, None, Glyphs + T::HasLengthScale + T::IsOnGrid},
    {P(ptPlasticPoints), "Plastic points", "plot-plastic-points", lmDistance},
    {P(ptCenterPrincipalDirectionsNoColour), "Center principal directions", "plot-center-principal", lmDistance, None,
     Glyphs + Directions + T::IsColorless + T::IsAtCenters},
    {P(ptNodeLabels), "Node labels", "plot-node-labels", lmDistance, Nodes, {T::OnStructuresIn2D, T::OnlyInList}},
    {P(ptStressPointLabels), "Stress point labels", "plot-stress-point-labels", lmDistance, StressPoints,
     {T::HasStressPointValues, T::OnlyInList}},
    {P(ptGridGradientGlyphs), "Grid gradient glyphs", "plot-grid-glyphs", lmShading, None,
     Glyphs + T::HasLengthScale + T::IsOnGrid},
    {P(ptGridDirGlyphs), "Grid directory glyphs", "plot-grid-direction-glyphs", lmDistance, None,
     Glyphs + T::HasLengthScale + T::IsOnGrid},
    {P(ptSingleIsoArea), "Iso surface", "plot-iso-surface", lmShadingIso, None,
     {T::HasGradientLegend, T::IsCutByLegend, T::KeepsTypedLegend, T::Only3D}},
    {P(ptStressPointArrows), "Arrows", "plot-stress-point-arrows", lmDistance, StressPoints,
     Glyphs + T::HasLengthScale + T::HasStressPointValues + T::OnStructuresIn2D},
    {P(ptPrincipalDirections), "Coloured Principal directions", "plot-color-principal", lmShading, StressPoints,
     Glyphs + Directions},
    {P(ptCenterPrincipalDirections), "Coloured center principal directions", "plot-color-center-principal", lmShading, None,
     Glyphs + Directions + T::IsAtCenters},
    {P(ptGridPrincipalBoxesNoColour), "Grid principal boxes", "plot-grid-principal", lmDistance, None,
     Glyphs + T::IsColorless + T::IsOnGrid + T::OnStructuresIn2D},
    {P(ptFilterShading), "Shadings with cutoff value", "plot-cutoff-shadings", lmQuality, None,
     ShadedCuts + T::ShadesSoil + T::IsCutByLegend},
    {P(ptDistributionEnvelope), "Distribution envelope", "plot-envelope", lmDistance, StructureElements,
     Diagram + Envelope},
    {P(ptDistributionEnvelopeOpen), "Wireframe distribution envelope", "plot-envelope-open", lmDistance, StructureElements,
     Diagram + Envelope},
    // Stored views know it by an empty name.
    {ptColoredDistribution, "", "Colored distribution", "plot-color-distribution", lmShading, StructureElements,
     Diagram},
};
#undef P
// clang-format on
static_assert(std::rbegin(PlotTypeTable)->PlotType == PlotTypeCount - 1);

// Puts each row at the place of its ordinal, so FactsOf needs no search: ptPlasticPoints is the
// 23rd row but lands at index 24.
constexpr auto PlotTypes = [] {
    // Every element starts with the default member values. Places 22 and 23 get no row and keep
    // them.
    std::array<TPlotTypeFacts, PlotTypeCount> Result;
    for (const TPlotTypeFacts& PlotType : PlotTypeTable)
        Result[PlotType.PlotType] = PlotType;
    return Result;
}();

} // namespace

// The reference is to constant static data and may be kept. For an unused ordinal the PlotType in
// the result is ptNone, not the one asked for.
const TPlotTypeFacts& FactsOf(TPlotType PlotType)
{
    // Static, because a reference to it is returned. It serves ordinals from 39 up; 22 and 23 are
    // found blank in the array.
    static constexpr TPlotTypeFacts Unused;
    return PlotType < PlotTypeCount ? PlotTypes[PlotType] : Unused;
}

// Computed anew on each call. OnlyInList, for example, gives ptNodeLabels and ptStressPointLabels.
TPlotTypes PlotTypesWith(TPlotTrait Trait)
{
    TPlotTypes Result;
    for (const TPlotTypeFacts& PlotType : PlotTypeTable)
        if (PlotType.Traits.Has(Trait))
            Result.Include(PlotType.PlotType);
    return Result;
}

QString CaptionOf(TPlotType PlotType)
{
    return TranslateText(FactsOf(PlotType).Caption);
}

// An unused ordinal gives an empty text, and so does ptColoredDistribution.
QString IdentifierOf(TPlotType PlotType)
{
    return FactsOf(PlotType).Identifier;
}

// Searches the list and not the array, because an empty name has to find ptColoredDistribution: in
// the array the blank place 22 would match first and give ptNone.
TPlotType PlotTypeFromName(const QString& Name)
{
    const auto Found = std::ranges::find_if(PlotTypeTable, [&](const TPlotTypeFacts& PlotType) {
        return Name.compare(QLatin1String(PlotType.Identifier), Qt::CaseInsensitive) == 0;
    });
    return Found == std::end(PlotTypeTable) ? ptNone : Found->PlotType;
}
