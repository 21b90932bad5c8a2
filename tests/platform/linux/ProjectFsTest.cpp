#include "platform/ProjectFs.h"

#include "support/ProjectFolder.h"

#include <gtest/gtest.h>

#include <filesystem>

// Names that differ only in case exist on no ordinary disk of Windows.
TEST(ProjectFs, PrefersTheExactName)
{
    const TProjectFolder Folder({"Same.txt", "SAME.TXT"});
    for (const char* Name : {"Same.txt", "SAME.TXT"})
        EXPECT_EQ(ProjectFs::Find(Folder(Name)), Folder(Name));
}

// A file that is created in the clock tick of another one leaves the time of the folder as it is.
TEST(ProjectFs, SeesAChangeInTheSameTickWhateverTheClockOfTheServer)
{
    using namespace std::filesystem;
    for (const int Difference : {-3600, 0, 3600}) {
        const TProjectFolder Folder({"a.001"});
        const path Path = Folder("").toStdString();
        const auto Tick = file_time_type::clock::now() + std::chrono::seconds(Difference);
        last_write_time(Path, Tick);
        EXPECT_FALSE(ProjectFs::Exists(Folder("a.002")));
        Folder.Write("a.002");
        last_write_time(Path, Tick);
        EXPECT_TRUE(ProjectFs::Exists(Folder("a.002"))) << Difference;
    }
}
