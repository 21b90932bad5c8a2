#pragma once

#include "core/MulticastEvent.h"
#include "curves/Graph.h"

#include <QDialog>

class QCheckBox;
class QLabel;
class QLineEdit;
class QListWidget;
class TCurveSourceBox;
class TOutputProjectManager;

// The title, the switches and the curves of a chart. A chart without curves gets a first one. The dialog is
// cancelled when the project closes.
class TChartSettingsDialog : public QDialog
{
    Q_OBJECT
public:
    TChartSettingsDialog(QWidget* Parent, TOutputProjectManager& Project, TGraph Graph);

    TGraph Graph() const;

private:
    QWidget* CreateCurveList();
    void AddCurve();
    void RemoveCurve();
    void ShowCurve(int Index);
    void TakeCurve();
    void UpdateTitle(const QString& FormerPoint);
    void UpdateState();

    TOutputProjectManager& FProject;
    TGraph FGraph;
    QLineEdit* FTitle;
    QCheckBox *FLegend, *FInvertX, *FInvertY;
    QListWidget* FCurves;
    TCurveSourceBox *FX, *FY;
    QLabel* FProblem;
    QPushButton *FRemove = nullptr, *FOk = nullptr;
    TEventLink FProjectClosing;
};
