/*
 * Decides where a quantity is left out of the display. FactsOf gives the kind of soil a quantity
 * needs, and DoSkipResultDisplay compares that need with the cluster's water and material.
 * HasNumberAt builds on this answer, while HiddenMaterials looks through the active clusters for
 * one where the user hides the quantity.
 */
#include "results/SkippedResults.h"

#include "model/MaterialLookup.h"
#include "model/mesh/SoilElem.h"
#include "results/HiddenMaterial.h"
#include "storage/quantities/PrincipalValues.h"
#include "storage/quantities/QuantityFacts.h"

bool DoSkipResultDisplay(const TDataModel& Model, const TExtendedContourType& Quantity,
                         const TCluster& Cluster, TShowStressForNonPorous ShowStressForNonPorous)
{
    using enum TSoilNeed;
    // One variable that does not apply is enough to skip the formula. A formula without variables
    // is not skipped.
    if (Quantity.ContourType == ctCalcParameter)
        return std::ranges::any_of(
            Model.CalculatedResults.GetCalcContourTypes(Quantity.Parameter), [&](TContourType Variable) {
                return DoSkipResultDisplay(Model, {Variable}, Cluster, ShowStressForNonPorous);
            });
    const TSoilNeed Need = FactsOf(Quantity.ContourType).Soil;
    if (Need == NoSoil)
        return false;
    // Comes before the test for a material, so a wet cluster with soil passes even if no material
    // is assigned.
    if (Need == WetCluster)
        return !Cluster.HasSoil || Cluster.IsDry;
    const TSvkMaterial* Material = Cluster.Material;
    if (!Material || !Cluster.HasSoil)
        return true;

    // With ssfnpNever both parts are false, whatever the project setting says.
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

QStringList HiddenMaterials(const TDataModel& Model, const TExtendedContourType& Quantity)
{
    if (Model.ShowStressForNonPorous)
        return {};
    // Ends at the first such cluster, so the list holds one text at most.
    for (std::size_t Index = 0; Index < Model.Clusters.size(); ++Index)
        if (IsClusterActive(Model.Clusters, int(Index), Model.Mesh) &&
            IsHiddenByUser(Model, Quantity, Model.Clusters[Index]))
            return {HiddenMaterialText()};
    return {};
}

bool HasNumberAt(const TDataModel& Model, const TExtendedContourType& Quantity, const TSoilElem& Element,
                 const TStructure* Structure)
{
    // The element is tested first, as a place without one has no cluster to ask for.
    return PrincipalValuesOf(Quantity.ContourType).empty() && (!Structure || Structure->Enabled) &&
           !(Element && DoSkipResultDisplay(Model, Quantity, Model.ClusterOf(Element)));
}
