#pragma once

#include "crosssections/SoilCut.h"
#include "crosssections/StructureCut.h"
#include "results/BetweenNodes.h"
#include "results/ResultQuery.h"

// The normal and shear stresses and strains, which need the direction of a cut.
bool IsCutQuantity(TContourType Quantity);
// The principal stresses or strains, which bound such a quantity on every cut.
TContourType PrincipalQuantityOf(TContourType CutQuantity);

// One result quantity of the loaded step on a cut:
//
//   const TCutQuery Pressure(Results, Frame, ctEffNormalStress, {.IsSmoothed = true});
//   const std::vector<double> Values = Pressure.Values(Cut);
//
// A value is the element's node values times its shape functions, kept within the quantity's bounds; the
// smoothing option chooses the node values, and nothing else is smoothed. A missing value stays NaN. Units
// and thread safety are those of TResultQuery.
//
// With the frame's normal n: the normal stress is n.S.n, the shear (2D) and horizontal shear t.S.n, the
// vertical shear up.S.n. Strains likewise; shear strains are engineering strains.
class TCutQuery
{
public:
    TCutQuery(const TResultData& Results, const TCutFrame& Frame, TContourType Quantity,
              const TQueryOptions& Options);

    // --- Soil
    // One per point of the cut, computed in parallel. Only the cut elements are queried.
    std::vector<double> Values(const TSoilCut& Cut) const;
    std::vector<TSvkPoint> Vectors(const TSoilCut& Cut) const;
    // Anywhere in an element, such as a picked point or a Gauss point; NaN for element -1.
    double Value(int Element, const TLocalPos& Local) const;

    // --- Structures
    double Value(const TCSStructurePoint& Point) const;
    TSvkPoint Vector(const TCSStructurePoint& Point) const;

    struct TProjection;

private:
    double StoredNodeValue(int Element, int Node) const;
    double Finish(double Stored) const;

    const TResultData* FResults;
    TQueryOptions FOptions;
    TResultQuery FStored;           // in storage units
    const TProjection* FProjection; // null unless IsCutQuantity
    TSvkPoint FNormal, FDirection;  // the projection is FDirection.S.FNormal
    double FLower, FUpper;
    TBetweenNodes FBetweenNodes;
    TUnitConversion FConversion;
};
