#pragma once

#include "printing/PrintJob.h"

#include <memory>

class QPrinter;
class QWidget;

// Printers, as far as Qt treats them differently on each system. See widgets/linux and widgets/windows.

// The system's default printer.
std::unique_ptr<QPrinter> NewPrinter();

enum class TPrinterChoice : std::uint8_t { Cancelled, Printer, PrinterAndPage };
// Shows the system's dialog. What the user did not choose stays as it was.
TPrinterChoice ChoosePrinter(QPrinter& Printer, QWidget* Parent);
// Goes back to the usual options of a printer, which has just been selected.
void ResetPrinterOptions(QPrinter& Printer);
// A job that is discarded leaves nothing in the printer's queue.
std::unique_ptr<TPrintJob> NewPrinterJob(QPrinter& Printer);

// Asks for paper, orientation and margins of PDF files. Returns whether the user accepted.
bool ChoosePdfPage(QPageLayout& Page, QWidget* Parent);
