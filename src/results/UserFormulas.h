#pragma once

#include "results/ResultPoint.h"

// A result that the user defined (ctCalcParameter), from displayed values at the same place. NaN for an
// unknown formula.
double UserFormulaValue(const TResultPoint& Point, int Formula);
