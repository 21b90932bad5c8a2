/*
 * Drives a numeric edit field with simulated keys, input method text, wheel and mouse, and
 * compares the shown text with the kept number, which may be more precise. Typed text is applied
 * by Return or when the focus leaves. It then either replaces the number or brings up a message
 * box and leaves the old number in place. Such a box blocks the call that opened it, so a timer
 * that reads and closes it has to be running before the keys are sent.
 */
#include "widgets/ValueEdit.h"

#include "support/UserLocale.h"
#include "widgets/PushButtons.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QDialog>
#include <QMessageBox>
#include <QTest>
#include <QTimer>

namespace {

// Selects all, types the text and presses Return, as a user does. Returns the message that appeared.
QString Enter(TSvkValueEdit& Edit, const QString& Text)
{
    QString Message;
    // Fires inside the event loop of the message box, while the Return key below is still being
    // handled.
    QTimer::singleShot(0, &Edit, [&] {
        if (auto* Box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget())) {
            Message = Box->text();
            Box->close();
        }
    });
    Edit.selectAll();
    QTest::keyClicks(&Edit, Text);
    QTest::keyClick(&Edit, Qt::Key_Return);
    // Without a box the timer is still pending here. It has to fire before this function returns,
    // because it refers to the local Message.
    QApplication::processEvents();
    return Message;
}

TEST(ValueEdit, ShowsAndLimitsWhatIsTyped)
{
    TSvkValueEdit Edit;
    EXPECT_EQ(Edit.text(), "0.000");
    Edit.SetRange(0, 10);
    Enter(Edit, "12");
    EXPECT_EQ(Edit.text(), "10.00");
    // Characters that cannot belong to a number are dropped while typing, which leaves 1.25.
    Enter(Edit, "a1.x25");
    EXPECT_EQ(Edit.Value(), 1.25);
    // A negative count means places after the decimal point: -2 turns 1.2345 into 1.23.
    Edit.SetRoundoffDecimals(-2);
    Edit.SetValue(1.2345);
    EXPECT_EQ(Edit.Value(), 1.23);
    Edit.SetRange(0, 9.876);
    Edit.SetValue(12);
    EXPECT_EQ(Edit.text(), "9.876");

    TSvkValueEdit Exponent;
    Exponent.SetExponentFormat(true);
    Exponent.SetValue(12000);
    EXPECT_EQ(Exponent.text(), "1.200E04");
    // Below 1 the mantissa stays below 1 too: 0.05 is written as 0.500 times 10^-1, not as
    // 5.000E-02.
    Exponent.SetValue(0.05);
    EXPECT_EQ(Exponent.text(), "0.500E-01");
    Exponent.SetValue(0.01);
    EXPECT_EQ(Exponent.text(), "0.1000E-01");
}

TEST(ValueEdit, KeepsTheValueWhenTheTextIsNoNumber)
{
    TSvkValueEdit Edit;
    Edit.SetValue(5);
    EXPECT_EQ(Enter(Edit, "1E"), "\"1E\" is not a valid value");
    EXPECT_EQ(Edit.text(), "5.000");
    // A number that was shown shorter than it is stays whole when nobody changes it.
    Edit.SetValue(1.23456789);
    QTest::keyClick(&Edit, Qt::Key_Return);
    EXPECT_EQ(Edit.Value(), 1.23456789);
    // Not a thousands separator: 1,5 must not become 15.
    Edit.setText("1,5");
    EXPECT_FALSE(Edit.HasValidState());
}

TEST(ValueEdit, RefusesTheOtherDecimalSeparatorInsteadOfDroppingIt)
{
    for (const auto& [Country, Right, Wrong] :
         {std::tuple(QLocale::German, "2,5", "2.5"), {QLocale::English, "2.5", "2,5"}}) {
        // Set before the field is made and restored after it is gone, as locals are destroyed in
        // reverse order.
        const TUserLocale Locale(Country);
        TSvkValueEdit Edit;
        Edit.SetValue(7);
        EXPECT_TRUE(Enter(Edit, Wrong).contains("The decimal separator is")) << Wrong;
        EXPECT_EQ(Edit.Value(), 7);
        EXPECT_EQ(Enter(Edit, Right), "") << Right;
        EXPECT_EQ(Edit.Value(), 2.5);
    }
}

TEST(ValueEdit, TakesTheWideDigitsOfInputMethods)
{
    TSvkValueEdit Edit;
    Edit.selectAll();
    QInputMethodEvent Event;
    // Input methods deliver a whole string and no key presses, so this text takes another way into
    // the field than keyClicks does.
    Event.setCommitString("１２．５");
    QApplication::sendEvent(&Edit, &Event);
    EXPECT_TRUE(Edit.ApplyText());
    EXPECT_EQ(Edit.text(), "12.50");
}

TEST(ValueEdit, LetsAClickOnCancelPassAndReturnsFromAnyOther)
{
    QDialog Dialog;
    auto* Row = new QHBoxLayout(&Dialog);
    auto* Edit = new TSvkValueEdit;
    Row->addWidget(Edit);
    auto* Ok = AddPushButton(*Row, "btnOK", "OK", [&] { Dialog.accept(); });
    auto* Cancel = AddPushButton<TCancelButton>(*Row, "btnCancel", "Cancel", [&] { Dialog.reject(); });
    Dialog.show();
    QStringList Messages;
    QTimer Reader;
    // Repeats and collects the text of each box it meets, so the count at the end also proves that
    // Cancel brought up none.
    QObject::connect(&Reader, &QTimer::timeout, &Dialog, [&] {
        if (auto* Box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget())) {
            Messages += Box->text();
            Box->close();
        }
    });
    Reader.start(10);

    // Leaves text that is no number in the field and then presses a button, which takes the focus
    // away. The ASSERT leaves only this lambda, not the test.
    const auto TypeAndPress = [&](QPushButton& Button) {
        Dialog.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&Dialog));
        Edit->setFocus();
        Edit->selectAll();
        QTest::keyClicks(Edit, "1E");
        QTest::mousePress(&Button, Qt::LeftButton);
    };
    TypeAndPress(*Ok); // the message takes the release
    EXPECT_EQ(Messages, QStringList{"\"1E\" is not a valid value"});
    EXPECT_FALSE(Ok->isDown());
    EXPECT_EQ(Dialog.focusWidget(), Edit);
    TypeAndPress(*Cancel);
    QTest::mouseRelease(Cancel, Qt::LeftButton);
    EXPECT_FALSE(Dialog.isVisible());
    EXPECT_EQ(Messages.size(), 1);
}

TEST(ValueEdit, HasAWordForItsDefault)
{
    TSvkValueEdit Edit;
    Edit.SetDefault("auto", -1);
    Edit.SetValue(-1);
    EXPECT_EQ(Edit.text(), "auto");
    Edit.SetValue(3);
    // The word is matched without regard to case and stands for the number -1.
    Enter(Edit, "AUTO");
    EXPECT_EQ(Edit.Value(), -1);
}

TEST(ValueEdit, SkipsCharactersThatStandThere)
{
    TSvkValueEdit Edit;
    Edit.clear();
    QTest::keyClicks(&Edit, "--1e");
    EXPECT_EQ(Edit.text(), "-1e");
    // The cursor now stands before the "e". Typing "E" steps over it instead of adding a second
    // one, so the 5 lands behind it.
    Edit.setCursorPosition(2);
    QTest::keyClicks(&Edit, "E5");
    EXPECT_EQ(Edit.text(), "-1e5");
}

TEST(ValueEdit, Steps)
{
    TSvkValueEdit Edit;
    Edit.show();
    Edit.activateWindow();
    Edit.setFocus();
    Edit.SetValue(100);
    Edit.SetIncrement(10, itPercentage);
    QTest::keyClick(&Edit, Qt::Key_Up);
    EXPECT_NEAR(Edit.Value(), 110, 1e-9);
    QTest::keyClick(&Edit, Qt::Key_Down);
    // Down undoes Up exactly. Taking 10 percent off 110 would give 99.
    EXPECT_NEAR(Edit.Value(), 100, 1e-9);

    Edit.SetIncrement(1);
    const auto Turn = [&](int Delta) {
        QWheelEvent Wheel({5, 5}, Edit.mapToGlobal(QPointF(5, 5)), {}, {0, Delta}, {}, {}, Qt::NoScrollPhase,
                          false);
        QApplication::sendEvent(&Edit, &Wheel);
        return Edit.Value();
    };
    ASSERT_TRUE(QTest::qWaitForWindowActive(&Edit));
    // A wheel notch counts 120, so 240 makes two steps of 1, and the 60 below is half a notch and
    // changes nothing yet.
    EXPECT_NEAR(Turn(240), 102, 1e-9);
    EXPECT_NEAR(Turn(60), 102, 1e-9);
    Edit.setReadOnly(true);
    EXPECT_NEAR(Turn(240), 102, 1e-9);
}

TEST(ValueEdit, SaysThatThereIsNoSingleValue)
{
    TSvkValueEdit Edit;
    Edit.SetValue(7);
    Edit.SetSpecialState(ssNotApplicable);
    // A new number does not end the special state; the field goes on showing "N/A".
    Edit.SetValue(8);
    EXPECT_EQ(Edit.text(), "N/A");
    EXPECT_TRUE(Edit.isReadOnly());
    Edit.SetSpecialState(ssVarious);
    EXPECT_EQ(Edit.text(), "<Various>");
    EXPECT_TRUE(Edit.ApplyText()); // passing through the field changes nothing
    EXPECT_EQ(Edit.SpecialState(), ssVarious);
    Enter(Edit, "3");
    EXPECT_EQ(Edit.Value(), 3);
    EXPECT_EQ(Edit.SpecialState(), ssNone);
}

TEST(ValueEdit, StaysReadableWhenTheWindowTurnsDark)
{
    QWidget Window;
    TSvkValueEdit Edit(&Window);
    Edit.SetSpecialState(ssNotApplicable);
    // The palette changes after the state was set, so colours worked out once in SetSpecialState
    // would fail for one of the two windows.
    for (const QColor Color : {QColor(239, 239, 239), QColor(49, 54, 59)}) {
        Window.setPalette(QPalette(Color));
        const QPalette Colors = Edit.palette();
        EXPECT_GT(
            std::abs(Colors.color(QPalette::Text).lightness() - Colors.color(QPalette::Base).lightness()),
            128);
    }
}

} // namespace
