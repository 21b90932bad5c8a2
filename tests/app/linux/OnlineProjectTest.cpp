#include "../MainWindowFixture.h"
#include "app/opening/RecentFilesMenu.h"
#include "support/linux/SystemOpen.h"

#include <QThread>

#include <thread>

namespace {

std::atomic<bool> IsOnline, IsFrozen;

int WaitForPhases(const char* Path)
{
    while (IsOnline && std::string_view(Path).ends_with(".OPI"))
        if (QThread::currentThread() == qApp->thread()) {
            IsFrozen = true;
            IsOnline = false;
        } else {
            std::this_thread::yield();
        }
    return 0;
}

using OnlineProject = TMainWindowFixture;

} // namespace

TEST_F(OnlineProject, CanBeCancelledBeforeItsPhasesArrive)
{
    const QString File = Write(skFooting, "online");
    OnOpen = WaitForPhases;
    const TCanceller Canceller;
    for (const bool IsRecent : {true, false}) {
        IsOnline = true;
        if (IsRecent)
            Form.Opener().OpenRecentFile({File, 1, {}, catCalculationResults});
        else
            EXPECT_TRUE(Form.Opener().LoadProject({File, 1, catCalculationResults}).IsCancelled);
        EXPECT_FALSE(IsFrozen) << IsRecent;
        EXPECT_EQ(Form.Projects().Count(), 0);
        IsOnline = false;
    }
    OnOpen = nullptr;
}
