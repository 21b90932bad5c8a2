/*
 * Checks how the user's changes reach a drive that may refuse them, be slow or go away. A
 * TUserFile gets a function that takes a snapshot of the content and returns a second function,
 * which does the writing. Changed announces new content, and Save answers whether all of it has
 * been written. A failed attempt leaves its text in Problem until a later one succeeds.
 */
#include "storage/project/UserFile.h"

#include "core/tasks/Tasks.h"

#include <gtest/gtest.h>

#include <QTest>

#include <thread>

namespace {

// A file on a drive that can refuse it.
struct TDrive
{
    // The members before File are used by its functions. They are declared first so that they are
    // destroyed last and a write that still runs finds them alive.
    std::string Content, Written;
    std::atomic<bool> IsThere = true;
    TUserFile File{"Notes", [this](const QString&) {
                       // Now is copied when the write is prepared, so later changes of Content
                       // don't reach into a write that has begun.
                       return [this, Now = Content] {
                           if (!IsThere)
                               throw std::runtime_error("gone");
                           Written = Now;
                       };
                   }};
};

TEST(UserFile, IsTriedAgainByItself)
{
    TDrive Drive;
    Drive.File.SetRetryInterval(std::chrono::milliseconds(20));
    int Failures = 0;
    Drive.File.OnFailed = [&](const TUserFile& File) {
        EXPECT_EQ(File.Problem(), "gone");
        ++Failures;
    };
    Drive.IsThere = false;
    Drive.Content = "new";
    Drive.File.Changed();
    QTest::qWait(200);
    // With a retry each 20 ms there is time for several attempts in 200 ms, but the user is told
    // once.
    EXPECT_EQ(Failures, 1);
    Drive.IsThere = true;
    // Changed isn't called again, so only the retry can clear the problem.
    EXPECT_TRUE(QTest::qWaitFor([&] { return Drive.File.Problem().isEmpty(); }));
    EXPECT_EQ(Drive.Written, "new");
}

TEST(UserFile, IsLookedAtAgainOnceItHoldsTheUsersWork)
{
    TDrive Drive;
    Drive.IsThere = false;
    Drive.File.Recheck();
    EXPECT_TRUE(Drive.File.Save()) << "There is nothing to lose.";
    Drive.IsThere = true;
    Drive.File.Changed();
    EXPECT_TRUE(Drive.File.Save());
    Drive.IsThere = false;
    // The drive is gone, but nothing has changed since the last successful write and the file
    // isn't looked at. Only Recheck makes Save try again, which then fails.
    EXPECT_TRUE(Drive.File.Save());
    Drive.File.Recheck();
    EXPECT_FALSE(Drive.File.Save());
}

TEST(UserFile, KeepsTheWindowAliveWhileASlowDriveWrites)
{
    std::promise<void> Ready;
    std::string Content = "first", Written;
    TUserFile File("Notes", [&, IsFirst = true](const QString&) mutable {
        // The exchange gives true for the first write and false from then on, so only the first
        // one waits for the promise.
        return [&, Now = Content, Waits = std::exchange(IsFirst, false)] {
            if (Waits)
                Ready.get_future().wait();
            Written = Now;
        };
    });
    int Waits = 0;
    TSvkTaskController::SetOnWaitFor([&](const TSvkTaskController::TWaitFor& WaitFor) {
        // The hook runs again for the second write. Going on would set the promise twice, which
        // throws.
        if (Waits++ > 0)
            return;
        EXPECT_FALSE(WaitFor(std::chrono::milliseconds(10)));
        // Meanwhile the user goes on.
        Content = "second";
        // This change arrives while "first" is being written. Save must not be content with that
        // write but has to wait for another one with "second", hence the two waits.
        File.Changed();
        QCoreApplication::processEvents();
        Ready.set_value();
    });
    File.Changed();
    QCoreApplication::processEvents(); // begins to write
    EXPECT_TRUE(File.Save());
    EXPECT_EQ(Written, "second");
    EXPECT_EQ(Waits, 2);
    // The hook is static and refers to local variables of this test, so it has to go before they
    // do.
    TSvkTaskController::SetOnWaitFor({});
}

TEST(UserFile, IsSavedOnlyWhenItIsWrittenAlsoForALogOffMeanwhile)
{
    std::atomic<bool> IsWritten = false;
    TUserFile File("Notes", [&](const QString&) {
        return [&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            IsWritten = true;
        };
    });
    TSvkTaskController::SetOnWaitFor([&](const TSvkTaskController::TWaitFor&) {
        // Called while the outer Save still waits for the same write. The inner one must wait as
        // well instead of reporting success because somebody else is already saving.
        EXPECT_TRUE(File.Save());
        EXPECT_TRUE(IsWritten);
    });
    File.Changed();
    EXPECT_TRUE(File.Save());
    TSvkTaskController::SetOnWaitFor({});
}

} // namespace
