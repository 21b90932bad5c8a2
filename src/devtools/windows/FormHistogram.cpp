/*
 * Draws the distribution of a list of numbers as a bar chart, plain or cumulative. The constructor
 * gives the chart a single bar series. New values, another number of bins and the check box all
 * lead to UpdateBars, which counts the stored values afresh and refills that series.
 */
#include "devtools/windows/FormHistogram.h"

#include "core/text/Translate.h"
#include "devtools/Histogram.h"
#include "devtools/windows/ChartOptionsDialog.h"
#include "widgets/PushButtons.h"
#include "widgets/ValueEdit.h"
#include "widgets/chart/SorvikChart.h"

#include <QCheckBox>
#include <QLabel>

TFormHistogram::TFormHistogram(QWidget* Owner)
    : TPlacedDialog(Owner), FChart(new TSorvikChart), FCumulative(new QCheckBox(TranslateText("Cumulative"))),
      FNrBins(new TSvkValueEdit)
{
    setWindowTitle(TranslateText("Histogram"));
    setWindowFlag(Qt::WindowMaximizeButtonHint);
    FChart->setObjectName("Chart1");
    FCumulative->setObjectName("cbCumulative");
    FNrBins->setObjectName("edtNrBins");

    FChart->SetChart({.LeftAxis = {.WholeNumbers = true}, .LegendVisible = false});
    // UpdateBars writes to the first series without checking for it, so this one must exist before
    // any signal or SetValues can reach it.
    FChart->AddBarSeries().Color = QColor(0, 64, 128);
    FNrBins->SetPrecision(0);
    FNrBins->SetRange(5, 1000);
    FNrBins->SetValue(20);
    FNrBins->setMaximumWidth(12 * fontMetrics().averageCharWidth());
    // Connected after the range and the first value are set, so that setting them does not start a
    // count.
    connect(FNrBins, &TSvkValueEdit::ValueChanged, this, &TFormHistogram::UpdateBars);
    connect(FCumulative, &QCheckBox::toggled, this, &TFormHistogram::UpdateBars);

    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(FChart, 1);
    auto* Bottom = new QHBoxLayout;
    Layout->addLayout(Bottom);
    auto* BinsLabel = new QLabel(TranslateText("&Bins"));
    BinsLabel->setBuddy(FNrBins);
    Bottom->addWidget(FCumulative);
    Bottom->addSpacing(12);
    Bottom->addWidget(BinsLabel);
    Bottom->addWidget(FNrBins);
    Bottom->addStretch();
    AddPushButton(*Bottom, "btnOptions", TranslateText("Options"), [this] {
        // An accepted dialog replaces the whole chart description, series included, so its chart
        // must still hold the series that UpdateBars refills.
        if (TChartOptionsDialog Dialog(this, FChart->Chart()); Dialog.exec() == Accepted)
            FChart->SetChart(Dialog.Chart());
    });
    AddPushButton(*Bottom, "btnClose", TranslateText("Close"), [this] { reject(); });
    for (QPushButton* Button : findChildren<QPushButton*>())
        Button->setAutoDefault(false); // Return applies the number of bins
    FinishConstruction();
}

void TFormHistogram::SetValues(std::vector<double> Values)
{
    FValues = std::move(Values);
    UpdateBars();
}

void TFormHistogram::UpdateBars()
{
    const THistogram Histogram(FValues, int(std::lround(FNrBins->Value())), FCumulative->isChecked());
    TChartSeries& Bars = FChart->EditChart().Series.front();
    Bars.BarWidth = Histogram.BinWidth;
    Bars.Points.clear();
    // Each bar stands at the middle of its bin: with a minimum of 10 and a bin width of 2, the
    // first lies at 11 and the second at 13.
    for (std::size_t Bin = 0; Bin < Histogram.Counts.size(); ++Bin)
        Bars.AddXY(Histogram.Min + (double(Bin) + 0.5) * Histogram.BinWidth, Histogram.Counts[Bin]);
}
