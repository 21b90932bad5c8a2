#pragma once

#include "model/DataModel.h"
#include "storage/quantities/ContourTypes.h"

// The significant digits of a displayed value in a plot: four, or as many as tell places and groundwater
// heads apart.
int DigitsOf(const TDataModel& Model, TContourType Quantity, double Value);
QString ValueToMarkupText(const TDataModel& Model, TContourType Quantity, double Value); // "1192.35"
