#pragma once

#include "catalogue/ColorManager.h"
#include "render/scene/PlotData.h"

class TDataModel;

// Fills the scene with the soil and the structures of the loaded step: soil in the colours of its materials,
// with the lines of the mesh.
void BuildProjectScene(const TDataModel& Model, const TColorManager& Colors, TPlotData& Scene);
