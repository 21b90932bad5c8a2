/*
 * Unpacks a zipped project over an existing one while something keeps the old files in use, and
 * checks that the old project stays until the way is clear. The progress callback does both jobs:
 * it recognises the wait by the text "in use", then removes the obstacle or cancels by returning
 * false.
 */
#include "project/PackedProject.h"

#include "support/FolderHashes.h"
#include "support/OtherDrive.h"
#include "support/ProjectFolder.h"
#include "support/ZipFile.h"

#include <gtest/gtest.h>

#include <QDir>

#include <optional>

#include <windows.h>

namespace {

TEST(PackedProject, WaitsForVirusScannersWhileTheFormerProjectStays)
{
    const TProjectFolder Folder({"Dam.SVK", "Dam.DTA/Dam.099"});
    WriteZip(Folder("Dam.SVKZIP"), {{"Dam.SVK", "new"}, {"Dam.DTA/Dam.001", "step"}});
    const TPackedProject Packed(Folder("Dam.SVKZIP"));
    // The cancelled round has to come first: it leaves Dam.099 in place, and the second round
    // starts from that state.
    for (const bool IsCancelled : {true, false}) {
        std::optional<TOtherDrive> Drive(std::in_place, Folder(""), TDriveHabits{.ScannedFolder = "new"});
        const TLoadProgress Progress = [&](double, const QString& Activity) {
            if (!Activity.contains("in use"))
                return true;
            EXPECT_TRUE(QFile::exists(Folder("Dam.DTA/Dam.099")));
            if (!IsCancelled)
                Drive.reset();
            return !IsCancelled;
        };
        EXPECT_EQ(Packed.Unpack(Progress), !IsCancelled);
        EXPECT_EQ(QFile::exists(Folder("Dam.DTA/Dam.099")), IsCancelled);
        EXPECT_EQ(QFile::exists(Folder("Dam.DTA/Dam.001")), !IsCancelled);
        EXPECT_EQ(Folder.Contents().filter("ing-"), QStringList());
    }
}

// Windows renames no folder that another program works in, as it does after a double click.
TEST(PackedProject, WaitsForProgramsInTheFormerProject)
{
    const TProjectFolder Folder({"Dam.SVK", "Dam.DTA/Dam.099"});
    WriteZip(Folder("Dam.SVKZIP"), {{"Dam.SVK", "new"}, {"Dam.DTA/Dam.001", "step"}});
    // The sharing mode lacks FILE_SHARE_DELETE, so Windows refuses to rename the folder while the
    // handle is open. CreateFileW opens a folder only with FILE_FLAG_BACKUP_SEMANTICS.
    const HANDLE Other = CreateFileW(QDir::toNativeSeparators(Folder("Dam.DTA")).toStdWString().c_str(),
                                     FILE_TRAVERSE, FILE_SHARE_READ | FILE_SHARE_WRITE, nullptr,
                                     OPEN_EXISTING, FILE_FLAG_BACKUP_SEMANTICS, nullptr);
    EXPECT_TRUE(TPackedProject(Folder("Dam.SVKZIP")).Unpack([&](double, const QString& Activity) {
        if (Activity.contains("in use"))
            CloseHandle(Other);
        return true;
    }));
    EXPECT_FALSE(QFile::exists(Folder("Dam.DTA/Dam.099")));
}

} // namespace
