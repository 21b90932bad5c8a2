#include "storage/project/UserFilePlace.h"

#include "storage/project/FileParts.h"

QStringList TUserFilePlace::ConflictCopies() const
{
    if (!HasConflictCopies)
        return {};
    const TFileParts List(Target());
    const auto IsCopy = [&, Stem = List.Stem.normalized(QString::NormalizationForm_C)](const QString& File) {
        const QString Name = File.normalized(QString::NormalizationForm_C);
        if (Name.size() <= Stem.size() + List.Extension.size() ||
            !Name.startsWith(Stem, Qt::CaseInsensitive) ||
            !Name.endsWith(List.Extension, Qt::CaseInsensitive))
            return false;
        // Windows names what the user has copied himself "Dam - Copy.SVS".
        const QStringView Rest = QStringView(Name).sliced(Stem.size());
        return !Rest.front().isLetterOrNumber() && !Rest.startsWith(u" - ");
    };
    QStringList Copies;
    for (const QString& Name : ProjectFs::FileNames(List.Folder))
        if (IsCopy(Name))
            Copies += List.Folder + Name;
    return Copies;
}
