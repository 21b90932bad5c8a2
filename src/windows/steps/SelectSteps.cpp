/*
 * Turns the check boxes of the phase tree into a list of step numbers, and puts that tree in a
 * dialog whose OK button follows the selection. The shortcuts change the marks through the model's
 * CheckRows, and GetSelectedStep reads them back from the model's rows. ReadPhaseResults has to
 * come before the dialog is made, because the constructor hands the phase results to the tree at
 * once.
 */
#include "windows/steps/SelectSteps.h"

#include "core/text/Translate.h"
#include "loading/projects/ProjectManager.h"
#include "widgets/FormPosition.h"
#include "widgets/LoadingNotice.h"
#include "windows/MDIViewBase.h"

#include <QPushButton>
#include <QVBoxLayout>

#include <set>

using TPhaseRow = TPhaseTreeModel::TPhaseRow;

TFrameSelectSteps::TFrameSelectSteps(QWidget* Parent)
    : TPhaseTreeView(TPhaseTreeModel::TPurpose::Select, Parent)
{
    FCommands.AddKey({.Name = "SelectAll",
                      .Text = TranslateText("Select all"),
                      .Shortcuts = {Qt::CTRL | Qt::Key_A},
                      .Run = [this] { SelectAll(); }});
    FCommands.AddKey({.Name = "UnSelectAll",
                      .Text = TranslateText("Select none"),
                      .Shortcuts = {Qt::CTRL | Qt::Key_N},
                      .Run = [this] { UnSelectAll(); }});
    FCommands.AddKey({.Name = "SelectPhases",
                      .Text = TranslateText("Select the last step of each phase"),
                      .Shortcuts = {Qt::CTRL | Qt::Key_P},
                      .Run = [this] { SelectPhases(); }});
}

void TFrameSelectSteps::LoadList(const TPhaseDataList& PhaseList, const TPhaseResults* PhaseResults,
                                 const TGenInfo* GenInfo, const TProjectDir& ProjectDir)
{
    Model().LoadList(PhaseList, ProjectDir, PhaseResults, GenInfo);
}

std::vector<int> TFrameSelectSteps::GetSelectedStep() const
{
    // The set sorts the numbers and drops duplicates: last steps 7, 3 and 7 give 3, 7.
    std::set<int> Steps;
    for (const TPhaseRow& Phase : Model().Phases()) {
        // With steps shown their own marks decide, so the mark of the phase counts only without
        // them. A phase whose last step is negative or StepNotSet adds nothing.
        if (!ShowSteps() && Phase.IsChecked && Phase.LastStep >= 0 &&
            Phase.LastStep != TPhaseData::StepNotSet)
            Steps.insert(Phase.LastStep);
        for (const TStepData& Step : Phase.Steps)
            if (Step.IsChecked)
                Steps.insert(Step.Step);
    }
    return {Steps.begin(), Steps.end()};
}

void TFrameSelectSteps::SelectAll()
{
    Model().CheckRows([](const TPhaseRow&, const TStepData*) { return true; });
}

void TFrameSelectSteps::UnSelectAll()
{
    Model().CheckRows([](const TPhaseRow&, const TStepData*) { return false; });
}

void TFrameSelectSteps::SelectPhases()
{
    // Of the steps 4, 5 and 6 in a phase with LastStep 6, only 6 ends up checked. A phase row
    // without steps has nothing to choose from and keeps its mark.
    Model().CheckRows([](const TPhaseRow& Phase, const TStepData* Step) {
        return Step ? Step->Step == Phase.LastStep : Phase.IsChecked;
    });
}

bool HasSteps(const TProjectManager& ProjectManager)
{
    return ProjectManager.CallType() == catCalculationResults ||
           ProjectManager.CallType() == catPreviewIntermediateResults;
}

bool ReadPhaseResults(QWidget* Parent, TProjectManager& ProjectManager, TStepNotes Notes)
{
    // There is nothing to read then, which counts as success so that the caller goes on.
    if (!HasSteps(ProjectManager))
        return true;
    const TKeepViewsOpen KeepOpen; // the notice handles events
    TLoadingNotice Notice(Parent);
    return ProjectManager.PreparePhaseResults(Notes, std::ref(Notice));
}

TFormSelectSteps::TFormSelectSteps(QWidget* Parent, TProjectManager& ProjectManager)
    : TPlacedDialog(Parent), FFrameSelectSteps(new TFrameSelectSteps)
{
    setWindowTitle(TranslateText("Select steps for curves"));
    auto* Buttons = new QHBoxLayout;
    Buttons->addStretch();
    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(FFrameSelectSteps);
    Layout->addLayout(Buttons);
    AddOkAndCancel(*Buttons);
    SetStartSize(*this, 130, 26);
    FinishConstruction();

    // Asks for the resulting steps and not for the marks: a checked phase without a last step
    // gives no step, so it does not enable OK by itself.
    connect(&FFrameSelectSteps->Model(), &QAbstractItemModel::dataChanged, this,
            [this] { findChild<QPushButton*>("btnOK")->setEnabled(!GetSelectedStep().empty()); });
    FFrameSelectSteps->LoadList(ProjectManager.PhaseList(), &ProjectManager.PhaseResults(),
                                &ProjectManager.DataModel().GenInfo, ProjectManager.ProjectDir());
}
