#include "loading/projects/UserFilePlaces.h"

#include "loading/projects/ProjectManager.h"
#include "platform/DriveCheck.h"

TUserFilePlace PlaceToSave(const TProjectManager& Project, const QString& Extension,
                           const QString& CopyFolder)
{
    const TProjectDir& Dir = Project.ProjectDir();
    if (IsDriveResponding(Dir.HomeProjectDir()))
        return Dir.PlaceOf(Extension);
    if (CopyFolder.isEmpty())
        throw EProjectDir(Project.ReasonOf(TProjectState::Unreachable));
    return {.Home = CopyFolder + '/' + Dir.HomeProject() + Extension};
}

QStringList FilesOfTheUser(const TProjectDir& Files)
{
    QStringList Names{Files.HIS(), Files.SIS()};
    for (const char* Extension : {".ANT", ".GXL.xml", ".HIS.xml", ".NSL", ".SVS"}) {
        const TUserFilePlace Place = Files.PlaceOf(Extension);
        Names << Place.Home << Place.ConflictCopies();
    }
    return Names;
}
