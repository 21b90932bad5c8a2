/*
 * Turns the location of a project into a list of folder and stem pairs, and finds the file for an
 * extension by walking that list. The constructor fills FPlaces in search order: working copy,
 * data folder, then beside the project file. Reading takes the first hit in that order, while
 * writing skips the places behind a working copy. Folder, stem and extension are simply joined, so
 * a folder, TempDir included, has to end with a slash.
 */
#include "storage/project/ProjectPlaces.h"

#include "platform/ProjectFs.h"

#include <QFileInfo>

#include <algorithm>

namespace {
// The base name of the files inside the data folder.
constexpr auto DataStem = "data";
} // namespace

TProjectPlaces::TProjectPlaces(TProjectFileNames Names, const QString& TempDir, TReferenceFile Reference)
    : FNames(std::move(Names)), FTempDir(TempDir), FReference(std::move(Reference))
{
    const QString& Base = FReference.ProjectBase;
    // "D:/Work/Dam" is split into "D:/Work/" and "Dam". Without a slash lastIndexOf gives -1, and
    // the whole base becomes the name.
    const qsizetype NameStart = Base.lastIndexOf('/') + 1;
    FProjectName = Base.mid(NameStart);
    FProjectFolder = Base.left(NameStart);
    // ToDataFileName reads FProjectName, so this has to follow the split above.
    for (QString& Name : FReference.Deleted)
        Name = ToDataFileName(Name);

    if (HasTempDir())
        for (const QString& Stem : {QString(DataStem), FNames.GivenStem})
            FPlaces.push_back({FTempDir, Stem, false});
    if (!ProjectDirectory().isEmpty()) {
        QStringList Stems = {DataStem, FProjectName, FNames.GivenStem};
        if (FNames.ProjectType == ptSorvik3DKanvo)
            Stems += FProjectName + '.';
        Stems.removeDuplicates();
        for (const QString& Stem : std::as_const(Stems))
            FPlaces.push_back({ProjectDirectory(), Stem, HasTempDir()});
    }
    if (!Base.isEmpty())
        FPlaces.push_back({FProjectFolder, FProjectName, HasTempDir()});

    // New files are named as the project file is, where that lies; beside it only without a data folder.
    const auto HoldsProject = [&](const TPlace& Place) {
        return !Place.IsBehindCopy && ProjectFs::Exists(Place.Folder + Place.Stem + FNames.ProjectExtension);
    };
    const auto IsFolder = [](const TPlace& Place) {
        return !Place.IsBehindCopy && ProjectFs::Exists(Place.Folder);
    };
    auto Own = std::ranges::find_if(FPlaces, HoldsProject);
    // A project file beside the data folder does not decide: the first writable folder that exists
    // does. Without a working copy, D:/Work/Dam.Q2D leads to D:/Work/Dam.Q2DAT/ and "data" if that
    // folder is there, otherwise to D:/Work/ and "Dam".
    if (Own == FPlaces.end() || Own->Folder == FProjectFolder)
        Own = std::ranges::find_if(FPlaces, IsFolder);
    FOwnPlace = Own != FPlaces.end() ? *Own : HasTempDir() ? FPlaces.front() : FPlaces.back();
    // A new file needs the folder as it is named on the disk.
    if (const QString Folder = ProjectFs::Find(FOwnPlace.Folder); !Folder.isEmpty())
        FOwnPlace.Folder = Folder.endsWith('/') ? Folder : Folder + '/';
}

QString TProjectPlaces::ProjectDirectory() const
{
    const bool HasFolder = !FProjectName.isEmpty() && !FNames.FolderExtension.isEmpty();
    return HasFolder ? FProjectFolder + FProjectName + FNames.FolderExtension + '/' : QString();
}

QString TProjectPlaces::FileRead(const QString& Extension) const
{
    for (const TPlace& Place : FPlaces) {
        const QString Name = Place.Stem + Extension;
        // Without this check, a file deleted in the working copy would come back from the project
        // behind it.
        if (Place.IsBehindCopy && IsDeleted(Name))
            continue;
        if (const QString Found = ProjectFs::Find(Place.Folder + Name); !Found.isEmpty())
            return Found;
    }
    return {};
}

QStringList TProjectPlaces::ExtensionsRead() const
{
    QStringList Extensions;
    for (const TPlace& Place : FPlaces) {
        const QString Start = Place.Stem.normalized(QString::NormalizationForm_C) + '.';
        const QStringList FileNames = ProjectFs::FileNames(Place.Folder);
        Extensions.reserve(Extensions.size() + FileNames.size());
        for (const QString& FileName : FileNames) {
            const QString Name = FileName.normalized(QString::NormalizationForm_C);
            // The size less one keeps the dot: "Dam.L03" with the start "Dam." gives ".L03". An
            // extension found in two places is listed twice.
            if (Name.startsWith(Start, Qt::CaseInsensitive) && !(Place.IsBehindCopy && IsDeleted(Name)))
                Extensions += Name.mid(Start.size() - 1);
        }
    }
    return Extensions;
}

QString TProjectPlaces::FileWrite(const QString& Extension) const
{
    // A file that lies only behind the working copy is not found here, so its new version goes to
    // FOwnPlace.
    for (const TPlace& Place : FPlaces)
        if (!Place.IsBehindCopy)
            if (const QString Found = ProjectFs::Find(Place.Folder + Place.Stem + Extension);
                !Found.isEmpty())
                return Found;
    return FOwnPlace.Folder + FOwnPlace.Stem + Extension;
}

bool TProjectPlaces::Holds(const QString& File) const
{
    // Only the folder counts, not the stem, so a file of another project beside this one gives
    // true as well.
    const QString Name = QFileInfo(File).fileName();
    return std::ranges::any_of(
        FPlaces, [&](const TPlace& Place) { return ProjectFs::Find(Place.Folder + Name) == File; });
}

QString TProjectPlaces::ToDataFileName(const QString& FileName) const
{
    // The dot is part of the comparison, so "Dam2.L03" does not pass for a file of "Dam".
    for (const QString& Stem : {FProjectName, FNames.GivenStem})
        if (FileName.startsWith(Stem + '.', Qt::CaseInsensitive))
            return DataStem + FileName.mid(Stem.size());
    return FileName;
}

bool TProjectPlaces::IsDeleted(const QString& FileName) const
{
    return !FReference.Deleted.isEmpty() &&
           FReference.Deleted.contains(ToDataFileName(FileName), Qt::CaseInsensitive);
}
