#include "widgets/print/OutputFileDialog.h"

#include "core/text/MarkupText.h"
#include "widgets/ModalDialog.h"

#include <QFileDialog>
#include <QStandardPaths>

QString AskOutputFileName(QWidget* Parent, const TOutputFileKind& Kind, const QString& Title)
{
    static QString Folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    const TModalDialog<QFileDialog> Dialog(Parent, Kind.Caption, Folder, Kind.Filter);
    Dialog->setAcceptMode(QFileDialog::AcceptSave);
    Dialog->setDefaultSuffix(Kind.Suffix);
    if (const QString Name = CaptionToFileName(Title); !Name.isEmpty())
        Dialog->selectFile(Name + '.' + Kind.Suffix);
    if (!Dialog.Run())
        return {};
    const QString FileName = Dialog->selectedFiles().value(0);
    Folder = QFileInfo(FileName).path();
    return FileName;
}
