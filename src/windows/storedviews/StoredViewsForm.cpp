/*
 * Shows the stored views of a project in a modal dialog, and opens or deletes the selected ones.
 * The row numbers of the list widget serve as indexes into the project's StoredViewList, so
 * FillList has to run after a change to that list. Opening may first bring the project to another
 * step through FGoToStep. That call can return a different project or none, which is why FProject
 * is a pointer that may be replaced while the dialog is open.
 */
#include "windows/storedviews/StoredViewsForm.h"

#include "core/text/Translate.h"
#include "model/LostPlaces.h"
#include "project/OutputProjectManager.h"
#include "project/views/StoredViewList.h"
#include "widgets/FormPosition.h"
#include "widgets/MessageBoxes.h"
#include "widgets/Pictures.h"
#include "windows/MDIViewBase.h"
#include "windows/ViewFactory.h"
#include "windows/storedviews/ViewStorer.h"

#include <QDialogButtonBox>
#include <QHBoxLayout>
#include <QListWidget>
#include <QPushButton>

#include <ranges>

namespace {

const char* PictureOf(const TStoredView& View)
{
    // The kind is looked at before the icon, so curves get their own picture whatever IconID says.
    if (View.Kind() == TViewKind::CSCurves || View.Kind() == TViewKind::StructureCurves ||
        View.Kind() == TViewKind::StructureCSCurves)
        return "curves";
    switch (View.IconID()) {
    case TViewIcon::Table:
        return "result-table";
    case TViewIcon::Model2D:
        return "model-2d";
    case TViewIcon::Structures2D:
    case TViewIcon::Structures3D:
        return "view-structures";
    case TViewIcon::Workplane:
    case TViewIcon::CrossSection2D:
    case TViewIcon::CrossSection3D:
        return "view-cut";
    case TViewIcon::Forces:
    case TViewIcon::SoilStructureForces:
        return "view-forces";
    // There is no default label, so a compiler can point out a TViewIcon without a case. Such a
    // value would get the picture of the 3D model too.
    case TViewIcon::Model3D:
        break;
    }
    return "model-3d";
}

} // namespace

QListWidgetItem* AddStoredViewItem(QListWidget& List, const TStoredView& View, const TPhaseDataList& Phases)
{
    // simplified() turns line breaks in the description into blanks, so it fills one line of the
    // three that the size hint allows for.
    const QStringList Lines{View.Description().simplified(), View.TypeDescription(),
                            View.StepPhaseDescription(Phases)};
    auto* Item = new QListWidgetItem(SvkIcon(PictureOf(View)), Lines.join('\n'), &List);
    // With a font height of 15 this is 3 * 16 + 4 = 52 pixels.
    Item->setSizeHint({0, 3 * (List.fontMetrics().height() + 1) + 4});
    return Item;
}

void TStoredViewsForm::ShowStoredViews(TOutputProjectManager& Project, TViewFactory& Factory,
                                       TGoToStep GoToStep)
{
    // This comes before the form is made, since the constructor already fills the rows from the
    // list.
    TViewStorer::FollowFile(Project);
    TStoredViewsForm Form(Project, Factory, std::move(GoToStep), TopAppWindow());
    Form.exec();
    SaveFormPosition(Form);
}

TStoredViewsForm::TStoredViewsForm(TOutputProjectManager& Project, TViewFactory& Factory, TGoToStep GoToStep,
                                   QWidget* Parent)
    : QDialog(Parent), FProject(&Project), FFactory(Factory), FGoToStep(std::move(GoToStep)),
      FList(new QListWidget)
{
    setWindowTitle(TranslateText("Stored views"));
    FList->setObjectName("lbStoredViews");
    FList->setSelectionMode(QAbstractItemView::ExtendedSelection);
    FList->setIconSize({24, 24});
    FList->setAlternatingRowColors(true);
    FList->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    FList->setTextElideMode(Qt::ElideMiddle); // the quantity is at the end
    connect(FList, &QListWidget::itemDoubleClicked, this, &TStoredViewsForm::OpenSelected);

    auto* Buttons = new QDialogButtonBox(Qt::Vertical);
    QPushButton* Open = Buttons->addButton(TranslateText("Open view"), QDialogButtonBox::ActionRole);
    QPushButton* Delete = Buttons->addButton(TranslateText("Delete"), QDialogButtonBox::ActionRole);
    QPushButton* Close = Buttons->addButton(TranslateText("Close"), QDialogButtonBox::ActionRole);
    Open->setObjectName("btnOpenView");
    Delete->setObjectName("btnDelete");
    Delete->setShortcut(QKeySequence::Delete);
    connect(Open, &QPushButton::clicked, this, &TStoredViewsForm::OpenSelected);
    connect(Delete, &QPushButton::clicked, this, &TStoredViewsForm::DeleteSelected);
    connect(Close, &QPushButton::clicked, this, &QDialog::reject);
    // The button pointers are captured by copy, because the lambda runs long after the
    // constructor's locals are gone. DeleteSelected relies on it too: it takes the first selected
    // row and needs at least one.
    const auto UpdateButtons = [=, this] {
        for (QPushButton* Button : {Open, Delete})
            Button->setEnabled(FList->selectionModel()->hasSelection());
    };
    connect(FList, &QListWidget::itemSelectionChanged, Open, UpdateButtons);

    auto* Layout = new QHBoxLayout(this);
    Layout->addWidget(FList, 1);
    Layout->addWidget(Buttons);
    Open->setDefault(true);
    FillList();
    FList->setCurrentRow(0);
    // With no stored views setCurrentRow(0) selects nothing and sends no signal, so without this
    // call the two buttons would start enabled.
    UpdateButtons();
    SetStartSize(*this, 100, 22);
    RestoreFormPosition(*this);
}

void TStoredViewsForm::FillList()
{
    FList->clearSelection();
    FList->clear();
    for (const TStoredView& View : FProject->StoredViewList())
        AddStoredViewItem(*FList, View, FProject->PhaseList());
}

std::vector<int> TStoredViewsForm::SelectedRows() const
{
    std::vector<int> Rows;
    for (const QModelIndex& Index : FList->selectionModel()->selectedRows())
        Rows.push_back(Index.row());
    // The selection model does not promise an order of rows, and DeleteSelected needs them
    // ascending.
    std::ranges::sort(Rows);
    return Rows;
}

bool TStoredViewsForm::IsAtStepOf(const TStoredView& View) const
{
    // Calculation results are compared by step number, previews by phase alone.
    const TStep Step = View.StepIn(FProject->PhaseList());
    switch (FProject->CallType()) {
    case catCalculationResults:
        return Step.Step == FProject->Step();
    case catPreview:
    case catWaterPreview:
        return Step.Phase == FProject->Phase();
    default:
        return true; // there are no others
    }
}

void TStoredViewsForm::OpenSelected()
{
    // These are copies, since going to another step may replace the project together with its
    // list.
    std::vector<TStoredView> Views;
    for (const int Row : SelectedRows())
        Views.push_back(FProject->StoredViewList().GetStoredViews(Row));
    const auto StepOf = [this](const TStoredView& View) { return View.StepIn(FProject->PhaseList()); };
    // Views at steps 5, 5 and 8 have no common step, so the project stays where it is. The test
    // for empty comes first because all_of is true for an empty list, and Views[0] is used below.
    const bool HaveOneStep = !Views.empty() && std::ranges::all_of(Views, [&](const TStoredView& View) {
        return StepOf(View) == StepOf(Views[0]);
    });
    if (HaveOneStep && !IsAtStepOf(Views[0])) {
        const TStep Step = StepOf(Views[0]);
        // Only calculation results need a step file. If the step is negative or its file is gone,
        // the view is opened at the present step, and the note at the end names that step.
        const bool Exists = FProject->CallType() != catCalculationResults ||
                            (Step.Step >= 0 && FProject->ProjectDir().HasStepFile(Step.Step));
        if (Exists) {
            TOutputProjectManager* Now = FGoToStep(*FProject, Step);
            // No project is left whose views could be listed, so the dialog ends.
            if (!Now)
                return reject();
            // exchange stores the new pointer and returns the old one for the comparison. If the
            // project is still the same object, the rows stay as they are.
            if (std::exchange(FProject, Now) != Now) {
                FillList();
                const TStoredViewList& List = FProject->StoredViewList(); // in another order
                // The copies come from the earlier list, so the view is recognised by its XML
                // text. Row -1 leaves no row current if it is not found.
                const auto Found = std::ranges::find(List, Views[0].Xml(), &TStoredView::Xml);
                FList->setCurrentRow(Found == List.end() ? -1 : int(Found - List.begin()));
            }
        }
    }

    int LostPlaces = 0;
    // A view that could not be opened gives null and adds nothing to the count.
    for (const TStoredView& View : Views)
        if (const TFrmMDIViewBase* Opened = FFactory.AddFromStoredView(*FProject, View))
            LostPlaces += Opened->VisualizationData()->LostPlaces();
    QStringList Notes;
    // This is tested after the possible change of step, so a single view that reached its own step
    // causes no note.
    if (!std::ranges::all_of(Views, [this](const TStoredView& View) { return IsAtStepOf(View); }))
        Notes += TranslateFormat("What is shown now: %s.", FProject->GetPhaseStepDescription());
    Notes += LostPlacesMessage(LostPlaces);
    // Empty messages are dropped, or the join would put blank lines around nothing.
    Notes.removeAll(QString());
    if (!Notes.isEmpty())
        ShowInfoMessage(Notes.join("\n\n"), TranslateText("Stored views"));
}

void TStoredViewsForm::DeleteSelected()
{
    const std::vector<int> Rows = SelectedRows();
    const QString First = FProject->StoredViewList().GetStoredViews(Rows.at(0)).Description();
    const QString Question = Rows.size() == 1 ? TranslateFormat("Delete the view \"%s\"?", First)
                                              : TranslateFormat("Delete %d views?", int(Rows.size()));
    if (!AskYesNo(Question, windowTitle()))
        return;
    // Goes from the last row back: if row 2 went first, the view at row 5 would move to 4 and the
    // next deletion would hit its neighbour.
    for (const int Row : Rows | std::views::reverse)
        FProject->StoredViewList().Delete(Row);
    FillList();
}
