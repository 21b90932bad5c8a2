/*
 * Evaluates one result quantity at the points of a soil cut or on cut structures. The constructor
 * looks up whether the quantity is a projection of a tensor onto the cut's directions and fixes
 * the bounds and the unit conversion. Soil values then take one path: node values in storage
 * units, interpolation with the shape functions, and last the clamp and conversion in Finish.
 * Arrays for a whole cut are filled in parallel over its pieces, with a cache for smoothed node
 * values.
 */
#include "crosssections/CutQuery.h"

#include "core/math/FieldSize.h"
#include "core/math/Traction.h"
#include "core/tasks/Tasks.h"
#include "results/NodeSmoothing.h"
#include "results/ResultInfo.h"
#include "results/SoilResultPoint.h"
#include "results/StructureResults.h"

#include <algorithm>

struct TCutQuery::TProjection
{
    TContourType Quantity;
    TContourType Strain; // which strains; ctNone for the stresses
    // A pointer to member, so that the constant table can name a direction before there is a
    // frame; the constructor applies it to the frame it is given.
    TSvkPoint TCutFrame::*Direction;
};

namespace {

constexpr auto Normal = &TCutFrame::Normal, Tangent = &TCutFrame::Tangent, Up = &TCutFrame::Up;

constexpr TCutQuery::TProjection Projections[] = {
    {ctEffNormalStress, ctNone, Normal},
    {ctTotNormalStress, ctNone, Normal},
    {ctTotShearStress, ctNone, Tangent},
    {ctHorizontalShearStress, ctNone, Tangent},
    {ctVerticalShearStress, ctNone, Up},
    {ctTotalNormalStrain, ctEps, Normal},
    {ctTotalShearStrain, ctEps, Tangent},
    {ctTotalHorizontalShearStrain, ctEps, Tangent},
    {ctTotalVerticalShearStrain, ctEps, Up},
    {ctPhaseNormalStrain, ctPEps, Normal},
    {ctPhaseShearStrain, ctPEps, Tangent},
    {ctPhaseHorizontalShearStrain, ctPEps, Tangent},
    {ctPhaseVerticalShearStrain, ctPEps, Up},
    {ctIncrementalNormalStrain, ctdEps, Normal},
    {ctIncrementalShearStrain, ctdEps, Tangent},
    {ctIncrementalHorizontalShearStrain, ctdEps, Tangent},
    {ctIncrementalVerticalShearStrain, ctdEps, Up},
};

const TCutQuery::TProjection* ProjectionOf(TContourType Quantity)
{
    // A linear search over a short table. Null is the normal answer for a quantity that is read as
    // stored, so callers have to test for it.
    const auto Found = std::ranges::find(Projections, Quantity, &TCutQuery::TProjection::Quantity);
    return Found == std::end(Projections) ? nullptr : Found;
}

double Project(const TSvkPoint& Direction, const TSymmetricTensor& S, const TSvkPoint& N)
{
    // The traction on the plane with normal N is reduced to its component along Direction. A
    // component that is negligible beside the whole traction becomes exactly 0, so that rounding
    // does not show up as a small shear stress where the traction is purely normal.
    const TSvkPoint Whole = Traction(S, N);
    const double Part = TSvkPoint::InProd(Direction, Whole);
    return IsNothingBeside(Whole.GetLength(), Part) ? 0 : Part;
}

TQueryOptions InStorageUnits(TQueryOptions Options)
{
    Options.InStorageUnits = true;
    return Options;
}

// Interpolates NodeValue(Element, Node) at all points. Smoothing is null unless elements share node values.
template <typename T, typename F>
std::vector<T> InterpolateAll(const TSoilCut& Cut, const TNodeSmoothing* Smoothing,
                              const TBetweenNodes& Interpolate, F NodeValue)
{
    // The cut must have at least one piece, since the first one is read below; Values and Vectors
    // return early for an empty cut.
    std::vector<T> Result(Cut.Coords.size());
    // What is computed on first use (strains) is parallel only outside a parallel loop.
    NodeValue(Cut.Pieces.front().Element, 0);
    const TElementTraits& Type = Cut.Mesh->ElementType();
    constexpr std::int64_t MinimumPerRange = 200;
    // Ranges run over pieces, and pieces share no points, so threads write to separate entries of
    // Result without a lock.
    const auto FillRange = [&](std::int64_t First, std::int64_t End) {
        // A smoothed value costs a visit to all elements around the node, and several cut elements need it.
        // The latest are cached by their entry.
        std::vector<std::pair<int, T>> Cache(
            Smoothing ? std::min<std::int64_t>(8 * (End - First), 8191) | 1 : 0, {-1, T()});
        const auto Cached = [&](int Element, int Node) {
            const int Entry = Smoothing ? Smoothing->EntryOf(Element, Node) : -1;
            // Without smoothing the entry is -1, which also keeps the empty cache from being
            // indexed. An element that is not a member of the entry has its own value there, which
            // must not be mixed with the shared one.
            if (Entry < 0 || !Smoothing->IsMember(Entry, Element))
                return NodeValue(Element, Node);
            // Entries with the same remainder displace each other. A range of 200 pieces gets 1600
            // | 1 = 1601 slots, so entries 5 and 1606 compete for slot 5, and a displaced value is
            // computed again.
            auto& Slot = Cache[Entry % Cache.size()];
            if (Slot.first != Entry)
                Slot = {Entry, NodeValue(Element, Node)};
            return Slot.second;
        };
        // Sized for the largest element type; only the first NrNodes values are filled and read.
        std::array<T, std::tuple_size_v<TShapeArray>> AtNodes{};
        for (const TCutPiece& Piece : std::span(Cut.Pieces).subspan(First, End - First)) {
            for (int Node = 0; Node < Type.NrNodes; ++Node)
                AtNodes[Node] = Cached(Piece.Element, Node);
            for (int Point = Piece.FirstPoint; Point < Piece.FirstPoint + Piece.PointCount; ++Point)
                Result[Point] = Interpolate(Type.ShapeFunctions->ShapeValues(Cut.Locals[Point]),
                                            [&](int Node) { return AtNodes[Node]; });
        }
    };
    ParallelFor(Cut.Count(), FillRange, MinimumPerRange);
    return Result;
}

} // namespace

bool IsCutQuantity(TContourType Quantity)
{
    return ProjectionOf(Quantity) != nullptr;
}

TContourType PrincipalQuantityOf(TContourType CutQuantity)
{
    // CutQuantity must satisfy IsCutQuantity, because the result of the lookup is used without a
    // test.
    switch (ProjectionOf(CutQuantity)->Strain) {
    case ctEps:
        return ctTotPrincipalStrain;
    case ctPEps:
        return ctPhasePrincipalStrain;
    case ctdEps:
        return ctIncPrincipalStrain;
    default:
        return CutQuantity == ctEffNormalStress ? ctPrincipalEffectiveStress : ctPrincipalTotalStress;
    }
}

TCutQuery::TCutQuery(const TResultData& Results, const TCutFrame& Frame, TContourType Quantity,
                     const TQueryOptions& Options)
    : FResults(&Results), FOptions(Options), FStored(Results, Quantity, InStorageUnits(Options)),
      FProjection(ProjectionOf(Quantity)), FNormal(Frame.Normal),
      FLower(IsNeverNegative(Quantity) ? 0 : GetContourTypeLowerBound(Quantity).value_or(-INFINITY)),
      FUpper(GetContourTypeUpperBound(Quantity).value_or(INFINITY)), FBetweenNodes(Results.Model(), Quantity)
{
    if (FProjection) {
        // A tensor holds half the engineering shear strain, so the direction is doubled: a tensor
        // component of 0.001 gives 0.002. Doing it in FDirection spares every later evaluation the
        // distinction.
        const bool IsShearStrain = FProjection->Strain != ctNone && FProjection->Direction != Normal;
        FDirection = (IsShearStrain ? 2.0 : 1.0) * (Frame.*FProjection->Direction);
    }
    if (!Options.InStorageUnits)
        FConversion = ConversionOf(Results.Model(), Quantity, Options.Parameter);
}

// A projection is linear, so interpolating it equals projecting the interpolated tensor.
double TCutQuery::StoredNodeValue(int Element, int Node) const
{
    const TResultEntity Entity = TResultEntity::SoilNode(Element, Node);
    if (!FProjection)
        return FStored.Value(Entity);
    // A projection needs the whole tensor at the node, not one stored scalar.
    const TSoilResultPoint Point(*FResults, Entity, FOptions);
    if (FProjection->Strain != ctNone)
        return Project(FDirection, Point.Strain(FProjection->Strain).AsTensor(), FNormal);
    const double Effective = Project(FDirection, Point.Stress().AsTensor(), FNormal);
    // Water pressure acts equally in all directions, so it adds to the normal stress and leaves
    // shear stresses alone. An effective -100 with an active pore pressure of -20 gives -120.
    const bool AddsWater = FProjection->Quantity == ctTotNormalStress && !Point.IsDry();
    return AddsWater ? Effective + Point.Scalar(ctPActive) : Effective;
}

// Interpolation may overshoot the bounds. NaN passes through.
double TCutQuery::Finish(double Stored) const
{
    // The clamp has to come before the conversion, as the bounds apply to stored values. A
    // quantity without bounds has infinite ones and is not changed by it.
    return FConversion(std::clamp(Stored, FLower, FUpper));
}

std::vector<double> TCutQuery::Values(const TSoilCut& Cut) const
{
    if (Cut.Count() == 0)
        return {};
    std::vector<double> Values = InterpolateAll<double>(
        Cut, FStored.SharesNodeValues() ? &FResults->NodeSmoothing() : nullptr, FBetweenNodes,
        [this](int Element, int Node) { return StoredNodeValue(Element, Node); });
    for (double& Value : Values)
        Value = Finish(Value);
    return Values;
}

std::vector<TSvkPoint> TCutQuery::Vectors(const TSoilCut& Cut) const
{
    if (Cut.Count() == 0)
        return {};
    // Vectors are read without the smoothing cache and are not clamped; only the conversion's
    // factor is applied.
    return InterpolateAll<TSvkPoint>(Cut, nullptr, FBetweenNodes, [this](int Element, int Node) {
        return FConversion.Factor * FStored.Vector(TResultEntity::SoilNode(Element, Node));
    });
}

double TCutQuery::Value(int Element, const TLocalPos& Local) const
{
    if (Element < 0)
        return TResultPoint::NoValue;
    // The same steps as in Values, but without the cache, for single points.
    return Finish(FBetweenNodes(FResults->Model().Mesh.ElementType().ShapeFunctions->ShapeValues(Local),
                                [&](int Node) { return StoredNodeValue(Element, Node); }));
}

double TCutQuery::Value(const TCSStructurePoint& Point) const
{
    if (Point.Structure < 0)
        return TResultPoint::NoValue;
    // No projection and no bounds here: the stored quantity is interpolated along the structure
    // and converted.
    return FConversion(FStored.ValueAt(TResultEntity::StructureElement(Point.Structure), Point.Local));
}

TSvkPoint TCutQuery::Vector(const TCSStructurePoint& Point) const
{
    // Point must lie on an element; unlike Value, this has no NaN answer for a negative structure.
    return FConversion.Factor *
           FBetweenNodes(StructureShapeArray(FResults->Model(), Point.Structure, Point.Local), [&](int Node) {
               return FStored.Vector(TResultEntity::StructureNode(Point.Structure, Node));
           });
}
