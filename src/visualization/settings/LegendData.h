#pragma once

#include "render/scene/ContourBands.h"
#include "storage/quantities/UnitConversion.h"

#include <optional>
#include <vector>

class QXmlStreamWriter;
class TXmlNode;

using TContourIntervalArray = std::vector<TContourInterval>; // lowest first

// What the displayed quantity says about its legend.
struct TLegendQuantity
{
    // The unit of all values of the legend, from the default unit (DisplayUnitOf).
    TUnitConversion Unit;
    TUnitConversion ProjectUnit; // in which other programs store what the user typed
    // Bounds that an automatic range always has, such as 0 for a magnitude.
    std::optional<double> LowerBound, UpperBound;
    double IsoValue = 0; // until the user chooses another
    // Red is at the top whatever its values: none is large or small in itself.
    bool IsTemperature = false;

    bool operator==(const TLegendQuantity&) const = default;
};

// The colour legend of one view: its range, its intervals and their colours. All values are in display units.
//
// The range is automatic (the displayed values, rounded outwards) or typed by the user. What he typed stays
// until he chooses "Automatic" or another quantity; in other units it is the same range.
class TLegendData
{
public:
    static constexpr int MaxNumberIntervals = 255; // also the number in a gradient

    // Colour modes, stored by number.
    enum : int { Rainbow, Gray, RedToGreen, RedYellow, BlueCyan, NrColorModes };

    // An automatic legend without values, with the user's default number of intervals.
    TLegendData();
    bool operator==(const TLegendData&) const = default;

    bool Changed = false; // since the last redraw
    TColor IsoColor = 0;

    // ---- Quantity and values ----
    // Forgets all that belongs to the values: for another quantity.
    void ResetSettings();
    // Converts what is there if the unit differs.
    void SetQuantity(const TLegendQuantity& Quantity);
    // The extremes of the displayed values; a minimum above the maximum means no values. RoundOff: IsUniform.
    void SetDisplayedRange(double MinValue, double MaxValue, double RoundOff = 0);

    // ---- Range ----
    bool AutoScale() const { return !FTyped; }
    void SetAutomatic();
    // As typed by the user. A minimum that is not below the maximum is ignored, and an unusable number of
    // intervals is the default.
    void SetManual(double MinValue, double MaxValue, int NumberIntervals);
    // The ends of the legend; 0 without a valid range. A logarithmic one spans the displayed values.
    double MinValue() const { return FRange ? FRange->Min : 0; }
    double MaxValue() const { return FRange ? FRange->Max : 0; }

    bool HasValidRange(bool AllowSingleValue) const;
    bool HasSingleValue() const;
    // Whether the colours run upwards. They are reversed when the range is mostly negative, so that the
    // largest magnitude is red. It follows from the range alone: views of the same values have the same
    // colours.
    bool Up() const;
    // The power of ten, a multiple of 3, by which labels are divided.
    int GetUnitExponent() const;
    // The value at a relative height of the colour bar (0 bottom, 1 top), which is always linear in value.
    double GetPostionValue(double Position) const;

    // The iso line or surface, or the limit of mesh quality.
    double IsoValue() const { return FIsoValue.value_or(FQuantity.IsoValue); }
    void SetIsoValue(double Value);

    // ---- Intervals ----
    const TContourIntervalArray& ContourIntervalArray() const { return FContourIntervalArray; }
    int NumberIntervals() const { return int(FContourIntervalArray.size()); }
    // The lower bound of an interval; for NumberIntervals the top of the last one.
    double IntervalBound(int Index) const;
    // The width of the narrowest interval.
    double SmallestInterval() const;
    int DefaultNumberIntervals() const { return FDefaultNumberIntervals; }
    // Those of a plot that is no gradient.
    int ChosenNumberIntervals() const;

    bool IsGradient() const { return FIsGradient; }
    void SetIsGradient(bool Value) { SetAndRebuild(FIsGradient, Value); }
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
    // Typed values are stored with their unit. Without one, they are in that of the project.
    void SaveToXML(QXmlStreamWriter& Writer) const;
    void LoadFromXML(const TXmlNode& Root);

private:
    struct TRange
    {
        double Min, Max;
        int Intervals;
        bool operator==(const TRange&) const = default;
    };
    struct TExtremes
    {
        double Min, Max, RoundOff;
        bool operator==(const TExtremes&) const = default;
    };

    const TContourInterval* FindInterval(double Value) const;
    TRange AutomaticRange() const;
    void Rebuild();
    void BuildIntervals(int Count);
    template <typename T> void SetAndRebuild(T& Setting, const T& Value)
    {
        if (Setting != Value) {
            Setting = Value;
            Rebuild();
        }
    }

    // --- Settings
    TLegendQuantity FQuantity;
    std::optional<TExtremes> FDisplayed;
    std::optional<TRange> FTyped;
    std::optional<double> FIsoValue; // as chosen by the user
    int FDefaultNumberIntervals;
    bool FIsGradient = false;
    bool FZebra = false;
    bool FLogarithmic = false;
    bool FInverseLog = false;
    double FLogScale = 2;
    int FColorMode = Rainbow;
    bool FLegendIsGrayScale = false;

    // --- What follows from them
    std::optional<TRange> FRange;
    TContourIntervalArray FContourIntervalArray;
};
