/*
 * Checks the common parts of the main window: tabs, merged menus, styles, tool tips, boxes with
 * markup and the progress window. Drawing is tested by comparing pictures of two widgets that
 * differ in one respect, or by reading single pixels and colours, and behaviour by sending clicks
 * and keys. Styles set for the whole application stay set after a test, whereas those of a single
 * widget are tied to its life. The last test runs a task beside the event loop, with a timer in
 * the role of the user.
 */
#include "widgets/Commands.h"
#include "widgets/CustomTabs.h"
#include "widgets/MarkupStyle.h"
#include "widgets/MergedMenus.h"
#include "widgets/ProgramStyle.h"
#include "widgets/SvkComboBox.h"
#include "widgets/SvkLabel.h"
#include "widgets/TaskProgress.h"

#include <gtest/gtest.h>

#include <QAbstractItemView>
#include <QApplication>
#include <QCheckBox>
#include <QLabel>
#include <QListWidget>
#include <QMenu>
#include <QMenuBar>
#include <QPainter>
#include <QPushButton>
#include <QStandardItemModel>
#include <QStyleOption>
#include <QTest>
#include <QTimer>
#include <QToolButton>

#include <numbers>

using namespace std::chrono_literals;

namespace {

// Where two widgets of this size look different.
QRect Difference(QWidget& First, QWidget& Second, const QSize& Size)
{
    // Both need the same size, as pixels are compared place by place within the first picture.
    First.resize(Size);
    Second.resize(Size);
    const QImage A = First.grab().toImage(), B = Second.grab().toImage();
    QRect Result;
    for (int Y = 0; Y < A.height(); ++Y)
        for (int X = 0; X < A.width(); ++X)
            if (A.pixel(X, Y) != B.pixel(X, Y))
                Result |= QRect(X, Y, 1, 1);
    return Result;
}

// What the subscript of "u_x#" adds to "u": something small below the letter. Codes would be wider.
void ExpectScript(QWidget& Plain, QWidget& Markup)
{
    // The larger of both hints in each direction, so that neither text is cut off.
    const QSize Size = Markup.sizeHint().expandedTo(Plain.sizeHint());
    const QRect Script = Difference(Plain, Markup, Size);
    EXPECT_GT(Script.width(), 2);
    EXPECT_LT(Script.width(), 16);
    EXPECT_GT(Script.center().y(), 10);
}

TEST(CustomTabs, PointToTheRightAndCanBeChosen)
{
    TframeCustomTabs Tabs;
    const int First = Tabs.AddTab("Soil"), Separator = Tabs.AddSeparatorTab(), Last = Tabs.AddTab("Output");
    Tabs.resize(Tabs.sizeHint());
    Tabs.SetActiveTabIndex(First);
    // A separator can't become active and neither can an index out of range; both calls are
    // ignored.
    Tabs.SetActiveTabIndex(Separator);
    Tabs.SetActiveTabIndex(99);
    EXPECT_EQ(Tabs.ActiveTabIndex(), First);

    const auto Click = [&](int X) { QTest::mouseClick(&Tabs, Qt::LeftButton, {}, {X, Tabs.height() / 2}); };
    // Returning false forbids the change that a click asks for. Without a function nothing is
    // forbidden.
    Tabs.OnBeforeUserTabChange = [](int) { return false; };
    Click(Tabs.TabCenterX(Last));
    EXPECT_EQ(Tabs.ActiveTabIndex(), First);
    Tabs.OnBeforeUserTabChange = {};
    Click(Tabs.TabCenterX(Last));
    EXPECT_EQ(Tabs.ActiveTabIndex(), Last);

    // Each tab has a line with its middle, a tab character and its caption.
    EXPECT_EQ(Tabs.TabsAndPositionsAsText().split('\n').last(),
              QString("%1\tOutput").arg(Tabs.TabCenterX(Last)));

    // The gap across the slanted sides is the spacing.
    const double Angle = 50 * std::numbers::pi / 180;
    // With 50 degrees this is 4 * 0.643 / 0.985 = 2.61, the same as 2 / sin(50°). The horizontal
    // distance has to be larger than 2 for the gap across the slanted sides to be 2.
    EXPECT_NEAR(DistanceBetweenTabs(2, Angle),
                2 * 2 * std::cos(Angle) / std::cos(std::numbers::pi / 2 - 2 * Angle), 1e-12);
}

TEST(MergedMenus, TakeTurnsWithTheViews)
{
    QMenuBar Bar;
    QMenu File("File"), View("View"), Help("Help"), ViewsOwn("View of the model"), Tools("Tools");
    // Three actions want the same key. Qt triggers none of them while more than one holds it, so
    // the menus must share it out.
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
    // The view's menu takes the place of the program's at mpView, and the further one comes behind
    // it, before "Help".
    Menus.SetViewMenus({{mpView, &ViewsOwn}, {mpViewFurther, &Tools}});
    EXPECT_EQ(Titles(), "File;View of the model;Tools;Help;");
    // The view's first action wins; the program's action and the second one in the view lose the
    // key for now.
    EXPECT_TRUE(Export->shortcut().isEmpty() && Again->shortcut().isEmpty());
    EXPECT_EQ(Explode->shortcut(), Shortcut);
    Menus.SetViewMenus({});
    EXPECT_EQ(Titles(), "File;View;Help;");
    // The key returns to the program's action when the view's menus go.
    EXPECT_EQ(Export->shortcut(), Shortcut);
}

TEST(MarkupStyle, DrawsMenuItemsWithScripts)
{
    // The application owns the style and goes on using it in later tests.
    QStyle* Style = new TMarkupStyle;
    QApplication::setStyle(Style);
    QMenu Plain, Markup;
    Plain.addAction("u");
    // The text has to be set as markup; "Codes" below shows that an ordinary action text is
    // measured with its codes.
    SetMarkupText(*Markup.addAction(""), "u_x#");

    ExpectScript(Plain, Markup);

    QMenu Codes, Long;
    const QString Text = QString("u_x#").repeated(20);
    Codes.addAction(Text);
    SetMarkupText(*Long.addAction(""), Text);
    // Without the codes and with small subscripts the item takes less than 70 percent of the
    // width.
    EXPECT_LT(Long.sizeHint().width(), 0.7 * Codes.sizeHint().width());
}

TEST(ProgramStyle, HintsInEmptyFieldsAreReadable)
{
    // One light and one dark window colour.
    for (const QColor Window : {QColor(239, 239, 239), QColor(49, 54, 59)}) {
        QPalette Palette(Window);
        // Black at half strength can be read on a light field but hardly on a dark one, so the
        // style has to choose by the palette.
        Palette.setColor(QPalette::PlaceholderText, QColor(0, 0, 0, 128));
        TProgramStyle().polish(Palette);
        const int Hint = Palette.color(QPalette::PlaceholderText).lightness();
        EXPECT_GT(std::abs(Hint - Palette.color(QPalette::Base).lightness()), 100);
    }
}

TEST(ProgramStyle, ShowsEmptyBoxesOnADarkPalette)
{
    const TProgramStyle Style;
    QStyleOptionButton Option;
    Option.palette = QPalette(QColor(50, 50, 50));
    Option.state = QStyle::State_Enabled | QStyle::State_Off;
    Option.rect = {0, 0, 14, 14};
    for (const auto Element : {QStyle::PE_IndicatorItemViewItemCheck, QStyle::PE_IndicatorRadioButton}) {
        QImage Image(Option.rect.size(), QImage::Format_RGB32);
        Image.fill(Option.palette.color(QPalette::Base));
        QPainter Painter(&Image);
        Style.drawPrimitive(Element, &Option, &Painter);
        // The middle of the left edge lies on the outline of the square box as well as of the
        // round one, and must stand out from the dark ground.
        EXPECT_GT(qGray(Image.pixel(0, 7)), 90) << Element;
    }
}

// Qt gives check boxes such a palette on a dark Windows.
TEST(ProgramStyle, FillsNoEmptyBoxes)
{
    QCheckBox Box;
    Box.setStyle(new TProgramStyle);
    // setStyle doesn't take ownership, so the box is made the parent that deletes the style.
    Box.style()->setParent(&Box);
    QPalette Filled = Box.palette();
    // Red would show at once if the box were filled with this colour.
    Filled.setColor(QPalette::Base, Qt::red);
    const QImage Before = Box.grab().toImage();
    Box.setPalette(Filled);
    EXPECT_EQ(Box.grab().toImage(), Before);
}

TEST(ToolTips, ShowNoMnemonicInAnyLanguage)
{
    // The dots at the end go, and so does a mnemonic in brackets together with its brackets, as in
    // the second row. The brackets of "(2D)" hold none and stay, and a doubled ampersand becomes a
    // single one.
    for (const auto& [Text, Tip] : {std::pair{"&Print...", "Print"},
                                    {"打印(&P)...", "打印"},
                                    {"Cut && &fill (2D)", "Cut & fill (2D)"}}) {
        QWidget Window;
        TCommands Commands(Window);
        EXPECT_EQ(Commands.Add({.Name = "mnuAny", .Text = Text, .Run = [] {}})->toolTip().toStdString(), Tip);
    }
}

TEST(ToolTips, NameTheShortcutThatWorksNow)
{
    QWidget Window;
    TCommands Commands(Window);
    QAction* Action =
        Commands.Add({.Name = "mnuAny", .Text = "&Copy", .Shortcuts = {Qt::CTRL | Qt::Key_C}, .Run = [] {}});
    EXPECT_EQ(Action->toolTip().toStdString(), "Copy (Ctrl+C)");
    // The tip follows the shortcuts, so a key that has been taken away is no longer named.
    Action->setShortcuts({});
    EXPECT_EQ(Action->toolTip().toStdString(), "Copy");
    Action->setToolTip("Something else");
    Action->setShortcut(Qt::Key_F2);
    // A tip that was set by hand isn't touched by later changes of the shortcut.
    EXPECT_EQ(Action->toolTip().toStdString(), "Something else");
}

TEST(ProgramStyle, KeepsTheTextsOfButtonsAwayFromTheirFrames)
{
    QPushButton Button("A text that is wider than the least width of a button");
    Button.setStyle(new TProgramStyle);
    Button.style()->setParent(&Button);
    // At least three average characters must be left beside the text for the frame and the space
    // within it.
    EXPECT_GE(Button.sizeHint().width(), Button.fontMetrics().horizontalAdvance(Button.text()) +
                                             3 * Button.fontMetrics().averageCharWidth());
}

TEST(Markup, IsDrawnInListsAndLabels)
{
    TSvkComboBox PlainBox, MarkupBox;
    PlainBox.addItem("u");
    MarkupBox.addItem("u_x#");
    ExpectScript(PlainBox, MarkupBox);

    QListWidget PlainList, MarkupList;
    PlainList.addItem("u");
    MarkupList.addItem("u_x#");
    for (QListWidget* List : {&PlainList, &MarkupList})
        List->setItemDelegate(new TMarkupDelegate(List));
    ExpectScript(PlainList, MarkupList);

    TSvkLabel Empty, Label("u_x#");
    for (const auto& [Alignment, Middle] :
         {std::pair(Qt::AlignLeft, 8), {Qt::AlignHCenter, 100}, {Qt::AlignRight, 192}}) {
        Label.SetAlignment(Alignment);
        // Against an empty label the difference is the whole text. It is about 16 pixels wide, so
        // its middle lies near 8 on the left, 100 in the centre and 200 - 8 = 192 on the right.
        EXPECT_NEAR(Difference(Empty, Label, {200, 30}).center().x(), Middle, 5) << Alignment;
    }
}

TEST(SvkComboBox, KeysReachAllItemsBetweenHeadings)
{
    TSvkComboBox Box;
    for (int Row = 0; Row < 60; ++Row)
        Box.addItem(QString::number(Row));
    const auto* Model = qobject_cast<const QStandardItemModel*>(Box.model());
    // Even rows become headings that can't be chosen, which leaves 1, 3 and so on up to 59.
    for (int Row = 0; Row < 60; Row += 2)
        Model->item(Row)->setEnabled(false);
    Box.setCurrentIndex(31);
    Box.show();
    Box.showPopup();
    const auto Press = [&](Qt::Key Key) {
        QTest::keyClick(Box.view(), Key);
        return Box.view()->currentIndex().row();
    };
    // Row 0 is a heading, so the first row that can be reached is 1.
    EXPECT_EQ(Press(Qt::Key_Home), 1);
    for (int Row = 1; Row < 59;) {
        const int Next = Press(Qt::Key_PageDown);
        // Each press must move on. The assertion also ends the test if the selection is stuck at a
        // heading, where the loop would never finish.
        ASSERT_GT(Next, Row);
        Row = Next;
    }
    // The same way back, from the last row to the first that can be chosen.
    for (int Row = 59; Row > 1;) {
        const int Next = Press(Qt::Key_PageUp);
        ASSERT_LT(Next, Row);
        Row = Next;
    }
    EXPECT_EQ(Press(Qt::Key_End), 59);
}

TEST(TaskProgress, OpensForLongTasksAndStopsThem)
{
    TfrmTaskProgress::Install();
    // Counts the progress windows on the screen, leaving out hidden ones that still exist.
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
        // There is no modal window until the task has run for a while, hence the empty list.
        for (QToolButton* Button : Window ? Window->findChildren<QToolButton*>() : QList<QToolButton*>())
            if (Button->toolTip() == "Stop" && Button->isVisible()) {
                Seen = true;
                Button->click();
            }
    });
    User.start(50);
    const auto Start = std::chrono::steady_clock::now();
    // The call returns when the task has ended; meanwhile events are handled, so the timer can
    // press the button. The limit of 20 seconds keeps a stop that doesn't work from hanging the
    // test.
    TSvkTaskController::ExecuteThreaded("Long task", [&](TSvkTask& Task) {
        while (!Task.IsStopped() && std::chrono::steady_clock::now() - Start < 20s) {
            Task.SetProgress("Counting", {tfCanStop, tfHasProgress}, 100, 50);
            std::this_thread::sleep_for(5ms);
        }
    });
    const auto Time = std::chrono::steady_clock::now() - Start;
    EXPECT_TRUE(Seen);
    // Less than a second would mean that the window opened for a short task too. More than ten
    // would mean that the click didn't stop the task.
    EXPECT_GE(Time, 1s);
    EXPECT_LT(Time, 10s);
    EXPECT_EQ(Windows(), 0);
    // Leaves no handler behind for the tests that follow.
    TSvkTaskController::SetOnWaitFor({});
}

} // namespace
