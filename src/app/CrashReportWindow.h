#pragma once

#include <QDialog>

// Shows an unexpected failure. The user can read, copy and save the report; it is never sent anywhere.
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
