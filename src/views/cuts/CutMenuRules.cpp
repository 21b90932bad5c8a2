/*
 * Supplies the table of rules that fit the menus to a view of a cut through the soil. A rule joins
 * a stage, an effect and a list of items, and some add a condition on the menu facts. An item may
 * appear at several stages: mnuDeformations first depends on whether it has results, and is later
 * switched off while the view shows none.
 */
#include "views/cuts/CutMenuRules.h"

std::span<const TMenuRule> CutMenuRules()
{
    using namespace MenuConditions;
    using enum TMenuStage;
    using enum TMenuRule::TEffect;

    // clang-format off
    const TViewMenuItems OnlyInModel{mnuDisplayElementDeformationContours, mnuWorkplanes, mnuCrossSection,
        mnuDiagonalCrossSection, mnuHorizontalCrossSection, mnuDistanceMeasurement, mnuFilter, mnuDisplayFixities,
        mnuDisplayElementNumbers, mnuShowSelectionLabels, mnuDisplayMaterialSetNumbers,
        mnuDisplayStructureMaterialSetNumbers, mnuDisplayGroupClusters, mnuDisplayClusterNumbers,
        mnuClusterSubclusterNumbers};

    // The table is static because the returned span merely refers to it; a plain local array would
    // be gone when the function returns. It is built on the first call and shared by later ones.
    static const TMenuRule Rules[] = {
        {AdjustMenuToCurrentView, OnExactlyIf, {mnuDeformations}, HasResults<mnuDeformations>},
        {AdjustMenuToCurrentView, Off, OnlyInModel},
        {AdjustMenuToCurrentView, Off, {mnuStructureForces, mnuInterfaceStresses, mnuStructureAxes, mnuForces,
            mnuLineCrossSection, mnuSelectPointsForCurves, mnuCurvesManager, mnuSpringForces, mnuFixedAnchors,
            mnuNodeToNodeAnchors, mnuWells, mnuDrains, mnuDisplayHinges, mnuFrames}},

        {AdaptMenuTo3DV, Off, {mnuCSCurve}},
        {AdaptMenuTo2D, Off, {mnuDisplayPhreaticLevel, mnuDisplayFrostLine, mnuShowWholeStructures,
            mnuDisplayInputNodes, mnuDisplayElementContours, mnuCrosssectionStructures}},

        {UpdateMenuEnabling, Off, {mnuDeformations}, [](const auto& F) { return !F.ShowsResults(); }},
        {UpdateMenuEnabling, Disable, {mnuScanLine}, [](const auto& F) { return !F.CanDisplayScanline; }},
        {UpdateMenuEnabling, Disable, {mnuDisplayMaterials}, [](const auto& F) { return F.PlotType == ptShadings; }},
        {UpdateMenuEnabling, EnabledExactlyIf, {mnuCrosssectionStructures}, Holds<&TMenuFacts::HasSelection>},

        // The last shared rules enable some of them again.
        {UpdateFlagMenuChecks, Off, OnlyInModel},
    };
    // clang-format on
    return Rules;
}
