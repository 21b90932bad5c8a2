/*
 * Times what views do with thousands of volume piles when the project has moved to a step in which
 * one is missing. TPiles edits the sample while it is written, opens it at the step with all piles
 * and leaves GoTo to change the step. Both benchmarks prepare a view first, then change the step,
 * and time rebuilding the view or creating it from its stored form.
 */
#include "BenchView.h"
#include "documents/structures/VisualizationDataStructures.h"
#include "project/views/StoredView.h"
#include "samples/SampleModel.h"

#include <benchmark/benchmark.h>

// So many volume piles, of eight elements each, in a project whose next step lacks the first one. The aim for
// 2,500: what a view does with them costs nothing that a user could notice.

namespace {

class TPiles
{
public:
    explicit TPiles(int Count)
    {
        EnsureApplication();
        // Runs while the sample is written. It also sets the two step numbers, so they can't be
        // used before the project file is there.
        const auto Draw = [&](TSampleModel& Model) {
            const auto Pier = std::ranges::find(Model.Structures, fsVolumePile, &TDrawnStructure::Type);
            std::vector<TDrawnStructure> Piles(Count, *Pier);
            // Puts the first copy in another part than the rest, so that a phase can lack this one
            // alone.
            Piles[0].Part = spLoad;
            for (int Index = 0; Index < Count; ++Index)
                Piles[Index].From.X = Piles[Index].To.X = 1 + 10. * Index / Count;
            // The copies go in front of the original, which stays.
            Model.Structures.insert(Pier, Piles.begin(), Piles.end());
            WithAll = Model.Phases[4].LastStep;
            WithOneLess = Model.Phases[2].LastStep;
        };
        Project.emplace(WriteSampleProject(FFolder.path(), {.Kind = skPiles, .Edit = Draw}),
                        catCalculationResults);
        if (!Project->InitializeProject(WithAll))
            throw std::runtime_error(Project->Problems().toStdString());
        TVisualizationDataManager::Register(TViewKind::Model,
                                            TVisualizationDataBaseClass::Of<TVisualizationDataModel>());
    }
    // Throws if the step can't be set, so that no time is taken in the wrong step.
    void GoTo(int Step)
    {
        if (Project->SetStep(Step) != ceNone)
            throw std::runtime_error(Project->Problems().toStdString());
    }

    int WithAll = 0, WithOneLess = 0;

private:
    // Declared before Project and so removed after it, when the project no longer needs its files.
    const QTemporaryDir FFolder;

public:
    std::optional<TOutputProjectManager> Project;
};

void ViewOfPilesInNextStep(benchmark::State& State)
{
    TPiles Piles(int(State.range(0)));
    TVisualizationDataStructures View(*Piles.Project, nullptr, {esVolumePile}, std::nullopt);
    View.Initialize();
    Piles.GoTo(Piles.WithOneLess);
    for (auto _ : State)
        View.Initialize();
    State.counters["elements"] = double(View.StructureIndices().size());
}

void StoredViewWithPilesInNextStep(benchmark::State& State)
{
    TPiles Piles(int(State.range(0)));
    TVisualizationDataModel View(*Piles.Project, nullptr, nullptr);
    View.Initialize();
    // Hides one pile, so that the stored view holds a state for a single pile and not just
    // defaults.
    View.VisibilityManager().Visibilities.SetState(
        Piles.Project->DataModel().Structures.Items(fsVolumePile)[0], false);
    // Stored before the step changes, so it describes the view with all piles.
    const TStoredView Stored(View, {}, true);
    Piles.GoTo(Piles.WithOneLess);
    for (auto _ : State)
        if (!Stored.CreateDocument(*Piles.Project))
            State.SkipWithError("The view did not open.");
}

} // namespace

BENCHMARK(ViewOfPilesInNextStep)->Arg(2500)->Unit(benchmark::kMillisecond);
BENCHMARK(StoredViewWithPilesInNextStep)->Arg(800)->Unit(benchmark::kMillisecond);
