#pragma once

#include "builders/PlotContext.h"

class TLabelAnnotation;
class TPhaseDataList;

// Returns how far a label with smart positioning is moved from the node with this index; none if the label is
// not drawn.
using TAnnotationOffset = std::function<std::optional<TSvkPoint>(const TLabelAnnotation& Label, int Node)>;

// Draws the labels, lines and measurements of the project, then those of the view, in layerTopMost. It leaves
// out those of another phase or step, and those on a node that the mesh does not have.
void DrawAnnotations2D(const TPlotContext& Context, const TPhaseDataList& Phases,
                       const TAnnotationOffset& Offset);
