#pragma once

#include "builders/structures/StructurePlot.h"

// What is left of a plate's plastic capacity for one force while another uses a part of its own: the line
// |N| / Np + |M| / Mp = 1. Without a capacity for the other force, all of it.
double RemainingCapacity(double Capacity, double OtherForce, double OtherCapacity);

// Dashed lines at plus and minus the capacity of the plates, geogrids and interfaces of a 2D model, along
// each chain that uses more than 85 % of it at a node. Elastic ones have none.
void DrawCapacityLines(const TStructurePlot& Plot);
