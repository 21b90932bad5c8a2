#pragma once

#include "storage/project/ProjectTypes.h"
#include "storage/quantities/SharedEnums.h"
#include "views/menus/MenuItems.h"

#include <vector>

// What the availability of a plot window's menu items depends on.
struct TMenuFacts
{
    // --- The project and its step
    TProjectType ProjectType = ptUndefined;
    TCallType CallType = catUndefined;
    bool Is3D = false;
    bool HasSoil = true;
    bool HasStresses = true;
    bool HasFrames = false;
    bool HasWorkplanes = false;
    TStructureTypeSet Structures{};
    TViewMenuItems MenusWithResults{}; // those for which the catalogue has entries
    bool HasFormulaEditor = false;

    // --- What the view shows
    TModelComponentSet ShownStructures{}; // of a structures view
    TGeometryFlagSet GeometryFlags{};
    TPlotType PlotType = ptNone;
    bool IsScalable = false;
    bool CanDisplayScanline = false;
    bool CanDisplayLegend = false;
    bool HasLegendSettings = false;
    bool HasFilters = true;
    bool ShowsNodes = false;
    bool ShowsStressPoints = false; // as such, or as plastic points
    bool IsZoomOutAvailable = false;

    // --- What the user is doing
    bool IsPointSelectorActive = false;
    bool HasSelection = false;
    bool HasSelectedStructures = false;

    bool ShowsResults() const;
    bool ShowsResultsOrPreview() const;
};

// An item is "on" when it is visible and enabled, and "off" when it is neither.
struct TMenuState
{
    TViewMenuItems Visible, Enabled;

    bool IsOn(TViewMenuItem Item) const { return Visible.Has(Item) && Enabled.Has(Item); }
};

// When a rule runs. Of the project kinds and of the call types, only the one that applies does.
enum class TMenuStage : std::uint8_t {
    AdjustMenuToCurrentView, // before each of the following, up to UpdateMenuEnabling

    AdaptMenuToProjectType,
    AdaptMenuTo3DK,
    AdaptMenuTo3DV,
    AdaptMenuToMerla,
    AdaptMenuToComplete,
    AdaptMenuTo2D,

    AdaptMenuToDisplayGeneratedMesh,
    AdaptMenuToDisplayGeneratedMeshKNV2D,
    AdaptMenuToDisplayPreview,
    AdaptMenuToDisplayMeshPointSelection,
    AdaptMenuToDisplayCalculationResults,

    AdaptMenuToResultDisplay,
    UpdateMenuEnabling,
    UpdateModelTableMenus,
    UpdateFlagMenuChecks
};

// Changes some items in one stage.
struct TMenuRule
{
    using TCondition = bool (*)(const TMenuFacts& Facts);
    enum TEffect : std::uint8_t {
        // These four do nothing unless the condition holds.
        On,
        Off,
        Enable,
        Disable,
        // These three do the opposite then.
        OnExactlyIf,
        VisibleExactlyIf,
        EnabledExactlyIf
    };

    TMenuStage Stage;
    TEffect Effect;
    TViewMenuItems Items;
    TCondition Condition = nullptr; // null: always
};

// Decides which items a plot window offers. Later rules override earlier ones; within a stage, the rules of
// the kind of view follow those that all views share.
class TMenuRules
{
public:
    explicit TMenuRules(std::span<const TMenuRule> RulesOfView = {});

    TMenuState Evaluate(const TMenuFacts& Facts) const;

private:
    void Run(TMenuStage Stage, const TMenuFacts& Facts, TMenuState& State) const;

    std::vector<TMenuRule> FRules;
};

// The conditions that rules of several views use.
namespace MenuConditions {
inline bool In2D(const TMenuFacts& Facts)
{
    return !Facts.Is3D;
}
inline bool In3D(const TMenuFacts& Facts)
{
    return Facts.Is3D;
}
template <bool TMenuFacts::*Fact> bool Holds(const TMenuFacts& Facts)
{
    return Facts.*Fact;
}
template <TViewMenuItem Menu> bool HasResults(const TMenuFacts& Facts)
{
    return Facts.MenusWithResults.Has(Menu);
}
} // namespace MenuConditions
