/*
 * Gives dialogs their common OK and Cancel buttons and keeps their position from one showing to
 * the next.
 */
#include "views/dialogs/PlacedDialog.h"

#include "core/text/Translate.h"
#include "widgets/FormPosition.h"
#include "widgets/PushButtons.h"

void TPlacedDialog::AddOkAndCancel(QBoxLayout& Row)
{
    AddPushButton(Row, "btnOK", TranslateText("&OK"), [this] { accept(); })->setDefault(true);
    AddPushButton(Row, "btnCancel", TranslateText("&Cancel"), [this] { reject(); });
}

// Call it when the layout is complete: the size must be settled before the position is restored.
void TPlacedDialog::FinishConstruction()
{
    layout()->activate();
    adjustSize();
    RestoreFormPosition(*this);
}

void TPlacedDialog::hideEvent(QHideEvent* Event)
{
    SaveFormPosition(*this);
    QDialog::hideEvent(Event);
}
