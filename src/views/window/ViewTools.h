#pragma once

#include "tools/ManipulatorList.h"
#include "widgets/Commands.h"

class TFrmVisualization;
class TSelectionManager;

// The mouse tools of a plot window, their buttons and the handlers of their events. One of them selects curve
// points; while it is active, the view shows the points that can be selected.
class TViewTools
{
public:
    explicit TViewTools(TFrmVisualization& View) : FView(View), FCommands(ViewWidget()) {}

    // --- Building the list. The order of the tools is that of their buttons.
    // The tool reports camera changes, updates and selections to the view. Unless its OnFinished is replaced,
    // the view returns to the default tool after it, and the result of a cut tool goes to
    // HandleCreateCrossSection. A tool with a dialog gets the view as its owner. The menu items that activate
    // a tool exist in the views that have it.
    template <typename T> T& Add()
    {
        if constexpr (std::constructible_from<T, TVisualizationData&, QWidget&>)
            return static_cast<T&>(Add(std::make_unique<T>(Document(), ViewWidget())));
        else
            return static_cast<T&>(Add(std::make_unique<T>(Document())));
    }
    // The default tool, the camera tools and the zoom tools.
    void AddStartGroup(bool Is3D);
    // Selecting structures by a click and by a rectangle.
    void AddSelectionPair();
    // Hiding soil and structures by a click, and soil by a rectangle.
    void AddVisibilityPair();
    // The vertical, horizontal and free cut of a 3D model, or the line through a 2D one. Returns false, and
    // adds nothing, if the project was opened for a purpose that has no cuts.
    bool AddCutGroup();
    // Once all tools are added.
    void Start();
    // Ends the active tool; no event reaches the view afterwards.
    void Stop();

    TManipulatorList& List() { return FManipulatorList; }
    const QList<QAction*>& Actions() const { return FActions; }
    // Which tools can be chosen, and the state of their buttons.
    void Update();
    // The ruler measures diagrams; those on a plane only when a change of quantity led to them.
    void UpdateRuler(bool IsPlotTypeSwitch);

    // The first tool, or the point selector while points are being selected.
    void SetDefaultManipulator();
    // The same after leaving the selection of curve points, as Esc does.
    void ResetManipulator();
    // Ends the drawing of a vertical cut, for which the camera looks down. For whoever stores the view.
    void ReturnCamera();
    // While a modal dialog is open or the view is inactive, the active tool shows nothing of its own.
    void SetSuspended(bool IsSuspended);

    // --- Selecting curve points
    // Null in a view without one.
    TManipulatorUserIO* PointSelector() const;
    bool IsPointSelectorActive() const;
    // Starts or ends it in all views of the project, which follow its selection manager.
    void SelectCurvePoints(bool IsOn);
    // For a view that becomes the active one: the points that the user picks are of its kind.
    void CollectOwnPoints();

private:
    QWidget& ViewWidget() const;
    TVisualizationData& Document() const;
    TManipulatorUserIO& Add(std::unique_ptr<TManipulatorUserIO> Tool);
    void HandlePlotPanelCameraChange();
    void HandleManipulatorChange();
    void HandleManipulatorFinished(const std::any& Data);
    TSelectionManager& Selection() const;
    void FollowPointSelection();

    TFrmVisualization& FView;
    TManipulatorList FManipulatorList;
    TCommands FCommands;
    QList<QAction*> FActions;
    TEventLink FListChanged, FPointSelectionChanged;
    const TManipulatorBase* FFormerTool = nullptr;
};
