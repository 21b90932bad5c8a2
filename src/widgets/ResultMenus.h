#pragma once

#include "catalogue/ResultMenuTree.h"

#include <QAction>
#include <QMenu>

// The result menus of one view. Results are appended to the view's existing menus, matched by caption;
// missing menus are added.
class TResultMenus : public QObject
{
    Q_OBJECT
public:
    // The actions of MenuBar are the view's menus. The shortcuts of results work while the focus is in View.
    TResultMenus(QWidget& MenuBar, QWidget& View) : QObject(&View), FMenuBar(MenuBar), FView(View) {}

    // Replaces the offered results. It is cheap if they are unchanged, so a view may call it after any
    // change.
    void SetItems(const std::vector<TResultMenuItem>& Items);

    // In a table window the entries of plots open tables too, and get their icon. Set it before the items.
    bool OpensTables = false;

    // Marks an action that stays at the end of its menu or of the menu bar: results come before it.
    static void SetTrailing(QAction& Action);

Q_SIGNALS:
    void Chosen(const TReportInformation& Entry, TResultParameter Parameter);

private:
    void Clear();
    QMenu& FindOrAddMenu(const QString& Caption);
    QMenu& AddMenu(QWidget& Parent, const QString& Caption);
    void AddItems(QMenu& Menu, const std::vector<TResultMenuItem>& Items);
    void AddEntry(QMenu& Menu, const TResultMenuItem& Item);
    void Insert(QWidget& Parent, QAction& Action);

    QWidget& FMenuBar;
    QWidget& FView; // owns everything created here
    std::vector<TResultMenuItem> FItems;
    std::vector<QAction*> FActions;
};
