#include "documents/PlotOutput.h"

#include "ModelView.h"
#include "printing/PdfPrintJob.h"
#include "support/PdfText.h"

#include <gmock/gmock.h>

TEST(PlotOutput, APageHasFrameTitleLegendAndRulersAsText)
{
    TView View(skFooting);
    View.Show(ctUy);
    View.ShowInMillimetres();
    View.Document.PlotWorld().SetDrawingSize(400, 300);
    const TViewTransform OnScreen = View.Document.PlotWorld().ViewTransform();

    const QTemporaryDir Folder;
    TPdfPrintJob Job(Folder.filePath("plot.pdf"));
    PlotToPrinter(View.Document, Job, {.PrintRulers = true, .ProjectDescription = "Harbour wall"});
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
            QPainter Canvas(&Image);
            PlotToCanvas(View.Document, Canvas, Image.rect(), 96, {});
        }
        EXPECT_TRUE(Image == View.Document.Renderer().Picture({400, 300}).convertToFormat(Image.format()));
        // Too small for anything but the frame.
        EXPECT_FALSE(PlotToBitmap(View.Document, {40, 30}, {.PrintRulers = true}).isNull());
    }
}
