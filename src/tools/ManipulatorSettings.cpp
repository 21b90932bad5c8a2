/*
 * Loads and stores the mouse options in the user's settings and holds the instance that the
 * program shares.
 */
#include "tools/ManipulatorSettings.h"

#include "core/text/CheckedValues.h"
#include "platform/SettingsStore.h"

namespace {
constexpr auto Group = "Output\\SettingsMan";
}

bool TManipulatorSettings::ReadFromRegistry()
{
    const TSettingsStore& Store = TSettingsStore::User();
    // The present value goes along as the fallback, so an option that was never stored keeps it.
    PanDefault = CheckedBoolean(Store.ReadString(Group, "PanDefault"), PanDefault);
    MiddleMouseInvertMan =
        CheckedBoolean(Store.ReadString(Group, "MiddleMouseInvertMan"), MiddleMouseInvertMan);
    return !Store.ValueNames(Group).isEmpty();
}

void TManipulatorSettings::WriteToRegistry() const
{
    TSettingsStore::User().WriteBool(Group, "PanDefault", PanDefault);
    TSettingsStore::User().WriteBool(Group, "MiddleMouseInvertMan", MiddleMouseInvertMan);
}

TManipulatorSettings& ManipulatorSettings()
{
    // The constructor reads the store, so the first call does too.
    static TManipulatorSettings Settings;
    return Settings;
}
