/*
 * Compares opening a project with plainly reading its data files, and times step changes in an
 * open project. Sample writes a project for each size at the first request and returns the same
 * path afterwards, so the benchmarks share their files and writing them stays outside the timed
 * loops.
 */
#include "loading/projects/ProjectManager.h"
#include "samples/SampleProject.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

#include <map>

// From project file to filled model and first displacements, against reading the same files raw: at most
// three times as long is the aim. The argument is the number of nodes.

namespace {

const QString& Sample(qint64 NodeCount)
{
    static int ArgumentCount = 1;
    static char* Arguments[] = {const_cast<char*>("bench-loading"), nullptr};
    static const QCoreApplication Application(ArgumentCount, Arguments);
    static const QTemporaryDir Folder;
    static std::map<qint64, QString> Projects;
    // A new key gives an empty path, which marks a project still to be written. The reference
    // returned stays valid, as a map does not move its entries.
    QString& Project = Projects[NodeCount];
    if (Project.isEmpty())
        Project = WriteSampleProject(Folder.filePath(QString::number(NodeCount)),
                                     {.Kind = skBlock, .NodeCount = NodeCount, .StepCount = 2});
    return Project;
}

qint64 ResidentMemory()
{
    QFile File("/proc/self/statm");
    // The second field of statm is the resident size in pages, taken here as 4096 bytes each. The
    // result is 0 if the file cannot be opened.
    return File.open(QFile::ReadOnly) ? File.readAll().split(' ')[1].toLongLong() * 4096 : 0;
}

void ReadRaw(benchmark::State& State)
{
    const QString& Project = Sample(State.range(0));
    qint64 Bytes = 0;
    for (auto _ : State) {
        // The data folder has the project's path with everything from the last dot replaced.
        const QDir Data(Project.left(Project.lastIndexOf('.')) + ".Q3DAT");
        for (const QFileInfo& Info : Data.entryInfoList(QDir::Files)) {
            QFile File(Info.filePath());
            if (File.open(QIODevice::ReadOnly))
                Bytes += File.readAll().size();
        }
    }
    // Bytes adds up over all iterations, as the library divides the total by the total time.
    State.SetBytesProcessed(Bytes);
}

void OpenProject(benchmark::State& State)
{
    const QString& ProjectFile = Sample(State.range(0));
    for (auto _ : State) {
        const qint64 Before = ResidentMemory();
        TProjectManager Project(ProjectFile, catCalculationResultsPhase);
        if (!Project.InitializeProject(-1) || !Project.PrepareResultData({ctUtot}))
            State.SkipWithError(Project.Problems().toUtf8().constData());
        // Read while Project is still open; its closing at the end of the iteration is timed as
        // well.
        State.counters["MB"] = double(ResidentMemory() - Before) / 1e6;
        State.counters["nodes"] = Project.DataModel().Mesh.NodeCount();
    }
}

// Back and forth between two steps; memory must not grow.
void ChangeStep(benchmark::State& State)
{
    TProjectManager Project(Sample(State.range(0)), catCalculationResultsPhase);
    if (!Project.InitializeProject(-1))
        State.SkipWithError(Project.Problems().toUtf8().constData());
    const int Last = Project.Step();
    // Visits both steps once before memory is measured, so that what is loaded only at a first
    // visit does not count as growth.
    Project.SetStep(Last - 1);
    Project.SetStep(Last);
    const qint64 Before = ResidentMemory();
    for (auto _ : State)
        if (Project.SetStep(Project.Step() == Last ? Last - 1 : Last) != ceNone)
            State.SkipWithError(Project.Problems().toUtf8().constData());
    State.counters["MB grown"] = double(ResidentMemory() - Before) / 1e6;
}

} // namespace

BENCHMARK(ReadRaw)->Arg(100000)->Arg(1000000)->Arg(5000000)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(OpenProject)->Arg(100000)->Arg(1000000)->Arg(5000000)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(ChangeStep)->Arg(100000)->Arg(1000000)->Unit(benchmark::kMillisecond)->UseRealTime();
