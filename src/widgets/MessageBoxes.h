#pragma once

#include <QString>

class QWidget;

// Message boxes for plain texts, owned by the window that the user works in, also when that is a dialog.
void ShowErrorMessage(const QString& Text, const QString& Caption);
void ShowWarningMessage(const QString& Text, const QString& Caption);
void ShowInfoMessage(const QString& Text, const QString& Caption);
bool AskYesNo(const QString& Text, const QString& Caption);
bool AskOkCancelWarning(const QString& Text, const QString& Caption);

// The window that should own a new dialog; null before there is any.
QWidget* TopAppWindow();

// Shows a window above all others of the program and gives it the keyboard.
void BringWindowToFront(QWidget& Window);

// Waits until a window that was just shown has its contents on the screen: before work that handles no events
// it would stay empty. Keys and clicks are not handled meanwhile.
void LetAppear(const QWidget& Window);
