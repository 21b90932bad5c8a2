/*
 * Makes random input for a program with Qt windows: key names, command lines, and direct use of
 * the controls in a window. UseSomething works one control but passes over the buttons that end a
 * dialog, while Leave picks from just those, so a dialog can be filled in before it is left. Both
 * return a short text that tells what was done. Each choice is drawn from the TRandom passed in,
 * so adding or removing a draw shifts the choices after it. Clicks and keys can destroy the widget
 * in use, which is why QPointer guards surround them.
 */
#include "RandomInput.h"

#include "catalogue/DisplayVocabulary.h"
#include "samples/SampleModel.h"
#include "storage/quantities/ContourTypes.h"

#include <QAbstractItemView>
#include <QAbstractSlider>
#include <QApplication>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPointer>
#include <QPushButton>
#include <QTabBar>
#include <QTest>

#include <set>

namespace {

// Coordinates of layers, walls and water levels, which are borders of elements in one sample or another.
const std::vector<double>& Borders()
{
    // Building a model for each sample is done once, on the first call; later calls reuse the
    // sorted list. The set drops equal values, so a coordinate shared by many clusters is no
    // likelier than one that occurs once.
    static const auto Result = [] {
        std::set<double> Found;
        for (const TSampleKindInfo& Sample : SampleKinds) {
            const TSampleModel Model(Sample.Kind);
            for (const TDrawnCluster& Cluster : Model.Clusters)
                for (const TSvkPoint& Corner : Cluster.Outline)
                    Found.insert({Corner.X, Corner.Y});
            for (const TSamplePhase& Phase : Model.Phases)
                Found.insert({Phase.Water.Left, Phase.Water.Right});
        }
        return std::vector(Found.begin(), Found.end());
    }();
    return Result;
}

QString BorderText(TRandom& Random)
{
    // QString::number keeps six significant digits, so 12.3456789 becomes 12.3457 and lands beside
    // the border, not on it.
    return QString::number(Borders()[Random() % Borders().size()]);
}

// A quarter of the texts are borders, half are plain numbers and a quarter are odd strings: 3/4
// pass the first test, and a third of those pass the second.
QString RandomText(TRandom& Random)
{
    if (Random() % 4 == 0)
        return BorderText(Random);
    // Tenths from -2 (draw 0) to 17.9 (draw 199).
    if (Random() % 3)
        return QString::number(int(Random() % 200) / 10. - 2);
    // One in 40 of these gets a tail of 2000 letters. Type sends no more than 60 characters, so
    // "abc" with the tail is typed as "abc" and 57 times W.
    return OneOf<const char*>(Random, {"",
                                       " ",
                                       "0",
                                       "-1",
                                       "1",
                                       "7",
                                       "1e308",
                                       "1e-320",
                                       "nan",
                                       "inf",
                                       "-5e9",
                                       "1000000",
                                       "99999999999999999999",
                                       "1,5",
                                       "abc",
                                       "%s%n%1",
                                       "a/b",
                                       "äöü 漢字 😀",
                                       "<b>&amp;</b>",
                                       "1 2 3",
                                       "1-3",
                                       "(",
                                       "=1/0"}) +
           (Random() % 40 ? QString() : QString(2000, 'W'));
}

// Types as the user would: over what is there.
void Type(QWidget& Field, const QString& Text, TRandom& Random)
{
    const QPointer<QWidget> Alive = &Field;
    Field.setFocus();
    // Selecting everything makes the first character replace the old content. An empty text has no
    // such character, hence the Delete below.
    QTest::keyClick(&Field, Qt::Key_A, Qt::ControlModifier);
    if (Alive && Text.isEmpty())
        QTest::keyClick(&Field, Qt::Key_Delete);
    for (const QChar& Each : Text.left(60)) {
        if (!Alive)
            return;
        // Key code 0 with the character as the event's text lets any Unicode text through without
        // a matching Qt::Key. A character outside the basic plane, such as the emoji, arrives as
        // two events, one for each surrogate.
        QKeyEvent Event(QEvent::KeyPress, 0, Qt::NoModifier, QString(Each));
        QCoreApplication::sendEvent(&Field, &Event);
    }
    // Both keys finish the editing of a line edit; Return can also press the default button of a
    // dialog and so close it.
    if (Alive)
        QTest::keyClick(&Field, Random() % 3 ? Qt::Key_Tab : Qt::Key_Return);
}

QString FileName(const QFileDialog& Dialog, TRandom& Random)
{
    if (Dialog.acceptMode() == QFileDialog::AcceptSave)
        return OneOf<const char*>(Random, {"", "saved", "with space.txt", "missing/folder/x.png", "äöü漢字",
                                           "saved.xml", "picture.png", "."});
    // The project is listed twice to double its odds, to 2 in 6.
    return OneOf<const char*>(Random, {"", "missing", ".", "..", "0/Footing.Q2D", "0/Footing.Q2D"});
}

// Any button directly inside a QDialogButtonBox counts, whatever its text. Others count by exact
// text once the mnemonic mark is gone, so "&Yes" matches "Yes"; a new or translated caption
// outside a box has to be added to the list.
bool IsEnding(const QAbstractButton& Button)
{
    const auto* Box = qobject_cast<const QDialogButtonBox*>(Button.parentWidget());
    static const QStringList Texts{"OK", "Cancel", "Close", "Yes", "No", "Next", "Finish"};
    return Box || Texts.contains(QString(Button.text()).remove('&'));
}

template <typename T> QList<T*> Usable(const QWidget& Window)
{
    QList<T*> Found;
    // findChildren also descends into dialogs owned by this window; comparing window() keeps their
    // controls out.
    for (T* Child : Window.findChildren<T*>())
        if (Child->isVisible() && Child->isEnabled() && Child->window() == &Window)
            Found += Child;
    return Found;
}

} // namespace

QString RandomKey(TRandom& Random)
{
    static const char* const Keys[] = {"Esc",        "Return",    "Del",
                                       "Tab",        "Space",     "Up",
                                       "Down",       "Left",      "Right",
                                       "PgUp",       "PgDown",    "Home",
                                       "End",        "Backspace", "F2",
                                       "F5",         "+",         "-",
                                       "*",          "1",         "5",
                                       "Ctrl+Up",    "Ctrl+Down", "Ctrl+Left",
                                       "Ctrl+Right", "Shift+Up",  "Shift+PgDown",
                                       "Ctrl+Tab",   "Ctrl+F4",   "Ctrl+F6",
                                       "Alt+Left",   "Ctrl+Home", "Ctrl+Shift+End"};
    // Half of the keys come from the list. The other half are letters: a quarter of them plain,
    // half with Ctrl and a quarter with Ctrl+Shift, except Q.
    if (Random() % 2)
        return Keys[Random() % std::size(Keys)];
    const QChar Letter('A' + int(Random() % 26));
    const char* Modifier = OneOf<const char*>(Random, {"", "Ctrl+", "Ctrl+", "Ctrl+Shift+"});
    return Letter == 'Q' ? QString("Q") : Modifier + QString(Letter); // Ctrl+Q ends the program
}

QString RandomCommand(TRandom& Random)
{
    if (Random() % 4 == 0)
        return OneOf<const char*>(
            Random, {"ACTIVEPROJECT.ADDMODELVIEW", "ACTIVEPROJECT.ADDFORCESVIEW",
                     "ACTIVEPROJECT.ADDSTRUCTURESVIEW", "ACTIVEPROJECT.ADDCROSSSECTIONVIEW \"(1 2 3)\"",
                     "OPENPROJECT missing.Q2D catCalculationResults 3", "ACTIVEVIEW.", "ACTIVEVIEW.NONSENSE",
                     "nonsense", "\"", "ACTIVEPROJECT.ADDCROSSSECTIONVIEW"});
    // arg() replaces every %1 with the same number, so a border of 7.5 turns the first pattern
    // into "cst2D 7.5 0 0 7.5 -20 0".
    if (Random() % 8 == 0)
        return "ACTIVEPROJECT.ADDCROSSSECTIONVIEW \"" +
               QString(OneOf<const char*>(Random, {"cst2D %1 0 0 %1 -20 0", "cst2D %1 -20 0 %1 0 0",
                                                   "cst2D 0 %1 0 48 %1 0", "cstHorizontal %1",
                                                   "cstVertical %1 0 0 %1 24 24"}))
                   .arg(BorderText(Random)) +
               '"';
    // The casts need enumerators that run from 0 to count - 1 without gaps. Both flags are drawn
    // even if the command chosen below uses neither.
    const QString Flag = IdentifierOf(TGeometryFlag(Random() % GeometryFlagCount)),
                  ViewFlag = IdentifierOf(TViewFlag(Random() % ViewFlagCount));
    switch (Random() % 6) {
    case 0:
        return "ACTIVEVIEW.SWITCHPLOTTYPE " + IdentifierOf(TPlotType(Random() % PlotTypeCount));
    case 1:
        return "ACTIVEVIEW.SETGEOMETRYFLAG " + Flag;
    case 2:
        return "ACTIVEVIEW.CLEARGEOMETRYFLAG " + Flag;
    case 3:
        return (Random() % 2 ? "ACTIVEVIEW.SETVIEWFLAG " : "ACTIVEVIEW.CLEARVIEWFLAG ") + ViewFlag;
    // Takes draws 4 and 5, so result types come up twice as often as each other case.
    default:
        return "ACTIVEVIEW.SWITCHRESULTTYPE " + IdentifierOf(TContourType(Random() % ContourTypeCount));
    }
}

QString UseSomething(QWidget& Window, TRandom& Random)
{
    if (const auto* Dialog = qobject_cast<QFileDialog*>(&Window)) {
        const QString Name = FileName(*Dialog, Random);
        // Qt's own file dialog has a line edit of this name; a native one doesn't, and then
        // nothing is entered. Accepting the name is left to Leave.
        if (auto* Edit = Window.findChild<QLineEdit*>("fileNameEdit"))
            Edit->setText(Name);
        return "file " + Name;
    }
    QList<QWidget*> Controls;
    // Spin boxes and editable combo boxes are reached through the line edit inside them, and
    // scroll bars count as sliders.
    for (QWidget* Child : Usable<QWidget>(Window)) {
        const auto* Button = qobject_cast<QAbstractButton*>(Child);
        if ((Button && !IsEnding(*Button)) || qobject_cast<QComboBox*>(Child) ||
            qobject_cast<QLineEdit*>(Child) || qobject_cast<QAbstractItemView*>(Child) ||
            qobject_cast<QTabBar*>(Child) || qobject_cast<QAbstractSlider*>(Child) ||
            qobject_cast<QPlainTextEdit*>(Child))
            Controls += Child;
    }
    if (Controls.isEmpty())
        return "nothing to use";
    const QPointer<QWidget> Control = Controls[Random() % Controls.size()];
    // The description is begun before the action, since the control may be gone afterwards. The
    // parentheses matter: className() is a char pointer, and adding ' ' to it directly would move
    // the pointer by 32.
    QString What = Control->metaObject()->className() + (' ' + Control->objectName());
    if (auto* Button = qobject_cast<QAbstractButton*>(Control)) {
        What += ' ' + Button->text();
        Button->click();
    } else if (auto* Box = qobject_cast<QComboBox*>(Control)) {
        if (Box->count() > 0) {
            const int Index = int(Random() % Box->count());
            What += QString(" %1").arg(Index);
            // setCurrentIndex doesn't emit activated, which Qt keeps for a choice by the user, so
            // it is emitted by hand if the box survived the change.
            Box->setCurrentIndex(Index);
            if (Control)
                Q_EMIT Box->activated(Index);
        }
    } else if (auto* Bar = qobject_cast<QTabBar*>(Control)) {
        // The minimum of 1 avoids a division by zero; in an empty bar tab 0 is not enabled, so
        // nothing happens.
        if (const int Tab = int(Random() % std::max(Bar->count(), 1)); Bar->isTabEnabled(Tab))
            Bar->setCurrentIndex(Tab);
    } else if (auto* Slider = qobject_cast<QAbstractSlider*>(Control)) {
        // Both ends can be reached: -10 to 10 gives 21 values, offsets 0 to 20. The 64 bits keep 1
        // + maximum from overflowing when maximum is the largest int.
        Slider->setValue(Slider->minimum() +
                         int(Random() % (1 + std::int64_t(Slider->maximum()) - Slider->minimum())));
    } else if (auto* View = qobject_cast<QAbstractItemView*>(Control)) {
        // Item views take mouse events on their viewport, so the clicks go there, within its top
        // 300 pixels.
        const QPointer<QWidget> Port = View->viewport();
        const QPoint Position(int(Random() % std::max(Port->width(), 1)),
                              int(Random() % std::max(std::min(Port->height(), 300), 1)));
        What += QString(" at %1, %2").arg(Position.x()).arg(Position.y());
        QTest::mouseClick(Port, Qt::LeftButton, {}, Position);
        if (Port && Random() % 3 == 0) {
            QTest::mouseDClick(Port, Qt::LeftButton, {}, Position);
            // A focus widget inside the viewport is taken for the cell editor that the double
            // click opened; if none opened, nothing is typed.
            if (auto* Editor = QApplication::focusWidget(); Port && Editor && Port->isAncestorOf(Editor))
                Type(*Editor, RandomText(Random), Random);
        }
    } else {
        const QString Text = RandomText(Random);
        // Cut at the same 60 characters as in Type, so the description shows all that could be
        // typed.
        What += " '" + Text.left(60) + '\'';
        Type(*Control, Text, Random);
    }
    return What;
}

// One time in eight, or if there is no ending button, the dialog is rejected. Otherwise a button
// is clicked, and nothing here checks that the dialog really closed.
QString Leave(QDialog& Dialog, TRandom& Random)
{
    QList<QAbstractButton*> Buttons = Usable<QAbstractButton>(Dialog);
    erase_if(Buttons, [](const QAbstractButton* Button) { return !IsEnding(*Button); });
    if (Buttons.isEmpty() || Random() % 8 == 0) {
        Dialog.reject();
        return "closed";
    }
    const auto* Message = qobject_cast<QMessageBox*>(&Dialog);
    const auto Ok = std::ranges::find_if(Buttons, [](const QAbstractButton* Button) {
        const auto* Push = qobject_cast<const QPushButton*>(Button);
        return Push && Push->isDefault();
    });
    // Message boxes get any of their buttons with equal odds. Other dialogs get the default button
    // three times in four, so that input is mostly accepted; with two buttons the default's share
    // is 3/4 + 1/8 = 7/8.
    QAbstractButton* Button =
        Ok == Buttons.end() || Message || Random() % 4 == 0 ? Buttons[Random() % Buttons.size()] : *Ok;
    // Read before the click, which may delete the button.
    const QString Text = Button->text();
    Button->click();
    return Text;
}

// Tells whether a message is a normal answer to the input made above, such as "missing.Q2D" from
// RandomCommand. New kinds of input that bring other messages need their text here.
bool IsExpected(const QString& Error)
{
    static const char* const Texts[] = {"Unknown Calltype",
                                        "no default printer",
                                        "missing.Q2D",
                                        "is not a valid value",
                                        "The maximum value must be above the minimum value",
                                        "could not be written",
                                        "Cannot write the file",
                                        "Problem exporting image. No such file",
                                        "Please specify a directory",
                                        "The project has been changed/recalculated",
                                        "Enter the name of the animation file",
                                        "The table takes",
                                        "Do you want to replace it?"};
    // simplified() turns line breaks and runs of spaces into single spaces, so a message wrapped
    // after "exporting image." still matches. Case matters.
    return std::ranges::any_of(Texts, [&](const char* Text) { return Error.simplified().contains(Text); });
}
