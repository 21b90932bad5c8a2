#pragma once

#include "core/program/Log.h"
#include "core/program/Timeit.h"

// Times a block under a name, and writes the time to the log.
class TScopedTimer
{
public:
    explicit TScopedTimer(const QString& Name) : FName(Name) { TimeitStart(FName); }
    ~TScopedTimer() { TimeitStop(FName, true, Diagnostics().isDebugEnabled()); }
    Q_DISABLE_COPY_MOVE(TScopedTimer)

private:
    QString FName;
};
