#include "widgets/print/ImageOutput.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "platform/SaveFile.h"
#include "platform/SvkException.h"
#include "widgets/MessageBoxes.h"
#include "widgets/WaitCursor.h"
#include "widgets/print/Printing.h"

#include <QClipboard>
#include <QFileDialog>
#include <QGuiApplication>
#include <QImageWriter>

namespace {

void SavePng(const QImage& Image, const QString& FileName)
{
    QSaveFile File(FileName);
    QImageWriter Writer(&File, "png");
    Writer.setCompression(77); // Qt maps 0 to 100 to the levels 0 to 9; this is level 7
    if (!File.open(QFile::WriteOnly) || !Writer.write(Image) || !CommitFile(File))
        throw ESvkException(File.errorString());
}

void CopyImageToClipboard(const std::function<QImage()>& Draw)
{
    QString Problem;
    try {
        QGuiApplication::clipboard()->setImage(Draw());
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
    static QString Folder; // of the last export
    QFileDialog Dialog(Parent, TranslateText("Export image"), Folder, TranslateText("Image files (*.PNG)"));
    Dialog.setAcceptMode(QFileDialog::AcceptSave);
    Dialog.setDefaultSuffix("PNG");
    Dialog.selectFile(CaptionToFileName(Description.simplified().left(100)) + ".PNG");
    if (Dialog.exec() != QDialog::Accepted)
        return;
    const QString FileName = Dialog.selectedFiles().value(0);
    Folder = QFileInfo(FileName).path();

    QString Problem = TranslateText("Problem exporting image.");
    try {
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
