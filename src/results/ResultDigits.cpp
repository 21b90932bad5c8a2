/*
 * Chooses how many digits a plotted value shows and formats it; distances go by the model's
 * diagonal, converted to the display unit, so Value must be in that unit too.
 */
#include "results/ResultDigits.h"

#include "core/text/MarkupText.h"
#include "core/text/PlaceText.h"

int DigitsOf(const TDataModel& Model, TContourType Quantity, double Value)
{
    constexpr int Usual = 4;
    return ContourTypeUnitType(Quantity) == utDistance
               ? PlaceDigits(Value,
                             Model.Mesh.Bounds().Diagonal() * Model.GenInfo.GetConversionFactor(utDistance))
               : Usual;
}

QString ValueToMarkupText(const TDataModel& Model, TContourType Quantity, double Value)
{
    return FloatToMarkupText(DigitsOf(Model, Quantity, Value), Value);
}
