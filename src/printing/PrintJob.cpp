/*
 * Runs a print job on one paged device, with a single painter that stays active from the first
 * Begin to Finish. OpenTarget runs before the first page and CommitTarget after the painter has
 * ended, so derived classes can prepare and deliver their output there. Documents follow each
 * other on new sheets in between.
 */
#include "printing/PrintJob.h"

#include "core/text/Translate.h"

#include <QLocale>

#include <set>

QPageLayout::Orientation TPrintJob::Orientation() const
{
    const QSizeF Page = FDevice.pageLayout().fullRect().size();
    return Page.width() > Page.height() ? QPageLayout::Landscape : QPageLayout::Portrait;
}

void TPrintJob::SetOrientation(QPageLayout::Orientation Value)
{
    Q_ASSERT(!FPrinting);
    // Toggles Qt's orientation instead of setting Value, because the two can differ: Ledger in
    // Qt's portrait is wide, so asking for Portrait has to switch Qt to landscape.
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
    // Beginning the painter also starts the first sheet; a later document finds it active and
    // needs just a new page.
    if (!(FPageCount == 0 ? FPainter.begin(&FDevice) : FDevice.newPage()))
        throw EPrintJob(FailureMessage());
    // Paired with the restore in End, so that the next document does not inherit fonts, pens or
    // transforms.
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
    // The exchange makes a second End harmless: restore runs once for each save.
    if (std::exchange(FPrinting, false))
        FPainter.restore();
    FPageNumber = 1;
}

void TPrintJob::Finish()
{
    End();
    // The painter is inactive when no document was begun, and then CommitTarget is skipped.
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

// Ends the painter while the derived class's device still exists, without calling CommitTarget.
void TPrintJob::ReleaseDevice()
{
    End();
    if (FPainter.isActive())
        FPainter.end();
}

QPageLayout DefaultPageLayout()
{
    static const std::set<QLocale::Territory> UseLetter{
        QLocale::Belize,       QLocale::Canada,     QLocale::Chile,       QLocale::Colombia,
        QLocale::CostaRica,    QLocale::ElSalvador, QLocale::Guatemala,   QLocale::Mexico,
        QLocale::Nicaragua,    QLocale::Panama,     QLocale::Philippines, QLocale::PuertoRico,
        QLocale::UnitedStates, QLocale::Venezuela};
    const auto Paper = UseLetter.contains(QLocale().territory()) ? QPageSize::Letter : QPageSize::A4;
    return {QPageSize(Paper), QPageLayout::Portrait, QMarginsF(10, 10, 10, 10), QPageLayout::Millimeter};
}
