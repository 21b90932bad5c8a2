/*
 * Keeps a project open in the working folder of the input program while TInputProgram saves it
 * under other names, deletes a step or ends. FollowName makes the project look up what it is
 * called now, and labels are stored through UserFiles. LabelsIn opens the saved project with a
 * second manager, so the counts show what reached the disk and in which project.
 */
#include "OutputProjectFixture.h"

#include "curves/GraphList.h"
#include "printing/PrintContext.h"
#include "support/InputProgram.h"

// A project that is open in the input program at the same time.
class WorkingCopy : public testing::TestWithParam<TSampleKind>
{
protected:
    // Only EXPECT works here, as ASSERT returns from the function and a constructor does not allow
    // that.
    WorkingCopy() { EXPECT_TRUE(Project.InitializeProject(-1)) << Project.Problems().toStdString(); }

    void Label(const QString& Caption)
    {
        auto Label = std::make_unique<TLabelAnnotation>();
        Label->Caption = Caption;
        Project.GlobalPlotAnnotations().Add(std::move(Label));
        EXPECT_TRUE(Project.UserFiles().SaveAll());
    }
    static int LabelsIn(const QString& File)
    {
        TOutputProjectManager Saved(File, catCalculationResultsPhase);
        return Saved.InitializeProject(-1) ? Saved.GlobalPlotAnnotations().Count() : -1;
    }
    // On the pages and in the titles of the views.
    std::string Name()
    {
        // Has to come first: it brings the name in the print context up to date.
        Project.FollowName();
        return Project.PrintContext().PlotFrame.Data().ProjectFileName.toStdString();
    }
    void ExpectPhasesWithinReach()
    {
        EXPECT_EQ(Project.State(), TProjectState::Same);
        for (const int Phase : {1, 2, 3})
            EXPECT_EQ(Project.SetPhase(Phase), ceNone) << Project.Problems().toStdString();
        EXPECT_TRUE(Project.PrepareResultData({ctUtot, ctSigxxE})) << Project.Problems().toStdString();
    }

    // Each member needs the one before it, so their order must stay: the folder, the program
    // working in it, then the project that it has open.
    const TProjectFolder Folder;
    const TInputProgram Input{Folder, GetParam()};
    TOutputProjectManager Project{Input.ProjectFile(), catCalculationResultsPhase};
};

TEST_P(WorkingCopy, IsFollowedThroughADayOfTheInputProgram)
{
    EXPECT_EQ(Name(), "<New project>");
    // There is no saved project yet. The label has to come along with the first save, which makes
    // two in "Dam" below.
    Label("before the first save");

    Input.SaveAs("Dam");
    EXPECT_EQ(Name(), "Dam");
    ExpectPhasesWithinReach();
    Label("after it");
    EXPECT_EQ(LabelsIn(Input.Saved("Dam")), 2);

    Input.SaveAs("Pit");
    EXPECT_EQ(Name(), "Pit");
    ExpectPhasesWithinReach();
    Label("in the new one");
    // "Dam" stays at 2, while "Pit" takes those two along and gets the new one.
    EXPECT_EQ(LabelsIn(Input.Saved("Dam")), 2);
    EXPECT_EQ(LabelsIn(Input.Saved("Pit")), 3);

    const int Step = Project.PhaseList().DetermineLastStepOfPhase(2);
    // Deletes the step from the working copy only, so it is missing until the project turns to the
    // saved files.
    Input.Delete(QString::asprintf(".%03d", Step));
    EXPECT_EQ(Project.SetStep(Step), ceStepNotFound);

    // It ends without saving: the project is as it was saved, with all labels.
    Label("before its end");
    Input.End();
    EXPECT_EQ(Name(), "Pit");
    ExpectPhasesWithinReach();
    Label("after its end");
    // The three from before, and one each from before and after the end.
    EXPECT_EQ(LabelsIn(Input.Saved("Pit")), 5);
    EXPECT_EQ(Project.FileName(), Input.Saved("Pit")) << "which \"Reload\" opens";
}

// Such as one on a share where the user may only read, or on a drive that is away. The copy may end without
// being saved.
TEST_P(WorkingCopy, TakesNoWorkThatItsProjectCannotTake)
{
    TNoteDocument::Register();
    Input.SaveAs("Dam");
    const QString Data = QFileInfo(Project.ProjectDir().SVS()).path();
    QStringList Lists;
    for (const char* Extension : {".SVS", ".ANT", ".NSL", ".GXL.xml"})
        Lists += Project.ProjectDir().PlaceOf(Extension).Home;
    // Each pair makes the lists unwritable and undoes it. In the first, a folder with something in
    // it takes the place of each list, and no file can replace that; in the second, the data
    // folder is gone.
    const std::pair<std::function<void()>, std::function<void()>> Ways[] = {
        {[&] {
             for (const QString& List : Lists)
                 QDir().mkpath(List + "/in the way");
         },
         [&] {
             for (const QString& List : Lists)
                 QDir(List).removeRecursively();
         }},
        {[&] { EXPECT_TRUE(QDir().rename(Data, Data + " away")); },
         [&] { EXPECT_TRUE(QDir().rename(Data + " away", Data)); }},
    };
    // Compared after each failed save: work that the project cannot take must be reported, not
    // left in the copy, which may vanish.
    const QStringList Copy = QDir(Folder("work")).entryList();
    int Count = 0;
    for (const auto& [MakeUnwritable, MakeWritable] : Ways) {
        SCOPED_TRACE(++Count);
        MakeUnwritable();
        Work(Project, QString::number(Count), Count);
        TGraph Chart;
        Chart.Settings.ChartTitle = QString::number(Count);
        Project.CurvesManager().PrepareGraphs().Save(Chart);
        EXPECT_FALSE(Project.UserFiles().SaveAll());
        // One problem for each list, so a failure does not keep the others from being tried.
        EXPECT_EQ(Project.UserFiles().Problems().size(), Lists.size());
        EXPECT_EQ(QDir(Folder("work")).entryList(), Copy);
        MakeWritable();
        // The refused work is still in memory and is written now that the places are free again.
        EXPECT_TRUE(Project.UserFiles().PrepareClosing());
    }
    Input.End();
    TOutputProjectManager Saved(Input.Saved("Dam"), catCalculationResultsPhase);
    ASSERT_TRUE(Saved.InitializeProject(-1));
    Saved.LoadStoredViews();
    // Count is 2 by now, as each way has added one entry to every list.
    EXPECT_EQ(Saved.StoredViewList().Count(), Count);
    EXPECT_EQ(Saved.GlobalPlotAnnotations().Count(), Count);
    EXPECT_EQ(Saved.CurvesManager().NodeStressPointList().Count(), Count);
    EXPECT_EQ(Saved.CurvesManager().PrepareGraphs().Count(), Count);
}

TEST_P(WorkingCopy, LeavesAloneWhatAColleagueStoresAndDeletesInTheProject)
{
    Input.SaveAs("Dam");
    Label("first");
    Label("second");
    const QString Home = Input.Saved("Dam");
    {
        // Nothing here calls SaveAll. The changes are stored when Colleague is destroyed at the
        // end of the block, before "later" is added.
        TOutputProjectManager Colleague(Home, catCalculationResultsPhase);
        ASSERT_TRUE(Colleague.InitializeProject(-1));
        TPlotAnnotationList& Labels = Colleague.GlobalPlotAnnotations();
        ASSERT_EQ(Labels.Count(), 2);
        std::ignore = Labels.Extract(Labels[0]);
        Labels.Add(std::make_unique<TLabelAnnotation>());
    }
    Label("later");
    Input.Save();
    // One deleted and one added leave two, and "later" makes three. Four would mean that the
    // deleted label had come back.
    EXPECT_EQ(LabelsIn(Home), 3);
}

// The input program replaces an old project.
TEST_P(WorkingCopy, IsFollowedWhenItReplacesAnotherProject)
{
    const QString Old = WriteSampleProject(Folder("Old"), {.Kind = GetParam(), .NodeCount = 4000});
    Input.SaveAs("Dam");
    Label("in the first");
    Input.SaveAs("Old/" + QFileInfo(Old).completeBaseName());
    EXPECT_EQ(Name(), QFileInfo(Old).completeBaseName().toStdString());
    ExpectPhasesWithinReach();
    Label("in the second");
    Input.End();
    ExpectPhasesWithinReach();
    // The label of the first project comes along and the second is added, while "Dam" keeps its
    // one.
    EXPECT_EQ(LabelsIn(Old), 2);
    EXPECT_EQ(LabelsIn(Input.Saved("Dam")), 1);
}

// The input program may write its reference file with "//" or "/./".
TEST_P(WorkingCopy, LeavesTheViewsAloneUntilItsNameChanges)
{
    Input.SaveAs("Dam");
    int Rebuilt = 0;
    const TEventLink Link = Project.OnViewsOutdated.AddHandler([&] { ++Rebuilt; });
    Folder.Write("work/__reference_project__",
                 "[Version:1.0]\r\n" + Folder("").toUtf8() + "/.//Dam" + "\r\n");
    // The first round changes the name from that of a new project to "Dam" and rebuilds once. The
    // other two read the same odd path again and must not count as a change.
    for (const int Second : {1, 2, 3}) {
        EXPECT_EQ(Name(), "Dam");
        EXPECT_EQ(Rebuilt, 1) << Second;
    }
}

INSTANTIATE_TEST_SUITE_P(Samples, WorkingCopy, testing::Values(skFooting, skBlock));
