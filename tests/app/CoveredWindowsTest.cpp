/*
 * Opens several plots, lets changes happen while one maximized window covers the rest, and
 * compares what the covered ones then show with a trustworthy picture. That picture comes from a
 * view rebuilt from its stored state, from an earlier print, or from the legend after a forced
 * update. Other tests count the OpenGL canvases under each arrangement of the windows and check
 * the screen for pictures in the wrong plot. Activate settles the event loop, so pictures are
 * taken only after pending paints.
 */
#include "PlotWindowFixture.h"
#include "ScreenCheck.h"
#include "project/OutputProjectManager.h"
#include "project/views/StoredView.h"
#include "visualization/settings/GlobalSettings.h"
#include "windows/OutputViewList.h"
#include "windows/ViewArea.h"

#include <QOpenGLWidget>

// Plots that a maximized window covers do not follow what happens, until they are seen again.

namespace {

class CoveredWindows : public TPlotWindowFixture
{
protected:
    // Of each kind, behind a horizontal cut.
    void OpenPlots()
    {
        Show(skBlock);
        Send("SWITCHRESULTTYPE " + IdentifierOf(ctUtot));
        // The view of structures is made from the selected elements, so the plates are selected
        // first. Deselecting them afterwards keeps the selection out of the pictures of the other
        // plots.
        Project().SelectionManager().SelectStructuralElementAll({esPlate});
        ASSERT_TRUE(Form.ViewFactory().AddStructuresView(Project(), &Display()));
        Project().SelectionManager().RemoveAllElements();
        for (const char* Cut : {"cstVertical 0 11 0 48 11 0", "cstHorizontal -2"}) {
            QString Result;
            Form.HandleCommand(QString("ACTIVEPROJECT.ADDCROSSSECTIONVIEW \"%1\"").arg(Cut), Result);
            ASSERT_EQ(Result, "");
        }
        Settle();
        // The model, the structures, the vertical cut and the horizontal cut, in this order. The
        // last one opened covers the other three.
        ASSERT_EQ(Views().Count(), 4);
    }
    TOutputProjectManager& Project() const { return Form.ActiveProject()->Manager; }
    TOutputViewList& Views() const { return Form.ActiveProject()->Views; }
    // The cast is to a reference, so a view that is not a plot ends the test with std::bad_cast
    // instead of giving a null pointer.
    TFrmVisualization& Plot(int Index) const
    {
        return dynamic_cast<TFrmVisualization&>(*Views().GetViews(Index));
    }
    void Activate(TFrmMDIViewBase& View)
    {
        Form.ViewArea().ActivateView(View);
        Settle();
    }
    // In place of the active one.
    void OpenAfresh()
    {
        // The state must be taken while the view still exists, as the next line closes it.
        const TStoredView Stored(View().Document(), {}, true);
        View().close();
        Settle();
        const auto Elements = Project().SelectionManager().Elements(); // a view of structures deselects them
        const std::vector Selected(Elements.begin(), Elements.end());
        ASSERT_TRUE(Form.ViewFactory().AddFromStoredView(Project(), Stored));
        // Puts back only what was lost. Elements that are still selected are skipped, so none is
        // added twice.
        for (const T3DElemSide& Item : Selected)
            if (!Project().SelectionManager().IsElementSelected(Item))
                Project().SelectionManager().AddElement(Item);
        Settle();
    }
    // Those that are seen, and how many there are for them.
    std::pair<int, int> Canvases() const
    {
        int Seen = 0, All = 0;
        for (const TFrmMDIViewBase* View : Views().Views())
            for (const QOpenGLWidget* Canvas : View->findChildren<QOpenGLWidget*>()) {
                Seen += Canvas->isVisible();
                ++All;
            }
        return {Seen, All};
    }
};

// After each event, the covered views are brought to the front one by one and compared with a view
// built afresh from the same state. The events are not undone, so later ones meet the units,
// colours and selection that earlier ones left.
TEST_F(CoveredWindows, ShowTheTruthWhenTheyAreSeenAgain)
{
    ASSERT_NO_FATAL_FAILURE(OpenPlots());
    TFrmVisualization& Front = View();
    // The events go back to Last - 1 and Last - 2, so the sample needs at least two steps before
    // its last one.
    const int Last = Project().Step();
    const std::pair<const char*, std::function<void()>> Events[] = {
        {"another step", [&] { EXPECT_EQ(Project().SetStep(Last - 1), ceNone); }},
        {"other units",
         [&] {
             Project().DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
             Project().DisplayUnitsChanged();
         }},
        {"settings and colours",
         [&] {
             Project().ColorManager().SetColor(clPlate, {200, 0, 200});
             Project().RenderSettings().SetSymbolSize(0.03);
             for (TFrmMDIViewBase* View : Views().Views())
                 View->ApplySettings(GlobalSettings());
         }},
        {"a selection", [&] { Project().SelectionManager().SelectStructuralElementAll({esPlate}); }},
        {"a cut that moves", [&] { Press(Qt::Key_Equal, Qt::ControlModifier); }},
        {"a report",
         [&] {
             // Lives until the end of the lambda, so the changes of step and the activations below
             // all happen while it is held.
             const auto Hold = Project().HoldViews();
             EXPECT_EQ(Project().SetStep(Last - 2), ceNone);
             for (TFrmMDIViewBase* View : Views().Views())
                 Activate(*View); // the last picture
             Activate(Front);
             // The covered views were last painted at Last - 2 and must show Last when they are
             // seen again.
             EXPECT_EQ(Project().SetStep(Last), ceNone);
         }},
    };
    for (const auto& [Name, Run] : Events) {
        SCOPED_TRACE(Name);
        // Rebuilding the covered views left another one active, and the key that moves the cut
        // goes to the active view.
        Activate(Front);
        Run();
        // A copy of the list, because OpenAfresh closes a view and adds another while the loop
        // runs.
        for (TFrmMDIViewBase* Covered : std::vector(Views().Views())) {
            // The front view is not rebuilt, so the reference to it stays valid through all the
            // events.
            if (Covered == &Front)
                continue;
            SCOPED_TRACE(Covered->windowTitle().toStdString());
            Activate(*Covered);
            const QImage Seen = Picture(View());
            ASSERT_NO_FATAL_FAILURE(OpenAfresh());
            EXPECT_EQ(Picture(View()), Seen);
        }
    }
}

TEST_F(CoveredWindows, ArePrintedAsTheyWouldBeSeen)
{
    ASSERT_NO_FATAL_FAILURE(OpenPlots());
    EXPECT_EQ(Project().SetStep(Project().Step() - 1), ceNone);
    // Indices 0 to 2 are the covered plots; the one in front, 3, is left out.
    for (int Index = 0; Index < 3; ++Index) {
        // Printed before the plot is activated, since activating it would bring it up to date and
        // hide a stale print.
        const QImage Printed = Plot(Index).PlotToGraphic({.PrintFrame = false});
        const QString Title = Plot(Index).windowTitle();
        Activate(Plot(Index));
        EXPECT_EQ(View().PlotToGraphic({.PrintFrame = false}), Printed) << Title.toStdString();
        // The title, too, was read while the plot was covered, and must already name the new step.
        EXPECT_TRUE(Title.contains(Project().GetPhaseStepDescription())) << Title.toStdString();
    }
}

// Before it shows another maximized window, Qt gives the former one another size.
TEST_F(CoveredWindows, KeepTheDetailThatTheUserChose)
{
    Show(skFooting);
    View().Document().PlotWorld().Zoom(8);
    View().Redraw();
    Settle();
    TFrmVisualization& Covered = View();
    // The reference is printed while the plot is in front and zoomed in. Later prints are made
    // behind other windows and must match it in every pixel.
    const QImage Printed = Covered.PlotToGraphic({.PrintFrame = false});
    Show(skTank);
    EXPECT_EQ(Covered.PlotToGraphic({.PrintFrame = false}), Printed) << "behind a new window";
    TFrmMDIViewBase& Front = View();
    // The covered plot comes first and the front one last, so the plot ends up behind again, this
    // time behind a window that existed already. The cast gives both list items the same pointer
    // type.
    for (TFrmMDIViewBase* View : {static_cast<TFrmMDIViewBase*>(&Covered), &Front})
        Activate(*View);
    EXPECT_EQ(Covered.PlotToGraphic({.PrintFrame = false}), Printed) << "behind an older one";
}

TEST_F(CoveredWindows, HaveTheRightLengthScaleWhenTheFrontOneIsRestored)
{
    Show(skFooting);
    TFrmVisualization& Behind = View();
    Show(skTank);
    View().parentWidget()->showNormal();
    Settle();
    const auto Legend = [&] { return Behind.findChild<QWidget*>("LegendPanel")->grab().toImage(); };
    const QImage Seen = Legend();
    // Forces the update that a stale legend would be waiting for. If the legend was right already,
    // the second picture equals the first.
    Behind.Document().UpdateDrawers();
    EXPECT_EQ(Legend(), Seen);
}

TEST_F(CoveredWindows, AreSeenAgainHoweverTheWindowsAreArranged)
{
    ASSERT_NO_FATAL_FAILURE(OpenPlots());
    const auto SeenPlots = [&] {
        Settle();
        // Allows one canvas more than are seen, so covered plots may not each keep their own.
        EXPECT_LE(Canvases().second, Canvases().first + 1) << "Each takes many megabytes.";
        return Canvases().first;
    };
    EXPECT_EQ(SeenPlots(), 1);
    Run("mnuTileVertically");
    EXPECT_EQ(SeenPlots(), 4);
    View().parentWidget()->showMaximized();
    EXPECT_EQ(SeenPlots(), 1);
    View().parentWidget()->showNormal();
    EXPECT_EQ(SeenPlots(), 4);
    Run("mnuCascade");
    EXPECT_EQ(SeenPlots(), 4);
    Run("MinimizeAll");
    EXPECT_EQ(SeenPlots(), 0);
}

TEST_F(CoveredWindows, ShowNothingOfEachOther)
{
    Form.resize(1536, 960);
    Show(skFooting);
    // Different quantities make the four plots look different, so a picture in the wrong window
    // can be noticed.
    for (const TContourType Quantity : {ctUx, ctUy, ctPActive}) {
        Run("mnuDuplicateModelView");
        Send("SWITCHRESULTTYPE " + IdentifierOf(Quantity));
    }
    const auto Arrange = [&](const char* Arrangement) {
        Run(Arrangement);
        Settle();
    };
    Arrange("mnuTileVertically");
    // Each plot in turn covers the others and is restored, so each canvas passes through both
    // states before the screen is checked.
    for (TFrmMDIViewBase* View : std::vector(Views().Views())) {
        Activate(*View);
        View->parentWidget()->showMaximized();
        Settle();
        View->parentWidget()->showNormal();
        Settle();
    }
    EXPECT_TRUE(IsScreenRight(Form)) << "A plot shows another's picture.";
    for (const char* Arrangement : {"mnuCascade", "mnuTileVertically", "mnuCascade"})
        Arrange(Arrangement);
    // Repaints the plots while they overlap in a cascade, when one behind could draw over the
    // front one.
    Form.Command(THostCommand::PreviousStep)->trigger();
    Settle();
    EXPECT_TRUE(IsScreenRight(Form)) << "A view behind paints over the front one.";
}

} // namespace
