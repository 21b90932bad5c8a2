/*
 * Checks that deleting stays within the folder that is meant, and that temporary folders vanish
 * with their owner or, if it was killed, in a later cleanup. Junctions, roots of drives and empty
 * names are the cases in which a deletion could reach too far.
 */
#include "platform/Deletion.h"
#include "platform/windows/SystemFile.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>

#include <QDir>
#include <QProcess>

using testing::ElementsAre;

namespace {

// Everybody can make these, and programs follow them without noticing.
bool MakeJunction(const QString& Name, const QString& Folder)
{
    QProcess Shell;
    Shell.setNativeArguments(QString(R"(/c mklink /J "%1" "%2")")
                                 .arg(QDir::toNativeSeparators(Name), QDir::toNativeSeparators(Folder)));
    Shell.start("cmd");
    // The shell also finishes when mklink fails, so the result itself is looked at.
    return Shell.waitForFinished() && QFileInfo(Name).isJunction();
}

TEST(Deletion, OfAFolderLeavesWhatItsJunctionsLeadTo)
{
    const TProjectFolder Folder({"outside/kept", "tree/inner/deep/FILE"});
    if (!MakeJunction(Folder("tree/inner/junction"), Folder("outside")))
        GTEST_SKIP() << "no junctions here";
    ASSERT_TRUE(MakeJunction(Folder("junction"), Folder("outside")));
    // A junction is refused as the starting point too, not only skipped inside a tree.
    EXPECT_FALSE(DeleteDirectoryContents(Folder("junction")));
    EXPECT_TRUE(DeleteDirectoryTree(Folder("tree")));
    EXPECT_THAT(Folder.Contents(), ElementsAre("junction", "outside", "outside/kept"));
}

TEST(Deletion, RefusesADriveAndNoName)
{
    // "C:" without a slash means the current folder of that drive.
    for (const char* Root : {"", " ", "C:", "C:/", R"(\\?\C:\)"})
        EXPECT_FALSE(DeleteDirectoryContents(Root)) << Root;
}

TEST(TemporaryFolder, NothingCanTakeItsPlace)
{
    const TProjectFolder Folder;
    QString Path;
    {
        const TTemporaryFolder Temporary(Folder(".new-"));
        Path = Temporary.Path();
        ASSERT_TRUE(Temporary.IsValid());
        EXPECT_TRUE(QFileInfo(Path).isHidden());
        EXPECT_FALSE(QDir().rename(Path, Folder("moved")));
        ASSERT_TRUE(QDir(Path).mkpath("a/b"));
    }
    EXPECT_FALSE(QFileInfo::exists(Path));
}

TEST(TemporaryFolder, OfAKilledProgramIsDeletedOnALaterDay)
{
    const TProjectFolder Folder({"t-today0/x", "t-killed/x"});
    // The high half counts steps of 2^32 * 100 ns, about 429.5 s. 30,000,000 of them are some 408
    // years after 1601, thus in 2009.
    const FILETIME LongAgo = {0, 30'000'000};
    ASSERT_TRUE(SetFileTime(TSystemFile(Folder("t-killed"), FILE_WRITE_ATTRIBUTES).Handle(), nullptr, nullptr,
                            &LongAgo));
    TTemporaryFolder::DeleteLeftovers(Folder("t-"));
    // Both names have the prefix, so only the age tells them apart.
    EXPECT_THAT(Folder.Contents(), ElementsAre("t-today0", "t-today0/x"));
}

} // namespace
