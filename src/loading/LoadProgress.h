#pragma once

#include <QString>

#include <functional>

// Hears how far loading is, from 0 to 1, and answers whether to go on. It is asked between two blocks of a
// file, on the caller's thread. After a stop a project keeps the step that it had.
using TLoadProgress = std::function<bool(double Done, const QString& Activity)>;

// The user stopped the loading.
struct TLoadingStopped
{
};

// For the readers: where a load stands, one stage after another, each cut into steps.
class TLoadSteps
{
public:
    explicit TLoadSteps(const TLoadProgress& Progress = {}) : FProgress(Progress) {}

    // The next stage takes the progress up to End (0 to 1).
    void Begin(const QString& Activity, double End);
    // Before each of the stage's steps, which takes that share of its time; throws TLoadingStopped when the
    // user wants no more.
    void Next(double Share);

private:
    TLoadProgress FProgress;
    QString FActivity;
    double FStart = 0, FEnd = 0, FDone = 0;
};
