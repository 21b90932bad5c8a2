/*
 * Delays the display of progress without any timer event: starting, updating and the setters look
 * at the elapsed time through CheckStart, so an operation that makes no calls shows nothing.
 * FPending runs until the display appears, FProgressStarted is true from then on, and EndProgress
 * resets both.
 */
#include "render/ProgressFuncs.h"

#include <QCursor>
#include <QGuiApplication>

#include <utility>

TProgressFuncs::TProgressFuncs(TOnStartProgress OnStart, TOnUpdateProgress OnUpdate, TOnEndProgress OnEnd,
                               std::chrono::milliseconds Delay)
    : FOnStartProgress(std::move(OnStart)), FOnUpdateProgress(std::move(OnUpdate)),
      FOnEndProgress(std::move(OnEnd)), FDelay(Delay)
{
}

bool TProgressFuncs::CheckStart()
{
    // The comparison is strict: with a delay of 500 ms nothing appears at 500, but the first call
    // from 501 on opens the display.
    if (!FProgressStarted && FPending.isValid() && FPending.elapsed() > FDelay.count()) {
        FPending.invalidate();
        FProgressStarted = true;
        if (qGuiApp)
            QGuiApplication::setOverrideCursor(Qt::WaitCursor);
        Show();
    }
    return FProgressStarted;
}

void TProgressFuncs::Refresh()
{
    const bool WasShown = FProgressStarted;
    // If CheckStart has opened the display just now, it has already passed on the new values; a
    // second Show would repeat them.
    if (CheckStart() && WasShown)
        Show();
}

void TProgressFuncs::Show()
{
    if (FOnStartProgress)
        FOnStartProgress(FMaxProgress, FDescription);
}

void TProgressFuncs::StartProgress(int Max, const QString& Description)
{
    FMaxProgress = Max;
    FDescription = Description;
    Refresh();
    // A display that is already open serves the new operation too; otherwise the wait starts again
    // from zero.
    if (!FProgressStarted)
        FPending.start();
}

void TProgressFuncs::SetMax(int Max)
{
    FMaxProgress = Max;
    Refresh();
}

void TProgressFuncs::SetDescription(const QString& Description)
{
    FDescription = Description;
    Refresh();
}

void TProgressFuncs::UpdateProgress(int Progress)
{
    if (CheckStart() && FOnUpdateProgress)
        FOnUpdateProgress(Progress);
}

void TProgressFuncs::EndProgress()
{
    FPending.invalidate();
    // Qt stacks override cursors, so the restore must match the single set in CheckStart. A second
    // call, such as the one from the destructor, returns here.
    if (!std::exchange(FProgressStarted, false))
        return;
    if (qGuiApp)
        QGuiApplication::restoreOverrideCursor();
    if (FOnEndProgress)
        FOnEndProgress();
}
