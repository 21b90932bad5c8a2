/*
 * Builds small project trees with links, permissions and odd names, and checks which paths
 * TProjectDir derives from them. The files are found by the project's own data folder, by the
 * target of a link, or by the note __reference_project__ beside a working copy. One test also
 * watches what happens to the folder of copies when a TProjectDir ends.
 */
#include "storage/project/ProjectDir.h"

#include "support/ProjectFolder.h"

#include <QDir>
#include <QFile>

#include <gtest/gtest.h>

#include <array>
#include <optional>

// Symbolic links, permissions and names as only Linux has them.

TEST(ProjectDir, ALinkStandsForItsProjectUnlessItHasADataFolderOfItsOwn)
{
    const TProjectFolder Folder(
        {"Jobs/Dam.Q2DX", "Jobs/Dam.Q2DXDAT/data.MSH", "Store/x1.Q2DX", "Pit.Q2DXDAT/data.MSH"});
    // A relative target counts from the folder of the link, so this one leads to Jobs/Dam.Q2DX
    // below Folder.
    QFile::link("Jobs/Dam.Q2DX", Folder("Current.Q2DX"));
    QFile::link("Store/x1.Q2DX", Folder("Pit.Q2DX"));
    // The first link is asked for in small letters and must still be found. The second keeps its
    // own name because Pit.Q2DXDAT lies beside it.
    for (const auto& [Link, Project, Mesh] :
         {std::array{"current.q2dx", "Jobs/Dam.Q2DX", "Jobs/Dam.Q2DXDAT/data.MSH"},
          std::array{"Pit.Q2DX", "Pit.Q2DX", "Pit.Q2DXDAT/data.MSH"}}) {
        const TProjectDir Dir(Folder(Link));
        EXPECT_EQ(Dir.Project(), Folder(Project));
        EXPECT_EQ(Dir.MSH(), Folder(Mesh));
    }
}

TEST(ProjectDir, TheFolderForTemporaryFilesMayBeALink)
{
    const TProjectFolder Folder({"Dam.Q3DAT/data.L01", "real/copy/data.Q3D"});
    Folder.Write("real/copy/__reference_project__", "[Version:1.0]\n" + Folder("Dam").toUtf8());
    ASSERT_TRUE(QFile::link(Folder("real"), Folder("link")));
    // A null value means that the variable wasn't set, which differs from an empty one when it is
    // restored below.
    const QByteArray Temporary = qgetenv("TMPDIR");
    qputenv("TMPDIR", Folder("link").toLocal8Bit());
    EXPECT_EQ(TProjectDir(Folder("link/copy/data.Q3D")).LXX(1), Folder("Dam.Q3DAT/data.L01"));
    Temporary.isNull() ? qunsetenv("TMPDIR") : qputenv("TMPDIR", Temporary);
}

TEST(ProjectDir, ANoteWhereOthersCanWriteNamesNoOtherProject)
{
    const TProjectFolder Folder({"work/data.Q3D", "Old.Q3DAT/data.L01"});
    Folder.Write("work/__reference_project__", "[Version:1.0]\n" + Folder("Old").toUtf8());
    EXPECT_EQ(TProjectDir(Folder("work/data.Q3D")).LXX(1), Folder("Old.Q3DAT/data.L01"));
    // Nothing but this right changes between the two checks: the note still names Old, yet the
    // answer is now the path in the folder itself.
    QFile::setPermissions(Folder("work"), QFile::permissions(Folder("work")) | QFile::WriteOther);
    EXPECT_EQ(TProjectDir(Folder("work/data.Q3D")).LXX(1), Folder("work/data.L01"));
}

TEST(ProjectDir, DeletesNoOtherFolderThatHasTakenThePlaceOfItsCopies)
{
    const TProjectFolder Folder({"Dam.Q3D", "private/file"});
    std::optional<TProjectDir> Running(std::in_place, Folder("Dam.Q3D"), omSyncToTemp);
    const QString Copies = QFileInfo(Running->MSH()).path();
    ASSERT_TRUE(QDir().rename(Copies, Folder("copies")));
    ASSERT_TRUE(QFile::link(Folder("private"), Copies));
    // The end of the object is when its copies are deleted, and their path is now a link to the
    // private folder.
    Running.reset();
    EXPECT_TRUE(QFile::exists(Folder("private/file")));
    // Removes the link itself, not what it leads to.
    QFile::remove(Copies);
}

TEST(ProjectDir, ABarInTheNameOfAFolderAnnouncesNoStep)
{
    const TProjectFolder Folder({"left|right/Wall.Q2D"});
    QString FileName = Folder("left|right/Wall.Q2D|007");
    int Step = 0;
    TCallType CallType = catUndefined;
    // FileName goes in with the step and comes back without it: only the last bar is cut off, and
    // "007" becomes 7.
    ASSERT_TRUE(TProjectDir::CanGetProjectFile(FileName, Step, CallType));
    EXPECT_EQ(FileName, Folder("left|right/Wall.Q2D"));
    EXPECT_EQ(Step, 7);
}
