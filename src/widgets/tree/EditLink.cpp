/*
 * Connects a property's editor with the tree cell that it is edited in. PrepareEdit creates the
 * editor and routes its loading, saving, keys and focus loss through this link; BeginEdit then
 * shows it. EndEdit saves and CancelEdit reloads, and both finish in Close, which unbinds the
 * editor from the property. Keys that leave the cell are handed to the tree as arrow keys.
 */
#include "widgets/tree/EditLink.h"

#include "core/objects/CoreErrors.h"
#include "core/properties/AccessStrategy.h"
#include "widgets/tree/SvkVirtualTree.h"

#include <QKeyEvent>
#include <QTimer>

TIPVirtualTreeViewEditLink::TIPVirtualTreeViewEditLink(std::unique_ptr<TPropertyAccess> Property)
    : FProperty(std::move(Property))
{
}

bool TIPVirtualTreeViewEditLink::PrepareEdit(TSvkVirtualTree& Tree)
{
    // Close keeps the editor, so a link that has made one cannot be prepared again.
    if (FEditor)
        throw EObjectModel("Didn't expect the editor to be already present!");
    FTree = &Tree;
    FEditor = TIPEditorCreators::GetIPEditor(*FProperty, Tree.viewport());
    if (!FEditor)
        return false;
    // Runs before the handlers below are set, so they replace any that the callback sets.
    if (OnAfterIPEditorCreated)
        OnAfterIPEditorCreated(*FEditor);
    FEditor->OnLoad = [this] { return TASIP_Default::Of(*FProperty).GetValue(*FProperty); };
    FEditor->OnSave = [this](const TVarRec& Value) { return DoSaveIP(Value); };
    FEditor->OnEditKeyDown = [this](const QKeyEvent& Event) { return EditorKeyDown(Event); };
    FEditor->OnCancelEdit = [this] { FTree->CancelEditNode(); };
    FEditor->OnEndEdit = [this] {
        // The focus is still moving while the editor reports its loss, so taking it back waits for
        // the event loop. With this as context, the call is dropped if the link is destroyed
        // first.
        if (!FTree->EndEditNode())
            QTimer::singleShot(0, this, [this] { FEditor->Control().setFocus(); });
    };
    // The editor was first loaded directly from the property. This loads it again through OnLoad,
    // now that the strategy supplies the value.
    if (const auto* Strategy = FProperty->AccessStrategyClass();
        Strategy && Strategy->GetIsValidForReading(*FProperty))
        FEditor->ReloadFromIP();
    return true;
}

void TIPVirtualTreeViewEditLink::BeginEdit()
{
    FEditor->Control().show();
    FEditor->Control().setFocus(Qt::TabFocusReason); // selects the text
}

bool TIPVirtualTreeViewEditLink::EndEdit()
{
    // The property may have vanished during the edit; then there is nothing to save and the editor
    // just closes.
    if (FEditor->IntrinsicProperty()) {
        if (!FEditor->CanHide())
            return false;
        FEditor->SaveToIP();
    }
    Close();
    return true;
}

void TIPVirtualTreeViewEditLink::CancelEdit()
{
    if (FEditor->IntrinsicProperty())
        FEditor->ReloadFromIP();
    Close();
}

void TIPVirtualTreeViewEditLink::Close()
{
    // Must come first: moving the focus and hiding the control cause a focus loss, which a bound
    // editor would answer by ending the edit again.
    FEditor->ClearIPReference();
    // Otherwise Qt would pass the focus of the hidden control to some other widget.
    if (FEditor->Control().hasFocus())
        FTree->setFocus();
    FEditor->Control().hide();
}

bool TIPVirtualTreeViewEditLink::CanLeaveEditor(bool Right) const
{
    return !FEditor->HasCursor() || FEditor->CompletelySelected() ||
           (Right ? FEditor->CursorInRightmostPosition() : FEditor->CursorInLeftmostPosition());
}

bool TIPVirtualTreeViewEditLink::DoSaveIP(const TVarRec& Value)
{
    const TASIP_Default& Strategy = TASIP_Default::Of(*FProperty);
    // An unchanged value counts as saved and creates no command.
    if (Strategy.CompareValue(*FProperty, Value) == 0)
        return true;
    const bool Stored =
        Interpreter ? Strategy.SetValue(*FProperty, Value, *Interpreter) : FProperty->LoadValue(Value);
    // With an interpreter, a refused value is reported to the editor by returning false; without
    // one, it is treated as a programming error.
    if (!Stored && !Interpreter)
        throw EObjectModel("DoSaveIP called with wrong var type");
    // Shows what the property really holds now. Storing may have removed the property, and the
    // editor is then unbound.
    if (FEditor->IntrinsicProperty())
        FEditor->ReloadFromIP();
    return Stored;
}

bool TIPVirtualTreeViewEditLink::EditorKeyDown(const QKeyEvent& Event)
{
    // Keys of the numeric pad carry this modifier and would otherwise fail the test for plain
    // arrow keys.
    const Qt::KeyboardModifiers Modifiers = Event.modifiers() & ~Qt::KeypadModifier;
    int Key = Event.key();
    switch (Key) {
    case Qt::Key_Escape:
        FTree->CancelEditNode();
        return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
    case Qt::Key_Tab:
    case Qt::Key_Backtab: {
        const bool Back = Key == Qt::Key_Backtab || Modifiers.testFlag(Qt::ShiftModifier);
        // Shift+Tab becomes Up for fmdVertical. For fmdHorizontal it ends the edit and becomes
        // Left. With fmdNoMove, or when the edit cannot end, the key is consumed without a move.
        if (ReturnKeyMovesFocus == fmdVertical)
            Key = Back ? Qt::Key_Up : Qt::Key_Down;
        else if (FTree->EndEditNode() && ReturnKeyMovesFocus == fmdHorizontal)
            Key = Back ? Qt::Key_Left : Qt::Key_Right;
        else
            return true;
        break;
    }
    case Qt::Key_Up:
    case Qt::Key_Down:
        if (Modifiers != Qt::NoModifier)
            return false;
        break;
    case Qt::Key_Left:
    case Qt::Key_Right:
        // With a cursor or partial selection in the text, the control itself handles the key.
        if (!FEditor->CompletelySelected())
            return false;
        break;
    default:
        return false;
    }
    FTree->EditorKeyPressed(Key);
    return true;
}
