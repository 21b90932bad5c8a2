#pragma once

#include <QString>

#include <optional>

// Hidden behaviour for developers and support: on when "--KEY" is on the command line, or when a file named
// KEY lies in the folder "Toggles" beside the program. Nothing is cached: each call looks anew. Safe from any
// thread.
bool IsToggleOn(const QString& Key);

// Decides a toggle at run time, before the command line and the files; nothing gives it back to them.
void OverrideToggle(const QString& Key, std::optional<bool> On);
