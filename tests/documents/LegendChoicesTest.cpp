// What the user typed for colours, arrows and smoothing outlives everything that he did not type it for.

#include "ModelView.h"
#include "project/views/StoredView.h"
#include "project/views/ViewKind.h"
#include "project/views/VisualizationDataManager.h"

namespace {

// In metres, whatever is on display.
struct TChoices
{
    double Min, Max;
    int Intervals;
    double IsoValue;
    bool IsSmoothed;
    TScalingType Scaling;
    double ScaleFactor;

    // Takes a snapshot of the choices, so that later changes to the document don't alter it.
    explicit TChoices(const TVisualizationData& Document)
    {
        const TDisplayManager& Display = Document.DisplayManager();
        const TLegendData& Legend = Display.LegendData();
        // The legend holds lengths in the unit on display. With millimetres a minimum of -250 is
        // divided by 1000 and gives -0.25, the same as in metres. The number of intervals and the
        // scale factor are compared as they are.
        const double Metre = Document.LengthFactor();
        Min = Legend.MinValue() / Metre;
        Max = Legend.MaxValue() / Metre;
        Intervals = Legend.NumberIntervals();
        IsoValue = Legend.IsoValue() / Metre;
        IsSmoothed = Display.SmoothMode;
        Scaling = Display.GetScaleType();
        ScaleFactor = Display.GetScaleFactor();
    }
    // Compares doubles exactly, and takes in any field added later.
    bool operator==(const TChoices&) const = default;
};

void Redraw(TVisualizationData& Document)
{
    Document.ReInitialize();
    Document.UpdateScene();
}

void SetLengthUnit(TOutputProjectManager& Project, const char* Name)
{
    // The unit is set first, since DisplayUnitsChanged tells the project of a change already made.
    Project.DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, Name);
    Project.DisplayUnitsChanged();
}

} // namespace

TEST(LegendChoices, StayUntilTheUserChoosesOthers)
{
    TVisualizationDataManager::Register(TViewKind::Model,
                                        TVisualizationDataBaseClass::Of<TVisualizationDataModel>());
    TView View(skFooting);
    View.Show(ctUy);
    // Exact in metres and in millimetres.
    View.Display.LegendData().SetManual(-0.25, 0.125, 6);
    View.Display.LegendData().SetIsoValue(-0.0625);
    View.Display.SmoothMode = false;
    View.Display.SetScalingType(stManualScaling);
    View.Display.SetManualScaleFactor(7);
    const TChoices Typed(View.Document);
    // Makes sure that the legend took the typed range unrounded; otherwise the comparisons below
    // would only show that a wrong range stays the same.
    ASSERT_EQ(std::tuple(Typed.Min, Typed.Max, Typed.Intervals), std::tuple(-0.25, 0.125, 6));

    TOutputProjectManager& Project = *View.Project;
    // The events build on each other: they run in this order on one view, and the millimetres stay
    // for all that follow. An ASSERT in a lambda leaves only that lambda, so the loop still goes
    // on to the comparison.
    const std::pair<const char*, std::function<void()>> Events[] = {
        {"the initial phase", [&] { ASSERT_EQ(Project.SetPhase(0), ceNone); }},
        {"another phase", [&] { ASSERT_EQ(Project.SetPhase(1), ceNone); }},
        {"hidden soil", [&] { View.Document.DeleteSoilElementCluster(1); }},
        {"other units", [&] { SetLengthUnit(Project, "mm"); }},
        {"a gradient for a while",
         [&] {
             View.Display.SetPlotType(ptGradient);
             // The gradient has to be drawn once before the shadings return, or the switch would
             // leave no trace to test.
             View.Document.UpdateScene();
             View.Display.SetPlotType(ptShadings);
         }},
        {"the last phase",
         [&] { ASSERT_EQ(Project.SetStep(View.Project->ExistingSteps().back().Step), ceNone); }}};
    for (const auto& [Name, Happen] : Events) {
        SCOPED_TRACE(Name);
        Happen();
        Redraw(View.Document);
        const TChoices Now(View.Document);
        EXPECT_TRUE(Now == Typed) << Now.Min << " to " << Now.Max;
    }

    // Another view, and the next morning; the units are millimetres here, but metres there.
    const auto NextMorning = Open(skFooting);
    TVisualizationDataModel Beside(Project, &View.Display, nullptr);
    // Stored while the project is in millimetres, then opened both in this project and in a fresh
    // one, so the typed range must survive the change of unit.
    const TStoredView Stored(View.Document, "", false);
    const auto Here = Stored.CreateDocument(Project), Later = Stored.CreateDocument(*NextMorning);
    for (TVisualizationDataBase* Copy :
         {static_cast<TVisualizationDataBase*>(&Beside), Here.get(), Later.get()}) {
        // The cast to a reference throws if a stored view comes back as another type of document.
        auto& Document = dynamic_cast<TVisualizationData&>(*Copy);
        Redraw(Document);
        EXPECT_TRUE(TChoices(Document) == Typed) << (Copy == &Beside ? "another view" : "a stored view");
    }

    // Another project shows the same quantity, afresh.
    const auto Other = Open(skTank);
    // It gets the same display as the view beside the first one, but a different project: the
    // quantity is taken over, while range and scaling return to automatic.
    TVisualizationDataModel Elsewhere(*Other, &View.Display, nullptr);
    Redraw(Elsewhere);
    EXPECT_EQ(Elsewhere.DisplayManager().Quantity(), ctUy);
    EXPECT_TRUE(Elsewhere.DisplayManager().LegendData().AutoScale());
    EXPECT_EQ(Elsewhere.DisplayManager().GetScaleType(), stAutoScaling);
}

TEST(LegendChoices, EndWithTheQuantityThatTheyWereTypedFor)
{
    TView View(skFooting);
    View.Show(ctUy);
    // Taken before anything is typed, as the state to which the view must return.
    const TChoices Automatic(View.Document);
    View.Display.LegendData().SetManual(-0.25, 0.125, 6);
    View.Display.LegendData().SetIsoValue(-0.0625);
    View.Show(ctUx);
    EXPECT_TRUE(View.Display.LegendData().AutoScale());
    View.Show(ctUy);
    // Going back to the first quantity must not bring back the typed range or iso value.
    EXPECT_TRUE(TChoices(View.Document) == Automatic);
}
