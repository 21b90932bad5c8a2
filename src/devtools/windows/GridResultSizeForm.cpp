/*
 * Edits the offset, step distance and number of points of a grid along up to three axes.
 * SetGridData stores the size of each axis and fills the edits; from then on the step and the
 * count are tied together by that size. Both a changed value and a lost focus arrive in EditLeft,
 * which recalculates counts from steps or steps from counts, depending on the edit. The two
 * getters read the offsets and steps straight from the edits.
 */
#include "devtools/windows/GridResultSizeForm.h"

#include "core/text/Translate.h"
#include "widgets/ValueEdit.h"

#include <QEvent>
#include <QGridLayout>
#include <QLabel>

namespace {

constexpr double DefaultStepCount = 30;

// Shows a calculated value without emitting ValueChanged. Otherwise a new step would set the
// count, which would set the step again, and so on.
void ShowValue(TSvkValueEdit& Edit, double Value)
{
    const QSignalBlocker Silent(Edit);
    Edit.SetValue(Value);
}

} // namespace

TGridResultSizeForm::TGridResultSizeForm(QWidget* Owner)
    : TPlacedDialog(Owner), FTotal(new QLabel(TranslateText("Total number of gridpoints")))
{
    setWindowTitle(TranslateText("Grid results"));
    FTotal->setObjectName("lbltotalNrGridPoints");
    auto* Layout = new QVBoxLayout(this);
    // Keeps the dialog at the size that its layout asks for, so it shrinks when SetGridData hides
    // axes.
    Layout->setSizeConstraint(QLayout::SetFixedSize);
    auto* Grid = new QGridLayout;
    Layout->addLayout(Grid);

    // One row of this table makes one column of edits and stores them in the axes through the
    // member pointer. The minimum of the step is above zero and that of the count is 1, because
    // both are used as divisors.
    const std::tuple<TSvkValueEdit * TAxis::*, QString, QString, double> Columns[] = {
        {&TAxis::Offset, "edtOffset", TranslateText("Offset"), -1e100},
        {&TAxis::Distance, "edtDistance", TranslateText("Step distance"), 0.001},
        {&TAxis::NrPoints, "edtNrPoints", TranslateText("Nr points"), 1}};
    for (int Column = 1; const auto& [Member, Name, Heading, Minimum] : Columns) {
        Grid->addWidget(new QLabel(Heading), 0, Column);
        for (int Row = 1; TAxis & Axis : FAxes) {
            TSvkValueEdit* Edit = Axis.*Member = new TSvkValueEdit;
            Edit->setObjectName(Name + QString::number(Row));
            Edit->SetRange(Minimum, 1e100);
            Edit->SetValue(std::max(Minimum, 0.));
            Edit->installEventFilter(this);
            // Connected only after the first value is set: the handlers go through the edits of
            // all axes, and these don't all exist yet.
            connect(Edit, &TSvkValueEdit::ValueChanged, this, [this, Edit] { EditLeft(Edit); });
            Grid->addWidget(Edit, Row++, Column);
        }
        ++Column;
    }
    for (int Row = 1; TAxis & Axis : FAxes) {
        Axis.Title = new QLabel;
        Axis.Title->setObjectName("lblAxis" + QString::number(Row));
        Grid->addWidget(Axis.Title, Row++, 0);
    }

    Layout->addWidget(FTotal);
    auto* Buttons = new QHBoxLayout;
    Layout->addLayout(Buttons);
    Buttons->addStretch();
    AddOkAndCancel(*Buttons);
    FinishConstruction();
}

void TGridResultSizeForm::SetGridData(TGridResultType Type, const TSvkPoint& OffSet,
                                      const TSvkPoint& StepDistance, const TSvkPoint& TotalSize)
{
    // Each size ends up above zero, because steps and counts are quotients of it.
    const std::array Sizes{TotalSize.X > 0 ? TotalSize.X : 1, std::max(TotalSize.Y, 1.),
                           std::max(TotalSize.Z, 1.)};
    const std::array Offsets{OffSet.X, OffSet.Y, OffSet.Z},
        Steps{StepDistance.X, StepDistance.Y, StepDistance.Z};
    const int AxisCount = Type == grtxyz ? 3 : Type == grt1 ? 1 : 2;
    for (int Index = 0; Index < 3; ++Index) {
        TAxis& Axis = FAxes[Index];
        Axis.TotalSize = Sizes[Index];
        Axis.Title->setText(Type == grtxyz || Type == grtxy ? QString("XYZ"[Index])
                                                            : "Axis " + QString::number(Index + 1));
        ShowValue(*Axis.Offset, Offsets[Index]);
        // A step that is zero, negative or enormous compared with the axis gives no usable count.
        // It is replaced by a 30th of the largest size: sizes of 60, 30 and 1 give a step of 2.
        const bool IsUsable = Steps[Index] > 0 && Axis.TotalSize / Steps[Index] >= 1e-10;
        ShowValue(*Axis.Distance, IsUsable ? Steps[Index] : std::ranges::max(Sizes) / DefaultStepCount);
        // Axes that the type does not have are only hidden. Their edits keep their values, and the
        // getters still return them.
        for (QWidget* Control :
             std::array<QWidget*, 4>{Axis.Title, Axis.Offset, Axis.Distance, Axis.NrPoints})
            Control->setVisible(Index < AxisCount);
    }
    // Comes last, because it needs the size and step of all three axes.
    DistanceChanged();
}

TSvkPoint TGridResultSizeForm::GetResultGridOffSet() const
{
    return {FAxes[0].Offset->Value(), FAxes[1].Offset->Value(), FAxes[2].Offset->Value()};
}

TSvkPoint TGridResultSizeForm::GetResultGridStep() const
{
    return {FAxes[0].Distance->Value(), FAxes[1].Distance->Value(), FAxes[2].Distance->Value()};
}

bool TGridResultSizeForm::eventFilter(QObject* Watched, QEvent* Event)
{
    if (Event->type() == QEvent::FocusOut)
        EditLeft(Watched);
    // The edit must still handle the loss of focus itself, so the event is passed on.
    return false;
}

// Does nothing for an offset, on which neither steps nor counts depend.
void TGridResultSizeForm::EditLeft(const QObject* Edit)
{
    for (const TAxis& Axis : FAxes)
        if (Edit == Axis.NrPoints)
            NrPointChanged();
        else if (Edit == Axis.Distance)
            DistanceChanged();
}

void TGridResultSizeForm::NrPointChanged()
{
    for (const TAxis& Axis : FAxes)
        ShowValue(*Axis.Distance, Axis.TotalSize / Axis.NrPoints->Value());
}

void TGridResultSizeForm::DistanceChanged()
{
    constexpr double RoundOff = 1e-9; // a size divided by its 30th is 30, not 31
    double Total = 1;
    for (const TAxis& Axis : FAxes) {
        const double Count = Axis.TotalSize / Axis.Distance->Value();
        ShowValue(*Axis.NrPoints, Count);
        // A step that is begun counts as a whole one: a size of 10 with a step of 4 gives 2.5,
        // which is shown as such but counted as 3.
        Total *= std::ceil(Count * (1 - RoundOff));
    }
    // Limited before the conversion, because a double beyond the range of qint64, about 9.22e18,
    // has no defined result.
    FTotal->setText(TranslateFormat("Total number of gridpoints = %d", qint64(std::min(Total, 9e18))));
}
