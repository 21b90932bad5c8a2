/*
 * Edits a copy of a chart's settings and curves and hands out the result through Graph().
 * FGraph.Curves and the rows of FCurves run in parallel, so both must match before a signal makes
 * ShowCurve look up a row. Selecting a row fills the two axis boxes, and an edit in either of them
 * comes back through TakeCurve to the selected curve. The title and the switches stay in their
 * widgets until Graph() reads them. UpdateState follows each change of the curves and disables OK
 * while their units differ.
 */
#include "charts/ChartSettingsDialog.h"

#include "charts/CurveSourceBox.h"
#include "core/text/Translate.h"
#include "curves/CurveQuantities.h"
#include "project/OutputProjectManager.h"
#include "widgets/PushButtons.h"
#include "widgets/SvkComboBox.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>

namespace {

// The box has no parent yet; adding it to the dialog's layout gives it its owner.
QCheckBox* CreateSwitch(const char* Name, const QString& Text, bool IsOn)
{
    auto* Switch = new QCheckBox(Text);
    Switch->setObjectName(Name);
    Switch->setChecked(IsOn);
    return Switch;
}

} // namespace

TChartSettingsDialog::TChartSettingsDialog(QWidget* Parent, TOutputProjectManager& Project, TGraph Graph)
    : QDialog(Parent), FProject(Project), FGraph(std::move(Graph)),
      FTitle(new QLineEdit(FGraph.Settings.ChartTitle)),
      FLegend(CreateSwitch("cbLegend", TranslateText("Show &legend"), FGraph.Settings.LegendActive)),
      FInvertX(CreateSwitch("cbInvertX", TranslateText("Invert &x-axis"), FGraph.Settings.IsXInverted)),
      FInvertY(CreateSwitch("cbInvertY", TranslateText("Invert &y-axis"), FGraph.Settings.IsYInverted)),
      FCurves(new QListWidget), FX(new TCurveSourceBox(Project, "gbX", TranslateText("X-axis"))),
      FY(new TCurveSourceBox(Project, "gbY", TranslateText("Y-axis"))), FProblem(new QLabel),
      FProjectClosing(Project.OnClosing.AddHandler([this] { reject(); }))
{
    setWindowTitle(TranslateText("Chart settings"));
    FTitle->setObjectName("edTitle");
    FProblem->setObjectName("lblProblem");

    auto* Layout = new QVBoxLayout(this);
    auto* Form = new QFormLayout;
    Layout->addLayout(Form);
    Form->addRow(TranslateText("&Title"), FTitle);
    auto* Switches = new QHBoxLayout;
    Layout->addLayout(Switches);
    for (QCheckBox* Switch : {FLegend, FInvertX, FInvertY})
        Switches->addWidget(Switch);
    Switches->addStretch();
    Layout->addWidget(CreateCurveList(), 1);
    auto* Axes = new QHBoxLayout;
    Layout->addLayout(Axes);
    for (TCurveSourceBox* Box : {FX, FY}) {
        Axes->addWidget(Box);
        connect(Box, &TCurveSourceBox::Edited, this, &TChartSettingsDialog::TakeCurve);
    }
    auto* Buttons = new QHBoxLayout;
    Layout->addLayout(Buttons);
    Buttons->addWidget(FProblem, 1);
    FOk = AddPushButton(*Buttons, "btnOK", TranslateText("OK"), [this] { accept(); });
    FOk->setDefault(true);
    AddPushButton<TCancelButton>(*Buttons, "btnCancel", TranslateText("Cancel"), [this] { reject(); });

    // The other methods index by the selected row, so there must be a curve from here on.
    if (FGraph.Curves.empty())
        FGraph.Curves.push_back({.Y = TCurveSourceBox::DefaultSource(Project)});
    for (const TCurve& Curve : FGraph.Curves)
        FCurves->addItem(NameOf(Project.DataModel(), Curve));
    // Emits currentRowChanged, which fills the axis boxes through ShowCurve. UpdateState has to
    // wait until both FOk and FRemove exist.
    FCurves->setCurrentRow(0);
    UpdateState();
}

QWidget* TChartSettingsDialog::CreateCurveList()
{
    FCurves->setObjectName("lstCurves");
    FCurves->setItemDelegate(new TMarkupDelegate(FCurves));
    connect(FCurves, &QListWidget::currentRowChanged, this, &TChartSettingsDialog::ShowCurve);
    auto* Group = new QGroupBox(TranslateText("&Curves"));
    auto* Row = new QHBoxLayout(Group);
    Row->addWidget(FCurves);
    auto* Buttons = new QVBoxLayout;
    Row->addLayout(Buttons);
    AddPushButton(*Buttons, "btnAddCurve", TranslateText("&Add"), [this] { AddCurve(); });
    FRemove = AddPushButton(*Buttons, "btnRemoveCurve", TranslateText("&Remove"), [this] { RemoveCurve(); });
    Buttons->addStretch();
    return Group;
}

TGraph TChartSettingsDialog::Graph() const
{
    TGraph Result = FGraph;
    // The values are positional and must keep the order of the fields in the settings.
    Result.Settings = {FTitle->text().trimmed(), FLegend->isChecked(), FInvertX->isChecked(),
                       FInvertY->isChecked()};
    return Result;
}

// As a copy of the selected one, which has the right units.
void TChartSettingsDialog::AddCurve()
{
    // The curve goes into FGraph first: selecting the new row runs ShowCurve, which reads it by
    // that index.
    FGraph.Curves.push_back(TCurve(FGraph.Curves.at(FCurves->currentRow())));
    FCurves->addItem(NameOf(FProject.DataModel(), FGraph.Curves.back()));
    FCurves->setCurrentRow(FCurves->count() - 1);
    UpdateState();
}

void TChartSettingsDialog::RemoveCurve()
{
    const int Row = FCurves->currentRow();
    // Taken before the change, as UpdateTitle compares the title with the name that the first
    // point had.
    const QString FormerPoint = FGraph.NameOfFirstPoint();
    FGraph.Curves.erase(FGraph.Curves.begin() + Row);
    UpdateTitle(FormerPoint);
    {
        // FGraph is already one curve shorter, so a row signalled while the list catches up could
        // name the wrong curve. ShowCurve is therefore called directly afterwards. Removing row 2,
        // the last of three, selects row 1.
        const QSignalBlocker Blocker(FCurves);
        delete FCurves->takeItem(Row);
        FCurves->setCurrentRow(std::min(Row, FCurves->count() - 1));
    }
    ShowCurve(FCurves->currentRow());
    UpdateState();
}

void TChartSettingsDialog::ShowCurve(int Index)
{
    if (Index < 0)
        return;
    // SetSource does not emit Edited, so showing a curve does not come back as an edit.
    FX->SetSource(FGraph.Curves.at(Index).X);
    FY->SetSource(FGraph.Curves.at(Index).Y);
}

void TChartSettingsDialog::TakeCurve()
{
    TCurve& Curve = FGraph.Curves.at(FCurves->currentRow());
    const QString FormerPoint = FGraph.NameOfFirstPoint();
    // The former X source is needed below to find the curves that shared it.
    const TCurveSource FormerX = std::exchange(Curve, {FX->Source(), FY->Source()}).X;
    UpdateTitle(FormerPoint);
    // An axis has one unit. So where one curve is drawn over the time, those that shared its axis follow.
    if (Curve.X.Variable() && !HaveCommonUnits(FProject.DataModel(), FGraph.Curves))
        for (TCurve& Other : FGraph.Curves)
            if (Other.X == FormerX)
                Other.X = Curve.X;
    // All rows are renamed, since the loop above can have changed the X source of other curves
    // too.
    for (int Row = 0; Row < FCurves->count(); ++Row)
        FCurves->item(Row)->setText(NameOf(FProject.DataModel(), FGraph.Curves[Row]));
    UpdateState();
}

// A title that names the first point follows it.
void TChartSettingsDialog::UpdateTitle(const QString& FormerPoint)
{
    if (FTitle->text().trimmed() == FormerPoint)
        FTitle->setText(FGraph.NameOfFirstPoint());
}

void TChartSettingsDialog::UpdateState()
{
    const bool IsValid = HaveCommonUnits(FProject.DataModel(), FGraph.Curves);
    FProblem->setText(IsValid ? QString()
                              : TranslateText("All curves must have the same unit on each axis."));
    FOk->setEnabled(IsValid);
    // Keeps at least one curve, which AddCurve, RemoveCurve and TakeCurve need for a current row.
    FRemove->setEnabled(FGraph.NrCurves() > 1);
}
