/*
 * Checks that the modification times of step files alone do not make a finished calculation look
 * like one that has broken off or is still running. SetTimes scrambles the times before a project
 * is opened, while it is open, or both. The project must then open without problems where that is
 * checked, and report itself as modified after a change under its feet.
 */
#include "SampleCopy.h"
#include "loading/projects/ProjectManager.h"
#include "storage/project/OutputProjectInformation.h"

#include <gtest/gtest.h>

namespace {

// From a memory stick, an archive or a cloud, where the hour was set back in the middle of a phase, or where
// files arrive in any order.
enum class TTimes { HourSetBack, Any };

void SetTimes(const TProjectDir& Files, const std::vector<TOPIPhase>& Phases, TTimes Times)
{
    const QDateTime Now = QDateTime::currentDateTime();
    for (const TOPIPhase& Phase : Phases)
        for (int Step = std::max(Phase.StartStep, 0); Step <= Phase.EndStep; ++Step) {
            // For steps 0 to 10 the middle is 5: step 5 gets 5 seconds after Now, step 6 gets 3594
            // seconds before it. With Any, steps 1, 2 and 3 get 41, 82 and 22 seconds before Now,
            // so that step 2 is the oldest.
            const bool IsBack = Step > (Phase.StartStep + Phase.EndStep) / 2;
            QFile File(Files.StepFile(Step));
            // Qt sets the time of an open file only, and ReadWrite keeps its contents.
            EXPECT_TRUE(File.open(QIODevice::ReadWrite) &&
                        File.setFileTime(Now.addSecs(Times == TTimes::Any ? -(Step * 7919 % 101)
                                                                          : Step - (IsBack ? 3600 : 0)),
                                         QFileDevice::FileModificationTime));
        }
}

} // namespace

TEST(StepContinuity, ACopyWithOtherTimesIsNotTakenForACalculationThatHasBrokenOff)
{
    for (const TSampleKindInfo& Info : SampleKinds)
        for (const TTimes Times : {TTimes::HourSetBack, TTimes::Any}) {
            SCOPED_TRACE(testing::Message() << Info.Keyword << int(Times));
            const TSampleCopy Sample(Info.Kind);
            const TProjectDir Files(Sample.File);
            TOutputProjectInformation Information;
            ASSERT_TRUE(Information.Load(Files.OPI()));
            const std::vector<TOPIPhase>& Phases = Information.PhaseList;
            SetTimes(Files, Phases, Times);
            TProjectManager Project(Sample.File, catCalculationResults);
            ASSERT_TRUE(Project.InitializeProject(Phases.back().EndStep));
            EXPECT_EQ(Project.Problems().toStdString(), "");
            for (const TOPIPhase& Phase : Phases)
                EXPECT_EQ(Project.SetStep(Phase.EndStep), ceNone) << Project.Problems().toStdString();
            // It is copied once more while it is open.
            SetTimes(Files, Phases, TTimes::Any);
            EXPECT_EQ(Project.State(), TProjectState::Modified);
        }
}

// Its results do not tell either, as those of a flow calculation.
TEST(StepContinuity, ALongPhaseThatIsCopiedWhileItIsOpenIsNotWaitedFor)
{
    constexpr int Added = 40;
    const TSampleCopy Sample(skFooting);
    const TProjectDir Files(Sample.File);
    TOutputProjectInformation Information;
    ASSERT_TRUE(Information.Load(Files.OPI()));
    // A reference into the list, so that counting it up also lengthens the phase that Save writes.
    int& LastStep = Information.PhaseList.back().EndStep;
    // Each file is a copy of the one before it: from last step 10, .011 comes from .010 and .012
    // from .011. The added steps therefore hold the same results.
    for (int Step = 0; Step < Added; ++Step, ++LastStep)
        ASSERT_TRUE(
            QFile::copy(Files.StepFile(LastStep), Sample.DataFile(QString::asprintf(".%03d", LastStep + 1))));
    Information.Save(Files.OPI());
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(LastStep)) << Project.Problems().toStdString();
    SetTimes(Files, Information.PhaseList, TTimes::Any);
    EXPECT_EQ(Project.State(), TProjectState::Modified);
}
