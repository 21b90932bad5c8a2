/*
 * Builds a scene of layers, each with one list per record type. New records pass through Add,
 * which advances the layer's revision and numbers the record; AddColored also sets colour, line
 * width and picked item, and the calling method fills in the rest. Sets of triangles, line pieces,
 * symbols and arrows are single records that callers go on filling through the returned reference.
 * Nodes and stress points go to the collection made last for them, so that collection must exist
 * first, and clearing its layer ends its use.
 */
#include "render/scene/PlotData.h"

#include "core/text/Translate.h"

#include <algorithm>

namespace {

// The third comparison is needed as well: corners A, B, A have no equal neighbours in the first
// two tests but still span no area.
bool AnyCornersEqual(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3)
{
    return P1 == P2 || P2 == P3 || P3 == P1;
}

// Builders hand corners over clockwise as seen from the front; records keep them the other way round.
void SetReversed(TPlotRecTriangle& Triangle, const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3)
{
    Triangle.P1 = P3;
    Triangle.P2 = P2;
    Triangle.P3 = P1;
}

// Returns the record it was given, so a call can wrap the creation of a record and be returned
// directly.
template <typename TRec> TRec& WithPoints(TRec& Record, const TSvkPoint& A, const TSvkPoint& B)
{
    Record.StartPoint = A;
    Record.EndPoint = B;
    return Record;
}

template <typename TRec> TRec& Selected(TRec& Record, TPlotRecLayer ALayer)
{
    Record.IsSelected = true;
    // This assigns the flag rather than adding to it: outside layerInteraction a selected record
    // becomes opaque, whatever it was before. Callers that want transparency for another reason
    // must set it afterwards.
    Record.IsTransparent = ALayer == layerInteraction;
    return Record;
}

void SetAreaText(TPlotRecTriText& Record, TMaterialInfoText MaterialInfoText, bool TwoSided)
{
    Record.MaterialInfoText = MaterialInfoText;
    Record.IsDepthLeading = false;
    Record.IsTwoSided = TwoSided;
}

// Sums the items inside the sets of the given types. The fold expression visits one list per type,
// so a type that is not named adds nothing.
template <typename... TSets> std::size_t ItemsIn(const TPlotLayer& Layer)
{
    std::size_t Count = 0;
    const auto AddList = [&](const auto& List) {
        for (const auto& Set : List)
            Count += Set.ItemCount();
    };
    (..., AddList(Layer.Records<TSets>()));
    return Count;
}

template <typename TSet> TSet& WithSurfaceFlags(TSet& Set, bool Transparent, bool TwoSided, bool OneNormal)
{
    Set.IsTransparent = Transparent;
    Set.IsDepthLeading = !Transparent; // transparent soil must not hide the structures inside it
    Set.IsTwoSided = TwoSided;
    Set.OneNormal = OneNormal;
    return Set;
}

} // namespace

// A set counts as one record here, however many triangles or symbols it holds.
int TPlotLayer::RecordCount() const
{
    int Count = 0;
    ForEachList([&](const auto& List) { Count += int(List.size()); });
    return Count;
}

TPlotLayer::TRevision TPlotLayer::Revision() const
{
    // The counter alone is not enough. Callers fill a set through the reference they got from Add,
    // which the layer does not notice: 500 triangles added that way leave FRevision as it was but
    // raise the item count by 500. A new legend changes neither number; contour sets report it
    // through BandRevision.
    return {FRevision, ItemsIn<TPlotRecTris, TPlotRecContourTris, TPlotRecLinePieces,
                               TPlotRecSymbolCollection, TPlotRecArrows>(*this)};
}

// ---- The scene ----

void TPlotData::Clear(TPlotRecLayer ALayer)
{
    TPlotLayer& Layer = FLayers[ALayer];
    std::apply([](auto&... List) { (..., List.clear()); }, Layer.FLists);
    // The revision goes on counting instead of restarting, so a layer that is cleared and filled
    // again with the same number of items still differs from its former state.
    ++Layer.FRevision;
    // Order numbers may restart because no record of this layer is left to clash with them.
    Layer.FNextOrder = 0;
    // These collections point to a record in one of the lists just cleared. Without the reset, the
    // next AddNode or AddStressPoint would write through a dangling pointer; with it, the call
    // throws until a new collection is made.
    for (TCollection* Collection : {&FNodes, &FStressPoints})
        if (Collection->Layer == ALayer)
            *Collection = {};
}

void TPlotData::Clear()
{
    for (int Layer = 0; Layer < PlotRecLayerCount; ++Layer)
        Clear(TPlotRecLayer(Layer));
}

TBox TPlotData::BoundingBox() const
{
    // The box starts out empty and each record widens it, so a scene without records returns the
    // empty box.
    TBox Box;
    for (const TPlotLayer& Layer : FLayers)
        Layer.ForEachRecord([&](const auto& Record) { Record.ExpandBoundingBox(Box); });
    return Box;
}

int TPlotData::RecordCount() const
{
    int Count = 0;
    for (const TPlotLayer& Layer : FLayers)
        Count += Layer.RecordCount();
    return Count;
}

std::size_t TPlotData::ShapeCount() const
{
    // Each set is already counted once as a record, and its symbols or arrows are added to that.
    // Two lines and a set of 100 arrows give 3 + 100 = 103. Triangle sets and line pieces count as
    // one each.
    std::size_t Count = RecordCount();
    for (const TPlotLayer& Layer : FLayers)
        Count += ItemsIn<TPlotRecSymbolCollection, TPlotRecArrows>(Layer);
    return Count;
}

// Creates a record at the end of its type's list. Records of different types live in separate
// lists, so Order is what preserves the sequence within a layer: a line, a triangle and another
// line added to a cleared layer get 0, 1 and 2. The reference is handed out and, for nodes and
// stress points, kept as a pointer, so the lists must not move their elements when they grow.
template <typename TRec, typename... TArgs> TRec& TPlotData::Add(TPlotRecLayer ALayer, TArgs&&... Args)
{
    TPlotLayer& Layer = FLayers[ALayer];
    ++Layer.FRevision;
    TRec& Record = Layer.Records<TRec>().emplace_back(std::forward<TArgs>(Args)...);
    Record.Order = Layer.FNextOrder++;
    return Record;
}

// For records that can be made without arguments. Sets that need the scene's origin are made with
// Add instead.
template <typename TRec>
TRec& TPlotData::AddColored(TPlotRecLayer ALayer, TColor Color, double LineWidth, const T3DElemSide& ElemSide)
{
    TRec& Record = Add<TRec>(ALayer);
    Record.SetBasicProperties(Color, LineWidth);
    Record.ElemSide = ElemSide;
    return Record;
}

// ---- Surfaces ----

TPlotRecTris& TPlotData::AddPlotRecTris(TPlotRecLayer ALayer, bool Transparent, bool TwoSided, bool OneNormal)
{
    return WithSurfaceFlags(Add<TPlotRecTris>(ALayer, FOrigin), Transparent, TwoSided, OneNormal);
}

TPlotRecContourTris& TPlotData::AddPlotRecContourTris(TPlotRecLayer ALayer, bool Transparent, bool TwoSided,
                                                      bool OneNormal)
{
    return WithSurfaceFlags(Add<TPlotRecContourTris>(ALayer, FOrigin), Transparent, TwoSided, OneNormal);
}

TPlotRecLinePieces& TPlotData::AddPlotRecLinePieces(TPlotRecLayer ALayer)
{
    return Add<TPlotRecLinePieces>(ALayer, FOrigin);
}

TPlotRecTriangle* TPlotData::AddTriangle(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3,
                                         TPlotRecLayer ALayer, const TFaceStyle& Style)
{
    // A collapsed triangle adds no record and leaves the revision alone. Callers must check the
    // result for null before they use it.
    if (AnyCornersEqual(P1, P2, P3))
        return nullptr;
    auto& Triangle = AddColored<TPlotRecTriangle>(ALayer, Style.Color, 0, Style.Item);
    const int Side = Style.Item.Side;
    const bool IsPlateLike = Side == esWall || Side == esPlate || Side == esInterface;
    Triangle.IsTransparent = Style.IsTransparent;
    // Transparency alone does not clear the flag here, unlike in WithSurfaceFlags. A transparent
    // plate gets false, while a transparent soil side and an opaque plate both get true.
    Triangle.IsDepthLeading = !(Style.IsTransparent && IsPlateLike);
    Triangle.IsTwoSided = Style.IsTwoSided;
    SetReversed(Triangle, P1, P2, P3);
    return &Triangle;
}

void TPlotData::AddQuad(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3, const TSvkPoint& P4,
                        TPlotRecLayer ALayer, const TFaceStyle& Style)
{
    // The quad is split along the diagonal from P1 to P3. If two neighbouring corners coincide,
    // AddTriangle drops one half and the other half covers the whole remaining area; with P1 equal
    // to P2, that is P1, P3, P4.
    AddTriangle(P1, P2, P3, ALayer, Style);
    AddTriangle(P1, P3, P4, ALayer, Style);
}

void TPlotData::AddTriAreaText(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3,
                               TPlotRecLayer ALayer, const T3DElemSide& ElemSide,
                               TMaterialInfoText MaterialInfoText, bool TwoSided)
{
    if (AnyCornersEqual(P1, P2, P3))
        return;
    auto& Text = AddColored<TPlotRecTriText>(ALayer, 0, 0, ElemSide);
    SetAreaText(Text, MaterialInfoText, TwoSided);
    SetReversed(Text, P1, P2, P3);
}

void TPlotData::AddQuadAreaText(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3,
                                const TSvkPoint& P4, TPlotRecLayer ALayer, const T3DElemSide& ElemSide,
                                TMaterialInfoText MaterialInfoText, bool TwoSided)
{
    // Counts the sides of zero length. Two or more leave at most two distinct corners, as when P1
    // equals P2 and P3 equals P4, so there is no area to write on.
    const int Collapsed = (P1 == P2) + (P2 == P3) + (P3 == P4) + (P4 == P1);
    if (Collapsed > 1)
        return;
    if (Collapsed == 1) {
        // Picks the three distinct corners in their original order. P1 equal to P2 gives P1, P3,
        // P4; P2 equal to P3 gives P1, P2, P4; the other two cases give P1, P2, P3.
        const TSvkPoint& Second = P1 == P2 ? P3 : P2;
        const TSvkPoint& Third = P1 == P2 || P2 == P3 ? P4 : P3;
        AddTriAreaText(P1, Second, Third, ALayer, ElemSide, MaterialInfoText, TwoSided);
        return;
    }
    auto& Text = AddColored<TPlotRecQuadText>(ALayer, 0, 0, ElemSide);
    SetAreaText(Text, MaterialInfoText, TwoSided);
    // Together with the next line this stores the corners as P4, P3, P2, P1, the full reverse of
    // the order given. Passing P1, P2, P3 here would break the sequence around the quad.
    SetReversed(Text, P2, P3, P4);
    Text.P4 = P1;
}

// ---- Lines ----

TPlotRecLine& TPlotData::AddLine(const TSvkPoint& A, const TSvkPoint& B, TPlotRecLayer ALayer,
                                 const TSceneLineStyle& Style)
{
    auto& Line = WithPoints(AddColored<TPlotRecLine>(ALayer, Style.Color, Style.Width, Style.Item), A, B);
    Line.LineStyle = Style.Pen;
    return Line;
}

void TPlotData::AddPolyLine(const TPoly& Poly, TPlotRecLayer ALayer, const TSceneLineStyle& Style)
{
    // The modulo closes the outline: three points give three lines, the last one from point 2 back
    // to point 0. An empty polygon adds nothing.
    for (int Index = 0; Index < Poly.Count(); ++Index)
        AddLine(Poly[Index], Poly[(Index + 1) % Poly.Count()], ALayer, Style);
}

TPlotRecPipe& TPlotData::AddPipe(const TSvkPoint& A, const TSvkPoint& B, TPlotRecLayer ALayer,
                                 const TPipeStyle& Style)
{
    return WithPoints(AddColored<TPlotRecPipe>(ALayer, Style.Color, Style.Width, Style.Item), A, B);
}

TPlotRecSoftClusterPipe& TPlotData::AddSoftClusterPipe(const TSvkPoint& A, const TSvkPoint& B,
                                                       const TSvkPoint& Normal1, const TSvkPoint& Normal2,
                                                       TPlotRecLayer ALayer, const TPipeStyle& Style)
{
    auto& Pipe =
        WithPoints(AddColored<TPlotRecSoftClusterPipe>(ALayer, Style.Color, Style.Width, Style.Item), A, B);
    Pipe.Normal1 = Normal1;
    Pipe.Normal2 = Normal2;
    return Pipe;
}

void TPlotData::AddPolyPipes(const TPoly& Poly, TPlotRecLayer ALayer, const TPipeStyle& Style)
{
    // Starts at 1 and does not return to the first point, so the run of pipes stays open, unlike
    // AddPolyLine: three points give two pipes, and a single point gives none.
    for (int Index = 1; Index < Poly.Count(); ++Index)
        AddPipe(Poly[Index - 1], Poly[Index], ALayer, Style);
}

TPlotRecDisk& TPlotData::AddCircle(const TSvkPoint& M, double R, TPlotRecLayer ALayer,
                                   const TDiskStyle& Style)
{
    auto& Disk = AddColored<TPlotRecDisk>(ALayer, Style.Color, 1, Style.Item);
    // A symbol has no size in the model, only an axis.
    constexpr double AxisLength = 1e-6;
    // Half is the offset from the centre to both end points, and its meaning depends on the style.
    // With a normal the ends lie on the axis: a disk of radius 3 with a unit normal reaches 0.5 to
    // either side. Without one they are opposite corners of the square around a circle in the XY
    // plane: radius 2 about the origin gives (-2, -2, 0) and (2, 2, 0).
    const TSvkPoint Half = Style.AsSymbol ? AxisLength * (Style.Normal ? *Style.Normal : TSvkPoint())
                           : Style.Normal ? R / 6 * *Style.Normal
                                          : TSvkPoint{R, R, 0};
    Disk.CenterPoint = M;
    Disk.Radius = R;
    Disk.IsFilled = Style.IsFilled;
    Disk.AsSymbol = Style.AsSymbol;
    return WithPoints(Disk, M - Half, M + Half);
}

// ---- Symbols ----

TPlotRecSymbol& TPlotData::AddSymbol(const TSvkPoint& P, TSymbol SymbolType, TPlotRecLayer ALayer,
                                     const TSymbolStyle& Style)
{
    // The check comes before the record is created, so a refused symbol leaves the scene
    // unchanged. The last comparison depends on the order of the enum: a type placed after
    // symAnchor is refused as well.
    if (SymbolType == symDot || SymbolType == symCircle || SymbolType == symRectXZ || SymbolType > symAnchor)
        throw EPlotData(TranslateText(QStringLiteral("This symbol type is not supported yet.")));
    auto& Symbol = AddColored<TPlotRecSymbol>(ALayer, Style.Color, 1, Style.Item);
    Symbol.Position = P;
    Symbol.SymbolType = SymbolType;
    Symbol.RelativeSize = Style.Size;
    Symbol.Text = Style.HasText;
    // The style's selection flag takes effect for anchors alone. The methods for selected nodes
    // and stress points set the flag afterwards through Selected.
    Symbol.IsSelected = Style.IsSelected && SymbolType == symAnchor;
    // Without a normal in the style, the record keeps its default one.
    if (Style.Normal)
        Symbol.Normal = *Style.Normal;
    return Symbol;
}

TPlotRecSymbolCollection& TPlotData::AddCollection(TPlotRecLayer ALayer, TSymbol Kind)
{
    return Add<TPlotRecSymbolCollection>(ALayer, Kind, FOrigin);
}

TPlotRecSymbolCollection& TPlotData::AddNodeCollection(TPlotRecLayer ALayer, bool AsPointSprite)
{
    // From here on AddNode writes to this collection. An earlier one stays in its layer and
    // remains part of the scene, but gets no more nodes.
    FNodes = {&AddCollection(ALayer, symNode), ALayer};
    FNodes.Records->AsPointSprite = AsPointSprite;
    FNodes.Records->IsTransparent = AsPointSprite;
    return *FNodes.Records;
}

TPlotRecSymbolCollection& TPlotData::AddStressPointCollection(TPlotRecLayer ALayer)
{
    FStressPoints = {&AddCollection(ALayer, symStressPoint), ALayer};
    return *FStressPoints.Records;
}

void TPlotData::AddNode(const TSvkPoint& P, int Node, double RelativeSize, TColor Color, bool Text,
                        const TSvkPoint& Normal, const TLabelValue& Value)
{
    // The node's layer is that of the collection, which is why AddNode takes none. The text names
    // the method to call first and appears in the exception if there is no collection.
    AddTo(FNodes, "AddNodeCollection", P, Node, RelativeSize, Color, Text, Normal, Value);
}

void TPlotData::AddStressPoint(const TSvkPoint& P, int StressPoint, double RelativeSize, TColor Color,
                               bool Text, const TLabelValue& Value)
{
    // Stress points have no normal of their own, so their labels get the Y axis.
    AddTo(FStressPoints, "AddStressPointCollection", P, StressPoint, RelativeSize, Color, Text,
          TSvkPoint::UnitY(), Value);
}

void TPlotData::AddTo(const TCollection& Collection, const char* Maker, const TSvkPoint& P, int ID,
                      double RelativeSize, TColor Color, bool Text, const TSvkPoint& Normal,
                      const TLabelValue& Value)
{
    if (!Collection.Records)
        throw EPlotData(QStringLiteral("The scene has no collection for this symbol: call %1 first.")
                            .arg(QLatin1String(Maker)));
    // A symbol in an existing collection creates no record, so Add does not run and the revision
    // has to be advanced here.
    ++FLayers[Collection.Layer].FRevision;
    Collection.Records->Add(P, ID, RelativeSize, Color);
    // A value with digits is labelled even if Text is false. LabelLast refers to the symbol added
    // just before, so nothing may be added in between.
    if (Text || Value.Digits > 0)
        Collection.Records->LabelLast(Normal, Value);
}

void TPlotData::AddPlasticPoint(const TSvkPoint& P, TSymbol SymbolType, int StressPoint, double RelativeSize,
                                TColor Color, TPlotRecLayer ALayer)
{
    auto& Collections = FLayers[ALayer].Records<TPlotRecSymbolCollection>();
    // Reuses the layer's first collection of the same symbol type, so points of two types end up
    // in two collections however many there are. The search runs over collections, not over
    // points.
    const auto Same = std::ranges::find(Collections, SymbolType, &TPlotRecSymbolCollection::SymbolType);
    auto& Collection = Same != Collections.end() ? *Same : AddCollection(ALayer, SymbolType);
    ++FLayers[ALayer].FRevision;
    Collection.Add(P, StressPoint, RelativeSize, Color);
}

TPlotRecPositionGlyph& TPlotData::AddPosGlyph(const TSvkPoint& P, double Size, TColor Color,
                                              TPosGlyphType GlyphType, TPlotRecLayer ALayer)
{
    auto& Glyph = AddColored<TPlotRecPositionGlyph>(ALayer, Color, 1);
    Glyph.Position = P;
    Glyph.Size = Size;
    Glyph.GlyphType = GlyphType;
    return Glyph;
}

TPlotRecDirectionGlyph& TPlotData::AddDirGlyph(const TSvkPoint& P, const TPlotRecDirectionGlyph::TAxis& Axis1,
                                               const TPlotRecDirectionGlyph::TAxis& Axis2,
                                               const TPlotRecDirectionGlyph::TAxis& Axis3,
                                               TDirGlyphType GlyphType, TPlotRecLayer ALayer)
{
    // The record as a whole takes the colour of the first axis; the three axes are stored with
    // their own data.
    auto& Glyph = AddColored<TPlotRecDirectionGlyph>(ALayer, Axis1.Color, 1);
    Glyph.Position = P;
    Glyph.Axes[0] = Axis1;
    Glyph.Axes[1] = Axis2;
    Glyph.Axes[2] = Axis3;
    Glyph.GlyphType = GlyphType;
    return Glyph;
}

// ---- Arrows, texts, cross sections ----

TPlotRecArrows& TPlotData::AddArrows(TPlotRecLayer ALayer)
{
    // The set counts its places from the scene's origin, which keeps the stored floats small where
    // the model lies far from zero.
    return Add<TPlotRecArrows>(ALayer, FOrigin);
}

TPlotRecArrow& TPlotData::AddArrow(const TSvkPoint& P1, const TSvkPoint& P2, TPlotRecLayer ALayer,
                                   const TPipeStyle& Style)
{
    // One arrow as a record of its own, with its own line width and picked item, which the arrows
    // in a TPlotRecArrows set do not have.
    return WithPoints(AddColored<TPlotRecArrow>(ALayer, Style.Color, Style.Width, Style.Item), P1, P2);
}

TPlotRecRotationArrow& TPlotData::AddRotationArrow(const TSvkPoint& P, double Value, TColor Color,
                                                   double LineWidth, TPlotRecLayer ALayer)
{
    auto& Arrow = AddColored<TPlotRecRotationArrow>(ALayer, Color, LineWidth);
    Arrow.Position = P;
    Arrow.Value = Value;
    return Arrow;
}

TPlotRecTorusSegmentWithArrows& TPlotData::AddTorusWithArrow(const TSvkPoint& P, const TSvkPoint& LocalAxis1,
                                                             const TSvkPoint& LocalAxis2,
                                                             const TSvkPoint& LocalAxis3, double Radius,
                                                             double LineWidth, double Start, double Stop)
{
    // The layer and the colour 0 are fixed; callers can still change the record through the
    // returned reference.
    auto& Torus = AddColored<TPlotRecTorusSegmentWithArrows>(layerAboveStructures, 0, LineWidth);
    Torus.IsDepthSensitive = false;
    Torus.IsDepthLeading = false;
    Torus.P = P;
    Torus.LocalAxis1 = LocalAxis1;
    Torus.LocalAxis2 = LocalAxis2;
    Torus.LocalAxis3 = LocalAxis3;
    Torus.Radius = Radius;
    Torus.Start = Start;
    Torus.Stop = Stop;
    return Torus;
}

TPlotRecText& TPlotData::AddText(const TSvkPoint& P, const QString& Text, TPlotRecLayer ALayer,
                                 const TTextStyle& Style)
{
    auto& Record = AddColored<TPlotRecText>(ALayer, Style.Color, 1);
    Record.Position = P;
    Record.Text = Text;
    Record.Alignment = Style.Alignment;
    Record.Font = Style.Font;
    // Keeps the low 24 bits, so 0xFF112233 becomes 0x112233. Whether the text is transparent comes
    // from the style's own flag below.
    Record.BackgroundColor = Style.Background & 0xFFFFFF;
    Record.IsTransparent = Style.IsTransparent;
    return Record;
}

void TPlotData::AddCrossSectionLine(const TSvkPoint& P1, const TSvkPoint& P2, int Num, TColor Color,
                                    Qt::PenStyle Style, TPlotRecLayer ALayer)
{
    // A line is a cross section whose polygon has two points. The type is set on the returned
    // record; AddCrossSectionPlane leaves it at its default and sets transparency instead.
    AddCrossSection({P1, P2}, Num, Color, Style, ALayer).PRCSType = prcsline;
}

void TPlotData::AddCrossSectionPlane(const TPoly& Poly, int Num, TColor Color, Qt::PenStyle Style,
                                     TPlotRecLayer ALayer)
{
    AddCrossSection(Poly, Num, Color, Style, ALayer).IsTransparent = true;
}

TPlotRecCrossSec& TPlotData::AddCrossSection(const TPoly& Poly, int Num, TColor Color, Qt::PenStyle Style,
                                             TPlotRecLayer ALayer)
{
    auto& Section = AddColored<TPlotRecCrossSec>(ALayer, Color, 1);
    Section.IsDepthLeading = false;
    Section.Poly = Poly;
    Section.CrossSecIndex = Num;
    Section.LineStyle = Style;
    return Section;
}

TPlotRecScanline& TPlotData::AddScanline(TPlotRecLayer ALayer)
{
    return Add<TPlotRecScanline>(ALayer);
}

void TPlotData::Add3DModelAxes()
{
    // The record is made without colour, width or item and keeps its defaults.
    Add<TPlotRec3DModelAxis>(layerTopMost);
}

// ---- Selected and highlighted items ----

void TPlotData::AddSelectedTriangle(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3,
                                    bool Transparent, bool TwoSided, TPlotRecLayer ALayer, TColor Color)
{
    auto& Triangle = Selected(AddColored<TPlotRecTriangle>(ALayer, Color, 0), ALayer);
    // Selected has just set the flag according to the layer, so the argument is combined with it:
    // on layerInteraction the triangle stays transparent even if Transparent is false. The depth
    // flag below follows the argument alone.
    Triangle.IsTransparent |= Transparent;
    Triangle.IsDepthLeading = !Transparent;
    Triangle.IsTwoSided = TwoSided;
    SetReversed(Triangle, P1, P2, P3);
}

void TPlotData::AddSelectedPipe(const TSvkPoint& A, const TSvkPoint& B, double LineWidth,
                                TPlotRecLayer ALayer, TColor Color)
{
    // The style names no item, so the pipe is not tied to a picked element here.
    Selected(AddPipe(A, B, ALayer, {.Color = Color, .Width = LineWidth}), ALayer);
}

TPlotRecDisk& TPlotData::AddSelectedCircle(const TSvkPoint& M, double R, bool Fill, TPlotRecLayer ALayer,
                                           TColor Color, const TSvkPoint* Normal)
{
    // As a symbol the disk gets a tiny axis along the normal, or none if Normal is null. The
    // pointer is read during the call and not kept.
    return Selected(
        AddCircle(M, R, ALayer, {.Color = Color, .IsFilled = Fill, .AsSymbol = true, .Normal = Normal}),
        ALayer);
}

TPlotRecSymbol& TPlotData::AddSelectedNode(const TSvkPoint& P, int Node, double RelativeSize,
                                           const QString& Description, TPlotRecLayer ALayer, TColor Color,
                                           const TSvkPoint* Normal)
{
    // A selected node is a symbol record of its own, so it needs no node collection and can go to
    // any layer.
    auto& Symbol = AddSymbol(P, symNode, ALayer,
                             {.Color = Color,
                              .Size = RelativeSize,
                              .HasText = true,
                              .Normal = Normal,
                              .Item = T3DElemSide::Node(Node)});
    Symbol.Script = Description;
    return Selected(Symbol, ALayer);
}

TPlotRecSymbol& TPlotData::AddSelectedStressPoint(const TSvkPoint& P, int StressPoint, double RelativeSize,
                                                  const QString& Description, TPlotRecLayer ALayer,
                                                  TColor Color)
{
    // No normal is passed, so the symbol keeps its default one, whereas AddStressPoint gives its
    // labels the Y axis.
    auto& Symbol = AddSymbol(P, symStressPoint, ALayer,
                             {.Color = Color,
                              .Size = RelativeSize,
                              .HasText = true,
                              .Item = T3DElemSide::StressPoint(StressPoint)});
    Symbol.Script = Description;
    return Selected(Symbol, ALayer);
}
