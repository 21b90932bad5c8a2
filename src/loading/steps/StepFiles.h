#pragma once

#include "loading/KernelFile.h"
#include "loading/LoadProgress.h"
#include "model/phases/PhaseResults.h"
#include "model/phases/PhaseTimes.h"
#include "results/ResultData.h"

#include <atomic>

class TProjectDir;
struct TStepPart;

// The kernel's files of one step, open while they are read. An absent file has no blocks.
struct TStepFiles
{
    TLoadedStep Numbers; // the step file names the files that belong to it
    TKernelFile XXX;     // results of the step; previews and generated meshes have none
    TKernelFile LXX;     // the phase: switches, loads, fixities; H00 for a generated 3D mesh
    TKernelFile WXX;     // the phase's water conditions
    TKernelFile NXX;     // groundwater flow of the step, 2D
    bool IsFlow = false; // a project of the groundwater-flow program: it has NXX and WXX alone

    TStepFiles() = default; // no files
    // Opens the files without changing the model. Throws EKernelFile or EBinaryFile, also if the step does
    // not exist. With Steps, other threads wait for files that come from a server.
    TStepFiles(const TProjectDir& ProjectDir, const TDataModel& Model, const TLoadedStep& Wanted,
               TLoadSteps* Steps = nullptr);

    const TKernelFile& StepFile() const { return IsFlow ? NXX : XXX; }
};

// Opens only the step file, for its calculation info. Throws EKernelFile if its version is too old.
TKernelFile OpenStepFile(const QString& FileName, bool Is3D, int Step);
// Of an open project. Both must outlive it.
std::shared_ptr<TPhaseTimes> TimesOfSteps(const TProjectDir& Files, const TGenInfo& Info);
// The version of the kernel that wrote a 2D file: "SORVIK 9.10" is 9.1. 0 without a number.
double VersionInHeader(const QByteArray& Header);

// The files of a step and the objects that the readers fill.
struct TStepReading
{
    const TStepFiles& Files;
    TDataModel& Model;
    TResultData& Results;
    const TStepPart* Part = nullptr; // if set, results are read for its nodes and elements only

    bool Is3D() const { return Model.GenInfo.Is3D; }
};

// --- Blocks about the step as a whole
void ReadCalculationType(const TKernelFile& StepFile, TCalcInfo& Info);
// Multipliers, iterations, forces and reached values.
void ReadCalculationNotes(const TKernelFile& StepFile, bool Is3D, int Step, TCalcInfo& Info);
// The same without the iterations.
void ReadReachedValues(const TKernelFile& StepFile, bool Is3D, int Step, TCalcInfo& Info);
// The notes of a groundwater-flow step, whose time is stored in one file for all steps.
void ReadFlowNotes(const TKernelFile& StepFile, TCalcInfo& Info);
void ReadFlowTime(const QString& FileName, int Step, TCalcInfo& Info);
// Kernel and design approach.
void ReadKernelInfo(const TStepReading& Reading);
// The limits of pore pressures. In 2D also whether the calculation is classic or advanced, and whether the
// mesh is updated: before the displacements, which then move it.
void ReadCalculationMode(const TStepReading& Reading);
// The same without the limits, of a 2D step.
void ReadCalculationMode2D(const TKernelFile& StepFile, TCalcInfo& Info);
// Which result quantities the step's files hold.
void ReadPresentQuantities(const TStepReading& Reading);
// Those that a step file lacks, of the ones that not every calculation writes.
TContourTypeSet AbsentQuantities(const TKernelFile& StepFile, bool Is3D);

// --- Which soil and structures are active, and their materials
void ReadSwitches(const TStepReading& Reading);
void ReadClusterData(const TStepReading& Reading);
// Fills PhaseResult.EnabledStructures; the model stays as it is.
void ReadEnabledStructures(const TKernelFile& StepFile, const TDataModel& Model, TPhaseResult& PhaseResult);

// --- What acts on the model
// Dry clusters, phreatic lines and the pressure on the outside of the model.
void ReadWater(const TStepReading& Reading);
// Of groundwater flow, consolidation and waves.
void ReadBoundaryConditions(const TStepReading& Reading);
void ReadWellsAndDrains(const TStepReading& Reading);
// What differs between the steps of a phase.
void ReadDischarges(const TStepReading& Reading);
// A 2D water file addresses the wells and drains of the mesh by chain number; older ones describe their own.
bool HasResultsByChain(const TKernelFile& WaterFile);
// Keeps the fixities of the mesh file if the step has none.
void ReadFixities(const TStepReading& Reading);
// Point, line and area loads; in 2D also prescribed displacements of lines, and forces at boundary nodes.
void ReadLoads(const TStepReading& Reading);
// 3D: the largest dynamic loads of these steps. Files that cannot be read, or would have to come from a
// server, are left out, and the rest once IsStopped is true.
TMaximumLoads LargestDynamicLoads(std::span<const QString> StepFiles, const std::atomic<bool>& IsStopped);
// Adds an element per node that has a prescribed displacement of its own. After ReadLoads.
void ReadNodeDisplacements(const TStepReading& Reading);

// --- Results of structures
// 3D: adds their elements and nodes. Before the result groups, whose buffers cover those nodes.
void ReadVolumePiles(const TStepReading& Reading);
// Section forces, tractions, rotations and temperatures.
void ReadStructureForces(const TStepReading& Reading);
// 3D: false when the step's interface stress points are not those of the model; their results are left out.
bool HasInterfacePoints3D(const TStepReading& Reading);
// Prestress, point supports, and nodes and force of 2D node-to-node anchors.
void ReadAnchors(const TStepReading& Reading);
void ReadPileFeet(const TStepReading& Reading);
void ReadTunnelsAndHinges(const TStepReading& Reading);
// 3D.
void ReadHeatpipes(const TStepReading& Reading);
// 3D, for ReadResultGroups.
void ReadVolumePileDisplacements(const TStepReading& Reading, const TResultGroupSet& Groups);

// --- Results of the soil
// 2D: the node positions of the deformed mesh, from files that store them.
void ReadUpdatedCoordinates(const TStepReading& Reading);
void ReadPlasticPoints(const TStepReading& Reading);
// A group that could not be read, whose buffers are of no use.
struct TUnreadGroup
{
    TResultGroup Group;
    QString Reason;
};
// Reads what it can. Returns the others.
[[nodiscard]] std::vector<TUnreadGroup> ReadResultGroups(const TStepReading& Reading,
                                                         const TResultGroupSet& Groups, TLoadSteps& Steps);
