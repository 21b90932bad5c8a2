/*
 * Drives the plot window like a user and checks that display choices survive what comes after
 * them. The first test crosses each set of switches with each event on freshly opened projects,
 * and compares the flags read before and after the event. The others follow a user's scan line,
 * the visibility of nodes during point selection, and the windows that belong to that selection.
 * Most steps go through the active view, so a test that needs an earlier view again must take a
 * reference to it before another one becomes active.
 */
#include "PlotWindowFixture.h"
#include "catalogue/ReportCatalogue.h"
#include "charts/points/ChartMainForm.h"
#include "project/OutputProjectManager.h"
#include "windows/ViewArea.h"

// What the user has switched stays so, and what he has not touched looks as in a new program, whatever
// happens in between.

namespace {

class Choices : public TPlotWindowFixture
{
protected:
    // Holds both sets of flags, so that one comparison covers them; the defaulted operator
    // compares member by member, and a field added here is compared as well.
    struct TFlags
    {
        TGeometryFlagSet Geometry;
        TViewFlagSet View;
        bool operator==(const TFlags&) const = default;
    };
    TFlags Shown() const
    {
        const TFlagManager& Flags = Display().FlagManager();
        // Interfaces follow the quantity, which a new view takes from the active one.
        return {Flags.GeometryFlags() - TGeometryFlagSet{gfInterfaces}, Flags.ViewFlags()};
    }
    // Loads through the opener directly, because the call type has to be given. The assertion
    // leaves only this helper, so a caller goes on after a failed load.
    void OpenAs(const QString& File, TCallType CallType)
    {
        ASSERT_TRUE(Form.Opener().LoadProject({File, -1, CallType}));
        Settle();
    }
    void CloseAll()
    {
        Form.CloseAllProjects();
        ASSERT_TRUE(WaitForProjects(0));
    }
    // Waits until no project is left before opening the file again, so that the view which follows
    // is built anew and not found among the open ones.
    void Reopen(const QString& File)
    {
        CloseAll();
        ASSERT_TRUE(Open(File));
        Settle();
    }
    // Visibility is checked as well as existence, since a hidden list is still among the top-level
    // widgets.
    bool IsPointListOpen() const
    {
        return std::ranges::any_of(QApplication::topLevelWidgets(), [](const QWidget* Window) {
            return qobject_cast<const TFormSelectPoints*>(Window) && Window->isVisible();
        });
    }
    // A tri-state other than sFalse counts as shown, so nodes that are visible only in part are
    // enough for true.
    bool AreNodesShown() const
    {
        TVisibilityManager& Visibility = View().Document().VisibilityManager();
        return Visibility.Visibilities.GetTriState(Visibility.EntityRegistry()->NodesEntity()) != sFalse;
    }
};

TEST_F(Choices, FlagsStayAsTheUserSetThem)
{
    // The events capture this by reference and read it when they run, so the loop over the samples
    // must assign it before the first event.
    QString Other; // a second project of the same kind
    // The entry that switches nothing checks the other half of the rule: flags nobody touched must
    // not be changed by an event either.
    const std::pair<const char*, std::function<void()>> ChoicesOfFlags[] = {
        {"nothing", [] {}},
        {"contours and legend are off, and numbers are on",
         [&] {
             Display().FlagManager().SwitchViewFlag(vfLegend);
             Display().FlagManager().SwitchGeometryFlag(gfElementContours);
             Display().FlagManager().SwitchGeometryFlag(gfNodeNumbers);
         }},
    };
    const std::pair<const char*, std::function<void(const QString&)>> Events[] = {
        {"the next phase",
         [&](const QString&) {
             Run("mnuPreviousStep");
             Run("mnuNextStep");
         }},
        {"other units",
         [&](const QString&) {
             TOutputProjectManager& Project = View().ProjectManager();
             Project.DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
             Project.DisplayUnitsChanged();
         }},
        {"another quantity and back",
         [&](const QString&) {
             // The way back goes by the identifier of the quantity. The entry in between is the
             // first in the catalogue with plastic points, and the catalogue must have one, as the
             // result of the search is dereferenced at once.
             const int ID = Display().DisplayType().ID;
             Display().SetDisplayType(*std::ranges::find_if(
                 ReportCatalogue().Entries(), [](const auto& Entry) { return Entry.HasPlasticPoints(); }));
             Display().SetDisplayType(*ReportCatalogue().FindID(ID));
         }},
        {"another view", [&](const QString&) { Run("mnuDuplicateModelView"); }},
        {"another project", [&](const QString&) { ASSERT_TRUE(Open(Other)); }},
        {"a preview before the results",
         [&](const QString& File) {
             CloseAll();
             OpenAs(File, catPreview);
             ASSERT_TRUE(Open(File));
         }},
        {"a mesh before the results",
         [&](const QString& File) {
             CloseAll();
             OpenAs(File, catMeshPointSelection);
             ASSERT_TRUE(Open(File));
         }},
        {"closing and opening", [&](const QString& File) { Reopen(File); }},
        {"the end while points are being selected",
         [&](const QString& File) {
             // The tool is still active when the project closes, so flags it changed for its own
             // use must not be kept as choices of the user.
             Choose(mnuSelectPointsForCurves);
             Reopen(File);
         }},
        {"a project that is opened while points are being selected in another",
         [&](const QString&) {
             Choose(mnuSelectPointsForCurves);
             ASSERT_TRUE(Open(Other));
             Settle();
             // Asked of the view that is now active, that of the other project: point selection
             // must not carry over to it.
             EXPECT_FALSE(View().Tools().IsPointSelectorActive());
         }},
        {"stress points for a moment",
         [&](const QString&) {
             // The same key twice, on and off again, so the flags have to end as they began.
             Press(Qt::Key_I, Qt::ControlModifier);
             Press(Qt::Key_I, Qt::ControlModifier);
         }},
    };
    // Two samples, two choices and eleven events make 44 rounds. Each starts from closed projects
    // and deleted settings, so the order of the rounds does not matter.
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        const QString File = Write(Kind, QString::number(Kind));
        Other = Write(Kind, QString("other%1").arg(Kind));
        CloseAll();
        // Without this, choices stored by an earlier run or test would pass for the look of a new
        // program, and the reference below would be wrong.
        TSettingsStore::User().DeleteGroup("Output");
        ASSERT_TRUE(Open(File));
        const TFlags Untouched = Shown();
        for (const auto& [Choice, Set] : ChoicesOfFlags)
            for (const auto& [Event, Happen] : Events) {
                SCOPED_TRACE(std::string(Choice) + ", then " + Event + ", sample " + std::to_string(Kind));
                CloseAll();
                TSettingsStore::User().DeleteGroup("Output");
                ASSERT_TRUE(Open(File));
                Settle();
                // Guards the round itself: if the flags of an earlier round came through, it stops
                // here and the event is not blamed.
                ASSERT_EQ(Shown(), Untouched);
                Set();
                // Read after the switches and before the event. For the choice of nothing it
                // equals the untouched flags.
                const TFlags Chosen = Shown();
                Happen(File);
                Settle();
                EXPECT_EQ(Shown(), Chosen);
            }
    }
}

TEST_F(Choices, TheScanLineOfTheUserStaysWhereHeDrewIt)
{
    Show(skFooting);
    Display().SetDisplayType(*ReportCatalogue().FindID(riTotalDisplacements));
    View().Commands().UpdatePlotType(ptContourLines);
    // Runs from y = -1 to y = -19 at x = 4. The type is set along with the points, since the test
    // checks that both outlast a change of step and of units.
    Display().UserScanline = {{4, -1, 0}, {4, -19, 0}};
    Display().ScanLineType = sltUser;
    Run("mnuPreviousStep");
    Settle();
    EXPECT_EQ(Display().ScanLineType, sltUser);
    TOutputProjectManager& Project = View().ProjectManager();
    Project.DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, "ft");
    Project.DisplayUnitsChanged();
    Settle();
    EXPECT_EQ(Display().ScanLineType, sltUser);
    // Still 4 and -1 although lengths are now shown in feet: the points are kept in the units of
    // the model, and only their display is converted.
    EXPECT_EQ(Display().UserScanline.front(), (TSvkPoint{4, -1, 0}));
}

// Selecting points shows the nodes in both views of the project, also while a dialog is open, and
// ending the selection hides them in both. The materials have to stay shown at the end.
TEST_F(Choices, PointsAreShownForAsLongAsTheyAreSelected)
{
    Show(skBlock);
    // Taken before the duplication, after which View() gives the copy.
    TFrmVisualization& First = View();
    Run("mnuDuplicateModelView");
    ASSERT_FALSE(AreNodesShown());
    Choose(mnuSelectPointsForCurves);
    EXPECT_TRUE(AreNodesShown());
    EXPECT_TRUE(QTest::qWaitFor([&] { return IsPointListOpen(); }));

    // The handler is set up before the menu item is triggered, because it has to look at the nodes
    // while the dialog is open and then dismiss it.
    User.Expect<QDialog>([&](QDialog& Dialog) {
        EXPECT_TRUE(AreNodesShown()) << "A dialog hides the points.";
        Dialog.reject();
    });
    View().ViewMenus().Trigger(mnuScale);

    Form.ViewArea().ActivateView(First);
    EXPECT_TRUE(AreNodesShown());
    // Choosing the same item again ends the selection, which closes the list.
    Choose(mnuSelectPointsForCurves);
    EXPECT_FALSE(IsPointListOpen());
    for (const TFrmVisualization* Plot : View().ProjectPlots()) {
        Form.ViewArea().ActivateView(const_cast<TFrmVisualization&>(*Plot));
        EXPECT_FALSE(AreNodesShown());
        EXPECT_TRUE(Shows(gfMaterials));
    }
}

TEST_F(Choices, TheWindowsForCurvePointsComeBackWithTheirProject)
{
    // The pointer is looked up at each call and tested for null, since the manager may not exist
    // yet.
    const auto IsManagerOpen = [&] {
        const auto* Manager = Form.findChild<TChartMainForm*>();
        return Manager && Manager->isVisible();
    };
    Show(skFooting);
    TFrmVisualization& First = View();
    Choose(mnuSelectPointsForCurves);
    Run("mnuCurvesManager");
    ASSERT_TRUE(QTest::qWaitFor([&] { return IsPointListOpen(); }));
    ASSERT_TRUE(Open(Write(skSlope, "other")));
    Settle();
    TFrmVisualization& Second = View();
    // The second round shows that the windows also hide and return when they have already done so
    // once.
    for (int Time = 0; Time < 2; ++Time) {
        EXPECT_FALSE(IsPointListOpen() || IsManagerOpen());
        Form.ViewArea().ActivateView(First);
        EXPECT_TRUE(IsPointListOpen() && IsManagerOpen());
        Form.ViewArea().ActivateView(Second);
    }

    // What the user closes stays closed.
    Form.ViewArea().ActivateView(First);
    for (QWidget* Window : QApplication::topLevelWidgets())
        if (Window->isVisible() && qobject_cast<TCurvePointsForm*>(Window))
            Window->close();
    // Leaving and coming back is what reopened the windows above; after the user has closed them
    // it must not.
    Form.ViewArea().ActivateView(Second);
    Form.ViewArea().ActivateView(First);
    EXPECT_FALSE(IsPointListOpen() || IsManagerOpen());
}

} // namespace
