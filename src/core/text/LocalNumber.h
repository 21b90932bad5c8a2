#pragma once

#include <QString>

#include <optional>

// Numbers as people read and type them: with the decimal separator of the user's locale and without thousands
// separators. All numbers on screen and paper are written by these functions or those of SignificantDigits.h.
// Files, settings, commands and formulas have a point: NumberText.h.

QString DecimalSeparator();
// A number of NumberText.h in the user's notation.
QString WithDecimalSeparator(QString Number);

// Never "-0.00".
QString FormatFixed(double Value, int Decimals);
// At most Digits significant digits, without trailing zeros.
QString FormatGeneral(double Value, int Digits = 15);

// Japanese and Chinese input methods write wide letters, digits and signs; they and web pages have a minus
// sign of their own.
QString WithPlainCharacters(QString Typed);

// Nullopt for anything but a finite number with the user's decimal separator. The other separator is refused,
// not converted, since "1.500" may mean 1500.
std::optional<double> ParseTypedNumber(const QString& Text);
