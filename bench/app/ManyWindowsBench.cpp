/*
 * Measures how a main window full of plots or tables reacts to a new step, a mouse move or another
 * tab, and what memory stays in use after views, steps, videos and projects. TManyWindows starts
 * the application, writes and loads a sample project and adds views until the wanted number is
 * there. The benchmarks then drive its form and call Paint, so that the work which Qt leaves to
 * the event loop falls inside the timed loop. KeptMemory repeats an action inside event loops of
 * its own, so that deferred deletions are done before the heap is compared.
 */
#include "app/MainWindow.h"
#include "catalogue/ReportCatalogue.h"
#include "documents/animation/Animation.h"
#include "platform/Heap.h"
#include "platform/SettingsStore.h"
#include "render/gl/OffscreenContext.h"
#include "samples/SampleProject.h"
#include "views/panels/Plot.h"
#include "views/panels/ViewPanels.h"
#include "views/window/FrmVisualization.h"
#include "widgets/ProgramStyle.h"
#include "windows/ViewArea.h"

#include <QApplication>
#include <QEventLoop>
#include <QFile>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

#include <benchmark/benchmark.h>

#include <malloc.h>

// An engineer compares phases in many plots or tables of a 3D project; the argument is their number. The aims
// for 60 of them: another step in 500 ms, a mouse move in 30 ms, another tab in 100 ms, 10 MB for each plot
// that another one covers.

namespace {

// The main function of benchmarks knows nothing of Qt.
void EnsureApplication()
{
    // QApplication keeps references to the count and the array, so both must live as long as it
    // does.
    static int Count = 1;
    static char Name[] = "bench-app";
    static char* Arguments[] = {Name, nullptr};
    static const QTemporaryDir Home;
    // The initializer of a static runs once, here ahead of the QApplication below. Sharing of
    // contexts and the default surface format must be set before the application is constructed.
    [[maybe_unused]] static const bool IsPrepared = [] {
        ReserveHeap();
        // Qt's standard paths follow these variables on Linux, so settings and data go to the
        // temporary folder and not to the user's own.
        for (const char* Folder : {"XDG_CONFIG_HOME", "XDG_DATA_HOME"})
            qputenv(Folder, Home.path().toLocal8Bit());
        QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
        QSurfaceFormat::setDefaultFormat(SvkSurfaceFormat());
        return true;
    }();
    [[maybe_unused]] static const auto* Application = new QApplication(Count, Arguments); // stays to the end
    QApplication::setStyle(new TProgramStyle);
}

// In use, without what the heap keeps for later.
double MemoryInMB()
{
    // Gives free pages back to the system; otherwise the resident size would still include them.
    malloc_trim(0);
    QFile Status("/proc/self/status");
    const QByteArray Text = Status.open(QFile::ReadOnly) ? Status.readAll() : QByteArray();
    // A line such as "VmRSS: 250000 kB" gives 250000 after the split and 250 as the result. If the
    // file can't be opened, the text is empty and the result is 0.
    return Text.mid(Text.indexOf("VmRSS:") + 6).trimmed().split(' ')[0].toDouble() / 1000;
}

class TManyWindows
{
public:
    // Loading is expected to open one view, which is why the growth is divided by Count - 1: for
    // 60 views, by the 59 added here. AddView has to lengthen the list of views, or the loop does
    // not end.
    explicit TManyWindows(std::int64_t Count, std::int64_t NodeCount = 0,
                          const std::function<void(TManyWindows&)>& AddView = AddPlot)
    {
        Form.show();
        std::ignore = QTest::qWaitForWindowExposed(&Form);
        Form.Opener().LoadProject(
            TProjectRequest::FromFile(
                WriteSampleProject(Folder.path(), {.Kind = skBlock, .NodeCount = NodeCount}))
                .value());
        // The first view is painted before memory is read, so its share counts as part of the
        // base.
        Paint();
        const double Before = MemoryInMB();
        while (Views().Count() < Count) {
            AddView(*this);
            Paint();
        }
        if (Count > 1)
            MegabytesPerWindow = (MemoryInMB() - Before) / double(Count - 1);
    }

    static void AddPlot(TManyWindows& Windows) { Windows.Form.ViewFactory().AddModelView(Windows.Project()); }
    static void AddTable(TManyWindows& Windows)
    {
        Windows.Form.ViewFactory().AddModelTableView(Windows.Project(),
                                                     ReportCatalogue()[riTableOfTotalDisplacements], {});
    }

    TOutputProjectManager& Project() { return Form.ActiveProject()->Manager; }
    TOutputViewList& Views() { return Form.ActiveProject()->Views; }
    // The cast to a reference throws std::bad_cast if the active view is not a TFrmVisualization,
    // for instance when another kind of view is in front.
    TPlot& Plot() { return dynamic_cast<TFrmVisualization&>(*Form.ActiveView()).Panels().PlotPanel(); }
    // Rebuild, layout and paint each take a round of the event loop.
    static void Paint()
    {
        for (int Round = 0; Round < 4; ++Round)
            QCoreApplication::processEvents();
    }

    // Stays 0 if one view was asked for, as there is no added view to share the growth.
    double MegabytesPerWindow = 0;

private:
    // A member, because members are constructed in the order of declaration: a widget needs the
    // application, so this one has to stand ahead of Form.
    const struct TApplication
    {
        TApplication() { EnsureApplication(); }
    } Application;
    // Declared ahead of Form and so destroyed after it: the files of the open project are there
    // until the form is gone.
    const QTemporaryDir Folder;

public:
    TKnvOutMainForm Form;
};

void StepChange(benchmark::State& State)
{
    TManyWindows Windows(State.range(0));
    const int Last = Windows.Project().Step();
    for (auto _ : State) {
        // Switches between two steps, so that no iteration asks for the step already shown. If the
        // project opens at 12, the steps are 11, 12, 11 and so on.
        std::ignore = Windows.Project().SetStep(Windows.Project().Step() == Last ? Last - 1 : Last);
        Windows.Paint();
    }
    State.counters["MB_per_window"] = Windows.MegabytesPerWindow;
}

// Behind a plot.
void StepChangeWithTables(benchmark::State& State)
{
    TManyWindows Windows(State.range(0), State.range(1), TManyWindows::AddTable);
    // Brings the first view to the front, so the added tables are covered. The run with one view
    // adds no table and serves as the base for the others.
    Windows.Form.ViewArea().ActivateView(*Windows.Views().GetViews(0));
    const int Last = Windows.Project().Step();
    for (auto _ : State) {
        std::ignore = Windows.Project().SetStep(Windows.Project().Step() == Last ? Last - 1 : Last);
        Windows.Paint();
    }
}

void MouseMove(benchmark::State& State)
{
    TManyWindows Windows(State.range(0));
    int Move = 0;
    for (auto _ : State) {
        // The offset from the centre runs 1, 2, up to 49, then 0, so the pointer is at a new place
        // in each iteration.
        QTest::mouseMove(&Windows.Plot(), Windows.Plot().rect().center() + QPoint(++Move % 50, 0));
        Windows.Paint();
    }
}

void NextTab(benchmark::State& State)
{
    TManyWindows Windows(State.range(0));
    int Tab = 0;
    for (auto _ : State) {
        // The remainder wraps the index: with 8 views the tabs are 0 to 7, then 0 and 1.
        Windows.Form.ViewArea().ActivateView(*Windows.Views().GetViews(Tab++ % Windows.Views().Count()));
        Windows.Paint();
    }
}

// What stays of windows that were closed, steps that were left, videos and closed projects. The aim is 0.
void KeptMemory(benchmark::State& State, const std::function<void(TManyWindows&)>& Use)
{
    TManyWindows Windows(1);
    // Closed windows are deleted by the event loop in which they were closed, some time later.
    const auto RunLoop = [](int Milliseconds, const std::function<void()>& Act) {
        // Act runs from a timer inside this loop. If it takes longer than Milliseconds, it still
        // runs to its end, as quitting only marks the loop as finished.
        QEventLoop Loop;
        QTimer::singleShot(0, Act);
        QTimer::singleShot(Milliseconds, &Loop, &QEventLoop::quit);
        Loop.exec();
    };
    // Waits a second for pending deletions, then adds the bytes allocated in the heap's arenas to
    // those in separately mapped blocks. Memory that was freed but not returned to the system is
    // left out.
    const auto InUse = [&] {
        RunLoop(1000, [] {});
        const auto Info = mallinfo2();
        return double(Info.uordblks + Info.hblkhd) / 1000;
    };
    // Three rounds before the first reading let caches and other one-time allocations settle, so
    // they don't count as kept.
    for (int Round = 0; Round < 3; ++Round)
        RunLoop(50, [&] { Use(Windows); });
    const double Before = InUse();
    for (auto _ : State)
        RunLoop(50, [&] { Use(Windows); });
    // A growth of 300 kB over 30 rounds is reported as 10.
    State.counters["kB_per_round"] = (InUse() - Before) / double(State.iterations());
}

// Expects the view just added to be the last in the list. It is painted before it is closed, so
// that what painting allocates is part of the test.
void CloseLast(TManyWindows& Windows)
{
    Windows.Paint();
    Windows.Views().Close(Windows.Views().GetViews(Windows.Views().Count() - 1));
    Windows.Paint();
}

void Numbers(benchmark::internal::Benchmark* Benchmark)
{
    for (const int Count : {1, 8, 30, 60})
        Benchmark->Arg(Count);
    Benchmark->Unit(benchmark::kMillisecond)->UseRealTime();
}

// Six iterations are three changes there and back.
BENCHMARK(StepChange)->Apply(Numbers)->Iterations(6);
BENCHMARK(StepChangeWithTables)
    ->ArgsProduct({{1, 8, 30}, {0, 100'000}})
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->Iterations(6);
BENCHMARK(MouseMove)->Apply(Numbers)->Iterations(30);
BENCHMARK(NextTab)->Apply(Numbers)->Iterations(10);

BENCHMARK_CAPTURE(KeptMemory, Plot, [](TManyWindows& Windows) {
    Windows.AddPlot(Windows);
    CloseLast(Windows);
})->Iterations(30);
BENCHMARK_CAPTURE(KeptMemory, Table, [](TManyWindows& Windows) {
    Windows.AddTable(Windows);
    CloseLast(Windows);
})->Iterations(30);
BENCHMARK_CAPTURE(KeptMemory, Cut, [](TManyWindows& Windows) {
    // The centre of the mesh's bounds gives the horizontal cut a height within the model.
    const TSvkPoint Middle = Windows.Project().DataModel().Mesh.Bounds().CenterPoint();
    Windows.Form.ViewFactory().AddCrossSectionView(Windows.Project(), nullptr,
                                                   {.CSType = cstHorizontal, .P1 = Middle});
    CloseLast(Windows);
})->Iterations(30);
BENCHMARK_CAPTURE(KeptMemory, Step, [](TManyWindows& Windows) {
    for (const TStep& Step : Windows.Project().ExistingSteps()) {
        std::ignore = Windows.Project().SetStep(Step.Step);
        Windows.Paint();
    }
})->Iterations(10);
BENCHMARK_CAPTURE(KeptMemory, Video, [](TManyWindows& Windows) {
    // Local to the round, so the video is deleted when the round ends.
    const QTemporaryDir Videos;
    RecordAnimation(dynamic_cast<TFrmVisualization&>(*Windows.Form.ActiveView()).Document(),
                    {.AnimationFilename = Videos.filePath("a.avi"),
                     .Format = TAviFormat{420, 300},
                     .StepList = Windows.Project().ExistingSteps()});
})->Iterations(5);
BENCHMARK_CAPTURE(KeptMemory, Project, [](TManyWindows& Windows) {
    // The file name has to be read before the projects are closed, since Project() goes through
    // the active one.
    const auto File = TProjectRequest::FromFile(Windows.Project().FileName());
    Windows.Form.CloseAllProjects();
    Windows.Paint();
    Windows.Form.Opener().LoadProject(*File);
    Windows.Paint();
})->Iterations(10);

} // namespace
