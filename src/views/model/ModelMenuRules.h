#pragma once

#include "views/menus/MenuRules.h"

// What the model view adds to the menu rules of all plot windows.
std::span<const TMenuRule> ModelMenuRules();
