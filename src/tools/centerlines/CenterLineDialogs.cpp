/*
 * Builds two small dialogs on a common form with two lengths: one for typing centre line points,
 * one for the radii of a segment. Values are multiplied by the length factor on their way into the
 * edits and divided by it on their way out. SetUnit changes the factor but not the numbers already
 * shown, so it has to come before the lengths are set. The point window reports through events,
 * while the radii dialog writes to its segment.
 */
#include "tools/centerlines/CenterLineDialogs.h"

#include "core/text/Translate.h"
#include "forces/CenterLines.h"
#include "widgets/PushButtons.h"
#include "widgets/ValueEdit.h"

#include <QGroupBox>
#include <QLabel>

TTwoLengthsDialog::TTwoLengthsDialog(QWidget* Owner, Qt::WindowFlags Flags, const std::array<TRow, 2>& Rows)
    : TPlacedDialog(Owner, Flags), FGroup(new QGroupBox), FButtons(new QHBoxLayout)
{
    constexpr int Digits = 9;
    auto* Grid = new QGridLayout(FGroup);
    Grid->setColumnStretch(1, 1);
    for (int Row = 0; Row < 2; ++Row) {
        FEdits[Row] = new TSvkValueEdit;
        FEdits[Row]->setObjectName(Rows[Row].Name);
        FEdits[Row]->SetPrecision(Digits);
        auto* Caption = new QLabel(Rows[Row].Caption);
        Caption->setBuddy(FEdits[Row]);
        Grid->addWidget(Caption, Row, 0);
        Grid->addWidget(FEdits[Row], Row, 1);
        Grid->addWidget(FUnits[Row] = new QLabel, Row, 2);
    }
    auto* Layout = new QVBoxLayout(this);
    Layout->setSizeConstraint(QLayout::SetFixedSize);
    // Adding the group and the button row to the dialog's layout also gives them their Qt parent,
    // so the dialog deletes them together with the edits and labels inside.
    Layout->addWidget(FGroup);
    Layout->addLayout(FButtons);
    FButtons->addStretch();
}

void TTwoLengthsDialog::SetUnit(const TGenInfo& Project)
{
    FLengthFactor = Project.GetConversionFactor(utDistance);
    for (QLabel* Unit : FUnits)
        Unit->setText(Project.UnitTypeToString(utDistance));
}

std::optional<std::array<double, 2>> TTwoLengthsDialog::Lengths()
{
    // ApplyText must succeed for both edits before their values are read. The check stops at the
    // first failure, so the second edit is not tried then.
    if (!std::ranges::all_of(FEdits, &TSvkValueEdit::ApplyText))
        return {};
    // With a factor of 1000, an edit that shows 2500 returns 2.5.
    return std::array{FEdits[0]->Value() / FLengthFactor, FEdits[1]->Value() / FLengthFactor};
}

void TTwoLengthsDialog::SetLengths(double First, double Second)
{
    FEdits[0]->SetValue(First * FLengthFactor);
    FEdits[1]->SetValue(Second * FLengthFactor);
}

TFrmCrossSectionPoint::TFrmCrossSectionPoint(QWidget* Owner)
    : TTwoLengthsDialog(Owner, Qt::Tool,
                        {{{"sePointX", TranslateText("X")}, {"sePointY", TranslateText("Y")}}})
{
    setWindowTitle(TranslateText("Centerline points"));
    // The keyboard stays with the view when the window appears, so the tool there still gets its
    // keys.
    setAttribute(Qt::WA_ShowWithoutActivating);
    FGroup->setObjectName("gbPoint");
    // As the default button it also answers Enter. The focus then returns to X, so that points can
    // be typed one after another.
    AddPushButton(*FButtons, "btnAdd", TranslateText("&Add"), [this] {
        if (const auto Point = Lengths())
            OnAddPoint.Notify({(*Point)[0], (*Point)[1], 0});
        FEdits[0]->setFocus(Qt::TabFocusReason);
    })->setDefault(true);
    AddPushButton(*FButtons, "btnOK", TranslateText("&OK"), [this] { OnFinish.Notify(); });
    // Leads to the overridden reject, which notifies OnAbort and does not close the window itself.
    AddPushButton<TCancelButton>(*FButtons, "btnCancel", TranslateText("&Cancel"), [this] { reject(); });
    UpdateCoord(0, {});
    FinishConstruction();
}

void TFrmCrossSectionPoint::UpdateCoord(int Index, const TSvkPoint& Point)
{
    // Rounds in storage units, but to a thousandth of the display unit. With a factor of 100,
    // 1.2345678 becomes 123457 / 100000 = 1.23457, which is shown as 123.457.
    const auto Rounded = [Steps = 1000 * FLengthFactor](double X) { return std::round(X * Steps) / Steps; };
    FGroup->setTitle(FormatText(u"%s #%d", TranslateText("Point"), Index + 1));
    SetLengths(Rounded(Point.X), Rounded(Point.Y));
}

TFrmEditRadii::TFrmEditRadii(QWidget* Owner, const TGenInfo& Project, TCenterLineSegment& Segment)
    : TTwoLengthsDialog(
          Owner, {},
          {{{"seStartRadius", TranslateText("Start radius")}, {"seEndRadius", TranslateText("End radius")}}}),
      FSegment(Segment)
{
    setWindowTitle(TranslateText("Edit radii"));
    SetUnit(Project);
    SetLengths(Segment.GetRadius(0), Segment.GetRadius(1));
    AddOkAndCancel(*FButtons);
    FinishConstruction();
}

void TFrmEditRadii::accept()
{
    // If an edit is refused, the dialog stays open and the segment keeps both radii, since nothing
    // is written before both values are known.
    const auto Radii = Lengths();
    if (!Radii)
        return;
    FSegment.SetRadius(0, (*Radii)[0]);
    FSegment.SetRadius(1, (*Radii)[1]);
    TTwoLengthsDialog::accept();
}
