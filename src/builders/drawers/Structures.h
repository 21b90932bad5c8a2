#pragma once

#include "builders/PlotContext.h"
#include "builders/drawers/Outlines.h"

// Beams, plates, anchors, piles and interfaces as a model view shows them. Only those are drawn that
// TPlotContext::IsStructureVisible accepts.

inline constexpr double StructurePipeWidth = 2.5;

// Plates, walls, floors, geogrids, interfaces and surface drains.
bool IsAreaStructureType(TStructureType Type);
// Beams, plates and interfaces are always drawn with the connectivity offset.
bool HasConnectivityOffset(const TStructure& Structure);
// Where the nodes of a structure are drawn, by local index; the created centre node is included.
using TStructurePositions = TShortList<TSvkPoint, TStructure::MaxNodes>;
TStructurePositions StructurePositions(const TPlotContext& Context, const TStructure& Structure,
                                       bool UseConnectivityOffset);

// The colour of a kind that has no material.
TColorIndex ColorOfType(TStructureType Type);
// That of its material, else of its kind; inactive structures and interfaces have their own.
TColor GetStructureColor(const TPlotContext& Context, const TStructure& Structure);
TColor GetStructurePaleColor(const TPlotContext& Context, const TStructure& Structure);
// Where a shading has no value, or one outside the legend: its own colour, unless that means a value.
TColor GetColorOutsideLegend(const TPlotContext& Context, const TStructure& Structure);

// The line, point and area structures of a 3D model; where ShowsLoads, also its loads.
void DrawStructures(const TPlotContext& Context);
void DrawLineStructuresOfType(const TPlotContext& Context, TStructureType Type);
void DrawPointStructuresOfType(const TPlotContext& Context, TStructureType Type);
void DrawAreaStructuresOfType(const TPlotContext& Context, TStructureType Type);
// Whether the project is a result or preview, whose loads and connections are drawn.
bool ShowsLoads(TCallType CallType);

// Draws area structures of one kind into one set of faces and one of lines, in layerStructures.
class TAreaStructureDrawer
{
public:
    TAreaStructureDrawer(const TPlotContext& Context, TStructureType Type);
    ~TAreaStructureDrawer() { FLines.FadeWhereDense(); }
    TAreaStructureDrawer(const TAreaStructureDrawer&) = delete;
    TAreaStructureDrawer& operator=(const TAreaStructureDrawer&) = delete;

    // Faces, mesh lines, outline and text.
    void DrawAreaStructure(const TStructure& Structure);

    // ---- The parts, at any positions. Lines and texts need their geometry flags. ----
    void DrawFaces(const TStructure& Structure, const TStructurePositions& At, TColor Color);
    void DrawStructureMeshLines(const TStructure& Structure, const TStructurePositions& At, TColor FaceColor);
    void DrawStructureOutline(const TStructure& Structure, const TStructurePositions& At, TColor Color);
    void DrawStructureMaterialText(const TStructure& Structure, const TStructurePositions& At);

private:
    const TPlotContext& FContext;
    TPlotRecTris& FTris;
    TPlotRecTris* FCoarseTris = nullptr; // for a kind with many elements
    TPlotRecLinePieces& FLines;
    TOutlineDrawer FOutlines{FLines};
};
