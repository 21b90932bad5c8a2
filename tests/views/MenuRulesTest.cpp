/*
 * Feeds hand-made facts to the menu rules of the model view and compares the resulting items with
 * expected sets. FactsOf makes the facts for a project type and a call type, and
 * TMenuRules::Evaluate turns them into visible and enabled items. The first test varies the two
 * types and looks at visibility alone. The second changes one fact at a time and looks at items
 * that are both visible and enabled. NamesOf turns sets into text, so that a failure names the
 * items that differ.
 */
#include "views/model/ModelMenuRules.h"

#include <gtest/gtest.h>

namespace {

// A calculated project with every kind of structure, showing a scalable result with its legend.
TMenuFacts FactsOf(TProjectType ProjectType, TCallType CallType)
{
    // What is not named here keeps its default. HasSoil and IsPointSelectorActive are among these,
    // and the second test changes them.
    TMenuFacts Facts{
        .ProjectType = ProjectType,
        .CallType = CallType,
        .Is3D = !InfoOf(ProjectType).Is2D,
        .Structures = {fsPointSupport, fsFixedAnchor, fsNodeToNodeAnchor, fsWell, fsSurfaceDrain},
        .GeometryFlags = {gfMaterials},
        .IsScalable = true,
        .CanDisplayScanline = true,
        .CanDisplayLegend = true,
        .HasLegendSettings = true};
    // Asked only once the facts above are filled in, because the answer comes from them. Without
    // results no menu is listed as having any.
    if (Facts.ShowsResults())
        Facts.MenusWithResults = {mnuDeformations, mnuStresses};
    return Facts;
}

std::string NamesOf(const TViewMenuItems& Items)
{
    // An empty set gives an empty string, which is what the first test compares with.
    std::string Names;
    Items.ForEach([&](TViewMenuItem Item) { Names += RowOf(Item).Name + std::string(" "); });
    return Names;
}

TEST(MenuRules, TheModelViewOffersWhatSuitsProjectKindAndCallType)
{
    // All items whose visibility depends on the two. Each case lists the visible ones.
    const TViewMenuItems Flat{mnuRulers, mnuDisplayInputNodes, mnuRemoveAnnotations};
    const TViewMenuItems Cuts{mnuHorizontalCrossSection, mnuDiagonalCrossSection, mnuLineCrossSection};
    const TViewMenuItems Explosion{mnuShrink, mnuExpand, mnuExplode, mnuImplode};
    const TViewMenuItems Stored{mnuSaveView, mnuShowSavedViews};
    const TViewMenuItems Results{mnuSelectPointsForCurves, mnuCurvesManager, mnuDeformations};
    const TViewMenuItems Calculated{mnuScanLine, mnuStresses, mnuMeshPointSelection};
    const TViewMenuItems Legend{mnuLegend, mnuTitle, mnuLegendSettings};
    const TViewMenuItems Numbers{mnuDisplayClusterNumbers, mnuDisplayMaterialSetNumbers, mnuTable};
    const TViewMenuItems Water{mnuDisplayPhreaticLevel, mnuDisplayFrostLine};
    const TViewMenuItems Flow{mnuWells, mnuDrains};
    const TViewMenuItems Forces{mnuForcesView, mnuSoilStructureForces};
    const TViewMenuItems Anchors2D{mnuFixedAnchors, mnuNodeToNodeAnchors};
    const TViewMenuItems Single{mnuViewpoint,
                                mnuFilter,
                                mnuCrossSection,
                                mnuScale,
                                mnuDisplayFixities,
                                mnuDisplayHinges,
                                mnuSpringForces,
                                mnuDisplayGroupClusters,
                                mnuClusterSubclusterNumbers,
                                mnuDisplayElementDeformationContours};
    // The rules are judged on these items only. An item in a case below must also be in here, or
    // it would be reported as hidden; one that is in no group goes unchecked.
    const TViewMenuItems Varying = Flat | Cuts | Explosion | Stored | Results | Calculated | Legend |
                                   Numbers | Water | Flow | Forces | Anchors2D | Single;

    using S = TViewMenuItems;
    // The sets build on each other: Usual goes into Preview2D and Mesh3D, and these into Results2D
    // and Results3D. A change here reaches all the cases made from them.
    const S Usual =
        Legend | Numbers |
        S{mnuScale, mnuCrossSection, mnuDisplayGroupClusters, mnuDisplayElementDeformationContours};
    const S Preview2D = Usual | Flat | Water | Calculated | S{mnuDisplayFixities};
    const S Results2D = Preview2D | Results | Stored | Flow | Forces | Anchors2D | S{mnuFilter};
    const S Mesh3D = Usual | Cuts | S{mnuViewpoint, mnuFilter};
    const S Results3D =
        Mesh3D | Calculated | Results | Stored | S{mnuDisplayFixities, mnuDisplayPhreaticLevel};
    const S Complete = Explosion | S{mnuDisplayHinges};
    // Minus binds tighter than the bar, hence the parentheses in the rows. For ptSorvik3DComplete
    // with results, mnuDisplayGroupClusters comes in through Results3D; without parentheses it
    // would be taken only from the last set, which does not have it, and would stay.
    const struct
    {
        TProjectType ProjectType;
        TCallType CallType;
        TViewMenuItems Visible;
    } Cases[] = {
        {ptSorvik2DX, catCalculationResults, Results2D},
        {ptSorvik2DVibra, catPreviewIntermediateResults, Results2D - Stored},
        {ptSorvik2DFlow, catCalculationResults, Results2D - S{mnuForcesView}},
        {ptSorvik2DX, catPreview, Preview2D},
        {ptSorvik2DVanilla, catWaterPreview, Preview2D},
        {ptSorvik2DX, catGeneratedMesh, (Usual | Flat | S{mnuDisplayFixities}) - S{mnuCrossSection}},
        {ptSorvik2DX, catMeshPointSelection,
         Flat | Numbers |
             S{mnuMeshPointSelection, mnuDisplayFixities, mnuDisplayGroupClusters,
               mnuDisplayElementDeformationContours}},
        {ptSorvik3DKanvo, catCalculationResults, Results3D | S{mnuSpringForces, mnuClusterSubclusterNumbers}},
        {ptSorvik3DKanvo, catGeneratedMeshKNV2D, Cuts | S{mnuScale}},
        {ptSorvik3DVarmon, catCalculationResults,
         (Results3D | S{mnuForcesView, mnuClusterSubclusterNumbers}) -
             S{mnuDisplayPhreaticLevel, mnuDisplayElementDeformationContours}},
        {ptSorvik3DMerla, catCalculationResults,
         Results3D | Explosion | S{mnuSpringForces, mnuNodeToNodeAnchors}},
        {ptSorvik3DComplete, catCalculationResults,
         (Results3D | Complete | Flow | S{mnuSpringForces, mnuNodeToNodeAnchors}) -
             S{mnuDisplayGroupClusters}},
        {ptSorvik3DComplete, catGenerateLines, (Mesh3D | Explosion) - S{mnuDisplayGroupClusters}},
        {ptSorvik3DComplete, catMeshPointSelection,
         Explosion | Numbers |
             S{mnuViewpoint, mnuFilter, mnuMeshPointSelection, mnuDisplayElementDeformationContours}},
    };
    const TMenuRules Rules(ModelMenuRules());
    for (const auto& [ProjectType, CallType, Visible] : Cases) {
        // Adds the project type and call type to each failure message, since all cases run in one
        // test.
        SCOPED_TRACE((CaptionOf(ProjectType) + ", " + IdentifierOf(CallType)).toStdString());
        const TViewMenuItems Found = Rules.Evaluate(FactsOf(ProjectType, CallType)).Visible & Varying;
        // Two differences instead of one comparison tell apart the items that are shown too many
        // and those that are lacking.
        EXPECT_EQ(NamesOf(Found - Visible), "") << "should be hidden";
        EXPECT_EQ(NamesOf(Visible - Found), "") << "should be visible";
    }
}

TEST(MenuRules, ItemsAreEnabledByWhatTheViewShows)
{
    const struct
    {
        const char* Change;
        // Changes a copy of the usual facts. The lambdas capture nothing, so they fit a plain
        // function pointer.
        void (*Apply)(TMenuFacts&);
        // Exactly the items that go and come compared with the usual facts, so a side effect on
        // another item fails too. Gained may be left out of a row when nothing comes.
        TViewMenuItems Lost, Gained{};
    } Cases[] = {
        {"no materials",
         [](TMenuFacts& F) { F.GeometryFlags = {}; },
         {mnuDisplayElementNumbers, mnuDisplayMaterialSetNumbers, mnuDisplayClusterNumbers}},
        {"material numbers",
         [](TMenuFacts& F) { F.GeometryFlags.Include(gfMaterialNumbers); },
         {},
         {mnuDisplayStructureMaterialSetNumbers, mnuDisplayGroupClusters}},
        {"nothing to scale", [](TMenuFacts& F) { F.IsScalable = false; }, {mnuScale}},
        {"no legend",
         [](TMenuFacts& F) { F.CanDisplayLegend = F.HasLegendSettings = false; },
         {mnuLegend, mnuLegendSettings}},
        {"no structures",
         [](TMenuFacts& F) { F.Structures = {}; },
         {mnuFixedAnchors, mnuNodeToNodeAnchors, mnuWells, mnuDrains}},
        {"no soil", [](TMenuFacts& F) { F.HasSoil = false; }, {mnuFilter}},
        {"no displacements", [](TMenuFacts& F) { F.MenusWithResults = {mnuStresses}; }, {mnuDeformations}},
        {"selecting points",
         [](TMenuFacts& F) { F.IsPointSelectorActive = true; },
         {},
         {mnuMeshPointSelection, mnuShowSelectionLabels}},
    };
    const TMenuRules Rules(ModelMenuRules());
    const auto ItemsOn = [&](const TMenuFacts& Facts) {
        const TMenuState State = Rules.Evaluate(Facts);
        // An item counts only if it is visible as well; one that is enabled but hidden is of no
        // use to the user.
        return State.Visible & State.Enabled;
    };
    // An item that is hidden here, such as mnuSpringForces, cannot turn up among the lost ones.
    const TMenuFacts Usual = FactsOf(ptSorvik2DX, catCalculationResults);
    for (const auto& [Change, Apply, Lost, Gained] : Cases) {
        // Each row starts from a fresh copy, so the changes do not add up.
        TMenuFacts Facts = Usual;
        Apply(Facts);
        // With nothing to scale, the usual items minus the changed ones leave just mnuScale, and
        // the reverse below leaves nothing.
        EXPECT_EQ(NamesOf(ItemsOn(Usual) - ItemsOn(Facts)), NamesOf(Lost)) << Change;
        EXPECT_EQ(NamesOf(ItemsOn(Facts) - ItemsOn(Usual)), NamesOf(Gained)) << Change;
    }
    // These facts still say that the view is scalable, so the call type alone must switch scaling
    // off.
    EXPECT_FALSE(ItemsOn(FactsOf(ptSorvik2DX, catWaterPreview)).Has(mnuScale));
    TMenuFacts SelectingInPreview = FactsOf(ptSorvik2DX, catPreview);
    SelectingInPreview.IsPointSelectorActive = true;
    // The row "selecting points" gains this item with results. In a preview an active selector is
    // not enough, although the first test lists the item as visible there.
    EXPECT_FALSE(ItemsOn(SelectingInPreview).Has(mnuMeshPointSelection));
    // The item is visible for this project type, as the first test shows, and CanDisplayScanline
    // is set, so it is the enabling that must fail.
    EXPECT_FALSE(ItemsOn(FactsOf(ptSorvik3DComplete, catCalculationResults)).Has(mnuScanLine));
}

} // namespace
