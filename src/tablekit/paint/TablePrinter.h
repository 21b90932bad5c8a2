#pragma once

#include "printing/PrintJob.h"
#include "tablekit/TableManager.h"

#include <QFont>

struct TTablePrintOptions
{
    // As on screen without zoom; the widths are the columns' own.
    QFont Font{};
    int RowHeight = 24;
    int ScreenResolution = 96;
    // Asked when the table must shrink to fit a portrait page; true turns the page.
    std::function<bool()> AskLandscape{};
    std::function<void(int PageCount)> OnCounted{}; // before the first page; it may throw
    TTableProgress Progress{};
};

// Prints the visible rows as one document of the job, as wide as fits, with the header on every page. A table
// without shown columns prints nothing. Throws EPrintJob.
void PrintTable(const TTableManager& Table, TPrintJob& Job, const TPrinterPageSetupProcedure& PageSetup,
                const TTablePrintOptions& Options = {});

// The rows on a page that has room for Room: whole groups of the size of the first, if one fits. At least 1.
int RowsPerPage(const TTableManager& Table, int Room);
