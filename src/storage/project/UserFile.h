#pragma once

#include <QObject>
#include <QTimer>

#include <chrono>
#include <functional>
#include <future>

// A file with the user's own work, which is saved whenever its contents change. Changes of the same moment
// are written once, and what could not be written is tried again now and then. The writing runs on a thread
// of its own, because the file may be on a slow network drive; all functions belong to the main thread.
class TUserFile
{
public:
    // Writes the contents as they were when it was made, on any thread. Throws when that fails.
    using TWrite = std::function<void()>;
    // Prepares to write the file, or a copy of it in another folder when one is given. What it makes runs
    // before the next one is made.
    using TPrepare = std::function<TWrite(const QString& Folder)>;

    TUserFile(QString Name, TPrepare Prepare);
    // Waits for the writing, and saves nothing more.
    ~TUserFile();
    Q_DISABLE_COPY_MOVE(TUserFile)

    // What the file holds, for the user.
    const QString& Name() const { return FName; }

    // The contents have changed.
    void Changed();
    // The next Save compares the file with the contents: what was saved may have gone with its folder.
    void Recheck() { FIsChanged = FIsChanged || FIsAtStake; }
    // Recheck does so even if this program has saved nothing yet.
    void SetAtStake() { FIsAtStake = true; }
    // Saves now what is not saved yet, and shows that when it takes long. Returns false when that fails.
    [[nodiscard]] bool Save();
    // Writes a copy into that folder, which must not have one. Throws when that fails.
    void WriteCopy(const QString& Folder) const;
    // Why the last changes are not saved; empty when they are, or are on their way.
    const QString& Problem() const { return FProblem; }
    // How long after a failure the next attempt follows.
    void SetRetryInterval(std::chrono::milliseconds Interval) { FRetry.setInterval(Interval); }
    // Is called when changes could not be saved in the background, once for each reason.
    std::function<void(const TUserFile&)> OnFailed;

private:
    // Begins to write what has changed, unless that is going on.
    void BeginWriting();
    void WriteInBackground();
    void Finish();
    // Waits until that is written, and notes the outcome.
    void NoteOutcome();

    QString FName;
    TPrepare FPrepare;
    bool FIsChanged = false;
    bool FIsAtStake = false; // this program has saved it
    bool FIsSaving = false;  // Save is at work, and notes all outcomes
    QString FProblem;
    std::shared_future<void> FWriting; // valid until its outcome is noted
    QObject FEvents;                   // receives what is due on the main thread
    QTimer FRetry;
};
