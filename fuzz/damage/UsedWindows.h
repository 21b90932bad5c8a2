#pragma once

#include "fuzz/damage/Damage.h"

#include <QStringList>

// Opens a project or packed project in the real main window, as from the command line, and uses the windows
// that read files of their own: stored views, charts, settings, formulas, the report wizard. Returns the
// texts that the user was shown, one per box; every box is closed, and questions are answered with No.
QStringList UseWindows(const QString& FileName, TRandom& Random);
