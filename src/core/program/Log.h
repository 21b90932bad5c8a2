#pragma once

#include <QString>

#include <functional>

class QObject;

// A minimal log for developers. Main thread only, except OutputDebugText.

enum class TLogLevel : std::uint8_t { Debug = 0, Trace = 1, Alert = 7 };
using TLogSink = std::function<bool(TLogLevel Level, const QString& Text)>;

struct TLogSettings
{
    bool IsOn = false; // debug messages are dropped unless this is set
    TLogSink Sink;     // receives debug messages and traces
    std::function<void(const QString& Text, const QString& Caption)> ShowAlert;
};
TLogSettings& LogSettings();

// Shows an alert to the user first. Returns what the sink returns; without one, debug messages go to the
// debug output and it returns false.
bool Log(const TLogSink& Sink, TLogLevel Level, const QString& Text);
void LogDebugMessage(const QString& Text);
void LogTrace(const QString& Text);
// Writes to the debug output, whatever the settings.
void OutputDebugText(const QString& Text);

// Returns a counter's value and then increments it. A new name starts at 0.
int NextNamedCounterValue(const QString& Name);
void SetNamedCounterValue(const QString& Name, int Value);
// Numbers an object in its property "Tag", so that log lines can tell objects apart.
void AssignUniqueTag(QObject& Object);
