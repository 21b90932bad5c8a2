#include "views/dialogs/LegendDialog.h"

#include "core/text/Translate.h"
#include "widgets/ValueEdit.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QRadioButton>

#include <cmath>

namespace {

constexpr double Limit = 1e100;
constexpr int MaxIntervals = 128;

TSvkValueEdit* AddEdit(QFormLayout& Form, const char* Name, const QString& Label)
{
    auto* Edit = new TSvkValueEdit;
    Edit->setObjectName(Name);
    Edit->SetRange(-Limit, Limit);
    Edit->SetPrecision(6);
    Form.addRow(Label, Edit);
    return Edit;
}

} // namespace

TFrmLegendDialog::TFrmLegendDialog(QWidget* Owner)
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
    FMinimum = AddEdit(*RangeForm, "edtMinimum", TranslateText("Minimum value"));
    FMaximum = AddEdit(*RangeForm, "edtMaximum", TranslateText("Maximum value"));
    FIntervals = AddEdit(*RangeForm, "edtIntervals", TranslateText("Number of intervals"));
    FIntervals->SetPrecision(0);
    FIntervals->SetRange(1, MaxIntervals);
    Range->setEnabled(false);
    FSelectedValue = AddEdit(*new QFormLayout(FSelected), "edtSelectedValue", TranslateText("Value"));
    (new QVBoxLayout(FColoring))->addWidget(FGrayScale);

    auto* Layout = new QVBoxLayout(this);
    Layout->setSizeConstraint(QLayout::SetFixedSize);
    for (QGroupBox* Group : {Scaling, FSelected, FColoring})
        Layout->addWidget(Group);
    auto* Buttons = new QHBoxLayout;
    Layout->addLayout(Buttons);
    Buttons->addStretch();
    AddOkAndCancel(*Buttons);

    connect(FManual, &QRadioButton::toggled, Range, &QWidget::setEnabled);
    connect(FGrayScale, &QCheckBox::clicked, this,
            [this](bool IsGray) { FColorMode = IsGray ? TLegendData::Gray : TLegendData::Rainbow; });
    connect(FMinimum, &TSvkValueEdit::ValueChanged, this, &TFrmLegendDialog::CheckMinimum);
    connect(FMaximum, &TSvkValueEdit::ValueChanged, this, &TFrmLegendDialog::CheckMaximum);
    FinishConstruction();
}

void TFrmLegendDialog::FillForm(TLegendMode LegendMode, double MaxDisplayedValue, double MinDisplayedValue,
                                const TLegendData& LegendData)
{
    const bool HasSelectedValue = LegendMode == lmShadingIso || LegendMode == lmQuality;
    FSelected->setTitle(LegendMode == lmQuality ? TranslateText("Maximum") : TranslateText("Selected"));
    FSelected->setVisible(HasSelectedValue);
    FColoring->setVisible(HasSelectedValue || LegendMode == lmShading || LegendMode == lmColorLines);
    FGrayScale->setChecked(LegendData.IsGrayScale());
    FColorMode = LegendData.ColorMode();
    FDefaultNumberIntervals = LegendData.DefaultNumberIntervals();

    // A manual range from another step may lie beside the displayed values; it is shown unchanged.
    const double Min = LegendData.MinValue(), Max = LegendData.MaxValue();
    const QSignalBlocker QuietMinimum(FMinimum), QuietMaximum(FMaximum);
    FMinimum->SetRange(-Limit, std::max(MaxDisplayedValue, Min));
    FMaximum->SetRange(std::min(MinDisplayedValue, Max), Limit);
    FMinimum->SetValue(Min);
    FMaximum->SetValue(Max);
    const double Span = std::abs(Max - Min);
    FIncrement = Span < 1e-20 ? FDefaultNumberIntervals : std::pow(10, std::trunc(std::log10(Span)) - 2);
    for (TSvkValueEdit* Edit : {FMinimum, FMaximum, FSelectedValue})
        Edit->SetIncrement(FIncrement);
    FSelectedValue->SetValue(LegendData.IsoValue);
    FIntervals->SetValue(LegendData.NumberIntervals());
    QRadioButton* Scaling = LegendData.AutoScale() ? FAutomatic : FManual;
    Scaling->setChecked(true);
    Scaling->setFocus();
}

void TFrmLegendDialog::CheckMinimum()
{
    const QSignalBlocker Quiet(FMinimum);
    FMinimum->SetValue(std::min(FMinimum->Value(), FMaximum->Value() - FIncrement));
    FMaximum->SetRange(FMinimum->Value() + FIncrement, Limit);
}

void TFrmLegendDialog::CheckMaximum()
{
    const QSignalBlocker Quiet(FMaximum);
    FMaximum->SetValue(std::max(FMaximum->Value(), FMinimum->Value() + FIncrement));
    FMinimum->SetRange(-Limit, FMaximum->Value() - FIncrement);
}

void TFrmLegendDialog::accept()
{
    for (TSvkValueEdit* Edit : {FMinimum, FMaximum, FIntervals, FSelectedValue})
        if (!Edit->ApplyText())
            return;
    if (FMaximum->Value() <= FMinimum->Value())
        CheckMaximum();
    TPlacedDialog::accept();
}

void TFrmLegendDialog::ReadLegendData(TLegendData& LegendData) const
{
    const bool IsAutomatic = FAutomatic->isChecked();
    LegendData.SetAutoScale(IsAutomatic);
    LegendData.SetNumberIntervals(IsAutomatic ? FDefaultNumberIntervals
                                              : int(std::nearbyint(FIntervals->Value())));
    LegendData.SetIsGrayScale(FGrayScale->isChecked());
    LegendData.SetMaxValue(IsAutomatic ? 0 : FMaximum->Value());
    LegendData.SetMinValue(IsAutomatic ? 0 : FMinimum->Value());
    LegendData.SetAutoScale(IsAutomatic);
    LegendData.SetColorMode(FColorMode);
    LegendData.SetLogarithmic(false);
    LegendData.IsoValue = FSelectedValue->Value();
}
