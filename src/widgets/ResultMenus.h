#pragma once

#include "catalogue/ResultMenuTree.h"

#include <QAction>
#include <QMenu>

// The result menus of one view. Menus that it has already, recognised by their captions, get the results
// below their own items; others are added.
class TResultMenus : public QObject
{
    Q_OBJECT
public:
    // The actions of MenuBar are the view's menus. The shortcuts of results work while the focus is in View.
    TResultMenus(QWidget& MenuBar, QWidget& View) : QObject(&View), FMenuBar(MenuBar), FView(View) {}

    // Offers exactly these results. It costs little when they are the ones it has, so that a view can call it
    // whenever something may have changed.
    void SetItems(const std::vector<TResultMenuItem>& Items);

    // Marks an action that stays at the end of its menu or of the menu bar: results come before it.
    static void SetTrailing(QAction& Action);

Q_SIGNALS:
    // ParameterIndex tells which state parameter or user formula.
    void Chosen(const TReportInformation& Entry, int ParameterIndex);

private:
    void Clear();
    QMenu& FindOrAddMenu(const QString& Caption);
    QMenu& AddMenu(QWidget& Parent, const QString& Caption);
    void AddItems(QMenu& Menu, const std::vector<TResultMenuItem>& Items);
    void AddEntry(QMenu& Menu, const TResultMenuItem& Item);
    void Insert(QWidget& Parent, QAction& Action);

    QWidget& FMenuBar;
    QWidget& FView; // owns everything that is made here
    std::vector<TResultMenuItem> FItems;
    std::vector<QAction*> FActions;
};
