#pragma once

#include "model/DataModel.h"
#include "model/phases/DisplayUnits.h"

struct TStructure;

// Names, units, values and structure materials as text for tables and reports.

struct TResultName
{
    QString Name;
    QString Units; // a recognised unit is replaced by the display unit
    TUnitType UnitType = utUndefined;
};
// One that the step or the project lacks still gets a name.
TResultName GetStateParameterData(const TDataModel& Model, TResultParameter Parameter);
TResultName GetCalcParameterData(const TDataModel& Model, TResultParameter Parameter);
// What ctStateParameter stands for in the loaded step, ctCalcParameter in the project; a single "none" for
// other quantities.
std::vector<TResultParameter> ParametersOf(const TDataModel& Model, TContourType Quantity);
QString GetUnit(const TDataModel& Model, TContourType Quantity);
QString GetUnit(const TDataModel& Model, TContourType Quantity, TResultParameter Parameter);
TUnitType UnitTypeOf(const TDataModel& Model, TContourType Quantity, TResultParameter Parameter);
// From storage units to the unit on display. User formulas and soil models work in the project's units.
TUnitConversion ConversionOf(const TDataModel& Model, TContourType Quantity, TResultParameter Parameter);

// False for what means nothing in the model's dimension, such as u_z in 2D.
bool SuitsDimension(const TGenInfo& Info, TContourType Quantity);

// Read straight from the node: stress points lack it, and smoothing changes nothing.
bool IsStoredPerNode(TContourType Quantity);

// Invariants, whose legends have no lower bound. Interpolation must not make them negative.
bool IsNeverNegative(TContourType Quantity);

// Formats a displayed value: 15 digits in the user's locale, plastic states by name or as "X".
QString ResultText(TContourType Quantity, TNSPType Kind, double Value);

// Null when there is none.
TSvkMaterial* GetStructureMaterial(const TDataModel& Model, const TStructure& Structure);
// The name in brackets.
QString GetStructureMaterialName(const TDataModel& Model, const TStructure& Structure);
