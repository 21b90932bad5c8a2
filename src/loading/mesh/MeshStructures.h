#pragma once

#include "model/DataModel.h"

#include <initializer_list>

class TResultData;

// The parts of ProcessAfterMeshLoaded. The first one takes long in a large model, and needs only what the
// mesh file has filled: it builds 3D structures from their arrays, links soil and structures, and finds the
// middles of the clusters.
void ConnectMesh(TDataModel& Model);
void ProcessAfterMeshConnected(TDataModel& Model, TResultData& Results);

// The soil sides that these kinds of structures lie on, for a TSoilSideLinker.
std::vector<TStructureSide> LinkSides(const TDataModel& Model, std::initializer_list<TStructureType> Types);
