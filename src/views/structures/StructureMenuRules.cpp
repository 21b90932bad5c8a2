/*
 * Builds the two rule tables that switch off or disable menu items in views of structures. Both
 * start from CommonRules, whose conditions read the shown structure types from the menu facts; the
 * table for structures on a cut adds one more rule. Each table is built on the first call and
 * lives until the program ends, so the returned spans stay valid.
 */
#include "views/structures/StructureMenuRules.h"

namespace {

using enum TMenuStage;
using enum TMenuRule::TEffect;

const TViewMenuItems CutTools{mnuCrossSection, mnuDiagonalCrossSection, mnuHorizontalCrossSection};
const TViewMenuItems Contours{mnuDisplayElementContours, mnuDisplayElementDeformationContours};
const TViewMenuItems Numberings{mnuDisplayElementNumbers, mnuDisplayMaterialSetNumbers,
                                mnuDisplayStructureMaterialSetNumbers, mnuDisplayGroupClusters};

bool ShowsInterfaces(const TMenuFacts& Facts)
{
    return Facts.ShownStructures.Has(esInterface);
}

// In 2D the answer is always yes. In 3D one listed type is enough: esBeam shown together with
// esInterface still counts as lines.
bool ShowsLines(const TMenuFacts& Facts)
{
    return !Facts.Is3D ||
           Facts.ShownStructures.Intersects({esBeam, esHeatpipe, esEmbeddedPile, esVolumePile,
                                             esNodeToNodeAnchor, esAnchorGroutBody, esEmbeddedPileRow});
}

std::vector<TMenuRule> CommonRules()
{
    // clang-format off
    std::vector<TMenuRule> Rules{
        {AdjustMenuToCurrentView, Off, {mnuCSCurve, mnuLineCrossSection, mnuShowWholeStructures,
            mnuShowStructureonCrossSection, mnuClusterSubclusterNumbers, mnuForces, mnuStresses, mnuDisplayHinges,
            mnuCrosssectionStructures}},
        {AdjustMenuToCurrentView, Off, {mnuStructureForces}, ShowsInterfaces},
        {AdjustMenuToCurrentView, Off, {mnuInterfaceStresses}, [](const auto& F) { return !ShowsInterfaces(F); }},
        {AdjustMenuToCurrentView, Off, {mnuDeformations, mnuStructureForces, mnuInterfaceStresses},
         [](const auto& F) { return !F.ShowsResults(); }},
    };
    // A rule names a single stage, so the same four rules are added once for each of these stages.
    for (const TMenuStage Stage : {AdaptMenuTo2D, AdaptMenuTo3DK, AdaptMenuToMerla, AdaptMenuToComplete})
        Rules.insert(Rules.end(), {
            {Stage, Off, {mnuWorkplanes, mnuDistanceMeasurement, mnuDisplayPhreaticLevel, mnuDisplayFrostLine,
                          mnuDisplayClusterNumbers}},
            {Stage, Off, CutTools | Contours | Numberings, ShowsLines},
            {Stage, Off, {mnuDisplayMaterials}, ShowsLines},
            {Stage, Disable, {mnuLegend}, [](const auto& F) { return ShowsLines(F) && !F.CanDisplayLegend; }}});
    // clang-format on
    return Rules;
}

} // namespace

std::span<const TMenuRule> StructureMenuRules()
{
    static const std::vector<TMenuRule> Rules = CommonRules();
    return Rules;
}

std::span<const TMenuRule> CSStructureMenuRules()
{
    static const std::vector<TMenuRule> Rules = [] {
        std::vector<TMenuRule> Result = CommonRules();
        // This rule has no condition. In a 3D view without line structures the common rules leave
        // the cut, contour and numbering items alone, but here they go off as well.
        Result.push_back({AdjustMenuToCurrentView, Off,
                          CutTools | Contours | Numberings | TViewMenuItems{mnuDisplayFixities, mnuFilter}});
        return Result;
    }();
    return Rules;
}
