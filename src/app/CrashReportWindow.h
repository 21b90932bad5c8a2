#pragma once

#include <QDialog>

// Tells what went wrong. The report is there to read, to copy and to save; it is sent nowhere.
class TFrmCrashReport : public QDialog
{
    Q_OBJECT

public:
    TFrmCrashReport(const QString& Message, const QString& Consequence, const QString& Report,
                    QWidget* Parent = nullptr);

private:
    void Save();

    const QString FReport;
};
