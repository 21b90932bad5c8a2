/*
 * Checks how reading, saving, moving and deleting get along with other programs that have the same
 * files open. THolder plays such a program, and HoldForAMoment lets it go after 300 ms. The table
 * of changes runs twice: against a brief hold, where each change must succeed in the end, and
 * against a lasting one, where each must fail and leave both files as they were. The remaining
 * tests look at what the program's own open files allow others, and at long names.
 */
#include "platform/HeldFiles.h"
#include "platform/Deletion.h"
#include "platform/ExclusiveFile.h"
#include "platform/ProjectFs.h"
#include "platform/RandomAccessFile.h"
#include "platform/RenameTogether.h"
#include "platform/SaveFile.h"
#include "support/FolderHashes.h"
#include "support/OtherDrive.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>

#include <QDir>

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <thread>

#include <windows.h>

using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

// Another program that has a file open, for as long as this exists.
class THolder
{
public:
    // Sharing only reading keeps others from writing, renaming and deleting; 0 keeps them from
    // reading too.
    explicit THolder(const QString& FileName, DWORD Shares = FILE_SHARE_READ)
        : FFile(CreateFileW(QDir::toNativeSeparators(FileName).toStdWString().c_str(), GENERIC_READ, Shares,
                            nullptr, OPEN_EXISTING, 0, nullptr))
    {
        EXPECT_NE(FFile, INVALID_HANDLE_VALUE);
    }
    ~THolder() { CloseHandle(FFile); }
    // A copy would close the same handle twice.
    Q_DISABLE_COPY_MOVE(THolder)

private:
    const HANDLE FFile;
};

// Lets go soon.
std::jthread HoldForAMoment(const QString& FileName, DWORD Shares = FILE_SHARE_READ)
{
    // The holder is made before the thread starts, so the file is already held when the function
    // returns. The thread joins when it is destroyed, which must happen before the folder goes.
    return std::jthread([Holder = std::make_unique<THolder>(FileName, Shares)]() mutable {
        std::this_thread::sleep_for(300ms);
        Holder.reset();
    });
}

bool Save(const QString& FileName)
{
    // The new bytes go to a temporary file first, so the old one is only touched by CommitFile.
    QSaveFile File(FileName);
    return File.open(QIODevice::WriteOnly) && WriteAll(File, "new") && CommitFile(File);
}

struct TChange
{
    const char* Name;
    std::function<bool(const TProjectFolder&)> Make;
    // Sorted, and valid only for a change that succeeds.
    QStringList Files; // afterwards
};

const std::vector<TChange> Changes = {
    {"save", [](const TProjectFolder& Folder) { return Save(Folder("held")); }, {"held", "other"}},
    {"copy",
     [](const TProjectFolder& Folder) { return CopyFileTo(Folder("other"), Folder("held"), false); },
     {"held", "other"}},
    {"move",
     [](const TProjectFolder& Folder) { return MoveFileTo(Folder("other"), Folder("held")); },
     {"held"}},
    {"rename",
     [](const TProjectFolder& Folder) {
         // The free file comes first, so a failure at the held one comes when "other" may already
         // be "b" and has to get its name back.
         const TRename Renames[] = {{Folder("other"), Folder("b")}, {Folder("held"), Folder("a")}};
         // RenameTogether returns something that counts as false when all went well.
         return !RenameTogether(Renames);
     },
     {"a", "b"}},
    {"delete", [](const TProjectFolder& Folder) { return SafeDeleteFile(Folder("held")); }, {"other"}}};

TEST(HeldFile, IsChangedAsSoonAsTheOtherProgramLetsGo)
{
    for (const TChange& Change : Changes) {
        SCOPED_TRACE(Change.Name);
        const TProjectFolder Folder({"held", "other"});
        // Declared after the folder, thus joined before the folder is removed.
        const std::jthread Other = HoldForAMoment(Folder("held"));
        EXPECT_TRUE(Change.Make(Folder));
        EXPECT_EQ(Folder.Contents(), Change.Files);
    }
}

TEST(HeldFile, StaysAsItIsWhenTheOtherProgramKeepsIt)
{
    for (const TChange& Change : Changes) {
        SCOPED_TRACE(Change.Name);
        const TProjectFolder Folder;
        Folder.Write("held", "old");
        Folder.Write("other", "precious");
        {
            const THolder Other(Folder("held"));
            EXPECT_FALSE(Change.Make(Folder));
            // Possible during the hold because the holder shares reading.
            EXPECT_EQ(BytesOfFile(Folder("held")), "old");
        }
        // A failed move or rename must not cost the source either.
        EXPECT_EQ(BytesOfFile(Folder("other")), "precious");
        EXPECT_THAT(Folder.Contents(), ElementsAre("held", "other"));
    }
}

TEST(HeldFile, IsNamedAsTheReasonWhyItCouldNotBeReplaced)
{
    const TProjectFolder Folder({"report.pdf"});
    const THolder Reader(Folder("report.pdf"));
    QSaveFile File(Folder("report.pdf"));
    ASSERT_TRUE(File.open(QIODevice::WriteOnly));
    EXPECT_FALSE(CommitFile(File));
    // The user is told what Windows said about the file in the way, not a general failure to
    // write.
    EXPECT_EQ(File.errorString(), qt_error_string(ERROR_SHARING_VIOLATION));
}

TEST(HeldFile, IsReadWhenTheOtherProgramHasWrittenIt)
{
    const TProjectFolder Folder({"step"});
    {
        // Nothing is shared, so even reading has to wait. The block joins this thread before the
        // next hold of the same file begins.
        const std::jthread Kernel = HoldForAMoment(Folder("step"), 0);
        EXPECT_EQ(TRandomAccessFile(Folder("step")).Size(), 1);
    }
    const std::jthread Kernel = HoldForAMoment(Folder("step"), 0);
    QFile File(Folder("step"));
    ASSERT_TRUE(OpenToRead(File));
    EXPECT_EQ(File.readAll(), "x");
}

TEST(HeldFolder, IsRenamedIfWaitingForItsFilesIsWanted)
{
    const TProjectFolder Folder({"new/step"});
    const auto Rename = [&](const TKeepWaiting& KeepWaiting) {
        return RenameFile(Folder("new"), Folder("project"), TExisting::Stays, KeepWaiting);
    };
    // Kept in an optional so that the callback below can end the obstacle in the middle of a
    // rename.
    std::optional<TOtherDrive> Drive(std::in_place, Folder(""), TDriveHabits{.ScannedFolder = "new"});
    // Declining to wait must leave the folder under its old name, which the second call needs.
    EXPECT_FALSE(Rename([] { return false; }));
    // Removes the obstacle, then asks for another try, which succeeds.
    EXPECT_TRUE(Rename([&] {
        Drive.reset();
        return true;
    }));
}

// Somebody who works on the server itself can write while this program reads. His change has another time.
TEST(HeldFile, IsNotReadOnAfterAChange)
{
    const TProjectFolder Folder({"step"});
    const TRandomAccessFile Step(Folder("step"));
    std::byte Read{};
    EXPECT_NO_THROW(Step.Read(0, {&Read, 1}));
    // Asks only for the right to change attributes, which doesn't collide with the sharing mode of
    // the open reader.
    const HANDLE Other =
        CreateFileW(QDir::toNativeSeparators(Folder("step")).toStdWString().c_str(), FILE_WRITE_ATTRIBUTES,
                    FILE_SHARE_READ | FILE_SHARE_DELETE, nullptr, OPEN_EXISTING, 0, nullptr);
    const FILETIME Time = {0, 30'000'000};
    EXPECT_TRUE(SetFileTime(Other, nullptr, nullptr, &Time));
    CloseHandle(Other);
    // Size and content are the same as before; only the time gives the change away.
    EXPECT_THROW(Step.Read(0, {&Read, 1}), EFileAccess);
}

// The kernel replaces what is shown.
TEST(HeldFile, CanBeReplacedAndDeletedByOthersWhileItIsRead)
{
    const TProjectFolder Folder({"step", "new"});
    const TRandomAccessFile Step(Folder("step"));
    QFile Text(Folder("step"));
    ASSERT_TRUE(OpenToRead(Text));
    const std::wstring Name = QDir::toNativeSeparators(Folder("step")).toStdWString();
    // Works only if both open files share deletion, which Windows also demands for renaming.
    EXPECT_TRUE(MoveFileExW(Name.c_str(), (Name + L".old").c_str(), 0));
    EXPECT_TRUE(DeleteFileW((Name + L".old").c_str()));
    std::byte Read{};
    // The name is gone, but the open handle still leads to the old content.
    Step.Read(0, {&Read, 1});
    EXPECT_EQ(Read, std::byte('x'));
}

TEST(ExclusiveFile, IsOpenAloneAndRewrittenInPlace)
{
    const TProjectFolder Folder({"note"});
    const std::wstring Name = QDir::toNativeSeparators(Folder("note")).toStdWString();
    TExclusiveFile Note(Folder("note"));
    ASSERT_TRUE(Note.IsLocked());
    const DWORD SharesAll = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;
    // Fails although it offers all sharing, because the file that is open already allows none.
    EXPECT_EQ(CreateFileW(Name.c_str(), GENERIC_READ, SharesAll, nullptr, OPEN_EXISTING, 0, nullptr),
              INVALID_HANDLE_VALUE);
    // The shorter text comes second: without cutting the file, "short" over "longer" would read
    // "shortr".
    for (const QByteArray& Text : {QByteArray("longer"), QByteArray("short")}) {
        // Write returns the reason for a failure, so an empty text is success.
        EXPECT_EQ(Note.Write(Text), "");
        EXPECT_EQ(Note.Read(), Text);
    }
}

TEST(FileName, MayBeLongAndForeign)
{
    // Eight repeats make about 120 UTF-16 units, within the 255 for one name, while three levels
    // exceed the 260 of MAX_PATH. Trimmed because Windows drops a blank at the end of a name.
    const QString Long = QString("地盤 Böschung 🏔 ").repeated(8).trimmed();
    const TProjectFolder Folder;
    const QString Deep = Folder(Long + '/' + Long + '/' + Long), File = Deep + "/Dam.001";
    ASSERT_GT(File.size(), 300);
    ASSERT_TRUE(QDir().mkpath(Deep));
    EXPECT_TRUE(Save(File));
    EXPECT_EQ(TRandomAccessFile(File).Size(), 3);
    EXPECT_TRUE(CopyFileTo(File, Deep + "/copy", true));
    EXPECT_TRUE(MoveFileTo(Deep + "/copy", Deep + "/Dam.002"));
    EXPECT_EQ(ProjectFs::FileNames(Deep), QStringList({"Dam.001", "Dam.002"}));
    // The result has the spelling on the disk and no prefix.
    EXPECT_EQ(ProjectFs::Find(R"(\\?\)" + QDir::toNativeSeparators(Deep + "/DAM.002")), Deep + "/Dam.002");
    EXPECT_EQ(ProjectFs::Target(R"(\\?\)" + QDir::toNativeSeparators(Deep + "/new")), Deep + "/new");
    {
        const TTemporaryFolder Temporary(Deep + "/.new-");
        EXPECT_TRUE(Temporary.IsValid());
        EXPECT_TRUE(Save(Temporary.OpenPath() + "/x"));
    }
    // Counts hidden entries too, so a temporary folder left behind would show.
    EXPECT_EQ(QDir(Deep).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot).size(), 2);
    EXPECT_TRUE(DeleteDirectoryTree(Folder(Long)));
    EXPECT_THAT(Folder.Contents(), ElementsAre());
}

} // namespace
