/*
 * Implements the editors for texts, colors, numbers, booleans and tables, and registers a creator
 * for each property kind, so that the kind alone decides which editor is built. The editors with a
 * text cursor share one template that answers questions about cursor and selection; the derived
 * classes add how a value is loaded, checked and saved. The color editor leaves the reading of its
 * text to ParseColorText, both to decide whether it may close and to save.
 */
#include "matviews/editors/PropertyEditors.h"

#include "core/properties/AccessStrategy.h"
#include "core/properties/ScalarProperties.h"
#include "core/text/MarkupText.h"
#include "core/text/NumberText.h"
#include "core/text/Translate.h"
#include "materials/MaterialColors.h"
#include "matviews/editors/ComboEditors.h"
#include "widgets/ValueEdit.h"

#include <QCheckBox>
#include <QKeyEvent>
#include <QPlainTextEdit>
#include <QStyle>

#include <climits>

namespace {
// Qt has separate codes for the main Enter key and the one on the keypad.
bool IsEnter(const QKeyEvent& Event)
{
    return Event.key() == Qt::Key_Return || Event.key() == Qt::Key_Enter;
}

// TEdit must offer the text and cursor methods of QLineEdit that are called here.
template <typename TEdit> class TIPEditor_CustomEdit : public TBaseIPEditor
{
public:
    TIPEditor_CustomEdit(TPropertyAccess& Property, QWidget* Parent)
        : TBaseIPEditor(Property, new TEdit(Parent))
    {
    }

    void ClearValue() override { Edit().clear(); }
    bool HasCursor() const override { return true; }
    // An empty edit counts as completely selected, because both texts are empty.
    bool CompletelySelected() const override { return Edit().selectedText() == Edit().text(); }
    bool CursorInLeftmostPosition() const override { return Edit().cursorPosition() == 0; }
    bool CursorInRightmostPosition() const override
    {
        return Edit().cursorPosition() == Edit().text().size();
    }

protected:
    // The cast holds because the constructor hands a new TEdit to the base class.
    TEdit& Edit() const { return static_cast<TEdit&>(Control()); }
    bool DoEditKeyDown(const QKeyEvent& Event) override
    {
        // The base class sees the key first; Enter counts as handled whatever it answers.
        return TBaseIPEditor::DoEditKeyDown(Event) || IsEnter(Event);
    }
};

template <typename TEdit> class TIPTextEditorOf : public TIPEditor_CustomEdit<TEdit>
{
public:
    using TIPEditor_CustomEdit<TEdit>::TIPEditor_CustomEdit;
    // The base class depends on TEdit, so its members are found only through this->, and LoadAs
    // needs the template keyword.
    void ReloadFromIP() override { this->Edit().setText(this->template LoadAs<QString>()); }
    bool SaveToIP() override { return this->Save(TIPText::CleanText(this->Edit().text())); }
};

// A memo with the part of QLineEdit's interface that the editors use.
struct TMemo : QPlainTextEdit
{
    using QPlainTextEdit::QPlainTextEdit;
    QString text() const { return toPlainText(); }
    void setText(const QString& Text) { setPlainText(Text); }
    QString selectedText() const { return textCursor().selectedText(); }
    // Counts from the start of the whole text, so leftmost and rightmost refer to the memo and not
    // to a line.
    int cursorPosition() const { return textCursor().position(); }
};

using TIPTextEditor = TIPTextEditorOf<QLineEdit>;
using TIPLargeTextEditor = TIPTextEditorOf<TMemo>;

class TIPColorEditor : public TIPEditor_CustomEdit<QLineEdit>
{
public:
    using TIPEditor_CustomEdit::TIPEditor_CustomEdit;
    void ReloadFromIP() override
    {
        const QColor Color = ToQColor(LoadAs<int>());
        // Written in the component form that ParseColorText reads back.
        Edit().setText(FormatText(u"%d, %d, %d", Color.red(), Color.green(), Color.blue()));
    }
    bool CanHide() override { return ParseColorText(Edit().text()).has_value(); }
    // CanHide has to come first: it ensures that there is a color to dereference.
    bool SaveToIP() override { return CanHide() && Save(*ParseColorText(Edit().text())); }
};

// Tables and x-y lists are edited in controls of their own.
class TIPTableEditor : public TIPEditor_CustomEdit<QLineEdit>
{
public:
    using TIPEditor_CustomEdit::TIPEditor_CustomEdit;
    void ReloadFromIP() override { Edit().setReadOnly(true); }
    // Reports success without writing, since nothing can be typed into the read-only edit.
    bool SaveToIP() override { return true; }
};

// Selects an invalid text instead of reporting it in a message box.
class TIPValueEdit : public TSvkValueEdit
{
public:
    using TSvkValueEdit::TSvkValueEdit;

protected:
    void focusOutEvent(QFocusEvent* Event) override
    {
        // An invalid text bypasses TSvkValueEdit's own handling; CanHide does the selecting.
        HasValidState() ? TSvkValueEdit::focusOutEvent(Event) : QLineEdit::focusOutEvent(Event);
    }
};

// The editor of integers and of doubles.
class TIPEditor_ValueEdit : public TIPEditor_CustomEdit<TIPValueEdit>
{
public:
    TIPEditor_ValueEdit(TPropertyAccess& Property, QWidget* Parent)
        : TIPEditor_CustomEdit(Property, Parent), FIsInteger(Property.Kind() == TPropertyKind::Integer)
    {
        Edit().SetShowSpin(false);
        // Integers show no decimals, doubles are set to a precision of 4.
        Edit().SetPrecision(FIsInteger ? 0 : 4);
        Edit().SetRange(Property.Limits().first, Property.Limits().second);
    }

    void ReloadFromIP() override
    {
        Edit().SetValue(FIsInteger ? LoadAs<int>() : LoadAs<double>());
        const TAccessStrategyIP_Virtual* Strategy = IntrinsicProperty()->AccessStrategyClass();
        // Differing values are recognized either by the placeholder text or by the access
        // strategy, which may be null. The state is set after the number, and from then on
        // IsVarious lets the editor close and save without a valid number.
        if (LoadAs<QString>() == "<Various>" ||
            (Strategy && Strategy->HasVariousValues(*IntrinsicProperty())))
            Edit().SetSpecialState(ssVarious);
    }
    void SetGUIPropertiesSet(const TGUIPropertiesSet& Value) override { Edit().SetShowSpin(Value.ShowSpin); }
    void ClearValue() override { Edit().setText("0"); }
    bool CanHide() override
    {
        // Only an invalid text that the user has changed keeps the editor open; it is selected so
        // that typing replaces it.
        if (Edit().HasValidState() || IsVarious() || !Edit().isModified())
            return true;
        Edit().selectAll();
        return false;
    }
    bool SaveToIP() override
    {
        // Text that gives no number is not saved. In the various state this still counts as
        // success, so leaving the editor untouched keeps the differing values.
        if (!Edit().HasValidState() || !Edit().ApplyText())
            return IsVarious();
        const double Value = Edit().Value();
        // Converting a double outside the range of int is undefined, hence the clamp before the
        // cast: 3e9 becomes 2147483647. In the default rounding mode halves go to the even
        // neighbor, so 2.5 becomes 2.
        return FIsInteger ? Save(int(std::clamp<double>(std::nearbyint(Value), -INT_MAX, INT_MAX)))
                          : Save(Value);
    }

private:
    bool IsVarious() const { return Edit().SpecialState() == ssVarious; }

    bool FIsInteger;
};

class TIPBooleanEditor : public TBaseIPEditor
{
public:
    TIPBooleanEditor(TPropertyAccess& Property, QWidget* Parent)
        : TBaseIPEditor(Property, new QCheckBox(Parent))
    {
        // Qt emits clicked for the user's clicks and for click(), but not for setChecked.
        // PerformClick thus saves, while ReloadFromIP and ClearValue do not.
        connect(&CheckBox(), &QCheckBox::clicked, this, [this] { SaveToIP(); });
    }

    void ReloadFromIP() override { CheckBox().setChecked(LoadAs<bool>()); }
    bool SaveToIP() override { return Save(CheckBox().isChecked()); }
    void ClearValue() override { CheckBox().setChecked(false); }
    void PerformClick() override { CheckBox().click(); }
    void SetGUIPropertiesSet(const TGUIPropertiesSet& Value) override
    {
        // A check box with its own caption, or one that must not use the full column, takes the
        // bounds as they are.
        FCentered = !Value.DontUseFullColumn && !Value.ShowControlCaption;
        if (Value.ShowControlCaption && IntrinsicProperty())
            CheckBox().setText(MarkupToPlainText(TranslateText(IntrinsicProperty()->Caption())));
    }
    void SetBounds(const QRect& Bounds) override
    {
        // Only the indicator's width is used, so that centering applies to the box itself. In
        // bounds of 100 by 22 with an indicator of 16, the control is 16 by 20 and starts at 42,
        // 1.
        const QSize Box(CheckBox().style()->pixelMetric(QStyle::PM_IndicatorWidth), Bounds.height() - 2);
        CheckBox().setGeometry(FCentered ? QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, Box, Bounds)
                                         : Bounds);
    }

private:
    QCheckBox& CheckBox() const { return static_cast<QCheckBox&>(Control()); }

    bool FCentered = true;
};

// TEditor must be constructible from a property and a parent.
template <typename TEditor> void Register(std::initializer_list<TPropertyKind> Kinds)
{
    for (const TPropertyKind Kind : Kinds)
        TIPEditorCreators::RegisterIPEditorCreator(Kind, [](TPropertyAccess& Property, QWidget* Parent) {
            return std::make_unique<TEditor>(Property, Parent);
        });
}
} // namespace

// Tries a single number first, then components, then a name; a text that fits none of them gives
// no color.
std::optional<TColor> ParseColorText(const QString& Text)
{
    const auto Whole = [](const QString& Part) {
        int Value = -1;
        // -1 stands for "not a number". Negative numbers are refused by the same tests for >= 0.
        return TryStrToInt(Part.trimmed(), Value) ? Value : -1;
    };
    if (Whole(Text) >= 0)
        return Whole(Text);
    const QStringList Parts = Text.split(u',');
    // "255, 128" gives 255, 128, 128, and "300, 0, 0" is capped to 255, 0, 0. Parts is never
    // empty, since splitting an empty text still yields one part. Parts after the third are
    // ignored.
    const auto Component = [&](int Index) { return std::min(Whole(Parts.value(Index, Parts.last())), 255); };
    if (Component(0) >= 0 && Component(1) >= 0 && Component(2) >= 0)
        return TIPColor::RGBToColor(Component(0), Component(1), Component(2));
    const std::optional<QColor> Named = FindDefaultColor(Text.trimmed());
    return Named ? std::optional(ToTColor(*Named)) : std::nullopt;
}

void RegisterIPEditors()
{
    static bool Registered = false;
    // exchange returns the old flag while setting it, so only the first call gets past this line.
    if (std::exchange(Registered, true))
        return;
    using enum TPropertyKind;
    Register<TIPTextEditor>({Text});
    Register<TIPLargeTextEditor>({LargeText});
    Register<TIPColorEditor>({Color});
    Register<TIPBooleanEditor>({Boolean});
    Register<TIPEnumerationEditor>({Enumeration});
    Register<TIPEditor_ValueEdit>({Integer, Double});
    Register<TIPTableEditor>({XYList, Table});
    Register<TIPObservableReferenceEditor>({Object});
}
