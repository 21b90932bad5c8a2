/*
 * Takes a print command to the chosen printer or to a PDF file. An empty printer name in the setup
 * stands for PDF, and RunPrintJob then asks for a file name before any job exists. Deliver creates
 * the job, lets the caller's function fill it and finishes it, while RunPrintJob turns exceptions
 * into messages. One printer object, one PDF page layout and the setup live in function-local
 * statics, so choices last from job to job. Accepted paper also goes to the settings store and is
 * read back when those statics are first used.
 */
#include "widgets/print/Printing.h"

#include "core/text/Translate.h"
#include "platform/SettingsStore.h"
#include "printing/PdfPrintJob.h"
#include "widgets/MessageBoxes.h"
#include "widgets/print/OutputFileDialog.h"
#include "widgets/print/SystemPrinter.h"

#include <QFileInfo>
#include <QPrinter>
#include <QPrinterInfo>
#include <QScopedValueRollback>

namespace {

// While set, RunPrintJob adds to this job instead of creating one.
TPrintJob* CombinedJob = nullptr; // during RunCombinedPrintJob

constexpr const char* PrinterGroup = "Output\\Printer";
constexpr const char* PdfGroup = "Output\\PdfFile";

// Layout with the paper and margins that the user chose last, if he ever did.
QPageLayout WithStoredPaper(const char* SettingsGroup, QPageLayout Layout)
{
    const TSettingsStore& Store = TSettingsStore::User();
    const QSizeF Paper{Store.ReadFloat(SettingsGroup, "PaperWidth"),
                       Store.ReadFloat(SettingsGroup, "PaperHeight")};
    if (Paper.isEmpty()) // Qt takes that for a size, too
        return Layout;
    // The fuzzy match finds a standard format despite rounding in the stored millimetres: 210 by
    // 297 becomes A4.
    if (const QPageSize Size(Paper, QPageSize::Millimeter, {}, QPageSize::FuzzyMatch); Size.isValid()) {
        Layout.setPageSize(Size);
        Layout.setOrientation(Store.ReadBool(SettingsGroup, "Landscape") ? QPageLayout::Landscape
                                                                         : QPageLayout::Portrait);
        const auto Margin = [&](const char* Name) { return Store.ReadFloat(SettingsGroup, Name, 10); };
        // Must come before setMargins, which takes its numbers in the layout's current unit.
        Layout.setUnits(QPageLayout::Millimeter);
        Layout.setMargins(
            {Margin("MarginLeft"), Margin("MarginTop"), Margin("MarginRight"), Margin("MarginBottom")});
    }
    return Layout;
}

void WritePaper(const char* SettingsGroup, const QPageLayout& Layout)
{
    TSettingsStore& Store = TSettingsStore::User();
    // Qt defines a page size in portrait whatever the orientation is, so landscape A4 is stored as
    // 210 by 297 plus the Landscape flag.
    const QSizeF Paper = Layout.pageSize().size(QPageSize::Millimeter);
    Store.WriteFloat(SettingsGroup, "PaperWidth", Paper.width());
    Store.WriteFloat(SettingsGroup, "PaperHeight", Paper.height());
    Store.WriteBool(SettingsGroup, "Landscape", Layout.orientation() == QPageLayout::Landscape);
    const QMarginsF Margins = Layout.margins(QPageLayout::Millimeter);
    Store.WriteFloat(SettingsGroup, "MarginLeft", Margins.left());
    Store.WriteFloat(SettingsGroup, "MarginTop", Margins.top());
    Store.WriteFloat(SettingsGroup, "MarginRight", Margins.right());
    Store.WriteFloat(SettingsGroup, "MarginBottom", Margins.bottom());
}

// Of PDF files. Until the user chooses their paper, it is the one that he has chosen for printers.
QPageLayout& PdfPage()
{
    // The inner call runs first, so stored PDF paper wins over stored printer paper, and that over
    // the default. This happens once: printer paper chosen after the first call does not change
    // the PDF page in this run.
    static QPageLayout Page = WithStoredPaper(PdfGroup, WithStoredPaper(PrinterGroup, DefaultPageLayout()));
    return Page;
}

// Keeps paper, orientation and printer properties from one job to the next.
QPrinter& SharedPrinter()
{
    static std::unique_ptr<QPrinter> Printer;
    if (!Printer) {
        Printer = NewPrinter();
        QPageLayout Layout = DefaultPageLayout();
        // Without stored paper, the printer's own paper size stays in use.
        Layout.setPageSize(Printer->pageLayout().pageSize());
        Printer->setPageLayout(WithStoredPaper(PrinterGroup, Layout));
        // Runs while the application object is being destroyed. Left to static destruction, the
        // printer could outlive the application that it depends on.
        qAddPostRoutine([] { Printer.reset(); });
    }
    return *Printer;
}

// Throws EPrintJob: QPrinter would silently keep the former printer.
QPrinter& SelectPrinter(const QString& Name)
{
    QPrinter& Printer = SharedPrinter();
    // An empty name turns off output to a file. The check below insists on native output.
    Printer.setOutputFileName({});
    const QString FormerName = Printer.printerName();
    Printer.setPrinterName(Name);
    if (Printer.outputFormat() != QPrinter::NativeFormat || Printer.printerName() != Name)
        throw EPrintJob(TranslateFormat("The printer \"%s\" is not available.", Name));
    // When the same printer is selected again, this is skipped, so colour, duplex and other
    // options set in the dialog stay for the next job.
    if (FormerName != Name) { // Qt takes over what was set for the former printer
        const QPrinterInfo Info(Printer);
        Printer.setColorMode(Info.defaultColorMode());
        Printer.setDuplex(Info.defaultDuplexMode());
        ResetPrinterOptions(Printer);
    }
    Printer.setResolution(PrintResolution);
    return Printer;
}

QString AskPdfFileName(QWidget* Parent, const QString& Title)
{
    return AskOutputFileName(
        Parent, {TranslateText("Print to PDF file"), {{TranslateText("PDF files (*.pdf)"), "pdf"}}}, Title);
}

// Throws what Print and the job throw.
bool Deliver(const QString& PdfFile, const QString& Title, const std::function<void(TPrintJob&)>& Print)
{
    std::unique_ptr<TPrintJob> Job;
    // An empty file name means the printer. RunPrintJob passes one when the setup has a printer
    // name.
    if (PdfFile.isEmpty())
        Job = NewPrinterJob(SelectPrinter(CurrentPrinterSetup().PrinterName));
    else
        Job = std::make_unique<TPdfPrintJob>(PdfFile, PdfPage());
    Job->SetTitle(Title);
    Print(*Job);
    // If Print throws, this is not reached and the job is destroyed unfinished.
    Job->Finish();
    if (!PdfFile.isEmpty())
        PdfPage() = Job->Device().pageLayout(); // an orientation that the user agreed to stays
    return Job->PageCount() > 0;
}

} // namespace

TPrinterSetup& CurrentPrinterSetup()
{
    // The default printer is looked up at the first call; its name is empty when the system has
    // none, which selects PDF.
    static TPrinterSetup Setup{QPrinterInfo::defaultPrinterName()};
    return Setup;
}

bool IsPrinterAvailable()
{
    return !QPrinterInfo::availablePrinterNames().isEmpty();
}

bool ShowPdfSetup(QWidget* Parent)
{
    // The dialog works on the shared layout itself, so an accepted page applies to the next PDF
    // job at once.
    const bool IsAccepted = ChoosePdfPage(PdfPage(), Parent);
    if (IsAccepted)
        WritePaper(PdfGroup, PdfPage());
    return IsAccepted;
}

bool ShowPrinterSetup(QWidget* Parent)
{
    QString& Name = CurrentPrinterSetup().PrinterName;
    if (!IsPrinterAvailable()) {
        Name.clear(); // it has been deleted
        return ShowPdfSetup(Parent);
    }
    try {
        // An unknown or empty name would make SelectPrinter throw and keep the dialog from
        // opening, so the shared printer is shown as it is.
        QPrinter& Printer = QPrinterInfo::printerInfo(Name).isNull() ? SharedPrinter() : SelectPrinter(Name);
        const TPrinterChoice Choice = ChoosePrinter(Printer, Parent);
        if (Choice == TPrinterChoice::Cancelled)
            return false;
        // Name refers to the shared setup, so this takes effect for the next job. If the user
        // chose output to a file in the dialog, the name becomes empty and later jobs ask for a
        // PDF file.
        Name = Printer.outputFormat() == QPrinter::NativeFormat ? Printer.printerName() : QString();
        if (Choice == TPrinterChoice::PrinterAndPage)
            WritePaper(PrinterGroup, Printer.pageLayout());
        return true;
    } catch (const ESvkException& Error) {
        ShowErrorMessage(Error.Message(), TranslateText("Error"));
        return false;
    }
}

bool RunPrintJob(QWidget* Parent, const QString& Title, const std::function<void(TPrintJob&)>& Print)
{
    // Inside a combined job, exceptions are not caught here. Unless PrintAll catches them, they
    // reach the outer RunPrintJob, which gives up the whole job and shows a single message.
    if (CombinedJob) {
        Print(*CombinedJob);
        CombinedJob->End();
        return true;
    }
    QString PdfFile;
    if (CurrentPrinterSetup().PrinterName.isEmpty()) {
        PdfFile = AskPdfFileName(Parent, Title);
        if (PdfFile.isEmpty())
            return false;
    }
    // For a printer job PdfFile is empty and does not exist, so the reason stands alone; likewise
    // for a new file that was never written.
    const auto WithOutcome = [&](const QString& Reason) {
        return QFileInfo::exists(PdfFile)
                   ? Reason + "\n\n" + TranslateText("The existing file was left as it was.")
                   : Reason;
    };
    try {
        if (Deliver(PdfFile, Title, Print))
            return true;
        ShowInfoMessage(WithOutcome(TranslateText("There is nothing to print.")), TranslateText("Print"));
    } catch (const EPrintCancelled&) {
        return false;
    } catch (const std::bad_alloc&) {
        // This handler must stay ahead of the one for std::exception, from which bad_alloc
        // derives, or its bare what() text would be shown.
        ShowErrorMessage(WithOutcome(TranslateText(
                             "Not enough memory for printing please try again using a lower resolution.")),
                         TranslateText("Error"));
    } catch (const std::exception& Error) {
        ShowErrorMessage(WithOutcome(QString::fromUtf8(Error.what())), TranslateText("Error"));
    }
    return false;
}

bool RunCombinedPrintJob(QWidget* Parent, const QString& Title, const std::function<void()>& PrintAll)
{
    return RunPrintJob(Parent, Title, [&](TPrintJob& Job) {
        // Resets the pointer even when PrintAll throws; otherwise later print commands would write
        // to a destroyed job. A nested combined job gets the same job and puts the same pointer
        // back.
        const QScopedValueRollback Combining(CombinedJob, &Job);
        PrintAll();
    });
}
