#pragma once

#include <QRect>
#include <QString>

class QWidget;

// Stores a window's size, position and maximised state under its class name. Suffix distinguishes several
// uses of one class.

void SaveFormPosition(const QWidget& Form, const QString& Suffix = {});
// Call it before the window is shown. Without a usable stored position it centres the window and returns
// false. A fixed-size window restores only its position.
bool RestoreFormPosition(QWidget& Form, const QString& Suffix = {});
// For a window whose contents differ each time: it keeps the size that they ask for.
void RestoreFormPlace(QWidget& Form);

// Gives a window the size at which it opens for the first time: room for a text of so many characters and
// lines, more if its contents ask for it, but no more than the screen has. Its minimum stays small, so that
// it also fits on small screens and with large texts.
void SetStartSize(QWidget& Form, int Characters, int Lines);

// The place of a window, moved into a room, and made smaller only if it is too large for that.
QRect MovedInto(const QRect& Room, QRect Place);

// Sets the settings group that holds the positions; one per program.
void SetFormPositionRoot(const QString& Root);
