#pragma once

#include "render/batches/UnitShapes.h"

#include <QString>

// Numbers that are written flat on faces of the model. Each digit is a unit shape: as wide and as high as the
// axes X and Y of its instance, which stands at its lower left corner. "#" starts a new line; other
// characters have neither shape nor width.
TShapeOfPrecision UnitDigit(QChar Digit); // null for what is no digit

// What a text needs, in heights of a line. Lines overlap by half.
int DigitTextLines(const QString& Text);
double DigitTextWidth(const QString& Text); // of all its digits, whatever their line
double DigitTextHeight(const QString& Text);
