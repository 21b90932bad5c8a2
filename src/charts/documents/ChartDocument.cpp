#include "charts/documents/ChartDocument.h"

#include "charts/documents/Metafile.h"
#include "core/text/MarkupText.h"
#include "model/FormulasText.h"
#include "printing/PaintedImage.h"
#include "printing/PrintContext.h"
#include "printing/ReportResultData.h"
#include "project/OutputProjectManager.h"
#include "widgets/chart/ChartLayout.h"
#include "widgets/chart/ChartPainter.h"

#include <QScopeGuard>

namespace {

constexpr QSize PictureSize(1600, 1100);
constexpr double ScreenResolution = 96;

} // namespace

void TChartDocument::Initialize()
{
    FPhasesRevision = ProjectManager().PhasesRevision();
    FFormulas = FormulasText(DataModel().CalculatedResults);
    FShowsStressForNonPorous = DataModel().ShowStressForNonPorous;
    TVisualizationDataBase::Initialize();
}

bool TChartDocument::IsOutdated() const
{
    return FPhasesRevision != ProjectManager().PhasesRevision() ||
           FShowsStressForNonPorous != DataModel().ShowStressForNonPorous ||
           (DependsOnUnits() && FFormulas != FormulasText(DataModel().CalculatedResults));
}

const TDataModel& TChartDocument::DataModel() const
{
    return ProjectManager().DataModel();
}

// Its title says what a note says on the screen.
TChart TChartDocument::ChartOnPaper(const TPrintRecord& Record) const
{
    TChart Chart = ChartData().ToChart();
    Chart.LegendVisible = Record.PrintLegend;
    for (const QString& Text : LeftOut())
        Chart.Title += " - " + Text;
    return Chart;
}

QStringList TChartDocument::LeftOut() const
{
    QStringList Texts = FOutcome.Notes();
    std::ranges::transform(Texts, Texts.begin(), EscapeMarkupText);
    return Texts;
}

std::unique_ptr<TTableDataCurves> TChartDocument::Tables() const
{
    return std::make_unique<TTableDataCurves>(ProjectManager(), ChartData(), FOutcome.Notes());
}

void TChartDocument::PaintPage(QPainter& Painter, const QSize& PageSize, int Resolution,
                               const TPrintRecord& Record, const std::optional<TChartView>& Zoom) const
{
    TPrintContext& Context = ProjectManager().PrintContext();
    const int Step = Context.PlotFrame.Data().Step;
    const auto RestoreStep = qScopeGuard([&] { Context.PlotFrame.SetStep(Step); });
    Context.PlotFrame.SetStep(ShowsLoadedStep() ? Step : -1);
    const QRect Area = Context.DrawPlotPage(&Painter, PageSize, Resolution, Record);

    PaintChart(Painter, Area, ChartOnPaper(Record), {.Scale = Resolution / ScreenResolution, .Zoom = Zoom});
}

QImage TChartDocument::Picture(const TPrintRecord& Record, const std::optional<TChartView>& Zoom) const
{
    const TChart Chart = ChartOnPaper(Record);
    const auto PlotShare = [&](int Resolution) {
        const QRect Page =
            ProjectManager().PrintContext().DrawPlotPage(nullptr, PictureSize, Resolution, Record);
        const double Scale = Resolution / ScreenResolution;
        const TChartLayout Layout(Chart, {{}, QSizeF(Page.size()) / Scale}, TChartStyle::Paper(), Zoom);
        return Layout.IsValid() ? Layout.Plot.width() * Layout.Plot.height() * Scale * Scale /
                                      (PictureSize.width() * PictureSize.height())
                                : 0;
    };
    const int Resolution = FittingTextScale(Record.FontScaling, PlotShare);
    return PaintedImage(PictureSize, Resolution, [&](QPainter& Painter) {
        PaintPage(Painter, PictureSize, Resolution, Record, Zoom);
    });
}

void TChartDocument::AddImageToReport(TReportResultData& Report, const QString& ChapterNr)
{
    if (!IsInitialized())
        Initialize();
    const TChartData Data = ChartData();
    const TPrintRecord Record{.PrintLegend = Data.HasLegend,
                              .PrintCompanyLogo = true,
                              .ProjectDescription = ProjectManager().PrintContext().Description};
    const QString Description = ChapterNr + ' ' + (Data.Title.isEmpty() ? GetDescription() : Data.Title);
    const QString FileName = Report.ChapterFileName(Description, ".WMF");
    const QImage Image = Picture(Record);
    SaveReportFile(FileName, PictureAsMetafile(Image, qRound(0.0254 * Image.dotsPerMeterX())));
    Report.Add(ChapterNr, Description, FileName);
}

void TChartDocument::AddTablesToReport(TReportResultData& Report, const QString& ChapterNr, bool ConvertText)
{
    if (!IsInitialized())
        Initialize();
    const auto Tables = this->Tables();
    Tables->Initialize();
    for (int Index = 0; Index < Tables->NrTabels(); ++Index)
        Tables->AddTableToReport(Report, Index, ConvertText, ChapterNr + '.' + QString::number(Index + 1));
}
