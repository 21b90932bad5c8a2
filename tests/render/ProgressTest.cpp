/*
 * Checks that progress reaches its callbacks only once the delay has passed, and that a tool
 * cursor shows its icon at the bottom right and nothing at the top right. The callbacks write into
 * one list of strings, so their order is checked along with their arguments.
 */
#include "render/ProgressFuncs.h"
#include "render/ToolCursors.h"

#include <QStringList>

#include <gtest/gtest.h>

#include <thread>

namespace {

TEST(Progress, ShowsOnlyWhatLasts)
{
    using namespace std::chrono_literals;
    QStringList Calls;
    const auto ShownAfter = [&](std::chrono::milliseconds Delay) {
        return TProgressFuncs([&](int Max, const QString& Text) { Calls << Text + QString::number(Max); },
                              [&](int Value) { Calls << QString::number(Value); }, [&] { Calls << "end"; },
                              Delay);
    };
    TProgressFuncs Patient = ShownAfter(1h);
    Patient.UpdateProgress(1);
    Patient.StartProgress(10, "Drawing ");
    Patient.UpdateProgress(1);
    Patient.EndProgress();
    EXPECT_TRUE(Calls.isEmpty());

    TProgressFuncs Progress = ShownAfter(1ms);
    Progress.StartProgress(10, "Drawing ");
    // Past the 1 ms delay, the next update opens the display first, so "Drawing 10" comes right
    // before "7".
    std::this_thread::sleep_for(5ms);
    Progress.UpdateProgress(7);
    Progress.SetMax(20);
    Progress.StartProgress(30, "More ");
    Progress.EndProgress();
    // Adds no second "end" to the list.
    Progress.EndProgress();
    EXPECT_EQ(Calls, QStringList({"Drawing 10", "7", "Drawing 20", "More 30", "end"}));
}

TEST(ToolCursors, ShowTheIconBelowTheArrow)
{
    QPixmap Icon(16, 16);
    Icon.fill(Qt::red);
    const QImage Picture = MakeToolCursor(Icon).pixmap().toImage();
    EXPECT_EQ(Picture.pixelColor(Picture.width() - 1, Picture.height() - 1), QColor(Qt::red));
    EXPECT_EQ(Picture.pixelColor(Picture.width() - 1, 0).alpha(), 0);
}

} // namespace
