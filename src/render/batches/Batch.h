#pragma once

#include "render/batches/Frame.h"
#include "render/scene/ContourTris.h"
#include "render/scene/SymbolCollection.h"
#include "render/shapes/UnitShapes.h"

#include <algorithm>
#include <limits>
#include <memory>
#include <span>

// The OpenGL state in which a batch is drawn.
struct TBatchState
{
    bool IsLit = true;          // lines never are
    bool IsTransparent = false; // blended, after everything opaque
    bool TestsDepth = true;
    bool WritesDepth = true;
    bool DrawsOverEqualDepth = false; // covers what lies in the same plane
    bool IsTwoSided = false;          // lit on both sides; otherwise back faces are culled
    int PolygonOffset = 2;            // faces are pushed back so that lines on them stay visible
    float LineWidth = 1;              // pixels of a screen at 100 %
    Qt::PenStyle LineStyle = Qt::SolidLine;

    friend bool operator==(const TBatchState&, const TBatchState&) = default;
};

// The unit of the size of each instance.
enum TShapeUnit : std::uint8_t {
    suModel,         // a length in the model
    suSymbol,        // a multiple of the symbol draw factor
    suOneSymbol,     // ignored: every instance is one symbol large
    suUpToOneSymbol, // the greatest length in the model, of a flat shape that is otherwise one symbol large
    suArrowPen // a length in the model along Z; across it, a pen of 1 to 4 pixels that grows with the length
};

// Converts the size of an instance to lengths in the model, along and across the Z axis of its shape.
struct TShapeScale
{
    float Along = 1;
    float Across = 1;
    float MinWidth = std::numeric_limits<float>::lowest();
    float MaxWidth = std::numeric_limits<float>::max();

    static TShapeScale Of(TShapeUnit Unit, const TFrame& Frame);
    float WidthOf(float Size) const { return std::clamp(Across * Size, MinWidth, MaxWidth); }

    friend bool operator==(const TShapeScale&, const TShapeScale&) = default;
};

// Rotation and stretch of one instance: the images of the shape's unit axes.
struct TShapeAxes
{
    float X[3] = {1, 0, 0};
    float Y[3] = {0, 1, 0};
    float Z[3] = {0, 0, 1};
};
TShapeAxes MakeAxes(const TSvkPoint& X, const TSvkPoint& Y, const TSvkPoint& Z);
// Z becomes Direction; X and Y are across it, of length Width. Y lies in the X-Y plane.
TShapeAxes AxesAlong(const TSvkPoint& Direction, double Width);

// The buffers or display lists of a batch, kept between frames. Each backend has its own subclass.
struct TGpuCache
{
    virtual ~TGpuCache() = default;
};

// Geometry that is drawn with one call: triangles, lines, or instances of a unit shape. It refers to arrays
// that the scene or a primitive renderer owns; the backend (see gl/BatchDrawer.h) sends them to the GPU.
// Item k of a batch is its triangle, line or instance k. Items have colours and ids.
struct TBatch
{
    TBatchState State;
    // The passes in which the batch is drawn. Without rqPicking its items cannot be picked.
    TRenderPasses Passes{rqPicking, rqLower, rqNormal, rqBetter};
    TSvkPoint Origin;                        // all coordinates are relative to it
    const TViewTransform* OwnView = nullptr; // replaces the camera of the frame

    TPrimitive Primitive = prTriangles;
    std::span<const float> Vectors; // x, y, z of 3 corners per triangle, 2 per line
    std::span<const float> Normals; // one per corner, or one for all
    std::span<const TColor> Colors; // one per item, or one for all
    std::uint8_t Alpha = 255;
    double FadingLength = 0; // of lines that fade where it is only some pixels; 0: they never do
    double Spacing = 0;      // of marks that are left out where it is only some pixels; 0: they never are
    const TPlotRecContourTris* Shading = nullptr; // the value of each corner, and the bands that colour it

    TShapeRef Shape; // with its instances it replaces the arrays above
    TShapeUnit ShapeUnit = suSymbol;
    std::span<const TSymbolInstance> Instances;
    std::span<const TShapeAxes> Axes; // one per instance, or none: the axes of the model

    // That of the record. In 2D views the last record lies on top: batches that join several records carry
    // the order of each, counted from this one, in its z coordinate and set HasOrderInZ.
    std::uint32_t Order = 0;
    bool HasOrderInZ = false;

    // ---- Set by the renderer ----
    std::uint32_t FirstId = 0; // of item 0 in the id buffer
    double Depth = 0;          // in 2D views, from 1 (far) to 0, and per unit of z
    double DepthPerOrder = 0;
    std::unique_ptr<TGpuCache> GpuCache;

    std::size_t ItemCount() const
    {
        return Shape ? Instances.size() : Vectors.size() / (3 * CornersOf(Primitive));
    }
    double OpacityIn(const TFrame& Frame) const;
    bool HasNormalPerCorner() const { return Normals.size() > 3; }
    // RGBA as the GPU reads it: red in the lowest byte, alpha in the highest.
    std::uint32_t ItemColor(std::size_t Index) const
    {
        const TColor Color = Colors.empty() ? 0 : Colors[Colors.size() == 1 ? 0 : Index];
        return std::uint32_t(Color & 0xFFFFFF) | std::uint32_t(Alpha) << 24;
    }
};

// A text at a point of the model, facing the screen.
struct TLabel
{
    // With rqPicking the text can be picked: its box, or its letters when it has none.
    TRenderPasses Passes{rqNormal, rqBetter};
    T3DElemSide ElemSide;                    // what picking it returns
    bool TestsDepth = true;                  // else it is drawn over everything in front of it
    const TViewTransform* OwnView = nullptr; // as that of a batch
    TSvkPoint Position;
    double PixelX = 0, PixelY = 0; // offset to the right and up
    bool OffsetFollowsDrawing = false;
    Qt::Alignment Alignment = Qt::AlignCenter;
    double Justify = 0; // shifts centred texts by a fraction of half their size
    QString Text;
    TTextFont Font{.Bold = true};
    double ModelSize = 0; // width or height in the model, whichever is larger; 0: the font's size in pixels
    TColor TextColor = 0;
    TColor BoxColor = 0;
    bool HasBox = true;  // an opaque box with a frame
    bool IsName = false; // of a selected point: where names would cover each other, they share a label
    std::uint32_t Order = 0;

    // ---- Set by the renderer ----
    double Depth = 0;     // in 2D views
    std::uint32_t Id = 0; // in the id buffer
};
