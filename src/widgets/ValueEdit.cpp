/*
 * Keeps a number and the text that stands for it in step. Values from outside and from spin steps
 * go through SetValue, which rounds and limits them, writes the text and emits ValueChanged. Typed
 * text waits for Enter or the loss of focus. TakeText then compares it with FShownText, the last
 * text written by the code: if they are equal the value stays untouched, otherwise the text is
 * parsed and goes to SetValue as well. While a special state lasts, a word stands in place of the
 * number.
 */
#include "widgets/ValueEdit.h"

#include "core/math/Tolerances.h"
#include "core/text/LocalNumber.h"
#include "core/text/NumberText.h"
#include "core/text/SignificantDigits.h"
#include "core/text/Translate.h"
#include "widgets/MessageBoxes.h"
#include "widgets/PushButtons.h"

#include <QApplication>
#include <QKeyEvent>
#include <QToolButton>

#include <optional>

namespace {

// 1.200E04
QString FormatWithExponent(int Precision, double Value)
{
    const double Size = std::abs(Value);
    // The cut goes towards zero: 12000 gives 4 and mantissa 1.2, while 0.05 gives -1 and mantissa
    // 0.5. RoundOff lifts a logarithm that may fall just short of a whole number, so that 1000
    // gets 3 and not 2. Zero has no logarithm and takes exponent 0.
    const int Exponent = Size < 1e-100 || !std::isfinite(Size) ? 0 : int(std::log10(Size) + RoundOff);
    const double Mantissa = Value / std::pow(10, Exponent);
    // Only a power of ten has the mantissa 0.1, which gets one more decimal.
    const int Decimals = std::max(0, Precision - 1) + (std::abs(std::abs(Mantissa) - 0.1) < RoundOff);
    const QString Text = FormatFixed(Mantissa, Decimals);
    return Exponent == 0 ? Text : Text + FormatText(u"E%.2d", Exponent);
}

// Swallows the rest of the current event if it is a mouse press, and no other one: the message that it caused
// took its release, so a button would stay down and a tool would go on dragging.
class TPressFilter : public QObject
{
public:
    TPressFilter()
    {
        qApp->installEventFilter(this);
        deleteLater();
    }

protected:
    bool eventFilter(QObject*, QEvent* Event) override
    {
        if (Event->type() != QEvent::MouseButtonPress)
            return false;
        qApp->removeEventFilter(this);
        return true;
    }
};

} // namespace

void ReportWrongNumber(const QString& Text)
{
    QString Message = TranslateFormat("\"%s\" is not a valid value", Text);
    const QString Separator = DecimalSeparator();
    // The hint appears if the text has the other of the two signs, such as 2,5 where the point is
    // in use.
    if (Text.contains(Separator == "." ? ',' : '.'))
        Message += '\n' + TranslateFormat("The decimal separator is \"%s\".", Separator);
    ShowErrorMessage(Message, TranslateText("Error"));
}

TSvkValueEdit::TSvkValueEdit(QWidget* Parent)
    : QLineEdit(Parent), FUpButton(new QToolButton(this)), FDownButton(new QToolButton(this))
{
    for (auto [Button, Arrow, Step] :
         {std::tuple(FUpButton, Qt::UpArrow, 1), {FDownButton, Qt::DownArrow, -1}}) {
        Button->setArrowType(Arrow);
        Button->setAutoRaise(true);
        Button->setAutoRepeat(true);
        Button->setAutoRepeatDelay(400);
        Button->setAutoRepeatInterval(100);
        Button->setFocusPolicy(Qt::NoFocus);
        Button->setCursor(Qt::ArrowCursor);
        connect(Button, &QToolButton::clicked, this, [this, Step = Step] {
            // The buttons take no focus themselves. If another value field had it, that one takes
            // or reports its own text before this one steps.
            setFocus();
            this->Step(Step);
        });
    }
    Reformat();
}

bool TSvkValueEdit::IsDefault(double Value) const
{
    return FHasDefault && std::abs(Value - FDefaultValue) < RoundOff;
}

bool TSvkValueEdit::ShowsDefault() const
{
    return FHasDefault && text().compare(FDefaultText, Qt::CaseInsensitive) == 0;
}

double TSvkValueEdit::ConstrainValue(double Value) const
{
    // Beyond 20 either way nothing is rounded. With -2, 3.14159 becomes 3.14; with 2, 1234 becomes
    // 1200.
    if (std::abs(FRoundoffDecimals) <= 20) {
        const double Unit = std::pow(10, std::abs(FRoundoffDecimals));
        Value =
            FRoundoffDecimals < 0 ? std::nearbyint(Value * Unit) / Unit : std::nearbyint(Value / Unit) * Unit;
    }
    // Equal limits mean that there is no range.
    if (std::abs(FMaxValue - FMinValue) <= RoundOff)
        return Value;
    // The default may lie outside the range.
    if (IsDefault(Value))
        return FDefaultValue;
    // NaN fails the comparison and ends at the lower limit.
    return Value >= FMinValue ? std::min(Value, FMaxValue) : FMinValue;
}

QString TSvkValueEdit::FormatValue(double Value) const
{
    if (IsDefault(Value))
        return FDefaultText;
    Value = ConstrainValue(Value);
    // Adding 0.0 turns the negative zero that -0.3 rounds to into a plain one, so no "-0" appears.
    if (FPrecision == 0)
        return QString::number(std::nearbyint(Value) + 0.0, 'f', 0);
    return FExponentFormat ? FormatWithExponent(FPrecision, Value) : FormatSignificant(FPrecision, Value);
}

// Text from the code must come through here; a bare setText would look like typing to TakeText and
// could change the value.
void TSvkValueEdit::ShowText(const QString& Text)
{
    FShownText = Text;
    setText(Text);
}

void TSvkValueEdit::Reformat()
{
    if (FSpecialState == ssNone)
        ShowText(FormatValue(FValue));
}

// Does nothing while the field is not applicable, and ends the state for various values.
// ValueChanged comes even if the value is the same, so a directly connected slot that sets it
// again without a check would recurse without end.
void TSvkValueEdit::SetValue(double Value)
{
    if (FSpecialState == ssNotApplicable)
        return;
    FSpecialState = ssNone;
    // Value and text each come from one pass over the raw number. With an upper limit of 2.54 and
    // one decimal, 3 becomes 2.54, but a second pass would make it 2.5.
    FValue = IsDefault(Value) ? FDefaultValue : ConstrainValue(Value);
    ShowText(FormatValue(Value)); // a limit that was rounded once more would not be the value any more
    Q_EMIT ValueChanged();
}

void TSvkValueEdit::SetText(const QString& Text)
{
    SetValue(ParseTypedNumber(Text).value_or(StrToFloatDefDot(Text, 0)));
}

bool TSvkValueEdit::HasValidState() const
{
    return ParseTypedNumber(text()).has_value();
}

void TSvkValueEdit::SetRange(double MinValue, double MaxValue)
{
    FMinValue = MinValue;
    FMaxValue = MaxValue;
}

void TSvkValueEdit::SetPrecision(int Precision)
{
    FPrecision = Precision;
    Reformat();
}

void TSvkValueEdit::SetExponentFormat(bool ExponentFormat)
{
    FExponentFormat = ExponentFormat;
    Reformat();
}

void TSvkValueEdit::SetRoundoffDecimals(int Exponent)
{
    FRoundoffDecimals = Exponent;
    Reformat();
}

void TSvkValueEdit::SetDefault(const QString& DefaultText, double DefaultValue)
{
    FHasDefault = true;
    FDefaultText = DefaultText;
    FDefaultValue = DefaultValue;
    Reformat();
}

void TSvkValueEdit::SetIncrement(double Increment, TIncrementType Type)
{
    FIncrement = Increment;
    FIncrementType = Type;
}

void TSvkValueEdit::SetShowSpin(bool ShowSpin)
{
    FShowSpin = ShowSpin;
    UpdateAppearance();
}

void TSvkValueEdit::SetSpecialState(TSpecialState State)
{
    if (State == FSpecialState)
        return;
    FSpecialState = State;
    // Sets the flag either way, so a read-only state from elsewhere is lost. FValue is kept
    // meanwhile, and Reformat brings it back.
    setReadOnly(State == ssNotApplicable);
    if (State == ssNone)
        Reformat();
    else
        ShowText(TranslateText(State == ssNotApplicable ? "N/A" : "<Various>"));
}

void TSvkValueEdit::SetValid(bool Valid)
{
    FIsValid = Valid;
    UpdateAppearance();
}

// False if the text is no number.
bool TSvkValueEdit::TakeText()
{
    // Numbers lose digits when they are shown: what nobody changed stays the value it was.
    if (FSpecialState == ssNotApplicable || text().compare(FShownText, Qt::CaseInsensitive) == 0)
        return true;
    // Comes before the parsing, as the default may be a word.
    if (ShowsDefault()) {
        SetValue(FDefaultValue);
        return true;
    }
    if (const auto Value = ParseTypedNumber(text())) {
        SetValue(*Value);
        return true;
    }
    return false;
}

bool TSvkValueEdit::ApplyText()
{
    const bool IsNumber = TakeText();
    if (!IsNumber)
        ReportWrongText();
    return IsNumber;
}

void TSvkValueEdit::ReportWrongText()
{
    const QString Wrong = text();
    // Before the message, which takes the focus: the text is reported once.
    FShownText = Wrong;
    ReportWrongNumber(Wrong);
    // An emptied FShownText makes the kept text count as changed, so it is examined again at the
    // next Enter or loss of focus.
    if (KeepIncorrectValueOnPressEnter)
        FShownText.clear();
    else
        RestoreText();
    if (isVisible()) {
        setFocus();
        selectAll();
    }
}

void TSvkValueEdit::RestoreText()
{
    if (FSpecialState == ssVarious)
        ShowText(TranslateText("<Various>"));
    else
        Reformat();
}

void TSvkValueEdit::Step(int Count)
{
    if (!FShowSpin || isReadOnly() || !isEnabled())
        return;
    double Value = 0;
    // Starts from what stands in the field, even if it was not applied yet: 7 typed over 3 steps
    // to 8 with an increment of 1. An empty field starts from 0, and an untouched "<Various>"
    // doesn't step at all.
    if (ShowsDefault())
        Value = FDefaultValue;
    else if (const auto Typed = ParseTypedNumber(text()))
        Value = *Typed;
    else if (FSpecialState == ssVarious && text() == FShownText)
        return;
    else if (!text().isEmpty()) {
        ReportWrongText();
        return;
    }
    // The other increment type is a percentage: with 10, 200 goes up to 220, and a step down
    // divides by 1.1, so that the two cancel out.
    SetValue(FIncrementType == itStep ? Value + Count * FIncrement
                                      : Value * std::pow(1 + FIncrement / 100, Count));
    Q_EMIT Spun();
}

// Whether the character may be typed. One that would stand there twice is skipped, or stepped over.
bool TSvkValueEdit::AcceptCharacter(QChar Character)
{
    // Also the wrong decimal separator: without it, 2.5 would become 25.
    const QString Allowed = "+-0123456789Ee.," + DecimalSeparator() + FDefaultText;
    if (!Allowed.contains(Character, Qt::CaseInsensitive))
        return false;
    if (!QStringLiteral("+,-.Ee").contains(Character))
        return true;
    const auto IsAt = [&](qsizetype Place) {
        return Place >= 0 && Place < text().size() && text()[Place].toLower() == Character.toLower();
    };
    const bool Selected = hasSelectedText();
    // Typing replaces a selection, so the character would land at its start.
    const int Cursor = Selected ? selectionStart() : cursorPosition();
    if (IsAt(Cursor - 1))
        return false;
    // Typing the point in 2.5 right after the 2 just moves the cursor behind the one that is
    // there. In a selection that character is about to be replaced, so it doesn't count.
    if (IsAt(Cursor) && !Selected) {
        setCursorPosition(Cursor + 1);
        return false;
    }
    return true;
}

void TSvkValueEdit::keyPressEvent(QKeyEvent* Event)
{
    const auto Modifiers = Event->modifiers() & ~Qt::KeypadModifier;
    switch (Event->key()) {
    case Qt::Key_Up:
    case Qt::Key_Down:
        if (Modifiers == Qt::NoModifier) {
            if (HasValidState())
                Step(Event->key() == Qt::Key_Up ? 1 : -1);
            return;
        }
        break;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        if (!ApplyText())
            return; // and the dialog stays open
        break;
    }

    QString Typed = WithPlainCharacters(Event->text());
    // The decimal key of the number pad gives the separator in use, whichever sign the keyboard
    // sends.
    if (Event->modifiers() & Qt::KeypadModifier && (Typed == "." || Typed == ","))
        Typed = DecimalSeparator();
    if (Typed.isEmpty() || !Typed[0].isPrint() || Modifiers & (Qt::ControlModifier | Qt::AltModifier)) {
        QLineEdit::keyPressEvent(Event);
        return;
    }
    if (!isReadOnly() && AcceptCharacter(Typed[0]))
        insert(Typed);
}

void TSvkValueEdit::wheelEvent(QWheelEvent* Event)
{
    // Scrolling a page must not change the fields that pass under the mouse.
    if (isReadOnly() || !hasFocus()) {
        Event->ignore();
        return;
    }
    // A notch of a usual wheel is 120, so 240 makes two steps. They are made one by one, so that
    // each is limited and announced by itself.
    const int Steps = int(std::nearbyint(Event->angleDelta().y() / 120.0));
    for (int Index = 0; Index < std::abs(Steps); ++Index)
        Step(Steps > 0 ? 1 : -1);
    Event->accept();
}

void TSvkValueEdit::focusInEvent(QFocusEvent* Event)
{
    QLineEdit::focusInEvent(Event);
    // A click places the cursor itself, and on return from another window or a popup the old
    // selection stays.
    if (Event->reason() != Qt::MouseFocusReason && Event->reason() != Qt::ActiveWindowFocusReason &&
        Event->reason() != Qt::PopupFocusReason)
        selectAll();
}

void TSvkValueEdit::focusOutEvent(QFocusEvent* Event)
{
    QLineEdit::focusOutEvent(Event);
    // A change of window or a popup doesn't count as leaving: the text stays as typed until the
    // focus goes elsewhere in the program.
    if (Event->reason() == Qt::ActiveWindowFocusReason || Event->reason() == Qt::PopupFocusReason ||
        TakeText())
        return;
    // The focus is already with the new widget here. Who cancels gets the old text back without a
    // message.
    if (dynamic_cast<TCancelButton*>(QApplication::focusWidget())) {
        RestoreText();
        return;
    }
    ReportWrongText();
    if (Event->reason() == Qt::MouseFocusReason)
        new TPressFilter;
}

void TSvkValueEdit::changeEvent(QEvent* Event)
{
    QLineEdit::changeEvent(Event);
    // UpdateAppearance sets the palette and so leads back here. The second pass arrives at the
    // same palette, for which Qt sends no further event.
    if (Event->type() == QEvent::ReadOnlyChange || Event->type() == QEvent::EnabledChange ||
        Event->type() == QEvent::PaletteChange)
        UpdateAppearance();
}

void TSvkValueEdit::resizeEvent(QResizeEvent* Event)
{
    QLineEdit::resizeEvent(Event);
    PlaceButtons();
}

void TSvkValueEdit::UpdateAppearance()
{
    const bool Editable = isEnabled() && !isReadOnly();
    QPalette Palette; // inherits what isn't set, so that it follows the desktop
    if (!Editable)
        Palette.setColor(QPalette::Base, palette().color(QPalette::Window));
    else if (!FIsValid)
        Palette.setColor(QPalette::Text,
                         palette().color(QPalette::Base).lightness() < 128 ? 0xFF7070 : 0xC00000);
    setPalette(Palette);
    QFont Font = font();
    Font.setBold(Editable && !FIsValid);
    setFont(Font);
    PlaceButtons();
}

void TSvkValueEdit::PlaceButtons()
{
    const bool Visible = FShowSpin && isEnabled() && !isReadOnly();
    const int Frame = 2, Width = std::max(15, fontMetrics().height());
    const int Height = (height() - 2 * Frame) / 2;
    FUpButton->setGeometry(width() - Frame - Width, Frame, Width, Height);
    FDownButton->setGeometry(width() - Frame - Width, Frame + Height, Width, Height);
    FUpButton->setVisible(Visible);
    FDownButton->setVisible(Visible);
    // Keeps the text from running under the buttons.
    setTextMargins(0, 0, Visible ? Width : 0, 0);
}
