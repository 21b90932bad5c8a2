#include "app/opening/ProjectFolders.h"

#include "platform/ProjectFs.h"
#include "storage/project/ProjectTypes.h"
#include "widgets/Pictures.h"

#include <QFileSystemModel>

TProjectIconProvider::TProjectIconProvider()
{
    const QIcon Icon2D = SvkIcon("model-2d"), Icon3D = SvkIcon("model-3d");
    for (int Type = ptUndefined + 1; Type < ProjectTypeCount; ++Type) {
        const TProjectTypeInfo& Info = ProjectTypes[Type];
        for (const TProjectMode Mode : ModesWithExtension)
            if (const QString Extension = QString(Info.ProjectExtension[Mode]).toLower();
                !Extension.isEmpty() && !FKinds.contains(Extension))
                FKinds[Extension] = {Info.Is2D ? Icon2D : Icon3D, CaptionOf(TProjectType(Type), Mode)};
    }
}

const TProjectIconProvider::TKind* TProjectIconProvider::KindOf(const QFileInfo& File) const
{
    const auto Kind = FKinds.constFind('.' + File.suffix().toLower());
    return Kind != FKinds.cend() && File.isFile() ? &*Kind : nullptr;
}

QIcon TProjectIconProvider::icon(const QFileInfo& File) const
{
    const TKind* Kind = KindOf(File);
    return Kind ? Kind->Icon : QFileIconProvider::icon(File);
}

QString TProjectIconProvider::type(const QFileInfo& File) const
{
    const TKind* Kind = KindOf(File);
    return Kind && !Kind->Caption.isEmpty() ? Kind->Caption : QFileIconProvider::type(File);
}

void TProjectFolderModel::sort(int Column, Qt::SortOrder Order)
{
    sourceModel()->sort(Column, Order);
}

QString ProjectOfDataFolder(const QString& Folder)
{
    for (const TProjectTypeInfo& Info : ProjectTypes)
        for (const TProjectMode Mode : ModesWithExtension) {
            const QString Extension = Info.FolderExtension[Mode], Project = Info.ProjectExtension[Mode];
            if (Project.isEmpty() || !Folder.endsWith(Extension, Qt::CaseInsensitive))
                continue;
            if (const QString Found = ProjectFs::Find(Folder.chopped(Extension.size()) + Project);
                !Found.isEmpty())
                return Found;
        }
    return {};
}

bool TProjectFolderModel::filterAcceptsRow(int Row, const QModelIndex& Parent) const
{
    const QModelIndex Index = sourceModel()->index(Row, 0, Parent);
    // A data folder without a project file beside it may hold that file.
    return !Index.data(QFileSystemModel::FileNameRole).toString().contains('.') ||
           ProjectOfDataFolder(Index.data(QFileSystemModel::FilePathRole).toString()).isEmpty();
}
