#include "builders/structures/VisualizationStructures.h"

#include "builders/drawers/Structures.h"

void TVisualizationStructures::DoDrawPlot(const TPlotContext& Context)
{
    DrawStructures(Context);
}
