/*
 * Drives plot windows inside the main window through menus, keys, mouse and text commands, and
 * checks state, titles and pictures. View() follows the active view, so a test that needs a view
 * after opening or activating another one keeps a reference to it. A dialog blocks the call that
 * opens it; its handler is therefore registered with User.Expect before the action that leads to
 * it. Changes to global state, such as toggles, fonts and palettes, are undone by scope guards,
 * also when an assertion leaves the test early. Settle comes before checks that depend on pending
 * events.
 */
#include "PlotWindowFixture.h"
#include "catalogue/ReportCatalogue.h"
#include "charts/documents/ChartDocument.h"
#include "core/program/Toggles.h"
#include "core/text/NumberText.h"
#include "curves/CurvesManager.h"
#include "curves/GraphList.h"
#include "project/views/StoredViewList.h"
#include "support/FolderHashes.h"
#include "support/KeptFileTime.h"
#include "tableviews/InformationWindows.h"
#include "views/dialogs/CalculationResultForm.h"
#include "views/dialogs/CalculationResultsForm.h"
#include "views/dialogs/PlasticPointsDialog.h"
#include "views/explorer/ModelExplorer.h"
#include "views/model/FrmVisualizationModel.h"
#include "widgets/print/PrintCopyDialog.h"
#include "windows/InformationTitle.h"
#include "windows/ViewArea.h"

#include <QClipboard>
#include <QLineEdit>
#include <QListWidget>
#include <QMenuBar>
#include <QPushButton>
#include <QScopeGuard>
#include <QScrollBar>

// The plot window, driven as a model view inside the main window.

namespace {

using ModelView = TPlotWindowFixture;

// Triggers the result entries of three menus one after the other, for each sample, and lets the
// entry that the menu reports decide what to expect.
TEST_F(ModelView, EveryResultEntryGivesItsPlotOrTable)
{
    for (const TSampleKindInfo& Sample : SampleKinds) {
        SCOPED_TRACE(Sample.Name);
        Show(Sample.Kind);
        TFrmVisualization& Model = View();
        QList<QAction*> Results;
        for (const TViewMenuItem Menu : {mnuMesh, mnuDeformations, mnuStresses})
            CollectResults(Model.ViewMenus().Menu(Menu), Results);
        const TReportInformation* Entry = nullptr;
        // The handler writes to locals of this round, so nothing may be chosen in this view after
        // the round. The view is closed at its end.
        QObject::connect(&Model.ViewMenus().ResultMenus(), &TResultMenus::Chosen,
                         [&](const TReportInformation& Chosen, TResultParameter) { Entry = &Chosen; });
        // Without this, a menu that gives no actions would leave the loop below with nothing to
        // check.
        EXPECT_GE(Results.size(), 2);
        for (QAction* Action : Results) {
            Action->trigger();
            SCOPED_TRACE(Entry->ID);
            // A table opens as a view of its own. It is closed again so that the next action
            // starts from the plot.
            if (Entry->OutputType == otTable) {
                ASSERT_NE(Form.ActiveView(), &Model);
                Form.ActiveProject()->Views.Close(Form.ActiveView());
                continue;
            }
            // Draws at once, as the bounding box below is that of the drawn data.
            Model.DrawPlot();
            ASSERT_EQ(Model.DisplayManager()->DisplayType().ID, Entry->ID);
            EXPECT_TRUE(Model.windowTitle().endsWith(Model.Document().GetDescription()));
            // There must be one button for each plot type that the result allows.
            EXPECT_EQ(std::size_t(Model.PlotTypeActions().size()),
                      Model.DisplayManager()->PlotTypeSet().Count());
            EXPECT_FALSE(Model.Document().PlotData().BoundingBox().IsEmpty());
        }
        Form.CloseAllProjects();
    }
}

TEST_F(ModelView, TablesOfAllStepsOpenUnlessTheUserCancelsReadingThem)
{
    Show(skFooting);
    // Asks for three tables and returns how many information windows are open, not how many were
    // added.
    const auto ShowTables = [&] {
        for (const auto ShowTable : {ShowPhaseResults, ShowStepResults, ShowActiveStructures})
            ShowTable(View().ProjectManager(), &View());
        return OpenInformation(View()).size();
    };
    {
        // Cancels the reading until the end of the block; the second attempt below runs without
        // it.
        const TCanceller Canceller;
        EXPECT_EQ(ShowTables(), 0u);
    }
    // The cancelled attempt left none open, so these three all come from this call.
    EXPECT_EQ(ShowTables(), 3u);
    EXPECT_EQ(User.TakeMessages(), "");
}

TEST_F(ModelView, ResultsAreReadWithANoticeAndCancellingKeepsThePlot)
{
    Show(skFooting);
    // Taken before the command, to prove later that cancelling changes no pixel.
    const QImage Before = Picture(View());
    const QString Command = "SWITCHRESULTTYPE " + IdentifierOf(ctSigmaEffective1);
    {
        const TCanceller Canceller;
        Send(Command);
    }
    // Display state and picture must agree: a quantity that was switched without its values would
    // show here.
    EXPECT_TRUE(Display().IsDeformedMesh());
    EXPECT_EQ(Picture(View()), Before);

    // The same command once more, now not cancelled, shows that the first attempt left nothing
    // behind that blocks it.
    Send(Command);
    EXPECT_EQ(Display().Quantity(), ctSigmaEffective1);
    EXPECT_FALSE(View().Document().GetValues().empty());
}

TEST_F(ModelView, AProjectWithHeatPipesOffersTheirTable)
{
    // A sample without heat pipes comes first, to show that the item depends on the project.
    Show(skWedges);
    EXPECT_FALSE(View().ViewMenus().IsOn(mnuHeatpipeTable));
    Show(skHeatPipes);
    Choose(mnuHeatpipeTable);
    EXPECT_EQ(Form.ActiveView()->windowTitle(),
              "HeatPipes - Calculation results, Heating season, 180 days (1/6), Heat pipe overview");
}

TEST_F(ModelView, TextCommandsSwitchResultPlotTypeAndFlags)
{
    Show(skFooting);
    // The command is in lower case here and in capitals below; both are understood.
    EXPECT_EQ(Send("switchresulttype " + IdentifierOf(ctUy)), "");
    EXPECT_EQ(Display().Quantity(), ctUy);
    EXPECT_EQ(Display().PlotType(), ptShadings);
    Send("SWITCHPLOTTYPE ptContourLines");
    // Neither this plot type nor the unknown one after it may replace the contour lines.
    Send("SWITCHPLOTTYPE ptIsoAreas"); // not in 2D
    Send("SWITCHPLOTTYPE nonsense");
    EXPECT_EQ(Display().PlotType(), ptContourLines);
    EXPECT_TRUE(Form.findChild<QAction*>("btnptContourLines")->isChecked());

    const QWidget* Legend = View().findChild<QWidget*>("LegendPanel");
    EXPECT_TRUE(Legend->isVisible());
    // The flag name of this command stands in quotes. Panel and menu item both have to follow the
    // flag.
    Send("CLEARVIEWFLAG \"vfLegend\"");
    EXPECT_FALSE(Legend->isVisible());
    EXPECT_FALSE(View().ViewMenus().Action(mnuLegend)->isChecked());
    // Without the quotes the name is not taken, so the axes stay on, as checked below.
    Send("CLEARVIEWFLAG vfAxes");
    Send("SETVIEWFLAG nonsense");
    EXPECT_TRUE(Display().FlagManager().IsViewFlagSet(vfAxes));
    // Geometry flags are named without quotes and without the prefix gf, in any case of letters
    // used here.
    Send("CLEARGEOMETRYFLAG materials");
    EXPECT_FALSE(Shows(gfMaterials));

    // An empty line, an unknown word, a missing argument and one argument too many get the same
    // answer.
    for (const char* Command : {"", "ZOOM", "SWITCHRESULTTYPE", "SWITCHRESULTTYPE a 1 2"})
        EXPECT_EQ(Send(Command), "Unknown Command") << Command;
    // With two arguments the second has to be a number, and text in its place throws. The quantity
    // must stay as it was.
    EXPECT_THROW(Send("SWITCHRESULTTYPE a b"), EConvertError);
    EXPECT_EQ(Display().Quantity(), ctUy);
    // The number alone picks the entry of the catalogue; the name before it plays no part.
    Send(QString("SWITCHRESULTTYPE a %1").arg(int(riDeformedMesh)));
    EXPECT_TRUE(Display().IsDeformedMesh());
}

TEST_F(ModelView, NumberingsExcludeEachOther)
{
    Show(skFooting);
    Send("SETGEOMETRYFLAG Materials");
    Choose(mnuDisplayElementNumbers);
    // Chosen while the element numbers are on, which must go off by this.
    Choose(mnuDisplayClusterNumbers);
    EXPECT_TRUE(Shows(gfClusterNumbers));
    EXPECT_FALSE(View().ViewMenus().Action(mnuDisplayElementNumbers)->isChecked());
    // The second choice of the same item switches it off again.
    Choose(mnuDisplayClusterNumbers);
    EXPECT_FALSE(Shows(gfClusterNumbers));
}

TEST_F(ModelView, TheExportedMenusAreTextAsItIsRead)
{
    Show(skFooting);
    View().ExportMenu();
    const QString Menus = QApplication::clipboard()->text();
    EXPECT_THAT(Menus.toStdString(), testing::HasSubstr("u_x#\n"));
    // The format category contains characters of no width, such as joiners, which would upset a
    // comparison of the text.
    EXPECT_TRUE(std::ranges::none_of(
        Menus, [](QChar Each) { return Each.category() == QChar::Other_Format; })); // invisible
}

TEST_F(ModelView, KeysReachTheActiveViewOnlyAlsoThoseOfHiddenItems)
{
    Show(skFooting);
    // Turns null when the view is deleted, which the checks after Ctrl+W rely on.
    const QPointer<TFrmVisualization> Flat = &View();
    const bool HadFixities = Shows(gfFixities);
    Show(skBlock);
    // The 3D view is active now, so the flag of the 2D view must keep its value.
    Press(Qt::Key_F, Qt::ControlModifier);
    EXPECT_EQ(Flat->DisplayManager()->FlagManager().IsGeometryFlagSet(gfFixities), HadFixities);
    EXPECT_FALSE(View().ViewMenus().IsOn(mnuDisplayNodeNumbers));
    Press(Qt::Key_N, Qt::ControlModifier);
    EXPECT_TRUE(View().ViewMenus().IsOn(mnuDisplayNodeNumbers)) << "Ctrl+N does not show the nodes.";

    const int Scheme = Display().ColorScheme();
    Press(Qt::Key_C, Qt::ControlModifier | Qt::AltModifier);
    // Five schemes in a ring: from 3 the key leads to 4, and from 4 back to 0.
    EXPECT_EQ(Display().ColorScheme(), (Scheme + 1) % 5);
    const int Step = View().ProjectManager().Step();
    Press(Qt::Key_PageUp, Qt::ControlModifier);
    EXPECT_LT(View().ProjectManager().Step(), Step);

    // Registered before the key, as the dialog opens inside the handling of the key press.
    User.Expect<QDialog>(&QDialog::reject);
    Press(Qt::Key_F10); // the main window's View menu has this item too
    // After the dialog the main window has to be active again, or the next keys would not reach
    // the view.
    Form.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&Form));

    // Ctrl+W shrinks the elements of a 3D model, and must not close another view that is active by mistake.
    Press(Qt::Key_W, Qt::ControlModifier);
    EXPECT_EQ(Display().ExplodeFactor, 0.75);
    // The 2D view has no elements to shrink. The two keys that follow must do nothing there, above
    // all not close it.
    Form.ViewArea().ActivateView(*Flat);
    Press(Qt::Key_W, Qt::ControlModifier);
    Press(Qt::Key_W, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_TRUE(Flat);
    // This key does close the view, and with it the project that has no other view, so one of the
    // two is left.
    Press(Qt::Key_F4, Qt::ControlModifier);
    EXPECT_TRUE(WaitForProjects(1));
}

TEST_F(ModelView, AClickInTheOtherViewGivesTheKeyboardToItsFilterOrItsPlot)
{
    Form.resize(1800, 900); // small views fold the explorer
    Show(skFooting);
    TFrmVisualization& Other = View();
    Run("mnuDuplicateModelView");
    Run("mnuTileVertically");
    Settle();
    // Taken after the duplication, so this is the new view, while Other is the first one.
    TFrmVisualization& Active = View();
    ASSERT_NE(&Active, &Other);
    auto* Filter = Other.findChild<QLineEdit*>("edtFilter");
    ASSERT_TRUE(Filter && Filter->isVisible());
    // Clicks through the window of the main form and not on the widget itself, so that the event
    // is dispatched to what lies at that position. The letter typed afterwards shows who has the
    // keyboard.
    const auto ClickAndType = [&](const QWidget& Place, int Top) {
        const QPoint Position = Place.mapTo(&Form, QPoint(Place.width() / 2, Top));
        QTest::mouseMove(Form.windowHandle(), Position);
        QTest::mouseClick(Form.windowHandle(), Qt::LeftButton, {}, Position);
        Settle();
        Press(Qt::Key_C);
    };
    ClickAndType(*Filter, Filter->height() / 2);
    EXPECT_EQ(&View(), &Other);
    EXPECT_EQ(Filter->text(), "c");
    ClickAndType(Active.Panels().PlotPanel(), 9);
    EXPECT_EQ(&View(), &Active);
    // A click on the title activates the view but must not give the keyboard back to its filter.
    // Of the three letters typed, only the first may arrive there.
    ClickAndType(*Other.parentWidget(), 9); // its title
    EXPECT_EQ(&View(), &Other);
    EXPECT_EQ(Filter->text(), "c");
}

// Deletes two formulas in turn, first another one and then the one in use, and checks plot, table,
// chart and graph name after each. A reference by position would move to the wrong formula after
// the first deletion.
TEST_F(ModelView, PlotsCutTablesAndChartsKeepTheirFormulaWhenAnotherIsDeleted)
{
    OverrideToggle("FORMULA_EDITOR", true);
    // Gives up the override at the end of the test, also after a failed assertion.
    const auto Restore = qScopeGuard([] { OverrideToggle("FORMULA_EDITOR", {}); });
    Show(skFooting);
    View().ProjectManager().DataModel().CalculatedResults =
        TCalculatedResults({{{}, "One", "", "1"}, {{}, "Two", "", "2"}, {{}, "Three", "", "3"}});
    // The type is set before the parameter, which names the formula to show.
    Display().SetDisplayType(ReportCatalogue()[riCalculatedResults]);
    Display().Parameter = TResultParameter("Two");
    // Table and chart become the active view later, so the plot is kept by reference here.
    TFrmVisualization& Plot = View();
    const TBox& Bounds = Plot.Document().DataModel().Mesh.Bounds();
    ASSERT_TRUE(Form.ViewFactory().AddCrossSectionTableView(
        Plot.ProjectManager(), Display(), 0, CrossSectionPoints2D(Bounds.Min, Bounds.Max, false)));
    const TFrmMDIViewBase& Table = *Form.ActiveView();
    TCurvesManager& Curves = Plot.ProjectManager().CurvesManager();
    Curves.CreateChartFromDisplaytype(Plot.Document().DataModel().Mesh.StressPoint(0), ctCalcParameter,
                                      TResultParameter("Two"));
    const auto& Chart = dynamic_cast<const TChartDocument&>(*Form.ActiveView()->VisualizationData());
    // Reads the title at each call, as it changes when formulas go and come back.
    const auto Curve = [&] { return Chart.ChartData().Series.at(0).Title.toStdString(); };
    Settle();
    for (const char* Title : {"Two", "Two (not available)"}) {
        // In the second round this also proves that deleting the other formula did not touch the
        // curve.
        EXPECT_THAT(Curve(), Not(testing::EndsWith("(not available)")));
        User.Expect<TCalculationResultsForm>([](TCalculationResultsForm& Formulas) {
            // The name of the button occurs more than once in the dialog, so it is looked up
            // inside the group of the project.
            Formulas.findChild<QWidget*>("grpProject")->findChild<QPushButton*>("btnDelete")->click();
            Formulas.accept();
        });
        Plot.ViewMenus().Trigger(mnuCustomFormulas);
        Settle();
        EXPECT_THAT(Plot.windowTitle().toStdString(), testing::HasSubstr(Title));
        EXPECT_THAT(Table.windowTitle().toStdString(), testing::HasSubstr(Title));
        EXPECT_THAT(Curve(), testing::StartsWith("Two, "));
        // The stored graph keeps the plain name, also while the formula is not available.
        EXPECT_THAT(Curves.PrepareGraphs().GetGraph(0).Name(Plot.Document().DataModel()).toStdString(),
                    testing::EndsWith(", Two"));
    }
    EXPECT_THAT(Curve(), testing::EndsWith("(not available)"));

    // Defined again at row 1, after the one formula that is left.
    Plot.ProjectManager().DataModel().CalculatedResults.Put({{}, "Two", "", "2"}, 1);
    // The data was changed directly and not by the dialog, so the views have to be told.
    Plot.ProjectManager().ReInitializeViews();
    Settle();
    for (const std::string& Text :
         {Curve(), Plot.windowTitle().toStdString(), Table.windowTitle().toStdString()})
        EXPECT_THAT(Text, Not(testing::HasSubstr("(not available)"))) << "It is defined again.";
}

TEST_F(ModelView, CurvesAlongACutFindTheirFormulaWhenItIsDefinedAgain)
{
    OverrideToggle("FORMULA_EDITOR", true);
    const auto Restore = qScopeGuard([] { OverrideToggle("FORMULA_EDITOR", {}); });
    Show(skFooting);
    TFrmVisualization& Plot = View();
    TCalculatedResults& Formulas = Plot.ProjectManager().DataModel().CalculatedResults;
    Formulas = TCalculatedResults({{{}, "One", "", "1"}});
    Display().SetDisplayType(ReportCatalogue()[riCalculatedResults]);
    Display().Parameter = TResultParameter("One");
    const TBox& Bounds = Plot.Document().DataModel().Mesh.Bounds();
    // Unlike the table of the previous test, this view shows the values along the cut as curves.
    ASSERT_TRUE(Form.ViewFactory().AddCSCurvesView(Plot.ProjectManager(), Display(),
                                                   CrossSectionPoints2D(Bounds.Min, Bounds.Max, false), {1}));
    const TFrmMDIViewBase& Chart = *Form.ActiveView();
    // Deletes the single formula of the project, the one that the curves show.
    User.Expect<TCalculationResultsForm>([](TCalculationResultsForm& Dialog) {
        Dialog.findChild<QWidget*>("grpProject")->findChild<QPushButton*>("btnDelete")->click();
        Dialog.accept();
    });
    Plot.ViewMenus().Trigger(mnuCustomFormulas);
    Settle();
    EXPECT_THAT(Chart.windowTitle().toStdString(), testing::HasSubstr("One (not available)"));
    // Another formula takes row 0, where "One" stood before. The chart finds its formula at row 1,
    // which works by name and not by position.
    Formulas.Put({{}, "Two", "", "2"}, 0);
    Formulas.Put({{}, "One", "", "1"}, 1);
    Plot.ProjectManager().ReInitializeViews();
    EXPECT_THAT(Chart.windowTitle().toStdString(), testing::HasSubstr("One, "));
}

// The next project has no formula called "One", so its view must fall back to the deformed mesh
// and not take over the quantity.
TEST_F(ModelView, TheNextProjectDoesNotShowAFormulaOfThisOne)
{
    Show(skFooting);
    View().ProjectManager().DataModel().CalculatedResults = TCalculatedResults({{{}, "One", "", "1"}});
    Display().SetDisplayType(ReportCatalogue()[riCalculatedResults]);
    Display().Parameter = TResultParameter("One");
    Show(skSlope);
    EXPECT_EQ(Display().DisplayType().ID, riDeformedMesh);
}

TEST_F(ModelView, WhatShowsAFormulaFindsItByItsName)
{
    OverrideToggle("FORMULA_EDITOR", true);
    // Moving a formula to the global list writes a file that would outlast the test and show up in
    // others, so it is removed along with the override.
    const auto Restore = qScopeGuard([] {
        QFile::remove(TCalculatedResults::GetGlobalFilename());
        OverrideToggle("FORMULA_EDITOR", {});
    });
    Show(skFooting);
    TFrmVisualization& Plot = View();
    TOutputProjectManager& Project = Plot.ProjectManager();
    // "Two" is twice the displacement and "Twice" is twice "Two", so the curve of "Twice" stands
    // at 4 times the displacement and depends on "Two" through its input.
    Project.DataModel().CalculatedResults =
        TCalculatedResults({{{}, "One", "", "1"},
                            {{{ctUy}}, "Two", "L", "2*A"},
                            {{{ctCalcParameter, TResultParameter("Two")}}, "Twice", "L", "2*A"}});
    Display().SetDisplayType(ReportCatalogue()[riCalculatedResults]);
    Display().Parameter = TResultParameter("Two");
    const TBox& Bounds = Plot.Document().DataModel().Mesh.Bounds();
    ASSERT_TRUE(Form.ViewFactory().AddCrossSectionTableView(
        Project, Display(), 0, CrossSectionPoints2D(Bounds.Min, Bounds.Max, false)));
    const TFrmMDIViewBase& Table = *Form.ActiveView();
    // The chart shows "Twice" while plot and table show "Two": one uses the formula indirectly,
    // the others directly.
    Project.CurvesManager().CreateChartFromDisplaytype(Plot.Document().DataModel().Mesh.StressPoint(0),
                                                       ctCalcParameter, TResultParameter("Twice"));
    const auto& Chart = dynamic_cast<const TChartDocument&>(*Form.ActiveView()->VisualizationData());
    const auto LastValue = [&] { return Chart.ChartData().ToChart().Series.at(0).Points.back().y(); };
    const double Before = LastValue();
    // With zero, the factor of 3 at the end would prove nothing.
    EXPECT_NE(Before, 0);

    // Selects a row in the list of the project, clicks the buttons in the order given and accepts.
    // The handler holds copies of its arguments and runs inside Trigger, while the dialog is open.
    const auto ChangeFormulas = [&](int Row, QStringList Buttons) {
        User.Expect<TCalculationResultsForm>([=](TCalculationResultsForm& Dialog) {
            Dialog.findChild<QWidget*>("grpProject")->findChild<QListWidget*>()->setCurrentRow(Row);
            for (const QString& Button : Buttons) // the first one is that of the project
                Dialog.findChild<QPushButton*>(Button)->click();
            Dialog.accept();
        });
        Plot.ViewMenus().Trigger(mnuCustomFormulas);
        Settle();
    };
    // Plot and table must agree on the name and on whether it is available.
    const auto ExpectTitles = [&](const char* Name, bool IsAvailable) {
        for (const QString& Title : {Plot.windowTitle(), Table.windowTitle()}) {
            EXPECT_THAT(Title.toStdString(), testing::HasSubstr(Name));
            EXPECT_EQ(!Title.contains("(not available)"), IsAvailable);
        }
    };
    // Copies "Two" to the global list before deleting it from the project. The copy alone does not
    // make it available here.
    ChangeFormulas(1, {"btnToGlobal", "btnDelete"});
    ExpectTitles("Two", false);
    EXPECT_TRUE(std::isnan(LastValue())) << "It uses the deleted one.";
    // Brings the global copy back. It joins the end of the project's list, after "One" and
    // "Twice".
    ChangeFormulas(0, {"btnToProject"});
    ExpectTitles("Two", true);
    EXPECT_DOUBLE_EQ(LastValue(), Before);
    User.Expect<TCalculationResultsForm>([&](TCalculationResultsForm& Dialog) {
        // Row 2 is "Two" since its return; at the start of the test it was row 1.
        Dialog.findChild<QWidget*>("grpProject")->findChild<QListWidget*>()->setCurrentRow(2);
        // The editor opens on top of the first dialog, so its handler is registered from within
        // that dialog's handler, before the click on the edit button.
        User.Expect<TCalculationResultForm>([](TCalculationResultForm& Editor) {
            Editor.findChild<QLineEdit*>("edtDescription")->setText("Six");
            Editor.findChild<QLineEdit*>("edtFormula")->setText("6*A");
            Editor.findChild<QPushButton*>("btnOK")->click();
        });
        Dialog.findChild<QWidget*>("grpProject")->findChild<QPushButton*>("btnEdit")->click();
        Dialog.accept();
    });
    Plot.ViewMenus().Trigger(mnuCustomFormulas);
    Settle();
    // The plot refers to the name, which no longer exists after the renaming, while "Twice"
    // follows its input to the new name. With 6*A it gives 12 times the displacement instead of 4,
    // hence the factor of 3 below.
    ExpectTitles("Two", false);
    EXPECT_DOUBLE_EQ(LastValue(), 3 * Before) << "It uses the renamed one.";
}

TEST_F(ModelView, TheMouseMovesTheCameraAndTheStatusBarFollowsInDisplayUnits)
{
    Show(skFooting);
    EXPECT_TRUE(View().ViewMenus().IsOn(mnuFilter));
    Send(QString("SWITCHRESULTTYPE a %1").arg(int(riConnectivityPlot)));
    EXPECT_FALSE(View().ViewMenus().IsOn(mnuFilter)) << "It would open nothing.";
    Settle();
    // A little off the centre, so that a position mistaken for the centre would be noticed.
    const TSvkPoint Point =
        View().Document().DataModel().Mesh.Bounds().CenterPoint() + TSvkPoint{0.23, 0.11, 0};
    // Skips the first character and reads up to the first blank, which is the x coordinate in the
    // units on display.
    const auto ShownX = [&] { return Status("lblPosition").mid(1).section(' ', 0, 0).toDouble(); };
    const QPoint Start = PositionOf(Point);
    Hover(Start);
    EXPECT_NEAR(ShownX(), Point.X, 0.1);
    EXPECT_NE(Status("lblItem"), "");
    Hover({2, 2});
    // Off the model the item disappears, but a position is still shown.
    EXPECT_EQ(Status("lblItem"), "");
    EXPECT_NE(Status("lblPosition"), "");

    // Drags with the default tool, which moves the camera.
    QTest::mousePress(&Plot(), Qt::LeftButton, {}, Start);
    QTest::mouseMove(&Plot(), Start + QPoint(40, -25));
    QTest::mouseRelease(&Plot(), Qt::LeftButton, {}, Start + QPoint(40, -25));
    Settle();
    // The point under the mouse has to travel with it, 40 pixels right and 25 up, with 2 pixels
    // left for rounding.
    EXPECT_LE((PositionOf(Point) - Start - QPoint(40, -25)).manhattanLength(), 2);
    EXPECT_EQ(Status("lblPosition"), "") << "It tells what was there before.";

    for (QAction* Action : Form.Command(THostCommand::DisplayUnits)->menu()->findChildren<QAction*>())
        if (Action->text() == "mm")
            Action->trigger();
    Hover(PositionOf(Point));
    // In millimetres the same point reads 1000 times as much. The tolerance of 100 is the 0.1 from
    // above in the new unit.
    EXPECT_NEAR(ShownX(), 1000 * Point.X, 100);

    // The zoom window acts once, then the default tool is back.
    EXPECT_FALSE(View().ViewMenus().IsOn(mnuZoomOut));
    // From here a drag with the left button draws a zoom window instead of moving the camera.
    Run("tool-zoom-in");
    QTest::mousePress(&Plot(), Qt::LeftButton, {}, Start);
    QTest::mouseMove(&Plot(), Start + QPoint(80, 60));
    EXPECT_GT(ShownX(), 1000 * Point.X + 200) << "It tells where the drag began.";
    QTest::mouseRelease(&Plot(), Qt::LeftButton, {}, Start + QPoint(80, 60));
    Settle();
    EXPECT_TRUE(View().ToolActions().front()->isChecked());
    EXPECT_GT(View().Document().PlotWorld().ZoomInfo().Factor, 2);
    Choose(mnuZoomOut);
    EXPECT_TRUE(View().Document().PlotWorld().IsCompleteZoomOut());
}

TEST_F(ModelView, TwoViewsOfOneProjectKeepTheirQuantitiesThroughStepChanges)
{
    Show(skFooting);
    TFrmVisualization& First = View();
    Send("SWITCHRESULTTYPE " + IdentifierOf(ctUy));
    Run("mnuDuplicateModelView");
    TFrmVisualization& Second = View();
    Send("SWITCHRESULTTYPE " + IdentifierOf(ctSigmaEffective1));
    Run("mnuTileVertically");
    // Taken after tiling, because the size of a view changes its picture.
    const QImage Before[] = {Picture(First), Picture(Second)};
    EXPECT_NE(Before[0], Before[1]);

    // The step belongs to the project, so both pictures have to change although one view is
    // active.
    Form.Command(THostCommand::PreviousStep)->trigger();
    EXPECT_NE(Picture(First), Before[0]);
    EXPECT_NE(Picture(Second), Before[1]);
    Form.Command(THostCommand::NextStep)->trigger();
    // Back at the first step, equal pictures show that each view kept its own quantity and camera.
    EXPECT_EQ(Picture(First), Before[0]);
    EXPECT_EQ(Picture(Second), Before[1]);
}

TEST_F(ModelView, AStoredViewShowsTheSamePictureInTheNextSession)
{
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        const QString File = Write(Kind, QString::number(Kind));
        ASSERT_TRUE(Open(File));
        Send("SWITCHRESULTTYPE " + IdentifierOf(ctUy));
        Send("SWITCHPLOTTYPE ptContourLines");
        // Camera, plot type and a hidden cluster differ from the defaults, so the stored view has
        // to bring back more than its quantity.
        View().Document().PlotWorld().Zoom(1.5);
        View().Document().PlotWorld().Rotate(0.1, 0.05);
        static_cast<TVisualizationDataModel&>(View().Document()).DeleteSoilElementCluster(1);
        const QImage Stored = Picture(View());
        View().ProjectManager().StoredViewList().Add(TStoredView(View().Document(), "detail", false));
        Form.CloseAllProjects();

        TOutputProjectManager& Project = Open(File)->Manager;
        // A newly opened project looks different; the equality further down can therefore only
        // come from the stored view.
        EXPECT_NE(Picture(View()), Stored);
        ASSERT_TRUE(
            Form.ViewFactory().AddFromStoredView(Project, Project.StoredViewList().GetStoredViews(0)));
        EXPECT_EQ(Picture(View()), Stored) << Kind;
        Form.CloseAllProjects();
    }
}

TEST_F(ModelView, AViewThatIsStoredWhileALineIsDrawnHasTheCameraThatTheUserChose)
{
    for (const auto& [Kind, Tool] : {std::pair{skFooting, "tool-annotation-measurement"},
                                     {skFooting, "tool-cut-2d"},
                                     {skBlock, "tool-cut-vertical"}}) {
        SCOPED_TRACE(Tool);
        Show(Kind);
        TVisualizationData& Document = View().Document();
        // Read before the tool starts, since in 3D starting it changes the camera.
        const double Angle = Document.PlotWorld().Alpha_2();
        Run(Tool);
        // Zoomed while the tool is active. In 2D this is the user's own camera and has to be
        // stored; in 3D it is that of the tool, and the stored factor stays 1.
        Document.PlotWorld().Zoom(2);
        Settle();
        const QPoint Middle = Plot().rect().center();
        // Begins the line, so that the view is saved with one end fixed and the other still open.
        Click(Middle);
        View().SaveView(true);
        // Rebuilds a document from what was stored, to look at its camera without opening a view.
        const auto Stored = Manager().StoredViewList().GetStoredViews(0).CreateDocument(Manager());
        const TPlotWorld& Camera = dynamic_cast<TVisualizationData&>(*Stored).PlotWorld();
        // In 3D the tool has a camera of its own, which looks down.
        EXPECT_NEAR(Camera.ZoomInfo().Factor, Document.Is3D() ? 1 : 2, 1e-6);
        EXPECT_NEAR(Camera.Alpha_2(), Angle, 1e-6);

        // The comparison is one of text, not of pointers. The second click must complete the
        // annotation that was begun before saving.
        if (Tool == std::string_view("tool-annotation-measurement")) {
            Click(Middle + QPoint(50, 0));
            EXPECT_EQ(Document.GetGlobalPlotAnnotations().Count(), 1) << "The line goes on.";
        }
        Form.Projects().Clear();
    }
}

TEST_F(ModelView, FloatingDialogsHideForModalDialogsAndOtherViews)
{
    Show(skFooting);
    TFrmVisualization& First = View();
    const auto Entries = ReportCatalogue().Entries();
    // Looks for an entry by its properties instead of a fixed number. The catalogue must contain
    // one, as the result of the search is used unchecked.
    Send(QString("SWITCHRESULTTYPE a %1").arg(std::ranges::find_if(Entries, [](const auto& Entry) {
                                                  return Entry.HasPlasticPoints() && Entry.HasVector &&
                                                         Entry.StructureTypeSet.Has(fsSoil);
                                              })->ID));
    // Becomes null when the dialog is deleted, which the last check relies on.
    const QPointer Floating = First.findChild<TFrmPlasticPointsDialog*>();
    ASSERT_TRUE(Floating && Floating->isVisible());

    // The visibility is checked inside the handler, while the modal dialog is still open.
    User.Expect<QDialog>([&](QDialog& Dialog) {
        EXPECT_FALSE(Floating->isVisible());
        Dialog.reject();
    });
    Choose(mnuSettings);
    EXPECT_TRUE(Floating->isVisible());
    // The table becomes the active view, so the floating dialog of the plot has to step back until
    // the plot is active again.
    Choose(mnuTable);
    EXPECT_FALSE(Floating->isVisible());
    Form.ViewArea().ActivateView(First);
    EXPECT_TRUE(Floating->isVisible());
    // A result without plastic points has no use for the dialog.
    Send("SWITCHRESULTTYPE " + IdentifierOf(ctUy));
    EXPECT_FALSE(Floating->isVisible());
    Form.CloseAllProjects();
    EXPECT_FALSE(Floating);
}

TEST_F(ModelView, DraggingTheExplorerBelowItsMinimumClosesItAndReopensItThere)
{
    Show(skFooting);
    TViewPanels& Panels = View().Panels();
    // Handle 1 lies between the first two panels; handle 0 of a splitter stands before the first
    // panel and is hidden.
    QSplitterHandle& Handle = *Panels.handle(1);
    // The order matters, as each drag starts where the last one ended. The minimum is 30: going to
    // 20 closes the panel, pulling from there to 5 opens it at 30, 100 is taken as it is, and 29
    // closes it again.
    for (const auto& [Position, Width] : {std::pair(20, 0), {5, 30}, {100, 100}, {29, 0}}) {
        QTest::mousePress(&Handle, Qt::LeftButton, {}, {0, 50});
        // Mouse positions are relative to the handle. With the handle at 100, a target of 29 means
        // a move of -71.
        QTest::mouseMove(&Handle, {Position - Handle.x(), 50});
        QTest::mouseRelease(&Handle, Qt::LeftButton, {}, {0, 50});
        EXPECT_EQ(Panels.sizes().first(), Width) << Position;
    }
}

TEST_F(ModelView, TheExplorerShowsItsNamesAndFoldsWhileTheViewIsSmall)
{
    Form.resize(1200, 700);
    Show(skTunnel);
    auto& Explorer = *View().findChild<TModelExplorer*>();
    const auto Width = [&] { return View().Panels().sizes().first(); };
    // No room to scroll sideways means that the names fit the width.
    EXPECT_EQ(Explorer.horizontalScrollBar()->maximum(), 0) << "The names are cut.";
    EXPECT_LE(Width(), Form.width() / 4);
    // The width to which the explorer must return when the view is large again.
    const int Open = Width();

    auto& Window = *View().parentWidget();
    Window.showNormal();
    Settle();
    // The explorer gets the focus before it folds, so that the test can see where the focus goes.
    Explorer.setFocus();
    Window.resize(400, 300);
    Settle();
    EXPECT_EQ(Width(), 0);
    EXPECT_TRUE(Plot().hasFocus()) << "Nothing takes the keys.";
    EXPECT_FALSE(Explorer.isEnabled()) << "Keys would hide the soil.";
    // Opens the panel by hand in the small view. A further resize that stays small must not fold
    // it again.
    View().Panels().setSizes({150, 250});
    Window.resize(420, 300);
    EXPECT_GT(Width(), 0) << "What the user opens stays open.";
    // Closed by hand this time; a large view still brings it back at its former width.
    View().Panels().setSizes({0, 400});
    Window.showMaximized();
    Settle();
    EXPECT_EQ(Width(), Open);
    EXPECT_TRUE(Explorer.isEnabled());
}

TEST_F(ModelView, ThePlotStaysLightOnADarkDesktop)
{
    // The guard copies the palette when it is made, so it has to stand before the change.
    const auto Restore =
        qScopeGuard([Former = QApplication::palette()] { QApplication::setPalette(Former); });
    QApplication::setPalette(QPalette(QColor(50, 50, 50)));
    Show(skFooting);
    // A pixel of the plot near its top. Grey values run from 0 to 255, so above 200 means a light
    // background.
    EXPECT_GT(qGray(Picture(View()).pixel(View().Panels().width() / 2, 60)), 200)
        << "Black and navy lines vanish.";
}

TEST_F(ModelView, SelectingCurvePointsIsAModeOfAllViewsOfTheProject)
{
    Show(skBlock);
    TFrmVisualization& First = View();
    Run("mnuDuplicateModelView");
    Choose(mnuSelectPointsForCurves);
    // Chosen in the second view, the mode has to reach the first one as well.
    EXPECT_TRUE(First.Tools().IsPointSelectorActive());
    EXPECT_TRUE(View().ViewMenus().IsOn(mnuMeshPointSelection));
    // The material colours are switched off as long as points are selected and must return with
    // the end of the mode.
    EXPECT_FALSE(Shows(gfMaterials));
    Run("reset-view");
    EXPECT_TRUE(View().Tools().IsPointSelectorActive()) << "A zoom ends the selection.";

    // Escape goes to the widget with the focus, so the view needs it first.
    View().setFocus();
    Press(Qt::Key_Escape);
    EXPECT_EQ(View().ProjectManager().SelectionManager().NodeSelectionMode(), nsmNone);
    EXPECT_TRUE(Shows(gfMaterials));
    Form.ViewArea().ActivateView(First);
    EXPECT_FALSE(First.Tools().IsPointSelectorActive());
    EXPECT_TRUE(Shows(gfMaterials));
}

// Qt's handler of the click goes on in the menu when the dialog has closed.
TEST_F(ModelView, ThePopupMenuStaysWhileItsItemIsAtWork)
{
    Show(skFooting);
    Q_EMIT Plot().customContextMenuRequested(Plot().rect().center());
    // A null pointer after the click would mean that the menu was deleted while its own mouse
    // handler was still running.
    const QPointer Popup = qobject_cast<QMenu*>(QApplication::activePopupWidget());
    ASSERT_TRUE(Popup);
    // The dialog opens within the click below and is cancelled there, so this has to be prepared
    // first.
    User.ExpectAndClick<TPrintCopyDialog>("Cancel");
    const QPoint Copy = Popup->actionGeometry(Form.findChild<QAction*>("mnuCopyToClipboard")).center();
    QTest::mouseMove(Popup, Copy);
    QTest::mouseClick(Popup, Qt::LeftButton, {}, Copy);
    EXPECT_TRUE(Popup);
}

TEST_F(ModelView, NoPopupMenuTakesTheReleaseOfADrag)
{
    Show(skFooting);
    const QPoint Start = Plot().rect().center(), End = Start + QPoint(80, 60);
    // Sends the request for a menu directly to the plot, tells whether one opened and closes it,
    // so that the next request starts without a menu.
    const auto OpensMenu = [&](QContextMenuEvent::Reason Reason) {
        QContextMenuEvent Event(Reason, End, Plot().mapToGlobal(End));
        QApplication::sendEvent(&Plot(), &Event);
        QWidget* Popup = QApplication::activePopupWidget();
        return Popup && Popup->close();
    };
    QWindow* Window = Form.windowHandle();
    // The mouse events go to the window of the main form, so plot positions are shifted by the
    // corner of the plot.
    const QPoint Corner = Plot().mapTo(&Form, QPoint());
    for (const Qt::MouseButton Button : {Qt::LeftButton, Qt::MiddleButton})
        for (const auto Reason : {QContextMenuEvent::Mouse, QContextMenuEvent::Keyboard}) {
            Run("tool-zoom-in");
            QTest::mousePress(Window, Button, {}, Corner + Start);
            QTest::mouseMove(Window, Corner + End);
            // With the button still down, the request belongs to the drag and must not open a
            // menu.
            EXPECT_FALSE(OpensMenu(Reason)) << Button;
            {
                // Held until the end of the block. After it, a menu must open although the tool
                // has not seen the drag end.
                const auto Loading = Manager().HoldViews(); // the tool misses the release
                QTest::mouseRelease(Window, Button, {}, Corner + End);
            }
            EXPECT_TRUE(OpensMenu(Reason)) << Button;
        }
}

// A plate shares its position with a node of the soil. The menu then has to offer both in a
// submenu, and the choice decides which one is taken up for curves.
TEST_F(ModelView, ThePopupMenuAsksWhoseNodeIsMeantAndOpensItsChart)
{
    Show(skFooting);
    Send("SWITCHRESULTTYPE " + IdentifierOf(ctUy));
    Press(Qt::Key_N, Qt::ControlModifier);
    const TDataModel& Model = View().Document().DataModel();
    // Away from the nodes the item is not offered.
    EXPECT_FALSE(PopupItem({2, 2}, "mnuUseinCurves"));

    View().Document().PlotWorld().Zoom(3);
    // The first enabled plate whose third node also belongs to the soil. The sample must have one,
    // as the result is used unchecked.
    const TStructure& Plate =
        *std::ranges::find_if(Model.Structures.Items(fsPlate2D), [&](const TStructure& Each) {
            return Each.Enabled && Model.Mesh.Node(Each.Nodes[2]).IsSoilNode();
        });
    const TSvkPoint Node = Model.Mesh.Coords()[Plate.Nodes[2]];
    // Together with the zoom this brings the node to a known place, well apart from its
    // neighbours.
    View().Document().PlotWorld().PanPointTo(Node, 100, 100);
    const QAction* Select = PopupItem(PositionOf(Node), "mnuUseinCurves");
    ASSERT_TRUE(Select && Select->menu());
    EXPECT_THAT(Select->menu()->actions().front()->text().toStdString(), testing::EndsWith(" of Soil"));
    // The first entry is that of the soil, so the second stands for the plate; the type of the
    // point below confirms it.
    Select->menu()->actions().at(1)->trigger();
    const TNodeStressPointList& Points = View().ProjectManager().CurvesManager().NodeStressPointList();
    ASSERT_EQ(Points.Count(), 1);
    EXPECT_EQ(Points.GetNodeStresspoint(0).NSPType(), nspStructureNode);

    Settle();
    // The item is looked up in a new menu, as the node has become a curve point in the meantime.
    const QAction* Chart = PopupItem(PositionOf(Node), "mnuCreateChart");
    ASSERT_TRUE(Chart && Chart->menu());
    Chart->menu()->actions().front()->trigger();
    EXPECT_FALSE(Form.ActiveView()->IsPlot());
}

// Makes two step files unusable, the one on display and the one asked for, so that there is no
// step to fall back on.
TEST_F(ModelView, ShowsNoResultsWhileNoStepCanBeRead)
{
    TOutputProjectManager& Project =
        Form.Opener().LoadProject({Write(skFooting, "2d"), 2, catCalculationResults})->Manager;
    const QImage Before = Picture(View());
    const QString Shown = Project.ProjectDir().StepFile(2), Other = Project.ProjectDir().StepFile(4);
    {
        const TKeptFileTime Kept(Other);
        // The replacement has the same length, so size and offsets in the file stay the same and
        // just this word is wrong.
        WriteBytes(Other, BytesOfFile(Other).replace("SMATSET", "SMATSEX"));
    }
    ASSERT_TRUE(QFile::rename(Shown, Shown + ".away"));
    Project.SetStep(4);
    ASSERT_FALSE(Project.HasStep());
    const QImage Blank = Picture(View());
    // An empty plot has the same colour in the middle as near its corner.
    EXPECT_EQ(Blank.pixel(Blank.rect().center()), Blank.pixel(10, 10));
    EXPECT_FALSE(View().findChild<QWidget*>("TitlePanel")->isVisible());
    EXPECT_FALSE(View().ViewMenus().IsOn(mnuDeformations));
    // The key for the table must open nothing while there are no results, so a plot stays active.
    Press(Qt::Key_T, Qt::ControlModifier);
    EXPECT_TRUE(Form.ActiveView()->IsPlot());

    ASSERT_TRUE(QFile::rename(Shown + ".away", Shown));
    Project.ReturnToLastStep();
    // Once the file is back, returning to the last step has to restore the picture to the pixel.
    EXPECT_EQ(Picture(View()), Before);
    // Takes away what the failed reading reported, so that it is not left over after the test.
    User.TakeMessages();
}

TEST_F(ModelView, TitleAndLegendGrowWithTheTextsOfTheDesktop)
{
    Show(skFooting);
    // The sizes with the normal font are kept for both comparisons below.
    const auto &Legend = *View().findChild<QWidget*>("LegendPanel"),
               &Title = *View().findChild<QWidget*>("TitlePanel");
    const int Width = Legend.width(), Height = Title.height();
    const auto Restore = qScopeGuard([Font = QApplication::font()] { QApplication::setFont(Font); });
    QFont Large = QApplication::font();
    Large.setPointSize(18);
    QApplication::setFont(Large);
    // The panels adapt some time after the font has changed, so the sizes are awaited.
    EXPECT_TRUE(QTest::qWaitFor([&] { return Legend.width() > Width && Title.height() > Height; }));

    auto& Window = *View().parentWidget();
    Window.showNormal();
    // In a window this small the legend has to return to its normal width in spite of the large
    // font.
    Window.resize(400, 200);
    EXPECT_TRUE(QTest::qWaitFor([&] { return Legend.width() == Width; })) << "Title and plot would be cut.";
}

TEST_F(ModelView, AProjectOpenedToSelectMeshPointsKeepsThatTool)
{
    ASSERT_TRUE(Form.Opener().LoadProject({Write(skFooting, "2d"), -1, catMeshPointSelection}));
    Settle();
    // Here the project was opened for the selection itself, so Escape must not end it, unlike the
    // selection for curves, which it does end.
    Press(Qt::Key_Escape);
    ASSERT_TRUE(View().Tools().IsPointSelectorActive());
    EXPECT_FALSE(View().findChild<QWidget*>("LegendPanel")->isVisible());
    const TSelectionManager& Selection = View().ProjectManager().SelectionManager();
    const int Before = Selection.NodeCount();
    // The lowest corner of the mesh has a node, so one click adds exactly one.
    QTest::mouseClick(&Plot(), Qt::LeftButton, {},
                      PositionOf(View().Document().DataModel().Mesh.Bounds().Min));
    EXPECT_EQ(Selection.NodeCount(), Before + 1);
    EXPECT_EQ(Selection.NodeSelectionMode(), nsmPreCalc);
}

TEST_F(ModelView, AnEditedAnnotationMovesBetweenTheListsOfViewAndProject)
{
    Show(skFooting);
    TVisualizationData& Document = View().Document();
    // The annotation starts in the list of the project and is changed in place, as an edit would
    // do it.
    TPlotAnnotation& Line = Document.GetGlobalPlotAnnotations().Add(std::make_unique<TLineAnnotation>());
    Line.ViewSpecific = true;
    Line.Scope = asStep;
    View().Commands().HandleUpdateAnnotation(Line);
    EXPECT_EQ(Document.GetGlobalPlotAnnotations().Count(), 0);
    // The same address in the other list: the object is moved and not copied, so Line remains
    // valid.
    ASSERT_EQ(Document.LocalPlotAnnotations().Find(Line.ElemSide()), &Line);
    // With the scope of a step, the update has to record the step that is on display.
    EXPECT_EQ(Line.ScopeID.Find(View().ProjectManager().PhaseList()), View().ProjectManager().Step());
    // An annotation that is in neither list is refused by an exception and not ignored.
    EXPECT_THROW(View().Commands().HandleDeleteAnnotation(TLineAnnotation()), EInvalidPlotAnnotation);
    View().Commands().HandleDeleteAnnotation(Line);
    EXPECT_EQ(Document.LocalPlotAnnotations().Count(), 0);
}

} // namespace
