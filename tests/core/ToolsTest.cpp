#include "core/Colours.h"
#include "core/program/Log.h"
#include "core/program/ProgramLaunch.h"
#include "core/text/TextSuffix.h"

#include <QFile>
#include <QTemporaryDir>
#include <QThread>

namespace {

TEST(Colours, ConvertToLightnessAndBack)
{
    const std::pair<QColor, THSL> Rows[] = {{{255, 0, 0}, {0, 100, 50}},
                                            {{0, 0, 255}, {240, 100, 50}},
                                            {{128, 128, 128}, {0, 0, 50}},
                                            {{0, 0, 0}, {0, 0, 0}}};
    for (const auto& [Color, HSL] : Rows) {
        EXPECT_TRUE(RGBToHSL(Color) == HSL) << Color.name().toStdString();
        EXPECT_EQ(HSLToRGB(HSL), Color);
    }
    EXPECT_EQ(AdjustColorLightness(QColor(255, 0, 0), 0), HSLToRGB({0, 100, 70}));
    EXPECT_EQ(AdjustColorLightness(Qt::white, 2), HSLToRGB({0, 0, 95}));
    EXPECT_EQ(AdjustColorLightness(Qt::black, 9), HSLToRGB({0, 0, 5}));
}

TEST(ProgramLaunch, ReturnsHowAProgramEnded)
{
    using namespace std::chrono_literals;
    EXPECT_EQ(ExecuteAndWait("test", {"a b\" c", "=", "a b\" c"}, 10s), 0);
    EXPECT_EQ(ExecuteAndWait("test", {"a", "=", "b"}, 10s), 1);
    EXPECT_EQ(ExecuteAndWait("sleep", {"60"}, 50ms), TimedOut);
    EXPECT_EQ(ExecuteAndWait("no-such-program", {}, 10s), NotStarted);
    EXPECT_FALSE(ExecuteProcess("no-such-program"));
    EXPECT_FALSE(ShellLaunch("/no/such/manual.pdf"));
}

TEST(ProgramLaunch, AVeryLongTimeOutDoesNotWrapAround)
{
    EXPECT_EQ(ExecuteAndWait("sleep", {"0.1"}, std::chrono::milliseconds(1LL << 32)), 0);
}

TEST(ProgramLaunch, PassesOnPriorityAndParameters)
{
    using namespace std::chrono_literals;
    const QStringList ExitWithNiceValue = {"-c", "exit $(nice)"};
    const int Own = ExecuteAndWait("sh", ExitWithNiceValue, 10s);
    EXPECT_EQ(ExecuteAndWait("sh", ExitWithNiceValue, 10s, TProcessPriority::Idle), 19);
    EXPECT_EQ(ExecuteAndWait("sh", ExitWithNiceValue, 10s), Own) << "the caller keeps its priority";

    const QTemporaryDir Folder;
    const QString Made = Folder.filePath("a b");
    ASSERT_TRUE(ShellLaunchWithParameters("/bin/sh", {"-c", ": > \"$0\"", Made}));
    for (int Try = 0; Try < 2000 && !QFile::exists(Made); ++Try)
        QThread::msleep(10);
    EXPECT_TRUE(QFile::exists(Made));
}

TEST(Log, OnlyDebugMessagesNeedTheSwitch)
{
    QString Seen;
    LogSettings().Sink = [&](TLogLevel Level, const QString& Text) {
        Seen += QString::number(int(Level)) + Text;
        return true;
    };
    LogSettings().ShowAlert = [&](const QString& Text, const QString&) { Seen += '!' + Text; };
    LogDebugMessage("a");
    LogTrace("b");
    QLoggingCategory::setFilterRules("sorvik.diagnostics.debug=true");
    LogDebugMessage("c");
    EXPECT_TRUE(Log(LogSettings().Sink, TLogLevel::Alert, "d"));
    LogSettings() = {};
    QLoggingCategory::setFilterRules({});
    EXPECT_EQ(Seen, "1b0c!d7d");

    SetNamedCounterValue("test", 5);
    EXPECT_EQ(NextNamedCounterValue("test"), 5);
    EXPECT_EQ(NextNamedCounterValue("test"), 6);
}

TEST(TextSuffix, IsRemovedOnlyFromTheEnd)
{
    EXPECT_EQ(RemoveTextSuffix(".q2d", "a.Q2D.Q2D"), "a.Q2D");
    EXPECT_EQ(RemoveTextSuffix(".q2d", "a.Q2DAT"), "a.Q2DAT");
}

} // namespace
