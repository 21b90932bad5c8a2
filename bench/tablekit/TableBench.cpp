/*
 * Times opening, sorting, filtering and exporting tables of ten million generated rows, without a
 * project or a window. Open times the building of the table itself; the others build it before
 * their timed loop. Once gives each registration a single iteration, so a result is one run and
 * not an average.
 */
#include "tablekit/TableText.h"
#include "tests/support/SampleTables.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>

namespace {

// Ten million rows: a million ten-node elements, three row headers and nine columns of values.
struct TLargeTable
{
    TLargeTable() { Rows.Fill(Table, 7); }
    const TColumn& Column(int Index) const { return *Table.ColumnList()[Index]; }

    TSampleNodeTable Rows{1'000'000, 10};
    TTableManager Table;
};

void Open(benchmark::State& State)
{
    // The temporary lives to the end of the statement, so freeing the table is timed as well as
    // filling it.
    for (auto _ : State)
        benchmark::DoNotOptimize(TLargeTable().Table.RowCount());
}

// The last key is the primary one.
void Sort(benchmark::State& State, std::vector<int> Keys)
{
    TLargeTable Large;
    for (const int Key : Keys)
        Large.Table.AddSortColumn(Large.Column(Key));
    for (auto _ : State) {
        Large.Table.CreateRowMap();
        Large.Table.Resort();
    }
}

void SortTrough(benchmark::State& State)
{
    TTableManager Table;
    // The values fall from 5e6 at row 0 to 0 in the middle and rise again, so rows 4,999,999 and
    // 5,000,001 both hold 1.
    Table.AddSortColumn(Table.AddColumn<TReferrerColumn>(
        "u", 10'000'000, TColumnDataAdaptorDouble(PerRow([](int Row) { return std::abs(Row - 5e6); }))));
    for (auto _ : State) {
        Table.CreateRowMap();
        Table.Resort();
    }
}

// With the extremes that the dialog shows.
void Filter(benchmark::State& State)
{
    TLargeTable Large;
    TDoubleColumnFilter Negative(Large.Column(TSampleNodeTable::FirstNoise));
    for (auto _ : State) {
        Large.Table.ShowAllRows();
        Negative.Initialize(Large.Table.RowMap());
        Large.Table.ApplyColumnFilter(Negative);
    }
}

void ExportMillionRows(benchmark::State& State, bool Sorted)
{
    TLargeTable Large;
    // Sorting happens before the loop, so that only the export is timed.
    if (Sorted)
        Large.Table.SortBy({{&Large.Column(TSampleNodeTable::FirstNoise)}});
    const QTemporaryDir Folder;
    for (auto _ : State)
        ExportTableText(Large.Table, Folder.filePath("table.txt"), {.Block = {.RowEnd = 999'999}});
}

void Once(benchmark::internal::Benchmark* Benchmark)
{
    // CPU time covers all threads of the process; where it exceeds the real time, work ran in
    // parallel.
    Benchmark->Iterations(1)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
}

BENCHMARK(Open)->Apply(Once);
BENCHMARK_CAPTURE(Sort, Noise, {TSampleNodeTable::FirstNoise})->Apply(Once);
BENCHMARK_CAPTURE(Sort, SevenValues, {TSampleNodeTable::Ux})->Apply(Once);
BENCHMARK_CAPTURE(Sort, TwoKeys, std::vector<int>{TSampleNodeTable::FirstNoise, TSampleNodeTable::Local})
    ->Apply(Once);
BENCHMARK(SortTrough)->Apply(Once);
BENCHMARK(Filter)->Apply(Once);
BENCHMARK_CAPTURE(ExportMillionRows, InDataOrder, false)->Apply(Once);
BENCHMARK_CAPTURE(ExportMillionRows, Sorted, true)->Apply(Once);

} // namespace
