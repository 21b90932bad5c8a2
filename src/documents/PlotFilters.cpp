#include "documents/PlotFilters.h"

#include "builders/glyphs/ShownNodes.h"
#include "core/tasks/Tasks.h"
#include "core/text/Translate.h"
#include "documents/ReadableValue.h"
#include "documents/VisualizationData.h"
#include "model/mesh/SoilElem.h"
#include "project/OutputProjectManager.h"
#include "results/ResultDigits.h"
#include "results/ResultInfo.h"
#include "results/SmoothedField.h"

namespace {

void FilterElements(const TValueFilter& Filter, TVisualizationData& Document,
                    const std::function<bool(int)>& Verdict)
{
    ApplyFilter(Filter, Document.VisibilityManager(), stVisibility,
                {TEntityKind::SoilElem, Document.DataModel().Mesh.ElementCount()}, Verdict);
}

void FilterNodes(const TValueFilter& Filter, TVisualizationData& Document,
                 const std::function<bool(int)>& Verdict)
{
    ApplyFilter(Filter, Document.VisibilityManager(), stFiltered,
                {TEntityKind::Node, Document.VisibilityManager().Leaves(TEntityKind::Node).Count()}, Verdict);
}

void FilterStressPoints(const TValueFilter& Filter, TVisualizationData& Document,
                        const std::function<bool(int)>& Verdict)
{
    ApplyFilter(Filter, Document.VisibilityManager(), stFiltered,
                {TEntityKind::StressPoint, Document.DataModel().Mesh.StressPointCount()}, Verdict);
}

// A node by itself has no stresses or strains; it then takes the value that its label shows, or will show
// once its soil is visible again.
std::vector<double> ValuesPerNode(const TVisualizationData& Document)
{
    const TPlotContext Context = Document.Visualization().Context();
    const TMesh& Mesh = Document.DataModel().Mesh;
    std::vector<TResultEntity> Places(Mesh.NodeCount());
    for (int Node = 0; Node < Mesh.NodeCount(); ++Node)
        Places[Node] = TResultEntity::Node(Node);
    for (int Element = Mesh.ElementCount() - 1; Element >= 0; --Element)
        if (Mesh.IsActive(Element))
            for (int Local = 0; const int Node : Mesh.ElementNodes(Element))
                Places[Node] = TResultEntity::SoilNode(Element, Local++);
    for (const auto& [Node, Element, Local] : ShownSoilNodes(Context))
        Places[Node] = TResultEntity::SoilNode(Element, Local);
    std::vector<double> Values(Places.size());
    FilteredQuantity(Document).Values(Places, Values);
    return Values;
}

TResultEntity SoilStressPointAt(const TMesh& Mesh, int Index)
{
    const int PerElement = Mesh.ElementType().NrStressPoints;
    return TResultEntity::SoilStressPoint(Index / PerElement, Index % PerElement);
}

std::vector<TResultEntity> PlacesOfKind(const TDataModel& Model, TNSPType Kind)
{
    std::vector<TResultEntity> Places;
    const auto Add = [&](int Count, auto PlaceOf) {
        for (int Local = 0; Local < Count; ++Local)
            Places.push_back(PlaceOf(Local));
    };
    const TMesh& Mesh = Model.Mesh;
    const bool IsSoil = Kind == nspNode || Kind == nspStressPoint || Kind == nspSoilElement;
    for (int Element = 0; IsSoil && Element < Mesh.ElementCount(); ++Element) {
        if (!Mesh.IsActive(Element))
            continue;
        if (Kind == nspSoilElement)
            Places.push_back(TResultEntity::SoilElement(Element));
        else if (Kind == nspNode)
            Add(Mesh.ElementType().NrNodes,
                [=](int Local) { return TResultEntity::SoilNode(Element, Local); });
        else
            Add(Mesh.ElementType().NrStressPoints,
                [=](int Local) { return TResultEntity::SoilStressPoint(Element, Local); });
    }
    if (!IsSoil)
        Model.Structures.ForEach([&](const TStructure& Structure) {
            const int ID = Structure.GlobalID;
            if (Kind == nspStructureElement)
                Places.push_back(TResultEntity::StructureElement(ID));
            else if (Kind == nspStructureNode)
                Add(Structure.NodeCount, [=](int Local) { return TResultEntity::StructureNode(ID, Local); });
            else
                Add(Structure.NrStressPoints(),
                    [=](int Local) { return TResultEntity::StructureStressPoint(ID, Local); });
        });
    return Places;
}

TDisplayedRange RangeOfField(const TVisualizationData& Document, TNSPType Kind)
{
    const std::vector<TResultEntity> Places = PlacesOfKind(Document.DataModel(), Kind);
    std::vector<double> Values(Places.size());
    FilteredQuantity(Document).Values(Places, Values);
    TValueSpan Span;
    for (const double Value : Values)
        Span.Add(Value);
    TDisplayedRange Range = Document.DisplayManager().DisplayedRange();
    Range.MinValue = Span.Min;
    Range.MaxValue = Span.Max;
    return Range;
}

} // namespace

TResultQuery FilteredQuantity(const TVisualizationData& Document)
{
    return Document.DisplayManager().Query(Document.ProjectManager().ResultData());
}

void TValueSpan::Add(double Value)
{
    if (std::isfinite(Value)) {
        Min = std::fmin(Min, Value);
        Max = std::fmax(Max, Value);
    }
}

std::unique_ptr<TCoordinatesFilter> MakeCoordinatesFilter(const TVisualizationData& Document,
                                                          TFilterWholeOne WholeOrOne)
{
    const TDataModel& Model = Document.DataModel();
    const TBox& Bounds = Model.Mesh.Bounds();
    const double Factor = Document.LengthFactor();
    auto Filter =
        std::make_unique<TCoordinatesFilter>(TBox{Factor * Bounds.Min, Factor * Bounds.Max}, Document.Is3D());
    Filter->WholeorOne = WholeOrOne;
    Filter->MinValueText = Filter->MaxValueText = GetUnit(Model, ctX);
    return Filter;
}

std::unique_ptr<TValueFilter> MakeValueFilter(const TVisualizationData& Document, TFilterWholeOne WholeOrOne,
                                              TNSPType Places)
{
    const TDisplayManager& Display = Document.DisplayManager();
    auto Filter = std::make_unique<TValueFilter>();
    Filter->WholeorOne = WholeOrOne;
    Filter->FilterTypeText = Display.GetTitle();
    const TDisplayedRange Range =
        Display.DisplayedRange().IsEmpty() ? RangeOfField(Document, Places) : Display.DisplayedRange();
    const auto TextOf = [&](double Value) {
        if (std::isnan(Value))
            return TranslateText("No results");
        return ValueToMarkupText(Document.DataModel(), Display.Quantity(), ReadableValue(Range, Value)) +
               u' ' + Document.GetUnitText();
    };
    Filter->MinValueText = TextOf(Range.MinValue);
    Filter->MaxValueText = TextOf(Range.MaxValue);
    return Filter;
}

void ApplyFilter(const TValueFilter& Filter, TStateManager& Manager, TStateType StateType,
                 const TLeafRange& Leaves, const std::function<bool(int Index)>& Verdict)
{
    Q_ASSERT(StateType == stVisibility || StateType == stFiltered);
    TStateAccessor& States = StateType == stVisibility ? Manager.Visibilities : Manager.FilterStates;
    const TStateUpdate Update(Manager, {auaPropagation});
    if (Filter.StartPos == fspNewSelection)
        States.SetStates(Leaves, Filter.EnableDisable != fedEnable);

    enum TOutcome : std::uint8_t { Off, On, Kept };
    std::vector<TOutcome> Outcomes(Leaves.Count);
    const TLeafStates& Before = Manager.Leaves(Leaves.Kind);
    ParallelFor(
        Leaves.Count,
        [&](std::int64_t First, std::int64_t End) {
            for (int Position = int(First); Position < End; ++Position) {
                const int Index = Leaves[Position];
                const bool State = Before.Get(Index, StateType);
                // A leaf that keeps its state stays automatic, and so follows the phases.
                Outcomes[Position] = !Filter.Applies(State) || Verdict(Index) == State ? Kept
                                     : State                                           ? Off
                                                                                       : On;
            }
        },
        1000);

    for (const TOutcome Outcome : {Off, On}) {
        std::vector<int> Indices;
        for (int Position = 0; Position < Leaves.Count; ++Position)
            if (Outcomes[Position] == Outcome)
                Indices.push_back(Leaves[Position]);
        if (!Indices.empty())
            States.SetStates(TLeafRange::Of(Leaves.Kind, Indices), Outcome == On);
    }
}

TFilter SoilElementBoxFilter(TVisualizationData& Document)
{
    return {MakeCoordinatesFilter(Document, fwoWhole), [&Document](const TCoordinatesFilter& Filter) {
                const TMesh& Mesh = Document.DataModel().Mesh;
                const double Factor = Document.LengthFactor();
                FilterElements(Filter, Document, [&](int Element) {
                    TValueSpan Span;
                    for (const int Node : Mesh.ElementNodes(Element))
                        Span.Add(Factor * Filter.Coordinate(Mesh.Coords()[Node], Filter.UsedContourType));
                    return Filter.FilterValues(Span.Min, Span.Max);
                });
            }};
}

TFilter SoilElementValueFilter(TVisualizationData& Document, TFilterWholeOne WholeOrOne)
{
    return {MakeValueFilter(Document, WholeOrOne, nspSoilElement), [&Document](const TValueFilter& Filter) {
                const TResultQuery Query = FilteredQuantity(Document);
                FilterElements(Filter, Document, [&](int Element) {
                    return Filter.FilterValue(Query.Value(TResultEntity::SoilElement(Element)));
                });
            }};
}

TFilter SoilElementNodeRangeFilter(TVisualizationData& Document)
{
    return {MakeValueFilter(Document, fwoWhole, nspNode), [&Document](const TValueFilter& Filter) {
                const TPlotContext Context = Document.Visualization().Context();
                const TSmoothedField& Field = Context.Values.NodeField();
                const int NodeCount = Document.DataModel().Mesh.ElementType().NrNodes;
                FilterElements(Filter, Document, [&](int Element) {
                    TValueSpan Span;
                    for (int Local = 0; Local < NodeCount && !Context.IsElementSkipped(Element); ++Local)
                        Span.Add(Field.At(Element, Local));
                    return Filter.FilterValues(Span.Min, Span.Max);
                });
            }};
}

TFilter NodeCoordinatesFilter(TVisualizationData& Document)
{
    return {MakeCoordinatesFilter(Document, fwoNoQuestion), [&Document](const TCoordinatesFilter& Filter) {
                const TDataModel& Model = Document.DataModel();
                const double Factor = Document.LengthFactor();
                FilterNodes(Filter, Document, [&](int Node) {
                    return Filter.FilterCoordinate(Factor * Model.Mesh.Coords()[Node]);
                });
            }};
}

TFilter NodeValueFilter(TVisualizationData& Document)
{
    return {MakeValueFilter(Document, fwoNoQuestion, nspNode), [&Document](const TValueFilter& Filter) {
                const std::vector<double> Values = ValuesPerNode(Document);
                FilterNodes(Filter, Document, [&](int Node) { return Filter.FilterValue(Values[Node]); });
            }};
}

TFilter SoilStressPointCoordinatesFilter(TVisualizationData& Document)
{
    return {MakeCoordinatesFilter(Document, fwoNoQuestion), [&Document](const TCoordinatesFilter& Filter) {
                const TDataModel& Model = Document.DataModel();
                const double Factor = Document.LengthFactor();
                FilterStressPoints(Filter, Document, [&](int Point) {
                    return Filter.FilterCoordinate(Factor * Model.Mesh.StressPoint(Point).Coord());
                });
            }};
}

TFilter SoilStressPointValueFilter(TVisualizationData& Document)
{
    return {
        MakeValueFilter(Document, fwoNoQuestion, nspStressPoint), [&Document](const TValueFilter& Filter) {
            const TResultQuery Query = FilteredQuantity(Document);
            FilterStressPoints(Filter, Document, [&](int Point) {
                return Filter.FilterValue(Query.Value(SoilStressPointAt(Document.DataModel().Mesh, Point)));
            });
        }};
}

TFilter SoilStressPointPrincipalFilter(TVisualizationData& Document)
{
    return {MakeValueFilter(Document, fwoWhole, nspStressPoint), [&Document](const TValueFilter& Filter) {
                const TResultQuery Query = FilteredQuantity(Document);
                FilterStressPoints(Filter, Document, [&](int Point) {
                    const TSvkPoint V = Query.Vector(SoilStressPointAt(Document.DataModel().Mesh, Point));
                    return Filter.FilterValues(std::min({V.X, V.Y, V.Z}), std::max({V.X, V.Y, V.Z}));
                });
            }};
}
