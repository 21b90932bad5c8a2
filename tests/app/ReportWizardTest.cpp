/*
 * Drives the report wizard through its real controls and checks the files, folders, messages and
 * program steps that result. A test opens the footing sample, shows the wizard directly or through
 * the main window's menu, ticks phases and items, and presses Next on page 8, which writes the
 * report. The helpers work on one shared pointer to the wizard in use, so a handler that gets the
 * dialog from the menu sets this pointer first. Answers to dialogs are set up before the click
 * that brings them up; messages are taken afterwards.
 */
#include "report/wizard/ReportWizard.h"
#include "curves/CurvesManager.h"
#include "entities/selection/SelectionManager.h"
#include "project/views/StoredViewList.h"

#include "MainWindowFixture.h"
#include "core/text/Xml.h"
#include "curves/GraphList.h"
#include "documents/VisualizationData.h"
#include "printing/ReportFileName.h"
#include "report/ReportFlags.h"
#include "report/wizard/ReportDialogs.h"
#include "support/FolderHashes.h"
#include "support/ResultTables.h"
#include "tableviews/ResultTableWindow.h"
#include "windows/steps/SelectSteps.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QTreeWidget>

namespace {

// A file that cannot be opened gives the same empty array as an empty file, so a comparison with
// expected content fails instead of stopping the test.
QByteArray BytesOf(const QString& FileName)
{
    QFile File(FileName);
    return File.open(QIODevice::ReadOnly) ? File.readAll() : QByteArray();
}

class ReportWizard : public TMainWindowFixture
{
protected:
    // The wizard was given the main window and the project, so it goes before the base class
    // clears up. The files of saved selections are removed because a later test would otherwise
    // find these sets in its lists and count wrong rows.
    void TearDown() override
    {
        OwnWizard.reset();
        for (const char* List : {"GeneralInformationFlagsReport", "ModelFlagsReport", "StructureFlagsReport"})
            QFile::remove(TReportFlagsList::GetFileName(List));
        TMainWindowFixture::TearDown();
    }
    // Not modal, so that the test goes on.
    void Show(const QString& Generator = {})
    {
        // On a second call the new wizard is constructed while the former one still exists; the
        // assignment destroys the former one only afterwards. Pointers to items of the former
        // wizard are invalid from then on.
        OwnWizard = std::make_unique<TfrmReportGen>(&Form, Project, Generator);
        Wizard = OwnWizard.get();
        Wizard->show();
    }
    // The name and the type must both fit a child of the wizard, because the pointer found is
    // dereferenced at once.
    template <typename T> T& Control(const char* Name) const { return *Wizard->findChild<T*>(Name); }
    void Click(const char* Name) const
    {
        // QAbstractButton::click() does nothing on a disabled button but still works on a hidden
        // one, so both states are checked first. A failed assertion leaves this helper only; the
        // test itself goes on.
        ASSERT_TRUE(Control<QAbstractButton>(Name).isVisible() && Control<QAbstractButton>(Name).isEnabled())
            << Name;
        Control<QAbstractButton>(Name).click();
    }
    // Presses the button until the title shows the wanted page. The wizard may skip pages, so the
    // clicks are not counted out beforehand. The limit of 8 ends the loop when the button does not
    // lead to the page, for example when a page refuses to be left.
    void GoTo(int Page, const char* Button = "btnNext") const
    {
        for (int Clicks = 0; Clicks < 8 && !IsAt(Page); ++Clicks)
            Click(Button);
        ASSERT_TRUE(IsAt(Page));
    }
    // The title ends with the page number, so page 3 is recognised by "[3/8]".
    bool IsAt(int Page) const { return Wizard->windowTitle().endsWith(QString("[%1/8]").arg(Page)); }
    void CheckPhases(int Count) const
    {
        TPhaseTreeModel& Phases = Control<TFrameSelectSteps>("FrameSelectSteps").Model();
        // Row 0 keeps its state. With a Count of 2, rows 1 and 2 are ticked and the later ones are
        // cleared, whatever was ticked before.
        for (int Row = 1; Row < Phases.rowCount({}); ++Row)
            Phases.setData(Phases.index(Row, 0), Row <= Count ? Qt::Checked : Qt::Unchecked,
                           Qt::CheckStateRole);
    }
    QTreeWidgetItem& Item(const char* Tree, const QString& Text) const
    {
        // Takes the first match in the tree at any depth. The text has to be long enough to tell
        // the item from earlier ones, and at least one item must match.
        return *Control<QTreeWidget>(Tree).findItems(Text, Qt::MatchStartsWith | Qt::MatchRecursive).at(0);
    }
    void Check(const char* Tree, const QString& Text) const
    {
        Item(Tree, Text).setCheckState(0, Qt::Checked);
    }
    // The items without children.
    QString Checked(const char* Tree) const
    {
        QStringList Texts;
        using TIterator = QTreeWidgetItemIterator;
        // Items with children are passed over, so a ticked group shows up only through its ticked
        // leaves. The result follows the order of the tree, as in "Arrows|Shadings".
        for (TIterator Each(&Control<QTreeWidget>(Tree), TIterator::NoChildren); *Each; ++Each)
            if ((*Each)->checkState(0) == Qt::Checked)
                Texts += (*Each)->text(0);
        return Texts.join('|');
    }
    void SaveSet(const char* Button)
    {
        User.ExpectAndClick<TReportFlagsSaveDialog>("OK");
        Click(Button);
    }
    // Of the chapter about the calculation of this phase.
    QString CalculationFile(int Phase) const
    {
        const TPhaseDataList& Phases = Project.PhaseList();
        return SanitizeReportFileName(QString("1.1.1.%1 Calculation information, %2 (%1/%3).TXT")
                                          .arg(Phase)
                                          .arg(Phases.GetPhase(Phase)->Description())
                                          .arg(Phases.DetermineLastStepOfPhase(Phase)));
    }
    // QDir sorts by name and leaves out folders and hidden files, so indexes into the result
    // follow the chapter numbers.
    QStringList Files() const { return QDir(Folder("Dam/Report")).entryList(QDir::Files); }

    TOutputProjectManager& Project = Open(skFooting, "Dam")->Manager;
    // Must stay below Project, as members are initialized in the order of their declaration. It is
    // the step that has to be shown again after a report has gone through other phases.
    const int FirstStep = Project.Step();
    std::unique_ptr<TfrmReportGen> OwnWizard;
    // Does not own the wizard. It points to OwnWizard or to a dialog that the main window runs,
    // and in the second case it is valid only while that dialog exists.
    TfrmReportGen* Wizard = nullptr;
};

} // namespace

TEST_F(ReportWizard, WritesTheOpenViewsAndChartsAndLeavesTheViewsAsTheyWere)
{
    const auto Sand = Project.DataModel().Mesh.ElementsOfCluster(scSand);
    ASSERT_TRUE(Form.ViewFactory().AddModelTableView(Project, CatalogueEntry(riDeformedMesh),
                                                     std::vector<int>{Sand[0]}));
    const auto& Table = dynamic_cast<TFrmResultTable&>(*Form.ActiveView()).Document();
    // The report loads other steps. This value of the step shown at first is compared at the end,
    // to prove that the open table was brought back.
    const double Shown = CellOf(Table, ctUy, 0);
    TGraph Graph;
    Graph.Settings.ChartTitle = "Steps";
    Graph.Curves.resize(1);
    Project.CurvesManager().PrepareGraphs().Save(Graph);

    // The handler is registered before the menu command because the dialog is modal there and Run
    // does not return until it ends.
    User.Expect<TfrmReportGen>([&](TfrmReportGen& Dialog) {
        Wizard = &Dialog;
        // The button can be clicked in HandsTheChaptersAndAnyTitleToTheGenerator, which names a
        // generator program; here none is named.
        EXPECT_FALSE(Control<QAbstractButton>("rbDocument").isEnabled());
        CheckPhases(2);
        GoTo(6);
        Click("btnSelectViewAll");
        GoTo(7);
        Click("btnSelectAllCurves");
        GoTo(8);
        EXPECT_EQ(Control<QLabel>("lblNrPhases").text(), "2");
        // Two phases of the plot make two PNG files, and the chart adds one WMF file.
        EXPECT_EQ(Control<QLabel>("lblNrImages").text(), "3");
        // The table is written once for each of the two phases, so its rows count twice, and the
        // chart adds a row for each existing step. std::ssize keeps the sum signed like the number
        // from the label.
        EXPECT_EQ(Control<QLabel>("lblNrRows").text().toInt(),
                  2 * Table.TableManager().RowCount() + std::ssize(Project.ExistingSteps()) + 5);
        Click("btnNext");
        EXPECT_FALSE(Dialog.isVisible());
        // Needed if the report fails: the dialog would then stay open and Run would never return.
        Dialog.reject();
    });
    Run("mnuReportGenerator");
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("The report is complete"));

    QStringList Names;
    for (const QString& File : Files())
        Names += File.section(' ', 0, 0) + File.right(4);
    EXPECT_EQ(Names.join(' '), "4.1.1.PNG 4.1.2.PNG 4.2.1.TXT 4.2.2.TXT 5.1.WMF 5.1.1.TXT 5.1.2.TXT");
    // Open views are offered like stored ones, but must not remain in the project's list of stored
    // views.
    EXPECT_EQ(Project.StoredViewList().Count(), 0);
    EXPECT_EQ(Project.Step(), FirstStep);
    EXPECT_EQ(CellOf(Table, ctUy, 0), Shown);
}

TEST_F(ReportWizard, ItsLastMessageHasAllProblems)
{
    constexpr int Count = 14;
    QString Xml =
        QString::fromUtf8(TStoredView(*Form.ActiveView()->VisualizationData(), "View 0.", false).Xml());
    // Points the view to step 999, which the sample does not have. An attribute list like
    // position="12" time="3.5" last="1" shrinks to position="999", so that nothing else in it can
    // still identify a step.
    Xml.replace(QRegularExpression(R"( position="\d+"( time="[^"]*")?( last="1")?)"), " position=\"999\"");
    for (int Number = 1; Number <= Count; ++Number)
        Project.StoredViewList().Add(TStoredView::LoadFromXML(
            QString(Xml).replace("View 0.", QString("View %1.").arg(Number)).toUtf8()));
    Show();
    GoTo(2);
    auto& Phases = Control<TFrameSelectSteps>("FrameSelectSteps").Model();
    Phases.setData(Phases.index(Project.PhaseList().GetIndexOfPhase(Project.Phase()), 0), Qt::Checked,
                   Qt::CheckStateRole);
    GoTo(6);
    Click("btnSelectViewAll");
    GoTo(8);
    User.Expect<TReportOutcomeDialog>([&](TReportOutcomeDialog& Dialog) {
        const QString Text = Dialog.findChild<QPlainTextEdit*>("mmOutcome")->toPlainText();
        // Asks for each view by its number, so a message that is cut off after the first few
        // problems fails here and names the views that are absent.
        for (int Number = 1; Number <= Count; ++Number)
            EXPECT_TRUE(Text.contains(QString("View %1.: Its step is gone").arg(Number))) << Number;
        Dialog.accept();
    });
    Click("btnNext");
}

TEST_F(ReportWizard, NamesADamagedFileOfSelections)
{
    const QString FileName = TReportFlagsList::GetFileName("ModelFlagsReport");
    QFile File(FileName);
    // The XML breaks off inside a tag. The file is closed before the wizard is shown, so that the
    // text has left the buffer, and the message is already there when the wizard has been made.
    ASSERT_TRUE(File.open(QIODevice::WriteOnly) && File.write("<ReportFlagsList><Rep") > 0);
    File.close();
    Show();
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("Could not read " + AsShown(FileName)));
}

TEST_F(ReportWizard, WritesStructureViewsCutsAndTheirTablesForAnotherStep)
{
    TViewFactory& Factory = Form.ViewFactory();
    // Looks up the active view on each call, so the result changes as views are opened. The cast
    // throws std::bad_cast if that view shows another kind of data.
    const auto Display = [&]() -> TDisplayManager& {
        return dynamic_cast<TVisualizationData&>(*Form.ActiveView()->VisualizationData()).DisplayManager();
    };
    Project.SelectionManager().SelectStructuralElementAll({esPlate});
    ASSERT_TRUE(Factory.AddStructuresView(Project, &Display()));
    const TCrossSectionPoints Line = CrossSectionPoints2D({5, -1, 0}, {9, -19, 0}, false);
    const int Cut = Factory.AddCrossSectionView(Project, &Display(), Line);
    // Kept while the cut is the active view, since the table opened next takes its place and
    // Display() would no longer lead to the cut.
    const TDisplayManager& OfCut = Display();
    ASSERT_TRUE(Factory.AddCrossSectionTableView(Project, OfCut, Cut, Line));
    ASSERT_TRUE(Factory.AddCSCurvesView(Project, OfCut, Line, {FirstStep}));

    User.Expect<TfrmReportGen>([&](TfrmReportGen& Dialog) {
        Wizard = &Dialog;
        CheckPhases(1);
        GoTo(6);
        Click("btnSelectViewAll");
        GoTo(8);
        Click("btnNext");
        Dialog.reject();
    });
    Run("mnuReportGenerator");
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("The report is complete"));

    QStringList Names;
    for (const QString& File : Files())
        Names += File.section(' ', 0, 0) + File.right(4);
    // The second number counts the views in the order of opening: the first plot, the structures,
    // the cut, its table and its curves. The third number is the phase. The curves have none, as
    // they were opened with a step of their own.
    ASSERT_EQ(Names.join(' '), "4.1.1.PNG 4.2.1.PNG 4.3.1.PNG 4.4.1.TXT 4.5.WMF");
    // The file of the curves sorts last and is left out, because it does not belong to the ticked
    // phase.
    for (const QString& File : Files().first(4))
        EXPECT_TRUE(File.contains(TSampleModel(skFooting).Phases[1].Name)) << qPrintable(File);
}

TEST_F(ReportWizard, RefusesABadFolderAndAnEmptyReport)
{
    Show();
    // An ordinary file in the place of a folder makes it impossible to create "file/below".
    Folder.Write("file");
    for (const auto& [Text, Message] :
         {std::pair(QString(), "Please specify"), {Folder("file/below"), "not able to create"}}) {
        Control<QLineEdit>("edtDir").setText(Text);
        Click("btnNext");
        EXPECT_THAT(User.TakeMessages(), testing::HasSubstr(Message));
        EXPECT_TRUE(IsAt(1));
    }
    Control<QLineEdit>("edtDir").setText(Folder("new/report"));
    GoTo(5);
    Check("TreeModel", "Deformed mesh"); // but no phase
    // One click leads from page 5 to page 8, and the way back skips pages 6 and 7 too. Without a
    // phase the last page can be seen, but there is nothing to write.
    Click("btnNext");
    EXPECT_TRUE(IsAt(8));
    EXPECT_FALSE(Control<QAbstractButton>("btnNext").isEnabled());
    Click("btnPrevious");
    EXPECT_TRUE(IsAt(5));
}

TEST_F(ReportWizard, CanRunAgainAfterACancellationAndAsksBeforeOverwriting)
{
    Show();
    CheckPhases(3);
    Check("TreeInput", "Calculation information");
    GoTo(8);
    // Done lets the cancellation happen once: std::exchange returns false the first time phase 2
    // is loaded and true in the second run. The timer puts the click off until the event loop
    // runs, so it does not come in the middle of the step change.
    const auto Link = Project.OnStepChanged.AddHandler([&, Done = false](int, int Phase) mutable {
        if (Phase == 2 && !std::exchange(Done, true))
            QTimer::singleShot(0, Wizard, [&] { Click("btnCancel"); });
    });
    Click("btnNext");
    // Phase 1 was finished before the cancellation during phase 2, and its file stays because
    // there was no earlier report to go back to.
    ASSERT_EQ(Files().size(), 1);
    EXPECT_TRUE(Wizard->isVisible());
    EXPECT_EQ(Project.Step(), FirstStep);

    // A file of the user, with exactly the name that the chapter of phase 2 will get.
    const QString Kept = "Dam/Report/" + CalculationFile(2);
    Folder.Write(Kept, "mine");
    // The first answer concerns the report that the cancelled run left, the second the user's own
    // file, which is not part of that report and is therefore asked about separately.
    User.ExpectAndClick("Replace it");
    User.ExpectAndClick<TConfirmOverwriteFile>("Skip");
    Click("btnNext");
    // New files for phases 1 and 3, and the one that was skipped.
    EXPECT_EQ(Files().size(), 3);
    EXPECT_EQ(BytesOf(Folder(Kept)), "mine");
    EXPECT_FALSE(Wizard->isVisible());
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("The report is complete"));
}

TEST_F(ReportWizard, ReplacesWhatAFailedReportWrote)
{
    Show();
    CheckPhases(2);
    Check("TreeInput", "Calculation information");
    GoTo(8);
    // A folder with the name of the chapter's file makes writing fail even after "Overwrite".
    // Files() does not count it, so just the file of phase 1 is left below.
    const QString Obstacle = Folder("Dam/Report/" + CalculationFile(2));
    QDir().mkpath(Obstacle);
    User.ExpectAndClick<TConfirmOverwriteFile>("Overwrite");
    Click("btnNext");
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("Cannot write the file"));
    ASSERT_EQ(Files().size(), 1);

    QDir().rmdir(Obstacle);
    User.ExpectAndClick("Replace it");
    Click("btnNext");
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("The report is complete"));
    EXPECT_EQ(Files().size(), 2);
}

TEST_F(ReportWizard, ReplacesExactlyWhatTheEarlierReportWroteOrUsesANewFolder)
{
    // Writes a report with the first phases and gives the answer to the question about an earlier
    // report. An empty answer means that no question is expected.
    const auto WriteReport = [this](int Phases, const QString& Answer) {
        Show();
        EXPECT_FALSE(QDir(Folder("Dam/Report 2")).exists());
        if (!Answer.isEmpty())
            User.ExpectAndClick(Answer);
        CheckPhases(Phases);
        Check("TreeInput", "Calculation information");
        GoTo(8);
        Click("btnNext");
        EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("The report is complete. It is in the folder " +
                                                            AsShown(Folder("Dam/Report"))));
    };
    WriteReport(3, {});
    ASSERT_EQ(Files().size(), 3);
    const QStringList First = Files();
    // Not written by the wizard, so replacing the report has to leave it alone. The second run
    // then removes three chapters and writes one, which makes two files with these notes.
    Folder.Write("Dam/Report/9.9 My notes.TXT", "mine");
    WriteReport(1, "Replace it");
    EXPECT_EQ(Files(), QStringList({First[0], "9.9 My notes.TXT"}));
    // The former folder keeps its chapter and the notes, and the two new chapters go to "Report
    // 2".
    WriteReport(2, "New folder");
    EXPECT_EQ(Files().size(), 2);
    EXPECT_EQ(QDir(Folder("Dam/Report 2")).entryList(QDir::Files).size(), 2);
}

TEST_F(ReportWizard, AReportThatIsCancelledLeavesTheFormerOne)
{
    const auto Begin = [this](int Phases) {
        Show();
        CheckPhases(Phases);
        Check("TreeInput", "Calculation information");
        GoTo(8);
    };
    Begin(2);
    Click("btnNext");
    User.TakeMessages();
    // Hashes reveal changed content as well as lost or additional files. Two phases give three
    // entries, since the report's own list of files is included, which Files() does not show.
    const auto Former = FolderHashes(Folder("Dam/Report"));
    ASSERT_EQ(Former.size(), 3) << "with the list of its files";

    User.ExpectAndClick("Replace it");
    Begin(3);
    // Added after the first report, so that only the second one is cancelled. The click is put off
    // to the event loop, outside the step change.
    const auto Link = Project.OnStepChanged.AddHandler([&](int, int Phase) {
        if (Phase == 2)
            QTimer::singleShot(0, Wizard, [&] { Click("btnCancel"); });
    });
    Click("btnNext");
    EXPECT_EQ(FolderHashes(Folder("Dam/Report")), Former);
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("The former report was kept."));
}

TEST_F(ReportWizard, LeavesNoFolderWhenNothingIsWritten)
{
    Show();
    Control<QLineEdit>("edtDir").setText(Folder("new/report"));
    GoTo(3);
    Click("btnCancel");
    // Looks at the parent too: leaving page 1 has checked the folder, and no part of the path may
    // remain after that.
    EXPECT_FALSE(QDir(Folder("new")).exists());
}

TEST_F(ReportWizard, ARefusedReportLeavesNoFolder)
{
    Show();
    CheckPhases(2);
    Check("TreeInput", "Calculation information");
    Control<QLineEdit>("edtDir").setText(Folder("new/report"));
    GoTo(8);
    QFile Mesh(Project.Is3D() ? Project.ProjectDir().ZMS() : Project.ProjectDir().MSH());
    // QFile can set the time only while the file is open. The new time lies 60 seconds ahead, so
    // it differs from the known one however coarse the file system's times are. This happens after
    // the wizard was shown, so the change is noticed when writing starts.
    ASSERT_TRUE(Mesh.open(QIODevice::ReadWrite));
    // generated again meanwhile
    ASSERT_TRUE(Mesh.setFileTime(QDateTime::currentDateTime().addSecs(60), QFile::FileModificationTime));
    Mesh.close();
    Click("btnNext");
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("has been modified"));
    EXPECT_FALSE(QDir(Folder("new")).exists());
}

TEST_F(ReportWizard, AModifiedProjectIsReloadedBeforeTheUserChoosesAnything)
{
    QFile Mesh(Project.ProjectDir().MSH());
    ASSERT_TRUE(Mesh.open(QIODevice::ReadWrite));
    ASSERT_TRUE(Mesh.setFileTime(QDateTime::currentDateTime().addSecs(60), QFile::FileModificationTime));
    Mesh.close();
    // With this answer no wizard is expected. The next command has to ask again, and after
    // "Reload" the wizard opens.
    User.ExpectAndClick("Continue");
    Run("mnuReportGenerator");
    User.ExpectAndClick("Reload");
    User.Expect<TfrmReportGen>([&](TfrmReportGen& Dialog) {
        Wizard = &Dialog;
        CheckPhases(1);
        Check("TreeInput", "Calculation information");
        GoTo(8);
        Click("btnNext");
        Dialog.reject();
    });
    Run("mnuReportGenerator");
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("The report is complete"));
}

TEST_F(ReportWizard, SavedSetsRestoreTheirBoxesAndPlotTypes)
{
    Show();
    GoTo(3);
    Check("TreeInput", "Fixities plot");
    SaveSet("btnSaveGISet");
    GoTo(4);
    QTreeWidgetItem* Image = &Item("TreeModel", "Total displacements");
    // The first component below the result. The pointer is used further on, because the item stays
    // when the selection changes between plain and advanced and merely gains or loses plot types
    // as children.
    Image = Image->child(0);
    const QString Name = Image->text(0);
    Image->setCheckState(0, Qt::Checked);
    Click("btnAdvancedSelectionModel");
    // The tick of the plain selection has passed to one plot type. Going back below turns the two
    // ticked plot types into one tick on the component.
    EXPECT_EQ(Checked("TreeModel"), "Shadings");
    Image->child(0)->setCheckState(0, Qt::Checked);
    SaveSet("btnModelSetSave");
    Click("btnAdvancedSelectionModel");
    EXPECT_EQ(Checked("TreeModel"), Name);

    Show();
    // The former wizard was replaced without being closed, so its ticks are not taken over.
    // OpensWithWhatWasChosenLast closes it first.
    EXPECT_EQ(Checked("TreeInput") + Checked("TreeModel"), "");
    Control<QListWidget>("lbGISet").setCurrentRow(2);
    // Rows 0 to 2 are fixed sets, as the count of 3 after the deletion shows, so the saved set is
    // in row 3. Choosing it brings back the advanced selection as well, since plot types are
    // ticked.
    Control<QListWidget>("lbModelViewSet").setCurrentRow(3);
    EXPECT_EQ(Checked("TreeInput"), "Fixities plot");
    EXPECT_EQ(Checked("TreeModel"), "Arrows|Shadings");

    GoTo(4);
    User.ExpectAndClick("No");
    Click("btnDeleteModelSet");
    EXPECT_EQ(Checked("TreeModel"), "Arrows|Shadings");
    User.ExpectAndClick("Yes");
    Click("btnDeleteModelSet"); // "All (Advanced selection)" is next
    EXPECT_EQ(Item("TreeModel", "Total displacements").checkState(0), Qt::Checked);
    EXPECT_FALSE(Control<QAbstractButton>("btnDeleteModelSet").isEnabled());
    // Another wizard reads the sets afresh, which shows that the deletion reached the file.
    Show();
    EXPECT_EQ(Control<QListWidget>("lbModelViewSet").count(), 3);
}

TEST_F(ReportWizard, OpensWithWhatWasChosenLast)
{
    for (const char* Name : {"Other view", "Chosen view"})
        Project.StoredViewList().Add({*Form.ActiveView()->VisualizationData(), Name, false});
    Show();
    Control<QLineEdit>("edtDir").setText(Folder("May"));
    CheckPhases(2);
    Check("TreeInput", "Calculation information");
    Control<QListWidget>("lbModelViewSet").setCurrentRow(1);
    GoTo(5);
    Click("btnAdvancedSelectionStructure");
    Item("TreeStructure", "|u|").child(1)->setCheckState(0, Qt::Checked);
    // Only the second view is ticked, so the states are recorded as "0" and "2", the values of
    // Qt::Unchecked and Qt::Checked. A mix-up of the two rows would show.
    Control<QListWidget>("clbSelectViews").item(1)->setCheckState(Qt::Checked);
    // Reads through the Wizard pointer when it is called, so the same function serves the wizard
    // before and after it is reopened.
    const auto Choices = [this] {
        QStringList Texts{Control<QLineEdit>("edtDir").text(), Checked("TreeInput"), Checked("TreeModel"),
                          Control<QListWidget>("lbModelViewSet").currentItem()->text(),
                          Checked("TreeStructure")};
        for (const int Step : Control<TFrameSelectSteps>("FrameSelectSteps").GetSelectedStep())
            Texts += QString::number(Step);
        for (int Row = 0; Row < 2; ++Row)
            Texts += QString::number(Control<QListWidget>("clbSelectViews").item(Row)->checkState());
        return Texts;
    };
    const QStringList Chosen = Choices();
    QTest::keyClick(Wizard, Qt::Key_Escape);
    Show();
    EXPECT_EQ(Choices(), Chosen);
}

TEST_F(ReportWizard, AnAdvancedSelectionOfA2DProjectFindsWhatCorrespondsIn3D)
{
    // Finds the plot types of one result of one structure. The same result can occur below several
    // structures, so each match is followed up to its top item. The map is empty if nothing fits.
    const auto BoxesOf = [this](const QString& Structure, const QString& Result) {
        for (QTreeWidgetItem* Item :
             Control<QTreeWidget>("TreeStructure").findItems(Result, Qt::MatchExactly | Qt::MatchRecursive)) {
            const QTreeWidgetItem* Top = Item;
            while (Top->parent())
                Top = Top->parent();
            if (Top->text(0) != Structure)
                continue;
            std::map<QString, QTreeWidgetItem*> Boxes;
            for (int Child = 0; Child < Item->childCount(); ++Child)
                Boxes[Item->child(Child)->text(0)] = Item->child(Child);
            return Boxes;
        }
        return std::map<QString, QTreeWidgetItem*>();
    };
    const auto Missing = [this] {
        QString Shown;
        // Several pages have a label of this name; the visible one belongs to the current page.
        for (const QLabel* Label : Wizard->findChildren<QLabel*>("lblMissing"))
            if (Label->isVisible())
                Shown += Label->text();
        return Shown;
    };
    Show();
    GoTo(5);
    Click("btnAdvancedSelectionStructure");
    for (const auto& [Structure, Result, PlotType] : {std::tuple("Plate", "|u|", "Deformations"),
                                                      {"Interface", "|u_rel#|", "Distribution"},
                                                      {"Interface", "|u_rel#|", "Node labels"},
                                                      {"Plate", "Bending moment M", "Distribution"}}) {
        // A missing plot type makes the map insert a null pointer, which the assertion below
        // reports. The item itself belongs to the tree and outlives the temporary map.
        QTreeWidgetItem* Box = BoxesOf(Structure, Result)[PlotType];
        ASSERT_TRUE(Box) << Structure << Result;
        Box->setCheckState(0, Qt::Checked);
    }
    SaveSet("btnStructureSetSave");
    EXPECT_EQ(Missing(), "");

    OwnWizard = std::make_unique<TfrmReportGen>(&Form, Open(skBlock, "3D")->Manager, QString());
    Wizard = OwnWizard.get();
    Wizard->show();
    GoTo(5);
    Control<QListWidget>("lbStructureViewSet").setCurrentRow(3);
    // Three of the four saved boxes have a counterpart: two plot types under their 3D names and
    // the node labels unchanged. The fourth is counted as lacking.
    EXPECT_EQ(Checked("TreeStructure"), "Deformations plane|Distribution plane|Node labels");
    EXPECT_EQ(BoxesOf("Plate", "|u|")["Deformations plane"]->checkState(0), Qt::Checked);
    EXPECT_EQ(Missing(), "Items of this set that this project lacks: 1");
}

TEST_F(ReportWizard, HandsTheChaptersAndAnyTitleToTheGenerator)
{
    // Quotes, spaces, a word like an option and a shell variable: the title arrives unchanged only
    // if it is passed as a single argument without a shell in between.
    const QString Title = R"(The "big" dam" /outputdir "$HOME)";
    const_cast<TProjectData&>(Project.ProjectData()).Title = Title;
    const QString Generator = Folder("Report Generator");
    // The fourth argument is the output folder with its final slash. The script writes its
    // arguments there, one on a line, under another name and then renames the file, so "arguments"
    // appears only when it is complete.
    Folder.Write("Report Generator", R"(#!/bin/sh
printf '%s\n' "$@" > "$4"new && mv "$4"new "$4"arguments
)");
    Show(Generator);
    Click("rbDocument");
    CheckPhases(2);
    Check("TreeInput", "General project information");
    Check("TreeInput", "Table of node fixities");
    GoTo(8);
    Click("btnNext");
    // The script has no permission to execute yet. The wizard has to stay open so that the second
    // click can try again.
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("could not be started"));

    QFile::setPermissions(Generator, QFile::ReadOwner | QFile::ExeOwner);
    Click("btnNext");
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("The document is being made"));
    ASSERT_TRUE(QTest::qWaitFor([&] { return Files() == QStringList{"arguments"}; }, 30'000));
    // The last line ends with a line break, so the split yields an empty text at the end, which
    // the comparison below includes.
    const QStringList Arguments = QString::fromUtf8(BytesOf(Folder("Dam/Report/arguments"))).split('\n');
    const QString Context = Arguments.value(1);
    // Must hold before the folder is removed below: an empty path would make dir() the current
    // folder, and everything in it would be deleted.
    ASSERT_TRUE(Context.contains("/SorvikReportGenerator-"));
    QDir Chapters = QFileInfo(Context).dir();
    const auto Remove = qScopeGuard([&] { Chapters.removeRecursively(); });
    EXPECT_THAT(Arguments,
                testing::ElementsAre("/content", Context, "/outputdir", Folder("Dam/Report/"),
                                     "/projectfilename", Project.ProjectName(), "/desc", Title, ""));
    QStringList Numbers;
    for (const TXmlNode& Chapter : TXmlNode::Parse(BytesOf(Context)).Children()) {
        Numbers += Chapter.String(u"Number");
        EXPECT_TRUE(Chapters.exists(Chapter.String(u"File")));
    }
    EXPECT_EQ(Numbers.join(' '), "1.1.1.1 1.1.1.2 1.1.2");
    // The three chapters and the file that lists them.
    EXPECT_EQ(Chapters.entryList(QDir::Files).size(), 4);
}
