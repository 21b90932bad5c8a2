#pragma once

#include "builders/PlotContext.h"

// The principal values and directions of a stress, strain or pore pressure at one point.
struct TPrincipalAxes
{
    struct TAxis
    {
        TSvkPoint Direction; // a unit vector
        double Value = 0;    // in display units
    };
    // Those that the quantity shows: one for a single principal value, else three; none if it is no tensor.
    TShortList<TAxis, 3> Axes;
    bool IsIsotropic = false; // a pore pressure, along X, Y and Z
};

// Averages and interpolates the tensor of the displayed quantity in soil elements. Thread-safe.
class TElementTensors
{
public:
    explicit TElementTensors(const TPlotContext& Context);

    bool IsStrain() const { return FIsStrain; }
    TPrincipalAxes AtStressPoint(const TStressPoint& StressPoint) const;
    // Of the mean over its stress points.
    TPrincipalAxes SumStressPointTensors(const TSoilElem& Element) const;
    // From the smoothed node values; no axes if the point lies outside the element.
    TPrincipalAxes InterpolateNodeTensor(const TSvkPoint& Point, const TSoilElem& Element) const;
    // The displayed quantity itself, smoothed; 1e-100 if the point lies outside the element.
    double InterpolateNodeValue(const TSvkPoint& Point, const TSoilElem& Element) const;

    // At many points at once. ValuesOf returns a quantity at all of them.
    std::vector<TPrincipalAxes>
    AtPoints(const std::function<std::vector<double>(TContourType Quantity)>& ValuesOf) const;

private:
    // Weights: one per node or stress point of the element.
    TPrincipalAxes Sum(TNSPType Kind, int Element, std::span<const double> Weights) const;
    TPrincipalAxes AxesOf(const TSymmetricTensor& Tensor, double Pressure) const;

    TResultQuery FQuantity;
    std::optional<TResultQuery> FPressure;     // added to the principal values
    std::span<const TContourType> FComponents; // xx, yy, zz, xy, yz, zx; or none
    TContourType FPressureType;                // without components, the displayed quantity
    bool FIsStrain = false;
    int FShownAxis = -1; // -1: all three
};

// Draws principal directions as crosses of line segments, each as long as its scaled value. Const functions
// are thread-safe, so parallel tasks can each fill their own set.
class TPrincipalDirectionDrawer
{
public:
    explicit TPrincipalDirectionDrawer(const TPlotContext& Context);

    // If it passes the filter.
    void DrawStressPointPrincipalDirections(const TStressPoint& StressPoint, TPlotRecLinePieces& Lines) const;
    // At the mean position of its stress points.
    void DrawElementPrincipalDirections(const TSoilElem& Element, TPlotRecLinePieces& Lines) const;
    // At an undeformed point of the element.
    void DrawStressPointDirectionAt(const TSvkPoint& Position, const TSoilElem& Element,
                                    TPlotRecLinePieces& Lines) const;
    // One segment, unless it is below 1 % of the maximum, longer than the model or outside the legend. In 2D
    // tension has ticks.
    void DrawPrincipalDirection(const TSvkPoint& Position, const TPrincipalAxes::TAxis& Axis,
                                TPlotRecLinePieces& Lines) const;
    void DrawAxes(const TSvkPoint& Position, const TPrincipalAxes& Axes, TPlotRecLinePieces& Lines) const;

    // Whole plots, in layerGeo, of the shown elements in which the quantity applies. Where crosses are dense,
    // most fade until the user zooms in.
    void DrawAtAllStressPoints() const;
    // Elements with 12 stress points get three crosses.
    void DrawAtAllCenters() const;

    const TElementTensors& Tensors() const { return FTensors; }

private:
    struct TCross
    {
        int Element;
        int Local; // of the stress point; -1: the mean of the element
    };
    template <typename F> void ForEachElement(F Visit) const;
    void DrawCrosses(std::span<const TCross> Crosses) const;

    const TPlotContext& FContext;
    const TElementTensors FTensors;
    std::optional<TColor> FFixedColor; // else by the legend
    double FMinLength;
};
