/*
 * Records what a cached plot surface was built from, so that comparing the key with a fresh one
 * tells whether the surface can be used again; settings and colours are copied, while the states
 * of elements and structures enter as revision numbers.
 */
#include "builders/stages/SurfaceKey.h"

#include "builders/PlotContext.h"

TSurfaceKey::TSurfaceKey(const TPlotContext& Context, bool FollowsLegend)
    : Values(Context, Context.DisplayManager.Quantity())
{
    const TDisplayManager& Display = Context.DisplayManager;
    DisplayType = Display.DisplayType().ID;
    PlotType = Display.PlotType();
    HasRange = Context.Legend.HasValidRange(false);
    HasRangeOrSingleValue = Context.Legend.HasValidRange(true);
    // Without this part a change of the legend's colours or limits can leave the key equal, so a
    // surface that depends on them has to ask for it.
    if (FollowsLegend) {
        Legend.emplace(Context.Legend, Display.DisplayedRange());
        // Cleared in the copy, as the flag would make the keys of otherwise equal legends differ.
        Legend->first.Changed = false;
    }

    ElementStates = Context.VisibilityManager.Leaves(TEntityKind::SoilElem).Revision();
    StructureStates = Context.VisibilityManager.Leaves(TEntityKind::Structure).Revision();
    Workplane = Display.CurrentWorkplane();
    ExplodeFactor = Display.ExplodeFactor;
    // Two samples tell a logarithmic scale from a linear one.
    Scales = {Display.ScaleDeformation({1, 0, 0}).X, Display.ScaleDeformation({2, 0, 0}).X,
              Display.ScaleInterfaceDist(1)};

    Flags = Display.FlagManager().GeometryFlags();
    IsSoilTransparent = Display.SoilTransparent();
    IsContourTransparent = Display.ContourTransparent();
    ColorScheme = Display.ColorScheme();
    for (int Index = 0; Index < ColorCount; ++Index)
        Colors.push_back(Context.Color(TColorIndex(Index)));
    for (const TCluster& Cluster : Context.DataModel.Clusters)
        Colors.push_back(ToTColor(Cluster.SoilMatColor()));
}
