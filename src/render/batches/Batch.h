#pragma once

#include "render/RenderSettings.h"
#include "render/batches/UnitShapes.h"
#include "render/camera/ViewTransform.h"
#include "render/scene/SymbolCollection.h"

#include <memory>
#include <span>

// The state in which a batch is drawn.
struct TBatchState
{
    bool IsLit = true;          // lines never are
    bool IsTransparent = false; // blended, after everything opaque
    bool TestsDepth = true;
    bool WritesDepth = true;
    bool DrawsOverEqualDepth = false; // wins from what lies in the same plane
    bool IsTwoSided = false;          // lit on both sides; otherwise back faces are hidden
    int PolygonOffset = 2;            // filled faces step back so that lines on them stay visible
    float LineWidth = 1;              // pixels of a screen at 100 %
    Qt::PenStyle LineStyle = Qt::SolidLine;

    friend bool operator==(const TBatchState&, const TBatchState&) = default;
};

// What the size of each instance of a unit shape counts in.
enum TShapeUnit : std::uint8_t {
    suModel,       // sizes are lengths in the model
    suSymbol,      // sizes are multiples of the symbol draw factor
    suSymbolAcross // symbols across the shape's Z axis, lengths in the model along it: pipes
};

// Direction and stretch of one instance: what the shape's unit axes become.
struct TShapeAxes
{
    float X[3] = {1, 0, 0};
    float Y[3] = {0, 1, 0};
    float Z[3] = {0, 0, 1};
};
// Z becomes Direction; X and Y are across it, of length Width.
TShapeAxes AxesAlong(const TSvkPoint& Direction, double Width);

// What the card keeps of a batch from one picture to the next; each way to the card has its own.
struct TKeptOnCard
{
    virtual ~TKeptOnCard() = default;
};

// Geometry that is drawn in one go: triangles or lines, or a unit shape at many places. It refers to arrays
// that the scene or a primitive renderer keeps; each way to the card (see gl/BatchDrawer.h) sends them as it
// can. Item k of a batch is its triangle, line or instance k: items have colours and ids.
struct TBatch
{
    TBatchState State;
    // In which passes the batch takes part. Without rqPicking its items cannot be picked.
    TRenderPasses Passes{rqPicking, rqLower, rqNormal, rqBetter};
    TSvkPoint Origin;                        // all coordinates are relative to it
    const TViewTransform* OwnView = nullptr; // sees it instead of the camera of the picture

    TPrimitive Primitive = prTriangles;
    std::span<const float> Vectors;               // x, y, z of 3 corners per triangle, 2 per line
    std::span<const float> Normals;               // one per corner, or one for all
    std::span<const TColor> Colors;               // one per item, or one for all
    const std::uint32_t* ColorRevision = nullptr; // counts changes of these colours, where there can be any
    std::uint8_t Alpha = 255;

    TShapeOfPrecision Shape = nullptr; // with its instances it replaces the arrays above
    TShapeUnit ShapeUnit = suSymbol;
    std::span<const TSymbolInstance> Instances;
    std::span<const TShapeAxes> Axes; // one per instance, or none: the axes of the model

    // That of the record. In flat views the last record lies on top: batches that join several records carry
    // the order of each, counted from this one, in its z coordinate and set HasOrderInZ.
    std::uint32_t Order = 0;
    bool HasOrderInZ = false;

    // ---- Set by the renderer ----
    std::uint32_t FirstId = 0; // of item 0 in the picture that is used for picking
    double Depth = 0;          // in flat views, from 1 (far) to 0, and per unit of z
    double DepthPerOrder = 0;
    std::unique_ptr<TKeptOnCard> Kept;

    std::size_t ItemCount() const
    {
        return Shape ? Instances.size() : Vectors.size() / (3 * CornersOf(Primitive));
    }
    bool HasNormalPerCorner() const { return Normals.size() > 3; }
    // As the card reads it: red in the lowest byte, alpha in the highest.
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
    T3DElemSide ElemSide;                    // what is picked with it
    bool TestsDepth = true;                  // else it is drawn over everything in front of it
    const TViewTransform* OwnView = nullptr; // as that of a batch
    TSvkPoint Position;
    TSvkPoint SymbolOffset;        // multiples of the symbol draw factor, in the model's axes
    double PixelX = 0, PixelY = 0; // to the right and up
    Qt::Alignment Alignment = Qt::AlignCenter;
    double Justify = 0; // shifts centred texts by a share of half their size
    QString Text;
    TTextFont Font{.Bold = true};
    double ModelSize = 0; // width or height in the model, whichever is larger; 0: the font's size in pixels
    TColor TextColor = 0;
    TColor BoxColor = 0;
    bool HasBox = true; // an opaque box with a frame
    std::uint32_t Order = 0;

    // ---- Set by the renderer ----
    double Depth = 0;     // in flat views
    std::uint32_t Id = 0; // in the picture that is used for picking
};
