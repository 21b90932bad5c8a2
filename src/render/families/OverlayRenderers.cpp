/*
 * Turns text, cross-section, scan-line and model-axis records into labels and unit shapes that lie
 * over the drawing. The text renderer fills its labels once, in its constructor. The other three
 * describe their records from the build step of their base, which runs again when the key or the
 * precision changes. The model axes keep an empty key, so turning the view does not rebuild them;
 * instead their batches and labels point to a corner view that is updated on each call of
 * FollowCamera.
 */
#include "render/families/OverlayRenderers.h"

#include "core/text/Letters.h"
#include "core/text/PlaceText.h"
#include "core/text/SignificantDigits.h"
#include "core/text/Translate.h"
#include "render/shapes/SymbolShapes.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <set>

namespace {
// The passes leave out picking and the lower quality, so the line and its spheres cannot be picked
// and are absent from the fast drawing.
TShapeStyle ScanLineStyle(const TColorTable& Colors)
{
    return {{}, {rqNormal, rqBetter}, Colors(clScanline)};
}
} // namespace

TPlotRecTextRenderer::TPlotRecTextRenderer(const std::deque<TPlotRecText>& Records)
{
    for (const TPlotRecText& Record : Records) {
        // A record without text gets no label, so the index of a label can differ from the index
        // of its record.
        if (Record.Text.isEmpty())
            continue;
        TLabel& Label = FLabels.emplace_back();
        Label.Passes = WithPicking(Label.Passes, Record);
        Label.ElemSide = Record.ElemSide;
        Label.TestsDepth = Record.IsDepthSensitive;
        Label.Position = Record.Position;
        Label.PixelX = Record.PixelOffset.X;
        Label.PixelY = Record.PixelOffset.Y;
        Label.OffsetFollowsDrawing = Record.OffsetFollowsDrawing;
        Label.Alignment = Record.Alignment;
        Label.Justify = Record.Justify;
        Label.Text = Record.Text;
        Label.Font = Record.Font;
        Label.TextColor = Record.Color;
        Label.BoxColor = Record.BackgroundColor;
        Label.HasBox = !Record.IsTransparent;
        Label.Order = Record.Order;
    }
}

// A line becomes a rounded pipe, a plane a fan of triangles. A line with fewer than two points, or
// a polygon without a normal, gets neither shape nor letters.
void TPlotRecCrossSecRenderer::AddRecord(const TPlotRecCrossSec& Record, const TFrame& Frame)
{
    const TPoly& Poly = Record.Poly;
    const bool IsLine = Record.PRCSType == prcsline;
    auto Style = TShapeStyle::Of(Record, {rqNormal});
    if (IsLine) {
        if (Poly.Count() < 2)
            return;
        AddRoundedPipe(Style, Poly[0], Poly[1], 0.375 * Frame.SymbolDrawFactor);
    } else {
        const auto Normal = Poly.GetNormal();
        if (!Normal)
            return;
        Style.State.IsLit = false;
        Style.State.IsTwoSided = true;
        // The fan starts at corner 0: four corners give the triangles 0-1-2 and 0-2-3. The two
        // edges from corner 0 serve as the X and Y axes of the unit triangle. This fills the
        // polygon exactly when it is convex.
        for (int Index = 2; Index < Poly.Count(); ++Index)
            AddShape(Style, UnitTriangle(), Poly[0],
                     MakeAxes(Poly[Index - 1] - Poly[0], Poly[Index] - Poly[0], -*Normal));
    }
    // Puts the text one symbol size above the corner, with its lower edge there, so that it does
    // not cover the corner itself.
    const auto AddLetter = [&](const TSvkPoint& Corner, const QString& Text) {
        const TSvkPoint Position = Corner + Frame.SymbolDrawFactor * Frame.Up();
        TLabel& Label = AddLabel(Position, Text, Qt::AlignHCenter | Qt::AlignBottom, FColors);
        Label.Passes = Style.Passes;
        Label.TestsDepth = false; // the model would hide a part of it
    };
    AddLetter(Poly[0], LettersOf(Record.CrossSecIndex));
    // The second letter stands at the other end of a line, or at corner 2 of a plane, which is
    // opposite corner 0 in a quadrilateral.
    AddLetter(Poly[IsLine ? 1 : 2], LettersOf(Record.CrossSecIndex) + u'*');
}

// Which crossings have a text depends on the zoom.
TShapeRenderer::TKey TPlotRecScanlineRenderer::KeyOf(const TFrame& Frame) const
{
    // AddRecord reads these values, so a new one that it comes to use must be added here or the
    // marks go stale. In 3D the spacing of the texts does not depend on the pixel size; the 0
    // keeps a change of it from causing a rebuild.
    return {Frame.SymbolDrawFactor, Frame.Is3D ? 0 : Frame.UnitsPerPixel, Frame.PixelRatio,
            double(Frame.HasLegend)};
}

// Draws the line, then the extremes, then the crossings. The order matters: a mark placed earlier
// keeps its text and takes the room from later ones.
void TPlotRecScanlineRenderer::AddRecord(const TPlotRecScanline& Record, const TFrame& Frame)
{
    if (Record.ScanLineType == sltOFF || !Frame.HasLegend)
        return;
    const double Symbol = Frame.SymbolDrawFactor;
    if (Record.Ends().size() == 2)
        AddLine(ScanLineStyle(FColors), Record.Ends()[0].Position, Record.Ends()[1].Position);
    // Lines whose values differ have different texts.
    std::set<double> Values;
    for (const TScanPoint& Crossing : Record.Crossings())
        Values.insert(Crossing.Value);
    // The smallest gap between different values: 10, 10, 12 and 15 give 2. The set drops
    // duplicates, so the gap is never 0; with fewer than two different values it stays infinite.
    double Step = INFINITY;
    // The end is tested first because std::next must not be applied to the end of an empty set.
    for (auto Value = Values.begin(); Value != Values.end() && std::next(Value) != Values.end(); ++Value)
        Step = std::min(Step, *std::next(Value) - *Value);
    std::vector<TSvkPoint> Labelled;
    for (const TScanPoint& End : Record.Ends()) {
        // An end that is neither the minimum nor the maximum gets no mark, though the line still
        // runs to it.
        if (End.ID != TScanPoint::MinimumID && End.ID != TScanPoint::MaximumID)
            continue;
        AddMark(Record, End,
                End.ID == TScanPoint::MinimumID ? TranslateText(QStringLiteral("Min"))
                                                : TranslateText(QStringLiteral("Max")),
                Symbol, Frame);
        Labelled.push_back(End.Position);
    }
    // Where lines are dense, only some have a text: letters on top of each other say nothing.
    constexpr double LineHeight = 16; // pixels
    // In 2D the spacing is a line height in model units: at a pixel ratio of 2 and 0.01 units per
    // pixel it is 16 * 2 * 0.01 = 0.32.
    const double Spacing = Frame.Is3D ? 3 * Symbol : LineHeight * Frame.PixelRatio * Frame.UnitsPerPixel;
    for (const TScanPoint& Crossing : Record.Crossings()) {
        const bool HasRoom = std::ranges::none_of(Labelled, [&](const TSvkPoint& Other) {
            return TSvkPoint::Distance(Other, Crossing.Position) < Spacing;
        });
        if (HasRoom)
            Labelled.push_back(Crossing.Position);
        // A crossing without room still gets its sphere, because AddMark treats an empty text as a
        // mark without a label. The smaller radius sets crossings apart from the extremes.
        AddMark(Record, Crossing,
                !HasRoom ? QString()
                : Record.ScanlineLabel
                    ? LettersOf(Crossing.ID)
                    : FormatSignificant(PlaceDigits(Crossing.Value, 1000 * Step, 3), Crossing.Value),
                0.7 * Symbol, Frame);
    }
}

// Adds the sphere in any case and then places the text: in 3D position mode at the end of a leader
// along the normal, otherwise at the point itself.
void TPlotRecScanlineRenderer::AddMark(const TPlotRecScanline& Record, const TScanPoint& Point,
                                       const QString& Text, double Radius, const TFrame& Frame)
{
    const TShapeStyle Style = ScanLineStyle(FColors);
    const double Symbol = Frame.SymbolDrawFactor;
    AddShape(Style, UnitSphere(Precision()), Point.Position, 2 * Radius);
    if (Text.isEmpty())
        return;
    if (Frame.Is3D && Record.ScanLineType == sltPosition) {
        // A two-sided record gets a second leader and label on the opposite side, so that the text
        // can be read from behind.
        for (const int Side : {1, -1})
            if (Side == 1 || Record.IsTwoSided) {
                const TSvkPoint End = Point.Position + Side * 5 * Symbol * Point.Normal;
                AddLine(Style.BlackLines(), Point.Position, End);
                AddLabel(End, Text, Qt::AlignCenter, FColors);
            }
        return;
    }
    TLabel& Label = Frame.Is3D ? AddLabel(Point.Position, Text, Qt::AlignCenter, FColors)
                               : AddLabel(Point.Position + TSvkPoint{Symbol, 0, 0}, Text,
                                          Qt::AlignLeft | Qt::AlignBottom, FColors);
    // In 3D this label sits at the centre of its sphere, whose surface would hide it in a depth
    // test.
    Label.HasBox = false;
    Label.TestsDepth = false;
}

// The corner view is renewed before the base decides whether to rebuild, because existing batches
// and labels refer to it and must turn even when the result is false.
bool TPlotRecModelAxis3DRenderer::FollowCamera(const TFrame& Frame)
{
    constexpr double Pixels = 150, Distance = 50, FieldOfView = 35 * std::numbers::pi / 180;
    FCornerView = Frame.View;
    // Keeps the rotation but replaces the translation, so the origin of the axes stays 50 in front
    // of the camera however the model is moved. The depth range of 30 to 70 leaves 20 on either
    // side, enough for arrows that end at 10 and letters at 12.
    for (int Row = 0; Row < 3; ++Row)
        FCornerView.ModelView.At(Row, 3) = Row == 2 ? -Distance : 0;
    // Maps the whole viewport to the square in the corner.
    const double Side = std::round(Pixels * Frame.PixelRatio);
    // A side of 150 in a viewport 1500 wide and 600 high gives 0.1 and 0.25. The square then
    // covers 0.8 to 1 in X and -1 to -0.5 in Y, the lower right corner.
    const double Width = Side / Frame.View.Width, Height = Side / Frame.View.Height;
    TMatrix4 Corner = TMatrix4::Translation({1 - Width, Height - 1, 0});
    Corner.At(0, 0) = Width;
    Corner.At(1, 1) = Height;
    FCornerView.Projection = Corner * TMatrix4::Perspective(FieldOfView, 1, 30, 70);

    if (!TShapeRenderer::FollowCamera(Frame))
        return false;
    // A rebuild makes new batches that know nothing of the corner view, so they are given it here;
    // the labels get theirs in AddRecord.
    for (TBatch& Batch : FBatches)
        Batch.OwnView = &FCornerView;
    return true;
}

void TPlotRecModelAxis3DRenderer::AddRecord(const TPlotRec3DModelAxis&, const TFrame&)
{
    struct TAxis
    {
        TSvkPoint Direction;
        int ColorIndex;
        char16_t Letter;
    };
    constexpr TAxis Axes[] = {
        {{1, 0, 0}, clAxes1, u'X'}, {{0, 1, 0}, clAxes2, u'Y'}, {{0, 0, 1}, clAxes3, u'Z'}};
    constexpr int Sides = 16;
    for (const auto& [Direction, ColorIndex, Letter] : Axes) {
        // Without depth tests or writes the model's depth neither hides the axes nor is changed by
        // them.
        const TShapeStyle Style{
            {.TestsDepth = false, .WritesDepth = false}, {rqLower, rqNormal, rqBetter}, FColors(ColorIndex)};
        // The shaft runs to 8 and the cone starts at 7.5, so the overlap leaves no gap between
        // them.
        AddAlong(Style, UnitCylinder(Sides), {}, 8 * Direction, 0.175);
        AddAlong(Style, UnitCone(Sides), 7.5 * Direction, 10 * Direction, 0.7);
        TLabel& Label = AddLabel(12 * Direction, QChar(Letter), Qt::AlignCenter, FColors);
        Label.Passes = Style.Passes;
        Label.TestsDepth = false;
        Label.OwnView = &FCornerView;
        Label.Font.Bold = false;
        Label.ModelSize = 3;
        Label.HasBox = false;
    }
}
