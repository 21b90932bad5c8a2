#include "widgets/print/SystemPrinter.h"

#include <QChildEvent>
#include <QComboBox>
#include <QDoubleSpinBox>
#include <QLibrary>
#include <QPageSetupDialog>
#include <QPrintDialog>
#include <QPrintEngine>
#include <QPrinter>
#include <QPushButton>

namespace {

constexpr auto CupsOptions = QPrintEngine::PrintEnginePropertyKey(0xfe00); // Qt's PPK_CupsOptions

// Shows no ranges of pages, which Qt offers whatever the options: one kind would have no effect, the other
// would silently hold for all later jobs. "Properties" begins with the printer's page, not with its usual
// one.
class TPrinterSetupDialog : public QPrintDialog
{
public:
    using QPrintDialog::QPrintDialog;

    // In the window of "Properties", which Qt creates anew for each printer.
    bool HasChosenPage() const { return findChild<QDialog*>("ChosenPage"); }

private:
    void childEvent(QChildEvent* Event) override
    {
        QPrintDialog::childEvent(Event);
        if (Event->polished()) // it is about to be shown
            ShowPage(*Event->child());
    }
    // Qt offers no way to do this. Another release may have other fields, which then keep what they show.
    void ShowPage(const QObject& Properties) const
    {
        auto* Sizes = Properties.findChild<QComboBox*>("pageSizeCombo");
        const auto* Units = Properties.findChild<QComboBox*>("unitCombo");
        if (!Sizes || !Units)
            return;
        for (int Index = 0; Index < Sizes->count(); ++Index)
            if (Sizes->itemData(Index).value<QPageSize>().isEquivalentTo(FPage.pageSize())) {
                Sizes->setCurrentIndex(Index);
                break;
            }
        const QMarginsF Margins = FPage.margins(Units->currentData().value<QPageLayout::Unit>());
        for (const auto& [Name, Margin] : {std::pair("leftMargin", Margins.left()),
                                           {"topMargin", Margins.top()},
                                           {"rightMargin", Margins.right()},
                                           {"bottomMargin", Margins.bottom()}})
            if (auto* Field = Properties.findChild<QDoubleSpinBox*>(Name))
                Field->setValue(Margin);
    }
    void showEvent(QShowEvent* Event) override
    {
        QPrintDialog::showEvent(Event);
        if (auto* PageRange = findChild<QWidget*>("gbPrintRange"))
            PageRange->hide();
        if (const auto* Button = findChild<QPushButton*>("properties"))
            connect(Button, &QPushButton::clicked, this, [this] {
                if (auto* Properties = findChild<QDialog*>(); Properties && Properties->result() == Accepted)
                    Properties->setObjectName("ChosenPage");
            });
    }

    const QPageLayout FPage = printer()->pageLayout();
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

} // namespace

std::unique_ptr<QPrinter> NewPrinter()
{
    return std::make_unique<QPrinter>(QPrinter::HighResolution);
}

TPrinterChoice ChoosePrinter(QPrinter& Printer, QWidget* Parent)
{
    const QString FormerName = Printer.printerName();
    const QPageLayout Page = Printer.pageLayout();
    const QPrinter::ColorMode ColorMode = Printer.colorMode();
    const QPrinter::DuplexMode Duplex = Printer.duplex();
    TPrinterSetupDialog Dialog(&Printer, Parent);
    Dialog.setOptions(QPrintDialog::PrintShowPageSize | QPrintDialog::PrintCollateCopies);
    if (Dialog.exec() != QDialog::Accepted) {
        // Qt has selected the printer that the user looked at, with what that one can do.
        Printer.setPrinterName(FormerName);
        Printer.setPageLayout(Page);
        Printer.setColorMode(ColorMode);
        Printer.setDuplex(Duplex);
        return TPrinterChoice::Cancelled;
    }
    if (Dialog.HasChosenPage())
        return TPrinterChoice::PrinterAndPage;
    Printer.setPageLayout(Page); // Qt has gone back to the printer's usual one
    return TPrinterChoice::Printer;
}

void ResetPrinterOptions(QPrinter& Printer)
{
    Printer.printEngine()->setProperty(CupsOptions, QStringList());
}

std::unique_ptr<TPrintJob> NewPrinterJob(QPrinter& Printer)
{
    return std::make_unique<TPrinterJob>(Printer);
}

bool ChoosePdfPage(QPageLayout& Page, QWidget* Parent)
{
    QPrinter Printer;
    Printer.setOutputFormat(QPrinter::PdfFormat);
    Printer.setPageLayout(Page);
    if (QPageSetupDialog(&Printer, Parent).exec() != QDialog::Accepted)
        return false;
    Page = Printer.pageLayout();
    return true;
}
