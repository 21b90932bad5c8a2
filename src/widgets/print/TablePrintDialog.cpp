/*
 * Runs the print dialog over a form and turns its state into page options and a range, or into
 * nothing if it was not accepted.
 */
#include "widgets/print/TablePrintDialog.h"

#include "widgets/ModalDialog.h"

std::optional<TTablePrintChoice> AskTablePrintOptions(QWidget& Form, const QString& Description,
                                                      std::optional<TPrintRange> Range)
{
    const TModalDialog<TPrintCopyDialog> Dialog(
        &Form, TPrintCopyOptions{.HasProjectDirectory = false, .ShowPrintRange = Range.has_value()});
    Dialog->SetProjectDescription(Description);
    Dialog->SetPrintRange(Range.value_or(prActiveWindow));
    if (!Dialog.Run())
        return {};
    // Without a preset, the dialog's own range is ignored.
    return TTablePrintChoice{{.Description = Dialog->ProjectDescription(), .DrawFrame = Dialog->PrintFrame()},
                             Range ? Dialog->PrintRange() : prActiveWindow};
}
