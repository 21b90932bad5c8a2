#pragma once

#include "results/ResultPoint.h"
#include "results/ResultQuery.h"

// A node, stress point or element of the soil, or a node by itself, with what the result buffers and the mesh
// hold there. Nodes get their values from the stress points of the elements around them.
class TSoilResultPoint final : public TResultPoint
{
public:
    TSoilResultPoint(const TResultData& Results, const TResultEntity& Entity, const TQueryOptions& Options);

    double OwnScalar(TContourType Quantity, int Parameter) const override;
    TSvkPoint OwnVector(TContourType Quantity) const override;
    TStressRec Stress() const override;
    TStrainRec Strain(TContourType Kind) const override;
    TMaterialProperties SoilProperties() const override;
    bool IsDry() const override { return HasElement() && Cluster().IsDry; }
    TUnitType StateParameterUnit(int Parameter) const override;
    const TCalculatedResults* UserFormulas() const override { return &FResults.Model().CalculatedResults; }

    struct TField;

private:
    bool IsNode() const { return FEntity.Kind == nspNode; }
    bool IsStressPoint() const { return FEntity.Kind == nspStressPoint; }
    bool HasElement() const { return FEntity.Element >= 0; }
    const TMesh& Mesh() const { return FResults.Model().Mesh; }
    int NodeIndex() const; // -1 for what isn't a node
    const TCluster& ClusterOf(int Element) const
    {
        return FResults.Model().Clusters[Mesh().ClusterOf(Element)];
    }
    const TCluster& Cluster() const { return ClusterOf(FEntity.Element); } // only with an element

    // From values at stress points or element nodes: some of the values that a buffer has per point.
    void Read(TResultBuffer Buffer, std::span<double> Values, int FirstValue = 0) const;
    template <typename TTakesPart, typename TIsNoise>
    void ReadField(const TField& Field, std::span<double> Values, TTakesPart TakesPart,
                   TIsNoise IsNoise) const;
    // From values at nodes.
    double NodeValue(TResultBuffer Buffer, int Node, int Component) const;
    TSvkPoint NodeVector(TResultBuffer Buffer) const;

    double StateParameter(TContourType Quantity, int Parameter, double NotApplicable) const;
    double ElementScalar(TContourType Quantity) const;

    const TResultData& FResults;
    const TResultEntity FEntity;
    const TQueryOptions FOptions;
};

// Whether a stress point yields, and what it has been through: one bit per state. NaN for other quantities.
double PlasticState(TContourType Quantity, int Plasticity, std::uint16_t History);
