/*
 * Creates the renderers for the record lists of a layer. A compile-time table maps each record
 * type to one or more renderer classes, and Make picks the constructor arguments that a class
 * accepts. The layer hands over its lists one by one, and the list's type alone decides what is
 * built, so no type is tested at run time. A new record type needs a line in the table.
 */
#include "render/families/AreaTextRenderer.h"
#include "render/families/ArrowRenderers.h"
#include "render/families/CollectionRenderers.h"
#include "render/families/GlyphRenderers.h"
#include "render/families/LineRenderers.h"
#include "render/families/OverlayRenderers.h"
#include "render/families/PipeRenderers.h"
#include "render/families/SurfaceRenderers.h"
#include "render/families/SymbolRenderer.h"

#include <type_traits>

namespace {
// Carries a list of classes as a type and holds no data. The specialisations below derive from it,
// which lets the compiler deduce the list from a TFamiliesOf object.
template <typename... TFamilies> struct TDrawnBy
{
};

// The families of each record type. A type that is missing here is a compile error.
template <typename TRec> struct TFamiliesOf;
// clang-format off
template <> struct TFamiliesOf<TPlotRecTris> : TDrawnBy<TPlotRecTrisRenderer> {};
// Contour sets share the class of plain sets; its two constructors tell them apart by the type of
// the list.
template <> struct TFamiliesOf<TPlotRecContourTris> : TDrawnBy<TPlotRecTrisRenderer> {};
template <> struct TFamiliesOf<TPlotRecTriangle> : TDrawnBy<TPlotRecTriangleRenderer> {};
template <> struct TFamiliesOf<TPlotRecTriText> : TDrawnBy<TPlotRecTriTextRenderer> {};
template <> struct TFamiliesOf<TPlotRecQuadText> : TDrawnBy<TPlotRecQuadTextRenderer> {};
template <> struct TFamiliesOf<TPlotRecLinePieces> : TDrawnBy<TPlotRecLinePiecesRenderer> {};
template <> struct TFamiliesOf<TPlotRecLine> : TDrawnBy<TPlotRecLineRenderer> {};
template <> struct TFamiliesOf<TPlotRecPipe> : TDrawnBy<TPlotRecPipeRenderer> {};
template <> struct TFamiliesOf<TPlotRecSoftClusterPipe> : TDrawnBy<TPlotRecSoftClusterPipeRenderer> {};
template <> struct TFamiliesOf<TPlotRecDisk> : TDrawnBy<TPlotRecDiskRenderer> {};
// Two renderers read the same list here, one after the other in the order given.
template <> struct TFamiliesOf<TPlotRecSymbolCollection> : TDrawnBy<TPlotRecSymbolCollectionRenderer, TPlotRecSymbolLabelRenderer> {};
template <> struct TFamiliesOf<TPlotRecSymbol> : TDrawnBy<TPlotRecSymbolRenderer> {};
template <> struct TFamiliesOf<TPlotRecPositionGlyph> : TDrawnBy<TPlotRecPositionGlyphRenderer> {};
template <> struct TFamiliesOf<TPlotRecDirectionGlyph> : TDrawnBy<TPlotRecDirectionGlyphRenderer> {};
template <> struct TFamiliesOf<TPlotRecArrows> : TDrawnBy<TPlotRecArrowsRenderer> {};
template <> struct TFamiliesOf<TPlotRecArrow> : TDrawnBy<TPlotRecArrowRenderer> {};
template <> struct TFamiliesOf<TPlotRecRotationArrow> : TDrawnBy<TPlotRecRotationArrowRenderer> {};
template <> struct TFamiliesOf<TPlotRecTorusSegmentWithArrows> : TDrawnBy<TPlotRecTorusSegmentWithArrowsRenderer> {};
template <> struct TFamiliesOf<TPlotRecCrossSec> : TDrawnBy<TPlotRecCrossSecRenderer> {};
template <> struct TFamiliesOf<TPlotRecScanline> : TDrawnBy<TPlotRecScanlineRenderer> {};
template <> struct TFamiliesOf<TPlotRecText> : TDrawnBy<TPlotRecTextRenderer> {};
template <> struct TFamiliesOf<TPlotRec3DModelAxis> : TDrawnBy<TPlotRecModelAxis3DRenderer> {};
// clang-format on

// After its records, the constructor of a family takes the colours, the dimension or nothing.
template <typename TFamily, typename TRecords>
std::unique_ptr<TBasePlotRecRenderer> Make(const TRecords& Records, bool Is3D, const TColorTable& Colors)
{
    // Shape renderers are recognised by their base, so a class derived from it must take the
    // records and the colours, in that order. The remaining classes are asked whether they accept
    // a bool after the records.
    if constexpr (std::is_base_of_v<TShapeRenderer, TFamily>)
        return std::make_unique<TFamily>(Records, Colors);
    else if constexpr (std::is_constructible_v<TFamily, const TRecords&, bool>)
        return std::make_unique<TFamily>(Records, Is3D);
    else
        return std::make_unique<TFamily>(Records);
}
} // namespace

// The renderers keep references or pointers to the records, as TRecordShapeRenderer does, so the
// layer and its lists must outlive the result.
TPlotRecRendererList MakePlotRecRenderers(const TPlotLayer& Layer, bool Is3D, const TColorTable& Colors)
{
    TPlotRecRendererList List;
    Layer.ForEachList([&]<typename TRec>(const std::deque<TRec>& Records) {
        // The argument converts to its TDrawnBy base, from which the classes are deduced. The fold
        // over the comma runs from left to right, so renderers are added in the order of the
        // table. An empty record list gets its renderers too.
        [&]<typename... TFamilies>(TDrawnBy<TFamilies...>) {
            (..., List.push_back(Make<TFamilies>(Records, Is3D, Colors)));
        }(TFamiliesOf<TRec>());
    });
    return List;
}
