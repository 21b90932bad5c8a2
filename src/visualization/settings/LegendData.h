#pragma once

#include "render/scene/ContourBands.h"

#include <optional>
#include <vector>

class QXmlStreamWriter;
class TXmlNode;

using TContourIntervalArray = std::vector<TContourInterval>; // lowest first

// The colour legend of one view: its range, its intervals and their colours. The range is either automatic
// (the displayed values, rounded outwards) or manual.
class TLegendData
{
public:
    static constexpr int MaxNumberIntervals = 255; // also the number in a gradient

    // Colour modes, stored by number.
    enum : int { Rainbow, Gray, RedToGreen, RedYellow, BlueCyan, NrColorModes };

    // An automatic legend without a valid range, with the user's default number of intervals.
    TLegendData();

    // Copies everything but the fixed bounds, and sets Changed.
    void Assign(const TLegendData& Source);
    // Automatic and invalid again, for a new quantity.
    void ResetSettings();
    bool operator==(const TLegendData&) const = default;

    bool Changed = false; // since the last redraw
    // Bounds that an automatic range always has, such as 0 for a magnitude. Used from the next range on.
    std::optional<double> FixedMinValue, FixedMaxValue;
    // The iso line or surface.
    double IsoValue = 0;
    TColor IsoColor = 0;

    // ---- Range ----
    // The extremes of the displayed values. If they differ from the last ones, they replace a manual range.
    void SetMinMaxValues(double MinValue, double MaxValue);
    // The same, but a manual range stays.
    void SetDisplayedRange(double MinValue, double MaxValue);

    bool AutoScale() const { return FLegendAutoScale; }
    void SetAutoScale(bool Value);
    // The ends of the legend. A logarithmic one spans the displayed values.
    double MinValue() const { return FLogarithmic ? FMinDisplayedValue : FLegendMinValue; }
    double MaxValue() const { return FLogarithmic ? FMaxDisplayedValue : FLegendMaxValue; }
    // For a manual range; an automatic one is recomputed instead.
    void SetMinValue(double Value) { SetEnd(FLegendMinValue, Value); }
    void SetMaxValue(double Value) { SetEnd(FLegendMaxValue, Value); }

    bool HasValidRange(bool AllowSingleValue) const;
    bool HasSingleValue() const;
    // Whether the colours run upwards. They are reversed for mostly negative values, so that the largest
    // magnitude is red.
    bool Up() const;
    // The power of ten, a multiple of 3, by which labels are divided.
    int GetUnitExponent() const;
    // The value at a relative height of the colour bar (0 bottom, 1 top), which is always linear in value.
    double GetPostionValue(double Position) const;

    // ---- Intervals ----
    const TContourIntervalArray& ContourIntervalArray() const { return FContourIntervalArray; }
    int NumberIntervals() const { return FLegendNumberIntervals; }
    // The lower bound of an interval; for NumberIntervals the top of the last one.
    double IntervalBound(int Index) const;
    int DefaultNumberIntervals() const { return FLegendDefaultNumberIntervals; }
    // For a manual range. Outside 1 .. MaxNumberIntervals it is the default.
    void SetNumberIntervals(int Value);

    bool IsGradient() const { return FIsGradient; }
    void SetIsGradient(bool Value);
    // Each interval covers only its lower half.
    bool Zebra() const { return FZebra; }
    void SetZebra(bool Value) { SetAndRebuild(FZebra, Value); }
    // Intervals that are dense at the bottom, or with InverseLog at the top, over LogScale decades.
    bool Logarithmic() const { return FLogarithmic; }
    bool InverseLog() const { return FInverseLog; }
    double LogScale() const { return FLogScale; }
    void SetLogarithmic(bool Value) { SetAndRebuild(FLogarithmic, Value); }
    void SetInverseLog(bool Value) { SetAndRebuild(FInverseLog, Value); }
    void SetLogScale(double Value);

    // ---- Colours ----
    int ColorMode() const { return FColorMode; }
    void SetColorMode(int Value); // also resets IsoColor
    bool IsGrayScale() const { return FLegendIsGrayScale; }
    void SetIsGrayScale(bool Value);

    // The colour of the interval that holds Value; a shared bound belongs to the upper one.
    TColor GetValueColor(double Value, TColor DefaultColor) const;
    bool InRange(double Value) const;
    // The colour of an interval by its index.
    TColor MakeLegendColor(int Index, TColor DefaultColor) const;

    // ---- The element "LegendData" ----
    void SaveToXML(QXmlStreamWriter& Writer) const;
    void LoadFromXML(const TXmlNode& Root);

private:
    static constexpr double NoValue = 1e100; // the ends of a range that is not known yet

    bool HasOrderedRange() const;
    const TContourInterval* FindInterval(double Value) const;
    void SetEnd(double& End, double Value);
    void UpdateRange(bool ReplaceManualRange);
    void ComputeAutomaticRange();
    void BuildIntervals();
    template <typename T> void SetAndRebuild(T& Setting, T Value)
    {
        if (Setting != Value) {
            Setting = Value;
            BuildIntervals();
        }
    }

    double FMinDisplayedValue = 0;
    double FMaxDisplayedValue = 0;
    bool FLegendAutoScale = true;
    double FLegendMinValue = -NoValue;
    double FLegendMaxValue = NoValue;
    int FLegendDefaultNumberIntervals;
    int FLegendNumberIntervals = 0;
    bool FIsGradient = false;
    bool FZebra = false;
    bool FLogarithmic = false;
    bool FInverseLog = false;
    double FLogScale = 2;
    int FColorMode = Rainbow;
    bool FLegendIsGrayScale = false;
    TContourIntervalArray FContourIntervalArray;
};
