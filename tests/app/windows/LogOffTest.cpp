/*
 * Asks the main window whether the Windows session may end before, during and after a failure to
 * store a saved view. A folder put at the path of the views file keeps the file from being
 * written; once the folder is gone the window agrees again, and the file holds the view.
 */
#include "app/MainWindowFixture.h"
#include "project/UserFiles.h"
#include "support/FolderHashes.h"
#include "windows/storedviews/ViewStorer.h"

#include <windows.h>

namespace {

class LogOff : public TMainWindowFixture
{
protected:
    // As Windows asks, and then goes on.
    bool MayEndSession() const
    {
        const auto Window = reinterpret_cast<HWND>(Form.winId());
        const bool Answer = SendMessageW(Window, WM_QUERYENDSESSION, 0, LPARAM(ENDSESSION_LOGOFF)) != 0;
        // FALSE tells the window that the session goes on, whatever it has answered.
        SendMessageW(Window, WM_ENDSESSION, FALSE, LPARAM(ENDSESSION_LOGOFF));
        return Answer;
    }
};

TEST_F(LogOff, WaitsForWorkThatCannotBeSaved)
{
    TOpenProject* Project = Open(skFooting, "2d");
    EXPECT_TRUE(MayEndSession());
    const QString Views = Project->Manager.ProjectDir().SVS(TProjectDir::fuWrite);
    ASSERT_TRUE(QDir().mkpath(Views + "/in the way"));
    User.Expect<TSaveViewDialog>([](TSaveViewDialog& Dialog) {
        Dialog.SetDescription("precious");
        TModalUser::Click(Dialog, "OK");
    });
    User.ExpectAndClick("OK"); // says why it is not saved
    Run("mnuSaveView");
    EXPECT_TRUE(QTest::qWaitFor([&] { return !Project->Manager.UserFiles().Problems().isEmpty(); }));
    QTest::qWait(100);

    bool IsAsked = false;
    User.Expect<QMessageBox>([&](QMessageBox& Question) {
        IsAsked = true;
        TModalUser::Click(Question, "Stay open");
    });
    EXPECT_FALSE(MayEndSession());
    // The question may come later than the refusal, so the event loop gets time to show it.
    EXPECT_TRUE(QTest::qWaitFor([&] { return IsAsked; }));
    EXPECT_EQ(Form.Projects().Count(), 1);

    User.Expect<TSaveViewDialog>([&](TSaveViewDialog& Dialog) {
        EXPECT_FALSE(MayEndSession());
        QTest::qWait(50);
        ASSERT_TRUE(QDir(Views).removeRecursively());
        TModalUser::Click(Dialog, "Cancel");
    });
    Run("mnuSaveView");
    // Time for a close that the refused request might have left pending behind the dialog; the
    // project must still be open after it.
    QTest::qWait(300);
    EXPECT_EQ(Form.Projects().Count(), 1) << "It has closed by itself.";

    EXPECT_TRUE(MayEndSession());
    EXPECT_TRUE(BytesOfFile(Views).contains("precious"));
}

} // namespace
