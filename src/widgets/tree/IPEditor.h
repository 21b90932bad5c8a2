#pragma once

#include "core/objects/Observable.h"
#include "core/properties/PropertyAccess.h"

#include <QPointer>
#include <QWidget>

#include <functional>
#include <memory>

// How a form wants an editor to look.
struct TGUIPropertiesSet
{
    bool ShowControlCaption = false; // a check box shows the property's caption
    bool ShowSpin = false;           // a number has buttons that step it by 1
    bool DontUseFullColumn = false;  // a check box stands at the left instead of in the middle
};

// The editor of one property: owns a control and keeps it in step with the property. It saves when the
// control loses the focus, and turns read-only when the property is gone.
class TBaseIPEditor : public QObject
{
public:
    // Takes over Control and hides it. Property must outlive the editor.
    TBaseIPEditor(TPropertyAccess& Property, QWidget* Control);
    ~TBaseIPEditor() override;

    QWidget& Control() const { return *FControl; }
    // Null once unbound.
    TPropertyAccess* IntrinsicProperty() const { return FProperty; }
    void ClearIPReference();

    bool ReadOnly() const;
    void SetReadOnly(bool Value);
    virtual void SetGUIPropertiesSet(const TGUIPropertiesSet&) {}
    virtual void SetBounds(const QRect& Bounds) { FControl->setGeometry(Bounds); }

    // False if the control's value is refused.
    virtual bool SaveToIP() = 0;
    virtual void ReloadFromIP() = 0;
    // False while the control's text is invalid.
    virtual bool CanHide() { return true; }
    virtual void ClearValue() = 0;
    virtual void PerformClick() {}

    virtual bool HasCursor() const { return false; }
    virtual bool CompletelySelected() const { return true; }
    virtual bool CursorInLeftmostPosition() const { return false; }
    virtual bool CursorInRightmostPosition() const { return false; }

    // When set, these replace the direct access to the property.
    std::function<TVarRec()> OnLoad;
    std::function<bool(const TVarRec&)> OnSave;
    // Returns true to keep the key from the control.
    std::function<bool(const QKeyEvent&)> OnEditKeyDown;
    std::function<void()> OnCancelEdit;
    // Replaces the saving on focus loss.
    std::function<void()> OnEndEdit;

protected:
    TVarRec Load() const;
    template <typename T> T LoadAs() const
    {
        const TVarRec Value = Load();
        return std::holds_alternative<T>(Value) ? std::get<T>(Value) : T();
    }
    bool Save(const TVarRec& Value);
    virtual bool DoEditKeyDown(const QKeyEvent& Event) { return OnEditKeyDown && OnEditKeyDown(Event); }
    bool eventFilter(QObject* Watched, QEvent* Event) override;

private:
    void ObservedObjectChanged();

    TPropertyAccess* FProperty;
    QPointer<QWidget> FControl;
    TObserver FObserver;
};

// Which editor serves which kind of property.
namespace TIPEditorCreators {
using TCreator = std::function<std::unique_ptr<TBaseIPEditor>(TPropertyAccess& Property, QWidget* Parent)>;

// A second creator for a kind throws EObjectModel.
void RegisterIPEditorCreator(TPropertyKind Kind, TCreator Creator);
// A loaded editor, or null for a kind without a creator. It shows no value if the property's strategy does
// not allow reading.
std::unique_ptr<TBaseIPEditor> GetIPEditor(TPropertyAccess& Property, QWidget* Parent);
} // namespace TIPEditorCreators
