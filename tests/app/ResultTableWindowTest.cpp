/*
 * Tests the window with a table of results: its menus and keys, what it keeps when step, units or
 * project change, and what it copies, exports and prints. A test opens a sample, then a table
 * through the view factory, and acts by menu captions, key presses or popup items. The helpers
 * look up the active view on each call, so they follow whichever table was opened or activated
 * last. Columns are looked up anew in the same way, because filling the table again may replace
 * them. Changes that reach a window through the event loop need a wait before they are checked.
 */
#include "tableviews/ResultTableWindow.h"
#include "MainWindowFixture.h"
#include "curves/CurvesManager.h"
#include "project/views/StoredViewList.h"
#include "support/MenuTexts.h"
#include "support/PdfText.h"
#include "support/ResultTables.h"
#include "tablekit/TableText.h"
#include "tables/results/TableDataModel.h"
#include "windows/OutputViewList.h"
#include "windows/ViewArea.h"

#include <QClipboard>
#include <QComboBox>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QMenuBar>
#include <QTest>

namespace {

class ResultTableWindow : public TMainWindowFixture
{
protected:
    void OpenSample(TSampleKind Kind)
    {
        // The path is kept so that a test can close the project and open the same file again.
        File = Write(Kind, "Project");
        Project = &Open(File)->Manager;
    }
    // Throws std::bad_cast if the active view is not a table, so a table has to be opened first.
    TFrmResultTable& Window() const { return dynamic_cast<TFrmResultTable&>(*Form.ActiveView()); }
    TTableManager& Table() const { return Window().Document().TableManager(); }
    // The default is std::nullopt, which means no choice of elements and is not the same as an
    // empty vector.
    void OpenSoilTable(const std::optional<std::vector<int>>& Elements = {})
    {
        ASSERT_TRUE(Form.ViewFactory().AddModelTableView(*Project, CatalogueEntry(riDeformedMesh), Elements));
    }
    std::vector<int> TwoElements() const
    {
        const auto Sand = Project->DataModel().Mesh.ElementsOfCluster(scSand);
        return {Sand[0], Sand[1]};
    }
    QAction& Command(const char* Name) const { return *Window().findChild<QAction*>(Name); }
    QString RowCountText() const { return Window().findChild<QLabel*>("lblRowCount")->text(); }
    // Through the main window's menu bar.
    void Choose(const QStringList& Path) const
    {
        // Goes down one menu for each caption. {"Stresses", "Pore pressures", "Table"} passes two
        // menus and triggers the third entry. The first entry without a submenu ends the walk. A
        // caption that is absent or disabled fails the test, as does a path that ends at a menu.
        QList<QAction*> Actions = Form.menuBar()->actions();
        for (const QString& Caption : Path) {
            const auto Found = std::ranges::find(Actions, Caption, [](const QAction* Action) {
                // Captions hold marks for keys, which would defeat the comparison with plain text.
                return StripAccelerators(WithoutMarkupMark(Action->text()));
            });
            ASSERT_NE(Found, Actions.end()) << Caption.toStdString();
            ASSERT_TRUE((*Found)->isEnabled()) << Caption.toStdString();
            if (!(*Found)->menu())
                return (*Found)->trigger();
            Actions = (*Found)->menu()->actions();
        }
        FAIL() << "The last item is a menu";
    }
    // The popup menu's item for a cell; null if it has none.
    QAction* PopupItem(TGridCoord Cell, const char* Name) const
    {
        TTableGrid& Grid = Window().TableGrid();
        const QPoint Point = Grid.CellRect(Cell).center();
        QContextMenuEvent Event(QContextMenuEvent::Mouse, Point, Grid.viewport()->mapToGlobal(Point));
        QApplication::sendEvent(Grid.viewport(), &Event);
        auto* Popup = Grid.findChild<QMenu*>("GridPopup");
        Popup->close();
        return Popup->findChild<QAction*>(Name);
    }
    void ExpectFileDialog(const QString& FileName)
    {
        // The handler runs after this function has returned, so it holds a copy of the name. The
        // line edit is found by the name it has in Qt's own file dialog; a dialog of the platform
        // would have no such child.
        User.Expect<QFileDialog>([FileName](QDialog& Dialog) {
            Dialog.findChild<QLineEdit*>("fileNameEdit")->setText(FileName);
            Dialog.accept();
        });
    }

    QString File;
    TOutputProjectManager* Project = nullptr;
};

// Filling a table takes time, also behind others.
TEST_F(ResultTableWindow, FollowsTheStepWhenItIsSeenAgain)
{
    OpenSample(skFooting);
    TFrmMDIViewBase& Plot = *Form.ActiveView();
    OpenSoilTable();
    TFrmResultTable& Covered = Window();
    const auto Text = [](TTableDataBase& Document) { return GetContentAsText(Document.TableManager()); };
    const QStringList Former = Text(Covered.Document());
    Form.ViewArea().ActivateView(Plot);
    // A refill makes another constructor, so the same pointer after two changes of step shows that
    // the covered table was left alone.
    const TTableConstructor* Constructor = Covered.Document().TableConstructor();
    for (const int Step : {1, 2})
        Form.ChangeStep(Step, -1);
    // Lets queued events run, so a refill that was merely put off would be noticed here.
    QTest::qWait(0);
    EXPECT_EQ(Covered.Document().TableConstructor(), Constructor) << "was filled again";

    Form.ViewArea().ActivateView(Covered);
    QTest::qWait(0);
    EXPECT_EQ(QApplication::focusWidget(), &Covered.TableGrid()) << "where keys move the selection";
    // A second table, opened at the present step, serves as the reference: the first one must show
    // the same text, not just something other than before.
    OpenSoilTable();
    EXPECT_NE(&Window(), &Covered);
    EXPECT_EQ(QApplication::focusWidget(), &Window().TableGrid());
    EXPECT_NE(Text(Covered.Document()), Former);
    EXPECT_EQ(Text(Covered.Document()), Text(Window().Document()));
}

} // namespace

TEST_F(ResultTableWindow, MenusSwitchQuantityAndRows)
{
    OpenSample(skSlope);
    OpenSoilTable(TwoElements());
    EXPECT_EQ(Window().windowTitle(), "Canal - Calculation results, " + Project->GetPhaseStepDescription() +
                                          ", Table of total displacements");
    // Two elements with six nodes each.
    EXPECT_THAT(RowCountText().toStdString(), testing::EndsWith(" elements, 12 rows"));

    Choose({"Stresses", "Cartesian effective stresses"}); // a submenu whose only table it stands for
    EXPECT_TRUE(FindColumn(Window().Document(), ctSigxxE));
    EXPECT_THAT(RowCountText().toStdString(), testing::StartsWith("Soil: 2 of "));
    // Stresses belong to stress points, so the rows cannot be switched to nodes in this table.
    EXPECT_FALSE(Command("mnuNodes").isEnabled());
    Choose({"Stresses", "Pore pressures", "Table"});
    EXPECT_TRUE(Command("mnuStressPoints").isChecked());
    const TTableConstructor* Before = Window().Document().TableConstructor();
    Table().AddSortColumn(*Table().ColumnList()[5]);
    // These rows are shown already. Choosing them again must not fill the table anew, so the
    // constructor is the same object and the sort column is still there.
    Choose({"View", "Stress points"});
    EXPECT_TRUE(Window().Document().TableConstructor() == Before && !Table().ColumnSortRecList.empty());

    Choose({"View", "Nodes"});
    EXPECT_THAT(RowCountText().toStdString(), testing::EndsWith(" elements, 12 rows"));
    const QStringList Smoothed = GetContentAsText(Table());
    Choose({"View", "Use result smoothing"});
    EXPECT_TRUE(GetContentAsText(Table()) != Smoothed);

    Window().findChild<QComboBox*>("cbViewFactor")->setCurrentText("63%");
    EXPECT_DOUBLE_EQ(Window().TableGrid().ViewFactor(), 0.63);
}

TEST_F(ResultTableWindow, CtrlCCopiesWhereverTheFocusIs)
{
    OpenSample(skSlope);
    OpenSoilTable(TwoElements());
    Window().TableGrid().SelectAll();
    // With the focus on the main window itself, the command has to find the active table without
    // the grid's help.
    for (QWidget* Focus : {static_cast<QWidget*>(&Window().TableGrid()), static_cast<QWidget*>(&Form)}) {
        // Otherwise the text copied in the first round would satisfy the second.
        QApplication::clipboard()->clear();
        Focus->setFocus();
        // The key goes to the window and not to the widget, so Qt passes it on as it does a key
        // from the keyboard. A tab in the text means that more than one column was copied.
        QTest::keyClick(Form.windowHandle(), Qt::Key_C, Qt::ControlModifier);
        EXPECT_TRUE(QApplication::clipboard()->text().contains('\t')) << Focus->metaObject()->className();
    }
}

TEST_F(ResultTableWindow, KeysChangeTheStepAsInEveryWindow)
{
    OpenSample(skSlope);
    OpenSoilTable(TwoElements());
    // The grid uses the arrow keys itself, so this is the focus where Ctrl with an arrow could be
    // lost.
    Window().TableGrid().setFocus();
    const int Phase = Project->Phase();
    QTest::keyClick(Form.windowHandle(), Qt::Key_Up, Qt::ControlModifier);
    EXPECT_NE(Project->Phase(), Phase);
    QTest::keyClick(Form.windowHandle(), Qt::Key_Down, Qt::ControlModifier);
    EXPECT_EQ(Project->Phase(), Phase);
}

TEST_F(ResultTableWindow, ASavedViewReturnsWithTheProject)
{
    OpenSample(skFooting);
    OpenSoilTable(TwoElements());
    Choose({"Stresses", "Pore pressures", "Table"});
    Choose({"View", "Nodes"});
    Choose({"View", "Use result smoothing"});
    std::vector<QStringList> Saved;
    // Records the text of the active table right after saving, in the order in which the views
    // enter the project's list.
    const auto Save = [&] {
        User.ExpectAndClick<QDialog>("OK");
        Choose({"View", "Save view"});
        Saved.push_back(GetContentAsText(Table()));
    };
    Save();
    ASSERT_TRUE(
        Form.ViewFactory().AddStructuresTableView(*Project, CatalogueEntry(347), {.Types = {fsPlate2D}}));
    Save();

    // The Project pointer is invalid after this, so it is set again before its next use.
    Form.CloseAllProjects();
    Project = &Open(File)->Manager;
    ASSERT_EQ(Project->StoredViewList().Count(), 2);
    for (int Index = 0; Index < 2; ++Index) {
        ASSERT_TRUE(
            Form.ViewFactory().AddFromStoredView(*Project, Project->StoredViewList().GetStoredViews(Index)));
        EXPECT_EQ(GetContentAsText(Table()), Saved[Index]);
        // Smoothing was switched off in the first table only. Index 0 must come back without it
        // and index 1 with it, so the setting belongs to the view and not to the program.
        EXPECT_EQ(Command("mnuUseResultSmoothing").isChecked(), Index == 1);
    }
    EXPECT_TRUE(Command("mnuDisabledStructures").isChecked());
}

TEST_F(ResultTableWindow, ACoveredTableFollowsStepAndUnitsWhenItIsSeenAndReadsNoCellMeanwhile)
{
    OpenSample(skFooting);
    const TSampleModel Drawn(skFooting);
    // Phase displacements are not among the results that every step loads.
    ASSERT_TRUE(
        Form.ViewFactory().AddStructuresTableView(*Project, CatalogueEntry(226), {.Types = {fsPlate2D}}));
    TFrmResultTable& Plates = Window();
    // The command starts ticked, so this unticks it. The rows of structures that are not active in
    // phase 1 then drop out, which the comparison with AllRows below relies on.
    Choose({"View", "Disabled structures"});
    const int AllRows = Table().RowCount();
    OpenSoilTable();
    {
        // Limited to this block, so that the views are released before the title and the state of
        // the covered table are checked.
        const auto Hold = Project->HoldViews();
        ASSERT_EQ(Project->SetPhase(1,
                                    [&](double, const QString&) {
                                        // Called while the step is being loaded. The covered grid
                                        // must already count as loading, because its cells would
                                        // refer to results that are being replaced.
                                        EXPECT_TRUE(Plates.TableGrid().IsLoading());
                                        return true;
                                    }),
                  ceNone);
        EXPECT_TRUE(Plates.TableGrid().IsLoading());
    }
    EXPECT_TRUE(Plates.windowTitle().contains(Project->GetPhaseStepDescription()));
    // The title follows the step at once, but the cells wait until the table is seen.
    EXPECT_TRUE(Plates.TableGrid().IsLoading());
    Form.ViewArea().ActivateView(Plates);
    QTest::qWait(0);
    EXPECT_FALSE(Plates.TableGrid().IsLoading());
    const TTableDataBase& Document = Plates.Document();
    EXPECT_LT(Document.TableManager().RowCount(), AllRows);
    const double Settlement = CellOf(Document, ctPUy, 0);
    const double Exact = TClosedForm(Drawn, Project->Step()).PhaseDisplacement(PlaceOf(Document, 0)).Y;
    // The sample may differ from the closed form by the share Slip of the exact value. The factor
    // 1.001 leaves room for rounding, and 1e-12 keeps the bound above zero if the exact value is
    // zero. The next check rules out a column of zeros.
    EXPECT_NEAR(Settlement, Exact, 1.001 * Drawn.Slip * std::abs(Exact) + 1e-12);
    EXPECT_NE(Settlement, 0);

    Project->DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
    Project->DisplayUnitsChanged();
    EXPECT_EQ(FindColumn(Document, ctPUy)->DataUnit, "mm");
    // From m to mm the same settlement is 1000 times as large.
    EXPECT_NEAR(CellOf(Document, ctPUy, 0), 1000 * Settlement, 1e-9);
}

TEST_F(ResultTableWindow, OrderAndFormatsStayWhenStepOrUnitsChange)
{
    OpenSample(skFooting);
    OpenSoilTable();
    // Position in the column list, which is not the position on the screen once the column has
    // been moved. It is searched anew each time, as the column object may have been replaced.
    const auto SettlementsIndex = [&] {
        const TColumn* Shown = FindColumn(Window().Document(), ctUy);
        return int(std::ranges::find(Table().ColumnList(), Shown, &std::unique_ptr<TColumn>::get) -
                   Table().ColumnList().begin());
    };
    const auto Settlements = [&]() -> TColumn& { return *Table().ColumnList()[SettlementsIndex()]; };
    Settlements().ColumnFormatter.DoubleFormat = dfScientific;
    const auto Sideways = [&]() -> TColumnFormatter& {
        return Table().ColumnList()[SettlementsIndex() - 1]->ColumnFormatter;
    };
    Sideways().ChooseDoubleExpFactor(-6);
    // The column goes to the right end, so that its place differs from the default and a lost
    // layout would show.
    Table().MoveColumn(Table().GridColumnOf(&Settlements()), Table().ColumnCount() - 1);
    Window().TableGrid().SortByColumn(SettlementsIndex(), true);
    const auto ExpectLayout = [&] {
        EXPECT_EQ(Settlements().ColumnFormatter.DoubleFormat, dfScientific);
        EXPECT_EQ(Table().GetMappedColumn(Table().ColumnCount() - 1), &Settlements());
        // The top row must hold the smallest value of the rows shown. The check below for a
        // negative value makes sure that there was something to sort.
        EXPECT_EQ(Table().GetMappedRowIndex(0), Settlements().GetIndexOfMinimum(Table().RowMap()));
        EXPECT_LT(Settlements().GetAsDouble(Table().GetMappedRowIndex(0)), 0);
    };
    ExpectLayout();
    // These phases have other soil, so layout, formats and order have to survive a change of the
    // rows as well.
    for (const int Phase : {4, 2}) { // with other soil
        ASSERT_EQ(Project->SetPhase(Phase), ceNone);
        ExpectLayout();
        EXPECT_EQ(Sideways().DoubleExpFactor(), -6);
    }
    Project->DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
    Project->DisplayUnitsChanged();
    ExpectLayout();
    Choose({"Stresses", "Pore pressures", "Table"});
    EXPECT_TRUE(Table().ColumnSortRecList.empty()) << "a table with other columns";
}

TEST_F(ResultTableWindow, AFilterStaysInPhasesWithOtherSoilAndInOtherUnits)
{
    OpenSample(skFooting);
    OpenSoilTable();
    const auto Depths = [&]() -> const TColumn& { return *FindColumn(Window().Document(), ctY); };
    TDoubleColumnFilter Deep(Depths());
    Deep.TestValue = -5;
    Table().ApplyColumnFilter(Deep);
    // Phases 4, 2 and 4 must give two different counts: the filter is applied to different rows,
    // and the return to phase 4 brings back its former number.
    std::set<int> RowCounts;
    double Limit = -5;
    for (const int Phase : {4, 2, 4}) {
        ASSERT_EQ(Project->SetPhase(Phase), ceNone);
        RowCounts.insert(Table().AllRowCount());
        ASSERT_GT(Table().RowCount(), 0);
        const int Deepest = Depths().GetIndexOfMinimum(Table().RowMap());
        // The deepest row left has to lie between the limit and half of it. In m that is -5 to
        // -2.5, in cm -500 to -250. If the limit stayed at -5 after the change to cm, the deepest
        // row would lie above -250 and fail the second check.
        EXPECT_GE(Depths().GetAsDouble(Deepest), Limit - 1e-3) << "phase " << Phase; // as it is shown
        EXPECT_LT(Depths().GetAsDouble(Deepest), 0.5 * Limit) << "phase " << Phase;
        // Changes the unit after the first round; in the later ones it is cm already.
        Project->DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, "cm");
        Project->DisplayUnitsChanged();
        Limit = -500;
    }
    EXPECT_EQ(RowCounts.size(), 2u);
}

TEST_F(ResultTableWindow, ThePopupMenuSelectsThePointOfASortedRowForCurves)
{
    OpenSample(skFooting);
    OpenSoilTable(TwoElements());
    const TNodeStressPointList& Points = Project->CurvesManager().NodeStressPointList();
    // Sorts by the column with the numbers of the points and clicks on the first row below the
    // heading. After sorting, that row is generally another one in the data, so the expected
    // number is read through GetMappedRowIndex. The point is returned as a copy, independent of
    // later changes to the list.
    const auto SelectFirstRow = [&](int NumberColumn) {
        Window().TableGrid().SortByColumn(NumberColumn, false);
        PopupItem({NumberColumn + 2, 1}, "mnuSelectForCurves")->trigger();
        // Delivers what the command has posted, before the list is read.
        QCoreApplication::sendPostedEvents();
        const TNodeStressPoint& Last = Points.GetNodeStresspoint(Points.Count() - 1);
        EXPECT_EQ(Last.ID(), Table().ColumnList()[NumberColumn]->GetAsDouble(Table().GetMappedRowIndex(0)));
        return Last;
    };
    EXPECT_EQ(SelectFirstRow(3).NSPType(), nspNode);
    EXPECT_FALSE(PopupItem({5, 0}, "mnuSelectForCurves"));
    Choose({"Stresses", "Cartesian effective stresses"});
    EXPECT_EQ(SelectFirstRow(3).NSPType(), nspStressPoint);

    Form.ViewFactory().AddStructuresTableView(*Project, CatalogueEntry(347), {.Types = {fsPlate2D}});
    const TNodeStressPoint OfPlate = SelectFirstRow(2);
    EXPECT_EQ(OfPlate.StructureType(), fsPlate2D);
    // A plate's point also carries the number of its structure, which is in the first column of
    // this table.
    EXPECT_EQ(OfPlate.StructureID(), Table().ColumnList()[0]->GetAsDouble(Table().GetMappedRowIndex(0)));
    Form.ViewFactory().AddStructuresTableView(*Project, CatalogueEntry(426), {.Types = {fsInterface}});
    EXPECT_FALSE(PopupItem({4, 1}, "mnuSelectForCurves"));
}

TEST_F(ResultTableWindow, ThePopupMenuChartsTheClickedCell)
{
    OpenSample(skSlope);
    OpenSoilTable(TwoElements());
    EXPECT_FALSE(PopupItem({3, 2}, "mnuCreateChart")); // the number of the node
    const int Col = Table().GridColumnOf(FindColumn(Window().Document(), ctUy));
    // Grid row 2 is the second row below the heading, hence row 1 of the unsorted data.
    const int Node = int(Table().ColumnList()[3]->GetAsDouble(1));
    QAction* Item = PopupItem({Col, 2}, "mnuCreateChart");
    ASSERT_TRUE(Item);
    const TFrmMDIViewBase* TableWindow = Form.ActiveView();
    Item->trigger();
    // The chart opens through the event loop, so the test waits until another view is active.
    ASSERT_TRUE(QTest::qWaitFor([&] { return Form.ActiveView() != TableWindow; }));
    EXPECT_EQ(Project->CurvesManager().NodeStressPointList().GetNodeStresspoint(0).ID(), Node);
}

TEST_F(ResultTableWindow, CopiesExportsAndPrints)
{
    OpenSample(skSlope);
    OpenSoilTable(TwoElements());
    Choose({"Tool", "Select all"});
    Choose({"Tool", "Copy"});
    const QString All = GetContentAsText(Table()).join("\r\n") + "\r\n";
    EXPECT_EQ(QGuiApplication::clipboard()->text(), All);

    // The cell that is selected at first is no choice.
    TTableGrid& Grid = Window().TableGrid();
    // A selection of one cell exports the whole table, so the number of lines equals that of the
    // copied text. Two cells below each other export their two rows and one more line.
    for (const auto& [Selection, Lines] :
         {std::pair{TGridRect{4, 1, 4, 1}, All.count('\n')}, {{4, 1, 4, 2}, 3}}) {
        Grid.SetSelection(Selection);
        ExpectFileDialog(Folder("table"));
        Window().PrintDisplay(cdExport, {});
        QFile Exported(Folder("table.TXT"));
        ASSERT_TRUE(Exported.open(QFile::ReadOnly));
        EXPECT_EQ(Exported.readAll().count('\n'), Lines);
        // The next round writes to the same name and must not meet an existing file.
        ASSERT_TRUE(Exported.remove());
    }

    Table().SetRowVisible(0, false);
    // Hiding a row takes effect through the new row map, after which 11 of the 12 rows are
    // printed.
    Table().CreateRowMap();
    ExpectFileDialog(Folder("table.pdf"));
    // Asked after the file dialog, so the answers are set up in this order.
    User.ExpectAndClick("Yes"); // landscape
    Window().PrintDisplay(cdPrinter, {.ProjectDescription = "For the client"});
    const QString Page = PdfPages(Folder("table.pdf")).join(' ');
    for (const char* Text : {"For the client", ", 11 of 12 rows, Calculation results",
                             "Table of total displacements", "Clus. 6 - El."})
        EXPECT_TRUE(Page.contains(Text)) << Text << " in " << Page.toStdString();
}

TEST_F(ResultTableWindow, TheHeatPipeTableFollowsTheStep)
{
    OpenSample(skHeatPipes);
    ASSERT_TRUE(
        Form.ViewFactory().AddHeatpipeTableView(*Project, Form.ViewList(*Project).GetActiveDisplayManager()));
    const auto Text = GetContentAsText(Table());
    ASSERT_EQ(Project->SetStep(Project->Step() - 1, {}), ceNone);
    EXPECT_EQ(RowCountText(), "2 rows");
    EXPECT_NE(GetContentAsText(Table()), Text);
}

TEST_F(ResultTableWindow, ClosesWhenMemoryRunsOut)
{
    // Stands for a table that is too large: creating its constructor fails as if memory had run
    // out.
    struct THungryTable : TTableDataBase
    {
        using TTableDataBase::TTableDataBase;
        std::unique_ptr<TTableConstructor> CreateConstructor() override { throw std::bad_alloc(); }
        void SaveToXML(QXmlStreamWriter&) const override {}
        void LoadFromXML(const TXmlNode&) override {}
    };
    OpenSample(skSlope);
    auto View = std::make_unique<TFrmResultTable>(Form, std::make_unique<THungryTable>(*Project));
    View->Initialize();
    EXPECT_FALSE(View->CanShowForm());
    // The list owns the window from here on. The failed InitializeTable removes it, so Added must
    // not be used afterwards and the first view alone is left.
    auto* Added = static_cast<TFrmResultTable*>(Form.ViewList(*Project).AddView(std::move(View)));
    EXPECT_FALSE(Added->InitializeTable());
    EXPECT_EQ(Form.ViewList(*Project).Count(), 1);
    // A wait cursor set for the filling has to be taken back on the way out of the error too.
    EXPECT_EQ(QGuiApplication::overrideCursor(), nullptr);
    // One message for Initialize and one for InitializeTable.
    EXPECT_EQ(User.TakeMessages(), "Error: Not enough memory for filling the table.\n"
                                   "Error: Not enough memory for filling the table.");
}
