#include "widgets/print/OutputFileDialog.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "widgets/MessageBoxes.h"
#include "widgets/ModalDialog.h"

#include <QAbstractItemView>
#include <QLineEdit>
#include <QStandardPaths>

QString WithSuffix(const QString& Name, const QString& Suffix, const QStringList& Others)
{
    if (Name.isEmpty() ||
        (Others + QStringList(Suffix)).contains(QFileInfo(Name).suffix(), Qt::CaseInsensitive))
        return Name;
    return Name + (Name.endsWith(u'.') ? "" : ".") + Suffix;
}

TOutputFileDialog::TOutputFileDialog(QWidget* Parent, TOutputFileKind Kind, const QString& Folder)
    : QFileDialog(Parent, Kind.Caption, Folder), FKind(std::move(Kind))
{
    QStringList Filters;
    for (const TOutputFileType& Type : FKind.Types)
        Filters += Type.Filter;
    setNameFilters(Filters);
    setAcceptMode(AcceptSave);
}

QString TOutputFileDialog::CompleteName(const QString& Name) const
{
    const qsizetype Chosen = std::max<qsizetype>(0, nameFilters().indexOf(selectedNameFilter()));
    const QString& Suffix = FKind.Types[Chosen].Suffix;
    // Some desktops' own dialogs leave the proposed name as it is when the user chooses another type.
    if (const QString Proposed = '.' + FKind.Types.front().Suffix; Chosen > 0 && Name.endsWith(Proposed))
        return Name.chopped(Proposed.size()) + '.' + Suffix;
    QStringList Others = FKind.OtherSuffixes;
    for (const TOutputFileType& Type : FKind.Types)
        Others += Type.Suffix;
    return WithSuffix(Name, Suffix, Others);
}

// Before Qt asks whether an existing file may be replaced.
void TOutputFileDialog::accept()
{
    if (auto* Name = findChild<QLineEdit*>("fileNameEdit")) {
        // Qt selects the folders of a path while it is typed, and would open one of them instead of saving.
        if (QFileInfo(Name->text()).path() != ".")
            findChild<QAbstractItemView*>("listView")->clearSelection();
        if (!QFileInfo(directory(), Name->text()).isDir())
            Name->setText(CompleteName(Name->text().trimmed()));
    }
    QFileDialog::accept();
}

QString AskOutputFileName(QWidget* Parent, const TOutputFileKind& Kind, const QString& Title)
{
    static QString Folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    const TModalDialog<TOutputFileDialog> Dialog(Parent, Kind, Folder);
    if (const QString Name = CaptionToFileName(Title); !Name.isEmpty())
        Dialog->selectFile(Name + '.' + Kind.Types.front().Suffix);
    if (!Dialog.Run())
        return {};
    const QString Chosen = Dialog->selectedFiles().value(0);
    Folder = QFileInfo(Chosen).path();
    // A desktop's own dialog leaves the suffix of any other known kind.
    const QString FileName = Dialog->CompleteName(Chosen);
    if (FileName != Chosen && QFileInfo::exists(FileName) &&
        !AskYesNo(TranslateFormat("%s already exists. Do you want to replace it?",
                                  QDir::toNativeSeparators(FileName)),
                  Kind.Caption))
        return {};
    return FileName;
}
