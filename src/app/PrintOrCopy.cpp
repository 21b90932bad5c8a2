#include "app/PrintOrCopy.h"

#include "app/MainWindow.h"
#include "core/text/Translate.h"
#include "printing/PrintContext.h"
#include "widgets/NotifyDialog.h"
#include "widgets/print/PrintCopyDialog.h"
#include "widgets/print/Printing.h"

namespace {

// What the dialog proposes.
QString DescriptionFor(const TFrmMDIViewBase& View, const TViewPrintOptions& Options)
{
    const TPrintContext& Context = View.ProjectManager().PrintContext();
    if (Options.Group != psgPlot)
        return Context.Description;
    // The place of a cut is long, and a long description loses its end.
    if (View.CutNumber() && !Context.Phase.isEmpty())
        return Context.Phase + ", " + Options.Subject + ", " + Context.Description;
    return Options.Subject.isEmpty() ? Context.PlotDescription()
                                     : Options.Subject + ", " + Context.PlotDescription();
}

// The dialog has asked only about what the active view offers. For the rest each view prints what it shows.
// What the dialog proposed as description names the active view, so each view has its own in that place.
void PrintAllViews(TKnvOutMainForm& MainForm, const TFrmMDIViewBase& Active, const TPrintRecord& Chosen)
{
    const TViewPrintOptions Options = Active.PrintOptions();
    const TPlotElements Asked = Options.Offered;
    const QString Proposed = DescriptionFor(Active, Options);
    const qsizetype ProposedAt = Chosen.ProjectDescription.indexOf(Proposed);
    for (const auto& Project : MainForm.Projects())
        for (TFrmMDIViewBase* View : std::vector(Project->Views.Views())) {
            const TViewPrintOptions Own = View->PrintOptions();
            if (!View->CanPrintDisplay(cdPrinter) ||
                (Own.Group == psgTable && View != &Active)) // those can take thousands of pages
                continue;
            TPrintRecord Record = Chosen;
            Record.PrintTitle = Asked.Title ? Chosen.PrintTitle : Own.Shown.Title;
            Record.PrintLegend = Asked.Legend ? Chosen.PrintLegend : Own.Shown.Legend;
            if (Own.Group != psgPlot && View != &Active) // the legend of a chart belongs to it
                Record.PrintLegend &= Own.Shown.Legend;
            Record.PrintRulers = Asked.Rulers ? Chosen.PrintRulers && Own.Offered.Rulers : Own.Shown.Rulers;
            if (ProposedAt >= 0)
                Record.ProjectDescription.replace(ProposedAt, Proposed.size(), DescriptionFor(*View, Own));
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
                                        .Offered = Options.Offered,
                                        .Shown = Options.Shown,
                                        .ShowPrintRange = Mode == pcPrint,
                                        .ShowTextScale = Mode != pcPrint});
    Dialog.SetProjectDescription(DescriptionFor(View, Options));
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
