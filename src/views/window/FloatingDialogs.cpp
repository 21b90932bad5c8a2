/*
 * Hides and restores a set of owned dialogs as a group, with a mark for each dialog that has to
 * come back.
 */
#include "views/window/FloatingDialogs.h"

#include <algorithm>

void TFloatingDialogs::SetShown(QWidget& Dialog, bool IsShown)
{
    if (FAreHidden) {
        const auto Entry =
            std::ranges::find(FDialogs, &Dialog, [](TEntry& Each) { return Each.Dialog.get(); });
        Q_ASSERT(Entry != FDialogs.end());
        Entry->NeedRestore = IsShown;
        return;
    }
    Dialog.setAttribute(Qt::WA_ShowWithoutActivating);
    Dialog.setVisible(IsShown);
}

void TFloatingDialogs::HideFloatingDialogs()
{
    // A second call must not reach the loop: the dialogs are invisible by then, and their marks
    // would be overwritten with false.
    if (std::exchange(FAreHidden, true))
        return;
    for (TEntry& Entry : FDialogs) {
        Entry.NeedRestore = Entry.Dialog->isVisible();
        Entry.Dialog->hide();
    }
}

void TFloatingDialogs::RestoreFloatingDialogs()
{
    // Cleared first, or SetShown would only set the mark again instead of showing the dialog.
    FAreHidden = false;
    for (TEntry& Entry : FDialogs)
        if (std::exchange(Entry.NeedRestore, false))
            SetShown(*Entry.Dialog, true);
}

bool TFloatingDialogs::Owns(const QWidget* Window) const
{
    for (; Window; Window = Window->parentWidget())
        if (std::ranges::any_of(FDialogs, [&](const TEntry& Entry) { return Entry.Dialog.get() == Window; }))
            return true;
    return false;
}
