#pragma once

#include "render/shapes/UnitShapes.h"

#include <QString>

// Numbers that are written flat on faces of the model. Each digit is a unit shape: as wide and as high as the
// axes X and Y of its instance, which stands at its lower left corner. "#" starts a new line; other
// characters have neither shape nor width.
TShapeRef UnitDigit(QChar Digit); // null for any other character

// The size of a text, in line heights. Lines overlap by half.
int DigitTextLines(const QString& Text);
double DigitTextWidth(const QString& Text); // of all its digits, on all lines
double DigitTextHeight(const QString& Text);
