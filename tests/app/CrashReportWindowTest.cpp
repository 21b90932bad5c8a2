#include "app/CrashReportWindow.h"

#include "app/Application.h"

#include <gtest/gtest.h>

#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTest>

#include <new>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

std::unique_ptr<QCoreApplication> MakeApplication(int& ArgumentCount, char** Arguments)
{
    return std::make_unique<TSvkApplication>(ArgumentCount, Arguments);
}

namespace {

struct TFailingButton : QPushButton
{
    int Paintings = 0;
    bool FailsToPaint = false;

    void paintEvent(QPaintEvent* Event) override
    {
        ++Paintings;
        if (FailsToPaint)
            throw std::runtime_error("No paint");
        QPushButton::paintEvent(Event);
    }
};

// Waits for the window that reports a failure and closes it. Returns its message; empty if none appears.
QString ShownText()
{
    if (!QTest::qWaitFor([] { return QApplication::activeModalWidget(); }))
        return {};
    auto* Window = qobject_cast<TFrmCrashReport*>(QApplication::activeModalWidget());
    if (!Window)
        return {};
    const QString Message = Window->findChild<QLabel*>("lblMessage")->text();
    EXPECT_TRUE(Window->findChild<QPlainTextEdit*>("mmReport")->toPlainText().contains("Call stack:"));
    Window->accept();
    EXPECT_TRUE(QTest::qWaitFor([] { return !QApplication::activeModalWidget(); }));
    return Message;
}

} // namespace

TEST(CrashReportWindow, ReportsSlotFailuresEachTimeAndPaintFailuresOnce)
{
#ifdef __SANITIZE_ADDRESS__
    const __lsan::ScopedDisabler NoSearch; // Qt loses its event when an exception passes through
#endif
    TFailingButton Button;
    QObject::connect(&Button, &QPushButton::clicked, [] { throw std::bad_alloc(); });
    Button.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&Button));
    for (int Click = 0; Click < 2; ++Click) {
        QTest::mouseClick(&Button, Qt::LeftButton);
        EXPECT_EQ(ShownText(), "Not enough memory.\n\nYou can go on working.");
    }

    Button.FailsToPaint = true;
    Button.update();
    EXPECT_EQ(ShownText(), "No paint\n\nYou can go on working.");
    const int Before = Button.Paintings;
    Button.update();
    EXPECT_TRUE(QTest::qWaitFor([&] { return Button.Paintings > Before; }));
    QTest::qWait(50);
    EXPECT_FALSE(QApplication::activeModalWidget());
}
