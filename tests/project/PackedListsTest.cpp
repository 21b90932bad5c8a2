/*
 * Checks how entries that someone else stored in a packed copy reach the project beside it.
 * AdditionsOf compares the archive with that project, SaveInExisting writes one difference to it,
 * and a project opened afterwards shows the entries of both sides.
 */
#include "OutputProjectFixture.h"

#include "curves/GraphList.h"
#include "project/PackedLists.h"
#include "project/PackedProject.h"
#include "support/ZipFile.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

TEST_F(OutputProject, GetsWhatAColleagueHasStoredInThePackedOne)
{
    const QString Zip = Folder("Footing.SVKZIP");
    // Opens the archive anew on each call, so the same check works before and after saving.
    const auto Additions = [&] {
        std::vector<std::string> Texts;
        for (const TPackedAddition& Addition : AdditionsOf(TPackedProject(Zip)))
            Texts.push_back((Addition.Name + ": " + QString::number(Addition.Count)).toStdString());
        return Texts;
    };
    Work(*Open(), "sent", 5);
    const TProjectFolder Colleague({"x"});
    ZipFolder(Folder(""), Colleague("Footing.SVKZIP"));
    QFile::copy(Colleague("Footing.SVKZIP"), Zip);
    Work(*Open(), "own", 6);
    // "own" exists only in the unpacked project, and what the archive lacks is no addition.
    EXPECT_THAT(Additions(), IsEmpty());

    ASSERT_TRUE(TPackedProject(Colleague("Footing.SVKZIP")).Unpack());
    {
        TOutputProjectManager Checked(Colleague(QFileInfo(File).fileName()), catCalculationResultsPhase);
        ASSERT_TRUE(Checked.InitializeProject(-1));
        Checked.LoadStoredViews();
        Work(Checked, "checked", 7);
        TGraph Chart;
        Checked.CurvesManager().PrepareGraphs().Save(Chart);
    }
    // Otherwise the first archive would be packed into the second.
    QFile::remove(Colleague("Footing.SVKZIP"));
    ZipFolder(Colleague(""), Zip);
    // "sent" is on both sides, so only "checked" and the chart count: one of each.
    EXPECT_THAT(Additions(),
                ElementsAre("Stored views: 1", "Plot-annotations: 1", "Charts: 1", "Curve points: 1"));
    for (const TPackedAddition& Addition : AdditionsOf(TPackedProject(Zip)))
        Addition.SaveInExisting();
    EXPECT_THAT(Additions(), IsEmpty());
    const auto Project = Open();
    EXPECT_THAT(Descriptions(*Project), ElementsAre("sent", "own", "checked"));
    EXPECT_EQ(Project->GlobalPlotAnnotations().Count(), 3);
    EXPECT_EQ(Project->CurvesManager().NodeStressPointList().Count(), 3);
    EXPECT_EQ(Project->CurvesManager().PrepareGraphs().Count(), 1);
    EXPECT_THAT(Problems, IsEmpty());
}

// Other programs could not read the list with it.
TEST_F(OutputProject, GetsNoBrokenViewFromAPackedOne)
{
    const QString Zip = Folder("Footing.SVKZIP");
    for (const bool IsBroken : {false, true}) {
        WriteBytes(Dir.SVS(), QByteArray("<StoredViews><StoredView Step='1'>") + (IsBroken ? "<Open>" : "") +
                                  "</StoredView></StoredViews>");
        ZipFolder(Folder(""), Folder("zip"));
        // Removed only after packing, so that the view is in the archive but not in the project.
        // The unclosed tag then decides whether it counts as an addition.
        QFile::remove(Dir.SVS());
        QFile::rename(Folder("zip"), Zip);
        EXPECT_EQ(AdditionsOf(TPackedProject(Zip)).empty(), IsBroken);
        QFile::remove(Zip);
    }
}

} // namespace
