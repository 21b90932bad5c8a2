#pragma once

#include "builders/contours/DataPoint.h"
#include "render/scene/PlotData.h"

#include <array>
#include <span>
#include <vector>

class TLegendData;

// Finds the iso-surfaces in a tetrahedron with a value at each corner. Values are linear inside it and must
// be finite. The faces have no particular orientation, so they are drawn two-sided.
//
// A generator serves one drawing pass, during which the legend must not change. Parallel tasks each use their
// own, with their own set: the scene is not touched while a set collects the output.
class TContourTetra
{
public:
    // A value closer than SnappingTolerance to a bound counts as that bound, which avoids slivers.
    TContourTetra(const TLegendData& Legend, double SnappingTolerance);

    // Generating sorts and snaps these, so set all four before every call.
    std::array<TDataPoint, 4> DataPoint;

    // When set, it collects the faces. Otherwise each becomes a record of its own in Layer.
    TPlotRecTris* PlotRecTris = nullptr;
    TPlotRecLayer Layer = layerMain;
    bool Transparent = false;

    // A surface at the lower bound of each interval, in its colour; none if two corners coincide.
    void GenerateContourFaces(const T3DElemSide& ElementSide, TPlotData& PlotData);
    // The surface at the legend's iso value.
    void GenerateIsoFace(const T3DElemSide& ElementSide, TPlotData& PlotData);
    // A face of the tetrahedron that lies in a surface, from both functions. The neighbour has the same one,
    // unless its values jump there or are all the same.
    struct TFace
    {
        std::array<TSvkPoint, 3> Corners;
        TColor Color;
        T3DElemSide Item;
    };
    std::vector<TFace> FacesInSurfaces;

    // Whether GenerateContourFaces or GenerateIsoFace can find a surface among values from Min to Max. There
    // is none where all is at the value, such as pore pressures in dry soil.
    bool HasBoundBetween(double Min, double Max) const;
    bool HasIsoValueBetween(double Min, double Max) const;

private:
    std::span<const TContourInterval> IntervalsFrom(double Value) const;
    bool HasCoincidingCorners() const;
    void SortCorners();
    void SnapCornerValues(double Level);
    bool IsBetween(double Level, double Min, double Max) const;
    void AddSurface(double Level, TColor Color, const T3DElemSide& ElementSide, TPlotData& PlotData);

    const TLegendData& FLegend;
    const double FSnappingTolerance;
    const TColor FIsoColor;
};
