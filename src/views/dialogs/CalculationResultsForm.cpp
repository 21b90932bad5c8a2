/*
 * Lets the user edit two lists of formulas side by side: the project's, which live in the data
 * model, and the global ones, which are read from their file when the dialog is built. Both lists
 * go through the same methods, which take a TList that pairs a formula collection with its list
 * box. New and Edit end in Put; Put, Copy and the Delete button change the collection and then
 * call HandleChange, which notes a change of the global list and rebuilds the box. Project changes
 * are thus in the model at once, whereas the global list is written in done.
 */
#include "views/dialogs/CalculationResultsForm.h"

#include "core/program/FileTools.h"
#include "core/text/Translate.h"
#include "loading/projects/ProjectManager.h"
#include "views/dialogs/CalculationResultForm.h"
#include "widgets/MessageBoxes.h"
#include "widgets/PushButtons.h"

#include <QGroupBox>
#include <QListWidget>

namespace {

// The button starts disabled because no row is current yet, and follows the box from then on: Qt
// reports row -1 when nothing is current. Handlers behind such a button may therefore use
// currentRow() without checking it.
void EnableWithSelection(QPushButton* Button, const QListWidget& Box)
{
    Button->setEnabled(false);
    QObject::connect(&Box, &QListWidget::currentRowChanged, Button,
                     [Button](int Row) { Button->setEnabled(Row >= 0); });
}

// A file that cannot be loaded gives a warning and an empty list, so the dialog still opens and
// the project's formulas stay usable.
TCalculatedResults LoadGlobalFormulas(const TStateParameters& Present)
{
    const QString FileName = TCalculatedResults::GetGlobalFilename();
    if (auto Formulas = TCalculatedResults::LoadFromFile(FileName, Present))
        return *std::move(Formulas);
    ShowWarningMessage(DamagedFileMessage(FileName), TranslateText("Calculation results"));
    return {};
}

} // namespace

TCalculationResultsForm::TCalculationResultsForm(QWidget* Owner, TProjectManager& ProjectManager)
    : TPlacedDialog(Owner), FProjectManager(ProjectManager),
      FGlobalFormulas(LoadGlobalFormulas(ProjectManager.DataModel().StateParameters)),
      FProject{ProjectManager.DataModel().CalculatedResults}, FGlobal{FGlobalFormulas}
{
    setWindowTitle(TranslateText("Calculation results"));
    auto* Layout = new QVBoxLayout(this);
    auto* Lists = new QHBoxLayout;
    auto* Arrows = new QVBoxLayout;
    Layout->addLayout(Lists);
    Lists->addWidget(MakeListGroup(FProject, TranslateText("Project"), "grpProject"), 1);
    Lists->addLayout(Arrows);
    Arrows->addStretch();
    QPushButton* ToProject =
        AddPushButton(*Arrows, "btnToProject", "<<", [this] { Copy(FGlobal, FProject); });
    QPushButton* ToGlobal = AddPushButton(*Arrows, "btnToGlobal", ">>", [this] { Copy(FProject, FGlobal); });
    Arrows->addStretch();
    Lists->addWidget(MakeListGroup(FGlobal, TranslateText("Global"), "grpGlobal"), 1);
    // MakeListGroup creates the boxes, so these calls must come after both groups are made. Each
    // arrow depends on the list it copies from, not on the one it copies to.
    EnableWithSelection(ToProject, *FGlobal.Box);
    EnableWithSelection(ToGlobal, *FProject.Box);

    auto* Buttons = new QHBoxLayout;
    Layout->addLayout(Buttons);
    Buttons->addStretch();
    AddPushButton(*Buttons, "btnClose", TranslateText("Close"), [this] { accept(); })->setDefault(true);
    // Filled last, when the buttons are already connected, so that selecting the first row enables
    // them.
    Refill(FProject);
    Refill(FGlobal);
    FinishConstruction();
}

// The lambdas keep a reference to List, so it must be a member of the dialog and not a temporary.
// List.Box is set before the buttons are made because EnableWithSelection connects to it.
QWidget* TCalculationResultsForm::MakeListGroup(TList& List, const QString& Title, const QString& Name)
{
    auto* Group = new QGroupBox(Title);
    Group->setObjectName(Name);
    List.Box = new QListWidget;
    auto* Buttons = new QHBoxLayout;
    AddPushButton(*Buttons, "btnNew", TranslateText("New"), [this, &List] { New(List); });
    EnableWithSelection(
        AddPushButton(*Buttons, "btnEdit", TranslateText("Edit"), [this, &List] { Edit(List); }), *List.Box);
    const auto Delete = [this, &List] {
        List.Formulas.Delete(List.Box->currentRow());
        HandleChange(List);
    };
    EnableWithSelection(AddPushButton(*Buttons, "btnDelete", TranslateText("Delete"), Delete), *List.Box);
    auto* Layout = new QVBoxLayout(Group);
    Layout->addWidget(List.Box);
    Layout->addLayout(Buttons);
    return Group;
}

// Rebuilds the box from the formulas and keeps the selected row number where it can. If the last
// of five rows is deleted, Row is 4 and the count is 4, so row 3 becomes current. With nothing
// selected before, row 0 is taken; an empty list gives -1, which disables the buttons.
void TCalculationResultsForm::Refill(const TList& List)
{
    const int Row = List.Box->currentRow();
    List.Box->clear();
    for (const TCalculatedResult& Formula : List.Formulas.Items())
        List.Box->addItem(Formula.Description + " [" + Formula.Units + ']');
    List.Box->setCurrentRow(std::min(std::max(Row, 0), List.Box->count() - 1));
}

void TCalculationResultsForm::HandleChange(const TList& List)
{
    // The lists are told apart by address. A change of the project list needs no flag, since its
    // collection is the data model's own.
    FIsGlobalChanged |= &List == &FGlobal;
    Refill(List);
}

void TCalculationResultsForm::New(TList& List)
{
    TCalculatedResult Formula;
    // The proposed name counts from one: with two formulas in the list it ends in 3.
    Formula.Description =
        TranslateText("Calculation result") + ' ' + QString::number(List.Formulas.Count() + 1);
    Formula.Enabled = true;
    if (TCalculationResultForm(this, Formula, List.Formulas, FProjectManager).exec() == Accepted)
        Put(Formula, List, List.Formulas.Count());
}

// The dialog works on a copy, so cancelling leaves the list as it was.
void TCalculationResultsForm::Edit(TList& List)
{
    const int Row = List.Box->currentRow();
    TCalculatedResult Formula = List.Formulas[Row];
    if (TCalculationResultForm(this, Formula, List.Formulas, FProjectManager).exec() == Accepted)
        Put(Formula, List, Row);
}

// The formula is stored even if it has a problem. The message comes after the box is refilled, so
// the user already sees the new entry behind it.
void TCalculationResultsForm::Put(const TCalculatedResult& Formula, TList& List, int Row)
{
    List.Formulas.Put(Formula, Row);
    HandleChange(List);
    if (const QString Problem = List.Formulas.ProblemOf(Row); !Problem.isEmpty())
        ShowErrorMessage(Problem, TranslateText("Error"));
}

void TCalculationResultsForm::Copy(const TList& From, TList& To)
{
    To.Formulas.Append(From.Formulas, From.Box->currentRow());
    HandleChange(To);
}

// QDialog sends accept, reject and closing the window through here, so the global list is saved
// whichever way the dialog ends. A failed save is reported, but the dialog closes all the same.
void TCalculationResultsForm::done(int Result)
{
    const QString FileName = TCalculatedResults::GetGlobalFilename();
    if (FIsGlobalChanged &&
        !FGlobal.Formulas.SaveToFile(FileName, FProjectManager.DataModel().StateParameters))
        ShowErrorMessage(TranslateFormat("The global formulas could not be saved to \"%s\".", FileName),
                         TranslateText("Error"));
    TPlacedDialog::done(Result);
}
