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
