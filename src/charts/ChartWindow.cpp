/*
 * Shows a chart document in a window with a note below it, and provides zoom, table, print, copy
 * and export. Values flow one way: ReadValues lets the document load them, and UpdateChart turns
 * them into the chart, the caption, the note and the state of the commands. ReadValues draws
 * nothing itself, so its caller must show the chart afterwards. ShowChart also resets the zoom.
 * Output is drawn by the document, which is given the zoom of the chart on the screen.
 */
#include "charts/ChartWindow.h"

#include "core/text/Translate.h"
#include "printing/LandscapePage.h"
#include "project/OutputProjectManager.h"
#include "tableviews/ModelTableWindow.h"
#include "widgets/MessageBoxes.h"
#include "widgets/Pictures.h"
#include "widgets/WaitCursor.h"
#include "widgets/chart/SorvikChart.h"
#include "widgets/print/ImageOutput.h"
#include "windows/ViewHost.h"

#include <QLabel>
#include <QVBoxLayout>

TChartWindow::TChartWindow(TViewHost& Host, std::unique_ptr<TChartDocument> ADocument)
    : TFrmMDIViewBase(Host, std::move(ADocument)), FViewMenu(new QMenu(TranslateText("&View"), this)),
      FChart(new TSorvikChart), FNote(new QLabel)
{
    setWindowIcon(SvkIcon("curves"));
    FNote->setObjectName("lblNote");
    FNote->setWordWrap(true);
    // A quarter of the line height, so that the margin grows with the font: 16 pixels give 4.
    FNote->setMargin(fontMetrics().height() / 4);
    auto* Layout = new QVBoxLayout(this);
    Layout->setContentsMargins({});
    Layout->setSpacing(0);
    Layout->addWidget(FChart, 1);
    Layout->addWidget(FNote);
    // Focus given to the window goes to the chart, which then receives the keys.
    setFocusProxy(FChart);

    AddCommand(
        {.Name = "mnuZoomIn", .Text = TranslateText("Zoom &in"), .Icon = "tool-zoom-in", .Run = [this] {
             FChart->ZoomIn();
         }});
    AddCommand(
        {.Name = "mnuZoomOut", .Text = TranslateText("Zoom &out"), .Icon = "tool-zoom-out", .Run = [this] {
             FChart->ZoomOut();
         }});
    AddCommand(
        {.Name = "mnuResetView", .Text = TranslateText("&Reset view"), .Icon = "reset-view", .Run = [this] {
             FChart->ResetView();
         }});
    FViewMenu->addSeparator();
    AddCommand({.Name = "mnuTable",
                .Text = TranslateText("&Table"),
                .Shortcuts = {Qt::CTRL | Qt::Key_T},
                .Icon = "result-table",
                .IsEnabled = [this] { return !FChart->Chart().Series.empty(); },
                .Run = [this] { (new TFrmModelTable(this, Document().Tables()))->show(); }});
}

void TChartWindow::AddCommand(TCommand Command)
{
    FToolBarActions += FCommands.Add(*FViewMenu, std::move(Command));
}

void TChartWindow::AddHostCommands()
{
    // Appended where the menu ends at the time of the call, so a derived class has to add its own
    // commands first. The actions stay off this window's tool bar, and those that the host does
    // not supply are skipped.
    FViewMenu->addSeparator();
    for (const THostCommand Command :
         {THostCommand::Copy, THostCommand::DisplayUnits, THostCommand::CurvesManager})
        if (QAction* Action = Host().Command(Command))
            FViewMenu->addAction(Action);
}

TChartDocument& TChartWindow::Document() const
{
    // The cast relies on the constructor, which passes nothing but a TChartDocument to the base
    // class.
    return *static_cast<TChartDocument*>(VisualizationData());
}

// --- Showing

void TChartWindow::Initialize()
{
    ProjectManager().ReloadPhaseData(); // with what was calculated since
    ReadValues();
    WarnOfMissingSteps();
    ShowChart();
}

// The curves are of other steps than the project's, so they stay when that changes.
void TChartWindow::ReInitializeDisplay()
{
    // The caption contains that of the project, so it is renewed even when the values stay.
    UpdateCaption();
    if (ProjectManager().IsOutdated() || // the files hold other values by now
        !ProjectManager().HasStep() || !Document().IsOutdated())
        return;
    ReadValues();
    UpdateChart();
}

void TChartWindow::UnitsChanged(const TUnitConverter&, const TUnitConverter&)
{
    if (Document().DependsOnUnits())
        ReadValues();
    // Resets the view in any case, as a zoomed range is in the numbers of the axes, which other
    // units can change: 0.1 m becomes 100 mm.
    ShowChart();
}

void TChartWindow::ReadValues()
{
    const TKeepViewsOpen KeepOpen;
    const TWaitCursor Wait;
    Document().Initialize();
}

void TChartWindow::WarnOfMissingSteps()
{
    const TKeepViewsOpen KeepOpen;
    if (const QString Message = Document().Outcome().Message(); !Message.isEmpty())
        ShowWarningMessage(Message, TranslateText("Curves"));
}

void TChartWindow::ShowChart()
{
    UpdateChart();
    FChart->ResetView();
}

void TChartWindow::UpdateChart()
{
    // Replaced before FCommands.Update(), since the series in the chart decide whether the table
    // command is enabled.
    FChart->EditChart() = Document().ChartData().ToChart();
    UpdateCaption();
    ShowNote();
    FCommands.Update();
}

void TChartWindow::UpdateCaption()
{
    setWindowTitle(ProjectManager().ProjectCaption() + " - " + Document().DescriptionWithSubject());
    SetViewDescription(windowTitle());
}

void TChartWindow::ShowNote()
{
    FNote->setText(Note());
    // Hidden when empty, as a visible label would still take room below the chart.
    FNote->setVisible(!FNote->text().isEmpty());
}

QString TChartWindow::Note() const
{
    return Document().Notes().join(' ');
}

// --- Output

bool TChartWindow::CanPrintDisplay(TCopyDestination Destination) const
{
    return Destination == cdPrinter || Destination == cdClipBoard || Destination == cdExport;
}

TViewPrintOptions TChartWindow::PrintOptions() const
{
    return {
        .Group = psgCurves, .Offered = {.Legend = true}, .Shown = {.Legend = FChart->Chart().LegendVisible}};
}

std::optional<TChartView> TChartWindow::Zoom() const
{
    return FChart->IsZoomed() ? std::optional(FChart->ChartLayout().View()) : std::nullopt;
}

// What the print dialog does not offer is as on the screen.
TPrintRecord TChartWindow::WithOwnLayout(TPrintRecord Record) const
{
    // Here the legend is offered, so the record decides. PrintOptions is virtual, and where an
    // override does not offer the legend, the screen decides.
    if (!PrintOptions().Offered.Legend)
        Record.PrintLegend = FChart->Chart().LegendVisible;
    return Record;
}

QImage TChartWindow::PlotToGraphic(const TPrintRecord& PrintRecord)
{
    return Document().Picture(WithOwnLayout(PrintRecord), Zoom());
}

void TChartWindow::PrintDisplay(TCopyDestination Destination, const TPrintRecord& PrintRecord)
{
    const TKeepViewsOpen KeepOpen;
    // Two ways to draw the same content: a finished image, or painting at the page size and
    // resolution of the print job. Both use WithOwnLayout and Zoom, so legend and range come out
    // alike.
    DeliverPicture(
        this, Destination, Document().DescriptionWithSubject(), [&] { return PlotToGraphic(PrintRecord); },
        [&](TPrintJob& Job) {
            PrintLandscapePage(Job, [&](QPainter& Canvas) {
                Document().PaintPage(Canvas, Job.PageRect().size(), Job.Resolution(),
                                     WithOwnLayout(PrintRecord), Zoom());
            });
        });
}
