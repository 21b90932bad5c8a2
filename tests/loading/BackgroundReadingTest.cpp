/*
 * Checks how a reading in the background shares its work with the main thread. The reading runs on
 * a thread of its own, yet its progress calls and the showing of the window arrive on the main
 * thread, and the answer to a progress call travels back to the reading. The second test opens the
 * same project with a plain progress function and with the background object, and expects the same
 * end, also for a step that doesn't exist.
 */
#include "loading/projects/BackgroundReading.h"
#include "loading/projects/ProjectManager.h"
#include "samples/SampleProject.h"

#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

#include <atomic>
#include <stdexcept>

namespace {

TEST(TBackgroundReading, LeavesWindowsAndProgressToTheMainThread)
{
    QThread* const Main = QThread::currentThread();
    QString Shown;
    std::atomic<bool> IsWindowShown = false;
    TBackgroundReading Reading(
        [&](double, const QString& Activity) {
            EXPECT_EQ(QThread::currentThread(), Main);
            Shown = Activity;
            return Activity != "Results"; // then the user cancels
        },
        [&] {
            EXPECT_EQ(QThread::currentThread(), Main);
            IsWindowShown = true;
            IsWindowShown.notify_all();
        });
    bool HasEnded = false;
    TBackgroundReading::Execute([&] {
        EXPECT_NE(QThread::currentThread(), Main);
        // Blocks until the window callback has stored true and notified, so the test hangs instead
        // of passing if no window comes.
        IsWindowShown.wait(false);
        EXPECT_TRUE(Reading(0.1, "Mesh"));
        // The refusal may reach this thread later than the call that caused it, hence a loop
        // instead of a single check.
        while (Reading(0.5, "Results"))
            QThread::msleep(1);
        HasEnded = true;
    });
    EXPECT_TRUE(HasEnded);
    EXPECT_EQ(Shown, "Results");
    // What the reading throws must come out of Execute on the calling thread.
    EXPECT_ANY_THROW(TBackgroundReading::Execute([] { throw std::runtime_error("Reading"); }));
}

TEST(TBackgroundReading, EndsAsReadingOnTheMainThreadDoes)
{
    const QTemporaryDir Folder;
    const QString File = WriteSampleProject(Folder.path(), {.Kind = skBlock, .StepCount = 2});
    struct TEnd
    {
        bool IsLoaded;
        QString Problems;
        int Step, NodeCount;
        bool operator==(const TEnd&) const = default;
    };
    const auto Open = [&](int Step, const TLoadProgress& Progress) {
        TProjectManager Project(File, catCalculationResults);
        const bool IsLoaded = Project.InitializeProject(Step, Progress);
        return TEnd{IsLoaded, Project.Problems(), Project.Step(), Project.DataModel().Mesh.NodeCount()};
    };
    // Opened by phase with -1, the project chooses the step itself; the number after it is then
    // free.
    const int Last = [&] {
        TProjectManager Project(File, catCalculationResultsPhase);
        EXPECT_TRUE(Project.InitializeProject(-1));
        return Project.Step();
    }();
    for (const int Step : {Last, Last + 1}) // which is missing
        for (const bool IsCancelled : {false, true}) {
            const TLoadProgress Progress = [=](double, const QString&) { return !IsCancelled; };
            const TEnd Expected = Open(Step, Progress);
            // Until the reading thread hears of it, a small project might be there.
            TBackgroundReading Reading(Progress, [] {});
            // std::ref makes the progress function call this very object instead of a copy.
            const TEnd End = Open(Step, IsCancelled ? Progress : TLoadProgress(std::ref(Reading)));
            EXPECT_EQ(End.IsLoaded, Expected.IsLoaded) << Step << IsCancelled;
            EXPECT_TRUE(End == Expected) << Step << IsCancelled << End.Problems.toStdString();
        }
}

} // namespace
