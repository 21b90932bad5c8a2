#include "widgets/print/OutputFileDialog.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "widgets/MessageBoxes.h"
#include "widgets/ModalDialog.h"

#include <QLineEdit>
#include <QStandardPaths>

QString WithSuffix(const QString& Name, const QString& Suffix, const QStringList& Others)
{
    if (Name.isEmpty() ||
        (Others + QStringList(Suffix)).contains(QFileInfo(Name).suffix(), Qt::CaseInsensitive))
        return Name;
    return Name + (Name.endsWith(u'.') ? "" : ".") + Suffix;
}

TOutputFileDialog::TOutputFileDialog(QWidget* Parent, const TOutputFileKind& Kind, const QString& Folder)
    : QFileDialog(Parent, Kind.Caption, Folder, Kind.Filter), FSuffix(Kind.Suffix),
      FOtherSuffixes(Kind.OtherSuffixes)
{
    setAcceptMode(AcceptSave);
}

// Before Qt asks whether an existing file may be replaced.
void TOutputFileDialog::accept()
{
    if (auto* Name = findChild<QLineEdit*>("fileNameEdit");
        Name && !QFileInfo(directory(), Name->text()).isDir())
        Name->setText(WithSuffix(Name->text().trimmed(), FSuffix, FOtherSuffixes));
    QFileDialog::accept();
}

QString AskOutputFileName(QWidget* Parent, const TOutputFileKind& Kind, const QString& Title)
{
    static QString Folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    const TModalDialog<TOutputFileDialog> Dialog(Parent, Kind, Folder);
    if (const QString Name = CaptionToFileName(Title); !Name.isEmpty())
        Dialog->selectFile(Name + '.' + Kind.Suffix);
    if (!Dialog.Run())
        return {};
    const QString Chosen = Dialog->selectedFiles().value(0);
    Folder = QFileInfo(Chosen).path();
    // A desktop's own dialog leaves the suffix of any other known kind.
    const QString FileName = WithSuffix(Chosen, Kind.Suffix, Kind.OtherSuffixes);
    if (FileName != Chosen && QFileInfo::exists(FileName) &&
        !AskYesNo(TranslateFormat("%s already exists. Do you want to replace it?",
                                  QDir::toNativeSeparators(FileName)),
                  Kind.Caption))
        return {};
    return FileName;
}
