/*
 * Tells whether elements can disagree on a quantity at a common node: it takes the groups that
 * belong to nodes away from the quantity's result groups and looks whether one is left. A formula
 * is smoothable as soon as one of its variables is.
 */
#include "results/Smoothable.h"

#include "results/StructureFields.h"
#include "results/StructureResults.h"
#include "storage/quantities/QuantityFacts.h"

// The results of the soil that belong to a node. All others are calculated in the elements.
static constexpr TBits<TResultGroup> GroupsOfNodes{
    rgTotalDisplacements,    rgPhaseDisplacements, rgIncrementalDisplacements,
    rgSumPhaseDisplacements, rgVelocities,         rgAccelerations};

bool IsSmoothable(const TDataModel& Model, const TExtendedContourType& Quantity,
                  const TStructureTypeSet& Kinds)
{
    const TContourType Type = Quantity.ContourType;
    if (Type == ctCalcParameter)
        return std::ranges::any_of(
            Model.CalculatedResults.GetCalcContourTypes(Quantity.Parameter),
            [&](TContourType Variable) { return IsSmoothable(Model, {Variable}, Kinds); });
    // One group outside GroupsOfNodes is enough, even if the quantity is in a node group too.
    const bool IsOfElements = (FactsOf(Type).Results - GroupsOfNodes).Bits != 0;
    return (Kinds.Has(fsSoil) && IsOfElements) ||
           (HasSmoothedForces(Model.GenInfo, Kinds) && (IsOfElements || IsStructureForce(Type)));
}
