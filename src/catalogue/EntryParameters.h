#pragma once

#include "catalogue/ResultMenuTree.h"

// The state parameters or user formulas, for the entry that stands for all of them; nullopt for other
// entries.
std::optional<std::vector<TEntryParameter>> ParametersOf(const TReportInformation& Entry,
                                                         const TMenuVisibiltyData& Current);
