#pragma once

#include "render/ProgressFuncs.h"

#include <QWidget>

class QLabel;
class QProgressBar;
class TVisualizationData;

// The line below a plot: progress, the position of the mouse, the kind of analysis or the viewpoint, and what
// lies under the mouse. Coordinates are in display units.
class TViewStatusBar : public QWidget
{
    Q_OBJECT
public:
    explicit TViewStatusBar(QWidget* Parent = nullptr);

    // For the renderer.
    TProgressFuncs& ProgressFuncs() { return FProgressFuncs; }

    // Picks at a pixel of the plot.
    void ShowMousePosition(TVisualizationData& Document, const QPoint& Pixel);
    void ClearMousePosition();
    // The camera position of a 3D project, or the analysis type of a 2D one. Before it what the view leaves
    // out, if its title is hidden.
    void ShowViewpointStatus(const TVisualizationData& Document);

Q_SIGNALS:
    void Clicked();

protected:
    void paintEvent(QPaintEvent* Event) override;
    void mousePressEvent(QMouseEvent* Event) override;

private:
    QLabel* AddPanel(const QString& Name, int Stretch);
    void ShowMousePositionOnPlane(TVisualizationData& Document, const QPoint& Pixel);
    void StartProgress(int Max, const QString& Description);
    void EndProgress();

    QProgressBar* FProgressBar;
    QLabel* FPosition;
    QLabel* FViewpoint;
    QLabel* FItem;
    TProgressFuncs FProgressFuncs;
};
