#pragma once

#include "results/ResultPoint.h"
#include "results/ResultQuery.h"

#include <optional>

// The pressure of water as deep as the model is large: what pressures, stresses and loads are compared with
// where the others are not known.
double UsualPressure(const TDataModel& Model);
// What the errors of a solver, which come from the whole mesh, leave of a stress or pressure that is 0.
// Curves read only a few places and have to show the same, so it follows from the model.
double NegligibleStress(const TDataModel& Model);
// The same of a force or moment. It doesn't grow with the model: a light load on a wide one is a load.
double NegligibleForce(const TDataModel& Model);

// The results at a soil node, stress point or element, or at a node without an element, from the result
// buffers and the mesh. Nodal stresses and the like are extrapolated from the stress points.
class TSoilResultPoint final : public TResultPoint
{
public:
    TSoilResultPoint(const TResultData& Results, const TResultEntity& Entity, const TQueryOptions& Options);

    double OwnScalar(TContourType Quantity, TResultParameter Parameter) const override;
    TSvkPoint OwnVector(TContourType Quantity) const override;
    TStressRec Stress() const override;
    TStrainRec Strain(TContourType Kind) const override;
    TMaterialProperties SoilProperties() const override;
    bool IsDry() const override { return HasElement() && Cluster().IsDry; }
    const TCalculatedResults* UserFormulas() const override { return &FResults.Model().CalculatedResults; }
    double StressError(double Largest) const override;
    double MeanAround(TContourType Quantity) const override;

    struct TField;

private:
    bool IsNode() const { return FEntity.Kind == nspNode; }
    bool IsStressPoint() const { return FEntity.Kind == nspStressPoint; }
    bool HasElement() const { return FEntity.Element >= 0; }
    const TMesh& Mesh() const { return FResults.Model().Mesh; }
    int NodeIndex() const;                   // -1 unless the entity is a node
    const TNodeSmoothing* Smoothing() const; // null if the node has only the values of its own element
    // Calls Add(Point, Weight) for those of the elements that are averaged at a node.
    template <typename TAdd> void ForEachStressPointAround(TAdd Add) const;
    const TCluster& ClusterOf(int Element) const
    {
        return FResults.Model().Clusters[Mesh().ClusterOf(Element)];
    }
    const TCluster& Cluster() const { return ClusterOf(FEntity.Element); } // only with an element

    // Reads consecutive components, from FirstValue on, of a buffer at stress points or element nodes.
    void Read(TResultBuffer Buffer, std::span<double> Values, int FirstValue = 0) const;
    // Values up to Negligible, or nothing beside the others at the place or around it, become 0. Nullopt
    // keeps all.
    template <typename TTakesPart>
    void ReadField(const TField& Field, std::span<double> Values, TTakesPart TakesPart,
                   std::optional<double> Negligible) const;
    // Reads one component of a node buffer.
    double NodeValue(TResultBuffer Buffer, int Node, int Component) const;
    TSvkPoint NodeVector(TResultBuffer Buffer) const;

    double StateParameter(TContourType Quantity, TResultParameter Parameter, double NotApplicable) const;
    double ElementScalar(TContourType Quantity) const;

    const TResultData& FResults;
    const TResultEntity FEntity;
    const TQueryOptions FOptions;
};

// The buffer that holds a vector quantity such as ctUtot, if one does.
std::optional<TResultBuffer> VectorBufferOf(TContourType Quantity);
// The value of a plastic-point quantity for a code and its history bits; NaN for other quantities.
double PlasticState(TContourType Quantity, int Plasticity, std::uint16_t History);
