#pragma once

#include <QDialog>

class QLabel;

// The small "Busy..." window that says what the program is doing while it does not respond. It is shown for
// the lifetime of the object.
class TNotifyDialog : public QDialog
{
public:
    explicit TNotifyDialog(QWidget* Parent = nullptr);

    // The message is on the screen when this returns. Keys and clicks are not handled meanwhile.
    void PutMessage(const QString& Message);

    void reject() override {} // only the end of the work closes it

private:
    QLabel* FNotification;
};
