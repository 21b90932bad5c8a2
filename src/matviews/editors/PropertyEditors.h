#pragma once

#include "core/Colours.h"

#include <optional>

// Registers the editor of every property kind with TIPEditorCreators. Further calls do nothing.
void RegisterIPEditors();

// A color value, components as "255, 128, 0" (the last one stands in for missing ones), or a color's name.
std::optional<TColor> ParseColorText(const QString& Text);
