#pragma once

#include "core/math/Tensors.h"
#include "model/DataModel.h"

#include <span>
#include <vector>

// Computes the strains at all soil stress points. Displacements: X, Y, Z per node.
std::vector<TStrainRec> CalculateStrains(const TDataModel& Model, std::span<const double> Displacements);
// The same for the stress points of one element. Strains must start as zeros.
void CalculateElementStrains(const TDataModel& Model, std::span<const double> Displacements, int Element,
                             std::span<TStrainRec> Strains);
