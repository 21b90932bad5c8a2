#pragma once

#include <QSplitter>

class QLabel;
class QToolButton;
class TPlot;
class TSvkDrawPanel;
class TVisualizationData;

// The plot and what surrounds it: rulers at the left and top, the legend at the right, the title below, and
// the model explorer beside them all. The panels paint what the document's drawers hold.
class TViewPanels : public QSplitter
{
    Q_OBJECT
public:
    explicit TViewPanels(TVisualizationData& Document, QWidget* Parent = nullptr);

    TPlot& PlotPanel() const { return *FPlotPanel; }
    // Takes it over.
    void SetModelExplorer(QWidget* Explorer);
    // The picture of the kind of view, beside the title.
    void SetViewIcon(const QString& Name);

    // Shows the panels that the view's flags ask for. A project without a step gets a blank plot and none.
    void UpdatePanelLayout();
    bool ShowsLegend() const;
    // After the scene was updated: repaints the plot, and the panels that depend on what changed.
    void HandleDrawPanels(bool HasAllChanged);
    // Drops every link to the document.
    void Detach();

Q_SIGNALS:
    void RedrawNeeded();
    void LegendDoubleClicked();

protected:
    QSplitterHandle* createHandle() override;
    // A small view folds the explorer and leaves the room to the plot.
    void resizeEvent(QResizeEvent* Event) override;

private:
    QWidget* CreateClientArea();
    void CreateLockButtons();
    QToolButton* CreateLockButton(const QString& Name, const QString& Icon);
    void PaintHorizontalRuler(QPainter& Painter, const QRect& Frame) const;
    void PaintVerticalRuler(QPainter& Painter, const QRect& Frame) const;
    void LegendMouseMove(const QPoint& Position);
    void UpdateLockButtons();
    void UpdateExplorer();

    TVisualizationData* FDocument;
    TPlot* FPlotPanel;
    TSvkDrawPanel *FHorizontalRuler, *FVerticalRuler, *FLegendPanel, *FBottomPanel;
    QLabel* FImgViewType;
    QToolButton *FLockLegend = nullptr, *FUnLockLegend = nullptr; // each shows the present state
    QWidget* FModelExplorer = nullptr;
    bool FIsSmall = true;
    int FExplorerWidth = 0; // that it had, or gets, when the view is large
};
