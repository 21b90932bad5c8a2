#pragma once

#include "tablekit/RowMap.h"

#include <QElapsedTimer>
#include <QObject>
#include <QPointer>

class QProgressDialog;
class TTableGrid;

// The progress of one long operation on a grid's table. After half a second a modal window with a Cancel
// button opens, and only from then on are events handled.
class TGridProgress : public QObject
{
public:
    // Thrown by the callback.
    struct TCancelled
    {
        bool ByUser; // otherwise the table or the grid may be gone
    };

    TGridProgress(TTableGrid& Grid, QString Activity);
    ~TGridProgress() override;

    TTableProgress Callback();
    // After a question to the user: the wait for the answer does not count.
    void RestartDelay() { FTime.start(); }
    // Tests set it to 0.
    static inline int DelayMilliseconds = 500;

private:
    void Report(double Fraction);

    TTableGrid& FGrid;
    const QString FActivity;
    QElapsedTimer FTime;
    QPointer<QProgressDialog> FDialog;
    bool FInterrupted = false;
};
