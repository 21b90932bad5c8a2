#pragma once

#include "platform/CommandLine.h"

#include <QStringList>

#include <chrono>

// Starts other programs and opens documents. Arguments are passed as a list, without a shell, so a file name
// cannot inject another argument.

enum class TProcessPriority : std::uint8_t { Normal, Idle };

// Starts a detached process; returns whether it started.
bool ExecuteProcess(const QString& Program, const QStringList& Arguments = {},
                    TProcessPriority Priority = TProcessPriority::Normal);
bool ExecuteWithSwitches(const QString& Program, const TSwitches& Switches);

// ExecuteAndWait runs a program to its end and returns its exit code, or one of these.
constexpr int NotStarted = -1;
constexpr int TimedOut = -2; // the process was killed
int ExecuteAndWait(const QString& Program, const QStringList& Arguments, std::chrono::milliseconds TimeOut,
                   TProcessPriority Priority = TProcessPriority::Normal);

// Opens a document or web page with the user's default program; returns whether there was one.
bool ShellLaunch(const QString& FileNameOrAddress);
// The same, but a program is started with the parameters. The desktop passes none to a document's program.
bool ShellLaunchWithParameters(const QString& FileName, const QStringList& Parameters);
