#pragma once

#include <QStringList>

#include <functional>

// Receives the progress of loading, from 0 to 1, and returns whether to continue. It is called between
// blocks, on the loading thread. After a cancellation the project keeps its previous step. If that must be
// read again, the calls go on, and their answers don't count.
using TLoadProgress = std::function<bool(double Done, const QString& Activity)>;

// Thrown when the user cancels loading.
struct TLoadingStopped
{
};

// Progress tracking for the readers: a sequence of stages, each divided into steps.
class TLoadSteps
{
public:
    explicit TLoadSteps(const TLoadProgress& Progress = {}) : FProgress(Progress) {}

    // The next stage takes the progress up to End (0 to 1).
    void Begin(const QString& Activity, double End);
    // Call before each step of the stage, with the step's share of the stage's time. Throws TLoadingStopped
    // if the user cancelled.
    void Next(double Share);
    // Has other threads wait for files that come from a server, each once, and handles events meanwhile.
    // Without a progress, none may be handled, and whoever reads the files waits.
    void Fetch(QStringList FileNames);

private:
    TLoadProgress FProgress;
    QString FActivity;
    QStringList FFetched;
    double FStart = 0, FEnd = 0, FDone = 0;
};
