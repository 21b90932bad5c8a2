#pragma once

#include <QString>

class QWidget;

// Plain-text message boxes, parented to the active window or dialog.
void ShowErrorMessage(const QString& Text, const QString& Caption);
void ShowWarningMessage(const QString& Text, const QString& Caption);
void ShowInfoMessage(const QString& Text, const QString& Caption);
bool AskYesNo(const QString& Text, const QString& Caption);
bool AskOkCancelWarning(const QString& Text, const QString& Caption);

// The window that should own a new dialog; null before there is any.
QWidget* TopAppWindow();

// Raises a window above the program's other windows and gives it the keyboard focus.
void BringWindowToFront(QWidget& Window);

// Waits until a newly shown window has been painted; otherwise it would stay blank during work that blocks
// the event loop. User input is not processed meanwhile.
void LetAppear(const QWidget& Window);
