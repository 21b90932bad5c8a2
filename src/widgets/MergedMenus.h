#pragma once

#include <QKeySequence>
#include <QPointer>

#include <vector>

class QAction;
class QMenu;
class QMenuBar;

// The place of a menu in the bar. A view's menu stands in for the main window's of the same place.
enum TMenuPlace : std::uint8_t { mpFile, mpView, mpViewFurther, mpWindow, mpHelp };

struct TPlacedMenu
{
    TMenuPlace Place;
    QPointer<QMenu> Menu;
};

// One menu bar made of the menus of the main window and those of its active view. A shortcut works for one
// action only: the view's comes before the main window's, and of several in one window the first.
class TMergedMenus
{
public:
    TMergedMenus(QMenuBar& Bar, std::vector<TPlacedMenu> MainMenus);

    // None when no view is active.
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
    std::vector<TTaken> FTaken; // given back when the view changes
};
