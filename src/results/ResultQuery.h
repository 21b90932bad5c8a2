#pragma once

#include "model/elements/ShapeData.h"
#include "results/ResultData.h"
#include "results/ResultEntity.h"
#include "storage/quantities/UnitConversion.h"

#include <concepts>

// A Boolean without a default value: code that leaves it out does not compile.
class TRequiredChoice
{
public:
    constexpr TRequiredChoice(std::same_as<bool> auto Value) : FValue(Value) {}
    constexpr operator bool() const { return FValue; }

private:
    bool FValue;
};

struct TQueryOptions
{
    // At nodes: average over the surrounding elements of the same soil, instead of the element's own value.
    // What a view shows follows its "Use result smoothing" (TDisplayManager::SmoothMode).
    TRequiredChoice IsSmoothed;
    // For values that are used in geometry or computations instead of being displayed.
    bool InStorageUnits = false;
    // Of ctStateParameter and ctCalcParameter.
    TResultParameter Parameter{};
    // The value returned where the material lacks that state parameter.
    double NoStateParameterResult = 0;
};

// One result quantity of the loaded step, at any node, stress point or element:
//
//   const TResultQuery Settlement(Results, ctUy, {.IsSmoothed = true});
//   double Value = Settlement.Value(TResultEntity::SoilNode(Element, Local));
//   Settlement.ElementValues(nspNode, 0, Values);            // the whole mesh, on all processors
//
// Values are in the display units at the time of construction; NaN means no value. A query holds no results:
// it is cheap to create and copy, thread-safe, and gives the same numbers for any thread count.
class TResultQuery
{
public:
    TResultQuery(const TResultData& Results, TContourType Quantity, const TQueryOptions& Options);

    // From storage units to the units of its values; what differs by 1 there differs by this factor here.
    double UnitFactor() const { return FConversion.Factor; }

    // --- One entity
    double Value(const TResultEntity& Entity) const;
    // A component quantity returns a vector along its own axis.
    TSvkPoint Vector(const TResultEntity& Entity) const;
    // The tensor that a principal stress or strain belongs to, in storage units and without pore pressure;
    // the unit tensor for other quantities.
    TSymmetricTensor Tensor(const TResultEntity& Entity) const;
    // Interpolates between the nodes of a soil element or structure. Returns 1e-100 without an element.
    double ValueAt(const TResultEntity& Element, const TLocalPos& Position) const;

    // --- Many, in parallel
    void Values(std::span<const TResultEntity> Entities, std::span<double> Values) const;
    void Vectors(std::span<const TResultEntity> Entities, std::span<TSvkPoint> Vectors) const;
    // The values at all nodes (nspNode, NrNodes per element), at all stress points (nspStressPoint) or per
    // element (nspSoilElement) of consecutive soil elements, until Values is full.
    void ElementValues(TNSPType Kind, int FirstElement, std::span<double> Values) const;
    // Whether neighbouring elements of one soil have the same value at a common node: smoothing is on, and
    // the quantity is no property of the element such as its quality.
    bool SharesNodeValues() const;
    // The smoothed field in compact form: one value per entry of TResultData::NodeSmoothing, whose EntryOf
    // maps an element node to its entry.
    std::vector<double> SmoothedValues() const;

private:
    double StoredValue(const TResultEntity& Entity) const;
    TSvkPoint StoredVector(const TResultEntity& Entity) const;

    const TResultData* FResults;
    TContourType FQuantity;
    TQueryOptions FOptions;
    TUnitConversion FConversion; // from storage units to display units
};
