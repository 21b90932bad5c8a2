#pragma once

#include "model/DataModel.h"

struct TStructure;

// Names, units and texts of results, and where a result is shown at all.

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

enum TShowStressForNonPorous : std::uint8_t { ssfnpFromProjectSetting, ssfnpAlways, ssfnpNever };
// Whether a quantity means nothing in a cluster: pressures of dry soil, parameters of another soil model ...
bool DoSkipResultDisplay(const TDataModel& Model, TContourType Quantity, const TCluster& Cluster,
                         TShowStressForNonPorous ShowStressForNonPorous = ssfnpFromProjectSetting);
