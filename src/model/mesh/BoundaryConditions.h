#pragma once

#include "core/math/SvkPoint.h"

#include <map>
#include <vector>

// Boundary nodes of groundwater flow, consolidation and dynamics in the loaded step, as node numbers in file
// order. In 2D each run of NrSideNodes nodes is one element side.
struct TBoundaryConditions
{
    std::vector<int> ViscousNodes;
    std::vector<int> FlowNodes;
    std::vector<int> ConsolidationNodes;
    std::vector<int> ClosedNodes;
    std::vector<int> SeepageNodes;

    // With one prescribed value per node
    std::vector<int> InfiltrationNodes;
    std::vector<double> InfiltrationValues;
    std::vector<int> FluxNodes;
    std::vector<double> FluxValues;
    std::vector<int> HeadNodes;
    std::vector<double> HeadValues;
};

// The force at boundary nodes, by node number.
using TBoundaryForces = std::map<int, TSvkPoint>;
