#pragma once

#include "widgets/PlacedDialog.h"
#include "widgets/chart/Chart.h"

class QFormLayout;

// Edits the titles and axis limits of a chart, and the colour of its first series.
class TChartOptionsDialog : public TPlacedDialog
{
    Q_OBJECT
public:
    TChartOptionsDialog(QWidget* Owner, TChart Chart);

    const TChart& Chart() const { return FChart; }

private:
    void AddTitle(QFormLayout& Form, const QString& Name, QString& Title);
    void AddLimit(QFormLayout& Form, const QString& Name, const QString& Label, std::optional<double>& Limit);
    QWidget* CreateAxisBox(const QString& Name, const QString& Caption, TChartAxis& Axis);
    QWidget* CreateColorButton(QColor& Color);

    TChart FChart;
};
