/*
 * Gives dialogs their OK and Cancel buttons and remembers their position, which is restored at the
 * end of construction and saved on hiding.
 */
#include "widgets/PlacedDialog.h"

#include "core/text/Translate.h"
#include "widgets/FormPosition.h"
#include "widgets/PushButtons.h"

#include <QScreen>

void TPlacedDialog::AddOkAndCancel(QBoxLayout& Row)
{
    AddPushButton(Row, "btnOK", TranslateText("&OK"), [this] { accept(); })->setDefault(true);
    AddPushButton<TCancelButton>(Row, "btnCancel", TranslateText("&Cancel"), [this] { reject(); });
}

void TPlacedDialog::FinishConstruction()
{
    layout()->activate();
    // The attribute is set once a size was given explicitly, which adjustSize would overwrite.
    if (!testAttribute(Qt::WA_Resized))
        adjustSize();
    if (RestoreFormPosition(*this) || windowType() != Qt::Tool || !parentWidget())
        return;
    // A window that stays open starts below the explorer's rows; in the middle it would cover the plot.
    constexpr int Margin = 40;
    QRect Place = geometry();
    Place.moveBottomLeft(parentWidget()->window()->geometry().bottomLeft() + QPoint(Margin, -Margin));
    setGeometry(MovedInto(screen()->availableGeometry().adjusted(0, Margin, 0, 0), Place));
}

void TPlacedDialog::hideEvent(QHideEvent* Event)
{
    // Accepting, rejecting and closing all hide the dialog, so this covers each of them.
    SaveFormPosition(*this);
    QDialog::hideEvent(Event);
}
