#pragma once

#include <QToolBar>

class QComboBox;
class TProjectManager;

// Shows which step the active project displays, and lets the user choose another.
class TStepsBar : public QToolBar
{
    Q_OBJECT
public:
    explicit TStepsBar(QWidget* Parent = nullptr);

    // Null when there is no project.
    void ShowProject(const TProjectManager* Project);
    void NextStep() { Choose(1); }
    void PreviousStep() { Choose(-1); }

Q_SIGNALS:
    // The user wants to see it. Step is -1 in previews, which show a phase.
    void StepChosen(int Step, int Phase);

private:
    void AddItem(const QString& Text, int Step, int Phase, bool HasData);
    // The next item that can be chosen, up (-1) or down (1) the list; -1 when there is none.
    int ItemBeside(int Way) const;
    void Choose(int Way);
    void UpdateButtons();

    QComboBox* FSteps;
    QAction *FPrevious, *FNext;
};
