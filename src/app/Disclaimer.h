#pragma once

#include "core/program/ProgramInfo.h"

#include <QDialog>

class QCheckBox;
class QPlainTextEdit;

// One of resources/texts, in the user's language when there is such a text.
QString ReadText(const QString& Name);

// The texts about responsibility and privacy. At start-up the user has to agree to them, later they are there
// to read.
class TFrmDisclaimer : public QDialog
{
    Q_OBJECT
public:
    enum TPurpose { ToRead, ToAgree };
    TFrmDisclaimer(TPurpose Purpose, const TProgramInfo& Info, QWidget* Parent = nullptr);

    bool DoNotShowAgain() const;

private:
    void ShowText(const QString& Name);

    QPlainTextEdit* FText;
    QCheckBox* FDoNotShowAgain;
};

// Returns false if the user declines. Asks at every start until the user has permanently accepted this
// version.
bool ShowDisclaimerIfNeeded(const TProgramInfo& Info);
