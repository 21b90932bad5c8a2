#pragma once

#include "project/OutputProjectManager.h"

#include <QObject>

#include <deque>

// The program is loading, printing or waiting for the user's answer. Events are handled meanwhile, but no
// project may open or close.
bool IsBusy();
// The event loops that run while it is not: that of the application, which tests do without.
inline int IdleLoopLevel = 0;

// Calls Run from the event loop as soon as MustWait is false, unless Context is destroyed before.
void RunWhenIdle(QObject& Context, std::function<void()> Run, bool (*MustWait)() = IsBusy);

// Shows the problems of projects in message boxes. Those that come during loading wait until the loading
// notice has gone, which would otherwise appear on top of them.
class TProblemBoxes : public QObject
{
public:
    void Show(const TProjectProblem& Problem);
    // Leaves it to the next ShowPending.
    void Add(const TProjectProblem& Problem) { FPending.push_back(Problem); }
    void ShowPending();

private:
    std::deque<TProjectProblem> FPending;
};
