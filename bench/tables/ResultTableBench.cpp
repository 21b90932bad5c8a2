/*
 * Times the result tables of a large sample project: opening, sorting, filtering, exporting, and
 * storing a table as a view and reading it back. All benchmarks share one project, which the first
 * call of TLargeProject::Instance writes to a temporary folder and opens. Each table benchmark
 * then builds its own TLargeTable on that project before its timed loop. These are registered at
 * run time, every operation with every case, while the two for stored views use the macro.
 */
#include "catalogue/ReportCatalogue.h"
#include "project/OutputProjectManager.h"
#include "project/views/StoredView.h"
#include "project/views/VisualizationDataManager.h"
#include "samples/SampleProject.h"
#include "tablekit/TableText.h"
#include "tablekit/filters/ColumnFilters.h"
#include "tables/results/TableDataModel.h"

#include <QGuiApplication>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

#include <numeric>

// Soil-node tables of a 3D project with 1.4 million nodes. The aims: open within 0.2 s once the results are
// loaded, sort within 3 s, filter within 1 s, export a million rows within 3 s.

namespace {

struct TLargeProject
{
    TLargeProject()
    {
        if (!Project.InitializeProject(-1))
            throw std::runtime_error(Project.Problems().toStdString());
    }
    static TLargeProject& Instance()
    {
        // Static, because QGuiApplication keeps references to the count and the arguments as long
        // as it lives.
        static int ArgumentCount = 1;
        static char* Arguments[] = {const_cast<char*>("bench-tables"), nullptr};
        // Has to come before the application is constructed, since Qt chooses its platform there.
        // Offscreen needs no display.
        qputenv("QT_QPA_PLATFORM", "offscreen");
        static const QGuiApplication Application(ArgumentCount, Arguments);
        static TLargeProject Large;
        return Large;
    }

    // Declared before Project, because members are built in this order and destroyed in reverse:
    // the folder must exist when the sample is written and outlast the project that was opened
    // from it.
    const QTemporaryDir Folder;
    TOutputProjectManager Project{
        WriteSampleProject(Folder.path(), {.Kind = skBlock, .NodeCount = 1'400'000, .StepCount = 1}),
        catCalculationResultsPhase};
};

struct TCase
{
    TContourType Quantity; // sorted and filtered by
    bool Smoothed;
};

// The node table that holds the quantity, built once so that its results are loaded.
struct TLargeTable : TTableDataModel
{
    explicit TLargeTable(TCase Case)
        : TTableDataModel(TLargeProject::Instance().Project, std::nullopt,
                          *ReportCatalogue().FindInformationOfContourType(otImage, Case.Quantity))
    {
        // The display type and the smoothing are set first, so that Initialize builds the table
        // with them.
        SetDisplayType(tdElementNodes);
        SetSmoothed(Case.Smoothed);
        Initialize();
        // There is no break, so the last matching column wins. Filter dereferences the result, so
        // a case must name a quantity that the table has.
        for (const auto& Each : TableManager().ColumnList())
            if (TableConstructor()->QuantityOf(*Each).ContourType == Case.Quantity)
                Column = Each.get();
    }

    const TColumn* Column = nullptr;
};

void Open(benchmark::State& State, TCase Case)
{
    // The constructor has already initialized the table once, so the loop times a repeated
    // Initialize.
    TLargeTable Large(Case);
    for (auto _ : State)
        Large.Initialize();
    State.counters["nodes"] = Large.ProjectManager().DataModel().Mesh.NodeCount();
    State.counters["rows"] = Large.TableManager().RowCount();
}

// With the smoothing that the first table or plot of a step prepares.
void OpenFirst(benchmark::State& State, TCase Case)
{
    TLargeTable Large(Case);
    // Comes after the constructor, whose own Initialize has already used the results of this step.
    Large.ProjectManager().ResultData().ModelChanged();
    for (auto _ : State)
        Large.Initialize();
}

void Sort(benchmark::State& State, TCase Case)
{
    TLargeTable Large(Case);
    for (auto _ : State)
        Large.TableManager().SortBy({{Large.Column}});
}

// With the extremes that the dialog shows.
void Filter(benchmark::State& State, TCase Case)
{
    TLargeTable Large(Case);
    TDoubleColumnFilter Negative(*Large.Column);
    for (auto _ : State) {
        Negative.Initialize(Large.TableManager().RowMap());
        Large.TableManager().ApplyColumnFilter(Negative);
    }
}

void ExportMillionRows(benchmark::State& State, TCase Case)
{
    TLargeTable Large(Case);
    const QTemporaryDir Folder;
    for (auto _ : State)
        ExportTableText(Large.TableManager(), Folder.filePath("table.txt"), {.Block = {.RowEnd = 999'999}});
}

// A stored table of half a million elements.
TStoredView LargeStoredView()
{
    TVisualizationDataManager::Register(TViewKind::ModelTable,
                                        TVisualizationDataBaseClass::Of<TTableDataModel>());
    std::vector<int> Elements(500'000);
    std::iota(Elements.begin(), Elements.end(), 1);
    return {TTableDataModel(TLargeProject::Instance().Project, std::move(Elements),
                            ReportCatalogue()[riTableOfTotalDisplacements]),
            "Table", false};
}

void StoreView(benchmark::State& State)
{
    // Makes the shared project before the loop; otherwise the time of the first view would include
    // writing and opening it.
    TLargeProject::Instance();
    for (auto _ : State)
        State.counters["bytes"] = double(LargeStoredView().Xml().size());
}
BENCHMARK(StoreView)->Iterations(1)->Unit(benchmark::kMillisecond);

void ReadStoredView(benchmark::State& State)
{
    const TStoredView View = LargeStoredView();
    for (auto _ : State)
        if (!View.CreateDocument(TLargeProject::Instance().Project))
            State.SkipWithError("The view cannot be read");
}
BENCHMARK(ReadStoredView)->Iterations(1)->Unit(benchmark::kMillisecond);

// The initializer runs before main, so the benchmarks are known when the library starts them. Five
// operations with three cases give 15 names, from Open/Displacements to
// ExportMillionRows/SmoothedStresses.
[[maybe_unused]] const bool IsRegistered = [] {
    const std::pair<std::string, TCase> Cases[] = {{"Displacements", {ctUz, false}},
                                                   {"Stresses", {ctSigzzE, false}},
                                                   {"SmoothedStresses", {ctSigzzE, true}}};
    const std::pair<std::string, void (*)(benchmark::State&, TCase)> Operations[] = {
        {"Open", Open},
        {"OpenFirst", OpenFirst},
        {"Sort", Sort},
        {"Filter", Filter},
        {"ExportMillionRows", ExportMillionRows}};
    for (const auto& [Operation, Run] : Operations)
        for (const auto& [Name, Case] : Cases)
            benchmark::RegisterBenchmark((Operation + '/' + Name).c_str(), Run, Case)
                ->Iterations(1)
                ->Unit(benchmark::kMillisecond)
                ->MeasureProcessCPUTime()
                ->UseRealTime();
    return true;
}();

} // namespace
