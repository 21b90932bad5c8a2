/*
 * Draws point symbols as unit shapes scaled by the symbol size, and labels some of them. AddRecord
 * first settles the passes and the style, then chooses a shape by symbol type, handing anchors and
 * fixities to their own methods. The label comes last: IsLabelled decides whether there is one,
 * TSymbolLabelPlace where it goes, and AddSymbolLabel adds it with its leader.
 */
#include "render/families/SymbolRenderer.h"

#include "render/shapes/SymbolShapes.h"

namespace {
constexpr double LeaderLength = 3; // in symbol sizes

// A record needs its text flag or a script to be labelled. A node without a positive number also
// has to belong to no element side; stress points and point supports must have a positive number,
// even with a script.
bool IsLabelled(const TPlotRecSymbol& Record)
{
    if (!Record.Text && Record.Script.isEmpty())
        return false;
    if (Record.SymbolType == symNode)
        return Record.ID() > 0 || Record.ElemSide.IsNone();
    return (Record.SymbolType == symStressPoint || Record.SymbolType == symPointSupport) && Record.ID() > 0;
}
} // namespace

// Gives the offset in symbol sizes, so the caller multiplies it by the draw factor. A point
// support of relative size 2 has its label 3 * 2 = 6 symbol sizes up.
TSymbolLabelPlace TSymbolLabelPlace::Of(TSymbol Symbol, double RelativeSize, const TSvkPoint& Normal,
                                        const TFrame& Frame)
{
    const Qt::Alignment Above = Qt::AlignHCenter | Qt::AlignBottom;
    if (Symbol == symPointSupport)
        return {LeaderLength * RelativeSize * Frame.Up(), Qt::AlignCenter};
    if (Symbol != symNode)
        return {0.5 * Frame.Up(), Above};
    if (Frame.Is3D)
        return {LeaderLength * RelativeSize * Normal, Qt::AlignCenter};
    // Half the relative size is the radius of the node's sphere, so the text starts at its upper
    // edge.
    return {{0, 0.5 * RelativeSize, 0}, Above};
}

void TPlotRecSymbolRenderer::AddRecord(const TPlotRecSymbol& Record, const TFrame& Frame)
{
    TRenderPasses Passes{rqNormal, rqBetter};
    // Anchors and point supports stay visible in the lower quality; other symbols drop out of it.
    if (Record.SymbolType == symAnchor || Record.SymbolType == symPointSupport)
        Passes.Include(rqLower);
    if (Record.SubItemCount() > 0)
        Passes.Include(rqPicking);
    auto Style = TShapeStyle::Of(Record, Passes);
    const TSvkPoint& P = Record.Position;
    const double Size = Record.RelativeSize * Frame.SymbolDrawFactor;

    switch (Record.SymbolType) {
    case symNode:
        AddShape(Style, UnitSphere(Precision()), P, Size);
        break;
    case symStressPoint:
        // Stress points ignore the relative size and follow the draw factor alone.
        AddShape(Style, UnitOctahedron(), P, Frame.SymbolDrawFactor);
        break;
    case symPlasticPointRect:
    case symHardening:
    case symCapHardening:
    case symCap:
        AddShape(Style, PlasticPointShape(Record.SymbolType, Frame.Is3D, Frame.IsZUp), P, Size);
        // A light fill would be hard to see in 2D without an outline.
        if (!Frame.Is3D && IsLightColor(Record.Color))
            AddShape(Style.BlackLines(), PlasticPointOutline(Record.SymbolType), P, Size);
        break;
    case symPointSupport:
        AddShape(Style, UnitOctahedron(), P, 1.5 * Size);
        break;
    case symPipe:
        // Extends to both sides of the position, so with a unit normal the cylinder is two sizes
        // long.
        AddAlong(Style, UnitCylinder(Precision()), P + Size * Record.Normal, P - Size * Record.Normal,
                 0.25 * Size);
        break;
    case symAnchor:
        AddAnchor(Record, Style, Size);
        break;
    case symRoxFix:
        Style.State.LineWidth = Frame.Is3D ? 1 : 1.5;
        AddShape(Style, Frame.Is3D ? UnitWireCube() : UnitSquareOutline(), P, (Frame.Is3D ? 2 : 2.4) * Size);
        break;
    default:
        if (Record.SymbolType >= symXFixation && Record.SymbolType <= symZNFixation)
            AddFixity(Record, Style, Size, Frame.Is3D);
    }
    if (IsLabelled(Record))
        AddSymbolLabel(Record, Style, Frame);
}

// A shaft along the normal with a cross bar at its end.
void TPlotRecSymbolRenderer::AddAnchor(const TPlotRecSymbol& Record, const TShapeStyle& Style, double Size)
{
    // With a unit normal the shaft is four sizes long; the bar reaches two sizes to either side of
    // its end.
    const TSvkPoint End = Record.Position + 4 * Size * Record.Normal;
    const TSvkPoint HalfBar = 2 * Size * Record.Normal.Perp2D();
    AddAlong(Style, UnitCylinder(Precision()), Record.Position, End, 0.25 * Size);
    AddAlong(Style, UnitCylinder(Precision()), End - HalfBar, End + HalfBar, 0.25 * Size);
}

void TPlotRecSymbolRenderer::AddFixity(const TPlotRecSymbol& Record, const TShapeStyle& Style, double Size,
                                       bool Is3D)
{
    // TSymbol has three fixities per axis: both ways, positive, negative.
    constexpr TSvkPoint Axes[] = {TSvkPoint::UnitX(), TSvkPoint::UnitY(), TSvkPoint::UnitZ()};
    enum TSense { Both, Positive, Negative };
    // The order of TSymbol carries the meaning: number 5 gives 5 / 3 = 1, the Y axis, and 5 % 3 =
    // 2, the negative sense.
    const int Number = Record.SymbolType - symXFixation;
    const TSvkPoint Axis = Size * Axes[Number / 3];
    const auto Sense = TSense(Number % 3);
    const TSvkPoint& P = Record.Position;

    if (Sense == Both && !Is3D) {
        // In 2D the Z axis points at the viewer, so a fixity along it has no lines to show.
        if (Record.SymbolType != symZFixation)
            AddShape(Style, FixityLines(), P, MakeAxes(Axis, Axis.Perp2D(), {0, 0, Size}));
        return;
    }
    // The cones have their tips at the point. Both senses give two cones that meet there; a single
    // sense gives one, on the side that the symbol names.
    if (Sense != Positive)
        AddAlong(Style, UnitCone(Precision()), P - Axis, P, 0.3 * Size);
    if (Sense != Negative)
        AddAlong(Style, UnitCone(Precision()), P + Axis, P, 0.3 * Size);
}

void TPlotRecSymbolRenderer::AddSymbolLabel(const TPlotRecSymbol& Record, const TShapeStyle& Style,
                                            const TFrame& Frame)
{
    const auto Place = TSymbolLabelPlace::Of(Record.SymbolType, Record.RelativeSize, Record.Normal, Frame);
    const TSvkPoint Anchor = Record.Position + Frame.SymbolDrawFactor * Place.Offset;
    const TShapeStyle Leader = Style.BlackLines();
    // In 2D the text of a node or stress point stands right above it and needs no leader.
    if (Frame.Is3D || Record.SymbolType == symPointSupport)
        AddLine(Leader, Record.Position, Anchor);
    // A script takes precedence over the number.
    const QString Text = Record.Script.isEmpty() ? QString::number(Record.ID()) : Record.Script;
    TLabel& Label = AddLabel(Anchor, Text, Place.Alignment, FColors);
    // The leader's passes exclude picking, so the text cannot be picked in place of its symbol.
    Label.Passes = Leader.Passes;
    Label.IsName = Record.IsSelected;
    // Other points and structures would cover the names of the points that the user chooses.
    Label.TestsDepth = Record.IsDepthSensitive && !(Record.IsSelected && Frame.Is3D);
}
