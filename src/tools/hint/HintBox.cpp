/*
 * Lays out the tree above the chart and fills both from one THitInformation, whose page and
 * diagram are moved out of it. The chart comes and goes through SetChartShown alone, which also
 * changes the height of the window.
 */
#include "tools/hint/HintBox.h"

#include "core/text/Translate.h"
#include "tools/hint/HitInformation.h"
#include "widgets/FormPosition.h"
#include "widgets/chart/SorvikChart.h"
#include "widgets/tree/InfoTree.h"

#include <QVBoxLayout>

TFormHintBox::TFormHintBox(QWidget* Owner)
    : TPlacedDialog(Owner, Qt::Tool), FTree(new TInfoTree), FChart(new TSorvikChart)
{
    setWindowTitle(TranslateText("Hint box"));
    setAttribute(Qt::WA_ShowWithoutActivating);
    FTree->setObjectName("TreeMain");
    FChart->setObjectName("pnlChart");
    FChart->setFixedHeight(14 * fontMetrics().height());
    FChart->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    auto* Layout = new QVBoxLayout(this);
    Layout->setContentsMargins({});
    Layout->setSpacing(0);
    Layout->addWidget(FTree, 1);
    Layout->addWidget(FChart);
    SetStartSize(*this, 56, 40);
    FinishConstruction();
    SetChartShown(false);
}

void TFormHintBox::ShowHitInformation(THitInformation Information)
{
    FTree->SetRoot(std::move(Information.Page));
    SetChartShown(Information.MohrDiagram.has_value());
    FChart->SetChart(std::move(Information.MohrDiagram).value_or(TChart()));
}

void TFormHintBox::SetChartShown(bool IsShown)
{
    // isVisibleTo also answers while the box itself is hidden, when isVisible would be false.
    // Without this return, a second call with the same value would change the height again.
    if (FChart->isVisibleTo(this) == IsShown)
        return;
    // Read before the layout can change it. With a chart of 224 pixels, a box of 600 shrinks to
    // 376 and later grows back to 600.
    const int Height = height() + (IsShown ? 1 : -1) * FChart->minimumHeight();
    FChart->setVisible(IsShown);
    layout()->activate(); // the least height changes with it
    resize(width(), Height);
}

// The stored size always includes the chart.
void TFormHintBox::hideEvent(QHideEvent* Event)
{
    const bool WasShown = FChart->isVisibleTo(this);
    SetChartShown(true);
    TPlacedDialog::hideEvent(Event);
    SetChartShown(WasShown);
}
