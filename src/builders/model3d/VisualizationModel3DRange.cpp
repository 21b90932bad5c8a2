// Where a 3D model view takes the extremes of its legend and title.

#include "builders/model3d/VisualizationModel3D.h"

// The first matching case wins, so the order counts: node arrows come before all others, and the
// plain node values remain for plots that match nothing else. The Calc methods are virtual, so a
// derived view can replace a single source.
std::optional<TDisplayedRange> TVisualizationModel3D::FindRange(const TPlotContext& Context)
{
    const TDisplayManager& Display = Context.DisplayManager;
    if (Display.PlotType() == ptNodeArrows)
        return CalcAllSoilNodeMinMax(Context);
    // Such a plot has no range, which callers must tell apart from a range of zero.
    if (Display.IsPlasticPointsPlot())
        return std::nullopt;
    if (IsMeshQualityOrGeometryContourType(Display.Quantity()) || Display.PlotType() == ptSoilFill)
        return CalcSoilElementMinMax(Context);
    if (Display.Is3AxesPrincipalDirections())
        return CalcPrincipalValuesMinMax(Context);
    if (ShowsStressPointValues(Display.PlotType()))
        return CalcSoilStressPointMinMax(Context);
    if (Display.IsDeformedMesh())
        return CalcDeformedMeshMinMax(Context);
    return Display.IsConnectivityPlot() ? CalcConnectivityMinMax(Context) : CalcSoilNodeMinMax(Context);
}

TDisplayedRange TVisualizationModel3D::CalcSoilNodeMinMax(const TPlotContext& Context)
{
    return Context.Values.Range({TValueSource::ElementNodes});
}

TDisplayedRange TVisualizationModel3D::CalcSoilStressPointMinMax(const TPlotContext& Context)
{
    TDisplayedRange Range = Context.Values.Range({TValueSource::StressPoints});
    // Negative element indices are raised to 0 and others stay as they are: -1 becomes 0, while 12
    // remains 12.
    Range.MinElement = std::max(Range.MinElement, 0);
    Range.MaxElement = std::max(Range.MaxElement, 0);
    return Range;
}

TDisplayedRange TVisualizationModel3D::CalcSoilElementMinMax(const TPlotContext& Context)
{
    return Context.Values.Range({TValueSource::Elements});
}

TDisplayedRange TVisualizationModel3D::CalcPrincipalValuesMinMax(const TPlotContext& Context)
{
    return Context.Values.Range({TValueSource::PrincipalValues});
}

TDisplayedRange TVisualizationModel3D::CalcDeformedMeshMinMax(const TPlotContext& Context)
{
    // Soil and structures are both displaced, so either can supply an extreme. If the soil runs
    // from 0 to 0.02 and the structures from 0.01 to 0.03, the merged range is 0 to 0.03.
    return Merged(Context.Values.Range({TValueSource::AllSoilNodes, ctUtot}),
                  Context.Values.Range({TValueSource::StructureNodes, ctUtot}));
}

TDisplayedRange TVisualizationModel3D::CalcConnectivityMinMax(const TPlotContext& Context)
{
    const TDisplayedRange Range = Context.Values.Range({TValueSource::AllSoilNodes, ctCUtot});
    // Only the two values are passed on; the places where they occur, such as MinElement, are left
    // out.
    return {Range.MinValue, Range.MaxValue};
}

TDisplayedRange TVisualizationModel3D::CalcAllSoilNodeMinMax(const TPlotContext& Context)
{
    return Context.Values.Range({TValueSource::AllSoilNodes});
}
