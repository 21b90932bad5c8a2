#pragma once

#include "core/tasks/Tasks.h"

#include <QDialog>

class QLabel;
class QProgressBar;
class QScrollArea;
class QToolButton;
class QVBoxLayout;

// One task in the window: its name, its progress, and pause and stop buttons.
class TframeTaskSimple : public QWidget
{
    Q_OBJECT
public:
    explicit TframeTaskSimple(QWidget* Parent = nullptr);

    // TaskNr counts from 1.
    void UpdateUI(int TaskNr, int NrOfTasks, const TSvkTaskController::TTaskPointer& Task);

private:
    void PauseOrResume();
    void Stop();

    TSvkTaskController::TTaskPointer FTask;
    QLabel *FTaskNr, *FPicture, *FTaskName, *FActivity; // a single task has a picture in place of its number
    QProgressBar* FProgressBar;
    QToolButton *FPauseResume, *FStop;
};

// The window "Active tasks", which opens while the program waits for tasks that take longer than a second. It
// closes by itself when they have ended.
class TfrmTaskProgress : public QDialog
{
    Q_OBJECT
public:
    // Installs the wait handler that opens this window while the main thread waits for tasks.
    static void Install();

    explicit TfrmTaskProgress(TSvkTaskController::TWaitFor WaitFor, QWidget* Parent = nullptr);

    void reject() override {} // only the end of the tasks closes it

private:
    void UpdateTaskList();
    void FitHeight(); // to the tasks, as far as the screen allows

    TSvkTaskController::TWaitFor FWaitFor;
    bool FShowAllTasks = false;
    QScrollArea* FArea;
    QVBoxLayout* FTasks;
    std::vector<TframeTaskSimple*> FFrames;
    QLabel *FActiveTasks, *FMoreInfo;
};
