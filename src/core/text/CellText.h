#pragma once

#include <QString>

// Texts with tabs between their cells, which are pasted into spreadsheets.

// A spreadsheet takes a text that begins with "=", "+", "-" or "@" for a formula, and runs it. One of the
// user's therefore gets a blank in front; numbers stay as they are.
QString CellText(const QString& Text);
// Markup as plain text, but a number as a spreadsheet reads it: "25.00E3" for "25.00*10^3#".
QString MarkupToCellText(const QString& Text);
