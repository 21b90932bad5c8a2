#include "printing/PrintJob.h"

#include "core/text/Translate.h"

QPageLayout::Orientation TPrintJob::Orientation() const
{
    const QSizeF Page = FDevice.pageLayout().fullRect().size();
    return Page.width() > Page.height() ? QPageLayout::Landscape : QPageLayout::Portrait;
}

void TPrintJob::SetOrientation(QPageLayout::Orientation Value)
{
    Q_ASSERT(!FPrinting);
    if (Value != Orientation())
        FDevice.setPageOrientation(FDevice.pageLayout().orientation() == QPageLayout::Portrait
                                       ? QPageLayout::Landscape
                                       : QPageLayout::Portrait);
}

void TPrintJob::Begin()
{
    Q_ASSERT(!FPrinting);
    if (FPageCount == 0)
        OpenTarget();
    if (!(FPageCount == 0 ? FPainter.begin(&FDevice) : FDevice.newPage()))
        throw EPrintJob(FailureMessage());
    FPainter.save();
    FPainter.setRenderHint(QPainter::LosslessImageRendering); // JPEG would blur contour bands
    FPrinting = true;
    ++FPageCount;
}

void TPrintJob::NewPage()
{
    Q_ASSERT(FPrinting);
    if (!FDevice.newPage())
        throw EPrintJob(FailureMessage());
    ++FPageNumber;
    ++FPageCount;
}

void TPrintJob::End()
{
    if (std::exchange(FPrinting, false))
        FPainter.restore();
    FPageNumber = 1;
}

void TPrintJob::Finish()
{
    End();
    if (!FPainter.isActive())
        return;
    if (!FPainter.end())
        throw EPrintJob(FailureMessage());
    CommitTarget();
}

QString TPrintJob::FailureMessage() const
{
    return TranslateText("The printer did not accept the print job.");
}

void TPrintJob::ReleaseDevice()
{
    End();
    if (FPainter.isActive())
        FPainter.end();
}

QPageLayout DefaultPageLayout()
{
    return {QPageSize(QPageSize::A4), QPageLayout::Portrait, QMarginsF(10, 10, 10, 10),
            QPageLayout::Millimeter};
}
