/*
 * Turns the values of a derived document into a page, a picture or report files. The drawn outputs
 * start from ChartData, whose chart is painted into what the page frame and the notes leave free.
 * Picture first measures that space without a painter and then paints through PaintPage at the
 * resolution it found. Initialize records the state of the project that IsOutdated compares later,
 * and the report methods call it themselves if the values have not been read.
 */
#include "charts/documents/ChartDocument.h"

#include "charts/documents/Metafile.h"
#include "core/text/Translate.h"
#include "core/text/WrapText.h"
#include "printing/PaintedImage.h"
#include "printing/PrintContext.h"
#include "printing/ReportResultData.h"
#include "project/OutputProjectManager.h"
#include "widgets/chart/ChartLayout.h"
#include "widgets/chart/ChartPainter.h"

#include <QFontMetricsF>
#include <QPainter>
#include <QScopeGuard>

namespace {

constexpr QSize PictureSize(1600, 1100);
constexpr double ScreenResolution = 96;

} // namespace

void TChartDocument::Initialize()
{
    // These three describe the project as it is when the reading starts; IsOutdated compares the
    // same three.
    FPhasesRevision = ProjectManager().PhasesRevision();
    FFormulas = DataModel().CalculatedResults.Items();
    FShowsStressForNonPorous = DataModel().ShowStressForNonPorous;
    TVisualizationDataBase::Initialize();
}

bool TChartDocument::IsOutdated() const
{
    // Changed formulas count only for a document that depends on units; other charts stay valid
    // when the user edits a formula.
    return FPhasesRevision != ProjectManager().PhasesRevision() ||
           FShowsStressForNonPorous != DataModel().ShowStressForNonPorous ||
           (DependsOnUnits() && FFormulas != DataModel().CalculatedResults.Items());
}

const TDataModel& TChartDocument::DataModel() const
{
    return ProjectManager().DataModel();
}

QStringList TChartDocument::Notes() const
{
    QStringList Texts = FOutcome.Notes();
    const TChart Chart = ChartData().ToChart();
    // Also true when there are no curves at all. This note goes first, before the reasons from the
    // reading.
    if (std::ranges::none_of(Chart.Series, [](const TChartSeries& Series) {
            return std::ranges::any_of(Series.Points, IsPlottable);
        }))
        Texts.prepend(TranslateText("No step has values of these curves."));
    return Texts;
}

TChart TChartDocument::ChartOnPaper(const TPrintRecord& Record) const
{
    TChart Chart = ChartData().ToChart();
    // The print record decides on the legend here, not the chart data; AddImageToReport copies the
    // one into the other.
    Chart.LegendVisible = Record.PrintLegend;
    return Chart;
}

QRect TChartDocument::PaintNotes(QPainter* Painter, const QRect& Area, double Scale) const
{
    constexpr double Margin = 8;
    const QFont Font = TChartStyle::Paper().Font;
    // Text is measured in unscaled units and enlarged by the painter: an area 1600 pixels wide at
    // scale 2 gives 800 - 16 = 784. Wrapping is therefore the same with and without a painter.
    const double Width = Area.width() / Scale - 2 * Margin;
    const QStringList Lines = WrapText(Notes().join(u' '), Font, Width);
    const double Height = QFontMetricsF(Font).height() * double(Lines.size());
    if (Lines.join(QString()).isEmpty())
        return Area;
    // Rounded up so that the last line is not cut: a height of 30 with the margin of 8 at scale
    // 1.5 takes 57 pixels.
    const QRect Rest = Area.adjusted(0, 0, 0, -qCeil((Height + Margin) * Scale));
    if (Painter) {
        Painter->save();
        // QRect::bottom is the last row inside the rectangle, so the notes start one row below it.
        Painter->translate(Rest.left(), Rest.bottom() + 1);
        Painter->scale(Scale, Scale);
        Painter->setFont(Font);
        Painter->setPen(TChartStyle::Paper().Text);
        Painter->drawText(QRectF(Margin, 0, Width, Height), Qt::AlignLeft | Qt::TextDontClip,
                          Lines.join(u'\n'));
        Painter->restore();
    }
    return Rest;
}

std::unique_ptr<TTableDataCurves> TChartDocument::Tables() const
{
    // Passes the notes of the reading, not the virtual Notes, so the remark that no step has
    // values is not in the table captions.
    return std::make_unique<TTableDataCurves>(ProjectManager(), ChartData(), FOutcome.Notes());
}

void TChartDocument::PaintPage(QPainter& Painter, const QSize& PageSize, int Resolution,
                               const TPrintRecord& Record, const std::optional<TChartView>& Zoom) const
{
    TPrintContext& Context = ProjectManager().PrintContext();
    const int Step = Context.PlotFrame.Data().Step;
    // The print context is shared by the project, so its step must be put back however this method
    // is left. The guard has to exist before SetStep changes it.
    const auto RestoreStep = qScopeGuard([&] { Context.PlotFrame.SetStep(Step); });
    Context.PlotFrame.SetStep(ShowsLoadedStep() ? Step : -1);
    const double Scale = Resolution / ScreenResolution;
    const QRect Area =
        PaintNotes(&Painter, Context.DrawPlotPage(&Painter, PageSize, Resolution, Record), Scale);

    PaintChart(Painter, Area, ChartOnPaper(Record), {.Scale = Scale, .Zoom = Zoom});
}

QImage TChartDocument::Picture(const TPrintRecord& Record, const std::optional<TChartView>& Zoom) const
{
    const TChart Chart = ChartOnPaper(Record);
    // The share of the picture that the plot itself gets at a resolution. Layout sizes are
    // unscaled, so both sides are multiplied by Scale: at 192 pixels per inch a plot of 600 by 400
    // covers 960000 of 1760000 pixels, about 0.55. A layout without room for a plot counts as 0.
    const auto PlotShare = [&](int Resolution) {
        const double Scale = Resolution / ScreenResolution;
        const QRect Page = PaintNotes(
            nullptr, ProjectManager().PrintContext().DrawPlotPage(nullptr, PictureSize, Resolution, Record),
            Scale);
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
    // An inch is 0.0254 metres: 7559 dots per metre become 192 per inch. Rounding removes the loss
    // from the whole number that QImage stores.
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
