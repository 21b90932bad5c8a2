#pragma once

#include "core/math/SvkPoint.h"
#include "storage/quantities/ResultParameter.h"

#include <QString>

#include <array>
#include <cstdint>
#include <vector>

// Records of the kernel's files, which the loaders fill and the model keeps.

using TArrayOfInteger = std::vector<std::int32_t>;
using TArrayOfDouble = std::vector<double>;
using TMshTriangleConnectivity = std::array<std::int32_t, 3>;
using TMshTriangulatedSurface = TArrayOfInteger;

struct TMshNodeToNodeAnchorConnectivities
{
    std::array<std::int32_t, 2> Nodes{};
};

struct TMshEmbeddedStructure
{
    TArrayOfInteger Nodes;
    TArrayOfInteger SoilElem;
};
using TMshVolumePile = TMshEmbeddedStructure;

struct TMshHeatpipeProp
{
    std::int32_t Nr = 0;
    std::int32_t Material = 0;
    double Top = 0;
    double Bottom = 0;
};
using TMshHeatpipePropArray = std::vector<TMshHeatpipeProp>;
using TMshHeatpipeNodesArray = std::vector<TArrayOfInteger>; // node numbers along each heat pipe

struct THeatpipeNodeTemp
{
    double RefIn = 0;
    double RefOut = 0;
    double Grout = 0;
};
using THeatpipeTemp = std::vector<THeatpipeNodeTemp>;
using THeatpipeTempArray = std::vector<THeatpipeTemp>;

struct THeatpipeEnergy
{
    double Step = 0;
    double Phase = 0;
};
using THeatpipeEnergyArray = std::vector<THeatpipeEnergy>;

struct THeatpipeStep
{
    double StepDuration = 0;
    double TopTemperature = 0;
    double TIn = 0;
    double HeatPumpActivity = 0;
    bool UpdateTin = false;
};
using THeatpipeStepArray = std::vector<THeatpipeStep>;

// Forces at the foot of an embedded structure.
struct TStructureFootData
{
    TSvkPointRec FN;
    TSvkPointRec FS;
    TSvkPointRec FT;
    TSvkPointRec Location;
    std::int32_t NodeNo = 0;
    std::int32_t ChainNo = 0;
    double FNValue = 0;
    double FSValue = 0;
    double FTValue = 0;
};
using TStructureFootDataArray = std::vector<TStructureFootData>;

// One state parameter of a user-defined soil model.
struct TStateParameterRec
{
    QString Name;
    QString Units;
    TResultParameter Parameter{};
};

// What the kernel recorded about one iteration of a step.
struct TIterInfo
{
    std::array<double, 15> Data{};
};
