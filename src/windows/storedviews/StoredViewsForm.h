#pragma once

#include "model/phases/PhaseData.h"

#include <QDialog>

#include <functional>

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
    // Shows a step of the project, or with step -1 a phase. Returns the project that is open afterwards: it
    // may have been opened again, or closed (null).
    using TGoToStep =
        std::function<TOutputProjectManager*(const TOutputProjectManager& Project, const TStep& Step)>;

    static void ShowStoredViews(TOutputProjectManager& Project, TViewFactory& Factory, TGoToStep GoToStep);

    TStoredViewsForm(TOutputProjectManager& Project, TViewFactory& Factory, TGoToStep GoToStep,
                     QWidget* Parent);

private:
    void FillList();
    std::vector<int> SelectedRows() const; // ascending
    // A single view at its own step. Several can only be shown at the present one, which is then named.
    void OpenSelected();
    bool IsAtStepOf(const TStoredView& View) const;
    void DeleteSelected();

    TOutputProjectManager* FProject;
    TViewFactory& FFactory;
    TGoToStep FGoToStep;
    QListWidget* FList;
};

// Appends the entry for a stored view to a list: its icon, and description, kind and step on three lines.
QListWidgetItem* AddStoredViewItem(QListWidget& List, const TStoredView& View, const TPhaseDataList& Phases);
