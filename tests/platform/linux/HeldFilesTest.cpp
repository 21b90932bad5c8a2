/*
 * Plays a file that is held for a moment: the hook in OnOpen answers EBUSY until Refusals has
 * counted down to zero. Three ways to open a file must each outlast two refusals.
 */
#include "platform/HeldFiles.h"
#include "platform/Links.h"
#include "platform/RandomAccessFile.h"
#include "support/ProjectFolder.h"
#include "support/linux/SystemOpen.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cerrno>
#include <string>

namespace {

std::string HeldFile;
std::atomic<int> Refusals; // to come

int RefuseHeldFile(const char* Path)
{
    if (Refusals == 0 || HeldFile != Path)
        return 0;
    --Refusals;
    return EBUSY;
}

} // namespace

TEST(HeldFile, IsReadWhenAProgramOnWindowsHasWrittenIt)
{
    const TProjectFolder Folder({"step"});
    HeldFile = Folder("step").toStdString();
    OnOpen = RefuseHeldFile;
    Refusals = 2;
    EXPECT_EQ(TRandomAccessFile(Folder("step")).Size(), 1);
    // The open before has used up both refusals, so each way needs its own.
    Refusals = 2;
    QFile File(Folder("step"));
    ASSERT_TRUE(OpenToRead(File));
    EXPECT_EQ(File.readAll(), "x");
    Refusals = 2;
    QFile List(Folder("step"));
    ASSERT_TRUE(OpenUnlessLinked(List));
    EXPECT_EQ(List.readAll(), "x");
}
