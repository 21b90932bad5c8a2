#pragma once

#include "builders/contours/ContourSurface.h"
#include "builders/structures/StructurePlot.h"

// Draws the visible plates, walls, geogrids and interfaces of a 3D structures view.
class TStructureAreaDrawer
{
public:
    explicit TStructureAreaDrawer(const TStructurePlot& Plot);

    // Whether the plot is a shading or gradient, and has values to show.
    bool IsShaded() const;
    // Fills a shading with those faces that have as many sides as it has.
    void DrawShadedFaces(TPlotRecContourTris& Shading) const;
    // Everything else that the plot type asks for. ScanLine may be null.
    void DrawAreas(TPlotRecScanline* ScanLine) const;

private:
    using TAreas = std::vector<const TStructure*>;

    bool IsTwoSided(const TStructure& Structure) const;
    TAreas WithSides(bool TwoSided) const;
    TContourSurface ContourSurface(const TAreas& Areas) const;

    void DrawFaces(TPlotRecLayer Layer) const;
    void DrawLinesAndTexts(bool WithMeshLines) const;
    void DrawDisplacedAreas() const;
    void DrawDistributionPlanes() const;

    const TStructurePlot& FPlot;
    const TPlotContext& FContext;
    TAreas FAreas;
};
