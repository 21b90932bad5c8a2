#pragma once

#include <QString>

#include <cstdint>

// Named stopwatches for developers. The time accumulates over any number of start and stop pairs.
void TimeitStart(const QString& Name);
// Returns the accumulated milliseconds, 0 for a timer that was never started. ReportTime also writes them to
// the debug output.
std::int64_t TimeitStop(const QString& Name, bool Reset = true, bool ReportTime = true);
