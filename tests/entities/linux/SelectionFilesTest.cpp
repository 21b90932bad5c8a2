/*
 * Links the HIS path to another file and checks when a write may pass through that link. Foreign
 * contents make the write throw and stay as they were, without a backup, while contents in the
 * format of a selection are replaced.
 */
#include "../SmallProject.h"

#include "entities/selection/SelectionManager.h"
#include "support/FolderHashes.h"

// On Windows, only administrators make links to files.
TEST(SelectionFiles, AreNotWrittenThroughALinkToSomethingElse)
{
    TSmallProject Project;
    TProjectDir& Dir = Project.Dir;
    TNodeStressPointList Points;
    TSelectionManager Manager(Project.Model);
    Manager.SetNodeStressPointList(&Points);
    const QString Private = QFileInfo(Dir.HIS()).path() + "/private";
    ASSERT_TRUE(QFile::link(Private, Dir.HIS()));
    Manager.SetNodeSelectionMode(nsmPreCalc);
    // The second text starts with an empty line, which must not pass for an empty selection
    // either.
    for (const QByteArray& Contents : {QByteArray("-----BEGIN KEY-----\n"), QByteArray("\nsecret\n")}) {
        Project.Write(Private, Contents);
        std::ignore = Manager.ReadHISAndSIS(Dir);
        Manager.AddNode(8);
        EXPECT_THROW(Manager.WriteHISAndSIS(Dir), ESelectionFiles);
        EXPECT_EQ(BytesOfFile(Private), Contents);
        EXPECT_FALSE(QFile::exists(Dir.HIS() + ".bak"));
    }
    Project.Write(Private, "2 - - - 1\n");
    std::ignore = Manager.ReadHISAndSIS(Dir);
    Manager.AddNode(8);
    Manager.WriteHISAndSIS(Dir);
    EXPECT_TRUE(BytesOfFile(Private).startsWith("       2 "));
}
