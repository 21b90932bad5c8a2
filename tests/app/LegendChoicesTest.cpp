// What the user typed for his colours, arrows and smoothing outlives everything that he did not type it for.

#include "PlotWindowFixture.h"
#include "documents/VisualizationDataModel.h"
#include "project/OutputProjectManager.h"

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

    explicit TChoices(const TDisplayManager& Display, double Unit)
        : Min(Display.LegendData().MinValue() / Unit), Max(Display.LegendData().MaxValue() / Unit),
          Intervals(Display.LegendData().NumberIntervals()), IsoValue(Display.LegendData().IsoValue() / Unit),
          IsSmoothed(Display.SmoothMode), Scaling(Display.GetScaleType()),
          ScaleFactor(Display.GetScaleFactor())
    {
    }
    bool operator==(const TChoices&) const = default;
};

class LegendChoices : public TPlotWindowFixture
{
protected:
    TOutputProjectManager& Project() const { return View().ProjectManager(); }
    TChoices Choices() const { return TChoices(Display(), LengthUnit()); }
    double LengthUnit() const { return Project().DataModel().GenInfo.GetConversionFactor(utDistance); }
    void SetLengthUnit(const char* Name) const
    {
        Project().DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, Name);
        Project().DisplayUnitsChanged();
        Settle();
    }
    void ShowSettlement() const
    {
        Send("switchresulttype " + IdentifierOf(ctUy));
        Settle();
    }
};

} // namespace

TEST_F(LegendChoices, StayUntilTheUserChoosesOthers)
{
    Show(skFooting);
    ShowSettlement();
    // Exact in metres and in millimetres.
    Display().LegendData().SetManual(-0.25, 0.125, 6);
    Display().LegendData().SetIsoValue(-0.0625);
    Display().SmoothMode = false;
    Display().SetScalingType(stManualScaling);
    Display().SetManualScaleFactor(7);
    View().Redraw(vcmAllChanged);
    Settle();
    const TChoices Typed = Choices();
    ASSERT_EQ(std::tuple(Typed.Min, Typed.Max, Typed.Intervals), std::tuple(-0.25, 0.125, 6));

    const std::pair<const char*, std::function<void()>> Events[] = {
        {"the step before", [&] { Press(Qt::Key_PageUp, Qt::ControlModifier); }},
        {"the initial phase", [&] { Project().SetPhase(0); }},
        {"hidden soil",
         [&] { dynamic_cast<TVisualizationDataModel&>(View().Document()).DeleteSoilElementCluster(1); }},
        {"other units", [&] { SetLengthUnit("mm"); }},
        {"another view", [&] { Run("mnuDuplicateModelView"); }},
        {"another plot type", [&] { Send("SWITCHPLOTTYPE ptGradient"), Send("SWITCHPLOTTYPE ptShadings"); }},
        {"saved and reopened in other units",
         [&] {
             View().SaveView(false);
             SetLengthUnit("m");
             const auto& Stored = Project().StoredViewList();
             ASSERT_TRUE(Form.ViewFactory().AddFromStoredView(Project(), Stored.GetStoredViews(0)));
         }},
        {"the last phase", [&] { Project().SetPhase(Project().PhaseList().Count() - 1); }}};
    for (const auto& [Name, Happen] : Events) {
        SCOPED_TRACE(Name);
        Happen();
        Settle();
        EXPECT_TRUE(Choices() == Typed) << Choices().Min << " to " << Choices().Max;
    }

    // Another project starts afresh, and leaves this one alone.
    const TFrmVisualization& First = View();
    Show(skTank);
    ShowSettlement();
    EXPECT_TRUE(Display().LegendData().AutoScale());
    EXPECT_EQ(Display().GetScaleType(), stAutoScaling);
    EXPECT_TRUE(TChoices(First.Document().DisplayManager(), 1) == Typed);
}

TEST_F(LegendChoices, EndWithTheQuantityThatTheyWereTypedFor)
{
    Show(skFooting);
    ShowSettlement();
    const TChoices Automatic = Choices();
    Display().LegendData().SetManual(-0.25, 0.125, 6);
    Send("switchresulttype " + IdentifierOf(ctUx));
    Settle();
    EXPECT_TRUE(Display().LegendData().AutoScale());
    ShowSettlement();
    EXPECT_TRUE(Choices() == Automatic);
}
