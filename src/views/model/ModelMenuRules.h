#pragma once

#include "views/menus/MenuRules.h"

// What the model view adds to the menu rules of all plot windows, then the rules of a view that derives from
// it.
std::vector<TMenuRule> ModelMenuRules(std::initializer_list<TMenuRule> OfDerivedView = {});
