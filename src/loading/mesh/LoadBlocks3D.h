#pragma once

#include "loading/KernelFile.h"
#include "model/DataModel.h"

// The blocks of one kind of load in a 3D project. Mesh, phase and step files use the same names.
struct TLoadBlocks3D
{
    TStructureType Type;
    const char* NodesName;
    std::vector<int> TStructureArrays::*Nodes;
    bool (TStructureBuilder::*Build)();
    const char* ValuesName;
    const char* AppliedName; // step files only
    const char* DynamicName; // step files only
    double TMaximumLoads::*Maximum;
};

inline constexpr TLoadBlocks3D LoadBlocks3D[] = {
    {fsPointLoad, "FSLOA1C", &TStructureArrays::PointLoads, &TStructureBuilder::BuildPointLoads, "FSLOAD1",
     "APLOAD1", "DYLOAD1", &TMaximumLoads::Point},
    {fsLineLoad, "FSLOA3C", &TStructureArrays::LineLoads, &TStructureBuilder::BuildLineLoads, "FSLOAD3",
     "APLOAD3", "DYLOAD3", &TMaximumLoads::Line},
    {fsDistLoad, "FSDLOAC", &TStructureArrays::DistLoads, &TStructureBuilder::BuildDistLoads, "FSDLOAD",
     "APDLOAD", "DYDLOAD", &TMaximumLoads::Area},
};

// Replaces the load elements of the kind, if the file has any.
void BuildLoads3D(const TKernelFile& File, const TLoadBlocks3D& Blocks, TStructureBuilder& Builder);
// A vector per force record of the loads; none when the block is missing or empty. Throws EKernelFile for
// any other count.
std::vector<TSvkPoint> LoadVectors3D(const TKernelFile& File, const char* Name, const TStructureKind& Loads);
// Stores the values and switches off the loads that are zero everywhere. Returns false, and changes nothing,
// when the file has no values.
bool ReadLoadValues3D(const TKernelFile& File, const TLoadBlocks3D& Blocks, TStructureKind& Loads);
