/*
 * Checks in which order views are loaded, refreshed, closed and freed, and how cuts get their
 * numbers, mostly by comparing a log with an expected sequence. TDocument and TNamedView write to
 * the shared Log, and creating a document for a request keeps that request in LastRequest, where
 * tests read what the factory asked for. OpenWith names the views and then clears the log, so a
 * test sees just what happens afterwards. The name also steers a view: "empty", "fails" and
 * "throws" change how it answers or reacts. The StoredCuts tests use the plain main window fixture
 * instead.
 */
#include "MainWindowFixture.h"
#include "catalogue/ReportCatalogue.h"
#include "project/OpenCuts.h"
#include "project/views/StoredView.h"
#include "support/NoteDocument.h"
#include "widgets/Commands.h"
#include "windows/ViewArea.h"

#include <QClipboard>
#include <QComboBox>
#include <QMdiSubWindow>
#include <QTreeWidget>

using testing::ElementsAre;
using testing::IsEmpty;

// The view list, the factory and the project manager window, with views that only note what happens to them.

namespace {

// At namespace scope because the factory creates the views and documents, which have no link to
// the running test.
std::vector<std::string> Log;
// Overwritten by each document created from a request, so it tells about the newest one only.
TViewRequest LastRequest;

// The number gives each view kind a document class of its own, although the code is the same for
// all.
template <int Kind> struct TDocument : TNoteDocument
{
    using TNoteDocument::TNoteDocument;
    // Logs the name as it is at destruction, so a view renamed by OpenWith is reported under its
    // new name.
    ~TDocument() override { Log.push_back("freed " + Note.toStdString()); }
    static std::unique_ptr<TDocument> CreateEmpty(TOutputProjectManager& Project)
    {
        return std::make_unique<TDocument>(Project);
    }
    static std::unique_ptr<TDocument> Create(TOutputProjectManager& Project, const TViewRequest& Request)
    {
        LastRequest = Request;
        // A cut placed at height 100 exceeds 99 and gets a document named "empty", which
        // TNamedView refuses to show. This imitates a cut that misses the model.
        return std::make_unique<TDocument>(Project, Request.CrossSectionPoints.P1.Y > 99 ? "empty" : "view");
    }
};

struct TNamedView : TFrmMDIViewBase
{
    using TFrmMDIViewBase::TFrmMDIViewBase;

    // Returns a reference into the document, so a test can rename a view by assigning to it. The
    // cast is unchecked and needs a document derived from TNoteDocument, which the registered
    // kinds have.
    QString& Name() const { return static_cast<TNoteDocument*>(VisualizationData())->Note; }
    void Note(const std::string& Event) const { Log.push_back(Event + ' ' + Name().toStdString()); }
    bool IsPlot() const override { return !CutNumber(); }
    // A refusal here makes the factory close the new view again and report failure.
    bool CanShowForm() const override { return Name() != "empty"; }
    void PrepareLoadingData() override { Note("loading"); }
    void UnitsChanged(const TUnitConverter& Old, const TUnitConverter& New) override
    {
        Note((Old.ProjectUnit(unLength) + " to " + New.ProjectUnit(unLength)).toStdString());
    }
    void PrepareClosing() override { Note("closing"); }
    // The event is logged first, so a view that closes itself or throws has still left its mark.
    // "fails" stands for a view that goes away during a refresh, "throws" for one that runs out of
    // memory.
    void ReInitializeDisplay() override
    {
        Note("refresh");
        if (Name() == "fails")
            close();
        else if (Name() == "throws")
            throw std::bad_alloc();
    }
};

// Without a document class: the first that is registered for a kind would stay for all other tests.
template <TViewKind Kind>
constexpr TViewKindRow Row{
    Kind, StorableView<TDocument<int(Kind)>, TNamedView, TDocument<int(Kind)>::Create>(Kind).Create};
// Handed to the main window fixture, so that the factory opens these kinds with the noting views
// and documents.
constexpr TViewKindRow StorableKinds[] = {Row<TViewKind::Model>, Row<TViewKind::CrossSection>,
                                          Row<TViewKind::CSStructures>, Row<TViewKind::Structures>};

class Views : public TMainWindowFixture
{
protected:
    Views() : TMainWindowFixture(StorableKinds) {}

    // With a view of each name.
    TOpenProject& OpenWith(const QStringList& Names)
    {
        TOpenProject& Project = *Open(File);
        for (const QString& Name : Names) {
            // Opening the project already gives one view, which takes the first name; each further
            // name adds a view. The comparison is by text, so repeating the first name would
            // rename the active view instead of adding one.
            if (Name != Names.first())
                Form.ViewFactory().AddModelView(Project.Manager);
            static_cast<TNamedView*>(Form.ActiveView())->Name() = Name;
        }
        // Comes last, to drop the events caused by opening and adding views.
        Log.clear();
        return Project;
    }

    const QString File = Write(skFooting, "2d");
};

TEST_F(Views, FollowAStepOrUnitChangeByAnybody)
{
    // A second project that must stay silent: an entry for "other" in the log would break the
    // comparisons below.
    OpenWith({"other"});
    TOutputProjectManager& Project = OpenWith({"a", "b"}).Manager;
    ASSERT_EQ(Project.SetStep(2), ceNone);
    // Loading goes through the views in list order. Refreshing starts with b, which is active
    // because it was added last. Taking the log out leaves it empty for the unit change.
    EXPECT_THAT(std::exchange(Log, {}), ElementsAre("loading a", "loading b", "refresh b", "refresh a"));
    EXPECT_TRUE(Form.findChild<QComboBox*>("cbSteps")->currentText().endsWith("(Step 2)"));

    Project.DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
    // Setting the unit alone tells the views nothing; this call passes the old and the new unit on
    // to them.
    Project.DisplayUnitsChanged();
    EXPECT_THAT(Log, ElementsAre("m to mm b", "m to mm a"));
}

TEST_F(Views, LetGoBeforeTheirDocumentIsFreedAndOutliveTheirCloseHandling)
{
    TOpenProject& Project = OpenWith({"fails", "b"});
    const QPointer<TFrmMDIViewBase> View = Form.ActiveView();
    {
        // While this object lives, views refuse to close. The inner scope ends it before the real
        // close below.
        const TKeepViewsOpen Printing;
        EXPECT_FALSE(View->parentWidget()->close());
        EXPECT_FALSE(Project.Views.CloseAllViews());
        EXPECT_THAT(Log, IsEmpty()) << "a refused close must leave the view alive";
    }
    EXPECT_TRUE(View->parentWidget()->close());
    // The document goes at once, but the view object lasts until the event loop runs, as the next
    // checks show. A view can therefore close itself within its own handler and still return
    // through its own code.
    EXPECT_THAT(Log, ElementsAre("closing b", "freed b"));
    EXPECT_EQ(Form.ActiveView(), Project.Views.GetViews(0));
    EXPECT_TRUE(View);
    EXPECT_TRUE(QTest::qWaitFor([&] { return !View; }));

    // The last view closes itself in the middle of a step change.
    EXPECT_EQ(Project.Manager.SetStep(2), ceNone);
    EXPECT_TRUE(WaitForProjects(0));
    EXPECT_TRUE(QTest::qWaitFor([&] { return Form.findChildren<QMdiSubWindow*>().isEmpty(); }));
}

// The throwing view is active and is refreshed first. The exception has to reach the caller, but
// not before the other view and the step box have been brought up to date.
TEST_F(Views, AllFollowAStepChangeAlthoughOneFails)
{
    TOutputProjectManager& Project = OpenWith({"a", "throws"}).Manager;
    EXPECT_THROW(Project.SetStep(2), std::bad_alloc);
    EXPECT_THAT(Log, testing::Contains("refresh a"));
    EXPECT_TRUE(Form.findChild<QComboBox*>("cbSteps")->currentText().endsWith("(Step 2)"));
}

TEST_F(Views, AskNothingOfTheirDocumentAfterACommandClosedThem)
{
    TOpenProject& Project = OpenWith({"a"});
    TFrmMDIViewBase& View = *Form.ActiveView();
    TCommands Commands(View);
    // Stands for a check that reads the document. It reports a failure if the command list asks it
    // again once the view is closed.
    const auto HasDocument = [&] {
        EXPECT_FALSE(View.IsClosed());
        return true;
    };
    Commands
        .Add({.Name = "Close", .IsEnabled = HasDocument, .Run = [&] { Form.Projects().Remove(&Project); }})
        ->trigger();
    // The reference is still usable because a closed view is deleted later, not within the
    // command.
    EXPECT_TRUE(View.IsClosed());
}

TEST_F(Views, KeepTheirProjectAndStepDuringPrintingAndAnimation)
{
    TOutputProjectManager& Project = OpenWith({"a"}).Manager;
    const int Step = Project.Step();
    const auto TryEverything = [&] {
        Form.Command(THostCommand::PreviousStep)->trigger();
        for (const char* Command :
             {"mnuCloseWindow", "mnuCloseActiveProject", "mnuCloseAllProjects", "mnuExit"})
            Run(Command);
        // Checked before the step is read, since Project would no longer exist if one of the
        // commands had closed it.
        ASSERT_EQ(Form.Projects().Count(), 1);
        EXPECT_EQ(Project.Step(), Step);
        EXPECT_TRUE(Form.isVisible());
    };
    {
        const TKeepViewsOpen Printing;
        // An assertion inside the lambda leaves only the lambda. This wrapper ends the test as
        // well, so the second half does not run on a closed project.
        ASSERT_NO_FATAL_FAILURE(TryEverything());
    }
    // Has to stay in scope to the end of the test, because the hold lasts as long as this object.
    const auto Animating = Project.HoldViews();
    TryEverything();
}

TEST_F(Views, OfEveryCutGiveTheirNumberBack)
{
    TOpenProject& Open = OpenWith({"model"});
    TOutputProjectManager& Project = Open.Manager;
    TViewFactory& Factory = Form.ViewFactory();
    const TCrossSectionPoints Inside, Outside = CrossSectionPointsHorizontal(true, 100);
    // The outside cut briefly has a view and a number. Both are given up again, which is why the
    // next cut still gets 0.
    EXPECT_EQ(Factory.AddCrossSectionView(Project, nullptr, Outside), -1);
    EXPECT_EQ(User.TakeMessages(), "Note: Cross section does not intersect any soil elements.");
    EXPECT_THAT(Log, ElementsAre("closing empty", "freed empty"));
    // Cuts of structures and cuts of soil draw from one series of numbers, so these two get 0 and
    // 1.
    EXPECT_EQ(Factory.AddCSStructureView(Project, nullptr, {}, Inside), 0);
    EXPECT_EQ(Factory.AddCrossSectionView(Project, nullptr, Inside), 1);
    // View 0 is the model and view 1 the cut with number 0. Closing that one frees the 0 for the
    // next cut, while 1 remains in use.
    Open.Views.Close(Open.Views.GetViews(1));
    EXPECT_EQ(Factory.AddCrossSectionView(Project, nullptr, Inside), 0);
}

using StoredCuts = TMainWindowFixture;

TEST_F(StoredCuts, KeepTheirLetterWhileItIsFree)
{
    TOutputProjectManager& Project = Open(skFooting, "2d")->Manager;
    TViewFactory& Factory = Form.ViewFactory();
    const TCrossSectionPoints Line = CrossSectionPoints2D({4, 0, 0}, {4, -9, 0}, false);
    ASSERT_EQ(Factory.AddCrossSectionView(Project, nullptr, Line), 0);
    TFrmMDIViewBase* First = Form.ActiveView();
    ASSERT_EQ(Factory.AddCrossSectionView(Project, nullptr, Line), 1);
    TFrmMDIViewBase* Second = Form.ActiveView();
    // Taken from the second cut, so the number it remembers is 1.
    const TStoredView Stored(*Second->VisualizationData(), {}, true);
    for (TFrmMDIViewBase* View : {First, Second})
        View->close();
    // Carries out the pending deletions now instead of waiting for the event loop, so that nothing
    // of the closed views remains.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    // The first reopening gets its own number 1 back. The second finds 1 taken and gets the lowest
    // free number, 0, and the third gets 2.
    for (const int Expected : {1, 0, 2})
        EXPECT_EQ(Factory.AddFromStoredView(Project, Stored)->CutNumber()->Number(), Expected);
}

TEST_F(StoredCuts, TakeTheNextFreeNumberOrStayClosed)
{
    TOpenProject& Opened = *Open(skBlock, "3d");
    TOutputProjectManager& Project = Opened.Manager;
    TViewFactory& Factory = Form.ViewFactory();
    ASSERT_EQ(Factory.AddCSStructureView(Project, nullptr, {{fsPlate}},
                                         CrossSectionPointsVertical({0, 11, 0}, {48, 11, 0}, false, true)),
              0);
    const TStoredView Stored(*Form.ActiveView()->VisualizationData(), {}, true);
    // The original still holds 0, so the copy has to take another number.
    const TFrmMDIViewBase* Reopened = Factory.AddFromStoredView(Project, Stored);
    ASSERT_TRUE(Reopened);
    EXPECT_EQ(Reopened->CutNumber()->Number(), 1);

    // Holds on to the numbers, because one that is released could be used by the view that must
    // fail to open. The loop ends when no number is left to reserve.
    std::vector<std::unique_ptr<TCutNumber>> Rest;
    while (auto Number = Project.OpenCuts().ReserveCrossSectionNumber())
        Rest.push_back(std::move(Number));
    EXPECT_FALSE(Factory.AddFromStoredView(Project, Stored));
    // The model view, the original cut and its copy; the failed attempt has left no view behind.
    EXPECT_EQ(Opened.Views.Count(), 3);
}

TEST_F(Views, StartWithThePictureThatSuitsTheCallType)
{
    const QString File3D = Write(skBlock, "3d");
    const struct
    {
        const QString& File;
        TCallType CallType;
        const char* Caption;
    } Rows[] = {{File, catGeneratedMesh, "Connectivity plot"},
                {File, catMeshPointSelection, "Connectivity plot"},
                {File, catPreview, "Steady state pore pressures"},
                {File3D, catPreview, "Deformed mesh"},
                {File3D, catWaterPreview, "Steady state pore pressures"},
                {File, catCalculationResults, "Deformed mesh"}};
    // Each load creates a model view, so LastRequest always belongs to the row being checked.
    for (const auto& Row : Rows) {
        ASSERT_TRUE(Form.Opener().LoadProject({Row.File, 1, Row.CallType}));
        EXPECT_STREQ(LastRequest.DisplayType->DescriptionText, Row.Caption)
            << IdentifierOf(Row.CallType).toStdString();
    }
    // Works on the project loaded last, the 2D one with calculation results. Its calculation mode
    // alone must change the picture of the next model view.
    Form.ActiveProject()->Manager.DataModel().CalcInfo.SetCalcMode2D(cmFlow);
    Run("mnuDuplicateModelView");
    EXPECT_STREQ(LastRequest.DisplayType->DescriptionText, "Groundwater head");
}

TEST_F(Views, AreOpenedByTextCommands)
{
    const TOpenProject& Project = OpenWith({"model"});
    // The rows run in order on one project, so the view counts add up: 1 at the start, 2 after the
    // model view and 3 after the cross section.
    const struct
    {
        const char *Command, *Answer;
        int ViewCount;
    } Rows[] = {{"CLOSE", "Unknown command", 1},
                {"Nobody.ADDMODELVIEW", "unchanged", 1},
                {"ActiveProject.AddModelView", "unchanged", 2},
                {"ACTIVEPROJECT.ACTIVEVIEW.ZOOM", "NYI", 2},
                {"ACTIVEPROJECT.ADDSTRUCTURESVIEW", "unchanged", 2},   // nothing is selected
                {"ACTIVEPROJECT.ADDFORCESVIEW", "Unknown Command", 2}, // not offered here
                {"ACTIVEPROJECT.ADDCROSSSECTIONVIEW \"cst2D 1 2 0\"",
                 "A cross section of type cst2D takes 6 number(s), not 3.", 2},
                {"ACTIVEPROJECT.ADDCROSSSECTIONVIEW \"cst2D 1 2 0 3.5 4 0\"", "unchanged", 3},
                {"ACTIVEVIEW.ZOOM", "unchanged", 3}}; // it is no plot
    for (const auto& Row : Rows) {
        // Preset so that a command which writes no answer can be told from one that does.
        QString Answer = "unchanged";
        Form.HandleCommand(Row.Command, Answer);
        EXPECT_EQ(Answer, Row.Answer) << Row.Command;
        EXPECT_EQ(Project.Views.Count(), Row.ViewCount) << Row.Command;
    }
    // The row after the successful cut opens nothing, so the last request is still that of the
    // cut: the six numbers were read as two points.
    EXPECT_EQ(LastRequest.CrossSectionPoints, CrossSectionPoints2D({1, 2, 0}, {3.5, 4, 0}, false));
}

TEST_F(Views, AreShownAndClosedInTheProjectManagerWindow)
{
    const TOpenProject& First = OpenWith({"a", "b"});
    OpenWith({"c", "d"});
    OpenWith({"e"});
    Run("mnuProjectManager");
    auto* Tree = Form.findChild<QTreeWidget*>("trvProjectTree");
    ASSERT_EQ(Tree->topLevelItemCount(), 3);
    EXPECT_TRUE(Tree->topLevelItem(0)->text(0).endsWith(", " + First.Manager.GetPhaseStepDescription()));

    // The second view of the first project, b. Return in the tree must bring it to the front
    // although another project is active.
    Tree->setCurrentItem(Tree->topLevelItem(0)->child(1));
    QTest::keyClick(Tree, Qt::Key_Return);
    EXPECT_EQ(Form.ActiveView(), First.Views.GetViews(1));
    EXPECT_FALSE(Form.findChild<QAction*>("mnuCloseProject")->isVisible());
    Run("mnuCloseView");
    EXPECT_THAT(Log, ElementsAre("closing b", "freed b"));

    // The project with c and d. The command adds a third view to it, not to the project of the
    // active view.
    Tree->setCurrentItem(Tree->topLevelItem(1));
    Run("mnuOpenModelView");
    EXPECT_EQ(Tree->topLevelItem(1)->childCount(), 3);
    Run("mnuCloseAllWindows");
    // Closing the last view of a project closes the project, so two are left.
    EXPECT_TRUE(WaitForProjects(2));
    // The list has moved up: this position now belongs to the project with e.
    Tree->setCurrentItem(Tree->topLevelItem(1));
    Run("mnuCloseProject");
    EXPECT_EQ(Tree->topLevelItemCount(), 1);
    EXPECT_EQ(Form.ActiveProject(), &First);
}

TEST_F(Views, ExportTheMenusOneLinePerItem)
{
    OpenWith({"a"});
    Form.ActiveView()->ExportMenu();
    // The number of plus signs gives the depth in the menu, and a minus after them marks a
    // separator.
    EXPECT_THAT(QApplication::clipboard()->text().toStdString(),
                testing::AllOf(testing::StartsWith("+&File\n++&Open project...\n"),
                               testing::HasSubstr("++-\n++E&xit\n+&View\n")));
}

TEST_F(StoredCuts, OpenInAPhaseWithoutWhatTheyCut)
{
    TOutputProjectManager& Project = Open(skBlock, "3d")->Manager;
    TViewFactory& Factory = Form.ViewFactory();
    const int Last = Project.Step();
    ASSERT_EQ(Factory.AddCSStructureView(Project, nullptr, {{fsPlate}},
                                         CrossSectionPointsVertical({0, 11, 0}, {48, 11, 0}, false, true)),
              0);
    // The cut was made in the last step, where plates exist. Going to the initial phase, which has
    // none, takes away what it cuts before the view is stored.
    ASSERT_EQ(Project.SetPhase(0), ceNone);
    const TStoredView Stored(*Form.ActiveView()->VisualizationData(), {}, true);
    TFrmMDIViewBase* Reopened = Factory.AddFromStoredView(Project, Stored);
    // Having nothing to show is no reason to refuse a stored view: it is created and merely cannot
    // be displayed yet.
    ASSERT_TRUE(Reopened);
    EXPECT_FALSE(Reopened->CanShowForm()) << "The initial phase has plates.";
    ASSERT_EQ(Project.SetStep(Last), ceNone);
    // Rebuilds the data for the step with plates, after which the same view can be shown.
    Reopened->VisualizationData()->ReInitialize();
    EXPECT_TRUE(Reopened->CanShowForm());
}

} // namespace
