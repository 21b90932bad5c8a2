/*
 * Builds three small dialogs that only display values: the rotation springs of a plate hinge, the
 * force in a fixed-end anchor, and an energy gain with its power. For each, a free function takes
 * what is needed from the model and opens the dialog, whose constructor lays out the rows with
 * shared helpers. In the hinge dialog the sketch leads: a click on a symbol there refills the rows
 * beside it. Forces are stored in one unit and shown in another, so they pass through a common
 * factor.
 */
#include "views/structures/InformationDialogs.h"

#include "core/text/LocalNumber.h"
#include "core/text/Translate.h"
#include "model/DataModel.h"
#include "views/structures/HingeSketch.h"
#include "widgets/ModalDialog.h"
#include "widgets/PushButtons.h"
#include "widgets/ValueEdit.h"

#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>

namespace {

// Decides whether calculated values appear: in other cases the hinge dialog has no bending moment
// and the dialog of the spring force does not open.
bool ShowsResults(const TDataModel& Model)
{
    return Model.CallType == catCalculationResults || Model.CallType == catPreviewIntermediateResults;
}

double ForceFactorOf(const TGenInfo& Info)
{
    // Converting 1 gives the factor itself, which works because units of force differ by a scale
    // and not by an offset.
    return Info.StorageUnits.ProjectToTarget(unForce, 1, Info.PresentationUnits);
}

template <typename TLayout> TLayout& AddGroup(QBoxLayout& Column, const QString& Title)
{
    auto* Group = new QGroupBox(Title);
    Column.addWidget(Group);
    // The group box owns the layout that is built on it, so the caller must not delete what it
    // gets.
    return *new TLayout(Group);
}

TSvkValueEdit* AddValueRow(QGridLayout& Grid, const char* Name, const QString& Caption, const QString& Unit)
{
    auto* Edit = new TSvkValueEdit;
    Edit->setObjectName(Name);
    Edit->setReadOnly(true);
    Edit->SetShowSpin(false);
    // The full range of a double, so that no value is cut off at a limit. It starts at lowest(),
    // since min() is the smallest positive number.
    Edit->SetRange(std::numeric_limits<double>::lowest(), std::numeric_limits<double>::max());
    auto* UnitLabel = new QLabel(Unit);
    UnitLabel->setObjectName(Name + QString("Unit"));
    // Each call adds three widgets, so the count gives the next free row: 0 / 3 = 0, then 3 / 3 =
    // 1. It must be read before the new ones are added, and nothing else may go into the grid.
    const int Row = Grid.count() / 3;
    Grid.addWidget(new QLabel(Caption), Row, 0);
    Grid.addWidget(Edit, Row, 1);
    Grid.addWidget(UnitLabel, Row, 2);
    return Edit;
}

void AddCloseButton(QDialog& Dialog, QBoxLayout& Column)
{
    auto* Row = new QHBoxLayout;
    // Takes up the spare height, so that the button stays at the bottom; the stretch in the row
    // keeps it at the right.
    Column.addStretch();
    Column.addLayout(Row);
    Row->addStretch();
    QPushButton* Button =
        AddPushButton(*Row, "btnClose", TranslateText("&Close"), [&Dialog] { Dialog.reject(); });
    Button->setDefault(true);
    Button->setFocus();
    // The dialog keeps to the size its contents ask for and cannot be resized. It must have its
    // layout by now.
    Dialog.layout()->setSizeConstraint(QLayout::SetFixedSize);
}

} // namespace

// ---- Hinges ----

void ShowHingeInformation(QWidget& View, const TDataModel& Model, const TStructure& Hinge)
{
    // The sketch needs a structure with THingeFacts, so other classes are passed over without a
    // message.
    if (Hinge.Class == scHingePoint)
        TModalDialog<TPlateHingeDlg>(&View, Model, Hinge)->exec();
}

TPlateHingeDlg::TPlateHingeDlg(QWidget* Owner, const TDataModel& Model, const TStructure& Hinge)
    : QDialog(Owner), FSketch(new THingeSketch(Model, Hinge)), FForceFactor(ForceFactorOf(Model.GenInfo))
{
    setWindowTitle(TranslateText("Hinges and rotation springs") + " [" + TranslateText("Node") + ' ' +
                   QString::number(Model.Mesh.Node(Hinge.FirstNode()).Number()) + ']');
    auto* Layout = new QHBoxLayout(this);
    auto* Column = new QVBoxLayout;
    Layout->addWidget(FSketch);
    Layout->addLayout(Column);

    // Moments per length have the dimension of a force.
    const TUnitConverter& Units = Model.GenInfo.PresentationUnits;
    // The units are joined as text: kN and m give kNm for a moment, kNm/m per length and kNm/rad/m
    // for the stiffness.
    const QString Length = Units.ProjectUnit(unLength), Moment = Units.ProjectUnit(unForce) + Length;
    const QString PerLength = Moment + '/' + Length;
    auto& Grid = AddGroup<QGridLayout>(*Column, TranslateText("Rotation spring"));
    FEdits[0] =
        AddValueRow(Grid, "edStiffness", TranslateText("Spring stiffness"), Moment + "/rad/" + Length);
    FEdits[1] = AddValueRow(Grid, "edMinMoment", TranslateText("Min. moment"), PerLength);
    FEdits[2] = AddValueRow(Grid, "edMaxMoment", TranslateText("Max. moment"), PerLength);
    // The optional row has to be the last one: ShowValues stops at the first empty entry of
    // FEdits.
    if (ShowsResults(Model))
        FEdits[3] = AddValueRow(Grid, "edBendingMoment", TranslateText("Bending moment"), PerLength);
    AddCloseButton(*this, *Column);

    connect(FSketch, &THingeSketch::ActiveSymbolChanged, this, &TPlateHingeDlg::ShowValues);
    // The sketch reports only clicks, so the symbol that is active at first has to be shown by a
    // direct call.
    ShowValues();
}

void TPlateHingeDlg::ShowValues()
{
    // In the order of FEdits: a row shows the field with the same index, so a new row needs its
    // place in both. One factor serves all four, as the stiffness too has the dimension of a
    // force, per radian. With a factor of 0.001, a stored 2500 is shown as 2.5.
    constexpr double TRotationSpring::*Fields[] = {&TRotationSpring::Stiffness, &TRotationSpring::MinMoment,
                                                   &TRotationSpring::MaxMoment,
                                                   &TRotationSpring::BendingMoment};
    const THingeSpring* Symbol = FSketch->ActiveSymbol();
    // False for a plate, for a place without a spring and for a sketch without symbols. The rows
    // then stay but are marked as not applicable.
    const bool HasValues = Symbol && Symbol->HasValues();
    for (std::size_t Row = 0; Row < FEdits.size() && FEdits[Row]; ++Row) {
        // Set in both cases, because the symbol shown before may have left the other state behind.
        FEdits[Row]->SetSpecialState(HasValues ? ssNone : ssNotApplicable);
        FEdits[Row]->setReadOnly(true); // a change of state resets it
        if (HasValues)
            FEdits[Row]->SetValue(FForceFactor * Symbol->Spring.*Fields[Row]);
    }
}

// ---- Fixed-end anchors of 3D models ----

void ShowSpringForceInformation(QWidget& View, const TDataModel& Model, const TStructure& PointSupport)
{
    if (ShowsResults(Model))
        TModalDialog<TFrmSpringForceInformationDialog>(
            &View, ForceFactorOf(Model.GenInfo) * PointSupport.Get<TPointSupportFacts>().PSForce,
            Model.GenInfo.PresentationUnits.ProjectUnit(unForce))
            ->exec();
}

TFrmSpringForceInformationDialog::TFrmSpringForceInformationDialog(QWidget* Owner, double SpringForce,
                                                                   const QString& ForceUnit)
    : TPlacedDialog(Owner)
{
    setWindowTitle(TranslateText("Fixed-end anchor information"));
    auto* Column = new QVBoxLayout(this);
    TSvkValueEdit* Edit =
        AddValueRow(AddGroup<QGridLayout>(*Column, {}), "edSpringForce", TranslateText("Force"), ForceUnit);
    // The layout does not count the title of the window. One and a half times its width also
    // leaves room for the buttons of the title bar: 200 pixels give 300.
    Edit->setMinimumWidth(3 * fontMetrics().horizontalAdvance(windowTitle()) / 2); // so that the title fits
    Edit->SetValue(SpringForce);
    AddCloseButton(*this, *Column);
    FinishConstruction();
}

// ---- Heat pipes ----

void ShowEnergyGainInformation(QWidget& View, const TDataModel& Model)
{
    // Unlike the forces, these values get no factor and are shown with the unit texts of GenInfo.
    TModalDialog<TFrmEnergyGainInformationDialog>(&View,
                                                  Model.VarmonData.GetEnergyGainInformation(Model.Structures),
                                                  Model.GenInfo.UnitEnergy, Model.GenInfo.UnitPower)
        ->exec();
}

TFrmEnergyGainInformationDialog::TFrmEnergyGainInformationDialog(QWidget* Owner, const TEnergyGain& Gain,
                                                                 const QString& EnergyUnit,
                                                                 const QString& PowerUnit)
    : TPlacedDialog(Owner)
{
    // Must be set before the first row is added, because AddRow measures the title for the width
    // of the labels.
    setWindowTitle(TranslateText("Energy gain information"));
    const auto AddRow = [this](QFormLayout& Form, const char* Name, const QString& Caption, double Value,
                               const QString& Unit) {
        auto* Label = new QLabel(FormatGeneral(Value, 3) + ' ' + Unit);
        Label->setObjectName(Name);
        // Right-aligned, so that the units of rows below each other end at the same edge.
        Label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        Label->setMinimumWidth(3 * fontMetrics().horizontalAdvance(windowTitle()) /
                               2); // so that the title fits
        Form.addRow(Caption, Label);
    };
    auto* Column = new QVBoxLayout(this);
    auto& Energy = AddGroup<QFormLayout>(*Column, TranslateText("Total energy gain "));
    AddRow(Energy, "lblEnergyStep", TranslateText("Step"), Gain.EnergyGainStep, EnergyUnit);
    AddRow(Energy, "lblEnergyPhase", TranslateText("Phase"), Gain.EnergyGainPhase, EnergyUnit);
    AddRow(AddGroup<QFormLayout>(*Column, TranslateText("Total power ")), "lblPowerStep",
           TranslateText("Step"), Gain.PowerGainStep, PowerUnit);
    AddCloseButton(*this, *Column);
    FinishConstruction();
}
