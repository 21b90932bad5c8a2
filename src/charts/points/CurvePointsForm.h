#pragma once

#include "core/MulticastEvent.h"
#include "entities/selection/NodeStressPoint.h"

#include <QDialog>

class QBoxLayout;
class QGroupBox;
class QLabel;
class QListWidget;
class TOutputProjectManager;
class TSvkValueEdit;

// A modeless window with the selected points of a project, and a search for the points near a place. Before a
// calculation they are the points for the kernel, afterwards the curve points.
class TCurvePointsForm : public QDialog
{
    Q_OBJECT
public:
    // Nearest first. The point is in storage units.
    using TClosestPointsFunc = std::function<std::vector<TNodeStressPoint>(const TSvkPoint&)>;

    TOutputProjectManager* ProjectManager() const { return FProjectManager; }
    // Null for none. The window hides and lets go of a project that closes.
    void UpdateProject(TOutputProjectManager* ProjectManager);
    // Without a function the search is disabled.
    void SetGetClosestNodesandStressPointsFunc(TClosestPointsFunc Function);
    // Searches near a point in storage units.
    void SetSelectPoint(const TSvkPoint& Point);
    void SelectionChanged();

protected:
    TCurvePointsForm(QWidget* Parent, const QString& Title);

    // Another project is shown now, or none.
    virtual void ProjectChanged() {}
    void hideEvent(QHideEvent* Event) override;

    QBoxLayout* FColumns; // the points, then the search
    std::vector<TEventLink> FProjectLinks;

private:
    QWidget* CreatePointList();
    QWidget* CreateSearch();
    bool IsBeforeCalculation() const;
    double LengthFactor() const;
    void ShowUnits();
    void Search(const TSvkPoint& Point);
    void SearchTypedPoint();
    void Select(const TNodeStressPoint& Point, bool IsSelected);
    void DeleteMarkedPoints();

    TOutputProjectManager* FProjectManager = nullptr;
    TClosestPointsFunc FGetClosestPoints;
    std::vector<TNodeStressPoint> FSelected, FFound;
    std::optional<TSvkPoint> FSearched; // the place that FFound is near
    QListWidget *FSelectedList, *FFoundList;
    QPushButton *FDelete = nullptr, *FFind = nullptr;
    QGroupBox* FSearch = nullptr;
    std::array<TSvkValueEdit*, 3> FCoords{};
    std::array<QLabel*, 3> FCoordLabels{};
};

// Chooses points while the mouse tool for them is active.
class TFormSelectPoints final : public TCurvePointsForm
{
    Q_OBJECT
public:
    explicit TFormSelectPoints(QWidget* Parent);
};
