#pragma once

#include <QPointer>
#include <QToolBar>

class QComboBox;

// The plot types that the active view offers, as a list and as buttons. Both trigger the view's own actions.
class TPlotTypeBar : public QToolBar
{
    Q_OBJECT
public:
    explicit TPlotTypeBar(QWidget* Parent = nullptr);

    // See TFrmMDIViewBase::PlotTypeActions.
    void ShowPlotTypes(const QList<QAction*>& Actions);

Q_SIGNALS:
    void PlotTypeChosen();

private:
    void Choose(int PlotType);
    void UpdateCheckMarks();

    QComboBox* FPlotTypes;
    std::vector<QAction*> FPlotTypeButtons; // by plot type
    std::vector<QPointer<QAction>> FOfView; // by plot type; null where the view does not offer it
};
