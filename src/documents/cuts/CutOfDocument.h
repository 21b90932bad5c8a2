#pragma once

class TBaseCrossSection;
class TPlotWorld;
class TVisualizationDataBase;

// The cut that a plot shows, of soil or of structures; null for a document that is no such plot.
const TBaseCrossSection* CutOf(const TVisualizationDataBase* Document);

// Turns a 3D camera to look squarely at a plane, or at the diagram of a line. A sloping plane is seen from
// above, a vertical one with its first point on the left.
void FaceCut(TPlotWorld& Camera, const TBaseCrossSection& Cut);
