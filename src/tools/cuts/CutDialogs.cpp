/*
 * Builds a floating window with one to three groups of coordinate edits and converts between the
 * display unit in the edits and the model unit outside. FFields ties an edit to its point and
 * axis; reading or writing a point, changing the unit and locking the edits all walk that one
 * list. SetPoint multiplies by FLengthFactor and Point divides by it, so a change of the factor
 * must convert the shown values too. Typed text counts once OK has applied it, after which the
 * callback reads the points.
 */
#include "tools/cuts/CutDialogs.h"

#include "core/text/PlaceText.h"
#include "core/text/Translate.h"
#include "model/DataModel.h"
#include "widgets/PushButtons.h"
#include "widgets/ValueEdit.h"

#include <QApplication>
#include <QGroupBox>
#include <QLabel>

namespace {

// In the order of TAxis.
constexpr double TSvkPoint::*Coordinates[] = {&TSvkPoint::X, &TSvkPoint::Y, &TSvkPoint::Z};

// The significant digits that show three decimals, also of map coordinates.
int DigitsFor(double Value)
{
    // One digit before the point and three after it, plus one for each further power of ten: 12.5
    // gives 5 digits (12.500), 123456.789 gives 9. The lower bound of 1 keeps the logarithm from
    // going negative, or infinite at 0.
    return 4 + int(std::log10(std::max(std::abs(Value), 1.0)));
}

} // namespace

TCrossSectionDialog::TCrossSectionDialog(QWidget* Owner, const QString& Caption, int PointCount,
                                         const std::vector<TAxis>& Axes)
    : TPlacedDialog(Owner, Qt::Tool)
{
    setWindowTitle(Caption);
    setAttribute(Qt::WA_ShowWithoutActivating);
    auto* Layout = new QVBoxLayout(this);
    Layout->setSizeConstraint(QLayout::SetFixedSize);
    auto* Points = new QGridLayout;
    Layout->addLayout(Points);
    // Index % 2 is the row and Index / 2 the column, so a third point starts a second column at
    // the top.
    for (int Index = 0; Index < PointCount; ++Index) // a small screen has no room for three in a column
        Points->addWidget(AddPoint(Index, PointCount == 1, Axes), Index % 2, Index / 2);

    auto* Buttons = new QHBoxLayout;
    Layout->addLayout(Buttons);
    Buttons->addStretch();
    FOkButton = AddPushButton(*Buttons, "btnOK", TranslateText("&OK"), [this] { MakeCrossSection(); });
    FOkButton->setDefault(true);
    AddPushButton<TCancelButton>(*Buttons, "btnClose", TranslateText("&Close"), [this] { close(); });
    SetCrossSectionLabelID("A");
}

// GroupNames and the captions of SetCrossSectionLabelID hold three entries, so PointCount must not
// exceed 3.
QWidget* TCrossSectionDialog::AddPoint(int Index, bool IsOnlyPoint, const std::vector<TAxis>& Axes)
{
    constexpr const char* GroupNames[] = {"gbFirst", "gbSecond", "gbThird"};
    QGroupBox* Group = FGroups.emplace_back(new QGroupBox(this));
    Group->setObjectName(GroupNames[Index]);
    auto* Grid = new QGridLayout(Group);
    Grid->setColumnStretch(1, 1);
    for (int Row = 0; const TAxis Axis : Axes) {
        // Counts on X, Y and Z being consecutive both in TAxis and in the character set: TAxis::Z
        // is 2, and 'X' + 2 is 'Z'.
        const QString Letter = QChar('X' + int(Axis));
        auto* Edit = new TSvkValueEdit;
        Edit->setObjectName(IsOnlyPoint ? "seHeight" : "sePoint" + QString::number(Index + 1) + Letter);
        // The precision counts significant digits, so it has to follow the size of the value to
        // keep three decimals visible.
        connect(Edit, &TSvkValueEdit::ValueChanged, Edit,
                [Edit] { Edit->SetPrecision(DigitsFor(Edit->Value())); });
        Edit->setMinimumWidth(fontMetrics().horizontalAdvance('0') * 24);
        auto* Caption = new QLabel(IsOnlyPoint ? TranslateText("Height") : Letter);
        Caption->setBuddy(Edit);
        auto* Unit = new QLabel;
        Grid->addWidget(Caption, Row, 0);
        Grid->addWidget(Edit, Row, 1);
        Grid->addWidget(Unit, Row++, 2);
        FFields.push_back({Index, Axis, Edit, Unit});
    }
    return Group;
}

void TCrossSectionDialog::SetEditable(bool Editable)
{
    FOkButton->setVisible(Editable);
    for (const TField& Field : FFields) {
        Field.Edit->setReadOnly(!Editable);
        Field.Edit->SetShowSpin(Editable);
    }
}

void TCrossSectionDialog::SetUnit(const TDataModel& Model)
{
    // The edits still hold values in the former unit here, so the old factor is kept until they
    // are converted.
    const TGenInfo& Project = Model.GenInfo;
    const double Former = std::exchange(FLengthFactor, Project.GetConversionFactor(utDistance));
    FDecimals = PlaceDecimals(Model.Mesh.Bounds().Diagonal() * FLengthFactor);
    for (const TField& Field : FFields) {
        Field.Unit->setText(Project.UnitTypeToString(utDistance));
        if (Former == FLengthFactor)
            continue;
        // Typed text is not applied when the user turns to another window.
        if (Field.Edit->isModified() && Field.Edit->HasValidState())
            Field.Edit->SetText(Field.Edit->text());
        // Goes back to model units and on to the new unit: 2.5 at factor 1 becomes 2500 at factor
        // 1000, and Point returns 2.5 both times.
        Field.Edit->SetValue(Field.Edit->Value() / Former * FLengthFactor);
    }
}

void TCrossSectionDialog::SetCrossSectionLabelID(const QString& Letters)
{
    const QString Captions[] = {TranslateFormat("First point (%s)", Letters),
                                TranslateFormat("Second point (%s*)", Letters),
                                TranslateFormat("Third point (%s**)", Letters)};
    // A single point gets no title, as its edit is already labelled as the height.
    for (int Index = 0; PointCount() > 1 && Index < PointCount(); ++Index)
        FGroups[Index]->setTitle(Captions[Index]);
}

TSvkPoint TCrossSectionDialog::Point(int Index) const
{
    TSvkPoint Result;
    for (const TField& Field : FFields)
        if (Field.Point == Index)
            Result.*Coordinates[int(Field.Axis)] = Field.Edit->Value() / FLengthFactor;
    return Result;
}

void TCrossSectionDialog::SetPoint(int Index, const TSvkPoint& Value)
{
    // Compared in model units, before scaling, so that noise such as -1e-17 shows as a plain 0.
    constexpr double RoundOff = 1e-10;
    for (const TField& Field : FFields)
        if (const double Coordinate = Value.*Coordinates[int(Field.Axis)]; Field.Point == Index)
            Field.Edit->SetValue(std::abs(Coordinate) < RoundOff ? 0 : Coordinate * FLengthFactor);
}

void TCrossSectionDialog::TrackPoint(int Index, const TSvkPoint& Value)
{
    if (QApplication::activeWindow() == this)
        return;
    // Steps is the number of rounding steps in one model unit. With 3 decimals and a factor of
    // 1000 it is 1e6: 1.23456789 becomes 1.234568 and shows as 1234.568.
    const auto Rounded = [Steps = std::pow(10, FDecimals) * FLengthFactor](double X) {
        return std::round(X * Steps) / Steps;
    };
    SetPoint(Index, {Rounded(Value.X), Rounded(Value.Y), Rounded(Value.Z)});
}

// Stops at the first edit whose text cannot be applied, and then the callback is not called.
void TCrossSectionDialog::MakeCrossSection()
{
    // The user need not have left the last edit.
    if (std::ranges::all_of(FFields, [](const TField& Field) { return Field.Edit->ApplyText(); }) &&
        OnMakeCrossSection)
        OnMakeCrossSection();
}

TFrmCrossSectionPoints::TFrmCrossSectionPoints(QWidget* Owner, bool Is3D, bool IsYUP)
    : TCrossSectionDialog(Owner, TranslateText("Cross section points"), 2,
                          {TAxis::X, Is3D && IsYUP ? TAxis::Z : TAxis::Y})
{
    // Called here and not in the base constructor, where virtual calls would not yet reach the
    // final class.
    FinishConstruction();
}

TFrmCrossSectionHeight::TFrmCrossSectionHeight(QWidget* Owner, bool IsYUP)
    : TCrossSectionDialog(Owner, TranslateText("Cross section height"), 1, {IsYUP ? TAxis::Y : TAxis::Z})
{
    FinishConstruction();
}

TFrmCrossSectionTwoPoints::TFrmCrossSectionTwoPoints(QWidget* Owner)
    : TCrossSectionDialog(Owner, TranslateText("Cross section points"), 2, {TAxis::X, TAxis::Y, TAxis::Z})
{
    FinishConstruction();
}

TFrmCrossSectionThreePoints::TFrmCrossSectionThreePoints(QWidget* Owner)
    : TCrossSectionDialog(Owner, TranslateText("Cross section points"), 3, {TAxis::X, TAxis::Y, TAxis::Z})
{
    FinishConstruction();
}
