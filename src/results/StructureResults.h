#pragma once

#include "model/elements/ShapeFunctions.h"
#include "model/structures/StructureForces.h"
#include "results/ResultEntity.h"
#include "results/ResultPoint.h"

#include <vector>

class TDataModel;
class TResultData;
enum TForceCondition : std::uint8_t;
struct TStructure;

// A node or stress point of a structure, or the structure as a whole: its forces, deformations, loads and
// shape.
class TStructureResultPoint final : public TResultPoint
{
public:
    TStructureResultPoint(const TResultData& Results, const TResultEntity& Entity, bool IsSmoothed);

    double OwnScalar(TContourType Quantity, TResultParameter Parameter) const override;
    TSvkPoint OwnVector(TContourType Quantity) const override;
    TMaterialProperties SoilProperties() const override;
    bool HasEffectiveSaturation() const override;
    double StressError(double Largest) const override;
    double MeanAround(TContourType Quantity) const override; // in this element
    std::optional<TStructureCoordSystem> LocalCoords() const override;

private:
    double ForceScalar(TForceField Field, TForceCondition Condition) const;
    double NodeScalar(TContourType Quantity, TResultParameter Parameter) const;
    double ElementScalar(TContourType Quantity) const;

    const TResultData& FResults;
    const TResultEntity FEntity;
    const bool FIsSmoothed;
    const TStructure* FStructure;
};

// Whether the quantity is read from the forces that the files have for each element, or follows from them.
bool IsStructureForce(TContourType Quantity);

// Whether the quantity is one of shape that the element does not have: flat elements have an area, lines a
// length, and only triangles a quality, so none of the walls of a layered project.
bool LacksQuality(const TStructure& Structure, TContourType Quantity);

// The direction (ctCUtot) in which a soil node that interfaces or connections duplicate is drawn apart; (0,
// 0, 0) for other nodes.
TSvkPoint SoilConnectivityDisplacement(const TResultData& Results, int Node);

// The shape functions of a structure's nodes at a position along it; 0 beyond its last node.
TShapeArray StructureShapeArray(const TDataModel& Model, int Structure, const TLocalPos& Position);

// Indices of the nodes that are never smoothed: those of plates and geogrids without interfaces inside one
// soil material, across which results may jump.
std::vector<int> UnsmoothedStructureNodes(const TDataModel& Model);
