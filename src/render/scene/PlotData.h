#pragma once

#include "catalogue/ColorManager.h"
#include "core/EnumSet.h"
#include "platform/SvkException.h"
#include "render/scene/ArrowSet.h"
#include "render/scene/ContourTris.h"
#include "render/scene/PlotRec.h"
#include "render/scene/PlotSets.h"
#include "render/scene/RecordStyles.h"
#include "render/scene/ScanLine.h"
#include "render/scene/SymbolCollection.h"

#include <array>
#include <deque>
#include <tuple>

// The layers of a scene in the order in which they are drawn.
enum TPlotRecLayer : std::uint8_t {
    layerMaterial,
    layerMain,
    layerGeo,
    layerStructures,
    layerAboveStructures,
    layerCrossSection,
    layerScanLine,
    layerSelection,
    layerInteraction,
    layerTopMost
};
constexpr int PlotRecLayerCount = 10;
using TPlotRecLayers = TEnumSet<TPlotRecLayer, PlotRecLayerCount>;

class EPlotData : public ESvkException
{
    using ESvkException::ESvkException;
};

// The records of one layer, a list per type. References to a record stay valid until the layer is cleared.
class TPlotLayer
{
public:
    using TLists =
        std::tuple<std::deque<TPlotRecTris>, std::deque<TPlotRecContourTris>, std::deque<TPlotRecTriangle>,
                   std::deque<TPlotRecTriText>, std::deque<TPlotRecQuadText>, std::deque<TPlotRecLinePieces>,
                   std::deque<TPlotRecLine>, std::deque<TPlotRecPipe>, std::deque<TPlotRecSoftClusterPipe>,
                   std::deque<TPlotRecDisk>, std::deque<TPlotRecSymbolCollection>, std::deque<TPlotRecSymbol>,
                   std::deque<TPlotRecPositionGlyph>, std::deque<TPlotRecDirectionGlyph>,
                   std::deque<TPlotRecArrows>, std::deque<TPlotRecArrow>, std::deque<TPlotRecRotationArrow>,
                   std::deque<TPlotRecTorusSegmentWithArrows>, std::deque<TPlotRecCrossSec>,
                   std::deque<TPlotRecScanline>, std::deque<TPlotRecText>, std::deque<TPlotRec3DModelAxis>>;

    template <typename TRec> std::deque<TRec>& Records() { return std::get<std::deque<TRec>>(FLists); }
    template <typename TRec> const std::deque<TRec>& Records() const
    {
        return std::get<std::deque<TRec>>(FLists);
    }
    // Calls Visit(const std::deque<TRec>&) for every type that has records here.
    template <typename F> void ForEachList(F Visit) const
    {
        std::apply([&](const auto&... List) { (..., (List.empty() ? void() : void(Visit(List)))); }, FLists);
    }
    // Calls Visit(const TRec&) for every record.
    template <typename F> void ForEachRecord(F Visit) const
    {
        ForEachList([&](const auto& List) {
            for (const auto& Record : List)
                Visit(Record);
        });
    }
    int RecordCount() const;

    // Differs after a record was added, a set grew or the layer was cleared: the key of the layer's GPU
    // cache.
    struct TRevision
    {
        std::uint64_t Edits = 0;
        std::size_t SetItems = 0;

        friend bool operator==(const TRevision&, const TRevision&) = default;
    };
    TRevision Revision() const;

private:
    friend class TPlotData;
    TLists FLists;
    std::uint64_t FRevision = 0;
    std::uint32_t FNextOrder = 0;
};

// Where the mouse is taken to be beside the model.
struct THitPlane
{
    TSvkPoint P1{0, 0, 0}, P2{1, 0, 0}, P3{0, 0, 1};

    void SetYPlane(double Y) { *this = {{0, Y, 0}, {1, Y, 0}, {0, Y, 1}}; }
    void SetZPlane(double Z) { *this = {{0, 0, Z}, {1, 0, Z}, {0, 1, Z}}; }
};

// The scene of one view. Builders fill it, layer by layer; the renderer and the exporters read it.
class TPlotData
{
public:
    THitPlane HitPlane;

    // The scene was rebuilt since a window last showed it.
    bool Changed() const { return FChanged; }
    // Only sets that flag. A layer stays on the GPU until the layer itself changes.
    void SetChanged(bool Value) { FChanged = Value; }
    // Call this after editing the fields of a record that has already been drawn.
    void Invalidate(TPlotRecLayer ALayer) { ++FLayers[ALayer].FRevision; }

    // The point that the packed records take their coordinates from. Builders set it to the middle of the
    // model before they fill an empty scene: floats lack the precision for map coordinates.
    void SetOrigin(const TSvkPoint& Origin) { FOrigin = Origin; }
    const TSvkPoint& Origin() const { return FOrigin; }

    const TPlotLayer& Layer(TPlotRecLayer ALayer) const { return FLayers[ALayer]; }
    void Clear(TPlotRecLayer ALayer);
    void Clear();
    TBox BoundingBox() const;
    int RecordCount() const;
    // The same, but each symbol of a collection and each arrow of a set counts.
    std::size_t ShapeCount() const;

    // ---- Surfaces ----
    TPlotRecTris& AddPlotRecTris(TPlotRecLayer ALayer, bool Transparent = false, bool TwoSided = false,
                                 bool OneNormal = false);
    TPlotRecContourTris& AddPlotRecContourTris(TPlotRecLayer ALayer, bool Transparent = false,
                                               bool TwoSided = false, bool OneNormal = false);
    TPlotRecLinePieces& AddPlotRecLinePieces(TPlotRecLayer ALayer);
    // Null when two corners coincide.
    TPlotRecTriangle* AddTriangle(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3,
                                  TPlotRecLayer ALayer, const TFaceStyle& Style);
    void AddQuad(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3, const TSvkPoint& P4,
                 TPlotRecLayer ALayer, const TFaceStyle& Style);
    void AddTriAreaText(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3, TPlotRecLayer ALayer,
                        const T3DElemSide& ElemSide, TMaterialInfoText MaterialInfoText,
                        bool TwoSided = false);
    void AddQuadAreaText(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3, const TSvkPoint& P4,
                         TPlotRecLayer ALayer, const T3DElemSide& ElemSide,
                         TMaterialInfoText MaterialInfoText, bool TwoSided = false);

    // ---- Lines ----
    TPlotRecLine& AddLine(const TSvkPoint& A, const TSvkPoint& B, TPlotRecLayer ALayer,
                          const TSceneLineStyle& Style);
    void AddPolyLine(const TPoly& Poly, TPlotRecLayer ALayer, const TSceneLineStyle& Style); // closed
    TPlotRecPipe& AddPipe(const TSvkPoint& A, const TSvkPoint& B, TPlotRecLayer ALayer,
                          const TPipeStyle& Style);
    TPlotRecSoftClusterPipe& AddSoftClusterPipe(const TSvkPoint& A, const TSvkPoint& B,
                                                const TSvkPoint& Normal1, const TSvkPoint& Normal2,
                                                TPlotRecLayer ALayer, const TPipeStyle& Style);
    void AddPolyPipes(const TPoly& Poly, TPlotRecLayer ALayer, const TPipeStyle& Style); // open
    TPlotRecDisk& AddCircle(const TSvkPoint& M, double R, TPlotRecLayer ALayer, const TDiskStyle& Style);

    // ---- Symbols ----
    // One symbol. For the plastic points of a whole model use AddPlasticPoint.
    TPlotRecSymbol& AddSymbol(const TSvkPoint& P, TSymbol SymbolType, TPlotRecLayer ALayer,
                              const TSymbolStyle& Style);
    // The scene has one collection of nodes and one of stress points, to be added again after their layer was
    // cleared.
    TPlotRecSymbolCollection& AddNodeCollection(TPlotRecLayer ALayer, bool AsPointSprite = false);
    TPlotRecSymbolCollection& AddStressPointCollection(TPlotRecLayer ALayer);
    // A label shows the value, or the number when Text alone is set.
    void AddNode(const TSvkPoint& P, int Node, double RelativeSize, TColor Color, bool Text,
                 const TSvkPoint& Normal, const TLabelValue& Value = {});
    void AddStressPoint(const TSvkPoint& P, int StressPoint, double RelativeSize, TColor Color, bool Text,
                        const TLabelValue& Value = {});
    // Collected by kind: symPlasticPointRect, symHardening, symCapHardening or symCap.
    void AddPlasticPoint(const TSvkPoint& P, TSymbol SymbolType, int StressPoint, double RelativeSize,
                         TColor Color, TPlotRecLayer ALayer);
    TPlotRecPositionGlyph& AddPosGlyph(const TSvkPoint& P, double Size, TColor Color, TPosGlyphType GlyphType,
                                       TPlotRecLayer ALayer);
    TPlotRecDirectionGlyph& AddDirGlyph(const TSvkPoint& P, const TPlotRecDirectionGlyph::TAxis& Axis1,
                                        const TPlotRecDirectionGlyph::TAxis& Axis2,
                                        const TPlotRecDirectionGlyph::TAxis& Axis3, TDirGlyphType GlyphType,
                                        TPlotRecLayer ALayer);

    // ---- Arrows, texts, cross sections ----
    TPlotRecArrows& AddArrows(TPlotRecLayer ALayer);
    TPlotRecArrow& AddArrow(const TSvkPoint& P1, const TSvkPoint& P2, TPlotRecLayer ALayer,
                            const TPipeStyle& Style);
    TPlotRecRotationArrow& AddRotationArrow(const TSvkPoint& P, double Value, TColor Color, double LineWidth,
                                            TPlotRecLayer ALayer);
    TPlotRecTorusSegmentWithArrows& AddTorusWithArrow(const TSvkPoint& P, const TSvkPoint& LocalAxis1,
                                                      const TSvkPoint& LocalAxis2,
                                                      const TSvkPoint& LocalAxis3, double Radius,
                                                      double LineWidth, double Start, double Stop);
    TPlotRecText& AddText(const TSvkPoint& P, const QString& Text, TPlotRecLayer ALayer,
                          const TTextStyle& Style);
    void AddCrossSectionLine(const TSvkPoint& P1, const TSvkPoint& P2, int Num, TColor Color,
                             Qt::PenStyle Style, TPlotRecLayer ALayer);
    void AddCrossSectionPlane(const TPoly& Poly, int Num, TColor Color, Qt::PenStyle Style,
                              TPlotRecLayer ALayer);
    TPlotRecScanline& AddScanline(TPlotRecLayer ALayer);
    void Add3DModelAxes();

    // ---- Marks of selected and highlighted items; transparent in layerInteraction ----
    void AddSelectedTriangle(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3, bool Transparent,
                             bool TwoSided, TPlotRecLayer ALayer, TColor Color);
    void AddSelectedPipe(const TSvkPoint& A, const TSvkPoint& B, double LineWidth, TPlotRecLayer ALayer,
                         TColor Color);
    TPlotRecDisk& AddSelectedCircle(const TSvkPoint& M, double R, bool Fill, TPlotRecLayer ALayer,
                                    TColor Color, const TSvkPoint* Normal = nullptr);
    TPlotRecSymbol& AddSelectedNode(const TSvkPoint& P, int Node, double RelativeSize,
                                    const QString& Description, TPlotRecLayer ALayer, TColor Color,
                                    const TSvkPoint* Normal = nullptr);
    TPlotRecSymbol& AddSelectedStressPoint(const TSvkPoint& P, int StressPoint, double RelativeSize,
                                           const QString& Description, TPlotRecLayer ALayer, TColor Color);

private:
    template <typename TRec, typename... TArgs> TRec& Add(TPlotRecLayer ALayer, TArgs&&... Args);
    template <typename TRec>
    TRec& AddColored(TPlotRecLayer ALayer, TColor Color, double LineWidth, const T3DElemSide& ElemSide = {});
    TPlotRecSymbolCollection& AddCollection(TPlotRecLayer ALayer, TSymbol Kind);
    TPlotRecCrossSec& AddCrossSection(const TPoly& Poly, int Num, TColor Color, Qt::PenStyle Style,
                                      TPlotRecLayer ALayer);

    std::array<TPlotLayer, PlotRecLayerCount> FLayers;
    TSvkPoint FOrigin;
    bool FChanged = false;
    // The collections that AddNode and AddStressPoint fill; none once their layer is cleared.
    struct TCollection
    {
        TPlotRecSymbolCollection* Records = nullptr;
        TPlotRecLayer Layer{};
    };
    void AddTo(const TCollection& Collection, const char* Maker, const TSvkPoint& P, int ID,
               double RelativeSize, TColor Color, bool Text, const TSvkPoint& Normal,
               const TLabelValue& Value);
    TCollection FNodes, FStressPoints;
};

// What a view adds to its plot: read by the renderer and the exporters.
struct TPlotOutputSettings
{
    double SmallestElement = 0; // size of the smallest element of the model
    bool IsCrossSecDisplayed = false;
    int BackgroundColorIndex = clPlotBackground;
    int TextgroundColorIndex = clHintBoxBg;
    bool HasLegend = true; // which explains the letters on contour lines
};
