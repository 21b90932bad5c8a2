#include "charts/documents/ChartDocument.h"

#include "charts/documents/Metafile.h"
#include "core/text/Translate.h"
#include "platform/SaveFile.h"
#include "printing/ReportFileName.h"
#include "project/OutputProjectManager.h"
#include "widgets/chart/ChartPainter.h"

#include <QDir>
#include <QScopeGuard>

namespace {

constexpr QSize PictureSize(1600, 1100);
constexpr double ScreenResolution = 96;

} // namespace

const TDataModel& TChartDocument::DataModel() const
{
    return ProjectManager().DataModel();
}

void TChartDocument::PaintPage(QPainter& Painter, const QSize& PageSize, int Resolution,
                               const TPrintRecord& Record, const std::optional<TChartView>& Zoom) const
{
    TPrintContext& Context = ProjectManager().PrintContext();
    const int Step = Context.PlotFrame.Data().Step;
    const auto RestoreStep = qScopeGuard([&] { Context.PlotFrame.SetStep(Step); });
    Context.PlotFrame.SetStep(ShowsLoadedStep() ? Step : -1);
    const QRect Area = Context.DrawPlotPage(Painter, PageSize, Resolution, Record);

    TChart Chart = ChartData().ToChart();
    Chart.LegendVisible = Record.PrintLegend;
    PaintChart(Painter, Area, Chart, {.Scale = Resolution / ScreenResolution, .Zoom = Zoom});
}

QImage TChartDocument::Picture(const TPrintRecord& Record, const std::optional<TChartView>& Zoom) const
{
    QImage Image(PictureSize, QImage::Format_RGB32);
    if (Image.isNull())
        throw std::bad_alloc();
    Image.fill(Qt::white);
    {
        QPainter Painter(&Image);
        PaintPage(Painter, PictureSize, Record.FontScaling, Record, Zoom);
    }
    return Image;
}

TChartDocument::TChapter TChartDocument::AddImageToReport(const QString& Folder, const QString& ChapterNr)
{
    if (!IsInitialized())
        Initialize();
    const TPrintRecord Record{.ProjectDescription = ProjectManager().PrintContext().Description};
    const QByteArray Bytes = PictureAsMetafile(Picture(Record), Record.FontScaling);
    const QString Description = ChapterNr + ' ' + GetDescription();
    QSaveFile File(QDir(Folder).filePath(SanitizeReportFileName(Description + ".WMF")));
    if (!File.open(QIODevice::WriteOnly) || File.write(Bytes) != Bytes.size() || !CommitFile(File))
        throw ESvkException(TranslateFormat("The file %s could not be saved.", File.fileName()) + '\n' +
                            File.errorString());
    return {Description, File.fileName()};
}

std::vector<TChartDocument::TChapter>
TChartDocument::AddTablesToReport(const QString& Folder, const QString& ChapterNr, bool ConvertText)
{
    if (!IsInitialized())
        Initialize();
    TTableDataCurves Tables(ProjectManager(), ChartData());
    Tables.Initialize();
    std::vector<TChapter> Chapters;
    for (int Index = 0; Index < Tables.NrTabels(); ++Index)
        Chapters.push_back(Tables.AddTableToReport(
            Folder, Index, ChapterNr + '.' + QString::number(Index + 1), ConvertText));
    return Chapters;
}
