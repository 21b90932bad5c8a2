/*
 * Works out results at nodes: running ranges of the displayed value, the largest displacement, and
 * the place where a node is drawn. The range with positions builds on the plain one and compares
 * the limits before and after to see which of them moved. The largest displacement is found per
 * block of elements, and the maxima of the blocks are merged afterwards.
 */
#include "builders/model3d/NodeResults.h"

#include "builders/stages/Blocks.h"

void UpdateNodeMinMax(const TPlotContext& Context, int Element, int Local, TDisplayedRange& Range)
{
    // Indices count from 0 but are passed on as numbers from 1: node 41 of element 7 becomes 42
    // and 8.
    Widen(Range, Context.DisplayedQuantity().Value(TResultEntity::SoilNode(Element, Local)),
          Context.Mesh.AllElementNodes(Element)[Local] + 1, Element + 1);
}

void UpdateNodeMinMaxWithPosition(const TPlotContext& Context, int Element, int Local, TPlacedRange& Range)
{
    // The copy holds the limits without the positions. A value that only equals a limit does not
    // move it, so the position of the earlier node stays.
    const TDisplayedRange Before = Range;
    UpdateNodeMinMax(Context, Element, Local, Range);
    const TSvkPoint Position =
        Context.Deformation.GetNodePosition(Context.Mesh.AllElementNodes(Element)[Local]);
    if (Range.MinValue < Before.MinValue)
        Range.MinPosition = Position;
    if (Range.MaxValue > Before.MaxValue)
        Range.MaxPosition = Position;
}

double GetMaxDisplacement(const TPlotContext& Context, TContourType Quantity)
{
    constexpr double None = -1e200;
    const TMesh& Mesh = Context.Mesh;
    // The test relies on the enumeration keeping the connectivity quantities together, from ctCUx
    // to ctCUtot.
    const TResultQuery Displacement(Context.ResultData,
                                    Quantity >= ctCUx && Quantity <= ctCUtot ? ctCUtot : ctUtot,
                                    {.IsSmoothed = false});
    const auto Scan = [&](double& Max, int First, int End) {
        for (int Element = First; Element < End; ++Element)
            if (Mesh.IsActive(Element) && Context.PassesFilter(Mesh.Element(Element)))
                for (int Node : Mesh.ElementNodes(Element))
                    Max = std::max(Max, Displacement.Vector(TResultEntity::Node(Node)).GetLength());
    };
    double Max = None;
    for (double OfBlock : FillBlocks(Mesh.ElementCount(), None, Scan))
        Max = std::max(Max, OfBlock);
    if (Context.DisplayManager.IsDeformedMesh())
        if (const TDisplayedRange Range = Context.Values.Range({TValueSource::StructureNodes, ctUtot});
            Range.MinValue <= Range.MaxValue)
            Max = std::max(Max, Range.MaxValue);
    return Max;
}

TSvkPoint GetDisplacedNodePosition(const TPlotContext& Context, int Node, bool UseConnectivityOffset,
                                   const TStructure* Structure)
{
    const TDisplayManager& Display = Context.DisplayManager;
    const TSvkPoint Position = Context.Deformation.GetNodePosition(Node, UseConnectivityOffset, Structure);
    if (!Display.IsDisplacement() || !Display.DisplayType().HasScalar())
        return Position;
    const TSvkPoint Displacement = Context.DisplayedQuantity().Vector(TResultEntity::Node(Node));
    return Context.Deformation.BeforeShownDisplacement(Position, Displacement) +
           Display.ScaleVector(Displacement);
}
