#pragma once

#include <QStringList>

#include <chrono>

// Starts other programs and opens documents. Arguments are a list and reach the program as they are: no name
// of a file can add one.

// Starts a program that goes on by itself; answers whether that worked.
bool ExecuteProcess(const QString& Program, const QStringList& Arguments = {});

// Runs a program to its end and answers its exit code.
constexpr int NotStarted = -1;
constexpr int TimedOut = -2; // and ended
int ExecuteAndWait(const QString& Program, const QStringList& Arguments, std::chrono::milliseconds TimeOut);

// Opens a document with the program that the user has for it, or a web page; answers whether there was one.
bool ShellLaunch(const QString& FileNameOrAddress);
