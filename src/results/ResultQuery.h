#pragma once

#include "model/elements/ShapeData.h"
#include "results/ResultData.h"
#include "results/ResultEntity.h"

struct TQueryOptions
{
    // Nodes: the mean of the elements around a node that consist of the same soil; else the element's own
    // value.
    bool IsSmoothed = true;
    // For what is positioned or computed with, not shown.
    bool InStorageUnits = false;
    // Which state parameter (ctStateParameter) or which user formula (ctCalcParameter), from 0.
    int Parameter = 0;
    // The answer where the material hasn't got that state parameter.
    double NoStateParameterResult = 0;
};

// One result quantity of the loaded step, at any node, stress point or element:
//
//   const TResultQuery Settlement(Results, ctUy);
//   double Value = Settlement.Value(TResultEntity::SoilNode(Element, Local));
//   Settlement.ElementValues(nspNode, 0, Values);            // the whole mesh, on all processors
//
// Values are in the units on display when the query was made, NaN where there is none. A query keeps nothing
// but the question: it is free to make and to copy, may be asked from several threads, and gives the same
// numbers whatever their count.
class TResultQuery
{
public:
    TResultQuery(const TResultData& Results, TContourType Quantity, const TQueryOptions& Options = {});

    // --- One entity
    double Value(const TResultEntity& Entity) const;
    // A component answers a vector along its own axis.
    TSvkPoint Vector(const TResultEntity& Entity) const;
    // Principal directions of the tensor that a principal stress or strain belongs to; the axes for other
    // quantities.
    TTensor Directions(const TResultEntity& Entity) const;
    // Between the nodes of a soil element or a structure; outside the model 1e-100.
    double ValueAt(const TResultEntity& Element, const TLocalPos& Position) const;

    // --- Many, in parallel
    void Values(std::span<const TResultEntity> Entities, std::span<double> Values) const;
    void Vectors(std::span<const TResultEntity> Entities, std::span<TSvkPoint> Vectors) const;
    // All nodes (nspNode, NrNodes per element), stress points (nspStressPoint) or one value each
    // (nspSoilElement) of consecutive soil elements, as many as Values has room for.
    void ElementValues(TNSPType Kind, int FirstElement, std::span<double> Values) const;
    // Whether neighbouring elements of one soil have the same value at a common node: smoothing is on, and
    // the quantity is no property of the element such as its quality.
    bool SharesNodeValues() const;
    // The smoothed field in its shortest form: one value per entry of TResultData::NodeSmoothing, whose
    // EntryOf tells where a node of an element finds its value.
    std::vector<double> SmoothedValues() const;

private:
    double StoredValue(const TResultEntity& Entity) const;
    TSvkPoint StoredVector(const TResultEntity& Entity) const;

    const TResultData* FResults;
    TContourType FQuantity;
    TQueryOptions FOptions;
    double FFactor = 1; // from the project's units to those on display
};
