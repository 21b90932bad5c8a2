#pragma once

#include "builders/contours/ContourSurface.h"
#include "builders/model3d/OuterFaces.h"

// Moves soil back in the depth test, so that a structure in the same plane covers it cleanly.
inline void PutBehindStructures(TPlotRecTris& Soil)
{
    Soil.UsePolygonOffset = true;
    Soil.PolygonOffsetValue = 3;
}

// Draws faces of soil elements into layerSurface: filled, outlined, with their numbers, or as a surface with
// values. The faces must outlive it.
class TSoilFaceDrawer
{
public:
    struct TOptions
    {
        bool IsShrunk = false; // each element at half its size, around its centroid
    };
    // Where the nodes of a face are drawn, by their local index in the element.
    struct TPlacedFace
    {
        const TShapeData* Shape;
        std::array<TSvkPoint, 18> At;
    };

    TSoilFaceDrawer(const TPlotContext& Context, std::span<const TSoilElemSide> Faces,
                    const TOptions& Options);

    TPlacedFace Place(const TSoilElemSide& Face) const;
    // The faces of a work plane enclose nothing, and are seen from both sides.
    bool IsTwoSided() const;
    // A set of triangles is needed for each of these.
    std::vector<TSurfaceDetail> Details() const;

    // ColorOf is called in parallel, with an element; it returns nullopt to leave its faces out.
    void DrawFaces(bool Transparent, const std::function<std::optional<TColor>(int Element)>& ColorOf) const;
    void DrawMaterialFaces(bool Transparent) const;
    // The faces of the elements in which the displayed quantity applies. It refers to this drawer.
    TContourSurface ContourSurface(TSurfaceDetail Detail = TSurfaceDetail::Single) const;

    // ---- Each needs its geometry flags ----
    void DrawOutlines() const;
    // The edges of the sub-triangles.
    void DrawInnerEdges() const;
    void DrawInfoTexts() const;

private:
    T3DElemSide ItemOf(const TSoilElemSide& Face) const;

    const TPlotContext& FContext;
    const std::span<const TSoilElemSide> FFaces;
    const TOptions FOptions;
    const bool FUsesConnectivityOffset;
};
