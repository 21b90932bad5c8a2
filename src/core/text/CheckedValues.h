#pragma once

#include <QStringView>

// The one way to read a value from XML or from the settings. Such text comes from outside: if it is missing,
// no number, not finite or out of range (the bounds included), the result is Default.

double CheckedNumber(QStringView Text, double Default, double Min = -1e300, double Max = 1e300);
int CheckedInteger(QStringView Text, int Default, int Min, int Max);
// "true", "1" and "-1", or "false" and "0"; case-insensitive.
bool CheckedBoolean(QStringView Text, bool Default);
