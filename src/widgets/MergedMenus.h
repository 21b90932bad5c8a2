#pragma once

#include <QKeySequence>
#include <QList>
#include <QPointer>

#include <vector>

class QAction;
class QMenu;
class QMenuBar;

// The position of a menu in the bar. A view's menu replaces the main window's at the same position.
enum TMenuPlace : std::uint8_t { mpFile, mpView, mpViewFurther, mpWindow, mpHelp };

struct TPlacedMenu
{
    TMenuPlace Place;
    QPointer<QMenu> Menu;
};

// Merges the menus of the main window and of its active view into one bar. Each shortcut goes to one action:
// the view's before the main window's, and within a window the first.
class TMergedMenus
{
public:
    TMergedMenus(QMenuBar& Bar, std::vector<TPlacedMenu> MainMenus);

    // Pass an empty list when no view is active.
    void SetViewMenus(const std::vector<TPlacedMenu>& Menus);

private:
    void ShareOutShortcuts(const std::vector<TPlacedMenu>& ViewMenus);

    QMenuBar& FBar;
    std::vector<TPlacedMenu> FMainMenus;
    struct TTaken
    {
        QPointer<QAction> Action;
        QList<QKeySequence> Shortcuts;
    };
    std::vector<TTaken> FTaken; // restored when the view changes
};
