#pragma once

#include "model/phases/PhaseResults.h"
#include "widgets/PlacedDialog.h"
#include "windows/steps/PhaseTreeView.h"

class TProjectManager;

// Lets the user check steps, or whole phases, of a project. Ctrl+A checks all, Ctrl+N none, and Ctrl+P the
// last step of each phase.
class TFrameSelectSteps : public TPhaseTreeView
{
    Q_OBJECT
public:
    explicit TFrameSelectSteps(QWidget* Parent = nullptr);

    // Everything is checked afterwards. Without PhaseResults or GenInfo the steps show no times.
    void LoadList(const TPhaseDataList& PhaseList, const TPhaseResults* PhaseResults, const TGenInfo* GenInfo,
                  const TProjectDir& ProjectDir);
    // Ascending, each once. Without ShowSteps a checked phase stands for its last step, if it has one.
    std::vector<int> GetSelectedStep() const;
    void SelectAll();
    void UnSelectAll();
    void SelectPhases();
};

// Whether it shows calculated steps, and not phases or a mesh.
bool HasSteps(const TProjectManager& ProjectManager);

// Reads the calculation info of steps with progress, if it takes long. Call it before a dialog or window that
// needs these PhaseResults. Returns false if the user cancelled.
[[nodiscard]] bool ReadPhaseResults(QWidget* Parent, TProjectManager& ProjectManager, TStepNotes Notes);

// Asks for the steps to draw curves of. Call ReadPhaseResults for all steps first.
class TFormSelectSteps : public TPlacedDialog
{
    Q_OBJECT
public:
    TFormSelectSteps(QWidget* Parent, TProjectManager& ProjectManager);

    std::vector<int> GetSelectedStep() const { return FFrameSelectSteps->GetSelectedStep(); }

private:
    TFrameSelectSteps* FFrameSelectSteps;
};
