/*
 * Routes a picture to one of three destinations, drawing it only when it is needed. The clipboard
 * and the PNG export both call Draw inside a try block, so running out of memory or an
 * ESvkException while drawing ends in a message box like a failed write. A print job gets the
 * Print callback instead and is left to RunPrintJob.
 */
#include "widgets/print/ImageOutput.h"

#include "core/text/Translate.h"
#include "platform/SaveFile.h"
#include "platform/SvkException.h"
#include "widgets/Clipboard.h"
#include "widgets/MessageBoxes.h"
#include "widgets/WaitCursor.h"
#include "widgets/print/OutputFileDialog.h"
#include "widgets/print/Printing.h"

#include <QImageWriter>

namespace {

void SavePng(const QImage& Image, const QString& FileName)
{
    TSaveFile File(FileName);
    QImageWriter Writer(&File, "png");
    Writer.setCompression(77); // Qt maps 0 to 100 to the levels 0 to 9; this is level 7
    // CommitFile is reached only after opening and writing have both succeeded, so a half-written
    // picture is never committed.
    if (!File.open(QIODevice::WriteOnly) || !Writer.write(Image) || !CommitFile(File))
        throw ESvkException(File.errorString());
}

void CopyImageToClipboard(const std::function<QImage()>& Draw)
{
    QString Problem;
    try {
        PutOnClipboard(Draw());
        return;
    } catch (const std::bad_alloc&) {
        Problem = TranslateText("Not enough memory for copying the image to the clipboard.");
    } catch (const ESvkException& Error) {
        Problem = Error.Message();
    }
    ShowErrorMessage(Problem, TranslateText("Error"));
}

void ExportImage(QWidget* Parent, const QString& Description, const std::function<QImage()>& Draw)
{
    const QString FileName = AskOutputFileName(
        Parent, {TranslateText("Export image"), {{TranslateText("Image files (*.PNG)"), "PNG"}}},
        Description);
    if (FileName.isEmpty())
        return;

    // Running out of memory shows this sentence alone, as its handler is empty; an ESvkException
    // adds its own message on a second line.
    QString Problem = TranslateText("Problem exporting image.");
    try {
        // Wait ends with the try block, before the message box opens.
        const TWaitCursor Wait;
        SavePng(Draw(), FileName);
        return;
    } catch (const std::bad_alloc&) {
    } catch (const ESvkException& Error) {
        Problem += u'\n' + Error.Message();
    }
    ShowErrorMessage(Problem, TranslateText("Error"));
}

} // namespace

void DeliverPicture(QWidget* Parent, TCopyDestination Destination, const QString& Description,
                    const std::function<QImage()>& Draw, const std::function<void(TPrintJob&)>& Print)
{
    if (Destination == cdClipBoard)
        CopyImageToClipboard(Draw);
    else if (Destination == cdExport)
        ExportImage(Parent, Description, Draw);
    else if (Destination == cdPrinter)
        RunPrintJob(Parent, Description, Print);
}
