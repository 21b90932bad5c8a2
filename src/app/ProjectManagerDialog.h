#pragma once

#include "widgets/Commands.h"

#include <QDialog>

class QTreeWidget;
class TFrmMDIViewBase;
class TProjectManagerList;
class TViewHost;
struct TOpenProject;

// The open projects and their views as a tree, with commands on them in its context menu.
class TFrmOutputProjectManagerDialog : public QDialog
{
    Q_OBJECT
public:
    TFrmOutputProjectManagerDialog(TViewHost& Host, TProjectManagerList& ProjectManagerList);

    // Rebuilds the tree; call it after every change of the projects or their views.
    void OnUpdate();

protected:
    void hideEvent(QHideEvent* Event) override;

private:
    struct TRow
    {
        TOpenProject* Project = nullptr;
        TFrmMDIViewBase* View = nullptr; // null in the row of a project
        bool operator==(const TRow&) const = default;
    };

    void CreateMenu();
    TRow CurrentRow() const;
    void ShowCurrentView();

    TViewHost& FHost;
    TProjectManagerList& FProjectManagerList;
    std::vector<TRow> FRows; // an item's user data is its index here
    TCommands FCommands{*this};
    QTreeWidget* FTree;
};
