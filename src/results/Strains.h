#pragma once

#include "core/math/Tensors.h"
#include "model/DataModel.h"

#include <span>
#include <vector>

// The strains at all soil stress points that follow from displacements: X, Y, Z per node.
std::vector<TStrainRec> CalculateStrains(const TDataModel& Model, std::span<const double> Displacements);
