#pragma once

#include <QString>

#include <exception>
#include <functional>

// Reports of unexpected failures: what happened, the circumstances and a stack trace. They are never sent
// anywhere.

// The report for an unhandled exception, with the stack trace of the throw.
QString CrashReport(const std::exception& Exception);
// Two of its parts. The stack trace is empty once many later exceptions have been thrown.
QString ExceptionClassName(const std::exception& Exception);
QString ExceptionStackTrace(const std::exception& Exception);

// Rethrows another thread's exception in this one; its report shows both stack traces.
[[noreturn]] void RethrowFromThread(const std::exception_ptr& Exception);

// Registers a source of lines for the header of every report.
void AddReportLines(std::function<QString()> Lines);

// Installs handlers that write a report beside the user's settings on a fatal signal or an uncaught
// exception.
void WatchForCrashes();
// The report of the last crash, returned only once; empty if there is none.
QString TakeReportOfLastCrash();
