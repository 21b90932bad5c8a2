#include "core/program/Log.h"

#include <QDebug>
#include <QHash>
#include <QObject>
#include <QVariant>

namespace {
int& NamedCounter(const QString& Name)
{
    static QHash<QString, int> Counters;
    return Counters[Name];
}
} // namespace

const QLoggingCategory& Diagnostics()
{
    static const QLoggingCategory Category("sorvik.diagnostics", QtInfoMsg);
    return Category;
}

TLogSettings& LogSettings()
{
    static TLogSettings Settings;
    return Settings;
}

bool Log(const TLogSink& Sink, TLogLevel Level, const QString& Text)
{
    if (Level == TLogLevel::Alert && LogSettings().ShowAlert)
        LogSettings().ShowAlert(Text, "Log alert");
    if (Sink)
        return Sink(Level, Text);
    if (Level == TLogLevel::Debug && Diagnostics().isDebugEnabled())
        OutputDebugText(Text);
    return false;
}

void LogDebugMessage(const QString& Text)
{
    if (Diagnostics().isDebugEnabled())
        Log(LogSettings().Sink, TLogLevel::Debug, Text);
}

void LogTrace(const QString& Text)
{
    Log(LogSettings().Sink, TLogLevel::Trace, Text);
}

void OutputDebugText(const QString& Text)
{
    qDebug().noquote() << Text;
}

int NextNamedCounterValue(const QString& Name)
{
    return NamedCounter(Name)++;
}

void SetNamedCounterValue(const QString& Name, int Value)
{
    NamedCounter(Name) = Value;
}

void AssignUniqueTag(QObject& Object)
{
    Object.setProperty("Tag", NextNamedCounterValue("SvkLogging.UniqueTag"));
}
