#pragma once

// The kinds of view. Stored views write these numbers, so the positive ones are part of the file format;
// kinds with a negative number cannot be stored.
enum class TViewKind : int {
    Chart = -4,
    HeatpipeCurves = -3,
    HeatpipeTable = -2,
    None = -1,
    Model = 1,
    Structures = 2,
    Workplane = 7,
    Forces = 8,
    ModelTable = 11,
    StructuresTable = 12,
    CrossSection = 30,
    CrossSectionTable = 31,
    CSStructures = 32,
    CSStructuresTable = 33,
    CSCurves = 40,
    StructureCurves = 41,
    StructureCSCurves = 42,
    SoilStructureForces = 43,
    SoilStructureForcesTable = 44
};
