#include "builders/structures/VisualizationStructures2D.h"

#include "builders/model2d/Structures2D.h"

void TVisualizationStructures2D::DoDrawPlot(const TPlotContext& Context)
{
    DrawStructures2D(Context);
}
