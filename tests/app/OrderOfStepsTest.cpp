/*
 * Checks that steps are listed in the order of the phase tree, even where their numbers do not
 * ascend in that order. The fixture derives the expected order from the sample model, and the
 * tests compare it with the step list, the step combo box, the results table and the axis of a
 * chart. The second test also checks that a branch of the phases becomes a curve of its own, which
 * starts at its parent and never runs backwards.
 */
#include "MainWindowFixture.h"
#include "charts/documents/VisualizationDataCurves.h"
#include "curves/CurveReader.h"
#include "curves/CurveVariables.h"
#include "samples/SampleModel.h"
#include "tablekit/TableText.h"
#include "tables/model/StepTables.h"
#include "windows/steps/SelectSteps.h"

#include <QComboBox>

using testing::ElementsAre;
using testing::ElementsAreArray;

// A phase was inserted, and an early stage got a safety analysis, when all phases had been calculated. Their
// steps have the highest numbers.

namespace {

class OrderOfSteps : public TMainWindowFixture
{
protected:
    OrderOfSteps()
    {
        // Phase 5 was inserted between 2 and 3, so its higher step numbers come before those of
        // phases 3 and 4. If phase 2 ended at 10, phase 3 began at 11 and phase 5 at 30, the list
        // would go on from 10 with 30.
        for (const int Phase : {0, 1, 2, 5, 3, 4, 6})
            for (int Step = Drawn.Phases[Phase].FirstStep; Step <= Drawn.Phases[Phase].LastStep; ++Step)
                Expected.push_back(Step);
    }

    const TSampleModel Drawn{skDewatering};
    std::vector<int> Expected;
};

} // namespace

TEST_F(OrderOfSteps, IsThatOfThePhaseTreeWhereverStepsAreListed)
{
    TOutputProjectManager& Project = Open(skDewatering, "p")->Manager;
    EXPECT_EQ(Project.Phase(), 6) << "the last of the list";

    std::vector<int> Steps;
    for (const TStep& Step : StepsInOrder(Project))
        Steps.push_back(Step.Step);
    EXPECT_THAT(Steps, ElementsAreArray(Expected));

    Run("tbStepPhases"); // to steps
    const auto& List = *Form.findChild<QComboBox*>("cbSteps");
    // Asserted first, since the loop uses the positions of the combo box as indices of Expected.
    ASSERT_EQ(List.count(), std::ssize(Expected));
    for (int Item = 0; Item < List.count(); ++Item)
        EXPECT_TRUE(List.itemText(Item).startsWith(QString("Step %1 ").arg(Expected[Item]))) << Item;

    ASSERT_TRUE(ReadPhaseResults(&Form, Project, TStepNotes::All));
    TFormSelectSteps Dialog(&Form, Project);
    EXPECT_TRUE(std::ranges::is_sorted(Dialog.GetSelectedStep()))
        << "but those that were chosen are ascending";

    TTableDataStepResultsAll Table(Project);
    Table.Initialize();
    for (std::size_t Row = 0; Row < Expected.size(); ++Row)
        EXPECT_EQ(Table.TableManager(0).ColumnList()[0]->GetAsString(int(Row)).toInt(), Expected[Row]);
}

TEST_F(OrderOfSteps, OfACurveNeverGoesBackInTime)
{
    TOutputProjectManager& Project = Open(skDewatering, "p")->Manager;
    const TMesh& Mesh = Project.DataModel().Mesh;
    // Any node near the lower boundary will do. The element is looked up 1 above the lowest point
    // of the mesh.
    const int Node =
        Mesh.ElementNodes(Project.DataModel().FindSoilElementAt({1, Mesh.Bounds().Min.Y + 1, 0}).Index())[0];
    const auto ChartOver = [&](const char* Variable) {
        TGraph Graph;
        // One curve of the displacement of the node over the given variable. The ID is one more
        // than the index of the node.
        Graph.Curves = {
            {TCurveSource::Of(*FindCurveVariable(Variable)), TCurveSource::Of({.ID = Node + 1}, ctUy)}};
        TVisualizationDataCurves Document(Project, Graph);
        Document.Initialize();
        EXPECT_FALSE(Document.Notes().join(u' ').contains("without a file")) << Variable;
        return Document.ChartData().ToChart();
    };
    const TChart Chart = ChartOver("Step");
    // The safety analysis branches off an early phase, so a single curve becomes two series, one
    // for each end of the tree.
    ASSERT_EQ(Chart.Series.size(), 2u);
    EXPECT_TRUE(Chart.Series[0].Title.endsWith(", Winter, 90 days")) << qPrintable(Chart.Series[0].Title);
    EXPECT_TRUE(Chart.Series[1].Title.endsWith(", Safety of the first cut"));
    for (const TChartSeries& Series : Chart.Series)
        EXPECT_TRUE(std::ranges::is_sorted(Series.Points, {}, &QPointF::x));
    // From the inserted phase, not from the step with the number before.
    EXPECT_EQ(std::ranges::count(Chart.Series[0].Points, Chart.Series[1].Points[0]), 1);
    EXPECT_THAT(Chart.BottomAxis.Names, ElementsAreArray(Expected));

    // The safety analysis takes no time.
    const TChart OverTime = ChartOver("Time");
    ASSERT_EQ(OverTime.Series.size(), 1u);
    // The main series must be the same length as over the steps, so no point was lost together
    // with the branch.
    EXPECT_EQ(OverTime.Series[0].Points.size(), Chart.Series[0].Points.size());
    EXPECT_TRUE(std::ranges::is_sorted(OverTime.Series[0].Points, {}, &QPointF::x));
}
