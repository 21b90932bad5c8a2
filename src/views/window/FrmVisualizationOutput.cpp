/*
 * Delivers a plot window's picture to a printer, the clipboard or an export. PrintOptions reports
 * what can be offered and what is shown now. PrintDisplay draws the plot, then hands
 * DeliverPicture two callbacks, one yielding an image and one printing on a job, both using the
 * same print record.
 */
#include "documents/PlotOutput.h"
#include "project/OutputProjectManager.h"
#include "views/panels/ViewPanels.h"
#include "views/window/FrmVisualization.h"
#include "widgets/print/ImageOutput.h"

#include <QScopeGuard>

// Printing, copying and exporting a plot window.

bool TFrmVisualization::CanPrintDisplay(TCopyDestination Destination) const
{
    return ProjectManager().HasStep() &&
           (Destination == cdPrinter || Destination == cdClipBoard || Destination == cdExport);
}

TViewPrintOptions TFrmVisualization::PrintOptions() const
{
    const TFlagManager& Flags = DisplayManager()->FlagManager();
    // A 3D plot has no rulers to offer, so Shown reports them off there even if vfRulers is set.
    const bool HasRulers = !Document().PlotWorld().Is3D();
    return {.Group = psgPlot,
            .Subject = Document().SubjectName(),
            .Offered = {true, DisplayManager()->CanDisplayLegend(), HasRulers},
            .Shown = {Flags.IsViewFlagSet(vfTitle), FPanels->ShowsLegend(),
                      HasRulers && Flags.IsViewFlagSet(vfRulers)}};
}

void TFrmVisualization::PrintDisplay(TCopyDestination Destination, const TPrintRecord& PrintRecord)
{
    // Must precede the guard: locals die in reverse order, so the renderer is released, also after
    // an exception, while the views are still held open.
    const TKeepViewsOpen KeepOpen;
    // Sixty covered windows would keep as many pages.
    const auto Release = qScopeGuard([this] {
        if (IsCovered())
            Document().Renderer().Release();
    });
    DrawPlot(); // else the document would take pending changes, and the panels miss them
    DeliverPicture(
        this, Destination, Document().DescriptionWithSubject(), [&] { return PlotToGraphic(PrintRecord); },
        [&](TPrintJob& Job) { PlotToPrinter(Document(), Job, PrintRecord); });
}

QImage TFrmVisualization::PlotToGraphic(const TPrintRecord& PrintRecord)
{
    DrawPlot();
    return ::PlotToGraphic(Document(), PrintRecord);
}
