/*
 * Holds the reference file of a working copy so that it can't be read, first while the project is
 * opened and then while it is in use. Opening must outlast a short hold, and an open project must
 * still know its files, but deleting one is refused until the note is free.
 */
#include "storage/project/ProjectFiler.h"

#include "support/ProjectFolder.h"
#include "support/UnreadableFile.h"

#include <gtest/gtest.h>

#include <chrono>
#include <memory>
#include <thread>

using namespace std::chrono_literals;

namespace {

TEST(WorkingCopy, KeepsItsProjectWhileTheInputProgramHasTheReferenceFile)
{
    const TProjectFolder Folder({"Dam.Q3DAT/data.L01", "Dam.Q3DAT/data.HIS", "work/data.Q3D"});
    const QString Note = Folder("work/__reference_project__");
    Folder.Write("work/__reference_project__", "[Version:1.0]\r\n" + Folder("Dam").toUtf8() + "\r\n");
    const auto Open = [&] { return TProjectFiler(Folder("work/data.Q3D"), ptSorvik3DComplete, pmFull); };

    // As the input program has it while it works on its copy.
    auto First = std::make_unique<TUnreadableFile>(Note);
    // Lets go after half a second, while the main thread is already opening the project.
    const std::jthread InputProgram([&] {
        std::this_thread::sleep_for(500ms);
        First.reset();
    });
    TProjectFiler Filer = Open();
    EXPECT_EQ(Filer.GetProjectName(), "Dam") << "opened meanwhile";

    // Nobody releases this one during the checks, so waiting wouldn't help: the answers must come
    // without reading the note.
    auto Second = std::make_unique<TUnreadableFile>(Note);
    EXPECT_EQ(Filer.GetFileRead(".L01"), Folder("Dam.Q3DAT/data.L01"));
    EXPECT_FALSE(Filer.HasLeftCopy());
    EXPECT_THROW(Filer.DeleteFile(Folder("Dam.Q3DAT/data.HIS")), EProjectDir) << "the copy is locked";
    Second.reset();
    Filer.DeleteFile(Folder("Dam.Q3DAT/data.HIS"));
    EXPECT_EQ(Open().GetFileRead(".HIS"), "");
}

} // namespace
