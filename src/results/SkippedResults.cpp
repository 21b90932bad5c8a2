#include "results/SkippedResults.h"

#include "model/MaterialLookup.h"
#include "storage/quantities/QuantityFacts.h"

bool DoSkipResultDisplay(const TDataModel& Model, TContourType Quantity, const TCluster& Cluster,
                         TShowStressForNonPorous ShowStressForNonPorous)
{
    using enum TSoilNeed;
    const TSoilNeed Need = FactsOf(Quantity).Soil;
    if (Need == NoSoil)
        return false;
    if (Need == WetCluster)
        return !Cluster.HasSoil || Cluster.IsDry;
    const TSvkMaterial* Material = Cluster.Material;
    if (!Material || !Cluster.HasSoil)
        return true;

    const bool ShowsNonPorous =
        ShowStressForNonPorous == ssfnpAlways ||
        (ShowStressForNonPorous == ssfnpFromProjectSetting && Model.ShowStressForNonPorous);
    const bool IsHidden = !ShowsNonPorous && MaterialIsNonporous(Material);
    switch (Need) {
    case StressedSoil:
        return IsHidden;
    case PlasticSoil:
        return IsHidden || MaterialIsElastic(Material);
    case PorousSoil:
        return MaterialIsNonporous(Material) || MaterialIsUnDrainedC(Material) || Cluster.IsDry;
    case HardeningSoil:
        return !MaterialIsIsotropic(Material);
    case SoilWithState:
        return !MaterialIsUserDefined(Material) && !MaterialIsIsotropic(Material);
    case SmallStrainSoil:
        return !MaterialIsHssmall(Material);
    case AnisotropicSoil:
        return !MaterialIsASS(Material);
    default:
        return false;
    }
}
