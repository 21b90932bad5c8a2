#pragma once

#include "core/program/Timeit.h"

#include <QLoggingCategory>

// Output for developers; switched on with QT_LOGGING_RULES="sorvik.diagnostics.debug=true".
inline const QLoggingCategory& Diagnostics()
{
    static const QLoggingCategory Category("sorvik.diagnostics", QtInfoMsg);
    return Category;
}

// Times a block under a name, and reports the time to Diagnostics.
class TScopedTimer
{
public:
    explicit TScopedTimer(const QString& Name) : FName(Name) { TimeitStart(FName); }
    ~TScopedTimer() { TimeitStop(FName, true, Diagnostics().isDebugEnabled()); }
    Q_DISABLE_COPY_MOVE(TScopedTimer)

private:
    QString FName;
};
