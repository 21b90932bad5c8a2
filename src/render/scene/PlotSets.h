#pragma once

#include "core/RawVector.h"
#include "render/scene/PlotRec.h"

#include <optional>
#include <span>
#include <vector>

// Which model item the triangles of a set show: one entry per run of neighbours with the same item.
class TElemSideRuns
{
public:
    // The triangles from First on show this item.
    void Add(std::uint32_t First, const T3DElemSide& ElemSide);
    void Append(const TElemSideRuns& Other, std::uint32_t FirstOfOther);
    T3DElemSide At(std::uint32_t Index) const;

private:
    struct TRun
    {
        std::uint32_t First;
        T3DElemSide ElemSide;
    };
    std::vector<TRun> FRuns;
};

// A large surface may be in the scene twice, so that a software renderer can rotate it smoothly.
enum class TSurfaceDetail : std::uint8_t {
    Single,
    Fine,  // for everything but the quick frames of a moving view
    Coarse // for those only: never picked, printed or exported
};

// Thousands to millions of coloured triangles in arrays that the GPU reads directly. Coordinates are
// floats relative to Origin. Tasks that build one surface fill sets of their own and Append them in order.
class TPlotRecTris : public TPlotRec
{
public:
    explicit TPlotRecTris(const TSvkPoint& Origin = {}) : FOrigin(Origin) {}

    bool IsTwoSided = false;
    bool OneNormal = false; // all triangles share Normal
    TSvkPoint Normal{0, 0, 1};
    bool UsePolygonOffset = false;
    int PolygonOffsetValue = 0;
    TSurfaceDetail Detail = TSurfaceDetail::Single;

    // Stores the corners reversed, counter-clockwise seen from the side that their normal points to.
    void AddTri(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3, TColor Color,
                const T3DElemSide& ElemSide = {});
    // Stores the corners as given.
    void AddNormaledTri(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3, const TSvkPoint& N1,
                        const TSvkPoint& N2, const TSvkPoint& N3, TColor Color,
                        const T3DElemSide& ElemSide = {});
    void AddQuad(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3, const TSvkPoint& P4,
                 TColor Color, const T3DElemSide& ElemSide = {});
    // Copies the triangles of another set with the same OneNormal.
    void Append(const TPlotRecTris& Other);
    // The same; an empty set with the same origin takes the arrays over.
    void Append(TPlotRecTris&& Other);
    void Reserve(int Triangles);

    int Count() const { return int(FColors.size()); }
    const TSvkPoint& Origin() const { return FOrigin; }
    std::span<const float> Vectors() const { return FVectors; } // 9 per triangle, relative to Origin
    std::span<const float> Normals() const { return FNormals; } // 9 per triangle; empty with OneNormal
    std::span<const TColor> Colors() const { return FColors; }  // 1 per triangle
    // Corner 0 to 2 of a triangle in model coordinates.
    TSvkPoint Corner(int Index, int Corner) const;

    int ItemCount() const { return Count(); }
    int SubItemCount() const { return Count(); }
    T3DElemSide SubItem(int Index) const { return FElementSides.At(Index); }
    QString ShortDescription(int Index) const { return SubItem(Index).ShortDescription(); }
    std::optional<TSvkPoint> PointOn(int Index, const TPickRay& Ray) const;
    void ExpandBoundingBox(TBox& Box) const;

private:
    TSvkPoint FOrigin;
    TRawVector<float> FVectors;
    TRawVector<float> FNormals;
    TRawVector<TColor> FColors;
    TElemSideRuns FElementSides;
};

// Segments of similar length, up to the next group's first.
struct TLineLengthGroup
{
    int First;
    double Length;
};

// The same for separate line segments, such as the edges of the mesh. They cannot be picked.
class TPlotRecLinePieces : public TPlotRec
{
public:
    explicit TPlotRecLinePieces(const TSvkPoint& Origin = {}) : FOrigin(Origin) { LineWidth = 0; }

    // A piece of a curved edge has the length of the whole edge, so that all of its pieces fade alike.
    void AddLine(const TSvkPoint& P1, const TSvkPoint& P2, TColor Color,
                 std::optional<double> EdgeLength = {});
    // The lines from First on are edges of this length, whatever their own is.
    void SetEdgeLength(int First, double Length);
    void Append(const TPlotRecLinePieces& Other);
    void Reserve(int Segments);
    // For the edges of a mesh: they fade where they are only some pixels long, and would cover the
    // surface that they lie on. Changes their order.
    void FadeWhereDense();

    int Count() const { return int(FColors.size()); }
    // Empty if they never fade.
    std::span<const TLineLengthGroup> LengthGroups() const { return FLengthGroups; }
    const TSvkPoint& Origin() const { return FOrigin; }
    std::span<const float> Vectors() const { return FVectors; } // 6 per segment, relative to Origin
    std::span<const TColor> Colors() const { return FColors; }  // 1 per segment
    std::uint8_t Alpha() const { return IsTransparent ? 204 : 255; }
    TSvkPoint EndPoint(int Index, int End) const;

    int ItemCount() const { return Count(); }
    void ExpandBoundingBox(TBox& Box) const;

private:
    std::vector<TLineLengthGroup> FLengthGroups;
    TSvkPoint FOrigin;
    TRawVector<float> FVectors;
    TRawVector<float> FEdgeLengths; // 1 per segment, until they are grouped
    TRawVector<TColor> FColors;
};
