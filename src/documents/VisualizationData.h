#pragma once

#include "builders/VisualizationBase.h"
#include "core/MulticastEvent.h"
#include "entities/selection/NodeStressPointList.h"
#include "entities/states/VisibilityManager.h"
#include "project/views/VisualizationDataBase.h"
#include "render/gl/OpenGLRenderer.h"
#include "tablekit/filters/Filters.h"
#include "visualization/annotations/PlotAnnotations.h"
#include "visualization/drawers/LegendDrawer.h"
#include "visualization/drawers/RulerDrawer.h"
#include "visualization/drawers/TitleDrawer.h"
#include "visualization/settings/DisplayManager.h"

class TDataModel;

// A plot without its window: what it shows, its camera, its scene and the builder that fills it, its
// renderer, and the drawers of title, legend and rulers. Each kind of plot is a subclass.
//
//   auto Document = TVisualizationDataModel::CreateEmpty(Project);
//   Document->DisplayManager().SetDisplayType(Entry);
//   Document->Initialize();
//   Document->UpdateScene();                          // loads and builds what changed
//   QImage Picture = Document->Renderer().Picture(Size);
//
// All parts exist from construction on and keep their addresses, except the camera after SwitchPlotWorld.
class TVisualizationData : public TVisualizationDataBase
{
public:
    ~TVisualizationData() override;

    // --- Parts
    const TDataModel& DataModel() const;
    TDisplayManager& DisplayManager() const { return *FDisplayManager; }
    TVisibilityManager& VisibilityManager() { return FVisibilityManager; }
    const TVisibilityManager& VisibilityManager() const { return FVisibilityManager; }
    TVisualizationBase& Visualization() const { return *FVisualization; }
    TPlotData& PlotData() { return FPlotData; }
    const TPlotData& PlotData() const { return FPlotData; }
    TPlotWorld& PlotWorld() const { return *FPlotWorld; }
    TPlotOutputSettings& PlotOutputSettings() { return FPlotOutputSettings; }
    TOpenGLRenderer& Renderer() const { return *FRenderer; }
    TPlotAnnotationList& LocalPlotAnnotations() { return FLocalPlotAnnotations; }
    const TPlotAnnotationList& LocalPlotAnnotations() const { return FLocalPlotAnnotations; }
    TPlotAnnotationList& GetGlobalPlotAnnotations() const;
    // Title and legend are up to date after UpdateScene and UpdateDrawers.
    const TTitleDrawer& TitleDrawer() const { return FTitleDrawer; }
    TLegendDrawer& LegendDrawer() { return FLegendDrawer; }
    TRulerDrawer& RulerDrawer() { return FRulerDrawer; }

    // From the coordinates of model and camera to display units.
    double LengthFactor() const;
    // False for a 3D project whose 2D mesh is shown; Is3D is about the project.
    bool Is3DView() const;
    void SwitchPlotWorld(std::unique_ptr<TPlotWorld> NewPlotWorld);
    // Shows the whole model, from the side that suits this kind of plot.
    virtual void ResetView();
    // Back to the former zoom, and at last to the reset view.
    void ZoomOut();
    // While set, the title names the step.
    bool Animation() const { return FAnimation; }
    void SetAnimation(bool Value) { FAnimation = Value; }

    // --- Keeping it up to date
    // After a change of the quantity or plot type. The scene follows at the next UpdateScene.
    void Initialize() override;
    // After a change of step or units.
    void ReInitialize() override;
    // Loads and rebuilds what changed, then updates the drawers. Never call it from a paint event.
    void UpdateScene();
    // Hands the current unit, legend, length scale and title to the drawers. Cheap.
    void UpdateDrawers();
    // Gives a legend the length scale of a plot that shows View in this many pixels of height.
    void SetLengthScale(TLegendDrawer& Legend, const TRRect& View, int Height) const;
    // Passes the size of the model and of its smallest element to camera and renderer.
    void UpdatePlotSettings();

    // --- Texts, as markup
    // The whole title: also what the view leaves out.
    TTitleTextArray TitleText() const;
    virtual TTitleTextArray DetermineTitleText() const;
    QStringList LeftOut() const final;
    // " (scaled up 50.0 times)" and the like, for the end of the first title line.
    QString GetScaleText() const;
    virtual QString GetUnitText() const;
    // " (Element 12 at Node 345)"; a number of -1 is left out.
    QString GetMinMaxLocationText(int ElementNo, int PointNo) const;

    // In 3D the faces of the soil are hidden while the stress points inside are shown.
    void ToggleStressPoints();
    // For a picture that must not depend on what the user has switched for his windows.
    void ForgetChoices();

    // --- Queries
    // The filters that suit what is shown now. They refer to this document.
    virtual TFilterList GetFilters() { return {}; }
    // Shows what filters have hidden, and nothing else.
    void ShowAllFiltered();
    // True in them is how soil elements and structures start: visible always, or while they are active.
    TStateAccessor& DefaultStatesOf(TEntityKind Kind);
    // The values that the view shows.
    std::vector<double> GetValues() const;
    // The elements of the loaded step that a view of a part can show, hidden or not; nullopt: all.
    virtual std::optional<std::vector<int>> SoilInView() const { return {}; }
    // Candidates for curve points, nearest first. Point is in storage units.
    virtual std::vector<TNodeStressPoint> GetClosestNodesandStressPoints(const TSvkPoint& Point) const;

    void SaveToXML(QXmlStreamWriter& Writer) const override;
    void LoadFromXML(const TXmlNode& Root) override;
    bool HasOwnWorkBeside(const TXmlNode& Stored) const override;

protected:
    // The subclass's constructor makes a builder from BuilderParts and calls SetVisualization.
    TVisualizationData(TOutputProjectManager& ProjectManager,
                       std::unique_ptr<TDisplayManager> DisplayManager);
    TViewParts BuilderParts();
    void SetVisualization(std::unique_ptr<TVisualizationBase> Visualization);

    // "Calculation results, Plate, Safety (7/23), Bending moments M"; empty parts are left out. Title is
    // markup.
    QString DescriptionOf(const QString& Title, const QString& Subject = {}) const;
    // The parts of the model that the user has hidden, or not chosen; markup.
    virtual QStringList HiddenParts() const;
    // Whether "Use result smoothing" changes the values that the view shows. Unless overridden, they are
    // those of the soil.
    virtual bool CanBeSmoothed() const;
    // The connectivity plot.
    bool ShowsNoQuantity() const;
    // "Maximum value = 1.234 m (Element 1 at Node 2)", then the minimum.
    std::array<QString, 2> ExtremesText(const TDisplayedRange& Range) const;

private:
    void InitializeDefaultVisibilities();
    void VisibleSelectionChanged();
    bool ShowsStressPointsInside() const;
    void HideSoilForStressPoints();
    void UpdateFilters();

    std::unique_ptr<TDisplayManager> FDisplayManager;
    TVisibilityManager FVisibilityManager;
    TPlotAnnotationList FLocalPlotAnnotations;
    TTitleDrawer FTitleDrawer;
    TLegendDrawer FLegendDrawer;
    TRulerDrawer FRulerDrawer;
    bool FAnimation = false;

    TPlotData FPlotData;
    std::unique_ptr<TPlotWorld> FPlotWorld;
    TPlotOutputSettings FPlotOutputSettings;
    std::unique_ptr<TOpenGLRenderer> FRenderer;
    std::unique_ptr<TVisualizationBase> FVisualization;
    TEventLink FStateChanged, FStepChanged, FRangeFound, FSceneBuilt;
};
