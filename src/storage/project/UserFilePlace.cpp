#include "storage/project/UserFilePlace.h"

#include "storage/project/FileParts.h"

QStringList TUserFilePlace::ConflictCopies() const
{
    if (IsBesideProject)
        return {};
    const TFileParts List(Target());
    const auto IsCopy = [&, Stem = List.Stem.normalized(QString::NormalizationForm_C)](const QString& File) {
        const QString Name = File.normalized(QString::NormalizationForm_C);
        const qsizetype Rest = Name.size() - Stem.size() - List.Extension.size();
        return Rest > 0 && Name.startsWith(Stem, Qt::CaseInsensitive) &&
               Name.endsWith(List.Extension, Qt::CaseInsensitive) && !Name[Stem.size()].isLetterOrNumber();
    };
    QStringList Copies;
    for (const QString& Name : ProjectFs::FileNames(List.Folder))
        if (IsCopy(Name))
            Copies += List.Folder + Name;
    return Copies;
}
