#pragma once

#include <QString>

class TCalculatedResults;

// The key for what is derived from the user's formulas. It holds all of them, because one may use another.
QString FormulasText(const TCalculatedResults& Formulas);
