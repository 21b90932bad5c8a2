/*
 * Answers questions about one quantity. Each question goes through AskAt, which builds a soil or a
 * structure point for the entity and lets the caller's function read from it in storage units. The
 * public methods apply the conversion afterwards, except Tensor, which stays in storage units.
 * Requests for many entities run the same path per index through ForAll, and ElementValues first
 * checks whether one smoothed value per entry can serve several elements. ValueAt asks for the
 * values at an element's nodes and interpolates between them.
 */
#include "results/ResultQuery.h"

#include "core/tasks/Tasks.h"
#include "model/mesh/SoilElem.h"
#include "results/BetweenNodes.h"
#include "results/FailedQuery.h"
#include "results/NodeSmoothing.h"
#include "results/ResultInfo.h"
#include "results/SoilResultPoint.h"
#include "results/StructureResults.h"

#include <cmath>

namespace {

// AskAt and ValueAt take an entity of any other kind for a structure.
bool IsSoil(const TResultEntity& Entity)
{
    return Entity.Kind == nspNode || Entity.Kind == nspStressPoint || Entity.Kind == nspSoilElement;
}

// Calls Ask(const TResultPoint&) for the entity.
template <typename F>
auto AskAt(const TResultData& Results, TContourType Quantity, const TQueryOptions& Options,
           const TResultEntity& Entity, F Ask)
{
    try {
        if (IsSoil(Entity))
            return Ask(TSoilResultPoint(Results, Entity, Options));
        return Ask(TStructureResultPoint(Results, Entity, Options.IsSmoothed));
    } catch (...) {
        // The entity and the options are at hand here, so the question is recorded before the
        // exception goes on unchanged.
        RememberFailedQuery(Quantity, Entity, Options);
        throw;
    }
}

// Differs from element to element also where they share their node values. A formula does so when one of its
// variables does.
bool IsOfElement(const TDataModel& Model, TContourType Quantity, TResultParameter Parameter)
{
    // The parameter counts only for ctCalcParameter, where it picks the formula whose variables
    // are looked through.
    return Quantity == ctCalcParameter
               ? std::ranges::any_of(Model.CalculatedResults.GetCalcContourTypes(Parameter),
                                     IsMeshQualityOrGeometryContourType)
               : IsMeshQualityOrGeometryContourType(Quantity);
}

// The first item is done alone: it brings about what all need (strains, smoothing), which then uses all
// processors.
template <typename F> void ForAll(std::int64_t Count, F Do)
{
    constexpr std::int64_t MinimumPerRange = 256;
    // The call for item 0 below needs an item, so an empty request ends here.
    if (Count == 0)
        return;
    Do(0);
    // Item 0 is done already, so the indices shift by one: with a Count of 5, ParallelFor gets 4
    // and its indices 0 to 3 become items 1 to 4.
    ParallelFor(
        Count - 1,
        [&](std::int64_t First, std::int64_t End) {
            for (std::int64_t Index = First; Index < End; ++Index)
                Do(Index + 1);
        },
        MinimumPerRange);
}

} // namespace

TResultQuery::TResultQuery(const TResultData& Results, TContourType Quantity, const TQueryOptions& Options)
    : FResults(&Results), FQuantity(Quantity), FOptions(Options)
{
    // With InStorageUnits the default conversion stays in place, so the other methods can apply
    // FConversion without a test of their own.
    if (!FOptions.InStorageUnits)
        FConversion = ConversionOf(Results.Model(), Quantity, FOptions.Parameter);
}

double TResultQuery::StoredValue(const TResultEntity& Entity) const
{
    return AskAt(*FResults, FQuantity, FOptions, Entity,
                 [&](const TResultPoint& Point) { return Point.Scalar(FQuantity, FOptions.Parameter); });
}

TSvkPoint TResultQuery::StoredVector(const TResultEntity& Entity) const
{
    return AskAt(*FResults, FQuantity, FOptions, Entity, [&](const TResultPoint& Point) {
        // Nodes and structures return their vector as it is, NaN included; the fallbacks below are
        // for stress points.
        if (Entity.Kind != nspStressPoint)
            return Point.Vector(FQuantity);
        // Stress points show principal strains along the axes, and other scalars in all directions.
        if (FQuantity >= ctEps1 && FQuantity <= ctPEps3) {
            const double Value = Point.Scalar(FQuantity);
            // The principal strains follow one another in threes, so the remainder gives the axis:
            // ctEps1 + 4 gives 4 % 3 = 1, a vector along Y.
            const int Axis = (FQuantity - ctEps1) % 3;
            return TSvkPoint{Axis == 0 ? Value : 0, Axis == 1 ? Value : 0, Axis == 2 ? Value : 0};
        }
        // X alone tells whether there is a vector, as NoVector has NaN in it.
        if (const TSvkPoint Vector = Point.Vector(FQuantity); !std::isnan(Vector.X))
            return Vector;
        const double Value = Point.Scalar(FQuantity, FOptions.Parameter);
        return TSvkPoint{Value, Value, Value};
    });
}

double TResultQuery::Value(const TResultEntity& Entity) const
{
    return FConversion(StoredValue(Entity));
}

TSvkPoint TResultQuery::Vector(const TResultEntity& Entity) const
{
    // Takes the factor alone, whereas Value applies the whole conversion.
    return FConversion.Factor * StoredVector(Entity);
}

TSymmetricTensor TResultQuery::Tensor(const TResultEntity& Entity) const
{
    // These ranges include both ends and rest on the order of the enumeration: a quantity inserted
    // between the ends would count as a stress or strain too.
    const bool IsStress = (FQuantity >= ctSigmaTotal1 && FQuantity <= ctPrincipalTotalStress) ||
                          (FQuantity >= ctPrincipalEffectiveStress && FQuantity <= ctSigmaEffective3);
    const bool IsStrain = (FQuantity >= ctEps1 && FQuantity <= ctPEps3) ||
                          FQuantity == ctTotPrincipalStrain || FQuantity == ctIncPrincipalStrain ||
                          FQuantity == ctPhasePrincipalStrain;
    return AskAt(*FResults, FQuantity, FOptions, Entity, [&](const TResultPoint& Point) {
        return IsStress   ? Point.Stress().AsTensor()
               : IsStrain ? Point.Strain(GetVectorContourType(FQuantity)).AsTensor()
                          : TSymmetricTensor{1, 1, 1};
    });
}

double TResultQuery::ValueAt(const TResultEntity& Element, const TLocalPos& Position) const
{
    if (Element.Element < 0)
        return 1e-100; // as good as 0, so that a line of values goes on
    const TDataModel& Model = FResults->Model();
    const bool IsSoilElement = IsSoil(Element);
    const TShapeArray Shape = IsSoilElement ? Model.Mesh.ElementType().ShapeFunctions->ShapeValues(Position)
                                            : StructureShapeArray(Model, Element.Element, Position);
    // Interpolates stored values and converts the result once, at the end. The bounds below are
    // therefore compared in storage units.
    double Sum = TBetweenNodes(Model, FQuantity)(Shape, [&](int Local) {
        return StoredValue({IsSoilElement ? nspNode : nspStructureNode, Element.Element, Local});
    });
    if (IsPrincipalDirectionContourType(FQuantity))
        return FConversion(Sum);
    // The lower bound is tested with a negated comparison, which also holds for NaN: with a bound
    // of 0, both -0.3 and NaN become 0.
    if (IsSoilElement) {
        // Interpolation may overshoot; no value counts as the least.
        if (const auto Lower = GetContourTypeLowerBound(FQuantity); Lower && !(Sum > *Lower))
            Sum = *Lower;
        // A comparison with NaN is false, so a quantity with only an upper bound keeps its NaN.
        if (const auto Upper = GetContourTypeUpperBound(FQuantity); Upper && Sum > *Upper)
            Sum = *Upper;
        // Sum must stay the first argument of std::max, which returns it unless it is less than 0,
        // and NaN is not.
        if (IsNeverNegative(FQuantity))
            Sum = std::max(Sum, 0.0); // keeps NaN
    }
    return FConversion(Sum);
}

// --- Many

void TResultQuery::Values(std::span<const TResultEntity> Entities, std::span<double> Values) const
{
    Q_ASSERT(Entities.size() == Values.size());
    // Each index writes only its own place in Values, so the ranges can run side by side without a
    // lock.
    ForAll(std::ssize(Values),
           [&](std::int64_t Index) { Values[Index] = FConversion(StoredValue(Entities[Index])); });
}

void TResultQuery::Vectors(std::span<const TResultEntity> Entities, std::span<TSvkPoint> Vectors) const
{
    Q_ASSERT(Entities.size() == Vectors.size());
    ForAll(std::ssize(Vectors),
           [&](std::int64_t Index) { Vectors[Index] = FConversion.Factor * StoredVector(Entities[Index]); });
}

void TResultQuery::ElementValues(TNSPType Kind, int FirstElement, std::span<double> Values) const
{
    const TDataModel& Model = FResults->Model();
    const TElementTraits& Type = Model.Mesh.ElementType();
    const int PerElement = Kind == nspNode ? Type.NrNodes : Kind == nspStressPoint ? Type.NrStressPoints : 1;
    // Values may end within an element but not beyond the last one. The product is taken in 64
    // bits, as elements times points can exceed an int.
    Q_ASSERT(FirstElement >= 0 &&
             std::ssize(Values) <= qint64(Model.Mesh.ElementCount() - FirstElement) * PerElement);
    // With 15 values per element and FirstElement 100, index 37 is local number 7 of element 102.
    const auto EntityAt = [&](std::int64_t Index) {
        return TResultEntity{Kind, FirstElement + int(Index / PerElement), int(Index % PerElement)};
    };

    // Most elements share their node values with their neighbours: ask once for all.
    const bool IsShared = Kind == nspNode && SharesNodeValues();
    const TNodeSmoothing* Smoothing = IsShared ? &FResults->NodeSmoothing() : nullptr;
    // The shared values cost one question per entry of the whole mesh. A request for fewer values
    // than that asks for each of its own instead.
    if (Smoothing && std::ssize(Values) < Smoothing->EntryCount())
        Smoothing = nullptr;
    // SmoothedValues has converted these already, so the loop copies them without FConversion.
    const std::vector<double> Shared = Smoothing ? SmoothedValues() : std::vector<double>();

    ForAll(std::ssize(Values), [&](std::int64_t Index) {
        const TResultEntity Entity = EntityAt(Index);
        // A node without an entry, or whose element is no member of it, falls back on a question
        // of its own.
        const int Entry = Smoothing ? Smoothing->EntryOf(Entity.Element, Entity.Local) : -1;
        Values[Index] = Entry >= 0 && Smoothing->IsMember(Entry, Entity.Element)
                            ? Shared[Entry]
                            : FConversion(StoredValue(Entity));
    });
}

bool TResultQuery::SharesNodeValues() const
{
    return FOptions.IsSmoothed && !IsOfElement(FResults->Model(), FQuantity, FOptions.Parameter);
}

// Use this only where SharesNodeValues holds. One element node is asked for per entry, and without
// sharing its own value would stand for the whole entry.
std::vector<double> TResultQuery::SmoothedValues() const
{
    const TNodeSmoothing& Smoothing = FResults->NodeSmoothing();
    std::vector<double> Values(Smoothing.EntryCount());
    ForAll(std::ssize(Values), [&](std::int64_t Entry) {
        const auto [Element, Local] = Smoothing.SampleOf(int(Entry));
        Values[Entry] = FConversion(StoredValue(TResultEntity::SoilNode(Element, Local)));
    });
    return Values;
}
