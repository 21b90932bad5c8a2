/*
 * Checks small helpers for colours, logging, counters and text suffixes. Log settings and category
 * filters are global, so the log test puts them back before it ends.
 */
#include "core/Colours.h"
#include "core/program/Log.h"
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

TEST(Log, OnlyDebugMessagesNeedTheSwitch)
{
    QString Seen;
    // Records the level and text of each message. Trace has level 1, debug 0 and alert 7, and an
    // alert is shown before it reaches the sink, which gives 1b0c!d7d; the a is missing because
    // debug messages were still off.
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
    // The callbacks refer to the local Seen, so they must be gone before it is.
    LogSettings() = {};
    QLoggingCategory::setFilterRules({});
    EXPECT_EQ(Seen, "1b0c!d7d");

    SetNamedCounterValue("test", 5);
    // The counter returns its value first and counts up afterwards.
    EXPECT_EQ(NextNamedCounterValue("test"), 5);
    EXPECT_EQ(NextNamedCounterValue("test"), 6);
}

TEST(TextSuffix, IsRemovedOnlyFromTheEnd)
{
    // Case is ignored, and just one suffix is taken off.
    EXPECT_EQ(RemoveTextSuffix(".q2d", "a.Q2D.Q2D"), "a.Q2D");
    EXPECT_EQ(RemoveTextSuffix(".q2d", "a.Q2DAT"), "a.Q2DAT");
}

} // namespace
