/*
 * Turns a rendered view into a series of calls to the virtual Draw functions of a format.
 * DrawPlotRecs sorts the records of each layer and passes them to Draw, which selects the function
 * by record type and filters sets with coordinates that are not finite. Contour shadings are cut
 * into plain coloured triangles first, so a format that has DrawTris can show them too. The camera
 * and settings are copies, but the plot data is a reference and must outlive the exporter.
 */
#include "exporters/scene/SceneExporter.h"

#include "builders/contours/ContourTriangle.h"
#include "render/RenderSettings.h"
#include "render/Renderer.h"

#include <numbers>

namespace {

// Joins the call operators of several lambdas in one object, so that overload resolution picks the
// lambda for an argument's type.
template <typename... T> struct TOverloads : T...
{
    using T::operator()...;
};
// Lets the types be deduced from the lambdas, as they cannot be written out.
template <typename... T> TOverloads(T...) -> TOverloads<T...>;

bool AreFinite(std::span<const float> Coordinates)
{
    // A single NaN or infinity makes this false; an empty set counts as finite.
    return std::ranges::all_of(Coordinates, [](float Value) { return std::isfinite(Value); });
}

// A set that looks like Source, without its triangles.
TPlotRecTris EmptyCopy(const TPlotRecTris& Source)
{
    TPlotRecTris Result(Source.Origin());
    // Assigns the TPlotRec part alone, which brings over the common properties but no triangles.
    // IsTwoSided lies outside that part and needs its own line.
    static_cast<TPlotRec&>(Result) = Source;
    Result.IsTwoSided = Source.IsTwoSided;
    Result.OneNormal = true; // no format reads normals
    return Result;
}

void AddFiniteTriangles(TPlotRecTris& Target, const TPlotRecTris& Source)
{
    // Each triangle takes nine floats, so triangle 2 has numbers 18 to 26. The colour is fetched
    // with the same index and stays with its triangle when others are dropped.
    for (int Index = 0; Index < Source.Count(); ++Index)
        if (AreFinite(Source.Vectors().subspan(9 * std::size_t(Index), 9))) // AddTri reverses the corners
            Target.AddTri(Source.Corner(Index, 2), Source.Corner(Index, 1), Source.Corner(Index, 0),
                          Source.Colors()[Index]);
}

TPlotRecTris FinitePart(const TPlotRecTris& Source)
{
    TPlotRecTris Result = EmptyCopy(Source);
    AddFiniteTriangles(Result, Source);
    return Result;
}

// Works like the version for triangles, but a piece has two end points and so takes six floats:
// piece 2 has numbers 12 to 17.
TPlotRecLinePieces FinitePart(const TPlotRecLinePieces& Source)
{
    TPlotRecLinePieces Result(Source.Origin());
    static_cast<TPlotRec&>(Result) = Source;
    for (int Index = 0; Index < Source.Count(); ++Index)
        if (AreFinite(Source.Vectors().subspan(6 * std::size_t(Index), 6)))
            Result.AddLine(Source.EndPoint(Index, 0), Source.EndPoint(Index, 1), Source.Colors()[Index]);
    return Result;
}

} // namespace

TSceneExporter::TSceneExporter(const TRenderedView& View)
    : FPlotData(*View.PlotData), FPlotWorld(View.PlotWorld->Clone()),
      FPlotOutputSettings(*View.PlotOutputSettings), FColors(View.Colors),
      FSymbolDrawFactor(View.RenderSettings->SymbolSize() * View.PlotWorld->MeshDiag())
{
    // The size is set on the clone, which leaves the view's own camera untouched.
    FPlotWorld->SetDrawingSize(DrawingWidth, DrawingHeight);
    FPlotOutputSettings.BackgroundColorIndex = clPrintBackground;
}

// A world of the type tested here supplies its own camera. For others a camera is derived that
// looks down the Z axis at the centre of the visible rectangle.
TSceneExporter::TCamera TSceneExporter::Camera() const
{
    if (const auto* World = dynamic_cast<const TPlotWorldGimbleLock*>(FPlotWorld.get()))
        return {World->CamPosition(), World->LookAtPoint(), World->VUV(), World->FOV()};
    // This is 20 degrees.
    constexpr double FOV = std::numbers::pi / 9;
    const TRRect Rect = FPlotWorld->GetViewRect();
    const TSvkPoint Center{(Rect.Left + Rect.Right) / 2, (Rect.Top + Rect.Bottom) / 2, 0};
    const double UnzoomedHeight = (Rect.Bottom - Rect.Top) * FPlotWorld->ShownFactor();
    // At this distance the unzoomed height just fills the field of view: a height of 10 gives 5 /
    // tan(10 degrees), or about 28.4.
    return {Center + TSvkPoint{0, 0, UnzoomedHeight / 2 / std::tan(FOV / 2)}, Center, TSvkPoint::UnitY(),
            FOV};
}

// A record type without an overload here does not compile.
template <typename TRec> void TSceneExporter::Draw(const TRec& Record)
{
    // An overload for the record's own type wins over one for a base type. The last two lambdas
    // are empty, so those records compile but draw nothing.
    TOverloads{
        [this](const TPlotRecLine& Line) { DrawLine(Line); },
        [this](const TPlotRecPipe& Pipe) { DrawPipe(Pipe); },
        [this](const TPlotRecArrow& Arrow) { DrawArrow(Arrow); },
        [this](const TPlotRecArrows& Arrows) {
            for (int Index = 0; Index < Arrows.Count(); ++Index)
                DrawArrow(Arrows.Arrow(Index));
        },
        [this](const TPlotRecRotationArrow& Arrow) { DrawRotationArrow(Arrow); },
        [this](const TPlotRecSymbol& Symbol) { DrawSymbol(Symbol); },
        [this](const TPlotRecText& Text) { DrawText(Text); },
        [this](const TPlotRecDisk& Disk) { DrawDisk(Disk); },
        [this](const TPlotRecTriText& Text) { DrawTriTexts(Text); },
        [this](const TPlotRecQuadText& Text) { DrawQuadTexts(Text); },
        [this](const TPlotRecTriangle& Triangle) { DrawArea(Triangle); },
        [this](const TPlotRecCrossSec& Cut) { DrawCrossSec(Cut); },
        [this](const TPlotRecScanline& ScanLine) {
            if (FPlotOutputSettings.HasLegend)
                DrawScanLine(ScanLine);
        },
        [this](const TPlotRecContourTris& Shading) {
            if (Shading.Detail != TSurfaceDetail::Coarse)
                DrawContourTris(Shading);
        },
        [this](const TPlotRecTris& Tris) {
            // The filtered copy is made only when some coordinate is not finite; otherwise the set
            // is passed on as it is.
            if (Tris.Detail != TSurfaceDetail::Coarse)
                AreFinite(Tris.Vectors()) ? DrawTris(Tris) : DrawTris(FinitePart(Tris));
        },
        [this](const TPlotRecLinePieces& Pieces) {
            AreFinite(Pieces.Vectors()) ? DrawLinePieces(Pieces) : DrawLinePieces(FinitePart(Pieces));
        },
        [this](const TPlotRecSymbolCollection& Symbols) {
            Symbols.SymbolType() == symNode ? DrawNodeCollection(Symbols)
                                            : DrawStressPointCollection(Symbols);
        },
        [this](const TPlotRecPositionGlyph& Glyph) { DrawPlotRecPositionGlyph(Glyph); },
        [this](const TPlotRecDirectionGlyph& Glyph) { DrawPlotRecDirectionGlyph(Glyph); },
        [](const TPlotRecTorusSegmentWithArrows&) {},
        [](const TPlotRec3DModelAxis&) {},
    }(Record);
}

void TSceneExporter::DrawPlotRecs()
{
    // A layer keeps a list per type, so its records are merged by their Order.
    struct TVisit
    {
        std::uint32_t Order;
        std::function<void()> Draw;
    };
    for (int Layer = 0; Layer < PlotRecLayerCount; ++Layer) {
        std::vector<TVisit> Visits;
        // The visits refer to the records instead of copying them, so the layer must not change
        // until they have run.
        FPlotData.Layer(TPlotRecLayer(Layer)).ForEachRecord([&](const auto& Record) {
            Visits.push_back({Record.Order, [this, &Record] { Draw(Record); }});
        });
        // Being stable, the sort leaves records with an equal Order in the sequence in which they
        // were visited.
        std::ranges::stable_sort(Visits, {}, &TVisit::Order);
        for (const TVisit& Visit : Visits)
            Visit.Draw();
    }
}

// Collects all triangles of the shading in one set with the look of the original, so the format
// gets a single call to DrawTris.
void TSceneExporter::DrawContourTris(const TPlotRecContourTris& Shading)
{
    TPlotRecTris Bands = EmptyCopy(Shading);
    // Without intervals there is nothing to cut. The triangles are then taken over whole if the
    // first texel is OutsideTexel, and left out otherwise.
    if (Shading.Intervals().empty()) {
        if (Shading.Bands().Texels().front() == TContourBands::OutsideTexel)
            AddFiniteTriangles(Bands, Shading);
    } else {
        TContourTriangle Contour(Shading);
        Contour.PlotRecTris = &Bands;
        Contour.InvertNormal = true; // the corners are already in stored order
        TPlotData Unused;
        for (int Index = 0; Index < Shading.Count(); ++Index) {
            // A triangle with a bad corner is skipped before it reaches the contour code.
            if (!AreFinite(Shading.Vectors().subspan(9 * std::size_t(Index), 9)))
                continue;
            for (int Corner = 0; Corner < 3; ++Corner)
                Contour.DataPoint[Corner] = {Shading.Corner(Index, Corner),
                                             Shading.CornerValues(Index)[Corner]};
            Contour.GenerateContourFaces({}, Unused, Shading.Colors()[Index]);
        }
    }
    // The triangles kept apart in Plain are added uncut, with their own colours.
    AddFiniteTriangles(Bands, Shading.Plain());
    DrawTris(Bands);
}

void TSceneExporter::DrawSymbols(const TPlotRecSymbolCollection& Collection)
{
    for (int Index = 0; Index < Collection.Count(); ++Index)
        DrawSymbol(Collection.Symbol(Index));
}
