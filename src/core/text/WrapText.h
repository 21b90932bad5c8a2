#pragma once

#include <QFont>
#include <QStringList>

// Breaks plain text into lines of at most Width pixels: at its line feeds, between words, and inside a word
// that is too long. Device is what the text will be drawn on, when that is not the screen.
QStringList WrapText(const QString& Text, const QFont& Font, double Width,
                     const QPaintDevice* Device = nullptr);
