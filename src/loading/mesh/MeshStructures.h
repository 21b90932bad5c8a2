#pragma once

#include "model/DataModel.h"

#include <initializer_list>

// Builds 3D structures from their arrays, links soil and structures, and finds the middles of the clusters.
void ConnectMesh(TDataModel& Model);

// The soil sides that these kinds of structures lie on, for a TSoilSideLinker.
std::vector<TStructureSide> LinkSides(const TDataModel& Model, std::initializer_list<TStructureType> Types);
