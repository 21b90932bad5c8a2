#pragma once

#include "charts/documents/ChartDocument.h"
#include "widgets/Commands.h"
#include "windows/MDIViewBase.h"

#include <QMenu>

class QLabel;
class TSorvikChart;

// What the windows of all chart documents share: zoom, table, print, copy and export.
class TChartWindow : public TFrmMDIViewBase
{
    Q_OBJECT
public:
    void Initialize() override;
    TSorvikChart& ChartWidget() const { return *FChart; }

    std::vector<TPlacedMenu> Menus() const override { return {{mpView, FViewMenu}}; }
    QList<QAction*> ToolBarActions() const override { return FToolBarActions; }
    void ReInitializeDisplay() override;
    void UnitsChanged(const TUnitConverter& OldUnits, const TUnitConverter& NewUnits) override;

    bool CanPrintDisplay(TCopyDestination Destination) const override;
    TViewPrintOptions PrintOptions() const override;
    void PrintDisplay(TCopyDestination Destination, const TPrintRecord& PrintRecord) override;
    QImage PlotToGraphic(const TPrintRecord& PrintRecord) override;

protected:
    TChartWindow(TViewHost& Host, std::unique_ptr<TChartDocument> Document);

    TChartDocument& Document() const;
    // Reads the values.
    void ReadValues();
    // Names the files that could not be read, when the user has just asked for their values. Later, the note
    // under the chart says how many there are.
    void WarnOfMissingSteps();
    // Both show the document's chart; the first one unzoomed.
    void ShowChart();
    void UpdateChart();
    void UpdateCaption();
    void ShowNote();
    // A line under the chart; empty for none.
    virtual QString Note() const;
    // Adds it to the View menu and to the tool bar.
    void AddCommand(TCommand Command);
    // The end of the View menu.
    void AddHostCommands();

    TCommands FCommands{*this};
    QMenu* FViewMenu;

private:
    std::optional<TChartView> Zoom() const;
    TPrintRecord WithOwnLayout(TPrintRecord Record) const;

    TSorvikChart* FChart;
    QLabel* FNote;
    QList<QAction*> FToolBarActions;
};
