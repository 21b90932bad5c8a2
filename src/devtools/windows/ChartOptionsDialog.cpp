/*
 * Lets the user edit a chart through fields that write each change straight into the dialog's own
 * copy. The caller's chart is not touched; the caller reads the edited copy from Chart(), so
 * cancelling means ignoring it. The signal handlers keep references into that copy, which is why
 * it must stay in place while the dialog exists.
 */
#include "devtools/windows/ChartOptionsDialog.h"

#include "core/text/Translate.h"
#include "widgets/ValueEdit.h"

#include <QCheckBox>
#include <QColorDialog>
#include <QFormLayout>
#include <QGroupBox>
#include <QPushButton>

TChartOptionsDialog::TChartOptionsDialog(QWidget* Owner, TChart Chart)
    : TPlacedDialog(Owner), FChart(std::move(Chart))
{
    // The colour row below takes the first series, so an empty chart is not allowed.
    Q_ASSERT(!FChart.Series.empty());
    setWindowTitle(TranslateText("Options"));
    auto* Form = new QFormLayout(this);
    AddTitle(*Form, "edtTitle", FChart.Title);
    // Refers to an element of the series vector, so no series may be added or removed while the
    // dialog is open.
    Form->addRow(TranslateText("Colour"), CreateColorButton(FChart.Series.front().Color));
    Form->addRow(CreateAxisBox("X", TranslateText("Horizontal axis"), FChart.BottomAxis));
    Form->addRow(CreateAxisBox("Y", TranslateText("Vertical axis"), FChart.LeftAxis));
    auto* Buttons = new QHBoxLayout;
    Form->addRow(Buttons);
    Buttons->addStretch();
    AddOkAndCancel(*Buttons);
    FinishConstruction();
}

void TChartOptionsDialog::AddTitle(QFormLayout& Form, const QString& Name, QString& Title)
{
    auto* Edit = new QLineEdit(Title);
    Edit->setObjectName(Name);
    Edit->setMinimumWidth(36 * fontMetrics().averageCharWidth());
    // Title is a member of FChart and outlives this call; a reference to a local string would not.
    connect(Edit, &QLineEdit::textChanged, this, [&Title](const QString& Text) { Title = Text; });
    Form.addRow(TranslateText("Title"), Edit);
}

// An unchecked limit is automatic.
void TChartOptionsDialog::AddLimit(QFormLayout& Form, const QString& Name, const QString& Label,
                                   std::optional<double>& Limit)
{
    auto* IsFixed = new QCheckBox(Label);
    auto* Edit = new TSvkValueEdit;
    IsFixed->setObjectName("cb" + Name);
    Edit->setObjectName("edt" + Name);
    IsFixed->setChecked(Limit.has_value());
    Edit->setEnabled(Limit.has_value());
    // An automatic limit shows 0, which has no effect until the box is checked.
    Edit->SetValue(Limit.value_or(0));
    // Serves both controls. Unchecking clears the limit but leaves the number in the field, so
    // checking again brings it back. It is connected after the fields are filled, so that filling
    // them changes nothing.
    const auto Take = [=, &Limit] {
        Edit->setEnabled(IsFixed->isChecked());
        Limit = IsFixed->isChecked() ? std::optional(Edit->Value()) : std::nullopt;
    };
    connect(IsFixed, &QCheckBox::toggled, this, Take);
    connect(Edit, &TSvkValueEdit::ValueChanged, this, Take);
    Form.addRow(IsFixed, Edit);
}

QWidget* TChartOptionsDialog::CreateAxisBox(const QString& Name, const QString& Caption, TChartAxis& Axis)
{
    auto* Box = new QGroupBox(Caption);
    auto* Form = new QFormLayout(Box);
    // The axis name keeps the object names apart: X gives edtTitleX, cbMinimumX and edtMinimumX.
    AddTitle(*Form, "edtTitle" + Name, Axis.Title);
    AddLimit(*Form, "Minimum" + Name, TranslateText("Minimum"), Axis.Minimum);
    AddLimit(*Form, "Maximum" + Name, TranslateText("Maximum"), Axis.Maximum);
    return Box;
}

QWidget* TChartOptionsDialog::CreateColorButton(QColor& Color)
{
    auto* Button = new QPushButton(TranslateText("Change..."));
    Button->setObjectName("btnColor");
    const auto ShowColor = [Button, &Color] {
        QPixmap Swatch(Button->iconSize());
        Swatch.fill(Color);
        Button->setIcon(Swatch);
    };
    ShowColor();
    connect(Button, &QPushButton::clicked, this, [=, this, &Color] {
        // A cancelled colour dialog returns an invalid colour, and the present one stays.
        if (const QColor Chosen = QColorDialog::getColor(Color, this); Chosen.isValid())
            Color = Chosen;
        ShowColor();
    });
    return Button;
}
