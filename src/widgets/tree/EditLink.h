#pragma once

#include "widgets/tree/IPEditor.h"

class TPropertyInterpreter;
class TSvkVirtualTree;

enum TFocusMoveDirection : std::uint8_t { fmdNoMove, fmdVertical, fmdHorizontal };

// Hosts a property's editor in a cell of a TSvkVirtualTree. Enter, Tab and the arrow keys move on to another
// cell, Escape cancels. Values are stored through the property's access strategy.
class TIPVirtualTreeViewEditLink : public QObject
{
public:
    explicit TIPVirtualTreeViewEditLink(std::unique_ptr<TPropertyAccess> Property);

    // With one, every edit is a command.
    TPropertyInterpreter* Interpreter = nullptr;
    TFocusMoveDirection ReturnKeyMovesFocus = fmdVertical;
    std::function<void(TBaseIPEditor&)> OnAfterIPEditorCreated;

    // Valid after PrepareEdit.
    TBaseIPEditor& Editor() const { return *FEditor; }

    // --- Called by the tree
    // False if no editor serves the property.
    [[nodiscard]] bool PrepareEdit(TSvkVirtualTree& Tree);
    void BeginEdit();
    [[nodiscard]] bool EndEdit();
    void CancelEdit();
    void SetBounds(const QRect& Bounds) { FEditor->SetBounds(Bounds); }
    // False while an arrow key would only move the text cursor.
    bool CanLeaveEditor(bool Right) const;

private:
    bool DoSaveIP(const TVarRec& Value);
    bool EditorKeyDown(const QKeyEvent& Event);
    void Close();

    std::unique_ptr<TPropertyAccess> FProperty;
    std::unique_ptr<TBaseIPEditor> FEditor;
    TSvkVirtualTree* FTree = nullptr;
};
