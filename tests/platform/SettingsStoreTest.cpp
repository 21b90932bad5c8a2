#include "platform/SettingsStore.h"

#include "support/OtherDrive.h"

#include <QCoreApplication>
#include <QFile>
#include <QTemporaryDir>

#include <future>
#include <mutex>

namespace {

TEST(SettingsStore, KeepsEveryKindOfValueInItsFile)
{
    const QTemporaryDir Folder;
    const QString FileName = Folder.filePath("sub/Settings.ini"),
                  Group = "\\Software\\Sorvik\\Output\\Colours";
    const QString Text = QString::fromUtf8("@a, b; \"ç\" = %2F\\n\n");
    {
        TSettingsStore Store(FileName);
        Store.WriteInteger(Group, "Integer", -7);
        Store.WriteFloat(Group, "Float", 0.1 + 0.2);
        Store.WriteBool(Group, "Bool", true);
        Store.WriteString(Group, "/opt/sorvik 100%/", Text);
        Store.WriteString(Group + "\\Soil", "First", "below");
    }
    TSettingsStore Store(FileName);
    EXPECT_EQ(Store.ReadInteger("Output/Colours", "Integer"), -7);
    EXPECT_EQ(Store.ReadFloat(Group, "Float"), 0.1 + 0.2);
    EXPECT_TRUE(Store.ReadBool(Group, "Bool"));
    EXPECT_EQ(Store.ReadString(Group, "/opt/sorvik 100%/"), Text);
    EXPECT_TRUE(Store.ValueNames(Group).contains("/opt/sorvik 100%/"));

    EXPECT_EQ(Store.ReadInteger(Group, "Missing", 3), 3);
    EXPECT_EQ(Store.ReadInteger(Group, "/opt/sorvik 100%/", 3), 3);
    Store.DeleteGroup(Group);
    EXPECT_TRUE(Store.ValueNames(Group).isEmpty());
    EXPECT_TRUE(Store.ValueNames(Group + "\\Soil").isEmpty());
}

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
