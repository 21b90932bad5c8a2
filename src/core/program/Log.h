#pragma once

#include <QLoggingCategory>
#include <QString>

#include <functional>

class QObject;

// The log for developers and support. It is written to the debug output when the program is started with
// QT_LOGGING_RULES="sorvik.diagnostics.debug=true". Main thread only, except OutputDebugText.

// Check isDebugEnabled before work that only the log needs.
const QLoggingCategory& Diagnostics();

enum class TLogLevel : std::uint8_t { Debug = 0, Trace = 1, Alert = 7 };
using TLogSink = std::function<bool(TLogLevel Level, const QString& Text)>;

struct TLogSettings
{
    TLogSink Sink; // receives debug messages and traces, instead of the debug output
    std::function<void(const QString& Text, const QString& Caption)> ShowAlert;
};
TLogSettings& LogSettings();

// Shows an alert to the user first. Returns what the sink returns; without one, debug messages go to the
// debug output and it returns false.
bool Log(const TLogSink& Sink, TLogLevel Level, const QString& Text);
// Dropped unless the log is on.
void LogDebugMessage(const QString& Text);
void LogTrace(const QString& Text);
// Writes to the debug output, whatever the settings.
void OutputDebugText(const QString& Text);

// Returns a counter's value and then increments it. A new name starts at 0.
int NextNamedCounterValue(const QString& Name);
void SetNamedCounterValue(const QString& Name, int Value);
// Numbers an object in its property "Tag", so that log lines can tell objects apart.
void AssignUniqueTag(QObject& Object);
