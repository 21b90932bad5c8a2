#pragma once

#include "core/math/SvkPoint.h"
#include "storage/quantities/SharedEnums.h"

#include <array>
#include <map>

class QXmlStreamWriter;
class TXmlNode;
struct TReportInformation;

// Stored by ordinal.
enum TScalingType : std::uint8_t {
    stAutoScaling,
    stManualScaling,
    stTrueScaling,
    stLogAutoScaling,
    stLogManualScaling
};

// How long a view draws arrows, deformations and distributions: model length per unit of the value. The
// quantities of one scale group share their scaling type, but may have different units. So a factor that the
// user types belongs to the entry of the catalogue that he typed it for.
class TScaleFactorManager
{
public:
    explicit TScaleFactorManager(double MeshDiagonal);

    bool operator==(const TScaleFactorManager&) const = default;
    // All groups automatic with factor 1, for a mesh diagonal of 1.
    void Reset();
    // A different diagonal resets all groups.
    void SetMeshDiagonal(double MeshDiagonal);
    // What the view shows from now on.
    void SetEntry(const TReportInformation& Entry);
    // What it has shown last of the group; 0 for nothing. A stored factor belongs to that.
    int EntryOf(TScaleGroup Group) const { return Of(Group).Entry; }
    void ForgetManualFactors(TScaleGroup Group);

    // ---- Factors ----
    TScalingType GetScalingType(TScaleGroup Group) const { return Of(Group).ScalingType; }
    void SetScalingType(TScaleGroup Group, TScalingType Value) { Of(Group).ScalingType = Value; }
    double GetScaleFactor(TScaleGroup Group) const;
    // A manual factor that was never set follows the automatic one.
    double GetScaleFactorOfType(TScaleGroup Group, TScalingType ScalingType) const;
    void SetScaleFactorOfType(TScaleGroup Group, TScalingType ScalingType, double Value);
    // Chooses the automatic factors so that a value of the size Range is drawn about 3 % of the mesh diagonal
    // long. The offset of interfaces (sgConnectivityPlot) depends on the diagonal alone.
    void SetAutoScaleFactor(TScaleGroup Group, double Range);
    double GetMaximumManualScaleFactor(TScaleGroup Group) const;
    // The base of logarithmic scaling. A value that is no base of a logarithm is ignored.
    double GetScalePower(TScaleGroup Group) const { return Of(Group).ScalePower; }
    void SetScalePower(TScaleGroup Group, double Value);

    // ---- From values to lengths and back ----
    // Factors always apply to storage units, so that "scaled up 50 times" is true in any display units. The
    // values and ranges given here are in display units: storage units times the group's unit factor.
    double UnitFactor(TScaleGroup Group) const { return Of(Group).UnitFactor; }
    void SetUnitFactor(TScaleGroup Group, double Value);
    double ScaleValue(TScaleGroup Group, double Value) const;
    TSvkPoint ScaleVector(TScaleGroup Group, const TSvkPoint& Vector) const;
    double InvertScaleValue(TScaleGroup Group, double Length) const;
    // Whether the entry shows lengths or pure numbers.
    static bool IsTrueScalingPossible(const TReportInformation& DisplayType);

    // ---- The element "Scaling" ----
    void SaveToXML(QXmlStreamWriter& Writer) const;
    void LoadFromXML(const TXmlNode& Root);

private:
    struct TGroupScale
    {
        TScalingType ScalingType = stAutoScaling;
        double AutoScaleFactor = 1;
        double LogAutoScaleFactor = 1;
        int Entry = 0;
        std::map<int, double> ManualScaleFactors, LogManualScaleFactors; // by entry
        double ScalePower = 10;
        double UnitFactor = 1;

        bool IsLogarithmic() const { return ScalingType >= stLogAutoScaling; }
        bool operator==(const TGroupScale&) const = default;
    };

    const TGroupScale& Of(TScaleGroup Group) const { return FGroups.at(Group); }
    TGroupScale& Of(TScaleGroup Group) { return FGroups.at(Group); }
    double AutoFactor(double Range) const;
    double InterfaceOffset() const { return FMeshDiagonal * 0.004; }
    void LoadGroup(TScaleGroup Group, const TXmlNode& Node);

    double FMeshDiagonal = -1;
    std::array<TGroupScale, ScaleGroupCount> FGroups;
};

// 1, 2 or 5 times a power of ten near |Value|. Everything between 1 and 10 gives 5.
double RoundToNice(double Value);
