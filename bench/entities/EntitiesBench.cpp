/*
 * Times how the tree of entities and its display states are built, changed, stored and restored,
 * and how plates are selected. The work runs on the single model behind Project(), which is built
 * at the first call. TView lays a fresh tree and fresh states over it, so no benchmark inherits
 * the states of another. The model itself is shared, and the step number that StepChange counts up
 * stays raised for whatever runs later.
 */
#include "LargeProject.h"
#include "core/text/Xml.h"
#include "entities/selection/SelectionManager.h"
#include "entities/states/VisibilityManager.h"
#include "entities/tree/EntityModel.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

// Target: the tree and the states of one view in under 0.3 s and 30 MB.
namespace {

// With the default settings: nodes and stress points hidden.
struct TView
{
    // Declared before States, which gets its address in Initialize, and so destroyed after it.
    TEntityModel Entities{Project().Model, Project().Dir};
    TVisibilityManager States;

    TView()
    {
        // Named, so that it lives to the end of the constructor and spans the four calls below; an
        // unnamed temporary would end at its semicolon.
        const TStateUpdate Update(States, {auaPropagation});
        States.Initialize(&Entities);
        States.Visibilities.SetStateByClass(TEntityClass::NodeGroupEntity, false);
        States.Visibilities.SetStateByClass(TEntityClass::StressPointGroupEntity, false);
        States.AutomaticStates.SetStateByClass(TEntityClass::StructureEntityAdapter, true);
    }
};

double HeapMB()
{
    const struct mallinfo2 Heap = mallinfo2();
    // malloc maps large blocks separately and counts them in hblkhd only, so both numbers are
    // needed.
    return double(Heap.uordblks + Heap.hblkhd) / 1e6;
}

// The argument 1 is the worst case: no kind is uniform.
void TreeAndView(benchmark::State& State)
{
    State.counters["nodes"] = Project().Model.Mesh.NodeCount();
    for (auto _ : State) {
        const double Before = HeapMB();
        TView View;
        // With the argument 0 the limit is 0 and the loop does nothing; with 1, leaf 0 of each
        // kind is set apart from the others.
        for (int Kind = 0; Kind < LeafKindCount * State.range(0); ++Kind)
            View.States.FilterStates.SetState(TEntityKind(Kind), 0, false);
        // Read while View still exists, so the difference is what it holds.
        State.counters["MB"] = HeapMB() - Before;
    }
}

void StepChange(benchmark::State& State)
{
    TView View;
    for (auto _ : State) {
        ++Project().Model.LoadedStep.Step;
        View.States.OnStepChanged();
    }
}

void ToggleCluster(benchmark::State& State)
{
    TView View;
    const TEntity Cluster = View.Entities.Root().Child(0).Child(0).Child(3);
    for (auto _ : State)
        View.States.Visibilities.ToggleState(Cluster);
}

void ToggleRoot(benchmark::State& State)
{
    TView View;
    for (auto _ : State)
        View.States.Visibilities.ToggleState(View.Entities.Root());
}

void FilterStressPoints(benchmark::State& State)
{
    TView View;
    std::vector<std::uint8_t> Passes(Project().Model.Mesh.StressPointCount());
    // Blocks of 1000 alternate: 0 to 999 fail, 1000 to 1999 pass.
    for (std::size_t Index = 0; Index < Passes.size(); ++Index)
        Passes[Index] = Index / 1000 % 2;
    for (auto _ : State) {
        // Undoes the previous iteration; otherwise SetStates would find its own values from the
        // second iteration on.
        View.States.FilterStates.SetStateByClass(TEntityClass::StressPointEntityAdapter, true);
        View.States.FilterStates.SetStates(TEntityKind::StressPoint, Passes);
    }
}

// With so many of the 85 clusters hidden: 12 have 500,000 elements.
void StoreAndRestore(benchmark::State& State)
{
    TView View;
    for (int Cluster = 0; Cluster < State.range(); ++Cluster)
        View.States.Visibilities.SetStates(
            TLeafRange::Of(TEntityKind::SoilElem, Project().Model.Mesh.ElementsOfCluster(Cluster)), false);
    for (auto _ : State) {
        QByteArray Xml;
        QXmlStreamWriter Writer(&Xml);
        Writer.writeStartElement("View");
        View.States.SaveToXML(Writer);
        Writer.writeEndElement();
        // Loading into a clone leaves View.States as it was for the next iteration.
        View.States.Clone()->LoadFromXML(TXmlNode::Parse(Xml),
                                         TModelPlaces(View.States.EntityRegistry()->DataModel()));
        State.counters["kB"] = double(Xml.size()) / 1e3;
    }
}

void SelectAllPlates(benchmark::State& State)
{
    TSelectionManager Selection(Project().Model);
    for (auto _ : State) {
        Selection.SelectStructuralElementAll({esPlate});
        // Takes out the 2000 plates of one chain, so that the next selection of all has something
        // to add.
        Selection.RemoveStructuralElementChain(esPlate, 7);
    }
}

} // namespace

BENCHMARK(TreeAndView)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(StepChange)->Unit(benchmark::kMillisecond);
BENCHMARK(ToggleCluster)->Unit(benchmark::kMillisecond);
BENCHMARK(ToggleRoot)->Unit(benchmark::kMillisecond);
BENCHMARK(FilterStressPoints)->Unit(benchmark::kMillisecond);
BENCHMARK(StoreAndRestore)->Arg(0)->Arg(12)->Unit(benchmark::kMillisecond);
BENCHMARK(SelectAllPlates)->Unit(benchmark::kMillisecond);
