#include "platform/Deletion.h"
#include "platform/SvkException.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>

#include <QDir>

#include <chrono>
#include <filesystem>
#include <thread>

#include <fcntl.h>

using testing::ElementsAre;

namespace {

TEST(Deletion, OfAFolderLeavesWhatItsLinksLeadTo)
{
    const TProjectFolder Folder({"outside/kept", "tree/Upper/deep/FILE", "tree/.hidden", "safe/a.PUF"});
    ASSERT_TRUE(QFile::link(Folder("outside"), Folder("tree/Upper/link")));
    ASSERT_TRUE(QFile::link(Folder("outside"), Folder("link")));
    EXPECT_FALSE(DeleteDirectoryContents(Folder("link")));
    EXPECT_FALSE(DeleteDirectoryContents(Folder("link") + '/'));
    const QString Current = QDir::currentPath();
    QDir::setCurrent(Folder("outside"));
    EXPECT_FALSE(DeleteDirectoryContents(""));
    QDir::setCurrent(Current);
    EXPECT_TRUE(DeleteDirectoryTree(Folder("tree")));
    EXPECT_FALSE(DeleteDirectoryTree(Folder("tree")));
    EXPECT_THROW(DeleteDirectoryTree(Folder("safe")), ESvkException);
    EXPECT_THROW(SafeDeleteFile(Folder("safe/a.PUF")), ESvkException);
    EXPECT_THAT(Folder.Contents(), ElementsAre("link", "outside", "outside/kept", "safe", "safe/a.PUF"));
}

// Who can write in a folder can put a link in the place of one that is just being deleted.
TEST(Deletion, FollowsNoLinkThatIsPutInMeanwhile)
{
    const TProjectFolder Folder({"outside/kept"});
    ASSERT_TRUE(QFile::link(Folder("outside"), Folder("link")));
    const QByteArray Link = QFile::encodeName(Folder("link")), Inner = QFile::encodeName(Folder("tree/a"));
    std::jthread Other([&](const std::stop_token& End) {
        while (!End.stop_requested())
            renameat2(AT_FDCWD, Link.constData(), AT_FDCWD, Inner.constData(), RENAME_EXCHANGE);
    });
    for (int Round = 0; Round < 50; ++Round) {
        for (const char* Name : {"tree/a/b", "tree/a/c", "tree/d"})
            QDir().mkpath(Folder(Name));
        DeleteDirectoryTree(Folder("tree"));
        ASSERT_TRUE(QFile::exists(Folder("outside/kept"))) << Round;
    }
}

TEST(TemporaryFolder, IsReachedAndDeletedAlsoWhenALinkHasItsName)
{
    const TProjectFolder Folder({"outside/kept"});
    {
        const TTemporaryFolder Temporary(Folder("new-"));
        ASSERT_TRUE(Temporary.IsValid());
        EXPECT_EQ(int(QFileInfo(Temporary.Path()).permissions()) & 0xFF, 0) << "open to others";
        ASSERT_TRUE(QDir().rename(Temporary.Path(), Folder("moved")));
        ASSERT_TRUE(QFile::link(Folder("outside"), Temporary.Path()));
        ASSERT_TRUE(QDir().mkpath(Temporary.OpenPath() + "/a/b"));
        EXPECT_TRUE(QFile::exists(Folder("moved/a/b")));
    }
    EXPECT_FALSE(QFile::exists(Folder("moved/a")));
    EXPECT_TRUE(QFile::exists(Folder("outside/kept")));
}

TEST(TemporaryFolder, OfAKilledProgramIsDeletedOnALaterDay)
{
    const TProjectFolder Folder({"t-today0/x", "t-killed/x", "t-public/x", "outside/x"});
    const QFile::Permissions Private = QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner;
    const TTemporaryFolder Used(Folder("t-"));
    ASSERT_TRUE(QFile::link(Folder("outside"), Folder("t-linked")));
    for (const QString& Name : {Folder("t-today0"), Folder("t-killed"), Folder("outside"), Used.Path()}) {
        ASSERT_TRUE(QFile::setPermissions(Name, Private));
        if (Name != Folder("t-today0"))
            std::filesystem::last_write_time(QFileInfo(Name).filesystemFilePath(),
                                             std::filesystem::file_time_type::clock::now() -
                                                 std::chrono::hours(25));
    }
    TTemporaryFolder::DeleteLeftovers(Folder("t-"));
    EXPECT_THAT(Folder.Contents(), testing::UnorderedElementsAre(
                                       "outside", "outside/x", QFileInfo(Used.Path()).fileName(), "t-linked",
                                       "t-public", "t-public/x", "t-today0", "t-today0/x"));
}

} // namespace
