#pragma once

#include "model/DataModel.h"

struct TStructure;

// What tables and reports write of results: names, units, values and the material of a structure.

struct TResultName
{
    QString Name;
    QString Units; // a recognised unit is the one on display
    TUnitType UnitType = utUndefined;
};
// Index from 0; one outside the list gets a name all the same.
TResultName GetStateParameterData(const TDataModel& Model, int Index);
TResultName GetCalcParameterData(const TDataModel& Model, int Index);
QString GetUnit(const TDataModel& Model, TContourType Quantity);

// How tables and reports write a displayed value: 15 digits in the user's format; states of plasticity by
// name or as "X".
QString ResultText(TContourType Quantity, TNSPType Kind, double Value);

// Null when there is none.
TSvkMaterial* GetStructureMaterial(const TDataModel& Model, const TStructure& Structure);
// In brackets.
QString GetStructureMaterialName(const TDataModel& Model, const TStructure& Structure);
