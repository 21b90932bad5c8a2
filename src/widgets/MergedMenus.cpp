/*
 * Rebuilds the menu bar from the main window's and the view's menus, then shares out the shortcuts
 * among their actions. Actions are visited in order of precedence, and a key sequence stays with
 * the first that has it. What the later ones lose is remembered in FTaken and given back before
 * the next round, so each round starts from the full shortcuts.
 */
#include "widgets/MergedMenus.h"

#include <QMenu>
#include <QMenuBar>
#include <QSet>
#include <QToolBar>

namespace {

void CollectActions(const QMenu& Menu, std::vector<QAction*>& Actions)
{
    for (QAction* Action : Menu.actions()) {
        // An action that stands in two menus must not lose its shortcut to itself.
        if (std::ranges::find(Actions, Action) == Actions.end())
            Actions.push_back(Action);
        if (Action->menu())
            CollectActions(*Action->menu(), Actions);
    }
}

} // namespace

TMergedMenus::TMergedMenus(QMenuBar& Bar, std::vector<TPlacedMenu> MainMenus)
    : FBar(Bar), FMainMenus(std::move(MainMenus))
{
    SetViewMenus({});
}

void TMergedMenus::SetViewMenus(const std::vector<TPlacedMenu>& Menus)
{
    // Only places are compared, so a view's entry with a null menu leaves its place in the bar
    // empty.
    std::vector<TPlacedMenu> All = Menus;
    for (const TPlacedMenu& Main : FMainMenus)
        if (std::ranges::none_of(Menus, [&](const TPlacedMenu& Other) { return Other.Place == Main.Place; }))
            All.push_back(Main);
    std::ranges::stable_sort(All, {}, &TPlacedMenu::Place);

    FBar.clear();
    for (const TPlacedMenu& Menu : All)
        if (Menu.Menu)
            FBar.addMenu(Menu.Menu);
    ShareOutShortcuts(Menus);
}

void TMergedMenus::ShareOutShortcuts(const std::vector<TPlacedMenu>& ViewMenus)
{
    // This must come before the actions are collected; otherwise shortened lists would be taken
    // for the wanted ones. Actions deleted meanwhile have become null.
    for (const TTaken& Taken : FTaken)
        if (Taken.Action)
            Taken.Action->setShortcuts(Taken.Shortcuts);
    FTaken.clear();

    std::vector<QAction*> Actions;
    // The order decides who wins. Main menus that a view's menu displaced from the bar take part
    // too.
    for (const auto* Menus : {&ViewMenus, &std::as_const(FMainMenus)})
        for (const TPlacedMenu& Menu : *Menus)
            if (Menu.Menu)
                CollectActions(*Menu.Menu, Actions);
    // Commands that the main window offers on a tool bar only, such as "Copy" beside a table's own.
    const QWidget* Window = FBar.window();
    for (const QToolBar* Bar : Window->findChildren<QToolBar*>())
        for (QAction* Action : Bar->actions())
            if (Action->parent() == Window && std::ranges::find(Actions, Action) == Actions.end())
                Actions.push_back(Action);

    QSet<QKeySequence> Used;
    for (QAction* Action : Actions) {
        const QList<QKeySequence> Wanted = Action->shortcuts();
        QList<QKeySequence> Free = Wanted;
        Free.removeIf([&](const QKeySequence& Shortcut) { return Used.contains(Shortcut); });
        // If the view has Ctrl+C, a main action with Ctrl+C and Ctrl+Ins keeps Ctrl+Ins.
        if (Free != Wanted) {
            FTaken.push_back({Action, Wanted});
            Action->setShortcuts(Free);
        }
        Used.unite(QSet(Free.begin(), Free.end()));
    }
}
