/*
 * Runs the self-test window on a small suite with planted failures, and checks the coverage
 * report. The window is driven through its widgets: a click on the button runs the ticked tests,
 * and the summary, the colors and the texts of the tree are read afterwards. Errors also go to a
 * global list that lives on between runs. The report tests compare the lines below one catalogue
 * entry before and after a test is recorded.
 */
#include "catalogue/ReportCatalogue.h"
#include "selftest/TestCoverage.h"
#include "selftest/TestRunnerForm.h"
#include "support/OpenedSample.h"

#include <gmock/gmock.h>

#include <QCheckBox>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTreeWidget>

namespace {

using testing::HasSubstr;

class TestRunner : public testing::Test
{
protected:
    // The list is global, so entries left here would be counted by the next test.
    ~TestRunner() override { TestErrorList().clear(); }

    QTreeWidgetItem& Item(const char* Name) const
    {
        return *Form.findChild<QTreeWidget*>()->findItems(Name, Qt::MatchExactly | Qt::MatchRecursive).at(0);
    }
    bool IsRed(const char* Name) const
    {
        // A default brush is black, and 0 > 0 is false, so an item without a color isn't red.
        const QColor Color = Item(Name).foreground(0).color();
        return Color.red() > 2 * Color.green();
    }
    // The label is read right after the click, so the run has to be finished when click returns.
    QString Run() const
    {
        Form.findChild<QPushButton*>("btnRun")->click();
        return Form.findChild<QLabel*>("lblSummary")->text();
    }

    // One test passes, as 1.05 is within 0.1 of 1. A wrong value, a NaN and an exception that
    // doesn't come are three failures; an exception from the test itself is an error. The suite is
    // declared before the form that is built from it.
    const TTestSuite Suite{
        .Name = "All",
        .Suites = {{"Good", {{"Passes", [] { CheckEquals(1.0, 1.05, 0.1, "Near"); }}}},
                   {"Planted",
                    {{"Fails", [] { CheckEquals(3, 4, "Corners"); }},
                     {"Throws", [] { throw std::out_of_range("no \"node\" 7"); }},
                     {"NaN", [] { CheckEquals(1.0, NAN, 0.1, "Near"); }},
                     {"Silent", [] { CheckException<std::logic_error>([] {}, "Nothing thrown"); }}}}}};
    TTestRunnerForm Form{nullptr, Suite};
};

TEST_F(TestRunner, APlantedFailureIsRedWithItsMessage)
{
    EXPECT_EQ(Run(), "Tests: 5, passed: 1, failures: 3, errors: 1");
    EXPECT_EQ(Item("Fails").text(3), "Corners, expected: <3> but was: <4>");
    EXPECT_EQ(Form.findChild<QPlainTextEdit*>()->toPlainText(), Item("Fails").text(3));
    EXPECT_TRUE(IsRed("Fails") && IsRed("Planted") && IsRed("All"));
    EXPECT_FALSE(IsRed("Passes") || IsRed("Good"));

    // Unticked tests still count in the total, and the next run takes away their old color.
    Item("Planted").setCheckState(0, Qt::Unchecked);
    EXPECT_EQ(Run(), "Tests: 5, passed: 1, failures: 0, errors: 0");
    EXPECT_FALSE(IsRed("Fails") || IsRed("All"));

    // Ticking the root ticks the planted tests again. With the check box on, the run stops at the
    // first failure, so the other three are neither failures nor errors.
    Item("All").setCheckState(0, Qt::Checked);
    Form.findChild<QCheckBox*>()->setChecked(true);
    EXPECT_EQ(Run(), "Tests: 5, passed: 1, failures: 1, errors: 0");
}

TEST_F(TestRunner, OnlyErrorsAreCollectedOverAllRuns)
{
    Run();
    Run();
    // Each run adds two entries for the one error, its message and its stack trace. The three
    // failures add none, and entries 2 and 3 come from the second run.
    ASSERT_EQ(TestErrorList().size(), 4);
    EXPECT_EQ(TestErrorList()[2], "ERROR: std::out_of_range in Throws \"no \"node\" 7\"");
    EXPECT_THAT(TestErrorList()[3].toStdString(),
                testing::AllOf(testing::StartsWith("StackTrace:\r\n"), HasSubstr("test-selftest")));
}

// The lines below an entry in one section of the report.
QStringList LinesOf(const TTestCoverage& Coverage, const TReportInformation& Entry, TTestType Section)
{
    // The value of the section serves as the index of the part between the separators.
    const QStringList Lines =
        Coverage.ToString().section("... Cross Section ...", Section, Section).split('\n');
    QStringList Result;
    // Entries of the catalogue have no tab at their start level, the lines below them do. Past the
    // last line, value gives an empty text, which ends the loop.
    for (qsizetype Line = Lines.indexOf(Entry.DescriptionWithUnits()) + 1; Lines.value(Line).contains('\t');)
        Result += Lines[Line++];
    return Result;
}

TEST(TestCoverageReport, ARecordedTestReplacesItsMissingLine)
{
    TOpenedSample Sample(skSlope);
    Sample.Project.DataModel().GenInfo.ProjectType = ptSorvik2DVanilla;
    const TReportInformation& Entry = ReportCatalogue()[riTotalDisplacements];
    ASSERT_TRUE(Entry.ProjectTypeSet.Has(ptSorvik2DVibra));
    const auto Kind = [](TProjectType Type) {
        return '\t' + CaptionOf(catCalculationResults) + '\t' + CaptionOf(Type);
    };
    // Taken after the project type was replaced, so it describes the plain kind.
    const QString Own = Kind(Sample.Project.ProjectType());
    const QString Recorded = Own + '\t' + QFileInfo(SampleFile(skSlope)).fileName() + '\t' +
                             QString::number(Sample.Drawn.LastStep());

    TTestCoverage Coverage;
    QStringList Model = LinesOf(Coverage, Entry, ttModel), Cuts = LinesOf(Coverage, Entry, ttCrossSection);
    // The right side is a bool: one such line is expected if both types have the same caption,
    // none otherwise.
    EXPECT_EQ(Model.count("***" + Kind(ptSorvik2DVibra)), Kind(ptSorvik2DVibra) == Own)
        << "the plain kind covers it";
    EXPECT_TRUE(Cuts.contains("***\tFree" + Kind(ptSorvik3DMerla)));
    EXPECT_FALSE(Cuts.contains("***\tFree" + Own) || Cuts.contains("***\t2D" + Kind(ptSorvik3DMerla)));

    // A model test takes away its own missing line in the first section. In the section of cross
    // sections it adds a line without a kind of cut, and nothing there is covered by it.
    Coverage.AddModelTest(Entry, Sample.Project);
    ASSERT_TRUE(Model.removeOne("***" + Own));
    EXPECT_EQ(LinesOf(Coverage, Entry, ttModel), Model + QStringList(Recorded));
    EXPECT_EQ(LinesOf(Coverage, Entry, ttCrossSection), Cuts + QStringList(Recorded));

    // A cut replaces the missing line of its own kind and comes before the line of the model test.
    Coverage.AddCrossSectionTest(Entry, Sample.Project, cst2D);
    ASSERT_TRUE(Cuts.removeOne("***\t2D" + Own));
    EXPECT_EQ(LinesOf(Coverage, Entry, ttCrossSection), Cuts + QStringList({"\t2D" + Recorded, Recorded}));
}

} // namespace
