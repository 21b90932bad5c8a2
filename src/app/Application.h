#pragma once

#include <QApplication>
#include <QPointer>
#include <QSet>

class TFrmCrashReport;

// The program's application object. An exception that an event handler lets out doesn't end the program: a
// window tells it, and the next event follows.
class TSvkApplication : public QApplication
{
public:
    using QApplication::QApplication;

    bool notify(QObject* Receiver, QEvent* Event) override;

private:
    void ShowReport(const QString& Message, const QString& Report, bool IsAnswer);

    QPointer<TFrmCrashReport> FWindow;
    QSet<QString> FReported;
};
