#pragma once

#include <QElapsedTimer>
#include <QString>

#include <chrono>
#include <functional>

// Reports a long operation to a view window, but only once it has lasted longer than the user would notice.
// The display appears at the first call after that, with the hourglass cursor; ending always takes both away.
class TProgressFuncs
{
public:
    using TOnStartProgress = std::function<void(int Max, const QString& Description)>;
    using TOnUpdateProgress = std::function<void(int Progress)>;
    using TOnEndProgress = std::function<void()>;

    TProgressFuncs(TOnStartProgress OnStart, TOnUpdateProgress OnUpdate, TOnEndProgress OnEnd,
                   std::chrono::milliseconds Delay = std::chrono::milliseconds(500));
    ~TProgressFuncs() { EndProgress(); }
    TProgressFuncs(const TProgressFuncs&) = delete;
    TProgressFuncs& operator=(const TProgressFuncs&) = delete;

    void StartProgress(int Max, const QString& Description);
    void SetMax(int Max);
    void SetDescription(const QString& Description);
    void UpdateProgress(int Progress);
    void EndProgress();

private:
    // True when the display is shown, now or already.
    bool CheckStart();
    void Show();
    // Brings a new maximum or description to the display.
    void Refresh();

    TOnStartProgress FOnStartProgress;
    TOnUpdateProgress FOnUpdateProgress;
    TOnEndProgress FOnEndProgress;
    std::chrono::milliseconds FDelay;
    QString FDescription;
    int FMaxProgress = 0;
    QElapsedTimer FPending; // valid while an operation runs whose display is not shown yet
    bool FProgressStarted = false;
};
