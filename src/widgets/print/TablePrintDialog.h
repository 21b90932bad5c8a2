#pragma once

#include "printing/PrintContext.h"
#include "widgets/print/PrintCopyDialog.h"

struct TTablePrintChoice
{
    TTablePageOptions Page; // description and frame
    TPrintRange Range = prActiveWindow;
};

// The print dialog of a window with tables or an information tree. Range presets the choice between one table
// and all; without it there is no such choice. Returns nothing when the user cancels or Form is closed
// meanwhile; Form may be deleted by then.
std::optional<TTablePrintChoice> AskTablePrintOptions(QWidget& Form, const QString& Description,
                                                      std::optional<TPrintRange> Range = {});
