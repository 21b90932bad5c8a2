#include "model/phases/PhaseData.h"
#include "storage/project/ProjectDir.h"

#include <benchmark/benchmark.h>

#include <QFile>
#include <QThread>

// The steps bar asks for this list at every activation of a view. The phase claims 65534 steps, as a damaged
// one may.
static void ExistingSteps(benchmark::State& State)
{
    const QTemporaryDir Folder;
    QDir(Folder.path()).mkdir("Dam.Q2DXDAT");
    for (int Step = 0; Step < State.range(0); ++Step)
        QFile(Folder.filePath("Dam.Q2DXDAT/Dam" + TPhaseDataList::DetermineExtensionFromStepNumber(Step)))
            .open(QIODevice::WriteOnly);
    QThread::msleep(50); // the listing of a folder that has just changed is not cached
    const TProjectDir Dir(Folder.filePath("Dam.Q2DX"));
    TPhaseDataList Phases;
    TPhaseData& Phase = Phases.Add(std::make_unique<TPhaseData>());
    Phase.LastStep = TPhaseData::StepNotSet - 1;
    Phase.HasResults = true;
    for (auto _ : State)
        benchmark::DoNotOptimize(Phases.GetExistingStepsList(Dir));
}
BENCHMARK(ExistingSteps)->Arg(100)->Arg(10000)->Unit(benchmark::kMillisecond);
