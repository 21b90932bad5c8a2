#pragma once

#include "builders/drawers/WorkplaneFilter.h"

// In a work-plane view, all of this file is about the plane only.

// A node of the shown soil, and the first shown element that has it, if possible one with the quantity.
struct TShownNode
{
    int Node;
    int Element;
    int Local;
};

// Each node of the active, visible soil elements once, in ascending order.
std::vector<TShownNode> ShownSoilNodes(const TPlotContext& Context);

// False while all nodes, or all stress points, are hidden, as they usually are: saves a pass over the mesh.
inline bool IsAnyVisible(const TPlotContext& Context, TEntityKind Kind)
{
    return Context.VisibilityManager.Leaves(Kind).TrueCount(stVisibility) > 0;
}

// A plot of labels shows the points that are switched on, or all while none is.
inline bool AreAllLabelled(const TPlotContext& Context, TEntityKind Kind)
{
    return !IsAnyVisible(Context, Kind);
}

// Calls Visit(const TStressPoint&) for the stress points of the active, visible elements among First .. End
// - 1.
template <typename F> void ForEachShownStressPoint(const TPlotContext& Context, int First, int End, F Visit)
{
    const int PerElement = Context.Mesh.ElementType().NrStressPoints;
    const TWorkplaneFilter Plane(Context);
    for (int Element = First; Element < End; ++Element)
        if (Context.IsElementShown(Element) && Plane.HasElement(Element))
            for (int Local = 0; Local < PerElement; ++Local)
                if (const TStressPoint Point = Context.Mesh.Element(Element).StressPoint(Local);
                    Plane.HasStressPoint(Point))
                    Visit(Point);
}
template <typename F> void ForEachShownStressPoint(const TPlotContext& Context, F Visit)
{
    ForEachShownStressPoint(Context, 0, Context.Mesh.ElementCount(), Visit);
}
