/*
 * Holds what one view displays: the quantity, plot type, switches, scale factors and legend. A
 * manager starts from project data and may take over the choices of another one. From then on
 * SetDisplayType switches the quantity and discards what belonged to the old one, and
 * SetMinMaxValues passes the range of the new values on to scale factors and legend, as far as a
 * lock allows. Changes are collected in several flags that ChangedDisplaySettings reads as one.
 */
#include "visualization/settings/DisplayManager.h"

#include "catalogue/ReportCatalogue.h"
#include "core/math/Tolerances.h"
#include "model/MaterialLookup.h"
#include "results/ResultInfo.h"
#include "results/ResultQuery.h"

#include <algorithm>

TDisplayManProjectData TDisplayManager::FillDisplayManProjectData(const TResultData& Results,
                                                                  TCrossSectionType CrossSectionType)
{
    const TDataModel& Model = Results.Model();
    // The callbacks and Project refer to Model and Results without owning them, so both must
    // outlive every manager built from this data.
    return {
        .Project = &Model,
        .ProjectType = Model.GenInfo.ProjectType,
        .CallType = Model.CallType,
        .MeshDiagonal = Model.Mesh.Bounds().Diagonal(),
        .MaximumLoads = Model.MaximumLoads,
        .UsesCamClayModel = Model.AnySoilIs(MaterialIsCamClay),
        .UsesSofteningModel = Model.AnySoilIs(MaterialIsSoftening),
        .UsesUserDefinedModel = Model.AnySoilIs(MaterialIsUserDefined),
        .CrossSectionType = CrossSectionType,
        .GetStateParameterData =
            [&Model](TResultParameter Parameter) { return GetStateParameterData(Model, Parameter); },
        .GetCalcParameterData =
            [&Model](TResultParameter Parameter) { return GetCalcParameterData(Model, Parameter); },
        .IsContourTypePresent = [&Results](TContourType Type) { return Results.IsContourTypePresent(Type); }};
}

TDisplayManager::TDisplayManager(TFlagManager::TKind FlagKind, const TReportInformation* DisplayType,
                                 const TDisplayManager* Source, const TDisplayManProjectData& ProjectData)
    : TCopiedSettings(ProjectData.MeshDiagonal), FProject(ProjectData.Project),
      FProjectType(ProjectData.ProjectType), FCallType(ProjectData.CallType),
      FStateParamInfoGetter(ProjectData.GetStateParameterData),
      FCalcParamInfoGetter(ProjectData.GetCalcParameterData),
      FIsContourTypePresent(ProjectData.IsContourTypePresent), FFlagManager(FlagKind, FCallType, FProjectType)
{
    if (Source) {
        // Only the TCopiedSettings part is assigned; the project, its types and the callbacks stay
        // those of ProjectData.
        static_cast<TCopiedSettings&>(*this) = *Source;
        if (Source->FProject != FProject) {
            FLegendData.ResetSettings();
            FScaleFactors.Reset();
        }
        FFlagManager.TakeChoices(Source->FFlagManager);
    }
    if (DisplayType) {
        // Compared while FDisplayType still holds the quantity of Source, so before the assignment
        // below.
        if (Source && DisplayType->ID != FDisplayType.ID)
            FLegendData.ResetSettings(); // it was the legend of another quantity
        FDisplayType = *DisplayType;
    }
    OverrideFlags();
    // The copy above can have brought in the diagonal of another mesh.
    SetMeshDiagonal(ProjectData.MeshDiagonal);
    FScaleFactors.SetEntry(FDisplayType);
    UpdateInterfaceOffset();
    UpdateLoads(ProjectData.MaximumLoads);
    UpdateLegendQuantity();
}

// ---- The project ----

void TDisplayManager::UpdateLoads(const TMaximumLoads& Loads)
{
    // The largest load of a group gets length 1: a maximum of 50 gives the factor 0.02. A group
    // without loads gets 1, which avoids a division by zero.
    for (const auto& [Group, Maximum] : {std::pair{sgLoadPoint, Loads.Point},
                                         {sgLoadLine, Loads.Line},
                                         {sgLoadArea, Loads.Area},
                                         {sgWaterLoad, Loads.Water},
                                         {sgPrescDispl, Loads.PrescribedDisplacement}})
        FScaleFactors.SetScaleFactorOfType(Group, stAutoScaling, Maximum > 0 ? 1 / Maximum : 1);
}

bool TDisplayManager::Is3DProject() const
{
    return TProjectTypeSet{ptSorvik3DVarmon,   ptSorvik3DKanvo, ptSorvik3DR,
                           ptSorvik3DComplete, ptSorvik3DMerla, ptSorvik3DCompleteOld}
        .Has(FProjectType);
}

bool TDisplayManager::IsContourTypePresent(TContourType ContourType) const
{
    return !FIsContourTypePresent || FIsContourTypePresent(ContourType);
}

// ---- Switches ----

bool TDisplayManager::ChangedDisplaySettings() const
{
    return FChangedDisplaySettings || FLegendData.Changed || FFlagManager.Changed;
}

void TDisplayManager::SetChangedDisplaySettings(bool Value)
{
    FChangedDisplaySettings = Value;
    // Setting true needs only the own flag, as the getter joins all three; clearing has to reach
    // each of them.
    if (!Value)
        FLegendData.Changed = FFlagManager.Changed = false;
}

void TDisplayManager::SetCurrentWorkplane(int Value)
{
    // Compared first, because Change overwrites the old number; a scan line does not carry over to
    // another workplane.
    if (Value != FCurrentWorkplane)
        ScanLineType = sltOFF;
    Change(FCurrentWorkplane, Value);
}

void TDisplayManager::Explode(TExplodeType ExplodeType, TExplodeDir ExplodeDir)
{
    const bool Explodes = ExplodeType == exExplode;
    auto Cycle = Explodes ? std::array{1.25, 1.5, 2.0} : std::array{0.75, 0.5, 0.25};
    if (ExplodeDir == exIn)
        std::ranges::reverse(Cycle);

    // With exExplode, repeated calls from 1 give 1.25, 1.5, 2 and 1 again, or with exIn 2, 1.5,
    // 1.25 and 1. A factor from the other side, such as 0.5, enters at the first value, and one
    // that is not in the cycle, such as 1.3, returns to 1. Comparing with == works because the
    // factors are assigned from these same constants.
    if (Explodes ? ExplodeFactor <= 1 : ExplodeFactor >= 1)
        ExplodeFactor = Cycle[0];
    else if (ExplodeFactor == Cycle[0])
        ExplodeFactor = Cycle[1];
    else
        ExplodeFactor = ExplodeFactor == Cycle[1] ? Cycle[2] : 1;
}

TGeometryFlagSet TDisplayManager::DisplayedPlasticPoints() const
{
    return FFlagManager.GeometryFlags() & PlasticPointFlags();
}

void TDisplayManager::SetDisplayedPlasticPoints(const TGeometryFlagSet& Value)
{
    FFlagManager.ReplaceGeometryFlags(PlasticPointFlags(), Value);
}

// ---- Quantity and plot type ----

void TDisplayManager::SetDisplayType(const TReportInformation& Value)
{
    // These entries stand for several quantities, told apart by Parameter.
    const bool HasParameter = Value.ID == riStateParameter || Value.ID == riCalculatedResults;
    // For the parameter entries an equal ID proves nothing, so they go through the whole reset
    // even when chosen again.
    if (Value.ID == FDisplayType.ID && !HasParameter)
        return;

    FDisplayType = Value;
    FScaleFactors.SetEntry(Value);
    // A manual factor set for one parameter need not suit the next. Parameter itself is not
    // touched for these entries, and UpdateLegendQuantity below reads it, so the new one should be
    // in place before this call.
    if (HasParameter)
        FScaleFactors.ForgetManualFactors(Value.ScaleGroup);
    else
        Parameter = {};
    OverrideFlags();
    UpdateInterfaceOffset();
    FChangedDisplaySettings = true;
    ScanLineType = sltOFF;
    FLegendData.ResetSettings();
    UpdateLegendQuantity();
    // With an empty range the next SetMinMaxValues counts as the first and gets through to the
    // scale factor even when the range is locked.
    ResetMinMaxValues();
}

// Plastic points of interfaces are drawn where they are, so the interfaces get no offset.
void TDisplayManager::UpdateInterfaceOffset()
{
    // This 0 is the size of a range, as in SetMinMaxValues; the one below is the factor itself.
    FScaleFactors.SetAutoScaleFactor(sgConnectivityPlot, 0);
    if (FDisplayType.HasPlasticPoints())
        FScaleFactors.SetScaleFactorOfType(sgConnectivityPlot, stAutoScaling, 0);
}

// Which plastic points are shown is the user's choice.
void TDisplayManager::OverrideFlags()
{
    if (FDisplayType.OutputType == otImage)
        FFlagManager.Override(
            TFlagOverride::Quantity,
            {.GeometryFlags = {.On = FDisplayType.EnabledGeometryFlags - PlasticPointFlags()},
             .ViewFlags = {.Off = FDisplayType.DisabledViewFlags}});
}

QString TDisplayManager::GetTitle() const
{
    if (Quantity() != ctStateParameter && Quantity() != ctCalcParameter)
        return FDisplayType.DescriptionWithUnits();
    const auto& Getter = Quantity() == ctStateParameter ? FStateParamInfoGetter : FCalcParamInfoGetter;
    return Getter ? Getter(Parameter).Name : FDisplayType.DescriptionWithUnits();
}

TResultQuery TDisplayManager::Query(const TResultData& Results) const
{
    return {Results, Quantity(), QueryOptions()};
}

TQueryOptions TDisplayManager::QueryOptions() const
{
    // As in tables, a soil that lacks the state parameter has no value: a 0 would count as an extreme.
    return {.IsSmoothed = IsSmoothed(), .Parameter = Parameter, .NoStateParameterResult = NAN};
}

void TDisplayManager::SetPlotType(TPlotType Value)
{
    FPlotType = Value;
    FChangedDisplaySettings = true;
}

void TDisplayManager::SetAvailablePlotTypes(const TPlotTypes& PlotTypes, TPlotType Default)
{
    FPlotTypeSet = PlotTypes;
    // A type that is still available stays. Otherwise Default is taken if the set has it, and
    // ptNone if not.
    if (!PlotTypes.Has(FPlotType))
        Change(FPlotType, PlotTypes.Has(Default) ? Default : ptNone);
}

// ---- Scaling ----

void TDisplayManager::SetManualScaleFactor(double Value)
{
    if (!FMinMaxLocked)
        FScaleFactors.SetScaleFactorOfType(GetScaleGroup(), stManualScaling, Value);
}

bool TDisplayManager::IsTrueScalingPossible() const
{
    return GetScaleGroup() != sgForcesForce && TScaleFactorManager::IsTrueScalingPossible(FDisplayType);
}

TSvkPoint TDisplayManager::ScaleInterfaceVector(const TSvkPoint& V) const
{
    return FScaleFactors.ScaleVector(sgConnectivityPlot, V);
}

// ---- Range ----

void TDisplayManager::ResetMinMaxValues()
{
    FRange = FWorkplaneRange = {};
}

void TDisplayManager::UpdateLegendQuantity()
{
    constexpr double QualityLimit = 0.1; // better elements are cut off
    const TUnitType UnitType = FProject ? UnitTypeOf(*FProject, Quantity(), Parameter) : utUndefined;
    FLegendData.SetQuantity(
        {.Unit = FProject ? DisplayUnitOf(FProject->GenInfo, UnitType) : TUnitConversion(),
         .ProjectUnit = FProject ? ProjectUnitOf(FProject->GenInfo, UnitType) : TUnitConversion(),
         .LowerBound = GetContourTypeLowerBound(Quantity()),
         .UpperBound = GetContourTypeUpperBound(Quantity()),
         .IsoValue = IsMeshQualityContourType(Quantity()) ? QualityLimit : 0,
         .IsTemperature = Quantity() == ctSoilTemperatures});
}

void TDisplayManager::SetMinMaxValues(const TDisplayedRange& Range)
{
    // Read before FRange is overwritten. While locked, a later range is stored but leaves factors
    // and displayed limits alone; the first one after a reset can still set the factor.
    const bool IsFirst = FRange.IsEmpty();
    FRange = Range;
    UpdateLegendQuantity();
    if (FMinMaxLocked && !IsFirst)
        return;
    if (!FDisplayType.HasPlasticPoints())
        FScaleFactors.SetAutoScaleFactor(GetScaleGroup(), Range.Size());
    // A locked legend takes the range only if it has no valid one of its own, so limits it already
    // holds survive.
    if (!FMinMaxLocked || !FLegendData.HasValidRange(false))
        FLegendData.SetDisplayedRange(Range.MinValue, Range.MaxValue, Range.RoundOff);
}
