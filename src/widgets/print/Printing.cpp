#include "widgets/print/Printing.h"

#include "core/text/Translate.h"
#include "platform/SettingsStore.h"
#include "printing/PdfPrintJob.h"
#include "widgets/MessageBoxes.h"
#include "widgets/print/OutputFileDialog.h"

#include <QDir>
#include <QFileInfo>
#include <QLibrary>
#include <QPageSetupDialog>
#include <QPrintDialog>
#include <QPrintEngine>
#include <QPrinter>
#include <QPrinterInfo>
#include <QPushButton>
#include <QScopedValueRollback>

namespace {

TPrintJob* CombinedJob = nullptr; // during RunCombinedPrintJob

constexpr const char* PrinterGroup = "Output\\Printer";
constexpr const char* PdfGroup = "Output\\PdfFile";

constexpr auto CupsOptions = QPrintEngine::PrintEnginePropertyKey(0xfe00); // Qt's PPK_CupsOptions

// Layout with the paper and margins that the user chose last, if he ever did.
QPageLayout WithStoredPaper(const char* SettingsGroup, QPageLayout Layout)
{
    const TSettingsStore& Store = TSettingsStore::User();
    const QSizeF Paper{Store.ReadFloat(SettingsGroup, "PaperWidth"),
                       Store.ReadFloat(SettingsGroup, "PaperHeight")};
    if (Paper.isEmpty()) // Qt takes that for a size, too
        return Layout;
    if (const QPageSize Size(Paper, QPageSize::Millimeter, {}, QPageSize::FuzzyMatch); Size.isValid()) {
        Layout.setPageSize(Size);
        Layout.setOrientation(Store.ReadBool(SettingsGroup, "Landscape") ? QPageLayout::Landscape
                                                                         : QPageLayout::Portrait);
        const auto Margin = [&](const char* Name) { return Store.ReadFloat(SettingsGroup, Name, 10); };
        Layout.setUnits(QPageLayout::Millimeter);
        Layout.setMargins(
            {Margin("MarginLeft"), Margin("MarginTop"), Margin("MarginRight"), Margin("MarginBottom")});
    }
    return Layout;
}

void WritePaper(const char* SettingsGroup, const QPageLayout& Layout)
{
    TSettingsStore& Store = TSettingsStore::User();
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
    static QPageLayout Page = WithStoredPaper(PdfGroup, WithStoredPaper(PrinterGroup, DefaultPageLayout()));
    return Page;
}

// Keeps paper, orientation and printer properties from one job to the next.
QPrinter& SharedPrinter()
{
    static std::unique_ptr<QPrinter> Printer;
    if (!Printer) {
        Printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
        QPageLayout Layout = DefaultPageLayout();
        Layout.setPageSize(Printer->pageLayout().pageSize());
        Printer->setPageLayout(WithStoredPaper(PrinterGroup, Layout));
        qAddPostRoutine([] { Printer.reset(); });
    }
    return *Printer;
}

// Throws EPrintJob: QPrinter would silently keep the former printer.
QPrinter& SelectPrinter(const QString& Name)
{
    QPrinter& Printer = SharedPrinter();
    Printer.setOutputFileName({});
    const QString FormerName = Printer.printerName();
    Printer.setPrinterName(Name);
    if (Printer.outputFormat() != QPrinter::NativeFormat || Printer.printerName() != Name)
        throw EPrintJob(TranslateFormat("The printer \"%s\" is not available.", Name));
    if (FormerName != Name) { // Qt takes over what was set for the former printer
        const QPrinterInfo Info(Printer);
        Printer.setColorMode(Info.defaultColorMode());
        Printer.setDuplex(Info.defaultDuplexMode());
        Printer.printEngine()->setProperty(CupsOptions, QStringList());
    }
    Printer.setResolution(PrintResolution);
    return Printer;
}

// Shows no ranges of pages, which Qt offers whatever the options: one kind would have no effect, the other
// would silently hold for all later jobs.
class TPrinterSetupDialog : public QPrintDialog
{
public:
    using QPrintDialog::QPrintDialog;

    // In the window of "Properties", which Qt creates anew for each printer.
    bool HasChosenPage() const { return findChild<QDialog*>("ChosenPage"); }

private:
    void showEvent(QShowEvent* Event) override
    {
        QPrintDialog::showEvent(Event);
        if (auto* PageRange = findChild<QWidget*>("gbPrintRange"))
            PageRange->hide();
        connect(findChild<QPushButton*>("properties"), &QPushButton::clicked, this, [this] {
            if (auto* Properties = findChild<QDialog*>(); Properties->result() == Accepted)
                Properties->setObjectName("ChosenPage");
        });
    }
};

class TPrinterJob : public TPrintJob
{
public:
    explicit TPrinterJob(QPrinter& Printer) : TPrintJob(Printer), FPrinter(Printer) {}
    ~TPrinterJob() override
    {
        QPrintEngine& Engine = *FPrinter.printEngine();
        const QVariant Options = Engine.property(CupsOptions);
        // Qt cannot abort a CUPS job: ending the painter submits it. CUPS refuses one for page 0.
        if (FPrinter.printerState() == QPrinter::Active && !FPrinter.abort())
            Engine.setProperty(CupsOptions, QStringList{"page-ranges", "0"});
        ReleaseDevice();
        Engine.setProperty(CupsOptions, Options);
        FPrinter.setCopyCount(1); // copies are for one job
    }

private:
    void OpenTarget() override { FPrinter.setDocName(Title()); }
    void CommitTarget() override
    {
        // Qt does not say whether CUPS took the job.
        constexpr int FirstError = 0x400; // IPP_STATUS_ERROR_BAD_REQUEST
        const auto LastError = reinterpret_cast<int (*)()>(QLibrary::resolve("cups", 2, "cupsLastError"));
        if (FPrinter.printerState() == QPrinter::Error || (LastError && LastError() >= FirstError))
            throw EPrintJob(FailureMessage());
    }

    QPrinter& FPrinter;
};

QString AskPdfFileName(QWidget* Parent, const QString& Title)
{
    return AskOutputFileName(
        Parent, {TranslateText("Print to PDF file"), TranslateText("PDF files (*.pdf)"), "pdf"}, Title);
}

// Throws what Print and the job throw.
bool Deliver(const QString& PdfFile, const QString& Title, const std::function<void(TPrintJob&)>& Print)
{
    std::unique_ptr<TPrintJob> Job;
    if (PdfFile.isEmpty())
        Job = std::make_unique<TPrinterJob>(SelectPrinter(CurrentPrinterSetup().PrinterName));
    else
        Job = std::make_unique<TPdfPrintJob>(PdfFile, PdfPage());
    Job->SetTitle(Title);
    Print(*Job);
    Job->Finish();
    if (!PdfFile.isEmpty())
        PdfPage() = Job->Device().pageLayout(); // an orientation that the user agreed to stays
    return Job->PageCount() > 0;
}

} // namespace

TPrinterSetup& CurrentPrinterSetup()
{
    static TPrinterSetup Setup{QPrinterInfo::defaultPrinterName()};
    return Setup;
}

bool IsPrinterAvailable()
{
    return !QPrinterInfo::availablePrinterNames().isEmpty();
}

void ShowPdfSetup(QWidget* Parent)
{
    QPrinter Printer;
    Printer.setOutputFormat(QPrinter::PdfFormat);
    Printer.setPageLayout(PdfPage());
    if (QPageSetupDialog(&Printer, Parent).exec() == QDialog::Accepted) {
        PdfPage() = Printer.pageLayout();
        WritePaper(PdfGroup, PdfPage());
    }
}

void ShowPrinterSetup(QWidget* Parent)
{
    if (!IsPrinterAvailable())
        return ShowPdfSetup(Parent);
    try {
        QString& Name = CurrentPrinterSetup().PrinterName;
        QPrinter& Printer = Name.isEmpty() ? SharedPrinter() : SelectPrinter(Name);
        const QString FormerName = Printer.printerName();
        const QPageLayout Page = Printer.pageLayout();
        const QPrinter::ColorMode ColorMode = Printer.colorMode();
        const QPrinter::DuplexMode Duplex = Printer.duplex();
        TPrinterSetupDialog Dialog(&Printer, Parent);
        Dialog.setOptions(QPrintDialog::PrintShowPageSize | QPrintDialog::PrintCollateCopies);
        if (Dialog.exec() == QDialog::Accepted) {
            Name = Printer.outputFormat() == QPrinter::NativeFormat ? Printer.printerName() : QString();
            if (Dialog.HasChosenPage())
                WritePaper(PrinterGroup, Printer.pageLayout());
            else
                Printer.setPageLayout(Page); // Qt has gone back to the printer's usual one
        } else { // Qt has selected the printer that the user looked at, with what that one can do
            Printer.setPrinterName(FormerName);
            Printer.setPageLayout(Page);
            Printer.setColorMode(ColorMode);
            Printer.setDuplex(Duplex);
        }
    } catch (const ESvkException& Error) {
        ShowErrorMessage(Error.Message(), TranslateText("Error"));
    }
}

bool RunPrintJob(QWidget* Parent, const QString& Title, const std::function<void(TPrintJob&)>& Print)
{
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
        const QScopedValueRollback Combining(CombinedJob, &Job);
        PrintAll();
    });
}
