#pragma once

#include "core/Colours.h"
#include "core/math/Box.h"
#include "core/math/Poly.h"
#include "render/scene/PickedItem.h"

#include <optional>

// The line of sight through a pixel.
struct TPickRay
{
    TSvkPoint Start, Direction;
};

// The display primitives of a scene. Each is a plain value in a list of its own type (see PlotData.h). There
// are no virtual functions: callers know the type, and a type hides the members in which it differs:
//     ExpandBoundingBox(Box)      widens the scene's box
//     ItemCount()                 triangles, lines or symbols in a set; 1 for other records
//     SubItemCount()              parts that can be picked one by one
//     SubItem(Index)              what such a part shows
//     ShortDescription(Index)     its text for the hover hint and the status bar
//     PointOn(Index, Ray)         where the line of sight meets it, if there is one such point
//     Alpha()                     the opacity of its colours
struct TPlotRec
{
    T3DElemSide ElemSide;
    TColor Color = 0;
    std::uint32_t Order = 0; // position in its layer: later records lie on top in 2D
    double LineWidth = 1;    // pixels for lines, thickness for pipes and arrows
    bool IsTransparent = false;
    bool IsDepthSensitive = true;
    bool IsDepthLeading = true; // read through WritesDepth
    bool UseSymbolSize = false; // sizes are multiplied by the symbol draw factor
    bool IsSelected = false;    // drawn over what it marks; neither picked nor exported

    bool WritesDepth() const { return IsDepthLeading && IsDepthSensitive; }
    int ItemCount() const { return 1; }
    int SubItemCount() const { return 1; }
    T3DElemSide SubItem(int) const { return ElemSide; }
    QString ShortDescription(int = 0) const { return ElemSide.ShortDescription(); }
    std::optional<TSvkPoint> PointOn(int, const TPickRay&) const { return {}; }
    std::uint8_t Alpha() const { return IsTransparent ? 89 : 255; }

    void SetBasicProperties(TColor AColor, double ALineWidth)
    {
        Color = AColor & 0xFFFFFF;
        LineWidth = ALineWidth;
    }
};

// ---- Records of the model: faces, edges, line structures ----

// A filled triangle. Its corners are stored so that they run counter-clockwise seen from its front.
struct TPlotRecTriangle : TPlotRec
{
    TSvkPoint P1, P2, P3;
    bool IsTwoSided = false;

    void ExpandBoundingBox(TBox& Box) const;
    std::optional<TSvkPoint> PointOn(int, const TPickRay& Ray) const;
};

// Which number of the model an area carries as a text.
enum TMaterialInfoText : std::uint8_t {
    mitNone,
    mitElement,
    mitCluster,
    mitClusterSubCluster,
    mitMaterial,
    mitChain,
    mitGroup,
    mitSide
};

// The information text on a triangle of the model, without the triangle.
struct TPlotRecTriText : TPlotRecTriangle
{
    TMaterialInfoText MaterialInfoText = mitNone;
};

// The same on a quadrilateral; the corners go round it.
struct TPlotRecQuadText : TPlotRecTriText
{
    TSvkPoint P4;
};

// Base of records with a start and an end point.
struct TPlotRecSpan : TPlotRec
{
    TSvkPoint StartPoint, EndPoint;

    void ExpandBoundingBox(TBox& Box) const;
    // The point between start and end that is nearest to the ray; none when the two are parallel.
    std::optional<TSvkPoint> NearestPoint(const TPickRay& Ray) const;
};

struct TPlotRecLine : TPlotRecSpan
{
    Qt::PenStyle LineStyle = Qt::SolidLine;

    std::optional<TSvkPoint> PointOn(int, const TPickRay& Ray) const { return NearestPoint(Ray); }
};

// A cylinder around the line from start to end; its thickness is the line width.
struct TPlotRecPipe : TPlotRecSpan
{
    std::optional<TSvkPoint> PointOn(int, const TPickRay& Ray) const { return NearestPoint(Ray); }
};

// An edge at which the soil's surface bends gently. It is drawn only where it lies on the silhouette,
// judged by the normals of its two faces.
struct TPlotRecSoftClusterPipe : TPlotRecPipe
{
    TSvkPoint Normal1, Normal2;
};

// A disc or ring. Start and end point span its extent: in 3D it is the cylinder between them.
struct TPlotRecDisk : TPlotRecSpan
{
    TSvkPoint CenterPoint;
    double Radius = 1; // model units
    bool IsFilled = true;
    bool AsSymbol = false; // the radius is multiplied by the symbol draw factor
};

// ---- Symbols ----

enum TSymbol : std::uint8_t {
    symDot,
    symPlasticPointRect,
    symNode,
    symStressPoint,
    symHardening,
    symCapHardening,
    symCap,
    symXFixation,
    symXPFixation,
    symXNFixation,
    symYFixation,
    symYPFixation,
    symYNFixation,
    symZFixation,
    symZPFixation,
    symZNFixation,
    symRoxFix,
    symCircle,
    symRectXZ,
    symPointSupport,
    symPipe,
    symAnchor
};

// Base of records at one position.
struct TPlotRecPlaced : TPlotRec
{
    TSvkPoint Position;

    void ExpandBoundingBox(TBox& Box) const { Box.ExpandToContain(Position); }
};

// One symbol that may carry a label. Many nodes, stress points and plastic points are one collection instead.
struct TPlotRecSymbol : TPlotRecPlaced
{
    TSymbol SymbolType = symNode;
    bool Text = true; // labelled: with the script, else with the number
    double RelativeSize = 0.142857;
    TSvkPoint Normal{0, 1, 0}; // where nodes put their label and anchors their axis
    QString Script;

    // The number of the node, stress point or structure element, 0 without one.
    int ID() const;
    // Fixities are never picked; nor is a node symbol without its node.
    int SubItemCount() const;
    QString ShortDescription(int = 0) const;
    std::optional<TSvkPoint> PointOn(int, const TPickRay&) const { return Position; }
};

enum TPosGlyphType : std::uint8_t { pgtBox, pgtSphere, pgtSuperQuadric };
enum TDirGlyphType : std::uint8_t { dgtBox, dgtEllips, dgtSuperQuadric };

struct TPlotRecPositionGlyph : TPlotRecPlaced
{
    double Size = 1;
    TPosGlyphType GlyphType = pgtSphere;
};

// Three axes scaled by three values in three colours.
struct TPlotRecDirectionGlyph : TPlotRecPlaced
{
    struct TAxis
    {
        TSvkPoint Axis;
        double Value;
        TColor Color;
    };
    TAxis Axes[3] = {{{1, 0, 0}, 1, 0}, {{0, 1, 0}, 2, 0}, {{0, 0, 1}, 3, 0}};
    TDirGlyphType GlyphType = dgtBox;
};

// ---- Texts, arrows, cross sections ----

struct TTextFont
{
    QString Name = QStringLiteral("Tahoma");
    int Size = 8;
    bool Bold = false;
    bool Italic = false;
    bool Underline = false;
};

// A text that faces the screen.
struct TPlotRecText : TPlotRecPlaced
{
    QString Text;
    Qt::Alignment Alignment = Qt::AlignLeft | Qt::AlignVCenter;
    double Justify = 0;
    TTextFont Font;
    TColor BackgroundColor = 0;        // of the box behind the text, unless it is transparent
    TSvkPoint PixelOffset;             // from the projected position
    bool OffsetFollowsDrawing = false; // in 2D views it grows with the drawing instead of the resolution

    QString ShortDescription(int = 0) const { return Text; }
};

// One arrow. Vector fields use TPlotRecArrows.
struct TPlotRecArrow : TPlotRecSpan
{
    bool IndependentRadius = false; // 3D: the thickness follows the line width instead of the length
    bool LineActive = true;         // the shaft is drawn
    bool ArrowHeadActive = true;

    QString ShortDescription(int = 0) const { return QStringLiteral("Arrow"); }
};

// A circular arrow of a 2D view: clockwise, or counter-clockwise for a negative value.
struct TPlotRecRotationArrow : TPlotRecPlaced
{
    double Value = 0;

    QString ShortDescription(int = 0) const { return QStringLiteral("Rotation Arrow"); }
};

enum TPRCSType : std::uint8_t { prcsline, prcsArea };

// The cut line or plane of one cross section.
struct TPlotRecCrossSec : TPlotRec
{
    TPoly Poly;
    Qt::PenStyle LineStyle = Qt::SolidLine;
    int CrossSecIndex = 0;
    TPRCSType PRCSType = prcsArea;

    void ExpandBoundingBox(TBox& Box) const { Box.ExpandToContain(Poly.Points()); }
};

// The small triad in a corner of the view.
struct TPlotRec3DModelAxis : TPlotRec
{
    void ExpandBoundingBox(TBox&) const {}
};

// Part of a ring with arrow heads: a rotation about the third axis of a local frame.
struct TPlotRecTorusSegmentWithArrows : TPlotRec
{
    TSvkPoint P; // centre
    TSvkPoint LocalAxis1, LocalAxis2, LocalAxis3;
    double Radius = 1;
    double Start = 0, Stop = 0; // radians from the first axis towards the second

    void ExpandBoundingBox(TBox& Box) const;
};
