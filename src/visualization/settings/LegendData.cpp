/*
 * Turns the settings of a legend and the extremes of the shown values into a range, a list of
 * coloured intervals and a colour for a value. Setters store a setting and, if it differs, run
 * Rebuild, which settles FRange and then fills the interval array; lookups such as GetValueColor
 * read that result. The order inside Rebuild matters, because bounds and colours are derived from
 * FRange and from the size of the array.
 */
#include "visualization/settings/LegendData.h"

#include "core/math/Uniform.h"
#include "core/text/Xml.h"
#include "platform/SettingsStore.h"
#include "visualization/settings/LegendRange.h"
#include "visualization/settings/ViewSettingsGroups.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr int StandardNumberIntervals = 20;
constexpr double MinLogScale = 0.1, MaxLogScale = 10;
constexpr double MinUnitFactor = 1e-30;
// Visible against the colours of each mode: white, red, yellow, blue, red.
constexpr TColor DefaultIsoColors[TLegendData::NrColorModes] = {0xFFFFFF, 0x0000FF, 0x00FFFF, 0xFF0000,
                                                                0x0000FF};

int ReadDefaultNumberIntervals()
{
    return CheckedInteger(TSettingsStore::User().ReadString(ViewSettingsGroup, "LegendInterval"),
                          StandardNumberIntervals, 5, TLegendData::MaxNumberIntervals);
}

// Packs red into the lowest byte. The colour formulas may overshoot, as Rainbow does with 510, so
// the clamp is part of them.
TColor RoundedColor(double Red, double Green, double Blue)
{
    const auto Byte = [](double Value) {
        return static_cast<int>(std::clamp(std::nearbyint(Value), 0.0, 255.0));
    };
    return Byte(Red) | Byte(Green) << 8 | Byte(Blue) << 16;
}

} // namespace

TLegendData::TLegendData() : FDefaultNumberIntervals(ReadDefaultNumberIntervals())
{
    ResetSettings();
}

// ---- Quantity and values ----

void TLegendData::ResetSettings()
{
    FDisplayed.reset();
    FTyped.reset();
    FIsoValue.reset();
    IsoColor = DefaultIsoColors[FColorMode];
    Rebuild();
}

void TLegendData::SetQuantity(const TLegendQuantity& Quantity)
{
    // The values must be converted while FQuantity still holds the unit they are in; SetAndRebuild
    // replaces it at the end.
    const TUnitConversion OldUnit = FQuantity.Unit;
    if (OldUnit != Quantity.Unit) {
        const auto Convert = [&](auto&... Values) {
            ((Values = Quantity.Unit(OldUnit.Inverse(Values))), ...);
        };
        if (FDisplayed) {
            Convert(FDisplayed->Min, FDisplayed->Max);
            // A round-off is a difference, so the offset of the unit does not apply: from °C to
            // °F, 0.01 becomes 0.018.
            FDisplayed->RoundOff *= Quantity.Unit.Factor / OldUnit.Factor;
        }
        if (FTyped)
            Convert(FTyped->Min, FTyped->Max);
        if (FIsoValue)
            Convert(*FIsoValue);
    }
    SetAndRebuild(FQuantity, Quantity);
}

void TLegendData::SetDisplayedRange(double MinValue, double MaxValue, double RoundOff)
{
    std::optional<TExtremes> Displayed;
    // Equal ends are kept, as a constant field. NaN fails the comparison, and an infinite or
    // overflowing span fails the second test; the legend then has no displayed values.
    if (MinValue <= MaxValue && std::isfinite(MaxValue - MinValue))
        Displayed = {MinValue, MaxValue, RoundOff};
    SetAndRebuild(FDisplayed, Displayed);
}

// ---- Range ----

void TLegendData::SetAutomatic()
{
    SetAndRebuild(FTyped, {});
}

void TLegendData::SetManual(double MinValue, double MaxValue, int NumberIntervals)
{
    // Negated as a whole so that NaN is refused too. The earlier setting then stays.
    if (!(MinValue < MaxValue && std::isfinite(MaxValue - MinValue)))
        return;
    const bool IsUsable = NumberIntervals >= 1 && NumberIntervals <= MaxNumberIntervals;
    SetAndRebuild(FTyped, std::optional(TRange{MinValue, MaxValue,
                                               IsUsable ? NumberIntervals : FDefaultNumberIntervals}));
}

void TLegendData::SetIsoValue(double Value)
{
    SetAndRebuild(FIsoValue, std::optional(Value));
}

// Of the displayed values.
TLegendData::TRange TLegendData::AutomaticRange() const
{
    // FDisplayed must be set, which Rebuild checks. Values 1 .. 99 with 20 default intervals widen
    // to 0.902 .. 99.098, and RoundRange makes that 0 .. 100 in steps of 5.
    double Min = FDisplayed->Min, Max = FDisplayed->Max;
    const bool IsSingle = HasSingleValue();
    double Margin = (Max - Min) * 0.001;
    if (IsSingle) {
        // A constant field needs a range of some width: 100 gives 80 .. 120, and a value within
        // the round-off of zero gets 1 on either side.
        const double Size = std::max(std::abs(Min), std::abs(Max));
        Margin = Size > FDisplayed->RoundOff ? 0.2 * Size : 1;
    }
    Min -= Margin;
    Max += Margin;

    std::optional<double> Lower = FQuantity.LowerBound, Upper = FQuantity.UpperBound;
    // Without this, a lower bound of 0 with values -5 .. -1 would put the minimum above the
    // maximum, which RoundRange does not accept.
    if (!(Lower.value_or(Min) < Upper.value_or(Max))) // values that are not supposed to exist
        Lower = Upper = {};
    Min = Lower.value_or(Min);
    Max = Upper.value_or(Max);
    if (!IsSingle) {
        const TLegendRange Rounded = RoundRange(Min, Max, FDefaultNumberIntervals, Lower, Upper);
        const bool IsUsable = Rounded.Count > 0 && Rounded.Count < 250;
        return {Rounded.Min, Rounded.Max, IsUsable ? Rounded.Count : FDefaultNumberIntervals};
    }
    return {Min, Max, FDefaultNumberIntervals};
}

bool TLegendData::HasValidRange(bool AllowSingleValue) const
{
    return FRange && (AllowSingleValue || !HasSingleValue());
}

bool TLegendData::HasSingleValue() const
{
    return FDisplayed && IsUniform(FDisplayed->Min, FDisplayed->Max, FDisplayed->RoundOff);
}

bool TLegendData::Up() const
{
    if (FQuantity.IsTemperature)
        return true;
    // The typed range decides even when a logarithmic legend spans the displayed values instead.
    // -100 .. 20 gives false, 20 .. 100 gives true.
    const std::optional<TRange>& Range = FTyped ? FTyped : FRange;
    constexpr double RelativeRoundOff = 1e-9; // -0.1 .. 0.1 has one direction in all units
    return !Range || std::abs(Range->Min) <= std::abs(Range->Max) * (1 + RelativeRoundOff);
}

int TLegendData::GetUnitExponent() const
{
    const double Magnitude = std::max(std::abs(MinValue()), std::abs(MaxValue()));
    if (!std::isfinite(Magnitude) || Magnitude < 1e-30)
        return 0;
    // The integer division below leaves a multiple of 3: 250000 gives 3 and is labelled 250; 0.02
    // gives -3 and is labelled 20.
    const double Log = std::log10(Magnitude);
    // Changes a little below the power of ten: 9977 is labelled 9.98.
    const int Exponent = static_cast<int>(std::abs(Log) - 0.9989999) / 3 * 3;
    return Log < 0 ? -Exponent - 3 : Exponent;
}

double TLegendData::GetPostionValue(double Position) const
{
    return std::lerp(MinValue(), MaxValue(), std::clamp(Position, 0.0, 1.0));
}

// ---- Intervals ----

int TLegendData::ChosenNumberIntervals() const
{
    return FTyped ? FTyped->Intervals : FIsGradient ? FDefaultNumberIntervals : NumberIntervals();
}

void TLegendData::SetLogScale(double Value)
{
    // NaN would differ even from itself and spoil the bounds. The positive lower limit keeps the
    // divisor in IntervalBound, 10^LogScale - 1, from being zero.
    if (!std::isnan(Value))
        SetAndRebuild(FLogScale, std::clamp(Value, MinLogScale, MaxLogScale));
}

// The first and last bound are exactly the ends of the range: the extreme values must get a colour.
double TLegendData::IntervalBound(int Index) const
{
    const int Count = NumberIntervals();
    if (Index == 0)
        return MinValue();
    if (Index == Count)
        return MaxValue();
    const double Span = MaxValue() - MinValue();
    if (!FLogarithmic)
        return MinValue() + Span * Index / Count;
    // The part of the span that a number of intervals takes up. With 0 .. 99, two intervals and 2
    // decades, Share(1) is 9 / 99, so the middle bound is 9, or 90 with FInverseLog, which
    // measures from the top.
    const auto Share = [&](int Intervals) {
        return (std::pow(10.0, FLogScale * Intervals / Count) - 1) / (std::pow(10.0, FLogScale) - 1);
    };
    return FInverseLog ? MaxValue() - Span * Share(Count - Index) : MinValue() + Span * Share(Index);
}

double TLegendData::SmallestInterval() const
{
    // Widths are equal or grow steadily towards one end, so the narrowest interval is the first or
    // the last.
    const int Last = NumberIntervals() - 1;
    return std::min(IntervalBound(1) - IntervalBound(0), IntervalBound(Last + 1) - IntervalBound(Last));
}

void TLegendData::Rebuild()
{
    Changed = true;
    FRange = FTyped;
    if (FDisplayed && !FTyped)
        FRange = AutomaticRange();
    // Takes the extremes unrounded and keeps just the number of intervals from the range found
    // above, which exists whenever FDisplayed does. A single value is left out because its span
    // could be zero.
    if (FDisplayed && FLogarithmic && !HasSingleValue())
        FRange = {FDisplayed->Min, FDisplayed->Max, FRange->Intervals};
    BuildIntervals(FIsGradient ? MaxNumberIntervals : FRange ? FRange->Intervals : FDefaultNumberIntervals);
}

// Builders index the array by NumberIntervals, so it has that size without a range, too.
void TLegendData::BuildIntervals(int Count)
{
    // Must come before IntervalBound and MakeLegendColor, which take the count from the size of
    // the array.
    FContourIntervalArray.assign(Count, {});
    if (!FRange)
        return;
    // A constant field would lie on a bound, where rounding errors would give it two colours.
    double Shift = 0;
    if (HasSingleValue()) {
        const double Size = std::max(std::abs(FDisplayed->Min), std::abs(FDisplayed->Max));
        // Bounds move down, so the value falls in the upper interval: a constant 100 with bounds 2
        // apart and no round-off gets a shift of 2e-7. The cap of 1% keeps the intervals in order.
        Shift = std::min(0.01 * SmallestInterval(), std::max(FDisplayed->RoundOff, 2e-9 * Size));
    } else if (FDisplayed && FQuantity.IsTemperature) {
        // Deep ground keeps a round temperature, such as 10 °C, but for errors of interpolation.
        Shift = -std::min(0.01 * SmallestInterval(), 1e-4 * (FDisplayed->Max - FDisplayed->Min));
    }
    // A negative shift moves the bounds up, so a round temperature on a bound belongs to the lower
    // interval. The outer ends are not shifted, or an extreme value could drop out.
    for (int Index = 0; Index < Count; ++Index) {
        const double Low = IntervalBound(Index), Next = IntervalBound(Index + 1);
        const double High = FZebra ? (Low + Next) / 2 : Next;
        FContourIntervalArray[Index] = {Index > 0 ? Low - Shift : Low,
                                        Index < Count - 1 ? High - Shift : High, MakeLegendColor(Index, 0)};
    }
}

const TContourInterval* TLegendData::FindInterval(double Value) const
{
    // Finds the first interval that starts above Value and steps back by one, so the lower bounds
    // must ascend. The pointer holds until the next Rebuild.
    const auto Above = std::ranges::upper_bound(FContourIntervalArray, Value, {}, &TContourInterval::Low);
    if (Above == FContourIntervalArray.begin())
        return nullptr;
    const TContourInterval& Interval = Above[-1];
    return Value <= Interval.High ? &Interval : nullptr;
}

bool TLegendData::InRange(double Value) const
{
    return HasValidRange(false) && FindInterval(Value);
}

// ---- Colours ----

void TLegendData::SetColorMode(int Value)
{
    // The colour tables are indexed by the mode, so numbers outside them are refused. An unchanged
    // mode leaves a chosen IsoColor alone.
    if (Value == FColorMode || Value < 0 || Value >= NrColorModes)
        return;
    IsoColor = DefaultIsoColors[Value];
    SetAndRebuild(FColorMode, Value);
}

void TLegendData::SetIsGrayScale(bool Value)
{
    if (Value == FLegendIsGrayScale)
        return;
    FLegendIsGrayScale = Value;
    SetColorMode(Value ? Gray : Rainbow);
}

TColor TLegendData::GetValueColor(double Value, TColor DefaultColor) const
{
    const TContourInterval* Interval = FRange ? FindInterval(Value) : nullptr;
    return Interval ? Interval->Color : DefaultColor;
}

TColor TLegendData::MakeLegendColor(int Index, TColor DefaultColor) const
{
    const int Count = NumberIntervals(), Last = Count - 1;
    const int Rank = std::min(Up() ? Index : Last - Index, Count);
    if (Rank < 0)
        return DefaultColor;
    // Last is 0 here and would be a divisor below.
    if (Count == 1) {
        constexpr TColor SingleColors[NrColorModes] = {0x00FF00, 0x282828, 0x0000FF, 0, 0};
        return SingleColors[FColorMode];
    }

    const double Share = static_cast<double>(Rank) / Last;
    const auto Ramp = [&](double Exponent) { return std::pow(Share, Exponent) * 255; };
    switch (FColorMode) {
    case Rainbow: {
        // With 5 intervals, rank 0 gives blue 255 alone, rank 2 gives 128, 255, 128 and rank 4
        // gives red 255 alone.
        const double Cosine = std::cos(std::numbers::pi * Share);
        const double Green = 3.0 * (Rank < Count / 2 ? Rank : Last - Rank) / Last * 255;
        return RoundedColor((Cosine - 1) * (Cosine - 1) * 127.5, Green, (Cosine + 1) * (Cosine + 1) * 127.5);
    }
    case Gray: { // never reversed
        const double Level = 215.0 / Last * Index + 40;
        return RoundedColor(Level, Level, Level);
    }
    case RedToGreen: {
        const double Green = std::nearbyint(Rank * 255.0 / Last);
        return RoundedColor(255 - Green, Green, 0);
    }
    case RedYellow:
        return RoundedColor(Ramp(0.3), Ramp(0.77), Ramp(2.3));
    default:
        return RoundedColor(Ramp(3), Ramp(0.47), Ramp(0.23));
    }
}

// ---- XML ----

void TLegendData::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeStartElement("LegendData");
    WriteXmlBoolean(Writer, "AutoScale", AutoScale());
    if (FTyped) {
        WriteXmlNumber(Writer, "Max", FTyped->Max);
        WriteXmlNumber(Writer, "Min", FTyped->Min);
    }
    WriteXmlInteger(Writer, "NumberIntervals", ChosenNumberIntervals());
    WriteXmlBoolean(Writer, "GrayScaled", FLegendIsGrayScale);
    WriteXmlBoolean(Writer, "Gradient", FIsGradient);
    WriteXmlBoolean(Writer, "Zebra", FZebra);
    WriteXmlInteger(Writer, "ColorMode", FColorMode);
    WriteXmlBoolean(Writer, "Logarithmic", FLogarithmic);
    WriteXmlBoolean(Writer, "InverseLog", FInverseLog);
    WriteXmlNumber(Writer, "LogScale", FLogScale);
    WriteXmlNumber(Writer, "IsoValue", IsoValue());
    WriteXmlInteger(Writer, "Isocolor", IsoColor);
    WriteXmlNumber(Writer, "UnitFactor", FQuantity.Unit.Factor);
    WriteXmlNumber(Writer, "UnitOffset", FQuantity.Unit.Offset);
    Writer.writeEndElement();
}

void TLegendData::LoadFromXML(const TXmlNode& Root)
{
    const TXmlNode Node = Root.FindNode(u"LegendData");
    if (!Node)
        return;
    // Values in the element are in its own unit. That unit stands in FQuantity while they are
    // read, and SetQuantity at the end converts them to the unit of the view.
    const TLegendQuantity Quantity = FQuantity;
    FQuantity.Unit.Factor = Node.Number(u"UnitFactor", Quantity.ProjectUnit.Factor, MinUnitFactor);
    FQuantity.Unit.Offset = Node.Number(u"UnitOffset", Quantity.ProjectUnit.Offset);
    FIsGradient = Node.Boolean(u"Gradient", FIsGradient);
    const bool IsAutomatic = Node.Boolean(u"AutoScale", AutoScale());
    FTyped.reset();
    if (!IsAutomatic) { // an unusable range is no range
        const int Intervals = Node.Integer(u"NumberIntervals", FDefaultNumberIntervals);
        const bool IsThatOfGradient = FIsGradient && Intervals == MaxNumberIntervals; // nobody typed it
        // Missing ends become +infinity and -infinity, which SetManual refuses, so the legend
        // stays automatic.
        SetManual(Node.Number(u"Min", INFINITY), Node.Number(u"Max", -INFINITY),
                  IsThatOfGradient ? StandardNumberIntervals : Intervals);
    }
    if (const double Iso = Node.Number(u"IsoValue", NAN); !std::isnan(Iso))
        FIsoValue = Iso == FQuantity.IsoValue ? std::nullopt : std::optional(Iso);
    // Comes before ColorMode because it sets a mode itself; a stored ColorMode then prevails.
    SetIsGrayScale(Node.Boolean(u"GrayScaled", FLegendIsGrayScale));
    FZebra = Node.Boolean(u"Zebra", FZebra);
    SetColorMode(Node.Integer(u"ColorMode", FColorMode, 0, NrColorModes - 1));
    FLogarithmic = Node.Boolean(u"Logarithmic", false);
    FInverseLog = Node.Boolean(u"InverseLog", false);
    FLogScale = Node.Number(u"LogScale", FLogScale, MinLogScale, MaxLogScale);
    IsoColor = Node.Integer(u"IsoColor", IsoColor, 0, 0xFFFFFF);
    SetQuantity(Quantity);
    // Fields assigned directly above have not gone through SetAndRebuild, and SetQuantity does not
    // rebuild if the quantity is unchanged.
    Rebuild();
}
