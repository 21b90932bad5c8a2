/*
 * Edits the scaling, the selected value and the colouring of a legend. FillForm copies the
 * legend's data into the controls and decides by the legend mode which groups are visible, accept
 * refuses unusable input, and ReadLegendData writes the controls back. Two members carry state
 * between filling and reading: FColorMode, which the check box alone cannot express, and
 * FOldSelectedValue, which tells whether the user changed the selected value.
 */
#include "views/dialogs/LegendDialog.h"

#include "core/text/Translate.h"
#include "widgets/MessageBoxes.h"
#include "widgets/SvkLabel.h"
#include "widgets/ValueEdit.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QRadioButton>

#include <cmath>

namespace {

constexpr double Limit = 1e100;
constexpr int MaxIntervals = 128;

// Adds a row with caption, edit and unit to the form. The caption is the edit's buddy, so a
// mnemonic in it moves the focus there. The wide default range can be narrowed by the caller, as
// is done for the number of intervals.
TSvkValueEdit* AddEdit(QFormLayout& Form, const char* Name, const QString& Label, const QString& Unit = {})
{
    auto* Edit = new TSvkValueEdit;
    Edit->setObjectName(Name);
    Edit->SetRange(-Limit, Limit);
    Edit->SetPrecision(6); // of the text; the value keeps all digits
    auto* Caption = new QLabel(Label);
    Caption->setBuddy(Edit);
    auto* Row = new QHBoxLayout;
    Row->addWidget(Edit);
    Row->addWidget(new TSvkLabel(Unit));
    Row->addStretch();
    Form.addRow(Caption, Row);
    return Edit;
}

} // namespace

TFrmLegendDialog::TFrmLegendDialog(QWidget* Owner, const QString& Unit)
    : TPlacedDialog(Owner), FAutomatic(new QRadioButton(TranslateText("Automatic"))),
      FManual(new QRadioButton(TranslateText("Manual"))), FSelected(new QGroupBox),
      FColoring(new QGroupBox(TranslateText("Colouring"))),
      FGrayScale(new QCheckBox(TranslateText("Grayscale")))
{
    setWindowTitle(TranslateText("Legend settings"));
    FAutomatic->setObjectName("rbAutomatic");
    FManual->setObjectName("rbManual");
    FGrayScale->setObjectName("chkGrayScale");

    auto* Scaling = new QGroupBox(TranslateText("Scaling"));
    auto* ScalingLayout = new QVBoxLayout(Scaling);
    auto* Range = new QWidget;
    for (QWidget* Control : std::initializer_list<QWidget*>{FAutomatic, FManual, Range})
        ScalingLayout->addWidget(Control);
    auto* RangeForm = new QFormLayout(Range);
    RangeForm->setContentsMargins({});
    FMinimum = AddEdit(*RangeForm, "edtMinimum", TranslateText("Minimum value"), Unit);
    FMaximum = AddEdit(*RangeForm, "edtMaximum", TranslateText("Maximum value"), Unit);
    FIntervals = AddEdit(*RangeForm, "edtIntervals", TranslateText("Number of intervals"));
    FIntervals->SetPrecision(0);
    FIntervals->SetRange(1, MaxIntervals);
    // Matches the unchecked Manual button. The toggled signal comes only with a change, so without
    // this line the fields would be enabled while neither button is checked.
    Range->setEnabled(false);
    FSelectedValue = AddEdit(*new QFormLayout(FSelected), "edtSelectedValue", TranslateText("Value"), Unit);
    (new QVBoxLayout(FColoring))->addWidget(FGrayScale);

    auto* Layout = new QVBoxLayout(this);
    // Makes the window follow its contents when FillForm hides or shows groups.
    Layout->setSizeConstraint(QLayout::SetFixedSize);
    for (QGroupBox* Group : {Scaling, FSelected, FColoring})
        Layout->addWidget(Group);
    auto* Buttons = new QHBoxLayout;
    Layout->addLayout(Buttons);
    Buttons->addStretch();
    AddOkAndCancel(*Buttons);

    connect(FManual, &QRadioButton::toggled, Range, &QWidget::setEnabled);
    // Uses clicked and not toggled, so that setChecked in FillForm does not touch FColorMode. A
    // colour mode that is neither Gray nor Rainbow then survives until the user clicks the box.
    connect(FGrayScale, &QCheckBox::clicked, this,
            [this](bool IsGray) { FColorMode = IsGray ? TLegendData::Gray : TLegendData::Rainbow; });
    for (TSvkValueEdit* Edit : {FMinimum, FMaximum})
        connect(Edit, &TSvkValueEdit::ValueChanged, this, &TFrmLegendDialog::CheckRange);
    FinishConstruction();
}

void TFrmLegendDialog::FillForm(TLegendMode LegendMode, const TLegendData& LegendData)
{
    const bool HasSelectedValue = LegendMode == lmShadingIso || LegendMode == lmQuality;
    FSelected->setTitle(LegendMode == lmQuality ? TranslateText("Maximum") : TranslateText("Selected"));
    FSelected->setVisible(HasSelectedValue);
    FColoring->setVisible(HasSelectedValue || LegendMode == lmShading || LegendMode == lmColorLines);
    FGrayScale->setChecked(LegendData.IsGrayScale());
    FColorMode = LegendData.ColorMode();

    const double Min = LegendData.MinValue(), Max = LegendData.MaxValue();
    FMinimum->SetValue(Min);
    FMaximum->SetValue(Max);
    // One step is a tenth of the range's power of ten, so 10 to 100 steps cover the range. For 0
    // to 250 the logarithm is about 2.4, rounded down to 2, which gives a step of 10. An empty or
    // reversed range has no usable logarithm and gets step 1.
    const double Increment = Max > Min ? std::pow(10, std::floor(std::log10(Max - Min)) - 1) : 1;
    for (TSvkValueEdit* Edit : {FMinimum, FMaximum, FSelectedValue})
        Edit->SetIncrement(Increment);
    FSelectedValue->SetValue(LegendData.IsoValue());
    // Read back from the edit instead of taken from LegendData, so that anything the control does
    // to the value is not mistaken for a change by the user.
    FOldSelectedValue = FSelectedValue->Value();
    FIntervals->SetValue(LegendData.ChosenNumberIntervals());
    QRadioButton* Scaling = LegendData.AutoScale() ? FAutomatic : FManual;
    Scaling->setChecked(true);
    Scaling->setFocus();
}

// Equal values count as invalid too. It runs at each change of either limit, but only accept, and
// only with manual scaling, lets the result stop the user.
bool TFrmLegendDialog::CheckRange()
{
    const bool IsValid = FMaximum->Value() > FMinimum->Value();
    FMaximum->SetValid(IsValid);
    return IsValid;
}

void TFrmLegendDialog::accept()
{
    // Takes over text that is still being typed before any value is compared. The first edit that
    // refuses its text keeps the dialog open.
    for (TSvkValueEdit* Edit : {FMinimum, FMaximum, FIntervals, FSelectedValue})
        if (!Edit->ApplyText())
            return;
    if (FManual->isChecked() && !CheckRange()) {
        ShowErrorMessage(TranslateText("The maximum value must be above the minimum value."), windowTitle());
        FMaximum->setFocus();
        FMaximum->selectAll();
        return;
    }
    TPlacedDialog::accept();
}

void TFrmLegendDialog::ReadLegendData(TLegendData& LegendData) const
{
    // The edit holds a double; rounding to the nearest integer keeps a value such as 11.9999 from
    // becoming 11 intervals. With automatic scaling the three manual fields are ignored.
    if (FManual->isChecked())
        LegendData.SetManual(FMinimum->Value(), FMaximum->Value(), int(std::nearbyint(FIntervals->Value())));
    else
        LegendData.SetAutomatic();
    LegendData.SetIsGrayScale(FGrayScale->isChecked());
    LegendData.SetColorMode(FColorMode);
    LegendData.SetLogarithmic(false);
    // An untouched value is not written, so the legend keeps its own exact number.
    if (FSelectedValue->Value() != FOldSelectedValue)
        LegendData.SetIsoValue(FSelectedValue->Value());
}
