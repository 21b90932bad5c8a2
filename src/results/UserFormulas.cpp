/*
 * Evaluates a user's formula at one result point, reading each variable at that same point and
 * converting it to its displayed unit before the formula uses it.
 */
#include "results/UserFormulas.h"

#include "model/CalculatedResults.h"

double UserFormulaValue(const TResultPoint& Point, int Formula)
{
    const TCalculatedResults* Formulas = Point.UserFormulas();
    if (!Formulas)
        return TResultPoint::NoValue;
    return Formulas->Evaluate(Formula, [&](const TExtendedContourType& Variable) {
        return Point.Scalar(Variable.ContourType, Variable.ParamIndex) *
               Point.ConversionFactor(Variable.ContourType, Variable.ParamIndex);
    });
}
