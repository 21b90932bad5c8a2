/*
 * Paints a plot into a rectangle: the picture of the model first, then the title, legend and
 * rulers around it. Bitmap and printer output both pass through PlotPage, where the print context
 * draws the page and returns the area that is left for PlotToCanvas. TPanelSizes divides that
 * area, both for painting and for PlotShare, which only measures. So the text scale chosen in
 * PlotToBitmap rests on the layout that is then painted.
 */
#include "documents/PlotOutput.h"

#include "core/text/MarkupText.h"
#include "documents/VisualizationData.h"
#include "printing/LandscapePage.h"
#include "printing/PaintedImage.h"
#include "printing/PrintContext.h"
#include "printing/ReportResultData.h"
#include "project/OutputProjectManager.h"
#include "visualization/drawers/PanelPainting.h"

#include <QBuffer>
#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

constexpr QSize GraphicSize{1800, 1250};
// A plot with a shorter side gets no picture, but its title, legend and rulers are still painted.
constexpr int MinPictureSide = 11; // pixels

// The sizes of what surrounds a plot.
struct TPanelSizes
{
    TPanelSizes(const TVisualizationData& Document, int Resolution, const TPlotElements& Elements)
    {
        // A part that is not shown takes 0 pixels, so PlotIn leaves its room to the model. A size
        // of 40 at 96 pixels per inch becomes 80 at 192.
        const auto Pixels = [&](bool IsShown, int At96) {
            return IsShown ? qRound(At96 * Resolution / 96.0) : 0;
        };
        RulerWidth = Pixels(Elements.Rulers, VerticalRulerWidth);
        RulerHeight = Pixels(Elements.Rulers, HorizontalRulerHeight);
        LegendWidth =
            Pixels(Elements.Legend && Document.DisplayManager().CanDisplayLegend(), LegendPanelWidth);
        TitleHeight = Elements.Title ? TTitleDrawer::CalculateHeight(PanelFont(Resolution), nullptr) : 0;
    }

    QRect PlotIn(const QRect& Area) const
    {
        // An area of 1000 x 800 with rulers of 40 and 30, a legend of 100 and a title of 60 leaves
        // 860 x 710. In a small area the result can have negative sides, so callers must clamp
        // them.
        return Area.adjusted(RulerWidth, RulerHeight, -LegendWidth, -TitleHeight);
    }

    int RulerWidth, RulerHeight, LegendWidth, TitleHeight;
};

TPlotElements ElementsOf(const TPrintRecord& Record)
{
    return {Record.PrintTitle, Record.PrintLegend, Record.PrintRulers};
}

void PlotPage(TVisualizationData& Document, QPainter& Canvas, const QSize& Size, int Resolution,
              const TPrintRecord& Record)
{
    const QRect Area =
        Document.ProjectManager().PrintContext().DrawPlotPage(&Canvas, Size, Resolution, Record);
    PlotToCanvas(Document, Canvas, Area, Resolution, ElementsOf(Record));
}

// The part of an image's area that is left to the model.
double PlotShare(const TVisualizationData& Document, const QSize& Size, const TPrintRecord& Record,
                 int Resolution)
{
    const QRect Area =
        Document.ProjectManager().PrintContext().DrawPlotPage(nullptr, Size, Resolution, Record);
    const QRect Plot = TPanelSizes(Document, Resolution, ElementsOf(Record)).PlotIn(Area);
    // Each side is clamped by itself, as two negative sides would multiply to a positive share. A
    // plot of 900 x 500 in an image of 1800 x 1250 gives 0.2.
    return double(std::max(0, Plot.width())) * std::max(0, Plot.height()) /
           (double(Size.width()) * Size.height());
}

} // namespace

void PlotToCanvas(TVisualizationData& Document, QPainter& Canvas, const QRect& Area, int Resolution,
                  const TPlotElements& Elements)
{
    {
        // While the user turns the view, its frames lack what lies over the model.
        TOpenGLRenderer& Renderer = Document.Renderer();
        // The old quality is captured before it is changed, and comes back at the end of this
        // block, even if UpdateScene throws.
        const auto Restore = qScopeGuard([&, Quality = Renderer.Quality()] { Renderer.SetQuality(Quality); });
        Renderer.SetQuality(rqNormal);
        Document.UpdateScene();
    }
    Canvas.save();
    const auto Restore = qScopeGuard([&] { Canvas.restore(); });
    Canvas.setFont(PanelFont(Resolution));
    Canvas.setPen(Qt::black);

    const TPanelSizes Sizes(Document, Resolution, Elements);
    const QRect Plot = Sizes.PlotIn(Area);

    const std::unique_ptr<TPlotWorld> Camera = Document.PlotWorld().Clone();
    // The scale of the legend and the rulers need a view even when the plot has no room, hence at
    // least one pixel each way.
    Camera->SetDrawingSize(std::max(1, Plot.width()), std::max(1, Plot.height()));
    const TRRect View = Camera->GetViewRect();
    // Set only while this plot is painted; the old value returns on every way out, exceptions
    // included.
    const QScopedValueRollback HasLegend(Document.PlotOutputSettings().HasLegend, Sizes.LegendWidth > 0);
    // First, so that it cannot cover the borders of the other parts.
    if (std::min(Plot.width(), Plot.height()) >= MinPictureSide) {
        const QImage Picture = Document.Renderer().Picture(
            Plot.size(), {.Camera = Camera.get(), .FontResolution = double(Resolution)});
        if (Picture.isNull())
            throw std::bad_alloc();
        Canvas.drawImage(Plot, Picture);
    }

    // The title runs below the vertical ruler and the plot, but not below the legend.
    if (Elements.Title)
        Document.TitleDrawer().DrawToPrinter(
            Canvas, QRect(QPoint(Area.left(), Plot.bottom() + 5), QPoint(Plot.right(), Area.bottom())));
    if (Sizes.LegendWidth > 0) {
        // A local drawer, so the length scale for this plot's height stays out of the document's
        // own legend.
        TLegendDrawer Legend = Document.LegendDrawer();
        Document.SetLengthScale(Legend, View, Plot.height());
        // QRect::right() is the last column inside the plot, so the legend starts one further.
        Legend.DrawToCanvas(
            Canvas, QRect(QPoint(Plot.right() + 1, Area.top()), QPoint(Area.right(), Plot.bottom())), false);
    }
    if (Elements.Rulers) {
        const double Factor = Document.LengthFactor();
        TRulerDrawer Ruler;
        Ruler.SetParameters(rHorz, Factor * View.Left, Factor * View.Right);
        Ruler.DrawToCanvas(Canvas, {Plot.left(), Area.top(), Plot.width(), Sizes.RulerHeight});
        Ruler.SetParameters(rVert, Factor * View.Top, Factor * View.Bottom);
        Ruler.DrawToCanvas(Canvas, {Area.left(), Plot.top(), Sizes.RulerWidth, Plot.height()});
    }
}

QImage PlotToBitmap(TVisualizationData& Document, const QSize& Size, const TPrintRecord& Record)
{
    // Nothing is painted while scales are tried. The chosen one then serves as the resolution of
    // the whole page.
    const int Resolution = FittingTextScale(
        Record.FontScaling, [&](int Scale) { return PlotShare(Document, Size, Record, Scale); });
    return PaintedImage(Size, Resolution,
                        [&](QPainter& Canvas) { PlotPage(Document, Canvas, Size, Resolution, Record); });
}

QImage PlotToGraphic(TVisualizationData& Document, const TPrintRecord& Record)
{
    return PlotToBitmap(Document, GraphicSize, Record);
}

void PlotToPrinter(TVisualizationData& Document, TPrintJob& Job, const TPrintRecord& Record)
{
    // The page size is read inside the callback, while the job is in landscape.
    PrintLandscapePage(Job, [&](QPainter& Canvas) {
        PlotPage(Document, Canvas, Job.PageRect().size(), Job.Resolution(), Record);
    });
}

void AddImageToReport(TVisualizationData& Document, TReportResultData& Report, const QString& ChapterNr,
                      const QString& CustomDescription)
{
    Document.Initialize();
    const QString Name =
        ChapterNr + ' ' + (CustomDescription.isEmpty() ? Document.GetDescription() : CustomDescription);
    const QString FileName = Report.ChapterFileName(Name, ".PNG");
    // If the file may not be written, the painting is skipped, but the chapter is still added and
    // refers to that file name.
    if (Report.CanWriteFile(FileName)) {
        const TPrintRecord Record{.PrintFrame = false,
                                  .PrintCompanyLogo = true,
                                  .ProjectDescription =
                                      Document.ProjectManager().PrintContext().PlotDescription()};
        QBuffer Png;
        if (!PlotToGraphic(Document, Record).save(&Png, "PNG"))
            throw std::bad_alloc();
        SaveReportFile(FileName, Png.data());
    }
    Report.Add(ChapterNr, MarkupToReportText(Name), FileName);
}
