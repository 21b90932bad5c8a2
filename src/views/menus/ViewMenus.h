#pragma once

#include "views/menus/MenuRules.h"
#include "widgets/Commands.h"
#include "widgets/MergedMenus.h"
#include "widgets/ResultMenus.h"

#include <array>

class TDisplayManager;

// The menus of a plot window, created from the table in MenuItems.cpp. An item to which no command is bound
// is in no menu.
//
//   Menus.Bind(mnuTable, [this] { OnTableClick(); });
//   Menus.Build(DisplayManager, ...);
//   Menus.Apply(Rules.Evaluate(Facts));
class TViewMenus
{
public:
    explicit TViewMenus(QWidget& View);

    // --- Before Build. A later call for the same item replaces the earlier one.
    // With IsChecked the item has a check mark.
    void Bind(TViewMenuItem Item, std::function<void()> Run, std::function<bool()> IsChecked = {});
    // An action of the main window, with its own text, shortcut and enabled state. Null binds nothing.
    void Share(TViewMenuItem Item, QAction* Action);
    // A shortcut without a menu item.
    void AddKey(const QString& Name, const QList<QKeySequence>& Shortcuts, std::function<void()> Run);

    // Creates the actions, and one per plot type at the end of the View menu.
    void Build(const TDisplayManager& DisplayManager, const std::function<void(TPlotType)>& UpdatePlotType);

    // --- State
    TResultMenus& ResultMenus() { return *FResultMenus; }
    TViewMenuItems MenusWithResults() const;
    // Also updates the check marks. Returns true if the main window must rebuild its bars.
    bool Apply(const TMenuState& State);
    bool IsOn(TViewMenuItem Item) const { return FState.IsOn(Item); }
    // Runs the item's command if the item is on.
    void Trigger(TViewMenuItem Item) const;

    // --- Parts
    QMenu& Menu(TViewMenuItem Item) const;
    // Null for an item without a command.
    QAction* Action(TViewMenuItem Item) const { return FItems[Item].Action; }
    std::vector<TPlacedMenu> Menus() const;
    QList<QAction*> PlotTypeActions() const;
    void FillPopupMenu(QMenu& Popup) const;

private:
    struct TItem
    {
        std::function<void()> Run;
        std::function<bool()> IsChecked;
        QAction* Action = nullptr;
        QAction* Place = nullptr; // of a shared action: an invisible one before which it is inserted
        QMenu* Menu = nullptr;
    };

    bool IsShown(const TViewMenuRow& Row) const;
    void CreateAction(const TViewMenuRow& Row);
    void CreatePlotTypeMenus(const TDisplayManager& DisplayManager,
                             const std::function<void(TPlotType)>& UpdatePlotType);
    void HideEmptyMenu(const TViewMenuRow& Row);

    QWidget& FView;
    QWidget* FMenuBar; // never shown: the main window takes its menus
    TResultMenus* FResultMenus;
    TCommands FCommands;
    std::array<TItem, ViewMenuItemCount> FItems;
    QList<QAction*> FPlotTypeMenus;
    TMenuState FState;
    QList<QAction*> FPublished; // what the main window's bars were built from
};

// The letter with Ctrl+Alt and with Ctrl+Shift: desktops tend to take one of the two.
inline QList<QKeySequence> CtrlAltOrCtrlShift(Qt::Key Key)
{
    return {Qt::CTRL | Qt::ALT | Key, Qt::CTRL | Qt::SHIFT | Key};
}
