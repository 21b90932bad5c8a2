#include "results/ResultInfo.h"

#include "core/NumberText.h"
#include "core/Translate.h"
#include "model/MaterialLookup.h"

#include <QLocale>

// --- Names and units

namespace {
// Units: as formulas and soil models name them.
TResultName MakeResultName(const TDataModel& Model, const QString& Name, const QString& Units)
{
    const TUnitType Type = TGenInfo::GetUnitTypeFromString(Units);
    return {Name, Type == utUndefined ? Units : Model.GenInfo.UnitTypeToString(Type), Type};
}
} // namespace

TResultName GetStateParameterData(const TDataModel& Model, int Index)
{
    TResultName Result;
    const auto& Descriptions = Model.StateParameters.Descriptions;
    if (Index >= 0 && Index < std::ssize(Descriptions))
        Result = MakeResultName(Model, Descriptions[Index].Name, Descriptions[Index].Units);
    if (Result.Name.isEmpty())
        Result.Name = TranslateText(QStringLiteral("State parameter")) + u' ' + QString::number(Index + 1);
    return Result;
}

TResultName GetCalcParameterData(const TDataModel& Model, int Index)
{
    TResultName Result;
    if (Index >= 0 && Index < Model.CalculatedResults.Count())
        Result = MakeResultName(Model, Model.CalculatedResults[Index].Description,
                                Model.CalculatedResults[Index].Units);
    if (Result.Name.isEmpty())
        Result.Name = TranslateText(QStringLiteral("Calculated result")) + u' ' + QString::number(Index + 1);
    return Result;
}

QString GetUnit(const TDataModel& Model, TContourType Quantity)
{
    return Model.GenInfo.UnitTypeToString(ContourTypeUnitType(Quantity));
}

QString ResultText(TContourType Quantity, TNSPType Kind, double Value)
{
    if (Kind == nspStressPoint || Kind == nspStructureStressPoint) {
        if (Quantity == ctPlasticPointTypeText)
            return PlasticPointCaption(std::isnan(Value) ? 0 : int(Value));
        if (IsPlasticPointHistoryContourType(Quantity))
            return Value > 0 ? QStringLiteral("X") : QString();
    }
    return FloatToStrGeneral(Value, 15).replace(u'.', QLocale().decimalPoint());
}

// --- Materials of structures

TSvkMaterial* GetStructureMaterial(const TDataModel& Model, const TStructure& Structure)
{
    return GetStructureMaterialByNumber(*Model.Materials, Structure.StructureType(), Structure.MaterialID);
}

QString GetStructureMaterialName(const TDataModel& Model, const TStructure& Structure)
{
    if (const TSvkMaterial* Material = GetStructureMaterial(Model, Structure))
        return u'(' + Material->Identification() + u')';
    return TranslateFormat(QStringLiteral("(Mat. Set: %d)"), Structure.MaterialID);
}

// --- Where results are shown

namespace {

// What a quantity needs of the soil to mean anything.
enum TNeed : std::uint8_t {
    ndSoil,
    ndNothing,
    ndWetCluster,
    ndStress,
    ndStrength,
    ndWater,
    ndHardening,
    ndStateParameters,
    ndSmallStrain,
    ndAnisotropicStrength
};

struct TNeedOfRange
{
    TNeed Need;
    TContourType First, Last;
};
constexpr TNeedOfRange Needs[] = {
    {ndNothing, ctX, ctZ},
    {ndNothing, ctQualityLength, ctQualityVolumeQ},
    {ndNothing, ctVolume, ctArea},
    {ndNothing, ctIsCurved, ctCurvedFac},
    {ndNothing, ctQualityLinLength, ctQualityMesh},
    {ndWetCluster, ctPSteadyWithSuction, ctPSteadyWithSuction},
    {ndStress, ctSigxxE, ctMeanTotStress},
    {ndStress, ctDeviatoricStress, ctTotShearStress},
    {ndStress, ctSigmaTotal1, ctPrincipalTotalStress},
    {ndStress, ctPrincipalEffectiveStress, ctSigmaEffective3},
    {ndStress, ctSigmaTSum2, ctSigmaESum2},
    {ndStrength, ctRelativeShearStress, ctRelativeShearStress},
    {ndStrength, ctMobilizedShearStrength, ctMobilizedShearStrength},
    {ndStrength, ctPhi, ctPhi},
    {ndStrength, ctTotalShearStrength, ctTotalShearStrength},
    {ndWater, ctPExcess, ctPSteady},
    {ndWater, ctFlowField, ctSaturation},
    {ndWater, ctRelPermability, ctRelPermability},
    {ndWater, ctSuction, ctEffSaturation},
    {ndWater, ctQEPP, ctQEPPz},
    {ndWater, ctPExcessMin, ctPExcessMax},
    {ndWater, ctPExcessPhaseMin, ctPExcessPhaseMax},
    {ndWater, ctPActivePhase, ctPActivePhase},
    {ndWater, ctPWater, ctPWater},
    {ndWater, ctEffSuction, ctEffSuction},
    {ndHardening, ctIsotropicOCR, ctIsotropicOCR},
    {ndHardening, ctEquivalentIsotropicStress, ctIsotropicPreconsolidationStress},
    {ndHardening, ctHardParam, ctHardParam},
    {ndStateParameters, ctStateParameter, ctStateParameter},
    {ndSmallStrain, ctStrainHistory_xx, ctMinRelStiff},
    {ndAnisotropicStrength, ctASSGammaP, ctASSRKappa},
};

constexpr auto NeedOfQuantity = [] {
    std::array<TNeed, ContourTypeCount> Table{};
    for (const TNeedOfRange& Range : Needs)
        for (int Quantity = Range.First; Quantity <= Range.Last; ++Quantity)
            Table[Quantity] = Range.Need;
    return Table;
}();

} // namespace

bool DoSkipResultDisplay(const TDataModel& Model, TContourType Quantity, const TCluster& Cluster,
                         TShowStressForNonPorous ShowStressForNonPorous)
{
    const TNeed Need = Quantity < ContourTypeCount ? NeedOfQuantity[Quantity] : ndSoil;
    if (Need == ndNothing)
        return false;
    if (Need == ndWetCluster)
        return !Cluster.HasSoil || Cluster.IsDry;
    const TSvkMaterial* Material = Cluster.Material;
    if (!Material || !Cluster.HasSoil)
        return true;

    const bool ShowsNonPorous =
        ShowStressForNonPorous == ssfnpAlways ||
        (ShowStressForNonPorous == ssfnpFromProjectSetting && Model.ShowStressForNonPorous);
    const bool IsHidden = !ShowsNonPorous && MaterialIsNonporous(Material);
    switch (Need) {
    case ndStress:
        return IsHidden;
    case ndStrength:
        return IsHidden || MaterialIsElastic(Material);
    case ndWater:
        return MaterialIsNonporous(Material) || MaterialIsUnDrainedC(Material) || Cluster.IsDry;
    case ndHardening:
        return !MaterialIsIsotropic(Material);
    case ndStateParameters:
        return !MaterialIsUserDefined(Material) && !MaterialIsIsotropic(Material);
    case ndSmallStrain:
        return !MaterialIsHssmall(Material);
    case ndAnisotropicStrength:
        return !MaterialIsASS(Material);
    default:
        return false;
    }
}
