#include "loading/projects/ProjectNames.h"

#include "loading/projects/ProjectManager.h"
#include "storage/project/FileParts.h"

#include <QDir>

QString ProjectTypeName(const TProjectManager& Project)
{
    return CaptionOf(Project.ProjectType());
}

QString AnalysisTypeName(const TProjectManager& Project)
{
    return CaptionOf(Project.DataModel().GenInfo.AnalysisType);
}

QString CallTypeName(const TProjectManager& Project)
{
    return CaptionOf(Project.CallType());
}

QString ProjectFolder(const TProjectDir& ProjectDir)
{
    const QString& Folder = ProjectDir.HomeProjectDir();
    return TProjectDir::DetermineProjectTypeFromDirectory(Folder) == ptUndefined
               ? Folder
               : TFileParts(QDir::cleanPath(Folder)).Folder;
}

QString GetProjectFileNameInDirectory(const QString& ProjectFileName)
{
    const TFileParts Parts(ProjectFileName);
    const TProjectTypeInfo& Info =
        InfoOf(TProjectDir::DetermineProjectTypeFromFileExtension(Parts.Extension));
    return Parts.Folder + Parts.Stem + Info.FolderExtension[pmFull] + '/' + Parts.Stem +
           Info.ProjectExtension[pmFull];
}

QString CheckProjectSpecifications(const QString& ProjectFileName)
{
    const TFileParts Parts(ProjectFileName);
    if (Parts.Extension.isEmpty())
        return ProjectFileName;
    const QString Stem = Parts.Stem.section('.', 0, 0);
    const TProjectTypeInfo& Layered = InfoOf(ptSorvik3DKanvo);
    return Parts.Folder + Stem +
           (Stem == Layered.Placeholder ? QString(Layered.FolderExtension[pmFull]) + '/' + Stem : QString());
}
