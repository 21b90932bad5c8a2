#pragma once

#include <QDialog>

class QListWidget;
class QListWidgetItem;
class TOutputProjectManager;
class TStoredView;
class TViewFactory;

// Lists the stored views of a project, to open or delete them.
class TStoredViewsForm : public QDialog
{
    Q_OBJECT
public:
    static void ShowStoredViews(TOutputProjectManager& Project, TViewFactory& Factory);

    TStoredViewsForm(TOutputProjectManager& Project, TViewFactory& Factory, QWidget* Parent);

private:
    void FillList();
    std::vector<int> SelectedRows() const; // ascending
    void OpenSelected();
    void DeleteSelected();

    TOutputProjectManager& FProject;
    TViewFactory& FFactory;
    QListWidget* FList;
};

// Appends the entry for a stored view to a list: its icon, and description, kind and step on three lines.
QListWidgetItem* AddStoredViewItem(QListWidget& List, const TStoredView& View);
