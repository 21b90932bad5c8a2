#include "platform/SettingsStore.h"

#include "support/SavedFile.h"

#include <QCoreApplication>
#include <QFile>
#include <QTemporaryDir>

#include <future>
#include <mutex>

// Windows has its registry instead of the file.

namespace {

TEST(SettingsStore, KeepsACopyOfAFileItCannotRead)
{
    const QTemporaryDir Folder;
    const QString FileName = Folder.filePath("Settings.ini");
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

TEST(SettingsStore, KeepsItsContentsWhenADriveHasNoRoomAndSaysSo)
{
    const QTemporaryDir Folder;
    const QString FileName = Folder.filePath("Settings.ini");
    TSettingsStore Store(FileName);
    bool HasFailed = false;
    Store.SetOnFailed([&](const QString&) { HasFailed = true; });
    CheckFaults({"settings", FileName,
                 [&](int Number) { Store.WriteString("Output", QString::number(Number), "a value"); },
                 [&] {
                     HasFailed = false;
                     Store.Save();
                     return !HasFailed;
                 }});
}

// As the list of recent projects, on a network drive that takes long to flush a file.
TEST(SettingsStore, KeepsNobodyWaitingForTheDrive)
{
    using namespace std::chrono_literals;
    const QTemporaryDir Folder;
    const QString FileName = Folder.filePath("Settings.ini");
    const auto List = [](const TSettingsStore& Store) { return Store.ReadString("List", "Names"); };
    std::promise<void> Flushing, Answer;
    std::once_flag IsSlow;
    bool IsAnswered = false;
    const TOtherDrive Drive(Folder.path(), {.WhenFlushed = [&] {
                                std::call_once(IsSlow, [&] {
                                    Flushing.set_value();
                                    IsAnswered =
                                        Answer.get_future().wait_for(20s) == std::future_status::ready;
                                });
                            }});
    {
        TSettingsStore Store(FileName);
        const auto Add = [&](const QString& Name) {
            Store.UpdateInBackground([&, Name] { Store.WriteString("List", "Names", List(Store) + Name); });
        };
        QFile Other(FileName);
        ASSERT_TRUE(Other.open(QIODevice::WriteOnly));
        Other.write("[List]\nNames=other\n"); // by another program
        Other.close();
        Add(" first");
        EXPECT_EQ(List(Store), " first");
        const auto IsFlushing = Flushing.get_future();
        while (IsFlushing.wait_for(1ms) != std::future_status::ready)
            QCoreApplication::processEvents();
        Add(" second");
        Store.Refresh();
        QCoreApplication::processEvents();
        EXPECT_TRUE(List(Store).endsWith(" first second"));
        Answer.set_value();
    }
    EXPECT_TRUE(IsAnswered) << "somebody waited";
    EXPECT_EQ(List(TSettingsStore(FileName)), "other first second");
}

} // namespace
