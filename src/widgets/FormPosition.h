#pragma once

#include <QString>

class QWidget;

// Windows come back where the user left them: size, place and whether they filled the screen, by the name of
// their class. Suffix tells apart the roles of a class that is shown in several.

void SaveFormPosition(const QWidget& Form, const QString& Suffix = {});
// Call it before the window is shown. Without a stored place, or a usable one, the window is centred and the
// answer is false. A window of fixed size only takes the place.
bool RestoreFormPosition(QWidget& Form, const QString& Suffix = {});

// The group of the user's settings that holds the places; one per program.
void SetFormPositionRoot(const QString& Root);
