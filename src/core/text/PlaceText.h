#pragma once

#include <QString>

// Coordinates, levels and heads as texts: places in a model can be told apart wherever it lies and however
// small it is. Its size, the length of its diagonal, has the unit of the value.

// The significant digits: the usual ones, or more where these would not do.
int PlaceDigits(double Value, double ModelSize, int Usual = 4);
QString PlaceToMarkupText(double Value, double ModelSize); // "21.30", "155021.30"
// The decimals of places in lists: three, or more in a model below one unit.
int PlaceDecimals(double ModelSize);
