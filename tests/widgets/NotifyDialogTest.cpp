/*
 * Checks two windows that block the rest of the program during work: one is on the screen as soon
 * as it has a message, the other appears once calls without progress have gone on for a while, or
 * on demand. Input meant to get past or close them must have no effect until their owner is
 * destroyed.
 */
#include "widgets/NotifyDialog.h"
#include "widgets/LoadingNotice.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QDeadlineTimer>
#include <QLabel>
#include <QPushButton>
#include <QTest>
#include <QWindow>

#include <optional>

TEST(NotifyDialog, IsSeenAtOnceAndLetsNothingElseBegin)
{
    QPushButton Button("Start again");
    bool IsClicked = false;
    QObject::connect(&Button, &QPushButton::clicked, [&] { IsClicked = true; });
    Button.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&Button));
    {
        TNotifyDialog Busy;
        Busy.PutMessage("Copying ...");
        EXPECT_TRUE(Busy.windowHandle()->isExposed());
        EXPECT_EQ(Busy.findChild<QLabel*>("mmoNotification")->text(), "Copying ...");
        EXPECT_EQ(QApplication::activeModalWidget(), &Busy);
        // The click goes to the window handle, since Qt holds back input for blocked windows
        // there; sent straight to the widget it would arrive.
        QTest::mouseClick(Button.windowHandle(), Qt::LeftButton, {}, Button.rect().center());
        QTest::keyClick(&Busy, Qt::Key_Escape);
        EXPECT_TRUE(Busy.isVisible());
    }
    EXPECT_FALSE(IsClicked);
}

TEST(LoadingNotice, AppearsWhileNothingAdvances)
{
    QWidget Window;
    TLoadingNotice Notice(&Window);
    const QDeadlineTimer Limit(10'000);
    while (!QApplication::activeModalWidget() && !Limit.hasExpired())
        EXPECT_TRUE(Notice(0, "Reading"));
    EXPECT_TRUE(QApplication::activeModalWidget());
}

TEST(LoadingNotice, StaysUntilCancelledWorkHasEnded)
{
    QWidget Window;
    // The optional lets the test end the notice while the parent window still exists.
    std::optional<TLoadingNotice> Notice(&Window);
    Notice->ShowAtOnce();
    EXPECT_TRUE((*Notice)(0.1, "Reading"));
    QWidget* Dialog = QApplication::activeModalWidget();
    ASSERT_TRUE(Dialog);
    QTest::mouseClick(Dialog->findChild<QPushButton*>(), Qt::LeftButton);
    // False tells the caller to stop, and it stays false on later calls.
    EXPECT_FALSE((*Notice)(0.2, "Reading"));
    Dialog->close();
    dynamic_cast<QDialog&>(*Dialog).reject(); // Escape, if the window isn't active yet
    EXPECT_FALSE((*Notice)(0.2, "Reading"));
    EXPECT_EQ(QApplication::activeModalWidget(), Dialog);
    // Dialog may not be used after this.
    Notice.reset();
    EXPECT_FALSE(QApplication::activeModalWidget());
}
