/*
 * Gathers the values that a plot shows, either as a range with the places of its extremes or as a
 * plain list. A scan picks the elements, nodes or structure nodes of a value set, reads their
 * values from a query or a smoothed field, and passes them to a sink that decides what to keep.
 * The soil is scanned in blocks with a sink for each, and joining the sinks in block order gives
 * the same outcome as one pass through the mesh. The smoothed field and the ranges in the soil are
 * cached under keys that must hold all that can change them.
 */
#include "builders/stages/DisplayedValues.h"

#include "builders/PlotContext.h"
#include "builders/stages/Blocks.h"
#include "catalogue/PlotTypeFacts.h"

namespace {

TContourType QuantityOf(const TPlotContext& Context, const TValueSet& Set)
{
    return Set.Quantity == ctNone ? Context.DisplayManager.Quantity() : Set.Quantity;
}

// The two things that a scan can collect.
struct TRangeSink
{
    TDisplayedRange Range;
    void Add(double Value, int MeshPoint, int Element) { Widen(Range, Value, MeshPoint, Element); }
};

struct TListSink
{
    std::vector<double> Values;
    // The places are accepted and dropped so that the scans can feed both kinds of sink with the
    // same call.
    void Add(double Value, int, int)
    {
        if (std::isfinite(Value))
            Values.push_back(Value);
    }
};

template <typename TSink>
void ScanStructures(const TPlotContext& Context, const TResultQuery& Query, bool OnlyEnabled, TSink& Sink)
{
    const TStructureList& Structures = Context.DataModel.Structures;
    Structures.ForEach([&](const TStructure& Structure) {
        // Mesh points count from 1 and Nodes from 0, hence the 1 added below; -1 stands for no
        // element.
        if (Context.IsStructureVisible(Structure) && (!OnlyEnabled || Structures.IsEnabled(Structure)))
            for (int Local = 0; Local < Structure.NodeCount; ++Local)
                Sink.Add(Query.Value(TResultEntity::StructureNode(Structure.GlobalID, Local)),
                         Structure.Nodes[Local] + 1, -1);
    });
}

template <typename TSink>
void ScanStressPoints(const TSoilElem& Element, const TResultQuery& Query, bool HasThreeValues, TSink& Sink)
{
    for (int Local = 0; Local < Element.NrStressPoints(); ++Local) {
        const TResultEntity Point = TResultEntity::SoilStressPoint(Element.Index(), Local);
        const int Number = Element.StressPoint(Local).Number();
        // Principal values are read as one vector, and a point whose X is not finite is left out
        // as a whole. Otherwise its three values are added under the same point number.
        if (!HasThreeValues)
            Sink.Add(Query.Value(Point), Number, Element.Number());
        else if (const TSvkPoint Values = Query.Vector(Point); std::isfinite(Values.X))
            for (const double Value : {Values.X, Values.Y, Values.Z})
                Sink.Add(Value, Number, Element.Number());
    }
}

} // namespace

// The unit factor is queried with the member Quantity, so Quantity has to stay declared before
// UnitFactor. The formulas are copied, so that a changed one makes the keys differ.
TValueKey::TValueKey(const TPlotContext& Context, TContourType AQuantity)
    : Results(Context.ResultData.Revision()), Quantity(AQuantity),
      IsSmoothed(Context.DisplayManager.IsSmoothed()), Parameter(Context.DisplayManager.Parameter),
      UnitFactor(
          TResultQuery(Context.ResultData, Quantity, Context.DisplayManager.QueryOptions()).UnitFactor()),
      Formulas(Context.DataModel.CalculatedResults.Items())
{
}

const TSmoothedField& TDisplayedValues::NodeField() const
{
    const TDisplayManager& Display = FContext.DisplayManager;
    return FCache.FField.Get(TValueKey(FContext, Display.Quantity()), [&] {
        return TSmoothedField(FContext.ResultData, Display.Quantity(), Display.QueryOptions());
    });
}

// Returns one sink for each block of the mesh, in order.
template <typename TSink> std::vector<TSink> TDisplayedValues::Scan(const TValueSet& Set) const
{
    const TMesh& Mesh = FContext.Mesh;
    const TContourType Quantity = QuantityOf(FContext, Set);
    const TQueryOptions Options = FContext.DisplayManager.QueryOptions();
    const TResultQuery Query(FContext.ResultData, Quantity, Options);

    // Whether an element is skipped is decided for the displayed quantity, so it must not drop the
    // values of another one, such as ctUtot on a deformed mesh.
    const bool SkipsClusters = Set.Quantity == ctNone && Set.Source != TValueSource::Elements;
    const auto ScanElements = [&](auto Visit) {
        // Each block writes to its own sink alone, so the blocks need no locks among them.
        return FillBlocks(Mesh.ElementCount(), TSink(), [&](TSink& Sink, int First, int End) {
            for (int Element = First; Element < End; ++Element)
                if (FContext.IsElementShown(Element) &&
                    !(SkipsClusters && FContext.IsElementSkipped(Element)))
                    Visit(Element, Sink);
        });
    };

    switch (Set.Source) {
    case TValueSource::ElementNodes: {
        // A field of another quantity is built for this scan alone and stays outside the cache. It
        // has to outlive the scan, as the lambda below reads it by reference.
        std::optional<TSmoothedField> Other;
        const TSmoothedField& Field = Quantity == FContext.DisplayManager.Quantity()
                                          ? NodeField()
                                          : Other.emplace(FContext.ResultData, Quantity, Options);
        // A node shared by several shown elements is visited once for each, because the field is
        // read per element. Of equal extremes, the one in the element with the lowest index is
        // reported.
        return ScanElements([&](int Element, TSink& Sink) {
            int Local = 0;
            for (const int Node : Mesh.ElementNodes(Element))
                Sink.Add(Field.At(Element, Local++), Node + 1, Element + 1);
        });
    }
    case TValueSource::StressPoints:
    case TValueSource::PrincipalValues:
        return ScanElements([&](int Element, TSink& Sink) {
            ScanStressPoints(Mesh.Element(Element), Query, Set.Source == TValueSource::PrincipalValues, Sink);
        });
    case TValueSource::Elements:
        return ScanElements([&](int Element, TSink& Sink) {
            Sink.Add(Query.Value(TResultEntity::SoilElement(Element)), 0, Element + 1);
        });
    case TValueSource::AllSoilNodes:
        return FillBlocks(Mesh.NodeCount(), TSink(), [&](TSink& Sink, int First, int End) {
            for (int Node = First; Node < End; ++Node)
                if (Mesh.IsSoilNode(Node) && !Mesh.IsSoilMiddleNode(Node))
                    Sink.Add(Query.Value(TResultEntity::Node(Node)), Node + 1, -1);
        });
    case TValueSource::StructureNodes:
    case TValueSource::EnabledStructureNodes:
        break;
    }
    // Structures are scanned in one go; the single sink gives the callers the same form of result
    // as the blocks do.
    std::vector<TSink> Sinks(1);
    ScanStructures(FContext, Query, Set.Source == TValueSource::EnabledStructureNodes, Sinks[0]);
    return Sinks;
}

TDisplayedRange TDisplayedValues::Range(const TValueSet& Set) const
{
    const auto Compute = [&] {
        TDisplayedRange Range;
        // Going through the blocks in order keeps the first of equal extremes, however the work
        // was shared out.
        for (const TRangeSink& Sink : Scan<TRangeSink>(Set))
            Range = Merged(Range, Sink.Range);
        return Range;
    };
    // Structures are few, and each kind of view has its own rule for their visibility.
    if (Set.Source > TValueSource::AllSoilNodes)
        return Compute();
    // The resolved quantity is in the key because Set may hold just ctNone, which stays the same
    // when another quantity is displayed. Set is in it as well: naming the displayed quantity
    // outright and leaving it at ctNone can differ in the clusters that are skipped.
    const TValueKey Values(FContext, QuantityOf(FContext, Set));
    const std::uint64_t States = FContext.VisibilityManager.Leaves(TEntityKind::SoilElem).Revision();
    // The structure sources have returned above, so the index stays within the array, which ends
    // at AllSoilNodes.
    return FCache.FRanges[int(Set.Source)].Get({Values, Set, States}, Compute);
}

void TDisplayedValues::Append(const TValueSet& Set, std::vector<double>& Values) const
{
    for (const TListSink& Sink : Scan<TListSink>(Set))
        Values.insert(Values.end(), Sink.Values.begin(), Sink.Values.end());
}

void Widen(TDisplayedRange& Range, double Value, int MeshPoint, int Element)
{
    // Both tests are made for a value, as the first one in an empty range has to become its
    // maximum and its minimum. NaN fails the comparisons by itself; isfinite is there for the
    // infinities.
    if (Value > Range.MaxValue && std::isfinite(Value)) {
        Range.MaxValue = Value;
        Range.MaxMeshPoint = MeshPoint;
        Range.MaxElement = Element;
    }
    if (Value < Range.MinValue && std::isfinite(Value)) {
        Range.MinValue = Value;
        Range.MinMeshPoint = MeshPoint;
        Range.MinElement = Element;
    }
}

TDisplayedRange Merged(TDisplayedRange Earlier, const TDisplayedRange& Later)
{
    // An empty range has its minimum above its maximum and adds nothing. Merging 2 to 5 with a
    // later 1 to 5 gives 1 to 5, with the place of the maximum still that of the earlier range.
    if (Later.MinValue <= Later.MaxValue) {
        Widen(Earlier, Later.MinValue, Later.MinMeshPoint, Later.MinElement);
        Widen(Earlier, Later.MaxValue, Later.MaxMeshPoint, Later.MaxElement);
    }
    return Earlier;
}

bool ShowsStressPointValues(TPlotType PlotType)
{
    return Is(PlotType, TPlotTrait::HasStressPointValues);
}

std::vector<double> CollectSoilValues(const TPlotContext& Context)
{
    using enum TValueSource;
    const TDisplayManager& Display = Context.DisplayManager;
    const TContourType Quantity = Display.Quantity();
    // Stays empty for a plot that fits none of the cases below.
    std::vector<double> Values;
    if (Display.IsDeformedMesh()) {
        Context.Values.Append({ElementNodes, ctUtot}, Values);
        // In 2D the structures that are not enabled are left out; in 3D being visible is enough.
        Context.Values.Append(
            {Context.Mesh.ElementType().Is3D() ? StructureNodes : EnabledStructureNodes, ctUtot}, Values);
    } else if (Display.IsConnectivityPlot())
        Context.Values.Append({ElementNodes, ctCUtot}, Values);
    else if (Display.DisplayType().HasScalar() && !Display.DisplayType().HasPlasticPoints())
        Context.Values.Append({IsMeshQualityOrGeometryContourType(Quantity) ? Elements
                               : IsSoilNodeContourType(Quantity)            ? ElementNodes
                                                                            : StressPoints},
                              Values);
    return Values;
}
