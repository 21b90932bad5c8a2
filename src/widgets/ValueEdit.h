#pragma once

#include <QLineEdit>

class QToolButton;

// Says that the typed text is no number and, if that may be the reason, which decimal separator is in use.
void ReportWrongNumber(const QString& Text);

enum TSpecialState : std::uint8_t { ssNone, ssNotApplicable, ssVarious };
enum TIncrementType : std::uint8_t { itStep, itPercentage };

// An edit field for one number: it formats the value, accepts only numeric input, clamps it to a range, and
// steps with its buttons, the arrow keys and the wheel. Typed text is applied on Return and on losing focus.
// In a dialog for several objects it can also show that their values differ.
class TSvkValueEdit : public QLineEdit
{
    Q_OBJECT
public:
    explicit TSvkValueEdit(QWidget* Parent = nullptr);

    double Value() const { return FValue; }
    // Rounds and clamps the value. No effect in the state ssNotApplicable; ends ssVarious.
    void SetValue(double Value);
    // A number as text, with the user's decimal separator or a point; any other text is 0.
    void SetText(const QString& Text);
    // The text in the field. Setting it parses nothing; the next ApplyText does.
    QString UninterpretedText() const { return text(); }
    void SetUninterpretedText(const QString& Text) { setText(Text); }
    // Whether the text in the field is a number.
    bool HasValidState() const;

    double MinValue() const { return FMinValue; }
    double MaxValue() const { return FMaxValue; }
    void SetRange(double MinValue, double MaxValue);
    // Significant digits; 0 shows whole numbers.
    void SetPrecision(int Precision);
    void SetExponentFormat(bool ExponentFormat);
    // The power of ten that values are rounded to; -2 leaves two decimals.
    void SetRoundoffDecimals(int Exponent);
    // One value that is shown as a word, such as "auto".
    void SetDefault(const QString& DefaultText, double DefaultValue);

    void SetIncrement(double Increment, TIncrementType Type = itStep);
    void SetShowSpin(bool ShowSpin);
    void UpClick() { Step(1); }
    void DownClick() { Step(-1); }

    TSpecialState SpecialState() const { return FSpecialState; }
    void SetSpecialState(TSpecialState State);
    // An invalid value is shown in red.
    bool IsValid() const { return FIsValid; }
    void SetValid(bool Valid);

    // Applies the typed text. If it is not a number, shows a message and restores the previous value, unless
    // KeepIncorrectValueOnPressEnter is set.
    bool ApplyText();
    bool KeepIncorrectValueOnPressEnter = false;

Q_SIGNALS:
    void ValueChanged();
    void Spun();

protected:
    void changeEvent(QEvent* Event) override;
    void focusInEvent(QFocusEvent* Event) override;
    void focusOutEvent(QFocusEvent* Event) override;
    void keyPressEvent(QKeyEvent* Event) override;
    void resizeEvent(QResizeEvent* Event) override;
    void wheelEvent(QWheelEvent* Event) override;

private:
    bool IsDefault(double Value) const;
    bool ShowsDefault() const;
    double ConstrainValue(double Value) const;
    QString FormatValue(double Value) const;
    void ShowText(const QString& Text);
    void Reformat();
    void Step(int Count);
    bool AcceptCharacter(QChar Character);
    bool TakeText();
    void ReportWrongText();
    void RestoreText();
    void UpdateAppearance();
    void PlaceButtons();

    double FValue = 0;
    double FMinValue = -1e12, FMaxValue = 1e12;
    double FIncrement = 1;
    TIncrementType FIncrementType = itStep;
    int FPrecision = 4;
    bool FExponentFormat = false;
    int FRoundoffDecimals = -38; // none
    bool FHasDefault = false;
    QString FDefaultText;
    double FDefaultValue = 0;
    TSpecialState FSpecialState = ssNone;
    bool FIsValid = true;
    bool FShowSpin = true;
    QString FShownText; // before the user typed
    QToolButton *FUpButton, *FDownButton;
};
