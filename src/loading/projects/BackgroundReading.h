#pragma once

#include "loading/LoadProgress.h"

#include <mutex>

// Lets the main thread show windows and the progress while another thread reads the files of a project:
//
//   TBackgroundReading Reading(ShowProgress, [&] { LetAppear(Window); });
//   Project.InitializeProject(Step, std::ref(Reading));
//
// While it exists, TProjectManager::InitializeProject reads this way. All else that it does stays on the
// calling thread.
class TBackgroundReading
{
public:
    // Both are only called on the thread that has created this; Meanwhile once, as soon as reading has begun.
    TBackgroundReading(TLoadProgress Progress, std::function<void()> Meanwhile);
    ~TBackgroundReading();
    TBackgroundReading(const TBackgroundReading&) = delete;
    TBackgroundReading& operator=(const TBackgroundReading&) = delete;

    // The progress as the reading thread reports it. Returns false if the user cancelled.
    bool operator()(double Done, const QString& Activity);

    // Returns when Read has ended, and rethrows its exception. Without a TBackgroundReading on this thread,
    // it simply calls Read.
    static void Execute(const std::function<void()>& Read);

private:
    void Run(const std::function<void()>& Read);
    void ShowProgress();

    const TLoadProgress FProgress;
    const std::function<void()> FMeanwhile;
    std::mutex FLock; // guards what follows
    double FDone = 0;
    QString FActivity;
    bool FIsCancelled = false;
};
