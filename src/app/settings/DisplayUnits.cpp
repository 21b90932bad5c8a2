/*
 * Carries the user's choice of display units between a project and the user's settings. A quantity
 * counts as chosen only where its presentation unit differs from its storage unit; otherwise its
 * entry is empty. The entries and the table of quantities are matched by position.
 */
#include "app/settings/DisplayUnits.h"

#include "platform/SettingsStore.h"
#include "project/OutputProjectManager.h"

namespace {

constexpr char UnitSettingsGroup[] = "Output\\DisplayUnits";
constexpr std::pair<TUnit, const char*> UnitsInSettings[] = {
    {unLength, "Length"}, {unForce, "Force"}, {unTime, "Time"}};

} // namespace

TDisplayUnits DisplayUnitsOf(const TOutputProjectManager& Project)
{
    const TGenInfo& Info = Project.DataModel().GenInfo;
    TDisplayUnits Units;
    for (std::size_t Index = 0; Index < Units.size(); ++Index) {
        const TUnit Quantity = UnitsInSettings[Index].first;
        if (const QString Shown = Info.PresentationUnits.ProjectUnit(Quantity);
            Shown != Info.StorageUnits.ProjectUnit(Quantity))
            Units[Index] = Shown;
    }
    return Units;
}

void ShowInUnits(TOutputProjectManager& Project, const TDisplayUnits& Units)
{
    // Without a difference the project gets no notice of a change.
    if (Units == DisplayUnitsOf(Project))
        return;
    TGenInfo& Info = Project.DataModel().GenInfo;
    for (std::size_t Index = 0; Index < Units.size(); ++Index) {
        const TUnit Quantity = UnitsInSettings[Index].first;
        // Going back to the storage unit first settles the two cases that set nothing after it: an
        // empty entry and a unit that the converter rejects.
        Info.PresentationUnits.SetProjectUnit(Quantity, Info.StorageUnits.ProjectUnit(Quantity));
        try {
            if (!Units[Index].isEmpty())
                Info.PresentationUnits.SetProjectUnit(Quantity, Units[Index]);
        } catch (const EUnitConverter&) { // the table of units is a file of the user
        }
    }
    Project.DisplayUnitsChanged();
}

void StoreDisplayUnits(const TOutputProjectManager& Project)
{
    const TDisplayUnits Units = DisplayUnitsOf(Project), Stored = StoredDisplayUnits();
    for (std::size_t Index = 0; Index < Units.size(); ++Index) {
        const auto& [Quantity, Name] = UnitsInSettings[Index];
        // A project stored and shown in m deletes a stored ft, but leaves a stored m alone, since
        // that already agrees with it.
        if (!Units[Index].isEmpty())
            TSettingsStore::User().WriteString(UnitSettingsGroup, Name, Units[Index]);
        else if (Stored[Index] != Project.DataModel().GenInfo.PresentationUnits.ProjectUnit(Quantity))
            TSettingsStore::User().DeleteValue(UnitSettingsGroup, Name);
    }
}

TDisplayUnits StoredDisplayUnits()
{
    TDisplayUnits Units;
    for (std::size_t Index = 0; Index < Units.size(); ++Index)
        Units[Index] = TSettingsStore::User().ReadString(UnitSettingsGroup, UnitsInSettings[Index].second);
    return Units;
}
