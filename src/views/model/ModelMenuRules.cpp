/*
 * Builds the table of menu rules for a model view. Each rule names a stage, an effect, the items
 * it applies to and, for some effects, a condition on the menu facts. The rules of a derived view
 * are appended after these, so their order in the result is fixed.
 */
#include "views/model/ModelMenuRules.h"

std::vector<TMenuRule> ModelMenuRules(std::initializer_list<TMenuRule> OfDerivedView)
{
    using namespace MenuConditions;
    using enum TMenuStage;
    using enum TMenuRule::TEffect;
    // Decides whether the filter can be used. With calculation results its visibility has a wider
    // condition: without soil, a 3D project still shows the item, but disabled, while a 2D project
    // hides it.
    constexpr auto HasSoil = Holds<&TMenuFacts::HasSoil>;
    const TViewMenuItems WaterLines{mnuDisplayPhreaticLevel, mnuDisplayFrostLine};
    // Enabled by project type in 3D, but switched on only in the two stages AdaptMenuToMerla and
    // AdaptMenuToComplete.
    const TViewMenuItems Explosion{mnuShrink, mnuExpand, mnuExplode, mnuImplode};

    // clang-format off
    std::vector<TMenuRule> Rules{
        {AdjustMenuToCurrentView, OnExactlyIf, {mnuDeformations}, HasResults<mnuDeformations>},
        {AdjustMenuToCurrentView, Off, {mnuStructureForces, mnuInterfaceStresses, mnuStructureAxes, mnuCSCurve,
            mnuCrossSectionHeight, mnuCrossSectionPoints, mnuShowWholeStructures, mnuShowStructureonCrossSection,
            mnuForces, mnuCrosssectionStructures}},

        {AdaptMenuToProjectType, OnExactlyIf, {mnuWorkplanes}, Holds<&TMenuFacts::HasWorkplanes>},
        {AdaptMenuToProjectType, Enable, Explosion, In3D}, // their keys work in every 3D project
        {AdaptMenuToMerla, On, Explosion},
        {AdaptMenuToComplete, On, Explosion},

        {AdaptMenuToDisplayGeneratedMesh, EnabledExactlyIf, {mnuFilter}, HasSoil},
        {AdaptMenuToDisplayGeneratedMesh, Off, WaterLines},

        {AdaptMenuToDisplayGeneratedMeshKNV2D, Off, WaterLines},
        {AdaptMenuToDisplayGeneratedMeshKNV2D, Off, {mnuDisplayClusterNumbers, mnuClusterSubclusterNumbers,
            mnuDisplayMaterialSetNumbers, mnuDisplayStructureMaterialSetNumbers, mnuDisplayGroupClusters,
            mnuDisplayFixities, mnuDisplayHinges, mnuShowSelectionLabels, mnuTable,
            mnuDisplayElementDeformationContours}},

        {AdaptMenuToDisplayPreview, EnabledExactlyIf, {mnuFilter}, HasSoil},

        {AdaptMenuToDisplayMeshPointSelection, EnabledExactlyIf, {mnuFilter}, HasSoil},
        {AdaptMenuToDisplayMeshPointSelection, Off, WaterLines},

        {AdaptMenuToDisplayCalculationResults, EnabledExactlyIf, {mnuFilter}, HasSoil},
        {AdaptMenuToDisplayCalculationResults, VisibleExactlyIf, {mnuFilter},
         [](const auto& F) { return F.HasSoil || F.Is3D; }},

        {UpdateMenuEnabling, Disable, {mnuScanLine}, In3D},
    };
    // clang-format on
    Rules.insert(Rules.end(), OfDerivedView);
    // Holds copies of the derived view's rules, so the initializer list need not outlive the call.
    return Rules;
}
