#pragma once

#include <QString>

// What the items of the Help menu do. The addresses are values of the settings group "Output\Addresses":
// "WebSite", "InstructionMovies" and "Support". Whatever is not installed or not set gives a plain message.

// Opens Manuals/LANGUAGE/Contents.pdf beside the program, or else the English one.
void OnManualClick();
void OpenWebSite();
void OpenInstructionMovies();

// The render settings, the GPU's capabilities and the system, for support.
QString GraphicsCardInformation();
// Copies that to the clipboard, and says so.
void CopyGraphicsCardInformation();
