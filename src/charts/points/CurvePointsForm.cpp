/*
 * Runs a window with two lists, the project's selected points and the points found near a place. A
 * search fills FFound, ticking a found row changes the selection held by the project, and
 * SelectionChanged reads that selection back into FSelected and both lists. Row numbers are the
 * only link between the list widgets and the two vectors, so each list is rebuilt together with
 * its vector. Coordinates are kept and searched in storage units and converted only for the X, Y
 * and Z fields.
 */
#include "charts/points/CurvePointsForm.h"

#include "core/text/Translate.h"
#include "curves/CurveQuantities.h"
#include "curves/CurvesManager.h"
#include "entities/selection/SelectionManager.h"
#include "project/OutputProjectManager.h"
#include "widgets/FormPosition.h"
#include "widgets/PushButtons.h"
#include "widgets/ValueEdit.h"

#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QListWidget>

TCurvePointsForm::TCurvePointsForm(QWidget* Parent, const QString& Title)
    : QDialog(Parent), FColumns(new QHBoxLayout), FSelectedList(new QListWidget), FFoundList(new QListWidget)
{
    setWindowTitle(Title);
    auto* Layout = new QVBoxLayout(this);
    Layout->addLayout(FColumns);
    FColumns->addWidget(CreatePointList(), 1);
    FColumns->addWidget(CreateSearch(), 1);
    auto* Buttons = new QHBoxLayout;
    Layout->addLayout(Buttons);
    Buttons->addStretch();
    AddPushButton<TCancelButton>(*Buttons, "btnClose", TranslateText("Close"), [this] { reject(); });
    FFind->setDefault(true); // a dialog only takes one of its own buttons
}

QWidget* TCurvePointsForm::CreatePointList()
{
    auto* Group = new QGroupBox(TranslateText("Selected &points"));
    auto* Layout = new QVBoxLayout(Group);
    FSelectedList->setObjectName("lstPoints");
    FSelectedList->setSelectionMode(QAbstractItemView::ExtendedSelection);
    Layout->addWidget(FSelectedList);
    auto* Buttons = new QHBoxLayout;
    Layout->addLayout(Buttons);
    Buttons->addStretch();
    FDelete =
        AddPushButton(*Buttons, "btnDeletePoint", TranslateText("De&lete"), [this] { DeleteMarkedPoints(); });
    FDelete->setEnabled(false);
    // An auto-default button becomes the dialog's default while it has the focus, so Enter would
    // delete points instead of searching.
    FDelete->setAutoDefault(false);
    connect(FSelectedList, &QListWidget::itemSelectionChanged, FDelete,
            [this] { FDelete->setEnabled(!FSelectedList->selectedItems().isEmpty()); });
    return Group;
}

QWidget* TCurvePointsForm::CreateSearch()
{
    FSearch = new QGroupBox(TranslateText("Points near"));
    FSearch->setObjectName("gbSearch");
    // Stays disabled until SetGetClosestNodesandStressPointsFunc finds both a project and a
    // function.
    FSearch->setEnabled(false);
    auto* Form = new QFormLayout(FSearch);
    for (std::size_t Axis = 0; Axis < FCoords.size(); ++Axis) {
        TSvkValueEdit* Edit = FCoords[Axis] = new TSvkValueEdit;
        Edit->setObjectName(QString("ed") + "XYZ"[Axis]);
        Edit->SetPrecision(7);
        FCoordLabels[Axis] = new QLabel;
        FCoordLabels[Axis]->setBuddy(Edit);
        Form->addRow(FCoordLabels[Axis], Edit);
    }
    auto* Buttons = new QHBoxLayout;
    Form->addRow(Buttons);
    Buttons->addStretch();
    FFind = AddPushButton(*Buttons, "btnSearch", TranslateText("&Search closest"),
                          [this] { SearchTypedPoint(); });
    FFoundList->setObjectName("lstFound");
    Form->addRow(FFoundList);
    connect(FFoundList, &QListWidget::itemChanged, this, [this](const QListWidgetItem* Item) {
        Select(FFound.at(FFoundList->row(Item)), Item->checkState() == Qt::Checked);
        SelectionChanged(); // takes the tick back if the point was refused
    });
    return FSearch;
}

void TCurvePointsForm::hideEvent(QHideEvent* Event)
{
    SaveFormPosition(*this);
    QDialog::hideEvent(Event);
}

// --- Following the project

void TCurvePointsForm::UpdateProject(TOutputProjectManager* Project)
{
    // FProjectManager already holds the new project from here on. Passing the same project again,
    // or null twice, changes nothing.
    if (std::exchange(FProjectManager, Project) == Project)
        return;
    // Destroying the links ends the subscriptions to the previous project.
    FProjectLinks.clear();
    FFound.clear();
    FSearched.reset();
    FFoundList->clear();
    // The function goes with the old project, so a caller has to set one after UpdateProject, not
    // before it.
    SetGetClosestNodesandStressPointsFunc({});
    if (Project) {
        FProjectLinks.push_back(
            Project->SelectionManager().OnSelectionChanged.AddHandler([this] { SelectionChanged(); }));
        FProjectLinks.push_back(
            Project->CurvesManager().OnSelectPoint.AddHandler([this](const TSvkPoint& Point) {
                if (isVisible())
                    SetSelectPoint(Point);
            }));
        FProjectLinks.push_back(
            Project->OnUnitsChanged.AddHandler([this](const TUnitConverter& Old, const TUnitConverter& New) {
                // The fields keep naming the same place.
                for (TSvkValueEdit* Edit : FCoords) {
                    // Typed text is not applied when the user turns to another window.
                    if (Edit->isModified() && Edit->HasValidState())
                        Edit->SetText(Edit->text());
                    Edit->SetValue(Old.ProjectToTarget(unLength, Edit->Value(), New));
                }
                // FSearched is in storage units, so other units need new labels and texts but no
                // new search.
                ShowUnits();
                SelectionChanged();
            }));
        // Another step has other soil, and on an updated mesh also in other places.
        FProjectLinks.push_back(Project->OnViewsOutdated.AddHandler([this] {
            if (FSearched)
                Search(*FSearched);
        }));
        // This clears FProjectLinks, and with it the link of the handler that is running. Notify
        // holds a shared pointer to the handler during the call, so the lambda lives until it
        // returns.
        FProjectLinks.push_back(Project->OnClosing.AddHandler([this] { UpdateProject(nullptr); }));
        ShowUnits();
    } else {
        hide();
    }
    // Also runs without a project, to empty the list of selected points. ProjectChanged comes
    // last, so that an override finds the window up to date.
    SelectionChanged();
    ProjectChanged();
}

bool TCurvePointsForm::IsBeforeCalculation() const
{
    // Decides which store holds the points: the SelectionManager if true, otherwise the list of
    // the CurvesManager. Needs a project.
    return FProjectManager->CallType() == catMeshPointSelection;
}

double TCurvePointsForm::LengthFactor() const
{
    // Storage units times this factor give the shown units. With a factor of 100, a stored 2.5 is
    // shown as 250, and a typed 250 is searched at 2.5.
    return FProjectManager->DataModel().GenInfo.GetConversionFactor(utDistance);
}

void TCurvePointsForm::ShowUnits()
{
    const QString Unit = FProjectManager->DataModel().GenInfo.UnitTypeToString(utDistance);
    // Axis 0 gives "&X [unit]"; the ampersand makes X the shortcut to the field that is the
    // label's buddy.
    for (std::size_t Axis = 0; Axis < FCoords.size(); ++Axis)
        FCoordLabels[Axis]->setText(QString("&%1 [%2]").arg(QChar("XYZ"[Axis]), Unit));
    FCoordLabels[2]->setVisible(FProjectManager->Is3D());
    FCoords[2]->setVisible(FProjectManager->Is3D());
}

// --- The selected points

void TCurvePointsForm::SelectionChanged()
{
    std::vector<TNodeStressPoint> Points;
    if (FProjectManager && IsBeforeCalculation()) {
        std::ranges::copy(FProjectManager->SelectionManager().Nodes(), std::back_inserter(Points));
        std::ranges::copy(FProjectManager->SelectionManager().StressPoints(), std::back_inserter(Points));
    } else if (FProjectManager) {
        std::ranges::copy(FProjectManager->CurvesManager().NodeStressPointList(), std::back_inserter(Points));
    }
    // The rows are rebuilt only if the points differ, so that a mere change of texts keeps the
    // rows the user has marked. New rows start blank and get their text below.
    if (std::exchange(FSelected, Points) != Points) {
        FSelectedList->clear();
        FSelectedList->addItems(QStringList(std::ssize(Points)));
    }
    // Needs a project. Without one both lists have no rows by now, so it isn't called.
    const auto TextOf = [this](const TNodeStressPoint& Point) {
        return DescriptionOf(FProjectManager->DataModel(), Point.ToCurvePoint());
    };
    for (int Row = 0; Row < FSelectedList->count(); ++Row)
        FSelectedList->item(Row)->setText(TextOf(FSelected[Row]));

    // Setting a text or a tick emits itemChanged, whose handler would select the point again and
    // come back here.
    const QSignalBlocker Blocker(FFoundList);
    for (int Row = 0; Row < FFoundList->count(); ++Row) {
        FFoundList->item(Row)->setText(TextOf(FFound[Row]));
        FFoundList->item(Row)->setCheckState(std::ranges::count(FSelected, FFound[Row]) > 0 ? Qt::Checked
                                                                                            : Qt::Unchecked);
    }
}

// Passes the change to the store that IsBeforeCalculation chooses and leaves FSelected alone;
// SelectionChanged picks up the outcome. Removing a curve point that isn't in the list does
// nothing.
void TCurvePointsForm::Select(const TNodeStressPoint& Point, bool IsSelected)
{
    TSelectionManager& Selection = FProjectManager->SelectionManager();
    TNodeStressPointList& List = FProjectManager->CurvesManager().NodeStressPointList();
    if (IsBeforeCalculation() && Point.IsNodeKind())
        IsSelected ? Selection.AddNode(Point.Node()) : Selection.RemoveNode(Point.Node());
    else if (IsBeforeCalculation())
        IsSelected ? Selection.AddStressPoint(Point.StressPoint())
                   : Selection.RemoveStressPoint(Point.StressPoint());
    else if (IsSelected)
        List.Add(Point);
    else if (List.Find(Point) >= 0)
        List.Delete(List.Find(Point));
}

void TCurvePointsForm::DeleteMarkedPoints()
{
    // The points are copied first. If a removal raises OnSelectionChanged, SelectionChanged
    // replaces FSelected and deletes the items that the first loop reads.
    std::vector<TNodeStressPoint> Marked;
    for (const QListWidgetItem* Item : FSelectedList->selectedItems())
        Marked.push_back(FSelected.at(FSelectedList->row(Item)));
    for (const TNodeStressPoint& Point : Marked)
        Select(Point, false);
}

// --- The search

void TCurvePointsForm::SetGetClosestNodesandStressPointsFunc(TClosestPointsFunc Function)
{
    FGetClosestPoints = std::move(Function);
    FSearch->setEnabled(FProjectManager && FGetClosestPoints);
}

void TCurvePointsForm::SetSelectPoint(const TSvkPoint& Point)
{
    if (!FProjectManager)
        return;
    const TSvkPoint Shown = LengthFactor() * Point;
    const std::array Values{Shown.X, Shown.Y, Shown.Z};
    for (std::size_t Axis = 0; Axis < FCoords.size(); ++Axis)
        FCoords[Axis]->SetValue(Values[Axis]);
    // Searches with the original point, not with the field values, so that converting and
    // displaying them can't shift the place.
    Search(Point);
}

void TCurvePointsForm::SearchTypedPoint()
{
    // ApplyText has to take over the typed text before Value is read. The first field that returns
    // false ends the check, and nothing is searched.
    if (std::ranges::all_of(FCoords, &TSvkValueEdit::ApplyText) && FProjectManager)
        Search((1 / LengthFactor()) *
               TSvkPoint{FCoords[0]->Value(), FCoords[1]->Value(), FCoords[2]->Value()});
}

void TCurvePointsForm::Search(const TSvkPoint& Point)
{
    // On this return the previous results and FSearched stay as they were.
    if (!FGetClosestPoints || FProjectManager->IsLoading() || !FProjectManager->HasStep())
        return;
    // Point may refer to the value inside FSearched, when the OnViewsOutdated handler repeats a
    // search, so FSearched must not be reset before this.
    FSearched = Point;
    FFound.clear();
    for (TNodeStressPoint Found :
         FGetClosestPoints({Point.X, Point.Y, FProjectManager->Is3D() ? Point.Z : 0})) {
        // The kernel takes plain nodes and soil stress points.
        if (IsBeforeCalculation())
            Found =
                Found.IsNodeKind() ? TNodeStressPoint(Found.Node()) : TNodeStressPoint(Found.StressPoint());
        // Checked after the conversion above, since different found points can become equal by it.
        // Appending keeps the nearest first.
        if (Found.Valid() && std::ranges::count(FFound, Found) == 0)
            FFound.push_back(Found);
    }
    FFoundList->clear();
    FFoundList->addItems(QStringList(std::ssize(FFound)));
    // Fills in the texts of the blank rows and ticks the points that are already selected.
    SelectionChanged();
}

TFormSelectPoints::TFormSelectPoints(QWidget* Parent)
    : TCurvePointsForm(Parent, TranslateText("Select points"))
{
    FColumns->setDirection(QBoxLayout::TopToBottom); // narrow, beside the plot
    SetStartSize(*this, 56, 35);
    // Without a restored position the window lines up with the parent's right edge: a right edge
    // at 1919 and a width of 400 give x = 1519. The start size must be set before, as width() is
    // used here.
    if (!RestoreFormPosition(*this) && Parent)
        move(Parent->geometry().right() - width(), y());
}
