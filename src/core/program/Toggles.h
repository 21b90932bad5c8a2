#pragma once

#include <QString>

#include <optional>

// Hidden switches for developers and support: on if "--KEY" is on the command line, or a file named KEY is in
// the folder "Toggles" beside the program. Not cached. Thread-safe.
bool IsToggleOn(const QString& Key);

// Overrides a toggle at run time; nullopt removes the override.
void OverrideToggle(const QString& Key, std::optional<bool> On);
