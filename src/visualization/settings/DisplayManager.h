#pragma once

#include "catalogue/LegendMode.h"
#include "catalogue/ReportInformation.h"
#include "core/math/Uniform.h"
#include "render/scene/ScanLine.h"
#include "results/ResultInfo.h"
#include "visualization/settings/FlagManager.h"
#include "visualization/settings/LegendData.h"
#include "visualization/settings/ScaleFactorManager.h"

#include <functional>

class TResultData;
class TResultQuery;
struct TQueryOptions;

enum TExplodeType : std::uint8_t { exExplode, exImplode };
enum TExplodeDir : std::uint8_t { exOut, exIn };

using TGetParameterDataFunction = std::function<TResultName(TResultParameter)>;
using TIsContourTypePresentFunction = std::function<bool(TContourType)>;

// What a display manager needs to know of its project. The functions may be empty.
struct TDisplayManProjectData
{
    const TDataModel* Project = nullptr;
    TProjectType ProjectType = ptUndefined;
    TCallType CallType = catUndefined;
    double MeshDiagonal = 0;
    TMaximumLoads MaximumLoads{};
    bool UsesCamClayModel = false;
    bool UsesSofteningModel = false;
    bool UsesUserDefinedModel = false;
    TCrossSectionType CrossSectionType = cstNone;
    TGetParameterDataFunction GetStateParameterData{};
    TGetParameterDataFunction GetCalcParameterData{};
    TIsContourTypePresentFunction IsContourTypePresent{};
};

// The smallest and largest displayed value and where they occur; -1 for no number. Empty by default.
struct TDisplayedRange
{
    double MinValue = 1e100;
    double MaxValue = -1e100;
    int MinMeshPoint = -1; // the number of a node or stress point
    int MaxMeshPoint = -1;
    int MinElement = -1;
    int MaxElement = -1;
    double RoundOff = 0; // of the calculation: values that differ by less count as one

    bool IsEmpty() const { return !(MinValue <= MaxValue); }
    bool IsUniform() const { return !IsEmpty() && ::IsUniform(MinValue, MaxValue, RoundOff); }
    // What a diagram of the values has to hold: 0 if all are rounding errors.
    double Size() const
    {
        const double Largest =
            std::max({std::abs(MinValue), std::abs(MaxValue), std::abs(MaxValue - MinValue)});
        return Largest > RoundOff ? Largest : 0;
    }
    bool operator==(const TDisplayedRange&) const = default;
};

// The settings that a view takes over, as a whole, from the one that it is opened from.
class TCopiedSettings
{
public:
    // ---- Switches that do not set ChangedDisplaySettings: the caller asks for the redraw ----
    bool SmoothMode = true;            // as the user chose it; the plot follows IsSmoothed
    TResultParameter Parameter;        // which state parameter or user formula is shown
    TModelComponentSet StructureTypes; // what a structure view shows
    TSvkPoint ResultGridOffSet, ResultGridStep;

private:
    friend class TDisplayManager;
    explicit TCopiedSettings(double MeshDiagonal) : FScaleFactors(MeshDiagonal) {}

    TReportInformation FDisplayType;
    TPlotType FPlotType = ptNone;
    TPlotTypes FPlotTypeSet;
    TScaleFactorManager FScaleFactors;
    TLegendData FLegendData;
    bool FSoilTransparent = false;
    bool FContourTransparent = false;
    int FColorScheme = 2;
};

// What one view shows: the quantity (its "display type", an entry of the catalogue), the plot type, the range
// of values, and the legend, scale factors and flags. Windows change it, builders read it, stored views save
// it. Each kind of view has a subclass that decides which plot types it offers (DisplayManagerModel.h,
// DisplayManagerStructures.h).
class TDisplayManager : public TCopiedSettings
{
public:
    virtual ~TDisplayManager() = default;

    // The functions in the result refer to Results and its model.
    static TDisplayManProjectData FillDisplayManProjectData(const TResultData& Results,
                                                            TCrossSectionType CrossSectionType = cstNone);

    // ---- The project ----
    TProjectType ProjectType() const { return FProjectType; }
    TCallType CallType() const { return FCallType; }
    void SetMeshDiagonal(double MeshDiagonal) { FScaleFactors.SetMeshDiagonal(MeshDiagonal); }
    // Scales the load arrows so that the largest of each kind has the same length.
    void UpdateLoads(const TMaximumLoads& Loads);

    // ---- Parts ----
    TLegendData& LegendData() { return FLegendData; }
    const TLegendData& LegendData() const { return FLegendData; }
    TScaleFactorManager& ScaleFactors() { return FScaleFactors; }
    const TScaleFactorManager& ScaleFactors() const { return FScaleFactors; }
    TFlagManager& FlagManager() { return FFlagManager; }
    const TFlagManager& FlagManager() const { return FFlagManager; }

    // Whether the plot must be rebuilt. The view clears it after drawing.
    bool ChangedDisplaySettings() const;
    void SetChangedDisplaySettings(bool Value);

    // ---- Switches that set ChangedDisplaySettings ----
    bool SoilTransparent() const { return FSoilTransparent; }
    bool ContourTransparent() const { return FContourTransparent; }
    int ColorScheme() const { return FColorScheme; } // a step of AdjustColorLightness
    // -1 for none. A stored view may name a work plane that the project does not have.
    int CurrentWorkplane() const { return FCurrentWorkplane; }
    void SetSoilTransparent(bool Value) { Change(FSoilTransparent, Value); }
    void SetContourTransparent(bool Value) { Change(FContourTransparent, Value); }
    void SetColorScheme(int Value) { Change(FColorScheme, Value); }
    void SetCurrentWorkplane(int Value); // also switches the scan line off

    // ---- Switches that do not, and belong to this view alone ----
    TScanLineType ScanLineType = sltOFF;
    bool ScanlineLabel = true;
    std::vector<TSvkPoint> UserScanline;
    double ExplodeFactor = 1; // above 1 explodes, below 1 implodes

    // Steps ExplodeFactor through three sizes and back to 1.
    void Explode(TExplodeType ExplodeType, TExplodeDir ExplodeDir);
    bool DoExplode() const { return std::abs(ExplodeFactor - 1) > 1e-5; }
    TGeometryFlagSet DisplayedPlasticPoints() const;
    void SetDisplayedPlasticPoints(const TGeometryFlagSet& Value);
    TMaterialInfoText GetMaterialInfoText() const { return FFlagManager.GetMaterialInfoText(); }

    // ---- Quantity ----
    const TReportInformation& DisplayType() const { return FDisplayType; }
    TContourType Quantity() const { return FDisplayType.PrimaryContourType(); }
    // Another entry resets legend, range and scan line. Call SetPlotTypes next. The legend is in display
    // units, which it follows at the next range.
    void SetDisplayType(const TReportInformation& Value);
    QString GetTitle() const;
    // The values of the quantity, with this view's smoothing and parameter index.
    TResultQuery Query(const TResultData& Results) const;
    // For other quantities that this view shows.
    TQueryOptions QueryOptions() const;
    // Whether the values at the nodes are averages, not those of each element.
    virtual bool IsSmoothed() const { return SmoothMode; }

    virtual bool IsDisplacement() const;
    bool IsTotalDeformation() const;
    bool IsTotalDisplacement() const;
    bool IsIncrementalDisplacement() const;
    bool IsLocalDisplacement() const;
    bool IsVelocity() const { return HasUnit(utVelocity); }
    bool IsDeformation() const { return HasUnit(utDeformation); }
    bool IsStrain() const { return HasUnit(utStrain); }
    bool IsStress() const { return HasUnit(utStress) || HasUnit(utRelativeStress); }
    bool IsRelativeShearStress() const { return HasUnit(utRelativeStress); }
    bool IsLinearMoment() const { return HasUnit(utLinearMoment); }
    bool IsPlaneMoment() const { return HasUnit(utPlaneMoment); }
    bool IsForce() const { return HasUnit(utForce); }
    bool IsLinearForce() const { return HasUnit(utLinearForce); }
    bool IsPrincipalDirections() const;
    bool Is3AxesPrincipalDirections() const;
    bool IsConnectivityPlot() const { return FDisplayType.HasVector && Quantity() == ctCUx; }
    bool IsDeformedMesh() const { return FDisplayType.HasVector && Quantity() == ctUtot; }
    bool IsPlasticPointsPlot() const;

    // ---- Plot type ----
    TPlotType PlotType() const { return FPlotType; }
    void SetPlotType(TPlotType Value); // need not be one of those offered
    const TPlotTypes& PlotTypeSet() const { return FPlotTypeSet; }
    // Recomputes which plot types the view offers for its quantity, and moves to one of them.
    virtual void SetPlotTypes() = 0;
    // The plot type stays if it is offered; else it becomes Default if that is offered, else ptNone.
    void SetAvailablePlotTypes(const TPlotTypes& PlotTypes, TPlotType Default);

    TLegendMode GetLegendMode() const;
    bool CanDisplayLegend() const;
    // Whether the plot leaves a value out: a legend that was typed or kept has no colour for it.
    bool IsOutsideLegend(double Value) const;
    virtual bool CanLockLegend() const { return false; }
    bool CanDisplayScanline() const;
    virtual bool IsScalable() const;

    // ---- Scaling, in the group of the quantity ----
    virtual TScaleGroup GetScaleGroup() const { return FDisplayType.ScaleGroup; }
    double GetScaleFactor() const { return FScaleFactors.GetScaleFactor(GetScaleGroup()); }
    TScalingType GetScaleType() const { return FScaleFactors.GetScalingType(GetScaleGroup()); }
    void SetScalingType(TScalingType Value) { FScaleFactors.SetScalingType(GetScaleGroup(), Value); }
    void SetManualScaleFactor(double Value); // ignored while the range is locked
    bool IsTrueScalingPossible() const;
    double ScaleValue(double Value) const { return FScaleFactors.ScaleValue(GetScaleGroup(), Value); }
    TSvkPoint ScaleVector(const TSvkPoint& V) const { return FScaleFactors.ScaleVector(GetScaleGroup(), V); }
    // In fixed groups, and of vectors in storage units.
    TSvkPoint ScaleDeformation(const TSvkPoint& V) const
    {
        return FScaleFactors.ScaleVector(sgDeformation, FScaleFactors.UnitFactor(sgDeformation) * V);
    }
    double ScaleInterfaceDist(double Value) const
    {
        return FScaleFactors.ScaleValue(sgConnectivityPlot, Value);
    }
    TSvkPoint ScaleInterfaceVector(const TSvkPoint& V) const;

    // ---- Range ----
    const TDisplayedRange& DisplayedRange() const { return FRange; }
    const TDisplayedRange& WorkplaneRange() const { return FWorkplaneRange; }
    bool HasMinMax() const { return FRange.MaxValue > FRange.MinValue; }
    // For builders. New extremes update the automatic scale factor and the legend, unless those are locked.
    void SetMinMaxValues(const TDisplayedRange& Range);
    void SetMinMaxValuesWorkplane(const TDisplayedRange& Range) { FWorkplaneRange = Range; }
    void ResetMinMaxValues();
    // Keeps legend and scale factor over a series of steps, as in an animation.
    bool LegendLocked() const { return FMinMaxLocked; }
    void LockMinMax() { FMinMaxLocked = true; }
    void UnlockMinMax() { FMinMaxLocked = false; }

    // ---- The user's settings, and the element "DisplayManager" ----
    // Whether the results belong to an updated mesh, which stored views tell other programs.
    bool DeformedResultView() const;
    void WriteToRegistry();
    void SaveToXML(QXmlStreamWriter& Writer) const;
    // A value that is missing or out of range, an unknown quantity included, leaves that setting as it is.
    void LoadFromXML(const TXmlNode& Root);

protected:
    // Starts as a copy of Source, if given, and shows DisplayType, if given. The legend and the scale factors
    // of another project or quantity are not copied.
    TDisplayManager(TFlagManager::TKind FlagKind, const TReportInformation* DisplayType,
                    const TDisplayManager* Source, const TDisplayManProjectData& ProjectData);

    // For a subclass's own children of "DisplayManager".
    virtual void SaveExtraToXML(QXmlStreamWriter&) const {}
    virtual void LoadExtraFromXML(const TXmlNode&) {}

    bool Is2DProject() const { return InfoOf(FProjectType).Is2D; }
    bool Is3DProject() const;
    bool IsContourTypePresent(TContourType ContourType) const;

private:
    void OverrideFlags();
    void UpdateInterfaceOffset();
    void UpdateLegendQuantity();
    bool HasUnit(TUnitType Unit) const { return ContourTypeUnitType(Quantity()) == Unit; }
    template <typename T> void Change(T& Setting, T Value)
    {
        FChangedDisplaySettings = FChangedDisplaySettings || Setting != Value;
        Setting = Value;
    }

    const TDataModel* FProject = nullptr;
    TProjectType FProjectType;
    TCallType FCallType;
    TGetParameterDataFunction FStateParamInfoGetter;
    TGetParameterDataFunction FCalcParamInfoGetter;
    TIsContourTypePresentFunction FIsContourTypePresent;

    TFlagManager FFlagManager;

    TDisplayedRange FRange, FWorkplaneRange;
    bool FMinMaxLocked = false;

    int FCurrentWorkplane = -1;
    bool FChangedDisplaySettings = true;
};
