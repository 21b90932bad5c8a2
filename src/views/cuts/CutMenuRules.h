#pragma once

#include "views/menus/MenuRules.h"

// What a view of a cut through the soil offers.
std::span<const TMenuRule> CutMenuRules();
