#pragma once

#include <QApplication>
#include <QPointer>
#include <QSet>

class TFrmCrashReport;

// The application object. An exception that escapes an event handler is shown in a report window, and the
// program continues.
class TSvkApplication : public QApplication
{
public:
    TSvkApplication(int& ArgumentCount, char** Arguments);

    // Runs the event loop in which the program is idle, see IsBusy.
    static int exec();
    bool notify(QObject* Receiver, QEvent* Event) override;

private:
    // With what Qt leaves to each window, but holds for all.
    bool Deliver(QObject* Receiver, QEvent* Event);
    void ShowReport(const QString& Message, const QString& Consequence, const QString& Report,
                    bool IsUserInput);

    QPointer<TFrmCrashReport> FWindow;
    QSet<QString> FReported;
};
