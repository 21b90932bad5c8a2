#pragma once

#include "builders/PlotContext.h"

// Faces of soil elements, ordered by element and side. None of them has collapsed to a line.
using TSoilFaces = std::vector<TSoilElemSide>;

// Whether a visible plate, or in a connectivity plot an interface, lies on the face and is drawn instead.
bool IsLinkedStructureVisible(const TPlotContext& Context, const TSoilElemSide& Face);

struct TOuterFaceRules
{
    bool SplitsClusters = false;    // the faces between two clusters are outer faces of both
    bool YieldsToStructures = true; // a face under a visible structure is none
    bool operator==(const TOuterFaceRules&) const = default;
};
// Those of the view: an explosion opens the clusters and, except in gradient plots, shows the faces that the
// structures have left.
TOuterFaceRules OuterFaceRulesOf(const TDisplayManager& DisplayManager);

// Of a shown element.
bool IsOuterFace(const TPlotContext& Context, const TSoilElemSide& Face, const TOuterFaceRules& Rules);
// The surface of the active, visible soil.
TSoilFaces FindOuterFaces(const TPlotContext& Context, const TOuterFaceRules& Rules);
// The same without the elements that pass the filter and whose value exceeds the legend's iso value.
TSoilFaces FindOuterFacesBelowCutoff(const TPlotContext& Context, const TOuterFaceRules& Rules);
// All faces of the active, visible elements.
TSoilFaces FindAllFaces(const TPlotContext& Context);
