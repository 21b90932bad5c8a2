#pragma once

#include "views/menus/MenuItems.h"
#include "widgets/PlacedDialog.h"

#include <functional>

class QVBoxLayout;

// The floating window that mirrors a view's flag menu items as toggle buttons. The buttons follow the checked
// and enabled state of their actions by themselves.
class TFormQuickSettings : public TPlacedDialog
{
    Q_OBJECT
public:
    explicit TFormQuickSettings(QWidget* Owner);

    // Call it once. The function returns null for a flag without a menu item.
    void LinkMenuItems(const std::function<QAction*(TSwitchedFlag)>& MenuItemOf);

private:
    void AddHeading(const QString& Text);
    void AddButton(QAction* MenuItem, bool EvenIfHidden = false);

    QVBoxLayout* FButtons;
};
