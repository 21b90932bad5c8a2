/*
 * Checks what forms remember and how they adapt: window places, last entries, display units and
 * message boxes. Places and entries are written from one form and read into a new one, through the
 * user's settings store or a settings file. The store keeps its values from test to test, so the
 * position tests use roles or delete a group to stay apart. Message boxes block their caller, so
 * TModalUser is told what to do before they are shown.
 */
#include "core/text/MarkupText.h"
#include "platform/SettingsStore.h"
#include "support/ModalUser.h"
#include "support/ProjectFolder.h"
#include "widgets/FormDefaults.h"
#include "widgets/FormPosition.h"
#include "widgets/MessageBoxes.h"
#include "widgets/PlacedDialog.h"
#include "widgets/UnitsSelector.h"
#include "widgets/ValueEdit.h"

#include <gtest/gtest.h>

#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QLabel>
#include <QScreen>
#include <QTest>
#include <QVBoxLayout>
#include <QWindow>

namespace {

TEST(FormPosition, ComesBackWhereItWas)
{
    QDialog First;
    const QRect Place(120, 90, 400, 300);
    First.setGeometry(Place);
    SaveFormPosition(First);
    QDialog Second;
    EXPECT_TRUE(RestoreFormPosition(Second));
    EXPECT_EQ(Second.geometry(), Place);

    QDialog Fixed;
    Fixed.setFixedSize(200, 100);
    // A form of fixed size takes over the position alone. It finds the place saved by First
    // because both are a QDialog without a role.
    EXPECT_TRUE(RestoreFormPosition(Fixed));
    EXPECT_EQ(Fixed.geometry(), QRect(Place.topLeft(), QSize(200, 100)));

    QDialog Other;
    Other.resize(333, 222);
    // Nothing is saved under this role, so the form must be left as it is.
    EXPECT_FALSE(RestoreFormPosition(Other, "in another role"));
    EXPECT_EQ(Other.size(), QSize(333, 222));
}

TEST(FormPosition, KeepsALowWindowAtTheBottomOfTheScreen)
{
    QDialog Low;
    const QRect Screen = Low.screen()->availableGeometry();
    // The window ends about 40 pixels above the bottom of the screen. It fits, so it must not be
    // moved up as a higher one would be.
    Low.setGeometry(Screen.left() + 40, Screen.bottom() - 120, 220, 80);
    const QRect Place = Low.geometry();
    SaveFormPosition(Low, "low");
    QDialog Again;
    RestoreFormPosition(Again, "low");
    EXPECT_EQ(Again.geometry(), Place);
}

TEST(FormPosition, StartsWithinTheScreen)
{
    QDialog Form;
    SetStartSize(Form, 100000, 100000);
    RestoreFormPosition(Form, "too large");
    const QRect Screen = Form.screen()->availableGeometry();
    EXPECT_TRUE(Screen.contains(Form.geometry()));
    // geometry() leaves out the frame, so a form at the very top would have its title bar above
    // the screen.
    EXPECT_GT(Form.y(), Screen.top()) << "The title bar can't be reached.";
}

TEST(FormPosition, AHighToolWindowStartsWithinTheScreen)
{
    struct THighDialog : TPlacedDialog
    {
        explicit THighDialog(QWidget& Owner) : TPlacedDialog(&Owner, Qt::Tool)
        {
            new QVBoxLayout(this);
            SetStartSize(*this, 50, 1000);
            FinishConstruction();
        }
    };
    // A place saved for a plain QDialog could otherwise be used instead of the start size.
    TSettingsStore::User().DeleteGroup("FormPos\\QDialog");
    QWidget Owner;
    const QRect Screen = Owner.screen()->availableGeometry();
    Owner.setGeometry(Screen);
    EXPECT_TRUE(Screen.contains(THighDialog(Owner).geometry()));
}

// Places that make sense but don't fit are moved or made smaller and count as restored. Those that
// are no rectangle are refused: the third is 4294967295 wide, more than an int holds, the fourth
// ends before it starts, and the fifth is not a number. In either case the form must end up
// visible.
TEST(FormPosition, SurvivesDamagedValuesAndLostScreens)
{
    const struct
    {
        const char *Left, *Top, *Right, *Bottom;
        bool Used;
    } Rows[] = {
        {"9000", "9000", "9400", "9300", true}, // a screen that is gone
        {"0", "0", "99999", "99999", true},     {"-2147483648", "0", "2147483647", "100", false},
        {"100", "100", "50", "50", false},      {"here", "0", "400", "300", false},
    };
    for (const auto& [Left, Top, Right, Bottom, Used] : Rows) {
        QDialog Form;
        SaveFormPosition(Form, "damaged");
        const QString Group = "FormPos\\QDialog#damaged";
        TSettingsStore& Store = TSettingsStore::User();
        // Makes sure that the names below are those the form reads; otherwise the damaged values
        // would have no effect.
        ASSERT_TRUE(Store.ValueNames(Group).contains("Left"));
        Store.WriteString(Group, "Left", Left);
        Store.WriteString(Group, "Top", Top);
        Store.WriteString(Group, "Right", Right);
        Store.WriteString(Group, "Bottom", Bottom);
        EXPECT_EQ(RestoreFormPosition(Form, "damaged"), Used) << Left;
        const QRect Screen = Form.screen()->availableGeometry();
        EXPECT_TRUE(Screen.intersects(Form.geometry())) << Left;
        EXPECT_LE(Form.width(), Screen.width()) << Left;
    }
}

TEST(FormDefaults, OffersWhatWasEnteredLastTime)
{
    struct TForm : QDialog
    {
        TSvkValueEdit* Number = new TSvkValueEdit(this);
        QWidget* Frame = new QWidget(this);
        QComboBox* List = new QComboBox(Frame);
        QLineEdit* Text = new QLineEdit(Frame);
        QCheckBox* Check = new QCheckBox(this);
        QAction* Action = new QAction(this);
        QLineEdit* Nameless = new QLineEdit(this);
        TForm()
        {
            Number->setObjectName("Number");
            List->setObjectName("List");
            List->addItems({"A4", "A3 ", "Letter"});
            Text->setObjectName("Text");
            Check->setObjectName("Check");
            Action->setObjectName("Action");
            Action->setCheckable(true);
        }
    };
    const TProjectFolder Folder;
    const auto File = Folder("Print.settings.xml");
    TSvkSettingsWithDefault Settings;
    // Ties the settings to the file: SaveControlsToSettings gets no path, yet Again finds the
    // values there.
    Settings.SaveToFile(File);
    {
        TForm Form;
        Form.Number->SetValue(2.5);
        Form.List->setCurrentIndex(1);
        Form.Text->setText("Dam <1>");
        Form.Check->setChecked(true);
        Form.Action->setChecked(true);
        // Without an object name there is no key to store the text under, so it must not come
        // back.
        Form.Nameless->setText("secret");
        TFormDefaultsManager(Form, Settings).SaveControlsToSettings();
    }
    TSvkSettingsWithDefault Again;
    Again.LoadFromFile(File);
    // The entry is "A3 " with a space at its end; it must be found regardless of case and outer
    // spaces.
    Again.SetString("List", "a3");
    TForm Form;
    int Changes = 0, Triggers = 0;
    QObject::connect(Form.List, &QComboBox::currentIndexChanged, [&] { ++Changes; });
    QObject::connect(Form.Action, &QAction::triggered, [&] { ++Triggers; });
    TFormDefaultsManager Defaults(Form, Again);
    Defaults.InitializeControlsFromSettings();
    // The second call finds everything in place and must not signal again, hence one change and
    // one trigger. The action is triggered, not just checked, so that what hangs on it runs.
    Defaults.InitializeControlsFromSettings();
    EXPECT_EQ(Form.Number->Value(), 2.5);
    EXPECT_EQ(Form.List->currentIndex(), 1);
    EXPECT_EQ(Changes, 1);
    EXPECT_EQ(Form.Text->text(), "Dam <1>");
    EXPECT_TRUE(Form.Check->isChecked() && Form.Action->isChecked());
    EXPECT_EQ(Triggers, 1);
    EXPECT_EQ(Form.Nameless->text(), "");
}

TEST(UnitsSelector, ChangesTheUnitsOnDisplay)
{
    // Both are declared before the menu, which goes on using them through pointers.
    TUnitConverter Project, Shown;
    Project.SetProjectUnit(unForce, "kN");
    Project.SetProjectUnit(unTime, "day");
    Shown.SetProjectUnit(unLength, "CM");
    int Changes = 0;
    TUnitsSelector Menu;
    Menu.SetConverters(&Shown, &Project);
    Menu.OnChange = [&] { ++Changes; };
    const auto Find = [&](const QString& Text) -> QAction& {
        for (QAction* Action : Menu.findChildren<QAction*>())
            if (StripAccelerators(Action->text()) == Text)
                return *Action;
        throw std::out_of_range("no such item");
    };
    // The unit was set as "CM", so its item must be found regardless of case.
    EXPECT_TRUE(Find("cm").isChecked());
    Find("mm").trigger();
    // Lengths start out in m, and 1 m is 1000 mm.
    EXPECT_EQ(Shown.ToProject(unLength, 1), 1000);
    EXPECT_TRUE(Find("mm").isChecked() && !Find("cm").isChecked());
    Find("Back to project units").trigger();
    // All three units come from Project, whose length was never set and is still m.
    EXPECT_EQ(Shown.ProjectUnit(unForce) + Shown.ProjectUnit(unLength) + Shown.ProjectUnit(unTime), "kNmday");
    EXPECT_EQ(Changes, 2);
}

TEST(MessageBoxes, ShowLongNamesOfFolders)
{
    TModalUser User;
    User.Expect<QMessageBox>([](QMessageBox& Box) {
        const auto& Label = *Box.findChild<QLabel*>("qt_msgbox_label");
        // A label narrower than this would cut off its text. The path has no spaces where a line
        // could end.
        EXPECT_GE(Label.width(), Label.minimumSizeHint().width());
        Box.accept();
    });
    // No line ends after a backslash.
    ShowInfoMessage("It is in the folder C:\\" + QString("Foundations\\").repeated(15), "Report");
}

// Who can't see a message can't close it, and nothing else in the program answers.
TEST(MessageBoxes, StayWhenTheDesktopMakesThemSmaller)
{
    TModalUser User;
    User.Expect<QMessageBox>([](QMessageBox& Box) {
        const QSize Smaller = Box.size() / 2;
        Box.windowHandle()->resize(Smaller);
        // The result is ignored because the size may stay as it was; the check that matters is the
        // one for visibility.
        std::ignore = QTest::qWaitFor([&] { return Box.size() == Smaller; }, 500); // Windows refuses it
        // Makes the box lay itself out again while it is smaller than its content needs, which
        // must not hide it.
        QEvent Layout(QEvent::LayoutRequest);
        QCoreApplication::sendEvent(&Box, &Layout);
        EXPECT_TRUE(Box.windowHandle()->isVisible());
        Box.accept();
    });
    ShowInfoMessage("The report is complete.", "Report");
}

} // namespace
