#pragma once

#include <QToolBar>

#include <vector>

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
    void NextStep() { ChooseBeside(1); }
    void PreviousStep() { ChooseBeside(-1); }
    QAction* NextAction() const { return FNext; }
    QAction* PreviousAction() const { return FPrevious; }

Q_SIGNALS:
    // The user wants to see it. Step is -1 in previews, which show a phase.
    void StepChosen(int Step, int Phase);

private:
    struct TItem
    {
        QString Text;
        int Step, Phase;
        bool HasData = true; // otherwise it is disabled

        bool operator==(const TItem&) const = default;
    };

    void ShowItems(std::vector<TItem> Items);
    // The next item that can be chosen, up (-1) or down (1) the list; negative when there is none.
    int ItemBeside(int Way) const;
    void ChooseBeside(int Way);
    void Choose(int Item);
    void UpdateButtons();

    std::vector<TItem> FItems;
    QComboBox* FSteps;
    QAction *FPrevious, *FNext;
};
