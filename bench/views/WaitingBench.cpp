#include "../documents/BenchView.h"
#include "core/program/ProgramInfo.h"
#include "core/text/FormatText.h"
#include "platform/SettingsStore.h"

#include <QElapsedTimer>
#include <QFile>
#include <QProcess>
#include <QStandardPaths>

#include <benchmark/benchmark.h>

// What a user waits for in a 3D project, up to the finished picture. The argument is the number of nodes; the
// files are in the cache. The aims for 1.4 million on eight cores with software rendering: the first shading
// 0.6 s, a quantity that is still on disk 0.35 s, another step 0.3 s, a frame of a rotation 0.025 s. From the
// start of the program: 0.4 s, 0.9 s and 2.5 s for the three sizes, with less than 3 GB.

namespace {

QByteArray ReadProcessFile(const QString& Process, const char* Name)
{
    QFile File("/proc/" + Process + '/' + Name);
    return File.open(QFile::ReadOnly) ? File.readAll() : QByteArray();
}

// Of a process, in GB.
double PeakMemory(const QString& Process)
{
    const QByteArray Status = ReadProcessFile(Process, "status");
    return Status.mid(Status.indexOf("VmHWM:") + 6).trimmed().split(' ')[0].toDouble() / 1e6;
}

// The processor time of all threads of another process.
double CpuMilliseconds(const QString& Process)
{
    const QList<QByteArray> Fields = ReadProcessFile(Process, "stat").split(' ');
    return 10 * (Fields.value(13).toDouble() + Fields.value(14).toDouble());
}

// A benchmark of one view, whose peak memory does not count what ran before.
struct TView : TBenchView
{
    explicit TView(benchmark::State& State) : TBenchView(State.range(0)), State(State)
    {
        if (QFile Peak("/proc/self/clear_refs"); Peak.open(QFile::WriteOnly))
            Peak.write("5");
    }
    ~TView() { State.counters["peak_GB"] = PeakMemory("self"); }

    benchmark::State& State;
};

void FirstShading(benchmark::State& State)
{
    TView View(State);
    for (auto _ : State) {
        View.Open();
        View.Show(ctUtot);
        State.PauseTiming();
        View.Close();
        State.ResumeTiming();
    }
}

void NextQuantity(benchmark::State& State)
{
    TView View(State);
    for (auto _ : State) {
        State.PauseTiming();
        View.Close();
        View.Open();
        View.Show(ctUtot);
        State.ResumeTiming();
        View.Show(ctSigzzE);
    }
}

void StepChange(benchmark::State& State)
{
    TView View(State);
    View.Open();
    View.Show(ctUtot);
    const int Last = View.Project().Step();
    for (auto _ : State) {
        if (View.Project().SetStep(View.Project().Step() == Last ? Last - 1 : Last, TView::Wait) != ceNone)
            State.SkipWithError(View.Project().Problems().toUtf8().constData());
        View.Document().ReInitialize();
        View.Redraw();
    }
}

void Rotate(benchmark::State& State)
{
    TView View(State);
    View.Open();
    View.Show(ctUtot);
    View.Document().Renderer().SetQuality(rqLower);
    View.Draw();
    for (auto _ : State)
        View.Rotate();
}

bool IsModelDrawn(const QByteArray& Diagnostics)
{
    const qsizetype Scene = Diagnostics.indexOf("BuildModelPlotRecs");
    return Scene >= 0 && Diagnostics.indexOf("FRenderer.Render", Scene) > Scene;
}

// Starts the program with a project, and ends it after its first frame. It must be beside the benchmark.
void ProgramStart(benchmark::State& State)
{
    const QString Project = LargeSample(State.range(0));
    const QTemporaryDir Home;
    qputenv("XDG_CONFIG_HOME", Home.path().toLocal8Bit());
    QProcessEnvironment Environment = QProcessEnvironment::systemEnvironment();
    Environment.insert("QT_LOGGING_RULES", "sorvik.diagnostics.debug=true");
    {
        // It asks nothing at its start.
        TSettingsStore Settings(TSettingsStore::PlaceOfUser());
        const TProgramInfo Info = GetProgramInfo();
        Settings.WriteString("Disclaimer", "Agreed",
                             FormatText(u"%s%d.%d", Info.Package, Info.Version.Major, Info.Version.Minor));
    }
    for (auto _ : State) {
        QElapsedTimer Clock;
        Clock.start();
        QProcess Program;
        Program.setProcessEnvironment(Environment);
        Program.setProcessChannelMode(QProcess::MergedChannels);
        Program.start(QCoreApplication::applicationDirPath() + "/sorvik-output",
                      {"--TRANSLATION_OFF", Project});
        QByteArray Output;
        while (!IsModelDrawn(Output) && Program.waitForReadyRead(60'000))
            Output += Program.readAll();
        if (!IsModelDrawn(Output))
            State.SkipWithError("The program showed no picture.");
        State.SetIterationTime(1e-9 * double(Clock.nsecsElapsed()));
        const QString Process = QString::number(Program.processId());
        State.counters["cpu_ms"] = CpuMilliseconds(Process);
        State.counters["peak_GB"] = PeakMemory(Process);
        Program.kill();
        Program.waitForFinished();
    }
}

template <int Iterations> void Sized(benchmark::internal::Benchmark* Benchmark)
{
    for (const int NodeCount : {100'000, 1'400'000, 5'000'000})
        Benchmark->Arg(NodeCount);
    Benchmark->Iterations(Iterations)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
}

BENCHMARK(FirstShading)->Apply(Sized<5>)->UseRealTime();
BENCHMARK(NextQuantity)->Apply(Sized<3>)->UseRealTime();
BENCHMARK(StepChange)->Apply(Sized<6>)->UseRealTime();
BENCHMARK(Rotate)->Apply(Sized<60>)->UseRealTime();
BENCHMARK(ProgramStart)->Apply(Sized<5>)->UseManualTime();

} // namespace
