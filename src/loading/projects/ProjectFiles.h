#pragma once

#include "loading/LoadProgress.h"

#include <tuple>

class TDataModel;
class TProjectDir;

// Readers of the files that are the same for every step. Each fills its part of the model and throws
// EKernelFile or EBinaryFile, with a line per problem, if the file is unusable.

// How the kernel calculated a phase: number of steps, iteration settings, solver. Everything in it is
// optional.
void ReadControlFile(const QString& FileName, TDataModel& Model, int& StepCount);

// Counts, element type and general data. Read before the mesh.
void ReadInputFile2D(const QString& FileName, TDataModel& Model);
void ReadInputFile3D(const QString& FileName, TDataModel& Model);
// Whether Y is up, else Z: the kernel counts the axes from 1.
constexpr bool IsYUpForGravityDirection(int Direction)
{
    return Direction == 2;
}
// What heads, accelerations and forces are derived with. Results have been calculated with it, but their
// files don't name it.
constexpr auto GeneralData = [](auto& Info) {
    return std::tie(Info.AnalysisType, Info.WWater, Info.Gravity, Info.GravityAngle);
};
// For 3D projects that consist of a mesh file alone.
void SetDefaultInput3D(TDataModel& Model);

// Nodes, clusters and soil elements, ready to use; structures and loads as elements (2D), or in the arrays of
// the model's structure builder (3D).
void ReadMeshFile2D(const QString& FileName, TDataModel& Model, TLoadSteps& Steps);
void ReadMeshFile3D(const TProjectDir& ProjectDir, TDataModel& Model, TLoadSteps& Steps);
// The fixities and the values of the loads in the mesh file, for the generated mesh alone: steps have their
// own.
void ReadGeneratedConditions3D(const TProjectDir& ProjectDir, TDataModel& Model);
