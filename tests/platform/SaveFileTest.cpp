#include "platform/SaveFile.h"
#include "support/FolderHashes.h"
#include "support/OtherDrive.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>

#include <QDateTime>

using testing::ElementsAre;

namespace {

TEST(SaveFile, NothingIsReplacedByWhatANetworkDriveRefusesAfterwards)
{
    for (const auto Quota : {TDriveHabits::TQuota::UsedWhenFlushed, TDriveHabits::TQuota::UsedWhenClosed}) {
        SCOPED_TRACE(int(Quota));
        const TProjectFolder Folder({"former", "source"});
        const TOtherDrive Network(Folder(""), {.Quota = Quota});
        QSaveFile Replacing(Folder("former"));
        ASSERT_TRUE(Replacing.open(QIODevice::WriteOnly) && WriteAll(Replacing, "new"));
        EXPECT_FALSE(CommitFile(Replacing));
        EXPECT_EQ(Replacing.errorString(), TOtherDrive::QuotaIsUsedUp);
        Replacing.cancelWriting();
        std::ignore = Replacing.commit();

        EXPECT_FALSE(CopyFileTo(Folder("source"), Folder("former"), false));
        EXPECT_FALSE(CopyFileTo(Folder("source"), Folder("copy"), true));
        EXPECT_EQ(BytesOfFile(Folder("former")), "x");
        EXPECT_THAT(Folder.Contents(), ElementsAre("former", "source"));
    }
}

TEST(SaveFile, CanBeOnADriveThatIsNeverFlushed)
{
    const TProjectFolder Folder({"former", "source"});
    const TOtherDrive Drive(Folder(""), {.HasFlush = false});
    QSaveFile Replacing(Folder("former"));
    ASSERT_TRUE(Replacing.open(QIODevice::WriteOnly) && WriteAll(Replacing, "new"));
    EXPECT_TRUE(CommitFile(Replacing));
    EXPECT_EQ(BytesOfFile(Folder("former")), "new");
    EXPECT_TRUE(CopyFileTo(Folder("source"), Folder("former"), false));
    EXPECT_EQ(BytesOfFile(Folder("former")), "x");
}

TEST(SaveFile, ACopyHasTimeAndPermissionsAndReplacesOnlyWhatItMay)
{
    const TProjectFolder Folder({"b"});
    const QString A = Folder("a"), B = Folder("b");
    const QByteArray Long(3'000'000, 'l');
    Folder.Write("a", Long);
    const QDateTime LongAgo(QDate(2020, 1, 2), QTime(3, 4));
    QFile Original(A);
    ASSERT_TRUE(Original.open(QIODevice::ReadWrite) &&
                Original.setFileTime(LongAgo, QFileDevice::FileModificationTime) &&
                Original.setPermissions(QFile::ReadOwner | QFile::ReadGroup));
    EXPECT_FALSE(CopyFileTo(A, B, true));
    EXPECT_FALSE(CopyFileTo(Folder("missing"), B, false));
    EXPECT_FALSE(CopyFileTo(A, A, false));
    EXPECT_EQ(BytesOfFile(B), "x");
    for (const QString& Copy : {B, Folder("c")}) {
        EXPECT_TRUE(CopyFileTo(A, Copy, false));
        EXPECT_EQ(BytesOfFile(Copy), Long);
        EXPECT_EQ(QFileInfo(Copy).lastModified(), LongAgo);
        EXPECT_EQ(QFileInfo(Copy).permissions(), QFileInfo(A).permissions());
    }
    EXPECT_TRUE(MoveFileTo(Folder("c"), B));
    EXPECT_THAT(Folder.Contents(), ElementsAre("a", "b"));
}

} // namespace
