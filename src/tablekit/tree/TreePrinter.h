#pragma once

#include "printing/PrintJob.h"

#include <span>

class TTreeNodeInfo;

// Prints the sections under Root as a ruled table in the middle of the page, as one document of the job. The
// column widths are pixels at 96 dpi; a table wider than the page shrinks to fit.
void PrintTree(const TTreeNodeInfo& Root, std::span<const int> Columns, TPrintJob& Job,
               const TPrinterPageSetupProcedure& PageSetup);
