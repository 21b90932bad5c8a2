#pragma once

// The groups of the user's settings (TSettingsStore) that hold display settings.
inline constexpr char ViewSettingsGroup[] = "Output\\ViewSettings";
inline constexpr char GeometrySettingsGroup[] = "Output\\GeometrySettings";
inline constexpr char GlobalSettingsGroup[] = "Output\\SettingsGlobal";
