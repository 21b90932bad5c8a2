/*
 * Sets up a view of a sample project without a document, so that tests can drive a builder
 * directly. TTestParts opens the project at its last step, connects settings, visibility, camera
 * and renderer to it and follows its changes of step. TBuilderView adds the builder and the calls
 * that choose a quantity and rebuild the scene. The members refer to one another, so the order of
 * their declaration matters.
 */
#pragma once

#include "builders/VisualizationBase.h"
#include "catalogue/ReportCatalogue.h"
#include "entities/selection/SelectionManager.h"
#include "project/OpenCuts.h"
#include "project/OutputProjectManager.h"
#include "render/gl/OpenGLRenderer.h"
#include "tests/support/OpenedSample.h"
#include "visualization/annotations/PlotAnnotations.h"
#include "visualization/settings/DisplayManagerModel.h"

// The geometry flags that a view shows, to be edited like a set.
class TShownFlags
{
public:
    explicit TShownFlags(TFlagManager& Manager) : FManager(Manager) {}
    TShownFlags(const TShownFlags&) = delete;

    operator const TGeometryFlagSet&() const { return FManager.GeometryFlags(); }
    TShownFlags& operator=(const TGeometryFlagSet& Flags)
    {
        FManager.SetGeometryFlags(Flags);
        return *this;
    }
    // Changes a copy and sets it as a whole, because the conversion gives const access only.
    TShownFlags& Include(TGeometryFlag Flag) { return *this = TGeometryFlagSet(*this).Include(Flag); }
    TShownFlags& Exclude(TGeometryFlag Flag) { return *this = TGeometryFlagSet(*this).Exclude(Flag); }

private:
    // Not owned; it must outlive this object.
    TFlagManager& FManager;
};

// A sample at its last step, and the parts of a view of it that a document would own. Nodes and stress points
// are hidden.
struct TTestParts
{
    // Members are built in the order of their declaration, not of this list. Drawn and Project
    // come first because Open() uses both; it initializes the project while Display is built,
    // before MakeCamera() asks for its dimension. Renderer comes after the scene, camera and
    // output whose addresses it takes.
    explicit TTestParts(TSampleKind Kind, const QString& FileName = {})
        : Drawn(Kind), Project(FileName.isEmpty() ? SampleFile(Kind) : FileName, catCalculationResults),
          Display(nullptr, nullptr, Open()), Camera(MakeCamera()),
          Renderer({&Scene, Camera.get(), &Output, &Project.RenderSettings(),
                    [this](int Index) { return ToTColor(Project.ColorManager().Color(Index)); }})
    {
        Display.SetPlotTypes();
        Output.SmallestElement = Model().GenInfo.SmallestElem;
        Visibility.Initialize(&Project.Model());
        Visibility.Visibilities.SetStateByClass(TEntityClass::NodeGroupEntity, false);
        Visibility.Visibilities.SetStateByClass(TEntityClass::StressPointGroupEntity, false);
        FStepChanged = Project.OnStepChanged.AddHandler([this](int, int) {
            Visibility.OnStepChanged();
            Display.UpdateLoads(Model().MaximumLoads);
        });
    }

    const TDataModel& Model() const { return Project.DataModel(); }
    TClosedForm Exact() const { return {Drawn, Project.Step()}; }
    TViewParts Parts() { return {Display, Visibility, Annotations, Output, Renderer}; }
    template <typename TRec> const std::deque<TRec>& Records(TPlotRecLayer Layer) const
    {
        return Scene.Layer(Layer).Records<TRec>();
    }

    const TSampleModel Drawn;
    TOutputProjectManager Project;
    TDisplayManagerModel Display;
    TVisibilityManager Visibility;
    TPlotAnnotationList Annotations;
    TPlotData Scene;
    TPlotOutputSettings Output;
    std::unique_ptr<TPlotWorld> Camera;
    TOpenGLRenderer Renderer;

private:
    TDisplayManProjectData Open()
    {
        // Runs inside the constructor's initializers, where an exception is the way to report that
        // the project has not opened.
        if (!Project.InitializeProject(Drawn.LastStep()))
            throw std::runtime_error(Project.Problems().toStdString());
        return TDisplayManager::FillDisplayManProjectData(Project.ResultData());
    }
    std::unique_ptr<TPlotWorld> MakeCamera() const
    {
        // In 2D the vertical axis makes no difference to the choice; IsYUP decides between the 3D
        // cameras alone.
        if (!Project.Is3D())
            return std::make_unique<TPlotWorld2D>();
        if (Model().GenInfo.IsYUP)
            return std::make_unique<TPlotWorldGimbleLock>();
        return std::make_unique<TPlotWorldGimbleLockZTop>();
    }

    // Declared last and so destroyed first, before the members that its handler uses.
    TEventLink FStepChanged;
};

// The same with a builder.
template <typename TBuilder> struct TBuilderView : TTestParts
{
    using TTestParts::TTestParts;

    // These rebuild the scene. With ptNone the quantity keeps its default plot type.
    void Show(const TReportInformation& Entry, TPlotType PlotType = ptNone)
    {
        // The order matters: the entry, then the plot types for it, then the type that the test
        // asks for, which a later SetPlotTypes() could replace.
        Display.SetDisplayType(Entry);
        Display.SetPlotTypes();
        if (PlotType != ptNone)
            Display.SetPlotType(PlotType);
        Rebuild();
    }
    void Show(TFixedReportInformation Entry, TPlotType PlotType = ptNone)
    {
        Show(ReportCatalogue()[Entry], PlotType);
    }
    void Show(TContourType Quantity, TPlotType PlotType = ptNone)
    {
        // The quantity must have an entry for otImage, as the result is dereferenced.
        Show(*ReportCatalogue().FindInformationOfContourType(otImage, Quantity), PlotType);
    }
    // This does not force a new surface: after a change that leaves the surface as it is, the
    // former one stays.
    void Rebuild()
    {
        Builder.Initialize();
        Builder.UpdateScene();
    }
    // Of the whole model.
    QImage Picture(const QSize& Size = {1000, 700})
    {
        // The size goes first, so that the zoom is reset for the shape of this picture.
        Camera->SetDrawingSize(Size.width(), Size.height());
        Camera->ResetZoom();
        return Renderer.Picture(Size);
    }

    // Built after the whole base, whose parts it is given, and destroyed before them.
    TBuilder Builder{Project, Parts()};
};
