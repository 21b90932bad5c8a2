#pragma once

#include "catalogue/ReportInformation.h"

struct TGenInfo;

// The result catalogue as texts for the developers' documentation. Entries is normally the whole catalogue.

// A line per quantity, followed by a line per entry that shows it.
QString ContourInMenuText(std::span<const TReportInformation> Entries, const TGenInfo& GenInfo);
// A wiki table row of default options per quantity.
QString ContourOptionsText(const TGenInfo& GenInfo);
// Wiki tables of the plots and tables of calculation results, by project family and kind of structure.
QString PossibleResultsWikiText(std::span<const TReportInformation> Entries);
