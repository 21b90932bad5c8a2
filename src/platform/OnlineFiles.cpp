#include "platform/OnlineFiles.h"

#include "platform/HeldFiles.h"

#include <QEventLoop>
#include <QScopeGuard>
#include <QTimer>

#include <algorithm>
#include <atomic>
#include <future>
#include <memory>
#include <mutex>

using namespace std::chrono_literals;

namespace {

void Fetch(const QString& FileName, const std::atomic<bool>& IsStopped)
{
    QFile File(FileName);
    if (!OpenToRead(File, {}))
        return; // whoever reads it says why
    // Windows may fetch only what is read. Elsewhere any file may be here, which isn't read twice.
    constexpr qint64 Piece = 1 << 20;
    std::vector<char> Bytes(PlaceOf(FileName) == TFilePlace::Online ? Piece : 1);
    while (File.read(Bytes.data(), qint64(Bytes.size())) == Piece && !IsStopped)
        continue;
}

// Belongs to the threads, too, which may outlive the wait.
struct TFetching
{
    const std::vector<QString> FileNames;
    std::atomic<std::size_t> Begun = 0;
    std::atomic<bool> IsStopped = false;

    void Run()
    {
        for (std::size_t Index; !IsStopped && (Index = Begun++) < FileNames.size();)
            Fetch(FileNames[Index], IsStopped);
    }
};

constexpr auto Moment = 50ms;

// Windows are painted meanwhile. Input is for WhileWaiting.
void HandleEvents(QEventLoop& Loop)
{
    QTimer::singleShot(Moment, &Loop, &QEventLoop::quit);
    Loop.exec(QEventLoop::ExcludeUserInputEvents);
}

// The end of the program would otherwise wait for them.
void LeaveBehind(std::vector<std::future<void>>& Threads)
{
    static std::mutex Lock;
    static auto& All = *new std::vector<std::future<void>>;
    const std::scoped_lock Guard(Lock);
    std::ranges::move(Threads, std::back_inserter(All));
}

} // namespace

void FetchFiles(std::vector<QString> FileNames, const std::function<void()>& WhileWaiting)
{
    constexpr std::size_t MostAtOnce = 8;
    std::erase_if(FileNames,
                  [](const QString& Name) { return Name.isEmpty() || PlaceOf(Name) == TFilePlace::Here; });
    const auto Fetching = std::make_shared<TFetching>(std::move(FileNames));
    std::vector<std::future<void>> Threads;
    const auto Start = [&](std::size_t Count) {
        while (Threads.size() < std::min(Fetching->FileNames.size(), Count))
            Threads.push_back(std::async(std::launch::async, [Fetching] { Fetching->Run(); }));
    };
    try {
        Start(1); // is enough for files that are here
        if (!Threads.empty() && Threads[0].wait_for(Moment) != std::future_status::ready)
            Start(MostAtOnce);
    } catch (const std::system_error&) {
        // Those that there are will do. Without any, the caller waits.
    }
    QEventLoop Loop;
    try {
        for (const std::future<void>& Thread : Threads)
            while (Thread.wait_for(0ms) != std::future_status::ready) {
                WhileWaiting();
                HandleEvents(Loop);
            }
    } catch (...) {
        Fetching->IsStopped = true;
        LeaveBehind(Threads);
        throw;
    }
}

void ReadBeside(const std::function<void(const std::atomic<bool>&)>& Read,
                const std::function<void()>& WhileWaiting)
{
    QEventLoop Loop;
    std::atomic<bool> IsStopped = false;
    std::future<void> Thread;
    try {
        Thread = std::async(std::launch::async, [&] {
            const auto EndWait = qScopeGuard(
                [&] { QMetaObject::invokeMethod(&Loop, &QEventLoop::quit, Qt::QueuedConnection); });
            Read(IsStopped);
        });
    } catch (const std::system_error&) { // without a thread, the caller waits
        return Read(IsStopped);
    }
    std::exception_ptr Failure;
    for (auto Patience = Moment; Thread.wait_for(Patience) != std::future_status::ready; Patience = 1ms) {
        try {
            if (!Failure)
                WhileWaiting();
        } catch (...) {
            Failure = std::current_exception();
            IsStopped = true;
        }
        HandleEvents(Loop);
    }
    Thread.get();
    if (Failure)
        std::rethrow_exception(Failure);
}
