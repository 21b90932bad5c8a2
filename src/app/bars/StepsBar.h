#pragma once

#include "widgets/Commands.h"

#include <QTimer>
#include <QToolBar>

#include <vector>

class QComboBox;
class TProjectManager;

// Shows which step the active project displays, and lets the user choose another step or phase.
class TStepsBar : public QToolBar
{
    Q_OBJECT
public:
    explicit TStepsBar(QWidget* Parent = nullptr);

    // Null when there is no project, or its step can no longer be changed. Call it before the project closes.
    void ShowProject(TProjectManager* Project);
    void NextStep();
    void PreviousStep() { ChooseBeside(-1); }
    QAction* NextAction() const { return FCommands.Find("mnuNextStep"); }
    QAction* PreviousAction() const { return FCommands.Find("mnuPreviousStep"); }

Q_SIGNALS:
    // The user wants to see it. Step is -1 for a phase: its last step, or its preview.
    void StepChosen(int Step, int Phase);

protected:
    bool eventFilter(QObject* Watched, QEvent* Event) override;

private:
    struct TItem
    {
        QString Text;
        int Step, Phase;
        bool HasData = true; // otherwise it is disabled

        bool operator==(const TItem&) const = default;
    };

    bool ListsPhases() const;
    bool IsCalculating() const;
    std::vector<TItem> PhaseItems() const;
    std::vector<TItem> StepItems() const;
    void Refill();
    // A running calculation may have written further steps.
    void RefreshIntermediateSteps();
    void SwitchStepsAndPhases();
    void UpdateStepsHint();

    // The next item that can be chosen, up (-1) or down (1) the list; negative when there is none.
    int ItemBeside(int Way) const;
    void ChooseBeside(int Way);
    void Choose(int Item);

    TProjectManager* FProject = nullptr;
    bool FPrefersPhases = true; // only calculation results leave the choice
    std::vector<TItem> FItems;
    QComboBox* FSteps;
    TCommands FCommands{*this};

    // Of a held key. The presses that came while a step was loading must not go on after it is released.
    bool FDropsRepeats = false;
    bool FHeldKeyIsOurs = false; // also when the last step is reached; the view would turn the model
    QTimer FLoaded;
};
