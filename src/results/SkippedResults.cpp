#include "results/SkippedResults.h"

#include "model/MaterialLookup.h"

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
