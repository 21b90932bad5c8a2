#pragma once

#include "entities/selection/NodeStressPointList.h"
#include "model/LostPlaces.h"
#include "storage/project/XmlListFile.h"
#include "storage/quantities/ContourTypes.h"

class TCurveReader;
class TGraph;
class TGraphList;
class TProjectManager;

// The curve points (".NSL") and the saved charts of one project. It knows no window: the main window follows
// its events.
class TCurvesManager
{
public:
    explicit TCurvesManager(const TProjectManager& Project);
    ~TCurvesManager();

    // Loads the points, once the model is there, and adds those that were chosen before the calculation if
    // their files are newer. Returns false for a damaged file; the points before the damage are listed.
    [[nodiscard]] bool InitializeProject();
    // Saves the points that the user has added and removed since; see TXmlListFile::PrepareSave.
    std::function<void()> PrepareSave(const QString& Folder);

    // --- Curve points
    TNodeStressPointList& NodeStressPointList() { return FNodeStressPointList; }
    const TNodeStressPointList& NodeStressPointList() const { return FNodeStressPointList; }
    // A mouse tool hands the world point of a double click to the windows that search for points near it.
    TMulticastEvent<const TSvkPoint&> OnSelectPoint;
    // Those of the file that the model has no place for any more.
    const TLostItems& LostPoints() const { return FLostPoints; }
    void DeleteLostPoints();

    // --- Charts
    // Whether the quantity has one number per step at this kind of point. False for whole elements.
    bool CanCreateChartForDisplayType(TContourType Quantity, TNSPType Kind) const;
    // Makes the point a curve point and fires OnChartCreated with a chart of the quantity there, over the
    // step. IsSmoothed says whether the view smooths it.
    void CreateChartFromDisplaytype(const TNodeStressPoint& Point, TContourType Quantity,
                                    TResultParameter Parameter = {}, bool IsSmoothed = true);
    // A new chart wants a window. It is not in the list until it is saved.
    TMulticastEvent<const TGraph&> OnChartCreated;

    // The saved charts, loaded on first use; a damaged file is reported through OnProblem.
    TGraphList& PrepareGraphs();
    // Loads them now if they were out of reach at their first use.
    void LoadWaitingGraphs();
    TMulticastEvent<> OnGraphsChanged;
    // Reads the values of curves. It is created on first use, and kept for the model that it has loaded.
    TCurveReader& Reader();
    TMulticastEvent<const QString&> OnProblem;

private:
    // As they stand in the file.
    std::vector<QByteArray> Items() const;
    void LoadGraphs();

    const TProjectManager& FProject;
    TNodeStressPointList FNodeStressPointList;
    TLostItems FLostPoints;
    std::vector<QByteArray> FUnknownPoints; // stay in the file
    TXmlListFile FFile{"NodeStressPointList"};
    std::unique_ptr<TGraphList> FGraphList;
    bool FAreGraphsWaiting = false;
    TEventLink FGraphsChanged;
    std::unique_ptr<TCurveReader> FReader;
};
