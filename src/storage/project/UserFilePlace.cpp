/*
 * Finds the conflict copies of a list in its folder by their names, and makes names for new ones.
 * Names are compared in composed form and without regard to case, but returned as the folder
 * spells them.
 */
#include "storage/project/UserFilePlace.h"

#include "storage/project/FileParts.h"
#include "storage/project/ProjectFiler.h"

#include <QDateTime>

namespace {

const QString MarkOfCopy = ".unsaved-";

QString NormalForm(const QString& Name)
{
    return Name.normalized(QString::NormalizationForm_C);
}

} // namespace

QStringList TUserFilePlace::ConflictCopies() const
{
    const TFileParts List(Home);
    const QString ListName = NormalForm(List.Stem + List.Extension);
    QStringList Stems{NormalForm(List.Stem)};
    // For "data.SVS" in "Dam.Q2DAT/" the slash is chopped off, the folder's stem is "Dam", and
    // "Dam" becomes the second stem to look for.
    if (const QString Data = TProjectFiler::DataStem;
        HasConflictCopies && SameName(ListName.section('.', 0, 0), Data))
        Stems += NormalForm(TFileParts(List.Folder.chopped(1)).Stem + List.Stem.sliced(Data.size()));
    const auto IsCopy = [&](const QString& Name, const QString& Stem) {
        // The length check keeps stem and extension from overlapping in a short name.
        if (Name.size() < Stem.size() + List.Extension.size() ||
            !Name.startsWith(Stem, Qt::CaseInsensitive) ||
            !Name.endsWith(List.Extension, Qt::CaseInsensitive))
            return false;
        const QStringView Rest = QStringView(Name).sliced(Stem.size());
        // Windows names what the user has copied himself "Dam - Copy.SVS".
        return Rest.startsWith(MarkOfCopy) ||
               (HasConflictCopies && !Rest.front().isLetterOrNumber() && !Rest.startsWith(u" - "));
    };
    QStringList Copies(Find(Copy));
    Copies.removeAll({});
    for (const QString& File : ProjectFs::FileNames(List.Folder))
        if (const QString Name = NormalForm(File);
            !SameName(Name, ListName) && std::ranges::any_of(Stems, std::bind_front(IsCopy, Name)))
            Copies += List.Folder + File;
    return Copies;
}

QString TUserFilePlace::NameOfCopy() const
{
    const TFileParts List(Home);
    // Gives a name like "Dam.unsaved-20261231-104500.SVS", which ConflictCopies accepts by its
    // mark even where HasConflictCopies is false.
    return List.Stem + MarkOfCopy + QDateTime::currentDateTime().toString("yyyyMMdd-HHmmss") + List.Extension;
}
