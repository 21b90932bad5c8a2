/*
 * Checks that the settings file survives trouble: unreadable text is kept in a copy, and a failed
 * save leaves the former content.
 */
#include "platform/SettingsStore.h"

#include "support/FullDisk.h"

#include <QFile>
#include <QTemporaryDir>

// Windows has its registry instead of the file.

namespace {

TEST(SettingsStore, KeepsACopyOfAFileItCannotRead)
{
    const QTemporaryDir Folder;
    const QString FileName = Folder.filePath("Settings.ini");
    // The second round finds a copy from the first and must replace it with the newer damage.
    for (const char* Damaged : {"[Broken\nno value at all\n", "[Broken again\n"}) {
        QFile File(FileName);
        ASSERT_TRUE(File.open(QIODevice::WriteOnly));
        File.write(Damaged);
        File.close();
        TSettingsStore Store(FileName);
        Store.WriteInteger("Group", "Name", 1);
        QFile Copy(FileName + ".damaged");
        ASSERT_TRUE(Copy.open(QIODevice::ReadOnly));
        EXPECT_EQ(Copy.readAll(), Damaged);
    }
}

TEST(SettingsStore, KeepsItsFileWhileTheDiskIsFull)
{
    const QTemporaryDir Folder;
    const QString FileName = Folder.filePath("Settings.ini"), Text(500, 'a');
    // The store is a temporary, gone at the end of this statement, and its text must be in the
    // file by then.
    TSettingsStore(FileName).WriteString("Group", "First", Text);
    {
        // 100 bytes can't hold the 500 letters that a complete new file needs.
        const TFullDisk Disk(100);
        TSettingsStore Store(FileName);
        int FailureCount = 0;
        Store.SetOnFailed([&](const QString&) { ++FailureCount; });
        Store.WriteInteger("Group", "Second", 2);
        Store.Save();
        EXPECT_EQ(FailureCount, 1);
    }
    QFile File(FileName);
    ASSERT_TRUE(File.open(QIODevice::ReadOnly));
    EXPECT_TRUE(File.readAll().contains(Text.toLatin1()));
}

} // namespace
