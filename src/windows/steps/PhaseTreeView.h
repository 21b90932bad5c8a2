#pragma once

#include "widgets/Commands.h"
#include "windows/steps/PhaseTreeModel.h"

#include <QElapsedTimer>
#include <QTreeView>

// The tree of phases and steps, as the open dialog and the step selection show it.
class TPhaseTreeView : public QTreeView
{
    Q_OBJECT
public:
    TPhaseTreeView(TPhaseTreeModel::TPurpose Purpose, QWidget* Parent);

    TPhaseTreeModel& Model() const { return *FModel; }
    // Without steps there are only phase rows. Set it before loading.
    bool ShowSteps() const { return FModel->ShowSteps; }
    void SetShowSteps(bool Value);
    void Clear() { FModel->Clear(); }
    void keyboardSearch(const QString& Text) override;

protected:
    void keyPressEvent(QKeyEvent* Event) override;

    TCommands FCommands{*this};

private:
    void SetColumns();

    TPhaseTreeModel* FModel;
    QElapsedTimer FTyping; // since the last letter of a name that the user types
};
