#include "core/program/Timeit.h"

#include "core/program/Log.h"
#include "core/text/FormatText.h"

#include <QHash>

#include <chrono>
#include <mutex>
#include <optional>

namespace {

using TClock = std::chrono::steady_clock;

struct TTimer
{
    std::optional<TClock::time_point> Started;
    TClock::duration Elapsed{};
};

std::mutex Lock;
QHash<QString, TTimer> Timers;

} // namespace

void TimeitStart(const QString& Name)
{
    const std::lock_guard Guard(Lock);
    Timers[Name].Started = TClock::now();
}

std::int64_t TimeitStop(const QString& Name, bool Reset, bool ReportTime)
{
    const std::lock_guard Guard(Lock);
    TTimer& Timer = Timers[Name];
    if (Timer.Started)
        Timer.Elapsed += TClock::now() - *Timer.Started;
    const auto Elapsed = std::chrono::duration_cast<std::chrono::milliseconds>(Timer.Elapsed).count();
    if (ReportTime)
        OutputDebugText(FormatText(u"%s stopped after %d ms", Name, Elapsed));
    if (Reset)
        Timer.Elapsed = {};
    return Elapsed;
}
