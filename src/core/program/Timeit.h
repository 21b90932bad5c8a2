#pragma once

#include <QString>

#include <cstdint>

// Developers' stopwatches: the time between start and stop of a name adds up over any number of pairs.
void TimeitStart(const QString& Name);
// Answers the milliseconds so far, and writes them to the debug output when asked to. A timer that was never
// started stays at 0.
std::int64_t TimeitStop(const QString& Name, bool Reset = true, bool ReportTime = true);
