/*
 * Paints a legend into a frame, in a layout chosen by the legend mode: colour bar, lettered list,
 * swatch list or length scale. The setters only store their arguments; DrawToCanvas then builds a
 * TCanvas, which splits the frame into a unit line and a bar area, and passes it to the method for
 * the layout. That method gathers its labels with their heights and leaves them to
 * TCanvas::PaintLabels, which shrinks the font to the width and drops overlaps. Drawing on screen
 * also records the bar area, which PosToValue needs to turn a height back into a value.
 */
#include "visualization/drawers/LegendDrawer.h"

#include "core/text/LocalNumber.h"
#include "core/text/MarkupText.h"
#include "core/text/NumberText.h"
#include "visualization/drawers/PanelPainting.h"
#include "visualization/settings/LegendRange.h"
#include "visualization/settings/ScaleFactorManager.h"

#include <cmath>

namespace {

constexpr double LabelSpacing = 1.8; // in text heights
constexpr int LabelGap = 4;          // pixels
constexpr int LetterCount = 27;      // contour lines get at most this many different letters

// Labels are gathered before they are painted, because their common font size and edge depend on
// the widest.
struct TLabel
{
    QString Text;
    int Y; // of its middle
};

} // namespace

// The panel with its bar area: what is left of the frame below the unit line and inside the margins.
class TLegendDrawer::TCanvas : public TPanelPainter
{
public:
    // The sample text has a superscript and a subscript, so the title strip has room for a unit
    // with both. The area starts 12 pixels in but keeps the full frame width, so it reaches past
    // the frame on the right; text is held back by RightLimit instead. In a low frame the area's
    // height can be zero or less, which DrawToCanvas checks.
    TCanvas(QPainter& Painter, const QRect& Frame, bool HasLock)
        : TPanelPainter(Painter, Frame), FFrame(Frame),
          FTitleHeight(RoundToPixel(1.5 * MarkupBounds("Wg^W#_g#").height())),
          Area(Frame.left() + Pixels(12), Frame.top() + FTitleHeight, Frame.width(),
               Frame.height() - FTitleHeight - Pixels(HasLock ? 40 : 10))
    {
    }

    // From fractions of the bar area; 0 is its left and its top.
    int X(double Fraction) const { return Area.left() + RoundToPixel(Area.width() * Fraction); }
    int Y(double Fraction) const { return Area.top() + RoundToPixel(Area.height() * Fraction); }

    // Which of Count evenly spaced entries get a label: every first, second, ...
    int LabelStep(int Count) const
    {
        const double Spacing = double(Area.height()) / Count;
        const int Rounded = RoundToPixel(Spacing);
        // With a height of 200, 20 entries and text 12 high, the spacing is 10 and 1.8 * 12 / 10
        // rounds up to 3: every third entry. If the spacing rounds to 0, the last term below
        // decides alone: a spacing of 0.25 gives a step of 48.
        const int Roomy = Rounded > 0 ? qCeil(LabelSpacing * TextHeight() / Rounded) : 1;
        return std::max({1, Roomy, qCeil(TextHeight() / Spacing)});
    }

    void PaintUnitLine(const QString& Text)
    {
        Painter().save();
        const int Left = FFrame.left() + Pixels(2), Right = RightLimit();
        const auto Width = [&] { return MarkupBounds(Text).width(); };
        // Measured again after each scaling, as text need not shrink exactly in proportion. Ends
        // when the text fits or ScaleFont returns false.
        while (Width() > Right - Left && ScaleFont((Right - Left) / Width())) {
        }
        // Centred on the area, but moved left if the text would pass the limit: with the middle at
        // 62, the limit at 98 and a width of 90, the centre becomes 53.
        const double Center = std::min<double>(X(0.5), Right - Width() / 2);
        DrawMarkupText(Painter(), {Center, Area.top() - FTitleHeight / 2.0}, Text, maCenter);
        Painter().restore();
    }

    // A column of numbers, clear of Left: right-aligned at Right or beyond, or left-aligned without one. A
    // label that would overlap the one before it is left out.
    void PaintLabels(const std::vector<TLabel>& Labels, int Left, std::optional<int> Right)
    {
        const auto Width = [&] {
            int Widest = 0;
            for (const TLabel& Label : Labels)
                Widest = std::max(Widest, TextWidth(Label.Text));
            return Widest;
        };
        Painter().save();
        Left += Pixels(LabelGap);
        while (Left + Width() > RightLimit() && ScaleFont(double(RightLimit() - Left) / Width())) {
        }
        // The edge gives way to the right if the widest label would run into Left: with Left at
        // 50, Right at 80 and a width of 40 it becomes 90.
        const int Edge = Right ? std::max(*Right, Left + Width()) : Left;
        // The last label painted, not the last in the list, so the order of the list decides which
        // labels survive. With text 12 high and labels at 100, 92 and 88, the second is dropped
        // and the third painted.
        std::optional<int> LastY;
        for (const TLabel& Label : Labels)
            if (!LastY || std::abs(Label.Y - *LastY) >= TextHeight() - 1) {
                DrawMarkupText(Painter(), QPoint(Edge, Label.Y), Label.Text,
                               Right ? maRightCenterY : maCenterY, 0, mmPlain);
                LastY = Label.Y;
            }
        Painter().restore();
    }

private:
    int RightLimit() const { return FFrame.left() + FFrame.width() - Pixels(2); }

    const QRect FFrame;
    const int FTitleHeight;

public:
    // Must stay declared after FTitleHeight: members are initialised in order of declaration, and
    // this one is computed from it.
    const QRect Area;
};

void TLegendDrawer::SetLegendParameters(const QString& DisplayUnit, int UnitPower, TLegendMode LegendMode,
                                        const TLegendData& LegendData, bool ShowLock)
{
    FDisplayUnit = DisplayUnit;
    FUnitPower = UnitPower;
    FLegendMode = LegendMode;
    FLegendData = LegendData;
    FShowLock = ShowLock;
}

void TLegendDrawer::SetLengthScaleParameters(TScaleGroup ScaleGroup, const TScaleFactorManager& ScaleFactors,
                                             double ScreenToWorldFactor)
{
    FScaleGroup = ScaleGroup;
    FScaleFactors = &ScaleFactors;
    FScreenToWorldFactor = ScreenToWorldFactor;
}

void TLegendDrawer::DrawToCanvas(QPainter& Painter, const QRect& LegendFrame, bool OnScreen)
{
    TCanvas Canvas(Painter, LegendFrame, OnScreen && FShowLock);
    const bool IsEmpty = !FLegendData.HasValidRange(true) || FUnitPower >= 100 || Canvas.Area.height() <= 0;
    // An empty legend clears the recorded area, so PosToValue returns nothing. Drawing elsewhere
    // than on screen leaves it as it was.
    if (OnScreen)
        FBarAreaOnScreen = IsEmpty ? QRect() : Canvas.Area;
    if (IsEmpty)
        return;
    // Branches off before the unit line, because the length scale works out a unit power of its
    // own.
    if (FLegendMode == lmDistance)
        return PaintLengthScale(Canvas);

    Canvas.PaintUnitLine(UnitLine(FDisplayUnit, FUnitPower));
    if (FLegendMode == lmLines)
        PaintLetteredList(Canvas);
    else if (FLegendMode == lmColorLines)
        PaintSwatchList(Canvas);
    else
        PaintColorBar(Canvas);
}

std::optional<double> TLegendDrawer::PosToValue(int Y) const
{
    if ((FLegendMode != lmShadingIso && FLegendMode != lmQuality) || FBarAreaOnScreen.isEmpty())
        return {};
    // Heights grow downwards and values upwards: 50 pixels below the top of a bar 200 high is
    // position 0.75.
    const double Position = 1 - double(Y - FBarAreaOnScreen.top()) / FBarAreaOnScreen.height();
    if (Position < 0 || Position > 1)
        return {};
    return FLegendData.GetPostionValue(Position);
}

QString TLegendDrawer::UnitLine(const QString& DisplayUnit, int UnitPower)
{
    // The # ends the superscript. A power of 3 without a unit gives "[*10^3#]", the space being
    // trimmed.
    const QString Power = UnitPower == 0 ? QString() : QStringLiteral("*10^%1# ").arg(UnitPower);
    const QString Text = (Power + DisplayUnit.trimmed()).trimmed();
    return Text.isEmpty() ? Text : u'[' + Text + u']';
}

QString TLegendDrawer::ValueLabel(double Value) const
{
    // The decimals follow from the smallest interval in display units, not from the value, so the
    // labels of one legend share them.
    const double Unit = std::pow(10.0, FUnitPower);
    return FormatFixed(Value / Unit, LabelDecimals(FLegendData.SmallestInterval() / Unit));
}

// Of the lower bound of an interval; one past the last is the top of the legend.
QString TLegendDrawer::BoundLabel(int Index) const
{
    return ValueLabel(FLegendData.IntervalBound(Index));
}

void TLegendDrawer::PaintColorBar(TCanvas& Canvas) const
{
    const int Count = FLegendData.NumberIntervals(), Step = Canvas.LabelStep(Count);
    const double Min = FLegendData.MinValue(), Max = FLegendData.MaxValue();
    // The maximum is at the top: in a range of 0 to 50, the value 40 lies at 0.2 of the height.
    // Divides by the range, so callers must first check that Max exceeds Min.
    const auto YOfValue = [&](double Value) { return Canvas.Y((Max - Value) / (Max - Min)); };
    const auto YOfBound = [&](int Index) {
        // Logarithmic bounds stand at the height of their value, so their intervals differ in
        // height; otherwise the intervals share the bar evenly.
        return FLegendData.Logarithmic() && Max > Min ? YOfValue(FLegendData.IntervalBound(Index))
                                                      : Canvas.Y(1 - double(Index) / Count);
    };

    const int Left = Canvas.X(0), Right = Canvas.X(0.35);
    for (int Index = 0; Index < Count; ++Index)
        Canvas.Painter().fillRect(Left, YOfBound(Index + 1), Right - Left,
                                  YOfBound(Index) - YOfBound(Index + 1),
                                  ToQColor(FLegendData.MakeLegendColor(Index, 0)));
    std::vector<TLabel> Labels;
    // There is one bound more than there are intervals. Counting starts at the bottom, so the top
    // is labelled only if Step divides Count: 10 intervals in steps of 3 label 0, 3, 6 and 9.
    for (int Index = 0; Index <= Count; Index += Step) {
        Canvas.HorizontalLine(Left, Right, YOfBound(Index), Qt::black);
        Labels.push_back({BoundLabel(Index), YOfBound(Index)});
    }
    Canvas.Outline({QPoint(Left, Canvas.Y(0)), QPoint(Right, Canvas.Y(1))}, Canvas.TextColor());

    // The iso marker sticks out beyond the bar, so the labels below must then keep clear of
    // IsoRight instead of Right.
    const bool HasIsoValue = FLegendMode != lmShading;
    const int IsoRight = Canvas.X(0.45);
    if (HasIsoValue && Max > Min && FLegendData.IsoValue() >= Min && FLegendData.IsoValue() <= Max) {
        // Outlined, because the usual iso colour is that of the paper.
        const int Width = Canvas.Pixels(3), Edge = Canvas.LineWidth();
        const QRect Marker(Left, YOfValue(FLegendData.IsoValue()) - Width / 2, IsoRight - Left, Width);
        Canvas.Painter().fillRect(Marker.adjusted(-Edge, -Edge, Edge, Edge), Qt::black);
        Canvas.Painter().fillRect(Marker, ToQColor(FLegendData.IsoColor));
    }
    Canvas.PaintLabels(Labels, HasIsoValue ? IsoRight : Right, Canvas.X(0.75));
}

void TLegendDrawer::PaintLetteredList(TCanvas& Canvas) const
{
    const int Count = FLegendData.NumberIntervals(), Height = Canvas.Area.height();
    // 60 intervals give 60 / 27 + 1 = 3 intervals per letter and 59 / 3 + 1 = 20 letters.
    const int PerLetter = Count / LetterCount + 1, Letters = (Count - 1) / PerLetter + 1;
    // Every letter of the plot, in a smaller font if need be; every second, third ... if that is no help.
    Canvas.Painter().save();
    while (Letters * Canvas.TextHeight() > Height &&
           Canvas.ScaleFont(double(Height) / (Letters * Canvas.TextHeight()))) {
    }
    // Read only after the loop, which may have changed the font.
    const int TextHeight = Canvas.TextHeight();
    // A multiple of PerLetter, so that each row begins a new letter. With 20 letters of 3
    // intervals and room for 8 rows, every third letter is listed, a step of 9 intervals.
    const int Rows = std::max(1, Height / TextHeight), Step = ((Letters - 1) / Rows + 1) * PerLetter;
    // The spacing is that of an area filled by LetterCount rows, times the letters per step, so a
    // short list stays together at the top.
    const double RowHeight = std::max<double>(TextHeight, double(Height) / LetterCount * Step / PerLetter);

    const int Left = Canvas.X(0.05), Colon = Left + Canvas.TextWidth("W");
    std::vector<TLabel> Labels;
    for (int Index = 0; Index < Count; Index += Step) {
        const int Y = Canvas.Area.top() + RoundToPixel(Index / Step * RowHeight) + TextHeight / 2;
        DrawMarkupText(Canvas.Painter(), QPoint(Left, Y), QChar(u'A' + Index / PerLetter), maCenterY, 0,
                       mmPlain);
        DrawMarkupText(Canvas.Painter(), QPoint(Colon, Y), " :", maCenterY, 0, mmPlain);
        Labels.push_back({BoundLabel(Index), Y});
    }
    // Before the restore, so that the numbers start from the same reduced font as the letters.
    Canvas.PaintLabels(Labels, Colon + Canvas.TextWidth(" : "), Canvas.X(0.5));
    Canvas.Painter().restore();
}

void TLegendDrawer::PaintSwatchList(TCanvas& Canvas) const
{
    const int Count = FLegendData.NumberIntervals(), Height = Canvas.Area.height();
    const int TextHeight = Canvas.TextHeight(), Side = RoundToPixel(0.1 * Canvas.Area.width());
    // Roomy if the entries allow it, else as tight as they need, else only some of them.
    const int Roomy = int(Height / (LabelSpacing * TextHeight));
    const int Tight = int(Height / (1.1 * std::max(Side, TextHeight)));
    // For a height of 200, text 12 high and a side of 10, Roomy is 9 and Tight 15. Then 5 entries
    // take the first 5 of 9 rows, 12 entries get 12 rows, and 30 entries share 15. Without room
    // for any row this is 0 and the loop is skipped.
    const int Rows = std::max(Roomy, std::min(Tight, Count));

    std::vector<TLabel> Labels;
    for (int Row = 0; Row < std::min(Rows, Count); ++Row) {
        // Picks entries evenly: 30 entries in 15 rows give 0, 2, 4 and so on. Unlike in the colour
        // bar, the lowest interval is at the top.
        const int Index = Rows >= Count ? Row : Row * Count / Rows;
        const QRect Swatch(Canvas.X(0.05), Canvas.Y(double(Row) / Rows), Side, Side);
        Canvas.Painter().fillRect(Swatch, ToQColor(FLegendData.MakeLegendColor(Index, 0)));
        Canvas.Outline(Swatch, Canvas.TextColor());
        Labels.push_back({BoundLabel(Index), Swatch.top() + Side / 2});
    }
    Canvas.PaintLabels(Labels, Canvas.X(0.2), Canvas.X(0.5));
}

void TLegendDrawer::PaintLengthScale(TCanvas& Canvas) const
{
    const double Factor = std::abs(FScreenToWorldFactor);
    // Uses FScaleFactors unchecked. Without them TopValue is 0, and the method returns before the
    // first call.
    const auto LengthOf = [&](double Value) {
        return RoundToPixel(FScaleFactors->ScaleValue(FScaleGroup, Value) * Factor);
    };
    const TScalingType Scaling = FScaleFactors ? FScaleFactors->GetScalingType(FScaleGroup) : stAutoScaling;
    const bool IsLogarithmic = Scaling == stLogAutoScaling || Scaling == stLogManualScaling;
    // The value whose drawn length would fill the area.
    double TopValue =
        FScaleFactors ? FScaleFactors->InvertScaleValue(FScaleGroup, Canvas.Area.height() / Factor) : 0;
    if (IsLogarithmic) // the whole area would reach to 10^60
        TopValue = std::min(TopValue, std::max(std::abs(FLegendData.MinValue()), FLegendData.MaxValue()));
    // Infinity and NaN fail this test as well.
    const bool IsUsable = TopValue >= 1e-24 && TopValue < 1e300;
    // A multiple of three: a TopValue of 60000 gives 5000 per twelfth and so a power of 3.
    const int UnitPower = IsUsable ? DecimalExponent(TopValue / 12) / 3 * 3 : 0;
    Canvas.PaintUnitLine(UnitLine(FDisplayUnit, UnitPower));
    if (!IsUsable)
        return;

    std::vector<double> Bounds; // upwards
    if (IsLogarithmic) {
        // Decades from the first power of ten not below TopValue, down to where a length rounds to
        // no pixels. For 300 these are 1000, 100, 10 and so on; one too long for the area is
        // stopped in the loop below.
        for (double Value = std::pow(10.0, std::ceil(std::log10(TopValue))); LengthOf(Value) > 0; Value /= 10)
            Bounds.insert(Bounds.begin(), Value);
    } else {
        const TLegendRange Range = RoundRange(0, TopValue, 12);
        for (int Bound = 1; Bound <= Range.Count; ++Bound)
            Bounds.push_back(Bound * Range.Width);
    }
    const int Left = Canvas.X(0), Right = Canvas.X(0.1);
    const int Step = IsLogarithmic ? 1 : Canvas.LabelStep(int(Bounds.size()));
    // Zero has no segment and is not among the bounds. In a logarithmic scale the reversal puts it
    // last, so it gives way to a decade too close to it.
    std::vector<TLabel> Labels{{"0", Canvas.Y(1)}};
    for (int Bound = 1, Below = Canvas.Y(1); Bound <= std::ssize(Bounds); ++Bound) {
        const double Value = Bounds[Bound - 1];
        const int Y = Canvas.Y(1) - LengthOf(Value);
        // The bounds ascend, so the later ones would not fit either.
        if (Y < Canvas.Area.top())
            break;
        const QRect Segment(QPoint(Left, Y), QPoint(Right, Below));
        Canvas.Painter().fillRect(Segment, Bound % 2 == 1 ? Qt::black : Qt::white);
        Canvas.Outline(Segment, Canvas.TextColor());
        if (Bound % Step == 0 && Canvas.Y(1) - Y >= Canvas.TextHeight())
            Labels.push_back({FormatGeneral(Value / std::pow(10.0, UnitPower), 6), Y});
        // The next segment starts where this one ended, which stacks them without gaps.
        Below = Y;
    }
    if (IsLogarithmic) // the largest first, because the smaller ones lie closer together
        std::ranges::reverse(Labels);
    Canvas.PaintLabels(Labels, Right + Canvas.Pixels(LabelGap), std::nullopt);
}
