/*
 * Divides a world range into round steps and paints them as a base line with ticks and numbers. A
 * horizontal pass stores the step and its subdivision in the object, and a vertical pass reuses
 * them. Ticks turns them into pixel distances, from which the two paint methods draw the ticks,
 * but only those labels that have room.
 */
#include "visualization/drawers/RulerDrawer.h"

#include "core/text/LocalNumber.h"
#include "core/text/MarkupText.h"
#include "visualization/drawers/PanelPainting.h"

#include <cmath>

void TRulerDrawer::SetParameters(TDir Direction, double WorldMin, double WorldMax)
{
    FDirection = Direction;
    FWorldMin = WorldMin;
    FWorldMax = WorldMax;
}

void TRulerDrawer::DrawToCanvas(QPainter& Painter, const QRect& Frame)
{
    // Written as a negation so that NaN bounds are refused too; the difference also overflows to
    // infinity for huge bounds of opposite sign.
    if (Frame.isEmpty() || !(FWorldMax > FWorldMin) || !std::isfinite(FWorldMax - FWorldMin))
        return;
    const TPanelPainter Panel(Painter, Frame);
    if (FDirection == rHorz)
        ComputeStep(Panel, Frame.width());
    // The step is still 0 when a vertical ruler comes before any horizontal one, and nothing is
    // painted.
    if (FWorldStep > 0)
        FDirection == rHorz ? PaintHorizontal(Panel, Frame) : PaintVertical(Panel, Frame);
}

double TRulerDrawer::NiceStep(int LabelCount, double WorldMax, double WorldMin)
{
    const double Range = std::abs(WorldMax - WorldMin);
    if (Range < 1e-20)
        return -1;
    // The loop takes the largest listed step that gives at least LabelCount intervals. For a range
    // of 70 and 10 labels Unit is 10 and Units 7; 0.8 gives only 9 intervals, 0.5 gives 14, so the
    // step is 5.
    const double Unit = std::pow(10.0, std::nearbyint(std::log10(Range)) - 1);
    const double Units = std::nearbyint(Range / Unit);
    for (const double Step : {8.0, 5.0, 4.0, 3.0, 2.5, 2.0, 1.0, 0.8, 0.5, 0.4, 0.3, 0.25, 0.2, 0.1})
        if (std::nearbyint(Units / Step) >= LabelCount)
            return Step * Unit;
    return 0.05 * Unit;
}

void TRulerDrawer::ComputeStep(const TPanelPainter& Panel, int Length)
{
    const double Factor = Length / (FWorldMax - FWorldMin);
    // The room between labels: that of the step with 8 decimals, or more for coordinates far from the origin.
    const auto NeededSpacing = [&](double Step) {
        const auto LabelWidth = [&](double Value) {
            return Panel.TextWidth(FormatFixed(Value, LabelDecimals(Step)) + "  ");
        };
        return std::max(
            {Panel.TextWidth(FormatFixed(Step, 8)), LabelWidth(FWorldMin), LabelWidth(FWorldMax)});
    };
    int Count = RoundToPixel(double(Length) / std::max(1, Panel.TextWidth("XX.XXX")));
    FWorldStep = NiceStep(Count, FWorldMax, FWorldMin);
    if (FWorldStep <= 0)
        return;
    // The first count assumes short labels. Asking for fewer of them widens the step until its
    // longest label fits, or a count of one is reached.
    while (Count > 1 && RoundToPixel(FWorldStep * Factor) < NeededSpacing(FWorldStep))
        FWorldStep = NiceStep(--Count, FWorldMax, FWorldMin);

    const int Digit = RoundToPixel(FWorldStep / std::pow(10.0, std::trunc(std::log10(FWorldStep))));
    // A step of 30 is split into 6 parts of 5, one of 40 into 8 of 5. The counts are even, so that
    // Ticks finds a middle one.
    FInterval = Digit == 3 ? 6 : Digit == 4 || Digit == 8 ? 8 : 10;
}

std::vector<TRulerDrawer::TTick> TRulerDrawer::Ticks(int Length) const
{
    const double Range = FWorldMax - FWorldMin, SubStep = FWorldStep / FInterval;
    // More ticks than pixels: the vertical range has nothing to do with the horizontal one.
    if (Range / SubStep > Length)
        return {};

    std::vector<TTick> Result;
    // Starting at a multiple of the step puts the major ticks on round values. From 3 to 17 with
    // step 5 and 10 parts, Start is 0 and indices 0 to 5 fall before the range; over 140 pixels
    // the value 5 lands at 20.
    const double Start = std::floor(FWorldMin / FWorldStep) * FWorldStep;
    const int Decimals = LabelDecimals(FWorldStep);
    for (int Index = 0; Index <= Range / SubStep + FInterval; ++Index) {
        // Multiplied rather than added up, so that rounding errors do not accumulate.
        const double Value = Start + Index * SubStep;
        const int Distance = RoundToPixel((Value - FWorldMin) / Range * Length);
        if (Distance < 0 || Distance > Length)
            continue;
        if (Index % FInterval == 0)
            Result.push_back({TTickKind::Major, Distance, FormatFixed(Value, Decimals)});
        else
            Result.push_back(
                {Index % FInterval == FInterval / 2 ? TTickKind::Medium : TTickKind::Minor, Distance, {}});
    }
    return Result;
}

void TRulerDrawer::PaintHorizontal(const TPanelPainter& Panel, const QRect& Frame) const
{
    const int Height = Frame.height(), Base = Frame.top() + RoundToPixel(0.8 * Height);
    Panel.HorizontalLine(Frame.left(), Frame.right(), Base, Panel.TextColor());
    // The ticks come in rising order, so the right end of the last label is all that the next one
    // has to clear.
    int FreeFrom = Frame.left();
    for (const TTick& Tick : Ticks(Frame.width())) {
        const int X = Frame.left() + Tick.Distance;
        const int Size = Height / (Tick.Kind == TTickKind::Major    ? 4
                                   : Tick.Kind == TTickKind::Medium ? 5
                                                                    : 8);
        Panel.VerticalLine(X, Base - Size, Base, Panel.TextColor());
        // Half a number would be a wrong number.
        const int HalfWidth = (Panel.TextWidth(Tick.Label) + 1) / 2;
        if (Tick.Kind == TTickKind::Major && X - HalfWidth >= FreeFrom && X + HalfWidth <= Frame.right()) {
            DrawMarkupText(Panel.Painter(), QPoint(X, Base - 3 * Height / 4), Tick.Label, maCenterX, 0,
                           mmPlain);
            FreeFrom = X + HalfWidth;
        }
    }
}

void TRulerDrawer::PaintVertical(const TPanelPainter& Panel, const QRect& Frame) const
{
    const int Width = Frame.width(), Base = Frame.left() + RoundToPixel(0.8 * Width);
    Panel.VerticalLine(Base, Frame.top(), Frame.bottom(), Panel.TextColor());
    const std::vector<TTick> AllTicks = Ticks(Frame.height());

    // Labels stand on their ticks. Wide ones move towards the base line; if that is not enough, all are
    // rotated.
    int Widest = 0;
    for (const TTick& Tick : AllTicks)
        Widest = std::max(Widest, Panel.TextWidth(Tick.Label));
    // In a frame 70 wide at scale 1 the base is at 56 and labels end at 39. Wider ones push that
    // edge up to 46, which leaves room for 45 pixels of text; beyond that they are rotated.
    const int LabelRight = std::max(Base - Width / 4, Frame.left() + Panel.Pixels(1) + Widest);
    const bool IsRotated = LabelRight > Base - Width / 8 - Panel.Pixels(2);
    const int Extent = IsRotated ? Widest : Panel.TextHeight();

    const int Bottom = Frame.top() + Frame.height();
    int FreeAbove = Bottom;
    for (const TTick& Tick : AllTicks) {
        const int Y = Bottom - Tick.Distance;
        const int Size = Width / (Tick.Kind == TTickKind::Major ? 3 : Tick.Kind == TTickKind::Medium ? 5 : 8);
        Panel.HorizontalLine(Base - Size, Base, Y, Panel.TextColor());
        const int LabelBottom = IsRotated ? Y + Extent / 2 : Y;
        if (Tick.Kind != TTickKind::Major || LabelBottom > FreeAbove || LabelBottom - Extent < Frame.top())
            continue;
        FreeAbove = LabelBottom - Extent;
        if (IsRotated)
            DrawMarkupText(Panel.Painter(), QPoint(Base - Size - Panel.Pixels(2) - Panel.TextHeight() / 2, Y),
                           Tick.Label, maCenter, 90, mmPlain);
        else
            DrawMarkupText(Panel.Painter(), QPoint(LabelRight, FreeAbove), Tick.Label, maRight, 0, mmPlain);
    }
}
