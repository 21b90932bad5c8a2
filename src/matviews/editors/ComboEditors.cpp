/*
 * Edits a property through a drop-down list and writes the chosen item to the property at once.
 * ReloadFromIP rebuilds the items and selects the one that matches the property, and SaveToIP
 * turns the current index back into a value. For object references the index is the only link
 * between an item and its object or action, so items must be added in the order of FObservables
 * and then FActions. Both setters therefore reload right after replacing a list.
 */
#include "matviews/editors/ComboEditors.h"

#include "core/objects/SvkObject.h"
#include "core/text/Translate.h"
#include "platform/SvkException.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QKeyEvent>

namespace {
// Widens its list to the longest item.
class TWideComboBox : public QComboBox
{
public:
    using QComboBox::QComboBox;
    void showPopup() override
    {
        // Measured at each opening, because a reload changes the items. A longest item of 200
        // pixels gives 215; from 485 on the width stays at 500.
        view()->setMinimumWidth(std::min(view()->sizeHintForColumn(0) + 15, 500));
        QComboBox::showPopup();
    }
};
} // namespace

TIPEditor_Combobox::TIPEditor_Combobox(TPropertyAccess& Property, QWidget* Parent)
    : TBaseIPEditor(Property, new TWideComboBox(Parent))
{
    ComboBox().setMaxVisibleItems(16);
    // Qt emits activated only when the user picks an item, not for setCurrentIndex, so a reload
    // does not save.
    connect(&ComboBox(), &QComboBox::activated, this, [this] {
        SaveToIP();
        if (IntrinsicProperty() && OnCancelEdit)
            OnCancelEdit();
    });
}

QComboBox& TIPEditor_Combobox::ComboBox() const
{
    return static_cast<QComboBox&>(Control());
}

void TIPEditor_Combobox::ClearValue()
{
    ComboBox().setCurrentIndex(-1);
}

bool TIPEditor_Combobox::DoEditKeyDown(const QKeyEvent& Event)
{
    // Typing must not pick an item; the space bar opens the list.
    const bool IsTyped = !Event.text().isEmpty() && Event.text()[0] > u' ';
    // A letter stops here. The space bar and keys without text, such as the arrows, go on to the
    // base class.
    return IsTyped || TBaseIPEditor::DoEditKeyDown(Event);
}

void TIPEnumerationEditor::ReloadFromIP()
{
    const int Current = LoadAs<int>();
    ComboBox().clear();
    int Chosen = -1;
    for (const TPropertyChoice& Choice : IntrinsicProperty()->Choices())
        if (Choice.Enabled && !Choice.Text.trimmed().isEmpty()) {
            // The count before adding is the index of the item about to be added. It can differ
            // from the ordinal: with ordinals 0 to 2 and 1 disabled, ordinal 2 becomes item 1. A
            // current value that is not offered leaves nothing selected.
            if (Choice.Ordinal == Current)
                Chosen = ComboBox().count();
            // The untranslated text travels along as item data, since SaveToIP stores that and not
            // the displayed text.
            ComboBox().addItem(TranslateText(Choice.Text), Choice.Text);
        }
    ComboBox().setCurrentIndex(Chosen);
}

bool TIPEnumerationEditor::SaveToIP()
{
    try {
        // Without a selection nothing is saved and the result is false, as it is when saving
        // throws an ESvkException.
        return ComboBox().currentIndex() >= 0 && Save(ComboBox().currentData().toString());
    } catch (const ESvkException&) {
        return false;
    }
}

void TIPObservableReferenceEditor::SetPossibleObservables(std::vector<TSvkObject*> Observables)
{
    FObservables = std::move(Observables);
    ReloadFromIP();
}

void TIPObservableReferenceEditor::SetAdditionalActions(std::vector<TAdditionalAction> Actions)
{
    FActions = std::move(Actions);
    ReloadFromIP();
}

void TIPObservableReferenceEditor::ReloadFromIP()
{
    ComboBox().clear();
    for (const TSvkObject* Observable : FObservables)
        ComboBox().addItem(Observable->Name());
    if (!FActions.empty())
        ComboBox().addItem({});
    for (const TAdditionalAction& Action : FActions)
        ComboBox().addItem(Action.Caption);
    const auto Chosen = std::ranges::find(FObservables, LoadAs<TSvkObject*>());
    // With actions but no objects the search ends at position 0, which is the separator, so the
    // blank item is shown as selected. Otherwise an object that is not in the list gives -1.
    const bool SeparatorFirst = FObservables.empty() && !FActions.empty();
    ComboBox().setCurrentIndex(
        Chosen != FObservables.end() || SeparatorFirst ? int(Chosen - FObservables.begin()) : -1);
}

bool TIPObservableReferenceEditor::SaveToIP()
{
    // The separator's index equals the number of objects. With two objects, items 0 and 1 are
    // objects, 2 is the separator and item 4 runs action 4 - 2 - 1 = 1.
    const int Item = ComboBox().currentIndex(), Separator = int(FObservables.size());
    // No selection (-1) also lands here and saves a null reference. The separator itself falls
    // through both conditions and changes nothing.
    if (Item < Separator)
        return Save(Item < 0 ? nullptr : FObservables[std::size_t(Item)]);
    if (Item > Separator && IntrinsicProperty()) {
        // First leave the action's item, or the next focus change would run it again.
        ReloadFromIP();
        FActions[std::size_t(Item - Separator - 1)].Executer(*IntrinsicProperty());
    }
    return true;
}
