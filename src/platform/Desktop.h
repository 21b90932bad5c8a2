#pragma once

#include <QString>

// How this program fits in with the user's desktop.

// The name that the user has logged in with.
QString LoginName();

// The package that the user needs to see icons; empty where they are a part of the program.
QString IconsPackage();

// Where a user looks for a project who has not opened any; empty for the current folder.
QString FirstFolder();

// Elsewhere than in the folder that the program was started in, or that a file dialog has gone to. Windows
// lets nobody rename or delete that one as long as the program runs.
void LeaveCurrentFolder();

// The widget style that suits the desktop best; empty for the one that Qt chooses.
QString WidgetStyle();

// Whether the desktop's own file dialogs complete a name before they ask about an existing file.
bool HasReliableFileDialogs();

// Whether AltGr arrives as Ctrl+Alt instead of as a key of its own.
bool IsAltGrCtrlAlt();

// What the system's own tool says about the computer and its display; empty without such a tool. This may
// take half a minute.
QString SystemReport();
