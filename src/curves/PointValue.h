#pragma once

#include "entities/selection/NodeStressPoint.h"
#include "loading/steps/StepPart.h"
#include "results/ResultEntity.h"

#include <optional>

// Where a curve point lies in a model, active or not; a node has no element yet. Nothing if the model has no
// such point, or the structure does not use the node.
std::optional<TResultEntity> FindEntity(const TDataModel& Model, const TCurvePoint& Point);

// The result groups that a quantity is made of, also a user formula.
TResultGroupSet ResultGroupsOf(const TDataModel& Model, TContourType Quantity, TResultParameter Parameter);

// One quantity at one curve point, in any step of any model of the same project.
class TPointValue
{
public:
    TPointValue(const TDataModel& Model, const TCurvePoint& Point, TContourType Quantity,
                TResultParameter Parameter, bool IsSmoothed = true);

    // Adds what must be read of a step.
    void AddNeeds(TStepPart& Part) const;
    // What the result table shows, in storage units; at a soil node the value of the point's element while
    // that is active, or of the lowest active one that has any: beside it may be concrete or dry soil. NaN
    // where the table has no row or no number.
    double Of(const TResultData& Results) const;
    // Whether the setting for nonporous material hides the quantity in soil that the point belongs to.
    bool IsHiddenByUser(const TResultData& Results) const;

private:
    double AtNode(const TResultData& Results) const;
    double InSoil(const TResultData& Results, const TResultEntity& Entity) const;

    TCurvePoint FPoint;
    TContourType FQuantity;
    TResultParameter FParameter;
    bool FIsSmoothed;
    TStepPart FNeeds;
    std::vector<int> FStructuresAtNode; // for a node by itself
};
