#pragma once

#include <QString>

class QWidget;

// Stores a window's size, position and maximised state under its class name. Suffix distinguishes several
// uses of one class.

void SaveFormPosition(const QWidget& Form, const QString& Suffix = {});
// Call it before the window is shown. Without a usable stored position it centres the window and returns
// false. A fixed-size window restores only its position.
bool RestoreFormPosition(QWidget& Form, const QString& Suffix = {});

// Sets the settings group that holds the positions; one per program.
void SetFormPositionRoot(const QString& Root);
