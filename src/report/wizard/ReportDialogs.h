#pragma once

#include "printing/ReportResultData.h"
#include "widgets/PlacedDialog.h"

class QCheckBox;
class QLineEdit;

// Asks what to do with a file of a report that exists already.
class TConfirmOverwriteFile : public QDialog
{
    Q_OBJECT
public:
    TConfirmOverwriteFile(const QString& FileName, QWidget* Parent);

    // oaNone if the dialog was closed without a button.
    TOverwriteAction Action() const { return FAction; }
    bool ApplyToAll() const;

private:
    TOverwriteAction FAction = oaNone;
    QCheckBox* FApplyToAll;
};

// The last message of a report, if a message box has no room for all that it says.
class TReportOutcomeDialog : public QDialog
{
    Q_OBJECT
public:
    TReportOutcomeDialog(const QString& Text, QWidget* Parent);
};

// Asks for the name of a selection.
class TReportFlagsSaveDialog : public TPlacedDialog
{
    Q_OBJECT
public:
    explicit TReportFlagsSaveDialog(QWidget* Parent);

    // Modal; true for OK.
    bool Execute();
    QString Description() const;
    bool UnknownEnabled() const;

private:
    QLineEdit* FDescription;
    QCheckBox* FUnknownEnabled;
};
