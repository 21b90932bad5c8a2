/*
 * Lets the user choose what an axis of a curve shows: first the project or a point, then a
 * quantity of it. FSource holds the current choice. SetSource loads a source and rebuilds both
 * lists without a signal, while a choice by the user changes FSource and emits Edited. Rows are
 * mapped back through FPoints, which starts at the second row of its list, and FQuantities, whose
 * index is stored with each row.
 */
#include "charts/CurveSourceBox.h"

#include "core/text/Translate.h"
#include "curves/CurveQuantities.h"
#include "curves/CurveVariables.h"
#include "curves/CurvesManager.h"
#include "project/OutputProjectManager.h"
#include "widgets/SvkComboBox.h"

#include <QFormLayout>
#include <QStandardItemModel>

namespace {

struct TChoice
{
    QString Group;
    TCurveSource Source;
};

// Of the project itself when there is no point.
std::vector<TChoice> ChoicesAt(TOutputProjectManager& Project, const TCurvePoint* Point)
{
    std::vector<TChoice> Choices;
    if (!Point)
        for (const TCurveVariable* Variable : CurveVariablesOf(Project.ProjectType()))
            Choices.push_back({{}, TCurveSource::Of(*Variable)});
    else
        for (const TOfferedQuantity& Offer : OfferedQuantities(Project, *Point))
            Choices.push_back({Offer.Group, TCurveSource::Of(*Point, Offer.Quantity, Offer.Parameter)});
    return Choices;
}

} // namespace

TCurveSourceBox::TCurveSourceBox(TOutputProjectManager& Project, const char* Name, const QString& Title)
    : QGroupBox(Title), FProject(Project), FPointList(new TSvkComboBox), FQuantityList(new TSvkComboBox)
{
    setObjectName(Name);
    FPointList->setObjectName("cbPoint");
    FQuantityList->setObjectName("cbQuantity");
    for (QComboBox* List : {FPointList, FQuantityList}) {
        // Gives the lists a width that does not follow their contents, so long captions do not
        // change the layout.
        List->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
        List->setMinimumContentsLength(30);
        List->setMaxVisibleItems(24);
    }
    auto* Form = new QFormLayout(this);
    Form->addRow(TranslateText("Of"), FPointList);
    Form->addRow(TranslateText("Quantity"), FQuantityList);

    // activated comes only from a choice by the user, so filling the lists in code does not run
    // these handlers.
    connect(FPointList, &QComboBox::activated, this, &TCurveSourceBox::ChoosePoint);
    connect(FQuantityList, &QComboBox::activated, this, [this] {
        // The row can't serve as the index, because headings take rows too: after a heading, two
        // quantities and another heading, row 4 holds index 2.
        FSource = FQuantities.at(FQuantityList->currentData().toInt());
        Q_EMIT Edited();
    });
}

TCurveSource TCurveSourceBox::DefaultSource(TOutputProjectManager& Project)
{
    // Prefers the first quantity of the last point in the list. With no point, or nothing offered
    // there, it takes the project's second variable, so the project type must have at least two.
    const TNodeStressPointList& Points = Project.CurvesManager().NodeStressPointList();
    if (Points.Count() > 0) {
        const TCurvePoint Last = Points.GetNodeStresspoint(Points.Count() - 1).ToCurvePoint();
        if (const std::vector<TChoice> Choices = ChoicesAt(Project, &Last); !Choices.empty())
            return Choices.front().Source;
    }
    return ChoicesAt(Project, nullptr).at(1).Source;
}

void TCurveSourceBox::SetSource(const TCurveSource& Source)
{
    FSource = Source;
    FPoints.clear();
    FPointList->clear();
    FPointList->addItem(TranslateText("Project"));
    for (const TNodeStressPoint& Point : FProject.CurvesManager().NodeStressPointList()) {
        FPoints.push_back(TCurveSource::Of(Point.ToCurvePoint(), ctNone).Point);
        FPointList->addItem(DescriptionOf(FProject.DataModel(), Point.ToCurvePoint()));
    }
    if (!Source.Variable()) {
        const auto IsSamePoint = [&](const TCurvePoint& Point) {
            return TCurveSource::Of(Point, Source.Quantity()).Point == Source.Point;
        };
        const auto Position = std::ranges::find_if(FPoints, IsSamePoint) - FPoints.begin();
        // A point that the project does not list gets a row of its own. With three points listed,
        // Position is 3, so the new one becomes FPoints[3] in row 4.
        if (Position == std::ssize(FPoints)) {
            FPoints.push_back(Source.Point);
            FPointList->addItem(NameOf(Source.Point));
        }
        FPointList->setCurrentIndex(int(Position) + 1);
    }
    ListQuantities();
}

void TCurveSourceBox::ListQuantities()
{
    const int Point = FPointList->currentIndex() - 1;
    std::vector<TChoice> Choices = ChoicesAt(FProject, Point < 0 ? nullptr : &FPoints.at(Point));
    // The current source must be in the list even if it is not offered, or the selection would not
    // match FSource. It goes first, without a heading.
    if (std::ranges::find(Choices, FSource, &TChoice::Source) == Choices.end())
        Choices.insert(Choices.begin(), {{}, FSource});

    const TDataModel& Model = FProject.DataModel();
    FQuantities.clear();
    FQuantityList->clear();
    QString Group;
    for (const TChoice& Choice : Choices) {
        // exchange returns the former group, so a heading is added only where the group changes.
        // It is disabled and carries no index.
        if (std::exchange(Group, Choice.Group) != Choice.Group) {
            FQuantityList->addItem(Group);
            static_cast<QStandardItemModel*>(FQuantityList->model())
                ->item(FQuantityList->count() - 1)
                ->setEnabled(false);
        }
        FQuantityList->addItem(WithUnit(CaptionOf(Model, Choice.Source), UnitOf(Model, Choice.Source)),
                               int(FQuantities.size()));
        FQuantities.push_back(Choice.Source);
        if (Choice.Source == FSource)
            FQuantityList->setCurrentIndex(FQuantityList->count() - 1);
    }
}

// The quantity stays if the other point has it too, and so does whether it is smoothed.
void TCurveSourceBox::ChoosePoint(int Index)
{
    const std::vector<TChoice> Choices = ChoicesAt(FProject, Index > 0 ? &FPoints.at(Index - 1) : nullptr);
    const auto Same = std::ranges::find_if(Choices, [this](const TChoice& Choice) {
        return Choice.Source.Identifier == FSource.Identifier && Choice.Source.Parameter == FSource.Parameter;
    });
    // Worked out before FSource is overwritten. Only a quantity that carries over keeps its
    // setting; another one comes as its choice has it.
    const bool IsSmoothed = Same == Choices.end() || FSource.IsSmoothed;
    // Without any choices a point falls back to ctX, while the project keeps the former source.
    if (!Choices.empty())
        FSource = (Same != Choices.end() ? *Same : Choices.front()).Source;
    else if (Index > 0)
        FSource = TCurveSource::Of(FPoints[Index - 1], ctX);
    if (!IsSmoothed)
        FSource = TCurveSource::Of(FSource.Point, FSource.Quantity(), FSource.Parameter, IsSmoothed);
    ListQuantities();
    Q_EMIT Edited();
}
