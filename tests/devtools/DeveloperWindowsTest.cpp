/*
 * Drives the histogram, grid size and phase tree windows through their child widgets, found by
 * object name, and checks the calculations behind them. Input goes through Type, which acts like a
 * user who replaces a text and leaves the field. Results are read back from the chart, the labels,
 * the tree rows or the form's getters.
 */
#include "devtools/Histogram.h"
#include "devtools/windows/ChartOptionsDialog.h"
#include "devtools/windows/FormHistogram.h"
#include "devtools/windows/GridResultSizeForm.h"
#include "devtools/windows/PhaseTreeForm.h"
#include "model/mesh/Mesh.h"
#include "model/phases/PhaseData.h"
#include "support/ModalUser.h"
#include "widgets/ValueEdit.h"
#include "widgets/chart/SorvikChart.h"

#include <QCheckBox>
#include <QLabel>
#include <QTest>
#include <QTreeWidget>

#include <numeric>

namespace {

using TValues = std::vector<double>;

// Selecting everything first makes the keys replace the old text instead of extending it. The
// focus event is sent by hand, so that the entry ends without depending on which window really has
// the focus.
void Type(QWidget& Form, const char* Name, const QString& Text)
{
    auto* Edit = Form.findChild<TSvkValueEdit*>(Name);
    Edit->selectAll();
    QTest::keyClicks(Edit, Text);
    QFocusEvent Leave(QEvent::FocusOut, Qt::TabFocusReason);
    QApplication::sendEvent(Edit, &Leave);
}

TEST(Histogram, CountsTheKnownValuesInEqualBins)
{
    // Each row holds values and the counts expected in five bins. In the third row the known
    // values run from -5 to 5, so a bin is 2 wide: -5, -3 and 0 fall in the first three bins, and
    // both fives, on the upper limit, in the last. NAN, INFINITY and 1e300 are left out. Equal
    // values have no range and land in the middle bin.
    const std::pair<TValues, TValues> Rows[] = {{{}, {}},
                                                {{NAN, 1e300}, {}},
                                                {{-5, NAN, 5, 5, -3, INFINITY, 0}, {1, 1, 1, 0, 2}},
                                                {{0, 0}, {0, 0, 2, 0, 0}},
                                                {{-1e20}, {0, 0, 1, 0, 0}}};
    for (const auto& [Values, Counts] : Rows)
        EXPECT_EQ(THistogram(Values, 5, false).Counts, Counts);
}

TEST(Histogram, TheWindowFollowsItsControls)
{
    TFormHistogram Form(nullptr);
    const TChart& Chart = Form.findChild<TSorvikChart*>()->Chart();
    const auto Bars = [&] { return Chart.Series.at(0).Points; };
    TValues Values(100);
    std::iota(Values.begin(), Values.end(), 0);
    Form.SetValues(Values);
    for (const bool IsCumulative : {false, true}) {
        Form.findChild<QCheckBox*>("cbCumulative")->setChecked(IsCumulative);
        ASSERT_EQ(Bars().size(), 20);
        // The values 0 to 99 in 20 bins give a width of 99 / 20 = 4.95 with five values in each.
        // Bars stand at the bin centres, the first at 2.475, and the cumulative ones climb from 5
        // to 100.
        for (int Bin = 0; Bin < 20; ++Bin)
            EXPECT_EQ(Bars()[Bin], QPointF(4.95 * (Bin + 0.5), IsCumulative ? 5 * (Bin + 1) : 5)) << Bin;
    }
    // Numbers outside the limits are replaced by the nearest limit: 0 gives 5 bars and 5000 gives
    // 1000.
    for (const auto& [Text, Count] : {std::pair{"0", 5u}, {"5000", 1000u}, {"7", 7u}}) {
        Type(Form, "edtNrBins", Text);
        EXPECT_EQ(Bars().size(), Count) << Text;
    }

    TModalUser User;
    for (const char* Button : {"Cancel", "OK"}) {
        // Cancel has to come first: the check at the start of the OK pass then proves that the
        // cancelled 250 did not reach the chart.
        EXPECT_EQ(Chart.LeftAxis.Maximum, std::nullopt);
        User.Expect<TChartOptionsDialog>([&](TChartOptionsDialog& Dialog) {
            Dialog.findChild<QCheckBox*>("cbMaximumY")->click();
            Type(Dialog, "edtMaximumY", "250");
            TModalUser::Click(Dialog, Button);
        });
        TModalUser::Click(Form, "Options");
    }
    EXPECT_EQ(Chart.LeftAxis.Maximum, 250);
}

TEST(Histogram, ANodeInfluencesEveryNodeOfItsElementsOnce)
{
    // Two triangles share the side from node 2 over 6 to 3; node 10 is unused.
    TMesh Mesh;
    Mesh.SetElementType(6, false);
    Mesh.SetNodes({{0, 0, 0},
                   {2, 0, 0},
                   {0, 2, 0},
                   {2, 2, 0},
                   {1, 0, 0},
                   {1, 1, 0},
                   {0, 1, 0},
                   {2, 1, 0},
                   {1, 2, 0},
                   {9, 9, 0}});
    // Node numbers count from 1, and each triangle lists its three corners before its three side
    // nodes.
    Mesh.SetElements(std::vector{1, 2, 3, 5, 6, 7, 2, 4, 3, 8, 9, 6}, {0, 0});
    Mesh.Finish();
    // Corners 2 and 3 belong to both triangles, which share three nodes: 6 + 6 - 3 = 9. Corners 1
    // and 4 have the 6 nodes of one triangle.
    EXPECT_EQ(NodeInfluenceCounts(Mesh, TNodeKind::Corner), (TValues{6, 9, 9, 6}));
    EXPECT_EQ(NodeInfluenceCounts(Mesh, TNodeKind::Other), (TValues{6, 9, 6, 6, 6, 0}));
}

TEST(GridSize, DistancesAndCountsFollowEachOther)
{
    TGridResultSizeForm Form;
    const auto Total = [&] {
        return Form.findChild<QLabel*>("lbltotalNrGridPoints")->text().section("= ", 1);
    };
    Form.SetGridData(grtxy, {1, 2, 0}, {4, 3, 2}, {48, 20, 0});
    EXPECT_TRUE(Form.findChild<QWidget*>("edtOffset3")->isHidden());
    EXPECT_EQ(Total(), "84"); // 12 x 7 x 1

    // The size of 48 stays fixed, so 96 points mean a step of 48 / 96 = 0.5. The distance of 10
    // typed next leaves 20 / 10 = 2 points in the second direction, and 96 x 2 = 192 in total.
    Type(Form, "edtNrPoints1", "96");
    EXPECT_EQ(Form.GetResultGridStep().X, 0.5);
    Type(Form, "edtDistance2", "10");
    EXPECT_EQ(Total(), "192");
    EXPECT_EQ(Form.findChild<TSvkValueEdit*>("edtNrPoints2")->Value(), 2);
    Type(Form, "edtOffset1", "-0.5");
    EXPECT_EQ(Form.GetResultGridOffSet(), (TSvkPoint{-0.5, 2, 0}));

    Form.SetGridData(grtxyz, {}, {}, {}); // neither a step nor a size
    // That is 30 points in each of the three directions.
    EXPECT_EQ(Total(), "27000");
}

TEST(PhaseTree, ShowsEachReachablePhaseOnceBelowItsStart)
{
    TPhaseDataList Phases;
    // 4 starts from a missing phase; 5 and 6 start from each other.
    for (const auto& [ID, Start] :
         {std::pair{0, -1}, {2, 1}, {1, 0}, {3, 0}, {4, 99}, {7, 6}, {5, 6}, {6, 5}}) {
        TPhaseData& Phase = Phases.Add(std::make_unique<TPhaseData>());
        Phase.Parameters.ID = ID;
        Phase.Parameters.StartPhase = Start;
    }
    const TPhaseTreeForm Form(nullptr, Phases);
    QStringList Rows;
    for (QTreeWidgetItemIterator Item(Form.findChild<QTreeWidget*>()); *Item; ++Item)
        Rows += ((*Item)->parent() ? (*Item)->parent()->text(1) : "") + '>' + (*Item)->text(1);
    // Each row reads parent>phase, with nothing before the sign for a top row. Phase 4 is absent
    // because its start cannot be found. The loop of 5 and 6 is opened at 5, the first of the two
    // in the list, which also brings 7 into the tree.
    EXPECT_EQ(Rows.join(' '), ">0 0>1 1>2 0>3 >5 5>6 6>7");
}

} // namespace
