/*
 * Holds the opening of a project back at its first file and checks that three ways to open it
 * still return, with no project open. The hook spins on IsOnline in the thread that opens the
 * file; the test sets both flags before a way starts and reads IsFrozen after it.
 */
#include "../MainWindowFixture.h"
#include "app/opening/RecentFilesMenu.h"
#include "support/ZipFile.h"
#include "support/linux/SystemOpen.h"

#include <QThread>

#include <thread>

namespace {

std::atomic<bool> IsOnline, IsFrozen;

int WaitForFirstFile(const char* Path)
{
    const std::string_view Name(Path);
    while (IsOnline && (Name.ends_with(".OPI") || Name.ends_with(".SVKZIP")))
        if (QThread::currentThread() == qApp->thread()) {
            // Spinning on here would block the GUI thread for good, so it notes the fact and lets
            // itself go.
            IsFrozen = true;
            IsOnline = false;
        } else {
            std::this_thread::yield();
        }
    return 0;
}

using OnlineProject = TMainWindowFixture;

} // namespace

TEST_F(OnlineProject, CanBeCancelledBeforeItsFirstFileArrives)
{
    const QString File = Write(skFooting, "online"), Packed = Folder("Sent.SVKZIP");
    ZipFolder(QFileInfo(File).path(), Packed);
    OnOpen = WaitForFirstFile;
    const TCanceller Canceller;
    const std::function<void()> Ways[] = {
        [&] {
            Form.Opener().OpenRecentFile({File, 1, {}, catCalculationResults});
        },
        [&] {
            EXPECT_TRUE(Form.Opener().LoadProject({File, 1, catCalculationResults}).IsCancelled);
        },
        [&] { Form.Opener().OpenDroppedFiles({Packed}); }};
    for (const auto& Open : Ways) {
        SCOPED_TRACE(&Open - Ways);
        IsOnline = true;
        IsFrozen = false;
        Open();
        EXPECT_FALSE(IsFrozen);
        EXPECT_EQ(Form.Projects().Count(), 0);
        // Lets a thread that still spins in the hook come to its end.
        IsOnline = false;
    }
    OnOpen = nullptr;
}
