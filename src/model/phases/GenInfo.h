#pragma once

#include "storage/project/ProjectDir.h"
#include "storage/quantities/SharedEnums.h"
#include "storage/quantities/UnitConverter.h"

class EGenInfo : public ESvkException
{
    using ESvkException::ESvkException;
};

// Project data that is the same for every step: kind, dimension, units and the counts that the input file
// declares.
//
// Everything in memory (nodes, result buffers, loads) stays in the project's own units. A number is
// multiplied by GetConversionFactor once, where it is handed out for display.
struct TGenInfo
{
    TProjectType ProjectType = ptUndefined;
    bool Is3D = false;
    bool IsYUP = true; // the vertical axis is Y, else Z
    TAnalysisType AnalysisType = atPlaneStrain;
    bool IsOld2D = false;
    bool IsSorvflow = false; // of the groundwater-flow edition

    double Gravity = 9.8;
    double GravityAngle = -90; // degrees
    double WWater = 0;         // unit weight of water
    double AccelerationX = 0;
    double AccelerationY = 0;
    double Declination = 0;

    // --- As declared by the input file. For the actual counts, ask the mesh.
    int NrNodes = 0;
    int NrNodesPerElement = 0;
    int NrStressPointsPerElement = 0;
    int NrSoilElements = 0;
    int NrSideNodes = 0;
    int NrSideStressPoints = 0;
    int NTot2D = 0;
    int NumIntEl = 0;
    int NumClus2D = 0;
    int NumClus3D = 0;
    int NumSeg = 1;
    double SmallestElem = 0;

    // --- What the result files of the loaded step hold
    bool HasDynamicResults = false;
    bool HasEffectiveSaturation = false;
    bool HasAppliedLoads = false;
    bool HasDynamicLoads = false;

    bool IsAxisymmetric() const { return !Is3D && AnalysisType == atAxisymmetric; }
    // Throws "TGenInfo.GetSoilElemType Unknown Type" for a node count that no element of this dimension has.
    TSoilElemType SoilElemType() const;

    // --- Units
    TUnitConverter StorageUnits;      // the project's own
    TUnitConverter PresentationUnits; // display units; the user may change them at any time
    QString UnitTemp;
    QString UnitMass;
    QString UnitEnergy;
    QString UnitPower;

    // The setters take the project's units, which are also the initial display units. A blank string means
    // kN, m or day. An unknown unit throws EUnitConverter.
    TGenInfo();
    void SetUnitF(const QString& Value) { SetUnit(unForce, Value, "kN"); }
    void SetUnitL(const QString& Value) { SetUnit(unLength, Value, "m"); }
    void SetUnitT(const QString& Value) { SetUnit(unTime, Value, "day"); }
    QString UnitF() const { return StorageUnits.ProjectUnit(unForce); }
    QString UnitL() const { return StorageUnits.ProjectUnit(unLength); }
    QString UnitT() const { return StorageUnits.ProjectUnit(unTime); }

    // The unit as legends, tables and axes show it, with the markup of captions: "kN/m^2#".
    QString UnitTypeToString(TUnitType UnitType) const;
    // The factor from a stored value to the unit that UnitTypeToString names.
    double GetConversionFactor(TUnitType UnitType) const;
    // Parses the unit symbols of a formula or user-defined soil model, such as "F/L^2". Returns utUndefined
    // if they match no unit type.
    static TUnitType GetUnitTypeFromString(const QString& Text);

private:
    void SetUnit(TUnit BaseQuantity, const QString& Value, const char* Default);
};
