/*
 * Checks how a table sorts, filters, searches, scales and refills its rows and columns. A test
 * typically fills columns with numbers or texts, runs an operation and compares the visible rows,
 * in the order shown, with their numbers from the filling. A row keeps that number, whereas its
 * position changes with sorting and hiding; the row map leads from position to row. The order of
 * equal rows is fixed, too: a plain serial sort defines it, and the table has to match it.
 */
#include "core/text/Xml.h"
#include "support/SampleTables.h"
#include "tablekit/TableLayout.h"
#include "tablekit/TableText.h"

#include <gmock/gmock.h>

#include <numeric>
#include <random>

namespace {

using testing::ElementsAre;
constexpr double NaN = std::numeric_limits<double>::quiet_NaN();

// The textbook procedure, on one thread and through the columns' own comparison.
void ReferenceSort(std::vector<int>& Rows, int L, int R, const TColumnSortRecList& Keys)
{
    // A and B are positions in Rows, not rows. The last key counts first, and those before it only
    // decide between rows that it finds equal.
    const auto Compare = [&](int A, int B) {
        for (auto Key = Keys.rbegin(); Key != Keys.rend(); ++Key)
            if (const int Order =
                    CompareValues(Key->Column->GetAsDouble(Rows.at(A)), Key->Column->GetAsDouble(Rows.at(B))))
                return Key->Ascending ? Order : -Order;
        // Of equal rows, the one at the later position counts as smaller, so only a position
        // compared with itself gives 0. The final order of equal rows therefore depends on the
        // order at the start.
        return B - A;
    };
    while (L < R) {
        int I = L, J = R, P = (L + R) / 2;
        do {
            while (Compare(I, P) < 0)
                ++I;
            while (Compare(J, P) > 0)
                --J;
            if (I <= J) {
                std::swap(Rows[I], Rows[J]);
                // P is a position and has to follow its row when that is swapped. Otherwise the
                // scans would go on against a different row.
                P = P == I ? J : P == J ? I : P;
                ++I, --J;
            }
        } while (I <= J);
        ReferenceSort(Rows, L, J, Keys);
        L = I;
    }
}

TEST(TableSort, EqualRowsGetTheirFixedOrderAndTotalsStayBelow)
{
    const struct
    {
        std::vector<double> Values;
        int ResultRows;
        // For five equal rows, the first pass swaps the ends inwards to 4, 3, 2, 1, 0. The two
        // outer pairs are then swapped once more, which gives 3, 4, 2, 0, 1.
        std::vector<int> Rows;
    } Cases[] = {{{1, 1, 1, 1, 1, 1}, 0, {3, 4, 5, 0, 1, 2}},
                 {{1, 1, 1, 1, 1}, 0, {3, 4, 2, 0, 1}},
                 {{2, 1, 2, 1, 2, 1}, 0, {3, 1, 5, 4, 0, 2}},
                 {{3, -1e300, HUGE_VAL}, 0, {2, 1, 0}},
                 {{3, 2, NaN, 1, 0}, 2, {2, 1, 0, 3, 4}},
                 {{2, 1}, 5, {0, 1}},
                 {{}, 0, {}}};
    for (const auto& Case : Cases) {
        TTableManager Table;
        // This many rows at the end are totals and stay there: of {3, 2, NaN, 1, 0} with 2 totals,
        // only rows 0 to 2 are sorted, NaN first. If there are more totals than rows, as with 5
        // for {2, 1}, nothing moves.
        Table.ResultRows = Case.ResultRows;
        Table.AddSortColumn(AddNumbers(Table, "A", Case.Values));
        Table.Resort();
        EXPECT_EQ(RowsOf(Table), Case.Rows);
    }

    TTableManager Table;
    Table.ResultRows = 1;
    const TColumn& Column = AddNumbers(Table, "A", {3, 1, 2, 6});
    // With the total hidden, all three rows that are left take part in sorting: 1, 2 and 3 are in
    // rows 1, 2 and 0. If the last visible row were held in place instead, row 2 would stay below.
    Table.SetRowVisible(3, false);
    Table.CreateRowMap();
    Table.SortBy({{&Column}});
    EXPECT_EQ(RowsOf(Table), std::vector({1, 2, 0})) << "A row stays below in place of the hidden total.";
}

TEST(TableSort, ThreadsGiveTheOrderOfTheSerialProcedure)
{
    // Without a seed of its own, the generator gives the same numbers in each run, so a failure
    // can be repeated.
    std::mt19937 Random;
    for (const int Count : {2, 3, 7, 8, 33, 1000, 150'000}) {
        TTableManager Table;
        for (const unsigned Distinct : {50, 3}) {
            auto& Column = AddNumbers(Table, "A", {});
            for (int Row = 0; Row < Count; ++Row)
                Column.Add(Random() % 20 == 0 ? NaN : double(Random() % Distinct));
            // The column with 3 different values comes last and so counts first, descending. Its
            // many equal rows are then decided by the one with 50 values, and often by position
            // alone.
            Table.ColumnSortRecList.push_back({&Column, Distinct == 50});
        }
        Table.CreateColumnMap();
        std::vector<int> Expected = RowsOf(Table);
        // The second round begins with the order that the first one left, in which equal rows may
        // change places again. Expected is therefore sorted a second time, too, and not computed
        // anew.
        for (int Round = 0; Round < 2; ++Round) {
            ReferenceSort(Expected, 0, Count - 1, Table.ColumnSortRecList);
            Table.Resort();
            ASSERT_TRUE(RowsOf(Table) == Expected) << Count << " rows";
        }
    }
}

// Around the middle row this takes minutes.
TEST(TableSort, ATroughIsSortedLikeAnyColumnAndCancellingChangesNothing)
{
    constexpr int Count = 1'000'000;
    TTableManager Table;
    // The values fall from 500'000 in row 0 to 0 in the middle row and rise again. A sort that
    // takes the middle row as its pivot gets the smallest value there, and its first split sets
    // just one row apart.
    auto& Column = Table.AddColumn<TReferrerColumn>(
        "u", Count, TColumnDataAdaptorDouble(PerRow([](int Row) { return std::abs(Row - Count / 2); })));
    Table.CreateColumnMap();
    EXPECT_THROW(Table.SortBy({{&Column}}, [](double Done) { Done > 0.3 ? throw 1 : void(); }), int);
    // The exception comes after 30% of the work. Neither the order nor the list of keys may have
    // changed by then, or the two would contradict each other.
    EXPECT_TRUE(Table.RowMap().IsIdentity() && Table.ColumnSortRecList.empty());

    Table.SortBy({{&Column}});
    std::vector<int> Rows = RowsOf(Table);
    EXPECT_TRUE(std::ranges::is_sorted(Rows, {}, [&](int Row) { return Column.GetAsDouble(Row); }));
    // Ascending values alone would not reveal a row that is lost or doubled. Once the row numbers
    // are sorted, equal neighbours would show it.
    std::ranges::sort(Rows);
    EXPECT_TRUE(std::ranges::adjacent_find(Rows) == Rows.end() && Rows.size() == Count);
}

TEST(TableSort, KeysRotateAndAlwaysSortedColumnsComeFirst)
{
    TTableManager Table;
    auto& Group = AddNumbers(Table, "Group", {2, 1, 1, 1, 1});
    Group.ColumnUserInterface.IsAlwaysSorted = true;
    auto& Names = Table.AddColumn<TStringContainerColumn>("Name");
    for (const char* Name : {"a", "ABD", "a_", "abc", "ab"})
        Names.Add(Name);
    auto &B = AddNumbers(Table, "B", {}), &C = AddNumbers(Table, "C", {});

    for (const TColumn* Clicked :
         std::initializer_list<const TColumn*>{&Names, &Names, &B, &C, &C, &Group, &Names})
        Table.AddSortColumn(*Clicked);
    QString Keys;
    for (const TColumnSortRec& Key : Table.ColumnSortRecList)
        Keys += Key.Column->Header + (Key.Ascending ? "+" : "-");
    // Name was clicked last and stands at the end, where the most important key belongs. C is
    // descending after its second click. The click on Group adds no key, because that column is
    // always sorted.
    EXPECT_EQ(Keys, "C-B+Name+");
    Table.Resort();
    // Group comes before all keys and puts row 0, the only one with a 2, at the end. The others
    // follow by name regardless of case: ab, abc, ABD, a_.
    EXPECT_THAT(RowsOf(Table), ElementsAre(4, 3, 1, 2, 0)); // "_" lies between the upper and the lower case
}

TEST(TableManager, FactorsFollowTheLargestMagnitudeOfFloatingPointColumns)
{
    // The exponent is a multiple of 3 that suits the largest magnitude: -50000 is shown as -50
    // with 10^3 and 0.9 as 900 with 10^-3, while 9000 stays as it is. NaN and HUGE_VAL don't
    // count, and without a number other than 0 the exponent is 0.
    const std::pair<std::vector<double>, int> Cases[] = {
        {{1, 9000}, 0}, {{1, -50000}, 3}, {{0.9}, -3},     {{0.0001}, -6},           {{0}, 0},
        {{}, 0},        {{NaN, NaN}, 0},  {{NaN, 5e7}, 6}, {{5e7, HUGE_VAL, -1}, 6}, {{5e7}, 6}};
    for (const auto& [Values, Factor] : Cases) {
        TTableManager Table;
        auto& Column = AddNumbers(Table, "A", Values);
        Table.CalculateExpFactors();
        EXPECT_EQ(Column.ColumnFormatter.DoubleExpFactor(), Factor) << testing::PrintToString(Values);
    }
    const TSampleNodeTable Rows(2'000'000, 10);
    TTableManager Table;
    Rows.Fill(Table);
    EXPECT_EQ(Table.ColumnList()[TSampleNodeTable::Node]->GetHeaderAsText(), "Node");
    EXPECT_EQ(Table.ColumnList()[TSampleNodeTable::Ux]->GetHeaderAsText(), "u_x [10^-3 m]");
    // The table has far more cells than this, so the factors have to come from a sample of the
    // rows.
    EXPECT_LT(Rows.CellsRead, 100'000);
    EXPECT_TRUE(Table.RowMap().IsIdentity());
}

TEST(TableManager, SearchTakesNumbersAsShownAndWrapsAround)
{
    TTableManager Table;
    auto& Numbers = AddNumbers(Table, "A", {2.5, 2500.005, NaN, 2600, 2500, 40000});
    auto& Texts = Table.AddColumn<TStringContainerColumn>("B");
    for (const char* Text : {"Clay", "Sand", "soft CLAY"})
        Texts.Add(Text);
    auto& Whole = Table.AddColumn<TReferrerColumn>(
        "C", 6, TColumnDataAdaptorInteger(PerRow([](int Row) { return 10 * Row; })));
    Numbers.ColumnFormatter.SetDoubleExpFactor(3);
    Table.CreateColumnMap();
    const struct
    {
        const TColumn& Column;
        // The search begins after this row and wraps around; -1 begins with the first row.
        int Start;
        const char* Text;
        // Numbers match as they are shown: 2500.005 appears as 2.500 and is found by 2.5.
        // Otherwise the nearest one other than the start is taken, so 2.59 from row 3 leads to row
        // 1 with 2.500005. Texts match in part and in either case, and the start comes back if
        // none does.
        int Found;
    } Cases[] = {{Numbers, -1, "2.5", 1}, {Numbers, 1, "2.5", 4},  {Numbers, 4, "2.5", 1},
                 {Numbers, 3, "2.59", 1}, {Numbers, -1, "abc", 0}, {Texts, 0, "clay", 2},
                 {Texts, 2, "clay", 0},   {Texts, 1, "peat", 1},   {Texts, -1, "peat", -1},
                 {Whole, -1, " 32 ", 3}};
    for (const auto& Case : Cases)
        EXPECT_EQ(Case.Column.SearchFor(Case.Start, Case.Text, Table.RowMap()), Case.Found) << Case.Text;

    Table.SetRowVisible(2, false);
    Table.SetRowVisible(5, false);
    Table.CreateRowMap();
    // Minimum and maximum are given as rows, but a search returns a position. Of the visible rows
    // 0, 1, 3 and 4, row 3 holds the largest number, 2600, and is at position 2.
    EXPECT_EQ(Numbers.GetIndexOfMinimum(Table.RowMap()), 0);
    EXPECT_EQ(Numbers.GetIndexOfMaximum(Table.RowMap()), 3);
    EXPECT_EQ(Texts.GetIndexOfMaximum(Table.RowMap()), 1);
    EXPECT_EQ(Numbers.SearchFor(-1, "40", Table.RowMap()), 2); // a position
}

TEST(TableManager, PassesOverManyRowsUseTheBulkSourceAndAgreeAcrossBatches)
{
    constexpr int Count = 300'000;
    const auto ValueOf = [](int Row) { return Row * 7 % Count; }; // each number once
    std::atomic<int> SlowReads = 0;
    TColumnDataAdaptorDouble Adaptor(PerRow([&](int Row) { return ++SlowReads, ValueOf(Row); }));
    // Passes over many rows should fetch this function and read through it. SlowReads counts the
    // cells that are read one by one instead.
    Adaptor.BulkValues = [&] { return PerRow(ValueOf); };
    TTableManager Table;
    auto& Numbers = Table.AddColumn<TReferrerColumn>("A", Count, Adaptor);
    auto& Texts = Table.AddColumn<TReferrerColumn>(
        "B", Count,
        TColumnDataAdaptorString([](const TTableCell& Cell) { return Cell.Row == 270'000 ? "a" : "B"; }));
    Table.CreateColumnMap();
    EXPECT_EQ(Texts.GetIndexOfMinimum(Table.RowMap()), 270'000);

    // The values are the numbers from 0 to 299'999, so after sorting each one equals its position.
    // The positions that the searches return can be checked directly.
    Table.SortBy({{&Numbers}});
    EXPECT_EQ(Numbers.GetIndexOfMaximum(Table.RowMap()), Table.GetMappedRowIndex(Count - 1));
    EXPECT_EQ(Numbers.SearchFor(200'000, "199999", Table.RowMap()), 199'999); // the last one looked at
    EXPECT_EQ(Numbers.SearchFor(200'000, "200000", Table.RowMap()), 200'001); // never the start
    TDoubleColumnFilter Filter(Numbers);
    Filter.TestValue = 100'000;
    Table.ApplyColumnFilter(Filter);
    EXPECT_EQ(Table.RowCount(), 200'000);
    EXPECT_EQ(GetContentAsText(Table).size(), 200'001);
    EXPECT_LT(SlowReads, Count / 10);
}

TEST(TableFilter, ActionsChangeOnlyTheRowsTheyAreAbout)
{
    const struct
    {
        // A new selection ignores what was hidden before: enabling starts with no rows, disabling
        // with all of them. Disabling what is less than 5 thus brings back row 4 with its 9 in the
        // new selection, but not when the old results are kept.
        TFilterStartPos Start;
        TFilterEnableDisable Action;
        // NaN in row 5 passes as less or equal, but not as larger or unequal. Disabling the rows
        // equal to 5 therefore hides rows 2 and 5.
        TFilterCompareType Compare;
        std::vector<int> Rows;
    } Cases[] = {{fspKeepOldResults, fedDisable, fctLess, {2, 3}},
                 {fspKeepOldResults, fedDisable, fctLarger, {1, 2, 5}},
                 {fspKeepOldResults, fedDisable, fctEqual, {1, 3}},
                 {fspKeepOldResults, fedDisable, fctUnEqual, {2, 5}},
                 {fspKeepOldResults, fedEnable, fctLess, {0, 1, 2, 3, 5}},
                 {fspNewSelection, fedEnable, fctLarger, {3, 4}},
                 {fspNewSelection, fedDisable, fctLess, {2, 3, 4}}};
    for (const auto& Case : Cases) {
        TTableManager Table;
        auto& Column = AddNumbers(Table, "A", {1, 2, 5, 8, 9, NaN});
        Table.SetRowVisible(0, false);
        Table.SetRowVisible(4, false);
        Table.SortBy({{&Column, false}});
        TDoubleColumnFilter Filter(Column);
        std::tie(Filter.StartPos, Filter.EnableDisable, Filter.CompareType) =
            std::tie(Case.Start, Case.Action, Case.Compare);
        Filter.TestValue = 5;
        Table.ApplyColumnFilter(Filter);
        EXPECT_THAT(RowsOf(Table), testing::UnorderedElementsAreArray(Case.Rows)) << "case " << &Case - Cases;
        EXPECT_EQ(Table.ColumnSortRecList.size(), 1u);
    }
}

TEST(TableFilter, ANumberThatIsTypedAsItIsShownIsEqual)
{
    TTableManager Table;
    auto& Feet = AddNumbers(Table, "A", {-8 / 0.3048, -26.249, -26.244, 0, 4e-4, 5e-2});
    TDoubleColumnFilter Filter(Feet);
    // Each call starts with no rows and enables those that pass, so its result doesn't depend on
    // the calls before it.
    std::tie(Filter.StartPos, Filter.EnableDisable) = std::tuple(fspNewSelection, fedEnable);
    const auto Passed = [&](TFilterCompareType Compare, double Value) {
        Filter.CompareType = Compare;
        Filter.TestValue = Value;
        Table.ApplyColumnFilter(Filter);
        return RowsOf(Table);
    };
    // Row 0 holds -26.2467191..., which is shown as -26.247. It counts as equal to that number,
    // and so as neither less nor unequal.
    EXPECT_THAT(Passed(fctEqual, -26.247), ElementsAre(0));
    EXPECT_THAT(Passed(fctLess, -26.247), ElementsAre(1));
    EXPECT_THAT(Passed(fctUnEqual, -26.247), ElementsAre(1, 2, 3, 4, 5));
    EXPECT_THAT(Passed(fctEqual, -26.246719), ElementsAre(0)) << "with more digits";
    // Typing more digits than are shown makes the comparison stricter: with four digits, row 0
    // would be -26.2467.
    EXPECT_THAT(Passed(fctEqual, -26.2472), ElementsAre());
    EXPECT_THAT(Passed(fctEqual, 0), ElementsAre(3, 4));
    // With this exponent 4e-4 is shown as 0.040 and no longer as 0.000, so only the true zero is
    // left.
    Feet.ColumnFormatter.SetDoubleExpFactor(-2);
    EXPECT_THAT(Passed(fctEqual, 0), ElementsAre(3));
    Feet.ColumnFormatter.DoubleFormat = dfScientific;
    EXPECT_THAT(Passed(fctEqual, -26.25), ElementsAre(0, 1)) << "-2.625E+001, -2.624E+001";
}

TEST(TableFilter, RangesPassWithOneEndOrBoth)
{
    TBox Element;
    Element.Min = {1, -1, -2};
    Element.Max = {2, 2, -1};
    TCoordinatesFilter Filter({}, true);
    Filter.EnableDisable = fedEnable;
    Filter.CompareType = fctLarger;
    // No test value is set. Compared with 0, both ends of the box are larger in x (1 and 2), one
    // is in y (-1 and 2) and none in z (-2 and -1).
    for (const auto& [Axis, Whole, One] :
         {std::tuple{ctX, true, true}, {ctY, false, true}, {ctZ, false, false}}) {
        Filter.UsedContourType = Axis;
        Filter.WholeorOne = fwoWhole;
        EXPECT_EQ(Filter.FilterCoordinates(Element), Whole);
        Filter.WholeorOne = fwoOne;
        EXPECT_EQ(Filter.FilterCoordinates(Element), One);
    }
}

TEST(TableManager, HiddenRowsSurviveARefillOnlyWithTheSameRows)
{
    TTableManager Table;
    EXPECT_EQ(Table.RowCount(), -1);
    Table.DefaultSearchColumn = &AddNumbers(Table, "A", {1, 2, 3});
    const auto Refill = [&](std::vector<double> Nodes, double Result) {
        Table.Reset();
        // The fixed column tells which rows these are. The results in the other column may change
        // without making them different rows.
        AddNumbers(Table, "Node", Nodes).ColumnUserInterface.IsFixed = true;
        AddNumbers(Table, "A", std::vector(Nodes.size(), Result));
        Table.CreateColumnMap();
        return RowsOf(Table);
    };
    EXPECT_THAT(Refill({1, 2, 3}, 0), ElementsAre(0, 1, 2));
    EXPECT_EQ(Table.DefaultSearchColumn, nullptr);
    // One has the same number of rows but other nodes, the other has the same nodes and one more.
    // Either makes the table forget the hidden row, which stays visible even when the first nodes
    // return.
    for (const auto& Others : std::vector<std::vector<double>>{{4, 5, 6}, {1, 2, 3, 4}}) {
        Table.SetRowVisible(1, false);
        Table.CreateRowMap();
        EXPECT_THAT(Refill({1, 2, 3}, 7), ElementsAre(0, 2));
        EXPECT_EQ(Table.GetRowIndex(1), -1);
        EXPECT_EQ(Refill(Others, 7).size(), Others.size());
        EXPECT_THAT(Refill({1, 2, 3}, 7), ElementsAre(0, 1, 2));
    }
}

TEST(TableManager, AFilterKeepsTheOrderAndACancelledOneTheRows)
{
    TTableManager Table;
    const TColumn& Values = AddNumbers(Table, "A", {3, 1, 4, 2});
    Table.CreateColumnMap();
    Table.AddSortColumn(Values);
    Table.Resort();
    TDoubleColumnFilter Small(Values);
    Small.TestValue = 2;
    // Cancels at the first report of progress and again halfway. In both cases the rows and the
    // list of applied filters must be those from before.
    for (const double End : {0.0, 0.5}) {
        const auto Cancel = [End](double Done) {
            if (Done >= End)
                throw std::runtime_error("cancelled");
        };
        EXPECT_THROW(Table.ApplyColumnFilter(Small, Cancel), std::runtime_error);
        EXPECT_THAT(RowsOf(Table), ElementsAre(1, 3, 0, 2));
        EXPECT_TRUE(Table.AppliedFilters.empty());
    }
    Table.ApplyColumnFilter(Small);
    // Row 1, whose value 1 is below 2, is gone; the others keep their ascending order 2, 3, 4.
    EXPECT_THAT(RowsOf(Table), ElementsAre(3, 0, 2));
}

TEST(TableLayout, AppliesTheFiltersAnewToOtherRows)
{
    TTableManager Table;
    const auto Fill = [&](const std::vector<double>& Nodes, const std::vector<double>& Results,
                          const std::vector<double>& Soils, double Unit = 1, const char* Header = "A") {
        // The layout has to be taken before Reset discards the columns, and applied once the new
        // columns and their map exist.
        const TTableLayout Layout(Table);
        Table.Reset();
        AddNumbers(Table, "Node", Nodes).ColumnUserInterface.IsFixed = true;
        AddNumbers(Table, Header, Results).DisplayUnit = {Unit};
        auto& Soil = AddNumbers(Table, "Soil", Soils);
        auto Filter = std::make_unique<TEnumColumnFilter>(Soil);
        for (const int Number : {3, 2, 1})
            Filter->AddValue(Number, QString("Soil %1").arg(Number));
        Soil.Filter = std::move(Filter);
        Table.CreateColumnMap();
        Layout.ApplyTo(Table);
        return RowsOf(Table);
    };
    Fill({1, 2, 3, 4}, {5, 6, 7, 8}, {1, 1, 2, 2});
    TDoubleColumnFilter Small(*Table.ColumnList()[1]);
    Small.TestValue = 6;
    Table.ApplyColumnFilter(Small);
    const auto Soils = MakeColumnFilter(*Table.ColumnList()[2]);
    Soils->Initialize(Table.RowMap());
    Soils->EnableDisable = fedDisable;
    static_cast<TEnumColumnFilter&>(*Soils).SetChecked(1, false);
    Table.ApplyColumnFilter(*Soils);
    // Row 0 is hidden because its 5 is below 6, and rows 2 and 3 because of soil 2.
    ASSERT_THAT(RowsOf(Table), ElementsAre(1));

    EXPECT_THAT(Fill({1, 2, 3, 4}, {9, 0, 9, 9}, {1, 1, 1, 1}), ElementsAre(0, 2, 3)) << "other results";
    EXPECT_THAT(Fill({1, 2, 3, 4}, {5, 6, 7, 8}, {1, 1, 2, 2}), ElementsAre(1)) << "the first ones again";
    EXPECT_THAT(Fill({1, 2, 3, 4}, {5, 6, 7, 8}, {1, 1, 2, 2}, 1, "B"), ElementsAre(1))
        << "A table without the column keeps the rows.";
    // Row 1 fails by its result 0 and row 2 by its soil 2. Soil 3, which no row had when the
    // filter was made, is shown.
    EXPECT_THAT(Fill({1, 2, 3, 4, 5}, {9, 0, 9, 9, 9}, {1, 1, 2, 3, 1}), ElementsAre(0, 3, 4));
    EXPECT_THAT(Fill({6, 7, 8}, {9000, 9, 9000}, {1, 1, 2}, 1000), ElementsAre(0)) << "6 m are 6000 mm.";
    EXPECT_THAT(Fill({}, {}, {}), ElementsAre());
    // The filters also outlast a filling without rows.
    EXPECT_THAT(Fill({1, 2, 3, 4}, {5, 6, 7, 8}, {1, 1, 2, 2}), ElementsAre(1));
    // This drops the filters themselves, not just their effect: the 5 in the next filling would
    // otherwise be hidden again.
    Table.ShowAllRows();
    EXPECT_THAT(Fill({1, 2}, {5, 6}, {1, 2}), ElementsAre(0, 1));
}

TEST(TableLayout, SortingFormatsAndOrderStayWithTheirColumnsWhenOthersComeAndGo)
{
    TTableManager Table;
    const auto Fill = [&](std::initializer_list<const char*> Headers) {
        const TTableLayout Layout(Table);
        Table.Reset();
        double Value = 0;
        for (const char* Header : Headers)
            AddNumbers(Table, Header, {++Value, -Value, 0});
        Table.CreateColumnMap();
        Layout.ApplyTo(Table);
        Table.Resort();
        QStringList Shown;
        for (int Place = 0; Place < Table.ColumnCount(); ++Place)
            Shown += Table.GetMappedColumn(Place)->Header;
        return Shown.join(' ');
    };
    Fill({"X", "u", "v", "w"});
    // Moves w from the last place to the one after X. The fillings below have to repeat this,
    // although they add the columns in another order.
    Table.MoveColumn(3, 1);
    Table.FindColumn("v", 0)->ColumnFormatter.DoubleDigits = 6;
    // The last key, v descending, decides: with 3, -3 and 0 the rows are 0, 2, 1. Once v is
    // missing, w ascending is left and gives 1, 2, 0.
    Table.SortBy({{Table.FindColumn("w", 0)}, {Table.FindColumn("v", 0), false}});
    EXPECT_EQ(Fill({"X", "u", "v", "w"}), "X w u v");

    // A new column takes its place after the neighbour it was added behind, while the known ones
    // keep their order among themselves.
    EXPECT_EQ(Fill({"X", "new", "u", "v", "w"}), "X new w u v");
    EXPECT_EQ(Table.FindColumn("v", 0)->ColumnFormatter.DoubleDigits, 6);
    EXPECT_THAT(RowsOf(Table), ElementsAre(0, 2, 1));
    EXPECT_EQ(Fill({"v", "X", "w"}), "X w v");
    EXPECT_THAT(RowsOf(Table), ElementsAre(0, 2, 1));
    EXPECT_EQ(Fill({"X", "w"}), "X w");
    EXPECT_THAT(RowsOf(Table), ElementsAre(1, 2, 0)) << "by the second key";
}

TEST(TableLayout, AFilterKeepsTheNumberThatWasTyped)
{
    TTableManager Table;
    auto& Feet = AddNumbers(Table, "A", {1});
    Feet.DisplayUnit = {1 / 0.3048};
    TDoubleColumnFilter Typed(Feet), Again(Feet);
    // The comparison is exact, because a number that is converted to feet and back can differ in
    // its last digit and would then no longer be the one typed.
    for (Typed.TestValue = -200; Typed.TestValue < 200; ++Typed.TestValue) {
        Again.Choose(Typed.Choice());
        EXPECT_EQ(Again.TestValue, Typed.TestValue);
    }
}

TEST(TableLayout, AFilterKnowsItsValuesByTheirKeys)
{
    using TValues = std::vector<std::pair<const char*, const char*>>; // descriptions and keys
    TTableManager Table;
    const TColumn& Column = AddNumbers(Table, "Material", {1});
    // Without a choice, this unticks the first value, and the choice that results can be given to
    // a later call. The returned text names the unticked values, each with its key.
    const auto Unticked = [&](const TValues& Values, const TColumnFilterChoice* Choice) {
        TEnumColumnFilter Filter(Column);
        for (int Number = 0; const auto& [Description, Key] : Values)
            Filter.AddValue(++Number, Description, Key);
        Choice ? Filter.Choose(*Choice) : Filter.SetChecked(0, false);
        QStringList Found;
        for (const TEnumColumnFilterValue& Value : Filter.Values())
            if (!Value.CheckValue)
                Found += Value.Description + Value.Key;
        return std::pair(Found.join(' ').toStdString(), Filter.Choice());
    };
    const TColumnFilterChoice Choice = Unticked({{"Sand", "1"}, {"Clay", "2"}}, nullptr).second;
    // The key decides between two values of the same description. As long as a known key is
    // present, here that of Clay, a Sand with a new key counts as another one. If no key is known,
    // the descriptions are compared instead.
    EXPECT_EQ(Unticked({{"Sand", "3"}, {"Clay", "2"}, {"Sand", "1"}}, &Choice).first, "Sand1");
    EXPECT_EQ(Unticked({{"Sand", "3"}, {"Clay", "2"}}, &Choice).first, "") << "another sand";
    EXPECT_EQ(Unticked({{"Clay", "8"}, {"Sand", "9"}}, &Choice).first, "Sand9") << "keys of another opening";
}

TEST(ElementRows, ElementsMayHaveDifferentNumbersOfRows)
{
    // Element 1 has no rows, so element 2 follows directly on element 0. The local number begins
    // with 1 in each element, while the values go on counting through the table.
    const TSampleNodeTable Rows(std::vector{2, 0, 3});
    TTableManager Table;
    Rows.Fill(Table);
    QStringList Texts;
    for (int Row = 0; Row < Table.RowCount(); ++Row)
        Texts << FormatText(u"%d.%d=%s", Rows.Items(Row).Element, Rows.Items(Row).LocalEnumeration,
                            Table.ColumnList()[TSampleNodeTable::Ux]->GetAsString(Row));
    EXPECT_EQ(Texts.join(' '), "0.1=0.000 0.2=1.000 2.1=2.000 2.2=3.000 2.3=4.000");
}

} // namespace
