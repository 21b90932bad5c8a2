#include "platform/ProjectFs.h"

#include <QFile>
#include <QTemporaryDir>
#include <QThread>

#include <benchmark/benchmark.h>

#include <filesystem>

// A step change looks up some fifty files. The argument is how far the server's clock is ahead, in seconds.
static void LookUpFiles(benchmark::State& State)
{
    using namespace std::filesystem;
    const QTemporaryDir Folder;
    for (int Step = 0; Step < 8000; ++Step)
        QFile(Folder.filePath(QString("data.%1").arg(Step))).open(QIODevice::WriteOnly);
    last_write_time(Folder.path().toStdString(),
                    file_time_type::clock::now() + std::chrono::seconds(State.range(0)));
    ProjectFs::Exists(Folder.filePath("data.1"));
    QThread::msleep(50); // a folder that has just changed is listed again
    for (auto _ : State)
        for (int File = 0; File < 50; ++File)
            benchmark::DoNotOptimize(ProjectFs::Find(Folder.filePath(QString("data.%1").arg(File))));
}
BENCHMARK(LookUpFiles)->Arg(-3600)->Arg(0)->Arg(3600)->Unit(benchmark::kMillisecond);
