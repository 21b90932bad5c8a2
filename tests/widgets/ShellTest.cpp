#include "widgets/CustomTabs.h"
#include "widgets/MarkupStyle.h"
#include "widgets/MergedMenus.h"
#include "widgets/TaskProgress.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QLabel>
#include <QMenu>
#include <QMenuBar>
#include <QTest>
#include <QTimer>
#include <QToolButton>

#include <numbers>

using namespace std::chrono_literals;

namespace {

TEST(CustomTabs, PointToTheRightAndCanBeChosen)
{
    TframeCustomTabs Tabs;
    const int First = Tabs.AddTab("Soil"), Separator = Tabs.AddSeparatorTab(), Last = Tabs.AddTab("Output");
    Tabs.resize(Tabs.sizeHint());
    Tabs.SetActiveTabIndex(First);
    Tabs.SetActiveTabIndex(Separator);
    Tabs.SetActiveTabIndex(99);
    EXPECT_EQ(Tabs.ActiveTabIndex(), First);

    const auto Click = [&](int X) { QTest::mouseClick(&Tabs, Qt::LeftButton, {}, {X, Tabs.height() / 2}); };
    Tabs.OnBeforeUserTabChange = [](int) { return false; };
    Click(Tabs.TabCenterX(Last));
    EXPECT_EQ(Tabs.ActiveTabIndex(), First);
    Tabs.OnBeforeUserTabChange = {};
    Click(Tabs.TabCenterX(Last));
    EXPECT_EQ(Tabs.ActiveTabIndex(), Last);

    // The gap across the slanted sides is the spacing.
    const double Angle = 50 * std::numbers::pi / 180;
    EXPECT_NEAR(DistanceBetweenTabs(2, Angle),
                2 * 2 * std::cos(Angle) / std::cos(std::numbers::pi / 2 - 2 * Angle), 1e-12);
}

TEST(MergedMenus, TakeTurnsWithTheViews)
{
    QMenuBar Bar;
    QMenu File("File"), View("View"), Help("Help"), ViewsOwn("View of the model"), Tools("Tools");
    const QKeySequence Shortcut(Qt::CTRL | Qt::Key_E);
    QAction* Export = File.addAction("Export", Shortcut, [] {});
    QAction* Explode = ViewsOwn.addAction("Explode", Shortcut, [] {});
    QAction* Again = Tools.addAction("Explode again", Shortcut, [] {});
    const auto Titles = [&] {
        QString Result;
        for (const QAction* Action : Bar.actions())
            Result += Action->text() + ';';
        return Result;
    };
    TMergedMenus Menus(Bar, {{mpFile, &File}, {mpView, &View}, {mpHelp, &Help}});
    EXPECT_EQ(Titles(), "File;View;Help;");
    Menus.SetViewMenus({{mpView, &ViewsOwn}, {mpViewFurther, &Tools}});
    EXPECT_EQ(Titles(), "File;View of the model;Tools;Help;");
    EXPECT_TRUE(Export->shortcut().isEmpty() && Again->shortcut().isEmpty());
    EXPECT_EQ(Explode->shortcut(), Shortcut);
    Menus.SetViewMenus({});
    EXPECT_EQ(Titles(), "File;View;Help;");
    EXPECT_EQ(Export->shortcut(), Shortcut);
}

TEST(MarkupStyle, DrawsMenuItemsWithScripts)
{
    QStyle* Style = new TMarkupStyle;
    QApplication::setStyle(Style);
    QMenu Plain, Markup;
    Plain.addAction("u");
    QAction* Action = Markup.addAction("");
    SetMarkupText(*Action, "u_x#");
    EXPECT_EQ(MarkupTextOf(*Action), "u_x#");

    // Where the two pictures differ is the script, right of and below the letter; codes take no room.
    const QSize Size = Markup.sizeHint().expandedTo(Plain.sizeHint());
    const auto Picture = [&](QMenu& Menu) {
        Menu.resize(Size);
        return Menu.grab().toImage();
    };
    const QImage A = Picture(Plain), B = Picture(Markup);
    QRect Script;
    for (int Y = 0; Y < A.height(); ++Y)
        for (int X = 0; X < A.width(); ++X)
            if (A.pixel(X, Y) != B.pixel(X, Y))
                Script |= QRect(X, Y, 1, 1);
    EXPECT_GT(Script.width(), 2);
    EXPECT_LT(Script.width(), 12);
    EXPECT_GT(Script.center().y(), A.height() / 2);

    QMenu Codes, Long;
    const QString Text = QString("u_x#").repeated(20);
    Codes.addAction(Text);
    SetMarkupText(*Long.addAction(""), Text);
    EXPECT_LT(Long.sizeHint().width(), 0.7 * Codes.sizeHint().width());
}

TEST(TaskProgress, OpensForLongTasksAndStopsThem)
{
    TfrmTaskProgress::Install();
    const auto Windows = [] {
        return std::ranges::count_if(QApplication::topLevelWidgets(), [](const QWidget* Window) {
            return Window->isVisible() && qobject_cast<const TfrmTaskProgress*>(Window);
        });
    };
    // The user stops the task as soon as its window is there.
    QTimer User;
    bool Seen = false;
    QObject::connect(&User, &QTimer::timeout, [&] {
        QWidget* Window = QApplication::activeModalWidget();
        for (QToolButton* Button : Window ? Window->findChildren<QToolButton*>() : QList<QToolButton*>())
            if (Button->toolTip() == "Stop" && Button->isVisible()) {
                Seen = true;
                Button->click();
            }
    });
    User.start(50);
    const auto Start = std::chrono::steady_clock::now();
    TSvkTaskController::ExecuteThreaded("Long task", [&](TSvkTask& Task) {
        while (!Task.IsStopped() && std::chrono::steady_clock::now() - Start < 20s) {
            Task.SetProgress("Counting", {tfCanStop, tfHasProgress}, 100, 50);
            std::this_thread::sleep_for(5ms);
        }
    });
    const auto Time = std::chrono::steady_clock::now() - Start;
    EXPECT_TRUE(Seen);
    EXPECT_GE(Time, 1s);
    EXPECT_LT(Time, 10s);
    EXPECT_EQ(Windows(), 0);
    TSvkTaskController::SetOnWaitFor({});
}

} // namespace
