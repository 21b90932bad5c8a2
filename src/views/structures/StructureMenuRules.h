#pragma once

#include "views/menus/MenuRules.h"

// What the structures view adds to the menu rules of all plot windows.
std::span<const TMenuRule> StructureMenuRules();
// The same for the view of structures on a cut.
std::span<const TMenuRule> CSStructureMenuRules();
