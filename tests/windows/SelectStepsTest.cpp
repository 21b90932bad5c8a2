/*
 * Exercises the tree in which a user ticks the phases and steps to open. The fixture makes five
 * phases and a folder with step files, and LoadList joins them into the tree with the steps
 * ticked. Keys then change the ticks, and GetSelectedStep returns the ticked steps in ascending
 * order. Other tests look at hidden steps, at finding a step by typing its name, and at the time
 * shown beside a step.
 */
#include "windows/steps/SelectSteps.h"

#include "model/phases/GenInfo.h"
#include "model/phases/PhaseResults.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QTest>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Phases with the steps 0-1, 5-7 (6 has no file), none, 2-3 and 8-9 (9 has no file, so neither can be
// opened).
class SelectSteps : public testing::Test
{
protected:
    SelectSteps()
    {
        constexpr int NotSet = TPhaseData::StepNotSet;
        for (const auto& [First, Last] : {std::pair(0, 1), {5, 7}, {NotSet, NotSet}, {2, 3}, {8, 9}}) {
            TPhaseData& Phase = Phases.Add(std::make_unique<TPhaseData>());
            // Gives the IDs 0 to 4, the same as the rows of the phases in the tree.
            Phase.Parameters.ID = Phases.Count() - 1;
            Phase.FirstStep = First;
            Phase.LastStep = Last;
            Phase.HasResults = Last < 9;
        }
        for (const char* Step : {"000", "001", "002", "003", "005", "007", "008"})
            Folder.Write(QString("Dam.") + Step);
    }
    // Step is the position below the phase, not the step number. Row(1, 1) is step 7, because step
    // 6 has no file and gets no row. Without a step the index is that of the phase itself.
    QModelIndex Row(int Phase, int Step = -1, int Column = 0) const
    {
        const TPhaseTreeModel& Model = Frame.Model();
        return Step < 0 ? Model.index(Phase, Column) : Model.index(Step, Column, Model.index(Phase, 0));
    }
    void Toggle(const QModelIndex& Index)
    {
        Frame.setCurrentIndex(Index);
        QTest::keyClick(&Frame, Qt::Key_Space);
    }

    // Folder comes before Dir, which is built from it, and Phases before Frame, so that the list
    // outlives the tree that was loaded from it.
    const TProjectFolder Folder{{"Dam.Q2DX", "Dam.QK3", "Dam.QHF"}};
    const TProjectDir Dir{Folder("Dam.Q2DX")};
    TPhaseDataList Phases;
    TFrameSelectSteps Frame;
};

TEST_F(SelectSteps, OffersTheStepsThatCanBeOpenedAndFollowsTheKeys)
{
    Frame.LoadList(Phases, nullptr, nullptr, Dir);
    Frame.show();
    Frame.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&Frame));
    const auto After = [&](Qt::Key Key) {
        QTest::keyClick(Frame.windowHandle(), Key, Qt::ControlModifier);
        return Frame.GetSelectedStep();
    };
    EXPECT_THAT(Frame.GetSelectedStep(), ElementsAre(0, 1, 2, 3, 5, 7));
    // Keeps the last step of each phase that can be opened. Phase 1 loses 5 and keeps 7, hence its
    // half-ticked box.
    EXPECT_THAT(After(Qt::Key_P), ElementsAre(1, 3, 7));
    EXPECT_EQ(Row(1).data(Qt::CheckStateRole).toInt(), Qt::PartiallyChecked);
    EXPECT_THAT(After(Qt::Key_N), IsEmpty());
    // Ticking a phase ticks its steps 5 and 7, while the next line ticks step 2 alone.
    Toggle(Row(1));
    Toggle(Row(3, 0));
    EXPECT_THAT(Frame.GetSelectedStep(), ElementsAre(2, 5, 7));
    EXPECT_EQ(After(Qt::Key_A).size(), 6u);

    for (const int Phase : {0, 1, 2, 3, 4})
        EXPECT_EQ(Row(Phase).data(Qt::ForegroundRole).isValid(), Phase == 2 || Phase == 4)
            << "grey " << Phase;

    for (const char* File : {"Dam.QK3", "Dam.QHF"}) {
        Frame.LoadList(Phases, nullptr, nullptr, TProjectDir(Folder(File)));
        EXPECT_EQ(Frame.GetSelectedStep().front(), 1) << File << " has no step 0 that opens";
    }
}

TEST_F(SelectSteps, ATypedNameLeadsToItsStepAndTicksNoBox)
{
    Frame.LoadList(Phases, nullptr, nullptr, Dir);
    Frame.UnSelectAll();
    Frame.expandAll();
    Frame.setCurrentIndex(Row(0));
    // The space within the name belongs to the search and must not tick the current row.
    QTest::keyClicks(&Frame, "Step 7");
    EXPECT_EQ(Frame.currentIndex(), Row(1, 1));
    EXPECT_THAT(Frame.GetSelectedStep(), IsEmpty());
    // Once this interval has passed, Qt takes the next key as a new input, so the space ticks the
    // box again.
    QTest::qWait(QApplication::keyboardInputInterval() + 10);
    QTest::keyClick(&Frame, Qt::Key_Space);
    EXPECT_THAT(Frame.GetSelectedStep(), ElementsAre(7));
}

TEST_F(SelectSteps, APhaseStandsForItsLastStepWhenStepsAreHidden)
{
    Frame.SetShowSteps(false);
    Frame.LoadList(Phases, nullptr, nullptr, Dir);
    Frame.UnSelectAll();
    for (const int Phase : {1, 2, 3})
        Toggle(Row(Phase));
    // Phase 2 has no steps and adds nothing. The order is that of the steps, not of the ticking.
    EXPECT_THAT(Frame.GetSelectedStep(), ElementsAre(3, 7));
}

TEST_F(SelectSteps, ShowsTheTimeAtTheEndOfAStepInItsUnit)
{
    TPhaseResults Results(Phases, Dir, TStepNotes::All);
    Results.GetStepResults(5)->CalcInfo.SMTime = 1.5;
    Results.GetStepResults(7)->CalcInfo.SMDynTime = 0.25;
    TGenInfo Info;
    Info.PresentationUnits.SetProjectUnit(unTime, "h");
    Frame.LoadList(Phases, &Results, &Info, Dir);
    const auto Time = [&](int Phase, int Step) {
        return Row(Phase, Step, TPhaseTreeModel::colStartsFrom).data().toString();
    };
    // The 1.5 is in days, so it makes 36 hours. Dynamic time stays in seconds whatever the
    // project's unit is.
    EXPECT_EQ(Time(1, 0), "ends at 36.00 h");
    EXPECT_EQ(Time(1, 1), "ends at 0.25 s");
    EXPECT_EQ(Time(3, 0), "");

    // An earthquake after a consolidation, in steps of five milliseconds.
    Results.GetStepResults(7)->CalcInfo.SMTime = 1.5;
    Results.GetStepResults(7)->CalcInfo.MDynTime = 0.005;
    Frame.LoadList(Phases, &Results, &Info, Dir);
    // The dynamic time is shown although SMTime is set as well, and steps of 0.005 call for a
    // third decimal.
    EXPECT_EQ(Time(1, 1), "ends at 0.250 s");
}

} // namespace
