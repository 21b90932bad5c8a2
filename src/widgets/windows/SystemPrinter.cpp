#include "widgets/print/SystemPrinter.h"

#include "core/text/Translate.h"
#include "widgets/print/Printing.h"
#include "widgets/windows/PdfPageDialog.h"

#include <QPrinterInfo>
#include <private/qprintengine_win_p.h>

#include <cstring>
#include <utility>

#include <commdlg.h>

namespace {

struct TEngineAccess : QWin32PrintEngine // these are protected
{
    using QWin32PrintEngine::d_ptr;
    using QWin32PrintEngine::flushAndInit;
};

QWin32PrintEngine& EngineOf(const QPrinter& Printer)
{
    return *static_cast<QWin32PrintEngine*>(Printer.printEngine());
}

// A copy of what is set for the printer; null if it can't be asked.
HGLOBAL OptionsOf(const QPrinter& Printer)
{
    const QPaintEnginePrivate* Data = (EngineOf(Printer).*&TEngineAccess::d_ptr).data();
    const DEVMODEW* Options = static_cast<const QWin32PrintEnginePrivate*>(Data)->devMode;
    if (!Options)
        return nullptr;
    const std::size_t Size = Options->dmSize + Options->dmDriverExtra;
    const HGLOBAL Copy = GlobalAlloc(GHND, Size);
    std::memcpy(GlobalLock(Copy), Options, Size);
    GlobalUnlock(Copy);
    return Copy;
}

// Mends what Qt gets wrong when the orientation changes during a job.
class TPrinter : public QPrinter
{
public:
    TPrinter() : QPrinter(HighResolution)
    {
        setFontEmbeddingEnabled(false); // draws texts as measured, whatever fonts the printer has
    }

    // Qt refuses the whole layout if the printer needs wider margins. These are wide enough for both
    // orientations.
    bool setPageLayout(const QPageLayout& Layout) override
    {
        setPageSize(Layout.pageSize());
        setPageOrientation(Layout.orientation());
        QPageLayout Own = pageLayout();
        Own.setUnits(Layout.units());
        const QMarginsF Least = Own.minimumMargins();
        // One per cent more, because Windows cuts a line that is rounded outwards.
        const double Widest = 1.01 * std::max({Least.left(), Least.top(), Least.right(), Least.bottom()});
        return setPageMargins(Layout.margins() | QMarginsF(Widest, Widest, Widest, Widest), Layout.units());
    }
    bool setPageOrientation(QPageLayout::Orientation Orientation) override
    {
        if (printerState() == Active)
            (EngineOf(*this).*&TEngineAccess::flushAndInit)(true); // else Qt draws it only after this change
        return QPrinter::setPageOrientation(Orientation);
    }
    bool newPage() override
    {
        const bool IsDone = QPrinter::newPage();
        const QPageLayout Layout = pageLayout();
        setPageMargins(Layout.margins(), Layout.units()); // measures the turned sheet
        return IsDone;
    }

protected:
    // Qt measures the former sheet until the next page begins.
    int metric(PaintDeviceMetric Metric) const override
    {
        const QSize Size = pageLayout().paintRectPixels(resolution()).size();
        return Metric == PdmWidth    ? Size.width()
               : Metric == PdmHeight ? Size.height()
                                     : QPrinter::metric(Metric);
    }
};

// Why Windows did not take a job is only in Qt's log.
QString Complaints;
QtMessageHandler FormerHandler;

void ListenForComplaints(QtMsgType Type, const QMessageLogContext& Context, const QString& Text)
{
    if (Text.contains("Win32PrintEngine::"))
        Complaints += Text;
    FormerHandler(Type, Context, Text);
}

class TPrinterJob : public TPrintJob
{
public:
    explicit TPrinterJob(QPrinter& Printer) : TPrintJob(Printer), FPrinter(Printer)
    {
        Complaints.clear();
        FormerHandler = qInstallMessageHandler(ListenForComplaints);
    }
    ~TPrinterJob() override
    {
        // Qt's own abort does nothing.
        if (FPrinter.printerState() == QPrinter::Active)
            AbortDoc(EngineOf(FPrinter).getDC());
        ReleaseDevice();
        qInstallMessageHandler(FormerHandler);
        FPrinter.setCopyCount(1); // copies are for one job
    }

private:
    // Qt takes the name for a format when it reports that Windows refused the job. An invisible space after
    // "%" makes it plain text there.
    void OpenTarget() override { FPrinter.setDocName(QString(Title()).replace('%', "%\u200B")); }
    void CommitTarget() override
    {
        if (!Complaints.isEmpty())
            throw EPrintJob(FailureMessage());
    }
    QString FailureMessage() const override
    {
        // Printers that write a file ask for its name.
        if (Complaints.contains(qt_error_string(ERROR_CANCELLED)))
            throw EPrintCancelled();
        return TPrintJob::FailureMessage();
    }

    QPrinter& FPrinter;
};

} // namespace

std::unique_ptr<QPrinter> NewPrinter()
{
    return std::make_unique<TPrinter>();
}

// Qt's dialog is the one that prints: what "Apply" has changed there stays after "Cancel".
TPrinterChoice ChoosePrinter(QPrinter& Printer, QWidget* Parent)
{
    const auto Refuse = [](const QString& Name) {
        throw EPrintJob(TranslateFormat("The printer \"%s\" is not available.", Name));
    };
    Printer.setOutputFormat(QPrinter::NativeFormat); // there may have been no printer at first
    if (Printer.outputFormat() != QPrinter::NativeFormat)
        Refuse(QPrinterInfo::availablePrinterNames().value(0));

    QDialog Blocker(Parent); // Windows itself only blocks the window of Parent
    Blocker.setAttribute(Qt::WA_DontShowOnScreen);
    Blocker.setModal(true);
    Blocker.show();
    PRINTDLGW Dialog = {};
    Dialog.lStructSize = sizeof Dialog;
    Dialog.hwndOwner = reinterpret_cast<HWND>(Parent->window()->winId());
    Dialog.Flags = PD_PRINTSETUP;
    Dialog.hDevNames = EngineOf(Printer).createGlobalDevNames();
    Dialog.hDevMode = OptionsOf(Printer);
    bool IsAccepted = PrintDlgW(&Dialog);
    if (!IsAccepted && CommDlgExtendedError() != 0) {
        // The printer may have gone. The user chooses another one, beginning with the usual one.
        GlobalFree(std::exchange(Dialog.hDevMode, nullptr));
        GlobalFree(std::exchange(Dialog.hDevNames, nullptr));
        IsAccepted = PrintDlgW(&Dialog);
        if (!IsAccepted && CommDlgExtendedError() != 0)
            Refuse(Printer.printerName());
    }
    if (IsAccepted)
        EngineOf(Printer).setGlobalDevMode(Dialog.hDevNames, Dialog.hDevMode); // keeps the options
    else
        GlobalFree(Dialog.hDevMode);
    GlobalFree(Dialog.hDevNames);
    if (!IsAccepted)
        return TPrinterChoice::Cancelled;
    ResetPrinterOptions(Printer);
    return TPrinterChoice::PrinterAndPage;
}

// Qt has read those of the new printer, which may need other margins.
void ResetPrinterOptions(QPrinter& Printer)
{
    Printer.setPageLayout(Printer.pageLayout());
}

std::unique_ptr<TPrintJob> NewPrinterJob(QPrinter& Printer)
{
    return std::make_unique<TPrinterJob>(Printer);
}

// The system's dialog only knows the paper of printers.
bool ChoosePdfPage(QPageLayout& Page, QWidget* Parent)
{
    TPdfPageDialog Dialog(Page, Parent);
    if (Dialog.exec() != QDialog::Accepted)
        return false;
    Page = Dialog.Page();
    return true;
}
