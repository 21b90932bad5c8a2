/*
 * Times the rows of the model explorer on a large project: expanding all groups and reading a
 * page, and filtering by four texts. Both benchmarks get their rows from MakeRows, which builds
 * the entities on its first call only and gives each caller new rows over the same registry.
 */
#include "../entities/LargeProject.h"
#include "entities/tree/EntityModel.h"
#include "views/explorer/ExplorerRows.h"

#include <benchmark/benchmark.h>

// The model explorer with 3.7 million elements. Target: opening within a frame, any filter in under 0.5 s.
namespace {

TExplorerRows MakeRows()
{
    static TEntityModel Entities(Project().Model, Project().Dir);
    TExplorerRows Rows;
    Rows.SetRegistry(Entities.EntityRegistry());
    return Rows;
}

// Opens every group, then reads a page of rows from the middle.
void OpenAndExpandAll(benchmark::State& State)
{
    // The result is dropped: this call builds the static entities, so that the loop doesn't time
    // that.
    MakeRows();
    for (auto _ : State) {
        TExplorerRows Rows = MakeRows();
        const std::function<void(const TEntityPath&)> Expand = [&](const TEntityPath& Path) {
            const TEntityCollection& Group = Rows.Registry()->Groups()[Rows.EntityAt(Path).Index()];
            // Starts behind the leaves, which have nothing to expand. With 3 leaves among 5
            // children, only positions 3 and 4 are visited.
            for (int Position = Group.Leaves.Count; Position < Group.ChildCount(); ++Position) {
                TEntityPath Child = Path;
                Child.push_back(Position);
                if (!Rows.EntityAt(Child).IsLeaf()) {
                    Rows.SetExpanded(Child, true);
                    Expand(Child);
                }
            }
        };
        Expand({});
        for (int Row = 0; Row < 50; ++Row)
            benchmark::DoNotOptimize(Rows.EntityAt(Rows.PathOf(Rows.Count() / 2 + Row)).Description());
        State.counters["rows"] = Rows.Count();
    }
}
BENCHMARK(OpenAndExpandAll)->Unit(benchmark::kMillisecond);

void Filter(benchmark::State& State, const char* Text)
{
    TExplorerRows Rows = MakeRows();
    for (auto _ : State) {
        Rows.SetFilter(Text);
        // Finding a match and opening its ancestors belongs to the timed work; without a match it
        // is skipped.
        if (const auto Match = Rows.Filter()->FindMatch({}, false))
            Rows.ExpandAncestors(*Match);
    }
    State.counters["matches"] = double(Rows.Filter()->MatchCount());
}
BENCHMARK_CAPTURE(Filter, OneElement, "element 3141592")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Filter, Word, "plate")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Filter, Everything, "e")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Filter, HalfOfAllNumbers, "1")->Unit(benchmark::kMillisecond);

} // namespace
