#pragma once

#include <QString>

#include <exception>
#include <functional>

// Reports of failures that nobody expected: what happened, under which circumstances, and the calls that led
// there. They stay on this computer.

// The report of an exception that nobody handled. It shows the calls up to the throw.
QString CrashReport(const std::exception& Exception);

// Raises an exception of another thread in this one; its report shows the calls of both.
[[noreturn]] void RethrowFromThread(const std::exception_ptr& Exception);

// Lines for the head of all reports.
void AddReportLines(std::function<QString()> Lines);

// From now on a fatal signal, or an exception that nobody catches, leaves a report beside the user's
// settings.
void WatchForCrashes();
// What the last crash left there; empty when there was none, or when it has been asked for before.
QString TakeReportOfLastCrash();
