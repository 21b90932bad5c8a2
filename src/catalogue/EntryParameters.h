#pragma once

#include "catalogue/ResultMenuTree.h"

// One of the quantities that an entry of the catalogue stands for.
struct TEntryParameter
{
    QString Name; // markup
    TResultParameter Parameter{};
};

// The state parameters or user formulas, for the entry that stands for all of them; nullopt for other
// entries.
std::optional<std::vector<TEntryParameter>> ParametersOf(const TReportInformation& Entry,
                                                         const TMenuVisibiltyData& Current);
