#include "app/PrintOrCopy.h"

#include "app/MainWindow.h"
#include "core/text/Translate.h"
#include "widgets/NotifyDialog.h"
#include "widgets/print/PrintCopyDialog.h"
#include "widgets/print/Printing.h"

namespace {

// The dialog has asked only about what the active view offers. For the rest each view prints what it shows,
// and each project keeps its description unless the user has typed one.
void PrintAllViews(TKnvOutMainForm& MainForm, const TFrmMDIViewBase& Active, const TPrintRecord& Chosen)
{
    const TPlotElements Asked = Active.PrintOptions().Offered;
    const bool IsTyped = Chosen.ProjectDescription != Active.ProjectManager().PrintContext().Description;
    for (const auto& Project : MainForm.Projects())
        for (TFrmMDIViewBase* View : std::vector(Project->Views.Views())) {
            const TViewPrintOptions Own = View->PrintOptions();
            if (!View->CanPrintDisplay(cdPrinter) || Own.Group == psgTable)
                continue;
            TPrintRecord Record = Chosen;
            Record.PrintTitle = Asked.Title ? Chosen.PrintTitle : Own.Shown.Title;
            Record.PrintLegend = Asked.Legend ? Chosen.PrintLegend : Own.Shown.Legend;
            Record.PrintRulers = Asked.Rulers ? Chosen.PrintRulers && Own.Offered.Rulers : Own.Shown.Rulers;
            if (!IsTyped)
                Record.ProjectDescription = Project->Manager.PrintContext().Description;
            View->PrintDisplay(cdPrinter, Record);
        }
}

} // namespace

void PrintOrCopy(TKnvOutMainForm& MainForm, TCopyDestination Destination)
{
    const TKeepViewsOpen KeepOpen;
    TFrmMDIViewBase& View = *MainForm.ActiveView();
    TPrintContext& Context = View.ProjectManager().PrintContext();
    const TViewPrintOptions Options = View.PrintOptions();
    const TPrintCopyMode Mode = PrintCopyModeOf(Destination);
    const bool IsTable = Options.Group == psgTable;

    TPrintCopyDialog Dialog(&MainForm, {.Mode = Mode,
                                        .ShowLayout = Options.Offered.Any(),
                                        .ShowPrintRange = Mode == pcPrint,
                                        .ShowTextScale = Mode != pcPrint});
    Dialog.SetPrintRange(prActiveWindow);
    Dialog.SetProjectDescription(Context.Description);
    Dialog.SetPrintFrame(true);
    Dialog.CheckLayoutControls(Options.Shown);
    Dialog.EnableLayoutControls(Options.Offered);
    if (!Options.Offered.Any())
        Dialog.EnableFrameOptionsControls({.Description = true});

    TProjectPrintSettings& Settings = Context.PrintSettings.Items(Options.Group);
    Dialog.LoadSettings(Settings);
    if ((!IsTable || Mode == pcPrint) && Dialog.exec() != QDialog::Accepted)
        return;
    Dialog.SaveSettings(Settings);

    TNotifyDialog Notice(&MainForm);
    if (Mode == pcCopy && !IsTable)
        Notice.PutMessage(TranslateText("Copying ..."));
    else if (Mode == pcPrint && !IsTable && !CurrentPrinterSetup().PrinterName.isEmpty())
        Notice.PutMessage(TranslateText("Printing ...")); // a PDF file is asked for first
    if (Mode == pcPrint && Dialog.PrintRange() == prAllWindows)
        RunCombinedPrintJob(&MainForm, View.ProjectManager().ProjectName(),
                            [&] { PrintAllViews(MainForm, View, Dialog.PrintRecord()); });
    else
        View.PrintDisplay(Destination, Dialog.PrintRecord());
}
