#pragma once

#include "printing/PrintJob.h"

class QWidget;

// The one way from a print command to paper or a PDF file:
//
//   TPrintCopyDialog Dialog(this, {...});
//   if (Dialog.exec() == QDialog::Accepted)
//       RunPrintJob(this, Title, [&](TPrintJob& Job) { Grid.OutputToPrinter(Job, PageSetup); });

// Where the user prints. It lasts as long as the program runs.
struct TPrinterSetup
{
    QString PrinterName{}; // empty for a PDF file
};
// At first the system's default printer, or a PDF file when there is none.
TPrinterSetup& CurrentPrinterSetup();
bool IsPrinterAvailable();
// Asks for the paper of PDF files. Returns whether the user accepted, as ShowPrinterSetup does.
bool ShowPdfSetup(QWidget* Parent);
// Shows the system's dialog for the printer, its paper and its properties; without a printer, ShowPdfSetup.
bool ShowPrinterSetup(QWidget* Parent);

// Thrown by printing code when the user has cancelled, who needs no message about it.
class EPrintCancelled : public EPrintJob
{
public:
    EPrintCancelled() : EPrintJob(QString()) {}
};

// Creates the job for the current printer or asks for the name of the PDF file, lets Print fill the job and
// finishes it. When Print throws or the job fails, an existing file stays as it was, and a
// message says so. Returns whether pages were delivered. Title is plain text.
bool RunPrintJob(QWidget* Parent, const QString& Title, const std::function<void(TPrintJob&)>& Print);
// The same for several documents: every RunPrintJob inside PrintAll adds its pages to one job, and so to one
// file. When one fails, the whole job does.
bool RunCombinedPrintJob(QWidget* Parent, const QString& Title, const std::function<void()>& PrintAll);
