/*
 * Answers yes-or-no questions about result quantities, and gives their fixed bounds, from the
 * table behind FactsOf. Most functions test one kind in the row of the quantity; units, fluxes and
 * bounds come from other sources. A new quantity is classified by its row, without a change here.
 */
#include "storage/quantities/QuantityFacts.h"

namespace {

using K = TQuantityKind;

bool Is(TContourType ContourType, K Kind)
{
    return FactsOf(ContourType).Is(Kind);
}

} // namespace

bool HasStressUnit(TContourType ContourType)
{
    return ContourTypeUnitType(ContourType) == utStress;
}

bool IsZComponentContourType(TContourType ContourType)
{
    return Is(ContourType, K::ZComponent);
}

bool IsPrincipalDirectionContourType(TContourType ContourType)
{
    return Is(ContourType, K::PrincipalDirection);
}

bool IsZZNormalContourType(TContourType ContourType)
{
    return Is(ContourType, K::ZZNormal);
}

// A kind of its own, not derived from MeshQuality: a row needs both kinds for both functions to
// return true. The same holds for Groundwater and GroundwaterFlow.
bool IsMeshQualityOrGeometryContourType(TContourType ContourType)
{
    return Is(ContourType, K::MeshQualityOrGeometry);
}

bool IsMeshQualityContourType(TContourType ContourType)
{
    return Is(ContourType, K::MeshQuality);
}

bool IsStructureStressPointContourType(TContourType ContourType)
{
    return Is(ContourType, K::AtStructureStressPoints);
}

bool IsGroundwaterContourType(TContourType ContourType)
{
    return Is(ContourType, K::Groundwater);
}

// No kind exists for fluxes, so the way of drawing decides. A flux quantity that is drawn in
// another way is not recognised here.
bool IsFluxContourType(TContourType ContourType)
{
    const TDrawnAs DrawnAs = FactsOf(ContourType).DrawnAs;
    return DrawnAs == TDrawnAs::Flux || DrawnAs == TDrawnAs::HeatFlux;
}

bool IsPlasticPointContourType(TContourType ContourType)
{
    return Is(ContourType, K::PlasticPoint);
}

bool IsPlasticPointHistoryContourType(TContourType ContourType)
{
    return Is(ContourType, K::PlasticPointHistory);
}

bool IsDisplacementContourType(TContourType ContourType)
{
    return Is(ContourType, K::Displacement);
}

bool IsVelocityContourType(TContourType ContourType)
{
    return Is(ContourType, K::Velocity);
}

bool IsAccelerationContourType(TContourType ContourType)
{
    return Is(ContourType, K::Acceleration);
}

bool IsStrainContourType(TContourType ContourType)
{
    return Is(ContourType, K::Strain);
}

bool IsStressContourType(TContourType ContourType)
{
    return Is(ContourType, K::Stress);
}

bool IsMaterialParameterContourType(TContourType ContourType)
{
    return Is(ContourType, K::MaterialParameter);
}

bool IsPorePressureContourType(TContourType ContourType)
{
    return Is(ContourType, K::PorePressure);
}

bool IsGroundwaterFlowContourType(TContourType ContourType)
{
    return Is(ContourType, K::GroundwaterFlow);
}

bool IsInterfaceContourType(TContourType ContourType)
{
    return Is(ContourType, K::Interface);
}

bool IsStructureForceContourType(TContourType ContourType)
{
    return Is(ContourType, K::StructureForce);
}

bool IsStructureNodeContourType(TContourType ContourType)
{
    return Is(ContourType, K::AtStructureNodes);
}

bool IsSoilNodeContourType(TContourType ContourType)
{
    return Is(ContourType, K::AtSoilNodes);
}

// The kind marks the exception, so a quantity shows its maximum unless its row says otherwise.
bool ShowsMaximumValue(TContourType ContourType)
{
    return !Is(ContourType, K::NoMaximum);
}

bool ShowsMinimumValue(TContourType ContourType)
{
    return !Is(ContourType, K::NoMinimum);
}

// A row without bounds has infinite ones, which become nullopt here. With a lower bound of 0 and
// no upper one, this returns 0 and GetContourTypeUpperBound returns nullopt. Callers must tell a
// bound of 0 from none, so they should test the optional and not its value.
std::optional<double> GetContourTypeLowerBound(TContourType ContourType)
{
    const double Bound = FactsOf(ContourType).Bounds.Lower;
    return std::isinf(Bound) ? std::nullopt : std::optional(Bound);
}

std::optional<double> GetContourTypeUpperBound(TContourType ContourType)
{
    const double Bound = FactsOf(ContourType).Bounds.Upper;
    return std::isinf(Bound) ? std::nullopt : std::optional(Bound);
}
