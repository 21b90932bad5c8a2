/*
 * Makes the AVI writer meet a player that holds "a.avi" in both possible orders: held beforehand,
 * the constructor throws; held after the first frame, the video is finished under another name and
 * the held file keeps its place.
 */
#include "documents/animation/AviWriter.h"
#include "support/AviFile.h"
#include "support/OtherDrive.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(AviWriter, LosesNoVideoWhileAPlayerShowsTheFormerOne)
{
    const TProjectFolder Folder({"a 2.avi", "a.avi"});
    const TAviFormat Format{.Width = 8, .Height = 8};
    const TDriveHabits Player{.FileInUse = Folder("a.avi")};
    {
        const TOtherDrive Playing(Folder(""), Player);
        EXPECT_THAT([&] { TAviWriter(Folder("a.avi"), Format); },
                    testing::ThrowsMessage<EAviWriter>(testing::HasSubstr("opened in another program")));
    }
    TAviWriter Writer(Folder("a.avi"), Format);
    Writer.AddFrame(QImage(8, 8, QImage::Format_RGB32));
    const TOtherDrive Playing(Folder(""), Player); // since the first frame
    // "a 2.avi" was in the folder from the start, so 3 is the first free number.
    EXPECT_EQ(Writer.Finish(), Folder("a 3.avi"));
    EXPECT_EQ(TAviFile(Folder("a 3.avi")).Frames.size(), 1);
    EXPECT_THAT(Folder.Contents(), ElementsAre("a 2.avi", "a 3.avi", "a.avi"));
}
