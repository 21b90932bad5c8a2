#pragma once

#include "widgets/Commands.h"

#include <QTimer>
#include <QWidget>

class QLabel;
class QLineEdit;
class TModelExplorer;
class TOutputProjectManager;
class TVisibilityManager;

// The panel left of a plot: the model explorer with its filter and its context menu. It changes the
// visibility manager, whose OnStateChanged tells the view. Delete it before manager and project.
class TFrmPartialGeometryDialog : public QWidget
{
    Q_OBJECT
public:
    TFrmPartialGeometryDialog(QWidget* Owner, TVisibilityManager& VisibilityManager,
                              TOutputProjectManager& ProjectManager);
    void RemoveRightMargin();
    TModelExplorer& ModelExplorer() const { return *FModelExplorer; }

protected:
    bool eventFilter(QObject* Watched, QEvent* Event) override;

private:
    void BuildMenu(TVisibilityManager& Manager);
    void ApplyFilter();
    void ShowMatchCount();

    QLineEdit* FFilter;
    TModelExplorer* FModelExplorer;
    QLabel* FMatchCount;
    QMenu* FMenu;
    QTimer FFilterTimer;
    TCommands FCommands{*this};
    bool FIsMenuOnEntity = false;
};
