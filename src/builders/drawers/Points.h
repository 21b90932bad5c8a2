#pragma once

#include "builders/PlotContext.h"
#include "model/structures/StructureStressPoint.h"

// The symbols of nodes, stress points and plastic points. The scene must have its node and stress-point
// collections (TPlotData::AddNodeCollection).

inline constexpr double StressPointSize = 0.8; // relative to a node

// The visible nodes of the visible structures.
void DrawStructureNodes(const TPlotContext& Context);
// If the node is visible. Element may be -1.
void DrawSoilNode(const TPlotContext& Context, int Node, int Element, const TSvkPoint& Normal);

// Draws stress points, or in a plot of plastic points the symbols of their states.
class TStressPointDrawer
{
public:
    // Color is that of plain and elastic points. Plastic ones go to Layer.
    TStressPointDrawer(const TPlotContext& Context, TColor Color, TPlotRecLayer Layer = layerGeo);

    // A plain stress point is drawn only if it is visible, a plastic point in any case.
    void DrawStressPoint(const TStressPoint& StressPoint) const;
    void DrawStressPoint(const TStructureStressPoint& StressPoint) const;
    void DrawPlasticPoint(const TStressPoint& StressPoint, const TSvkPoint& Position) const;
    void DrawPlasticPoint(const TStructureStressPoint& StressPoint, const TSvkPoint& Position) const;
    // Those of all active, visible soil elements.
    void DrawSoilPlasticPoints() const;

private:
    // -1 if the plot leaves the point out.
    int ShownState(const TResultEntity& StressPoint) const;
    void DrawState(int State, int Number, const TSvkPoint& Position) const;

    const TPlotContext& FContext;
    const TColor FColor;
    const TPlotRecLayer FLayer;
    const bool FShowsPlasticPoints;
    const TResultQuery FState;
};
