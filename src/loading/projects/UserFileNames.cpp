#include "loading/projects/UserFileNames.h"

#include "loading/projects/ProjectManager.h"
#include "platform/DriveCheck.h"

TUserFileNames::TUserFileNames(const TProjectManager& Project, TFile File, const QString& CopyFolder)
{
    const TProjectDir& Dir = Project.ProjectDir();
    if (IsDriveResponding(Dir.HomeProjectDir())) {
        Source = (Dir.*File)(TProjectDir::fuRead);
        Target = (Dir.*File)(TProjectDir::fuWrite);
    } else if (CopyFolder.isEmpty()) {
        throw EProjectDir(Project.ReasonOf(TProjectState::Unreachable));
    }
}
