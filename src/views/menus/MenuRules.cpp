/*
 * Works out which menu items are visible and which are enabled, by running a list of rules over
 * two item sets. The constructor joins the shared rules and those of the view; Evaluate builds a
 * fresh state from the item table and calls Run for one stage after another. Run picks the rules
 * of its stage in list order, and Apply adds their items to the sets or removes them, so the last
 * rule to touch an item wins. Nothing is kept between evaluations except the rule list.
 */
#include "views/menus/MenuRules.h"

#include "visualization/settings/OfferedFlags.h"

namespace {

using namespace MenuConditions;
using enum TMenuStage;
using enum TMenuRule::TEffect;

// One match is enough: a project with only fsSurfaceDrain meets HasStructures<fsDrain,
// fsSurfaceDrain>. The types are template arguments because TCondition is a plain function
// pointer, which cannot carry captured values.
template <TStructureType... Types> bool HasStructures(const TMenuFacts& Facts)
{
    return Facts.Structures.Intersects({Types...});
}

template <TGeometryFlag... Flags> bool ShowsAny(const TMenuFacts& Facts)
{
    return Facts.GeometryFlags.Intersects({Flags...});
}

bool CanBeScaled(const TMenuFacts& Facts)
{
    return Facts.IsScalable && Facts.CallType != catWaterPreview && Facts.CallType != catMeshPointSelection;
}

bool ShowsPreview(const TMenuFacts& Facts)
{
    return Facts.ShowsResultsOrPreview() && !Facts.ShowsResults();
}

// A ptSorvik3DVarmon project passes without fsHeatpipe, other project types only with it. The rule
// that uses this has the effect On, so an unmet condition leaves the two items as they were.
bool HasHeatpipeResults(const TMenuFacts& Facts)
{
    return Facts.ShowsResults() &&
           (Facts.ProjectType == ptSorvik3DVarmon || HasStructures<fsHeatpipe>(Facts));
}

// Order matters only among rules of the same stage; Evaluate sets the order of the stages. A
// general rule stands before its exception: in UpdateMenuEnabling an active point selector enables
// mnuMeshPointSelection, and the ShowsPreview rule after it disables the item again. Swapped, a
// preview with an active selector would end with the item enabled.
std::vector<TMenuRule> SharedRules()
{
    const TViewMenuItems ForceViews{mnuForcesView, mnuSoilStructureForces};
    const TViewMenuItems CutsIn3D{mnuHorizontalCrossSection, mnuDiagonalCrossSection, mnuLineCrossSection};
    const TViewMenuItems StoredViews{mnuSaveView, mnuShowSavedViews};
    const TViewMenuItems LegendAndTitle{mnuLegendSettings, mnuTitle, mnuLegend};
    // Off is not final for both halves of the state: after it, UpdateModelTableMenus enables
    // mnuWells again if the project has fsWell, but leaves it hidden.
    const TViewMenuItems NeedResults = StoredViews | TViewMenuItems{mnuSelectPointsForCurves,
                                                                    mnuCurvesManager,
                                                                    mnuNodeToNodeAnchors,
                                                                    mnuSpringForces,
                                                                    mnuFixedAnchors,
                                                                    mnuDrains,
                                                                    mnuWells};
    const TViewMenuItems NotInFlatMesh{mnuViewpoint, mnuFilter, mnuCrossSection};

    // clang-format off
    return {
        {AdjustMenuToCurrentView, On, {mnuDeformations}, HasResults<mnuDeformations>},
        {AdjustMenuToCurrentView, On, {mnuStructureForces}, HasResults<mnuStructureForces>},
        {AdjustMenuToCurrentView, On, {mnuInterfaceStresses}, HasResults<mnuInterfaceStresses>},
        {AdjustMenuToCurrentView, On, {mnuStresses}, HasResults<mnuStresses>},

        {AdaptMenuToProjectType, Off, {mnuRemoveAnnotations}},

        {AdaptMenuTo3DK, Off, ForceViews},
        {AdaptMenuTo3DK, Off, {mnuFixedAnchors, mnuNodeToNodeAnchors, mnuDrains, mnuWells}},

        {AdaptMenuTo3DV, Off, {mnuSpringForces, mnuFixedAnchors, mnuNodeToNodeAnchors, mnuDrains, mnuWells}},

        {AdaptMenuToMerla, Off, ForceViews},
        {AdaptMenuToMerla, Off, {mnuFixedAnchors, mnuDrains, mnuWells}},

        {AdaptMenuToComplete, Off, ForceViews},
        {AdaptMenuToComplete, Off, {mnuFixedAnchors}},
        {AdaptMenuToComplete, OnExactlyIf, {mnuFrames}, Holds<&TMenuFacts::HasFrames>},

        {AdaptMenuTo2D, On, {mnuSoilStructureForces, mnuRemoveAnnotations}},
        {AdaptMenuTo2D, Off, {mnuSpringForces, mnuFilter, mnuViewpoint, mnuWorkplanes}},
        {AdaptMenuTo2D, Off, CutsIn3D},
        {AdaptMenuTo2D, OnExactlyIf, {mnuForcesView}, [](const auto& F) { return F.ProjectType != ptSorvik2DFlow; }},
        {AdaptMenuTo2D, VisibleExactlyIf, {mnuDeformations}, [](const auto& F) { return F.ShowsResults(); }},

        {AdaptMenuToDisplayGeneratedMesh, Off, NeedResults | ForceViews},
        {AdaptMenuToDisplayGeneratedMesh, Off, {mnuScanLine, mnuMeshPointSelection, mnuDisplayHinges, mnuStresses}},
        {AdaptMenuToDisplayGeneratedMesh, Off, {mnuDisplayFixities}, In3D},
        {AdaptMenuToDisplayGeneratedMesh, Off, NotInFlatMesh, In2D},

        {AdaptMenuToDisplayGeneratedMeshKNV2D, Off, NeedResults | NotInFlatMesh | LegendAndTitle},
        {AdaptMenuToDisplayGeneratedMeshKNV2D, Off, {mnuScanLine, mnuMeshPointSelection, mnuDeformations, mnuStresses}},

        {AdaptMenuToDisplayPreview, Off, NeedResults | ForceViews},
        {AdaptMenuToDisplayPreview, Disable, {mnuMeshPointSelection}},

        {AdaptMenuToDisplayMeshPointSelection, Off, NeedResults | ForceViews | CutsIn3D | LegendAndTitle},
        {AdaptMenuToDisplayMeshPointSelection, Off, {mnuScanLine, mnuDisplayHinges, mnuScale, mnuCrossSection,
                                                     mnuDeformations, mnuStresses}},
        {AdaptMenuToDisplayMeshPointSelection, Off, {mnuDisplayFixities}, In3D},

        {AdaptMenuToDisplayCalculationResults, OnExactlyIf, StoredViews,
         [](const auto& F) { return F.CallType == catCalculationResults; }},

        {UpdateMenuEnabling, Disable, {mnuScanLine},
         [](const auto& F) { return F.ShowsResultsOrPreview() && !F.CanDisplayScanline; }},
        {UpdateMenuEnabling, Disable, {mnuLegend},
         [](const auto& F) { return F.ShowsResultsOrPreview() && !F.CanDisplayLegend; }},
        {UpdateMenuEnabling, Disable, ForceViews, [](const auto& F) { return !F.HasStresses; }},
        {UpdateMenuEnabling, Off, {mnuSoilStructureForces}, In3D},
        {UpdateMenuEnabling, Disable, {mnuFilter}, [](const auto& F) { return !F.HasFilters; }},
        {UpdateMenuEnabling, EnabledExactlyIf, {mnuScale}, CanBeScaled},
        {UpdateMenuEnabling, EnabledExactlyIf, {mnuLegendSettings}, Holds<&TMenuFacts::HasLegendSettings>},
        {UpdateMenuEnabling, EnabledExactlyIf, {mnuZoomOut}, Holds<&TMenuFacts::IsZoomOutAvailable>},
        {UpdateMenuEnabling, OnExactlyIf, {mnuCustomFormulas}, Holds<&TMenuFacts::HasFormulaEditor>},
        {UpdateMenuEnabling, EnabledExactlyIf, {mnuMeshPointSelection, mnuShowSelectionLabels},
         Holds<&TMenuFacts::IsPointSelectorActive>},
        {UpdateMenuEnabling, Disable, {mnuMeshPointSelection}, ShowsPreview}, // it has no curves
        {UpdateMenuEnabling, EnabledExactlyIf, {mnuSelectAll, mnuDeselectAll},
         Holds<&TMenuFacts::HasSelectedStructures>},
        {UpdateMenuEnabling, EnabledExactlyIf, {mnuStructures}, Holds<&TMenuFacts::HasSelection>},

        {UpdateModelTableMenus, EnabledExactlyIf, {mnuSpringForces}, HasStructures<fsPointSupport>},
        {UpdateModelTableMenus, EnabledExactlyIf, {mnuFixedAnchors}, HasStructures<fsFixedAnchor>},
        {UpdateModelTableMenus, EnabledExactlyIf, {mnuNodeToNodeAnchors}, HasStructures<fsNodeToNodeAnchor>},
        {UpdateModelTableMenus, EnabledExactlyIf, {mnuWells}, HasStructures<fsWell>},
        {UpdateModelTableMenus, EnabledExactlyIf, {mnuDrains}, HasStructures<fsDrain, fsSurfaceDrain>},
        {UpdateModelTableMenus, On, {mnuHeatpipeTable, mnuEnergyGain}, HasHeatpipeResults},

        {UpdateFlagMenuChecks, EnabledExactlyIf, {mnuDisplayNodeNumbers}, Holds<&TMenuFacts::ShowsNodes>},
        {UpdateFlagMenuChecks, EnabledExactlyIf, {mnuDisplayStressPointNumbers}, Holds<&TMenuFacts::ShowsStressPoints>},
        {UpdateFlagMenuChecks, EnabledExactlyIf, {mnuDisplayElementNumbers, mnuDisplayMaterialSetNumbers,
            mnuDisplayClusterNumbers, mnuClusterSubclusterNumbers}, ShowsAny<gfMaterials>},
        {UpdateFlagMenuChecks, EnabledExactlyIf, {mnuDisplayStructureMaterialSetNumbers}, ShowsAny<gfMaterialNumbers>},
        {UpdateFlagMenuChecks, EnabledExactlyIf, {mnuDisplayGroupClusters}, ShowsAny<gfMaterialNumbers, gfClusterNumbers>},
    };
    // clang-format on
}

std::optional<TMenuStage> StageOf(TProjectType ProjectType)
{
    switch (ProjectType) {
    case ptSorvik3DVarmon:
        return AdaptMenuTo3DV;
    case ptSorvik3DKanvo:
        return AdaptMenuTo3DK;
    case ptSorvik3DComplete:
        return AdaptMenuToComplete;
    case ptSorvik3DMerla:
        return AdaptMenuToMerla;
    case ptSorvik2DVanilla:
    case ptSorvik2DVibra:
    case ptSorvik2DFlow:
    case ptSorvik2DX:
        return AdaptMenuTo2D;
    default:
        return {};
    }
}

// Call types that share a stage need a condition to tell them apart: catPreviewIntermediateResults
// runs the stage of catCalculationResults, where the OnExactlyIf rule turns mnuSaveView and
// mnuShowSavedViews off for it.
std::optional<TMenuStage> StageOf(TCallType CallType)
{
    switch (CallType) {
    case catGeneratedMesh:
    case catGenerateLines:
        return AdaptMenuToDisplayGeneratedMesh;
    case catGeneratedMeshKNV2D:
        return AdaptMenuToDisplayGeneratedMeshKNV2D;
    case catMeshPointSelection:
        return AdaptMenuToDisplayMeshPointSelection;
    case catWaterPreview:
    case catPreview:
        return AdaptMenuToDisplayPreview;
    case catCalculationResults:
    case catPreviewIntermediateResults:
        return AdaptMenuToDisplayCalculationResults;
    default:
        return {};
    }
}

void Apply(const TMenuRule& Rule, const TMenuFacts& Facts, TMenuState& State)
{
    const bool IsMet = !Rule.Condition || Rule.Condition(Facts);
    const TMenuRule::TEffect Effect = Rule.Effect;
    // Relies on the order in TEffect: those before OnExactlyIf need a met condition, the others
    // act either way. With an unmet condition, On returns here, while OnExactlyIf goes on and
    // removes its items from both sets. A new effect must go on the right side of that boundary.
    if (!IsMet && Effect < OnExactlyIf)
        return;
    // Off and Disable give false although their condition is met; for the ExactlyIf effects the
    // value equals the condition. Items outside the rule keep their state.
    const auto Set = [&, Value = IsMet && Effect != Off && Effect != Disable](TViewMenuItems& Items) {
        Items = Value ? Items | Rule.Items : Items - Rule.Items;
    };
    // On, Off and OnExactlyIf pass both tests and so change both sets. Disable skips this one,
    // which keeps a disabled item visible in its menu.
    if (Effect != Enable && Effect != Disable && Effect != EnabledExactlyIf)
        Set(State.Visible);
    if (Effect != VisibleExactlyIf)
        Set(State.Enabled);
}

} // namespace

bool TMenuFacts::ShowsResults() const
{
    return CallType == catCalculationResults || CallType == catPreviewIntermediateResults;
}

bool TMenuFacts::ShowsResultsOrPreview() const
{
    return ShowsResults() || CallType == catWaterPreview || CallType == catPreview;
}

// Appending gives the view the last word within a stage, but not across stages: its Off for
// mnuRemoveAnnotations in AdaptMenuToProjectType is undone by the shared rule in AdaptMenuTo2D.
// The rules are copied, so the span may end after the call.
TMenuRules::TMenuRules(std::span<const TMenuRule> RulesOfView) : FRules(SharedRules())
{
    FRules.insert(FRules.end(), RulesOfView.begin(), RulesOfView.end());
}

TMenuState TMenuRules::Evaluate(const TMenuFacts& Facts) const
{
    // Starting from the table and not from the previous state brings a hidden item back as soon as
    // its rule no longer applies. A Hidden row still starts enabled unless it is also Disabled.
    TMenuState State;
    for (const TViewMenuRow& Row : ViewMenuRows()) {
        if (!Row.Is(TViewMenuRow::Hidden))
            State.Visible.Include(Row.Item);
        if (!Row.Is(TViewMenuRow::Disabled))
            State.Enabled.Include(Row.Item);
    }

    // From general to specific, so that the later stage can correct the earlier one. A 2D project
    // turns mnuSoilStructureForces on and catGeneratedMesh then turns it off; the other way round
    // it would stay on.
    const std::optional<TMenuStage> Adaptations[] = {AdaptMenuToProjectType, StageOf(Facts.ProjectType),
                                                     StageOf(Facts.CallType), AdaptMenuToResultDisplay,
                                                     UpdateMenuEnabling};
    // The repeated pass turns the menus with results on again, so an Off on one of them lasts only
    // until the next pass. If mnuStresses has results, catGeneratedMesh removes it and the pass
    // before AdaptMenuToResultDisplay restores it. To last, such a rule has to run in
    // UpdateMenuEnabling or later.
    for (const std::optional<TMenuStage>& Stage : Adaptations) {
        Run(AdjustMenuToCurrentView, Facts, State);
        if (Stage)
            Run(*Stage, Facts, State);
    }
    Run(UpdateModelTableMenus, Facts, State);
    Run(UpdateFlagMenuChecks, Facts, State);

    // Comes after the rules so that none of them can bring back an item whose flag the project
    // type does not offer.
    const TViewFlagSet ViewFlags = OfferedViewFlags(Facts.ProjectType);
    const TGeometryFlagSet GeometryFlags = OfferedGeometryFlags(Facts.ProjectType);
    for (const TViewMenuRow& Row : ViewMenuRows()) {
        // std::get_if gives null unless the variant holds that type, so at most one pointer is set
        // and a row with std::monostate is left alone.
        const auto* ViewFlag = std::get_if<TViewFlag>(&Row.Flag);
        const auto* GeometryFlag = std::get_if<TGeometryFlag>(&Row.Flag);
        if ((ViewFlag && !ViewFlags.Has(*ViewFlag)) || (GeometryFlag && !GeometryFlags.Has(*GeometryFlag))) {
            State.Visible.Exclude(Row.Item);
            State.Enabled.Exclude(Row.Item);
        }
    }
    return State;
}

void TMenuRules::Run(TMenuStage Stage, const TMenuFacts& Facts, TMenuState& State) const
{
    for (const TMenuRule& Rule : FRules)
        if (Rule.Stage == Stage)
            Apply(Rule, Facts, State);
}
