#include "visualization/settings/LegendData.h"

#include "core/text/Xml.h"
#include "platform/SettingsStore.h"
#include "visualization/settings/LegendRange.h"
#include "visualization/settings/ViewSettingsGroups.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr int StandardNumberIntervals = 20;
constexpr double SingleValueTolerance = 1e-6;
constexpr double MinLogScale = 0.1, MaxLogScale = 10;
// Visible against the colours of each mode: white, red, yellow, blue, red.
constexpr TColor DefaultIsoColors[TLegendData::NrColorModes] = {0xFFFFFF, 0x0000FF, 0x00FFFF, 0xFF0000,
                                                                0x0000FF};

int ReadDefaultNumberIntervals()
{
    return CheckedInteger(TSettingsStore::User().ReadString(ViewSettingsGroup, "LegendInterval"),
                          StandardNumberIntervals, 5, TLegendData::MaxNumberIntervals);
}

TColor RoundedColor(double Red, double Green, double Blue)
{
    const auto Byte = [](double Value) {
        return static_cast<int>(std::clamp(std::nearbyint(Value), 0.0, 255.0));
    };
    return Byte(Red) | Byte(Green) << 8 | Byte(Blue) << 16;
}

} // namespace

TLegendData::TLegendData() : FLegendDefaultNumberIntervals(ReadDefaultNumberIntervals())
{
    ResetSettings();
}

void TLegendData::Assign(const TLegendData& Source)
{
    const auto OwnMin = FixedMinValue, OwnMax = FixedMaxValue;
    *this = Source;
    FixedMinValue = OwnMin;
    FixedMaxValue = OwnMax;
    BuildIntervals();
}

void TLegendData::ResetSettings()
{
    FLegendAutoScale = true;
    FLegendMinValue = -NoValue;
    FLegendMaxValue = NoValue;
    // Or the next change of a setting would bring the old quantity's range back.
    FMinDisplayedValue = NoValue;
    FMaxDisplayedValue = -NoValue;
    FLegendNumberIntervals = FLegendDefaultNumberIntervals;
    // One interval per number at all times: builders index the array by NumberIntervals.
    FContourIntervalArray.assign(FLegendNumberIntervals, {});
    IsoColor = DefaultIsoColors[FColorMode];
}

// ---- Range ----

void TLegendData::SetMinMaxValues(double MinValue, double MaxValue)
{
    const bool Differs = MinValue != FMinDisplayedValue || MaxValue != FMaxDisplayedValue;
    FMinDisplayedValue = MinValue;
    FMaxDisplayedValue = MaxValue;
    UpdateRange(Differs);
}

void TLegendData::SetDisplayedRange(double MinValue, double MaxValue)
{
    FMinDisplayedValue = MinValue;
    FMaxDisplayedValue = MaxValue;
    UpdateRange(false);
}

void TLegendData::SetAutoScale(bool Value)
{
    FLegendAutoScale = Value;
    if (Value)
        UpdateRange(false);
}

void TLegendData::SetEnd(double& End, double Value)
{
    if (End == Value)
        return;
    End = Value;
    if (FLegendAutoScale)
        UpdateRange(false);
    else
        BuildIntervals();
}

void TLegendData::UpdateRange(bool ReplaceManualRange)
{
    if (FLegendAutoScale || ReplaceManualRange || !HasOrderedRange()) {
        FLegendMinValue = FMinDisplayedValue;
        FLegendMaxValue = FMaxDisplayedValue;
    }
    if (HasValidRange(true)) {
        if (FLegendAutoScale)
            ComputeAutomaticRange();
        if (FIsGradient)
            FLegendNumberIntervals = MaxNumberIntervals;
    }
    BuildIntervals();
}

void TLegendData::ComputeAutomaticRange()
{
    double &Min = FLegendMinValue, &Max = FLegendMaxValue;
    const double Margin = (Max - Min) * 0.001;
    Min -= Margin;
    Max += Margin;
    if (Max - Min < 1e-5) {
        if (HasValidRange(false)) {
            Min *= Min > 0 ? 0.99 : 1.01;
            Max *= Max > 0 ? 1.01 : 0.99;
        } else {
            Min -= 1;
            Max += 1;
        }
    }
    Min = FixedMinValue.value_or(Min);
    Max = FixedMaxValue.value_or(Max);

    FLegendNumberIntervals = FLegendDefaultNumberIntervals;
    if ((Max - Min) / FLegendNumberIntervals > 1e-8 && HasValidRange(false)) {
        const TLegendRange Rounded =
            RoundRange(Min, Max, FLegendNumberIntervals, FixedMinValue, FixedMaxValue);
        Min = Rounded.Min;
        Max = Rounded.Max;
        if (Rounded.Count > 0 && Rounded.Count < 250)
            FLegendNumberIntervals = Rounded.Count;
    }
}

// False for NaN too.
bool TLegendData::HasOrderedRange() const
{
    return -NoValue < FLegendMinValue && FLegendMinValue <= FLegendMaxValue && FLegendMaxValue < NoValue;
}

bool TLegendData::HasValidRange(bool AllowSingleValue) const
{
    if (!HasOrderedRange())
        return false;
    const double Magnitude = std::min(std::abs(FLegendMinValue), std::abs(FLegendMaxValue));
    const bool AreEndsEqual = FLegendMaxValue - FLegendMinValue <= 1e-12 * std::max(Magnitude, 1.0);
    return AllowSingleValue || !(AreEndsEqual || HasSingleValue());
}

bool TLegendData::HasSingleValue() const
{
    return HasOrderedRange() && std::abs(FMaxDisplayedValue - FMinDisplayedValue) <= SingleValueTolerance;
}

bool TLegendData::Up() const
{
    return std::abs(FLegendMinValue) <= std::abs(FLegendMaxValue);
}

int TLegendData::GetUnitExponent() const
{
    const double Magnitude = std::max(std::abs(FLegendMinValue), std::abs(FLegendMaxValue));
    if (!std::isfinite(Magnitude) || Magnitude < 1e-30)
        return 0;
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

void TLegendData::SetNumberIntervals(int Value)
{
    if (Value < 1 || Value > MaxNumberIntervals)
        Value = FLegendDefaultNumberIntervals;
    if (Value == FLegendNumberIntervals)
        return;
    FLegendNumberIntervals = Value;
    UpdateRange(false);
}

// Builders set this on every rebuild, so only a change may act.
void TLegendData::SetIsGradient(bool Value)
{
    if (Value == FIsGradient)
        return;
    FIsGradient = Value;
    if (!Value)
        FLegendNumberIntervals = StandardNumberIntervals;
    UpdateRange(false);
}

void TLegendData::SetLogScale(double Value)
{
    if (!std::isnan(Value))
        SetAndRebuild(FLogScale, std::clamp(Value, MinLogScale, MaxLogScale));
}

// The first and last bound are exactly the ends of the range: the extreme values must get a colour.
double TLegendData::IntervalBound(int Index) const
{
    if (Index == 0)
        return MinValue();
    if (Index == FLegendNumberIntervals)
        return MaxValue();
    const double Span = MaxValue() - MinValue();
    if (!FLogarithmic)
        return MinValue() + Span * Index / FLegendNumberIntervals;
    const auto Share = [&](int Intervals) {
        return (std::pow(10.0, FLogScale * Intervals / FLegendNumberIntervals) - 1) /
               (std::pow(10.0, FLogScale) - 1);
    };
    return FInverseLog ? MaxValue() - Span * Share(FLegendNumberIntervals - Index)
                       : MinValue() + Span * Share(Index);
}

void TLegendData::BuildIntervals()
{
    const int Count = FLegendNumberIntervals;
    Changed = true;
    FContourIntervalArray.resize(Count);
    if (!HasOrderedRange())
        return;
    // A constant field would lie on a bound, where rounding errors would give it two colours.
    const double Shift = HasSingleValue() ? SingleValueTolerance : 0;
    for (int Index = 0; Index < Count; ++Index) {
        const double Low = IntervalBound(Index), Next = IntervalBound(Index + 1);
        const double High = FZebra ? (Low + Next) / 2 : Next;
        FContourIntervalArray[Index] = {Index > 0 ? Low - Shift : Low,
                                        Index < Count - 1 ? High - Shift : High, MakeLegendColor(Index, 0)};
    }
}

const TContourInterval* TLegendData::FindInterval(double Value) const
{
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
    const TContourInterval* Interval = HasOrderedRange() ? FindInterval(Value) : nullptr;
    return Interval ? Interval->Color : DefaultColor;
}

TColor TLegendData::MakeLegendColor(int Index, TColor DefaultColor) const
{
    const int Count = FLegendNumberIntervals, Last = Count - 1;
    const int Rank = std::min(Up() ? Index : Last - Index, Count);
    if (Rank < 0)
        return DefaultColor;
    if (Count == 1) {
        constexpr TColor SingleColors[NrColorModes] = {0x00FF00, 0x282828, 0x0000FF, 0, 0};
        return SingleColors[FColorMode];
    }

    const double Share = static_cast<double>(Rank) / Last;
    const auto Ramp = [&](double Exponent) { return std::pow(Share, Exponent) * 255; };
    switch (FColorMode) {
    case Rainbow: {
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
    WriteXmlBoolean(Writer, "AutoScale", FLegendAutoScale);
    if (!FLegendAutoScale) {
        WriteXmlNumber(Writer, "Max", FLegendMaxValue);
        WriteXmlNumber(Writer, "Min", FLegendMinValue);
    }
    WriteXmlInteger(Writer, "NumberIntervals", FLegendNumberIntervals);
    WriteXmlBoolean(Writer, "GrayScaled", FLegendIsGrayScale);
    WriteXmlBoolean(Writer, "Gradient", FIsGradient);
    WriteXmlBoolean(Writer, "Zebra", FZebra);
    WriteXmlInteger(Writer, "ColorMode", FColorMode);
    WriteXmlBoolean(Writer, "Logarithmic", FLogarithmic);
    WriteXmlBoolean(Writer, "InverseLog", FInverseLog);
    WriteXmlNumber(Writer, "LogScale", FLogScale);
    WriteXmlNumber(Writer, "IsoValue", IsoValue);
    WriteXmlInteger(Writer, "Isocolor", IsoColor);
    Writer.writeEndElement();
}

void TLegendData::LoadFromXML(const TXmlNode& Root)
{
    const TXmlNode Node = Root.FindNode(u"LegendData");
    if (!Node)
        return;
    // An unusable manual range is replaced by the next displayed one.
    FLegendAutoScale = Node.Boolean(u"AutoScale", FLegendAutoScale);
    FLegendMaxValue = Node.Number(u"Max", FLegendMaxValue);
    FLegendMinValue = Node.Number(u"Min", FLegendMinValue);
    FLegendNumberIntervals = Node.Integer(u"NumberIntervals", FLegendNumberIntervals, 1, MaxNumberIntervals);
    SetIsGrayScale(Node.Boolean(u"GrayScaled", FLegendIsGrayScale));
    FIsGradient = Node.Boolean(u"Gradient", FIsGradient);
    FZebra = Node.Boolean(u"Zebra", FZebra);
    SetColorMode(Node.Integer(u"ColorMode", FColorMode, 0, NrColorModes - 1));
    FLogarithmic = Node.Boolean(u"Logarithmic", false);
    FInverseLog = Node.Boolean(u"InverseLog", false);
    FLogScale = Node.Number(u"LogScale", FLogScale, MinLogScale, MaxLogScale);
    IsoValue = Node.Number(u"IsoValue", IsoValue);
    IsoColor = Node.Integer(u"IsoColor", IsoColor, 0, 0xFFFFFF);
    if (HasOrderedRange())
        UpdateRange(false);
    else
        BuildIntervals();
}
