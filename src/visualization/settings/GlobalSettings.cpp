#include "visualization/settings/GlobalSettings.h"

#include "core/text/CheckedValues.h"
#include "platform/SettingsStore.h"
#include "visualization/settings/ViewSettingsGroups.h"

TGlobalSettings::TGlobalSettings()
{
    ReadFromRegistry();
}

void TGlobalSettings::Set(TIndex Index, bool Value)
{
    TOption& Option = FOptions[Index];
    Option.Changed = Option.Changed || Option.Value != Value;
    Option.Value = Value;
}

bool TGlobalSettings::ReadFromRegistry()
{
    const TSettingsStore& Store = TSettingsStore::User();
    if (Store.ValueNames(GlobalSettingsGroup).isEmpty())
        return false;
    for (TOption& Option : FOptions) {
        Option.Value = CheckedBoolean(Store.ReadString(GlobalSettingsGroup, Option.Name), Option.Value);
        Option.Changed = false;
    }
    return true;
}

void TGlobalSettings::WriteToRegistry()
{
    for (TOption& Option : FOptions) {
        TSettingsStore::User().WriteBool(GlobalSettingsGroup, Option.Name, Option.Value);
        Option.Changed = false;
    }
}

TGlobalSettings& GlobalSettings()
{
    static TGlobalSettings Settings;
    return Settings;
}
