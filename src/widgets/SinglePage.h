#pragma once

#include <QTabWidget>

// Hides the tab of a page that is the only one. Qt alone would still hand the focus to that tab, so the Tab
// key would lead no further.
inline void HideSingleTab(QTabWidget& Pages)
{
    Pages.setTabBarAutoHide(true);
    Pages.setFocusProxy(nullptr);
    Pages.setFocusPolicy(Qt::NoFocus); // several tabs have the focus themselves
}
