#pragma once

#include "builders/contours/DataPoint.h"
#include "render/scene/PlotData.h"

#include <array>
#include <functional>
#include <span>

class TDisplayManager;

// Receives the piece A-B of the contour line at the lower bound of interval Iso, and its triangle's normal.
using TCheckScanLine =
    std::function<void(const TSvkPoint& A, const TSvkPoint& B, const TSvkPoint& Normal, int Iso)>;

// Cuts a triangle with a value at each corner into the bands and contour lines of a view's legend. Values are
// linear over the triangle and must be finite.
//
//     TContourTriangle Contour(DisplayManager, ColorManager);
//     Contour.PlotRecLinePieces = &Lines;
//     Contour.DataPoint = {{{P1, V1}, {P2, V2}, {P3, V3}}};
//     Contour.GenerateContourLines(Side, Scene);
//
// A generator serves one drawing pass, during which the legend must not change. Parallel tasks each use their
// own, with their own sets: the scene is not touched while a set collects the output.
class TContourTriangle
{
public:
    TContourTriangle(const TDisplayManager& DisplayManager, const TColorManager& ColorManager);
    // For cutting a finished shading into its bands, without the view that made it.
    explicit TContourTriangle(const TPlotRecContourTris& Shading);

    std::array<TDataPoint, 3> DataPoint;

    // ---- Output ----
    // When set, these collect the faces and lines. Otherwise each becomes a record of its own in Layer.
    TPlotRecTris* PlotRecTris = nullptr;
    TPlotRecLinePieces* PlotRecLinePieces = nullptr;
    TPlotRecLayer Layer = layerMain;
    bool DoubleSided = true;
    bool Transparent = false;
    bool InvertNormal = false; // faces run against the order of the corners
    bool ShowSoil = true;      // with the flag Materials: fills what lies outside the legend
    TCheckScanLine OnCheckScanLine;

    // A band per interval. A triangle that lies on a bound belongs to the interval above it, or to the one
    // below where none follows.
    void GenerateContourFaces(const T3DElemSide& ElementSide, TPlotData& PlotData, TColor OutsideColor);
    // A line at the lower bound of each interval: in the isoline colour of the quantity, or in the
    // interval's.
    void GenerateContourLines(const T3DElemSide& ElementSide, TPlotData& PlotData);
    void GenerateColorContourLines(const T3DElemSide& ElementSide, TPlotData& PlotData);
    // The line at the legend's iso value.
    void GenerateIsoLine(const T3DElemSide& ElementSide, TPlotData& PlotData);
    // Adds the triangle uncut, for the GPU to look up its bands.
    void GenerateTextureContourFaces(const T3DElemSide& ElementSide, TPlotRecContourTris& Shading,
                                     TColor OutsideColor) const;

private:
    bool Prepare(const T3DElemSide& ElementSide, TPlotData& PlotData);
    void SortCorners();
    void SnapCornerValues();
    double Snapped(double Value) const;

    void AddConstantTriangle(bool ShowsOutside, TColor OutsideColor);
    void AddBand(double Low, double High, TColor Color);
    void AddFace(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3, TColor Color);
    bool HasLineAt(double Value) const;
    void AddContourLines(bool InIntervalColor);
    std::array<TSvkPoint, 2> AddLine(double Value, TColor Color);

    std::span<const TContourInterval> FIntervals;
    double FSnapTolerance = 0;
    double FIsoValue = 0;
    TColor FIsoColor = 0;
    TColor FLineColor = 0;
    bool FShowsMaterials;

    // Valid during one call.
    TPlotData* FPlotData = nullptr;
    const T3DElemSide* FElementSide = nullptr;
    TDataPoint FLowPoint, FMidPoint, FHighPoint;
    double FMinFaceArea = 0;
    bool FFlipped = false; // low, mid, high runs against the order in which faces are wanted
};
