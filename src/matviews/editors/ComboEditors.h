#pragma once

#include "widgets/tree/IPEditor.h"

class QComboBox;

// Edits a property in a drop-down list. Choosing an item saves it and ends an in-place edit.
class TIPEditor_Combobox : public TBaseIPEditor
{
public:
    TIPEditor_Combobox(TPropertyAccess& Property, QWidget* Parent);
    void ClearValue() override;

protected:
    QComboBox& ComboBox() const;
    bool DoEditKeyDown(const QKeyEvent& Event) override;
};

// Offers the values that are neither disabled nor blank.
class TIPEnumerationEditor : public TIPEditor_Combobox
{
public:
    using TIPEditor_Combobox::TIPEditor_Combobox;
    void ReloadFromIP() override;
    bool SaveToIP() override;
};

struct TAdditionalAction
{
    std::function<void(TPropertyAccess&)> Executer;
    QString Caption; // translated
};

// Offers objects by name and, below a separator, actions such as creating a new one.
class TIPObservableReferenceEditor : public TIPEditor_Combobox
{
public:
    using TIPEditor_Combobox::TIPEditor_Combobox;

    // The objects must outlive the editor.
    void SetPossibleObservables(std::vector<TSvkObject*> Observables);
    void SetAdditionalActions(std::vector<TAdditionalAction> Actions);
    void ReloadFromIP() override;
    bool SaveToIP() override;

private:
    std::vector<TSvkObject*> FObservables;
    std::vector<TAdditionalAction> FActions;
};
