/*
 * Keeps a control and the property that it edits in step, and creates editors by kind of property.
 * Changes of the observed object reload the control, while losing the focus saves it or calls
 * OnEndEdit. Derived editors reach the value through Load and Save, which prefer the handlers over
 * direct access. An unbound editor has a null property: it loads an empty value, refuses to save
 * and ignores events.
 */
#include "widgets/tree/IPEditor.h"

#include "core/objects/CoreErrors.h"
#include "core/properties/AccessStrategy.h"
#include "core/text/FormatText.h"

#include <QKeyEvent>

#include <map>

TBaseIPEditor::TBaseIPEditor(TPropertyAccess& Property, QWidget* Control)
    : FProperty(&Property), FControl(Control),
      FObserver([this](TObservable&, int) { ObservedObjectChanged(); })
{
    Control->hide();
    Control->setAutoFillBackground(true);
    Control->installEventFilter(this);
    SetReadOnly(Property.ReadOnly());
    if (TObservable* Observable = Property.Observable())
        Observable->AttachObserver(FObserver);
}

TBaseIPEditor::~TBaseIPEditor()
{
    // Unbinding first keeps a focus loss during deletion from saving. The control may already be
    // gone with its parent; the guarded pointer is then null and deleting it does nothing.
    ClearIPReference();
    delete FControl;
}

void TBaseIPEditor::ClearIPReference()
{
    FObserver.DetachFromAll();
    FProperty = nullptr;
}

bool TBaseIPEditor::ReadOnly() const
{
    // Text fields and spin boxes have this Qt property. For controls without it, such as check
    // boxes, being disabled stands for read-only.
    const QVariant Own = FControl->property("readOnly");
    return Own.isValid() ? Own.toBool() : !FControl->isEnabled();
}

void TBaseIPEditor::SetReadOnly(bool Value)
{
    if (FControl->property("readOnly").isValid())
        FControl->setProperty("readOnly", Value);
    else
        FControl->setEnabled(!Value);
    // A read-only control still takes the focus by a click, but Tab passes over it.
    FControl->setFocusPolicy(Value ? Qt::ClickFocus : Qt::StrongFocus);
}

void TBaseIPEditor::ObservedObjectChanged()
{
    // The property is not null here, as unbinding also detaches the observer.
    if (!FProperty->Exists())
        ClearIPReference();
    if (!FControl)
        return;
    SetReadOnly(!FProperty || FProperty->ReadOnly());
    if (FProperty)
        ReloadFromIP();
}

TVarRec TBaseIPEditor::Load() const
{
    // LoadAs turns this empty value into T(), for example 0 for a number.
    if (!FProperty || !FProperty->Exists())
        return {};
    return OnLoad ? OnLoad() : FProperty->Value();
}

bool TBaseIPEditor::Save(const TVarRec& Value)
{
    // Checked ahead of OnSave, so the handler gets no value for a property that cannot take it.
    if (!FProperty || !FProperty->Exists() || FProperty->ReadOnly())
        return false;
    return OnSave ? OnSave(Value) : FProperty->LoadValue(Value);
}

bool TBaseIPEditor::eventFilter(QObject*, QEvent* Event)
{
    if (!FProperty)
        return false;
    if (Event->type() == QEvent::KeyPress)
        return DoEditKeyDown(static_cast<QKeyEvent&>(*Event));
    if (Event->type() == QEvent::FocusOut) {
        // A context menu or a switch to another window takes the focus just for a while, so the
        // edit goes on.
        const Qt::FocusReason Reason = static_cast<QFocusEvent*>(Event)->reason();
        if (Reason != Qt::PopupFocusReason && Reason != Qt::ActiveWindowFocusReason)
            OnEndEdit ? OnEndEdit() : void(SaveToIP());
    }
    return false;
}

namespace TIPEditorCreators {
namespace {
std::map<TPropertyKind, TCreator> Creators;
}

void RegisterIPEditorCreator(TPropertyKind Kind, TCreator Creator)
{
    // emplace leaves the first creator in place when the kind is already known.
    if (!Creators.emplace(Kind, std::move(Creator)).second)
        throw EObjectModel(FormatText(u"An editor for property kind %d has already been registered", Kind));
}

std::unique_ptr<TBaseIPEditor> GetIPEditor(TPropertyAccess& Property, QWidget* Parent)
{
    const auto Found = Creators.find(Property.Kind());
    if (Found == Creators.end())
        return nullptr;
    std::unique_ptr<TBaseIPEditor> Editor = Found->second(Property, Parent);
    const TAccessStrategyIP_Virtual* Strategy = Property.AccessStrategyClass();
    // A property without a strategy counts as readable. The caller has not set OnLoad yet, so this
    // loads directly unless the creator set a handler.
    if (Strategy && !Strategy->GetIsValidForReading(Property))
        Editor->ClearValue();
    else
        Editor->ReloadFromIP();
    return Editor;
}
} // namespace TIPEditorCreators
