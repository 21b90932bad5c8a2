/*
 * Keeps a few program-wide options, with their names, defaults and texts in one table. The
 * constructor fills the states from the defaults and lets the user's settings replace them;
 * GlobalSettings hands out one shared instance.
 */
#include "visualization/settings/GlobalSettings.h"

#include "core/text/CheckedValues.h"
#include "core/text/Translate.h"
#include "platform/SettingsStore.h"
#include "visualization/settings/ViewSettingsGroups.h"

#include <algorithm>

namespace {

#define OPTION(Name) TGlobalSettings::Name, #Name
constexpr TGlobalSettings::TRow Table[] = {
    {OPTION(DisplayClusterBorder), true},
    {OPTION(StressForNonporus), true, "Results", "Show stress for nonporous material [F9]"},
    {OPTION(DisplayNodes), false, "Default visibilities", "Nodes"},
    {OPTION(DisplayStressPoints), false, "Default visibilities", "Stress points"},
    {OPTION(DisplayDisabledStructures), false, "Default visibilities", "Disabled structures"},
};
#undef OPTION
// FStates is indexed by option, so a row must stand at the position that its enumerator gives.
static_assert(std::ranges::all_of(Table, [](const auto& Row) { return &Row - Table == Row.Option; }));

} // namespace

std::span<const TGlobalSettings::TRow> TGlobalSettings::Rows()
{
    return Table;
}

QString TGlobalSettings::TRow::Page() const
{
    return PageText ? TranslateText(PageText) : QString();
}

QString TGlobalSettings::TRow::Caption() const
{
    return CaptionText ? TranslateText(CaptionText) : QString();
}

TGlobalSettings::TGlobalSettings()
{
    // Filled in the order of the table, and before the reading, which indexes FStates.
    for (const TRow& Row : Table)
        FStates.push_back({Row.Default});
    ReadFromRegistry();
}

void TGlobalSettings::Set(TOption Option, bool Value)
{
    TState& State = FStates[Option];
    // Changed stays set when a value returns to what it was: going from true to false and back
    // still counts as a change until the next write.
    State = {Value, State.Changed || State.Value != Value};
}

bool TGlobalSettings::ReadFromRegistry()
{
    const TSettingsStore& Store = TSettingsStore::User();
    if (Store.ValueNames(GlobalSettingsGroup).isEmpty())
        return false;
    // A missing or unreadable value keeps the present state.
    for (const TRow& Row : Table)
        FStates[Row.Option] = {
            CheckedBoolean(Store.ReadString(GlobalSettingsGroup, Row.Name), IsOn(Row.Option))};
    return true;
}

void TGlobalSettings::WriteToRegistry()
{
    for (const TRow& Row : Table) {
        TSettingsStore::User().WriteBool(GlobalSettingsGroup, Row.Name, IsOn(Row.Option));
        FStates[Row.Option].Changed = false;
    }
}

TGlobalSettings& GlobalSettings()
{
    static TGlobalSettings Settings;
    return Settings;
}
