#pragma once

#include "model/elements/ShapeData.h"
#include "render/scene/PlotSets.h"

// A face with middle nodes takes four or eight triangles. While the user drags the view, a surface of many
// such faces is drawn through their corners only (TSurfaceDetail).

// In a smaller model the faces are large enough on the screen for the difference to show.
inline bool NeedsCoarseFaces(const TShapeData& Shape, std::size_t FaceCount)
{
    return Shape.Faces.Count() > 1 && FaceCount >= 2000;
}

// The one or two triangles through the corners of a face, wound like its own.
inline decltype(TShapeData::Faces) CoarseFaces(const TShapeData& Shape)
{
    const auto& Nodes = Shape.NodeIndices;
    if (Nodes.Count() == 8)
        return {{Nodes[0], Nodes[1], Nodes[2]}, {Nodes[0], Nodes[2], Nodes[3]}};
    return {{Nodes[0], Nodes[1], Nodes[2]}};
}

inline decltype(TShapeData::Faces) TrianglesOf(const TShapeData& Shape, TSurfaceDetail Detail)
{
    return Detail == TSurfaceDetail::Coarse ? CoarseFaces(Shape) : Shape.Faces;
}
