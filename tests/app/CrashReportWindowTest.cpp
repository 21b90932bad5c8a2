/*
 * Throws exceptions from slots, paint events, a renderer and a queued call, and checks the window
 * that reports them. ShownText waits for that window, reads its message and closes it, so each
 * call accounts for one report. The failing button and renderer have a switch, which lets a test
 * choose when painting fails.
 */
#include "app/CrashReportWindow.h"

#include "../render/TestView.h"
#include "app/Application.h"
#include "render/gl/OpenGLErrors.h"
#include "views/panels/Plot.h"

#include <gtest/gtest.h>

#include <QLabel>
#include <QOpenGLWidget>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTest>

#include <new>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

// The tests run in the program's own application class. Qt keeps references to the argument count
// and the arguments, so both must outlive the returned object.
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
        // Counted before the exception, so a painting that fails is counted too and the test can
        // tell that a second one took place.
        ++Paintings;
        if (FailsToPaint)
            throw std::runtime_error("No paint");
        QPushButton::paintEvent(Event);
    }
};

struct TFailingRenderer : TOpenGLRenderer
{
    using TOpenGLRenderer::TOpenGLRenderer;
    // Starts as true so that the very first painting of the plot fails.
    bool Fails = true;

    TPlotRecRendererList MakeRenderers(const TPlotLayer& Layer, bool Is3D) const override
    {
        if (Fails)
            throw std::runtime_error("No picture");
        return TOpenGLRenderer::MakeRenderers(Layer, Is3D);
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
    // Waits until the window is gone, or the next call could take it for a new report.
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
    // The second click shows that a failure in a slot is reported again, unlike one in painting.
    for (int Click = 0; Click < 2; ++Click) {
        QTest::mouseClick(&Button, Qt::LeftButton);
        EXPECT_EQ(ShownText(), "Not enough memory.\n\nYou can go on working.");
    }

    Button.FailsToPaint = true;
    Button.update();
    EXPECT_EQ(ShownText(), "No paint\n\nYou can go on working.");
    const int Before = Button.Paintings;
    Button.update();
    // First makes sure that the button was painted again, and failed again; only then does the
    // absence of a window mean something.
    EXPECT_TRUE(QTest::qWaitFor([&] { return Button.Paintings > Before; }));
    QTest::qWait(50);
    EXPECT_FALSE(QApplication::activeModalWidget());
}

TEST(CrashReportWindow, ReportsAPlotThatCannotBeDrawnOutsideItsPaintEvent)
{
    TTestView<TPlotWorld2D, TFailingRenderer> View;
    TPlot Plot;
    Plot.SetRenderData(&View.Renderer);
    Plot.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&Plot));
    EXPECT_EQ(ShownText(), "No picture\n\nYou can go on working.");
    auto& Canvas = *Plot.findChild<QOpenGLWidget*>();
    // The renderer still fails here, and the exception must not get through to the caller, which
    // is outside any paint event.
    EXPECT_NO_THROW(Canvas.grabFramebuffer()); // paints at once

    View.Renderer.Fails = false;
    const QImage Picture = Canvas.grabFramebuffer();
    EXPECT_EQ(Picture.pixelColor(Picture.width() / 2, 0), QColor(0xD0, 0xD0, 0xD0));
}

TEST(CrashReportWindow, DoesNotSendTheUserOnWithoutAGraphicsCard)
{
#ifdef __SANITIZE_ADDRESS__
    const __lsan::ScopedDisabler NoSearch; // Qt loses its event when an exception passes through
#endif
    // Queued, so that the exception comes out of the event loop while ShownText waits, and not out
    // of this call.
    QMetaObject::invokeMethod(
        qApp, [] { throw ELostContext(); }, Qt::QueuedConnection);
    // This message must come without the sentence about going on working that ends the others.
    EXPECT_EQ(ShownText(), "The graphics card is not responding. Please start the program again.");
}
