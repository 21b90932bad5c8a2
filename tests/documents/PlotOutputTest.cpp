/*
 * Checks that plots sent to a PDF, a painter or an image carry the right texts, framing, legend
 * and resolution. The tests show a quantity of a sample model in a TView and send its document
 * through PlotToPrinter, PlotToCanvas, PlotToBitmap or PlotToGraphic. They then read the PDF page
 * back as text, look at the image's resolution, or compare pixels with another picture of the same
 * document. Output and screen share one document, so some tests also check that plotting leaves
 * the view transform, the screen picture or the render quality as it was.
 */
#include "documents/PlotOutput.h"

#include "ModelView.h"
#include "entities/selection/SelectionManager.h"
#include "printing/PdfPrintJob.h"
#include "support/PdfText.h"
#include "support/UserLocale.h"

#include <gmock/gmock.h>

#include <QRegularExpression>

TEST(PlotOutput, APageHasFrameTitleLegendAndRulersAsText)
{
    TView View(skFooting);
    View.Show(ctUy);
    View.ShowInMillimetres();
    View.Document.PlotWorld().SetDrawingSize(400, 300);
    // Kept from before the print, because the page has another size than the 400 x 300 drawing and
    // printing must not leave its own transform behind.
    const TViewTransform OnScreen = View.Document.PlotWorld().ViewTransform();

    const QTemporaryDir Folder;
    TPdfPrintJob Job(Folder.filePath("plot.pdf"));
    PlotToPrinter(View.Document, Job, {.PrintRulers = true, .ProjectDescription = "Harbour wall"});
    // The job has to be finished before the file is read back below.
    Job.Finish();
    EXPECT_EQ(Job.Orientation(), QPageLayout::Portrait);
    EXPECT_EQ(View.Document.PlotWorld().ViewTransform(), OnScreen);

    const QStringList Pages = PdfPages(Folder.filePath("plot.pdf"));
    ASSERT_EQ(Pages.size(), 1);
    for (const char* Text : {"Harbour wall", "Minimum value", "[mm]", "24000"})
        EXPECT_THAT(Pages[0].toStdString(), testing::HasSubstr(Text));
}

TEST(PlotOutput, APictureIsFramedAsTheViewIs)
{
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        TView View(Kind);
        View.Show(ctUy);
        View.Document.PlotWorld().SetDrawingSize(400, 300);
        View.Document.PlotWorld().Zoom(2);
        View.Document.PlotWorld().Rotate(0.1, 0.05);

        QImage Image(400, 300, QImage::Format_RGB32);
        {
            // The inner block destroys the painter, and so ends the painting, before the image is
            // compared.
            QPainter Canvas(&Image);
            PlotToCanvas(View.Document, Canvas, Image.rect(), 96, {});
        }
        // QImage compares unequal when the formats differ, hence the conversion before this
        // pixel-by-pixel check.
        EXPECT_TRUE(Image == View.Document.Renderer().Picture({400, 300}).convertToFormat(Image.format()));
        // Too small for anything but the frame.
        EXPECT_FALSE(PlotToBitmap(View.Document, {40, 30}, {.PrintRulers = true}).isNull());
    }
}

TEST(PlotOutput, LettersOnContourLinesComeWithTheLegendThatExplainsThem)
{
    constexpr QSize Size(400, 300);
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        TView View(Kind);
        View.Show(ctUy, ptContourLines);
        View.Document.PlotWorld().SetDrawingSize(Size.width(), Size.height());
        const auto OnScreen = [&](bool HasLegend) {
            if (View.Display.FlagManager().IsViewFlagSet(vfLegend) != HasLegend)
                View.Display.FlagManager().SwitchViewFlag(vfLegend);
            View.Document.UpdateScene();
            return View.Document.Renderer().Picture(Size).convertToFormat(QImage::Format_RGB32);
        };
        const auto Printed = [&](bool HasLegend) {
            // A legend gets its own strip beside the plot, so the image grows by LegendPanelWidth
            // and only the left 400 x 300 pixels are returned for comparison.
            QImage Image(Size + QSize(HasLegend ? LegendPanelWidth : 0, 0), QImage::Format_RGB32);
            QPainter Canvas(&Image);
            PlotToCanvas(View.Document, Canvas, Image.rect(), 96, {.Legend = HasLegend});
            return Image.copy(QRect(QPoint(), Size));
        };
        const QImage Letters = OnScreen(true), NoLetters = OnScreen(false);
        EXPECT_FALSE(NoLetters == Letters);
        for (const bool HasLegend : {true, false}) {
            const QImage Screen = OnScreen(HasLegend);
            // What is printed follows the option passed in, whichever way the legend flag of the
            // screen stands, and the screen picture is the same afterwards.
            EXPECT_TRUE(Printed(true) == Letters);
            EXPECT_TRUE(Printed(false) == NoLetters);
            EXPECT_TRUE(OnScreen(HasLegend) == Screen);
        }
    }
}

TEST(PlotOutput, APictureIsWholeWhileTheUserTurnsTheView)
{
    TView View(skBlock);
    ASSERT_TRUE(View.Project->SelectionManager().SelectStructuralElementAll({esPlate}));
    View.Show(ctUy);
    const QImage Whole = PlotToGraphic(View.Document, {.PrintFrame = false});
    // Lower quality is what the view has during a turn. The plot must still equal the one made
    // before, and the lower quality must still be set afterwards.
    View.Document.Renderer().SetQuality(rqLower);
    View.Document.Visualization().Invalidate();
    EXPECT_TRUE(PlotToGraphic(View.Document, {.PrintFrame = false}) == Whole);
    EXPECT_EQ(View.Document.Renderer().Quality(), rqLower);
}

TEST(PlotOutput, AllNumbersOfAPageHaveTheUsersDecimalSeparator)
{
    const TUserLocale Locale;
    const QTemporaryDir Folder;
    TView View(skFooting);
    for (const auto& [Quantity, PlotType] : {std::pair(ctUy, ptShadings), {ctUtot, ptNodeArrows}}) {
        View.Show(Quantity, PlotType);
        TPdfPrintJob Job(Folder.filePath("plot.pdf"));
        PlotToPrinter(View.Document, Job, {.PrintRulers = true});
        Job.Finish();
        const QString Page = PdfPages(Folder.filePath("plot.pdf")).value(0);
        // Not the version and the date.
        static const QRegularExpression WithPoint(R"((?<![\d.])\d+\.\d+(?![\d.]))"), WithComma(R"(\d,\d)");
        // The lookarounds skip chains of numbers: 24.5 would be caught, but neither 1.2.3 nor
        // 12.05.2024.
        EXPECT_EQ(WithPoint.match(Page).captured(), "") << Page.toStdString();
        // An empty page would pass the check above, so a fair number of decimal commas is required
        // as well.
        EXPECT_GT(Page.count(WithComma), 10);
    }
}

TEST(PlotOutput, APictureCarriesItsSizeAndKeepsRoomForTheModel)
{
    TView View(skFooting);
    View.Show(ctUy);
    for (const int Scale : {100, 150, 300}) {
        const QImage Picture = PlotToGraphic(View.Document, {.PrintRulers = true, .FontScaling = Scale});
        // An inch is 0.0254 m, so 3937 dots per metre come to 100 dots per inch. QImage stores
        // whole dots per metre, hence the tolerance below.
        const double Resolution = Picture.dotsPerMeterX() * 0.0254;
        EXPECT_EQ(Picture.dotsPerMeterY(), Picture.dotsPerMeterX());
        // Up to 150 the resolution follows the font scaling. At 300 it has to stay between 180 and
        // 250, which leaves room for the model beside the texts.
        if (Scale <= 150)
            EXPECT_NEAR(Resolution, Scale, 0.1);
        else
            EXPECT_THAT(Resolution, testing::AllOf(testing::Gt(180), testing::Lt(250)));
    }
    // A frame of a small video, from a screen with large texts.
    const QImage Frame = PlotToBitmap(View.Document, {640, 480}, {.PrintFrame = false, .FontScaling = 240});
    EXPECT_THAT(Frame.dotsPerMeterX() * 0.0254, testing::AllOf(testing::Gt(90), testing::Lt(200)));
}
