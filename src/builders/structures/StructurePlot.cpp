/*
 * Answers where the nodes of a structure are drawn, which values they have and which way their
 * diagrams point. Everything starts from NodePosition: Positions collects it for all nodes,
 * VectorPositions and ValuePositions add an offset per node, and DiagramEnd combines place,
 * direction and values for one end of a segment. The queries are set up once in the constructor
 * for the quantity and plot type of that moment. Structures that are not enabled keep their place
 * but have NaN as value.
 */
#include "builders/structures/StructurePlot.h"

#include "model/MaterialLookup.h"
#include "model/structures/LocalAxes.h"

namespace {

TResultEntity NodeOf(const TStructure& Structure, int Local)
{
    return TResultEntity::StructureNode(Structure.GlobalID, Local);
}

// Curve 0 is the smallest and 1 the largest value. Outside envelope plots the query is made for
// ctNone.
TResultQuery EnvelopeQuery(const TPlotContext& Context, int Curve)
{
    return {Context.ResultData, EnvelopeQuantities(Context)[Curve], Context.DisplayManager.QueryOptions()};
}

// In 2D the first structure speaks for the whole view, in 3D the view's own types do. An empty
// view shows no interfaces.
bool ShowsInterfaces(const TDataModel& Model, const TViewStructures& View)
{
    const TStructure* First = View.First(Model.Structures);
    return First && (Model.GenInfo.Is3D ? View.StructureTypes.Has(esInterface)
                                        : First->StructureType() == fsInterface);
}

} // namespace

// C++ initialises members in the order of their declaration, so Context and View have to be
// declared before the members that are computed from them.
TStructurePlot::TStructurePlot(const TPlotContext& AContext, const TViewStructures& AView)
    : Context(AContext), View(AView), Is3D(Context.Mesh.ElementType().Is3D()),
      FQuantity(Context.DisplayedQuantity()), FEnvelope{EnvelopeQuery(Context, 0), EnvelopeQuery(Context, 1)},
      FShowsInterfaces(ShowsInterfaces(Context.DataModel, View))
{
}

// ---- Values ----

double TStructurePlot::Value(const TStructure& Structure, int Local) const
{
    return Structure.Enabled ? FQuantity.Value(NodeOf(Structure, Local)) : NAN;
}

bool TStructurePlot::SkipsResults(const TStructure& Structure) const
{
    const TContourType Quantity = Context.DisplayManager.Quantity();
    // Relies on ctLinearStructureT1 to ctLinearStructureT3 being consecutive in the enumeration. A
    // type inserted between them would be skipped too.
    if (Structure.StructureType() != fsEmbeddedPile || Quantity < ctLinearStructureT1 ||
        Quantity > ctLinearStructureT3)
        return false;
    const TSoilElem Soil =
        Context.Mesh.Element(Context.Mesh.FindElement(Structure.Get<TPileFacts>().SoilElement));
    // If no soil element is found, the results are shown.
    return Soil && MaterialIsElastic(Context.DataModel.MaterialOf(Soil));
}

// ---- Positions ----

TSvkPoint TStructurePlot::NodePosition(const TStructure& Structure, int Node) const
{
    const TSvkPoint Now = PlaceNow(Structure, Node);
    const TPlotType PlotType = Context.DisplayManager.PlotType();
    // Only these plots draw a displacement from the structure, so only they need the place before
    // it.
    if (!Structure.Enabled || !(IsDeformationPlot(PlotType) || PlotType == ptNodeArrows))
        return Now;
    // A node that is not among the structure's own has no structure result, so the result of the
    // mesh node is used.
    const int Local = Structure.LocalNodeIndex(Node);
    const TSvkPoint Vector =
        FQuantity.Vector(Local >= 0 ? NodeOf(Structure, Local) : TResultEntity::Node(Node));
    return Vector.IsFinite() ? Context.Deformation.BeforeShownDisplacement(Now, Vector) : Now;
}

TSvkPoint TStructurePlot::PlaceNow(const TStructure& Structure, int Node) const
{
    const TDisplayManager& Display = Context.DisplayManager;
    // Only 2D interfaces with linked nodes go on to the offset below, which shifts this side
    // against Axis2 by a scaled distance. Everything else leaves the place to Deformation.
    if (Is3D || !FShowsInterfaces || Structure.StructureType() != fsInterface || !Structure.HasLinkedNodes())
        return Context.Deformation.GetNodePosition(Node, FShowsInterfaces, &Structure);

    // A node that both sides share has no offset of its own.
    const int Local = Structure.LocalNodeIndex(Node);
    return Context.Deformation.GetNodePosition(Node) -
           Display.ScaleInterfaceVector(LocalAxesAtNode(Structure, Context.Mesh, Local).Axis2);
}

TStructurePositions TStructurePlot::Positions(const TStructure& Structure) const
{
    TStructurePositions At;
    // Covers all nodes, which can be more than NodeCount, and adds them in local order, so an
    // index into the result is a local node number.
    for (int Local = 0; Local < Structure.TotalNodeCount(); ++Local)
        At.Add(NodePosition(Structure, Structure.Nodes[Local]));
    return At;
}

TSvkPoint TStructurePlot::Direction(const TStructure& Structure, int Local) const
{
    return Is3D ? Direction3D(Structure) : LocalAxesAtNode(Structure, Context.Mesh, Local).Axis2;
}

// Shear forces and moments are drawn in the plane in which they act.
TSvkPoint TStructurePlot::Direction3D(const TStructure& Structure) const
{
    const TStructureCoordSystem& Axes = Structure.LocalCoords;
    const TStructureType Type = Structure.StructureType();
    // Quantities along Axis1 have no plane of their own and are drawn halfway between the other
    // two axes: (0, 1, 0) and (0, 0, 1) give about (0, 0.71, 0.71). The sign of the M3 direction
    // differs for beams and embedded piles, and stresses on interfaces turn against Axis3.
    switch (Context.DisplayManager.Quantity()) {
    case ctUrel1:
    case ctLinearStructureN:
    case ctLinearStructureT1:
        return (Axes.Axis2 + Axes.Axis3).Normalized();
    case ctUrel2:
    case ctLinearStructureQ12:
    case ctLinearStructureT2:
        return Axes.Axis2;
    case ctLinearStructureM3:
        return Type == fsBeam || Type == fsEmbeddedPile ? -Axes.Axis2 : Axes.Axis2;
    default:
        return IsArea(Structure) && FShowsInterfaces && ShowsStress(Context.DisplayManager) ? -Axes.Axis3
                                                                                            : Axes.Axis3;
    }
}

TSvkPoint TStructurePlot::VectorOffset(const TStructure& Structure, int Local) const
{
    // On the deformed mesh the structure itself has moved already.
    if (!Structure.Enabled || Context.DisplayManager.IsDeformedMesh())
        return {};
    const TSvkPoint Vector = FQuantity.Vector(NodeOf(Structure, Local));
    return Vector.IsFinite() ? Context.DisplayManager.ScaleVector(Vector) : TSvkPoint();
}

TSvkPoint TStructurePlot::ValueOffset(const TStructure& Structure, int Local) const
{
    // A single node has no diagram.
    const TSvkPoint Along = Structure.NodeCount > 1 ? Direction(Structure, Local) : TSvkPoint();
    // Unlike in VectorOffset, a missing value is not replaced by zero, so users of ValuePositions
    // have to test for finite points.
    return Context.DisplayManager.ScaleValue(Value(Structure, Local)) * Along;
}

TStructurePositions TStructurePlot::VectorPositions(const TStructure& Structure) const
{
    TStructurePositions At = Positions(Structure);
    for (int Local = 0; Local < At.Count(); ++Local)
        At[Local] += VectorOffset(Structure, Local);
    return At;
}

TStructurePositions TStructurePlot::ValuePositions(const TStructure& Structure) const
{
    TStructurePositions At = Positions(Structure);
    for (int Local = 0; Local < At.Count(); ++Local)
        At[Local] += ValueOffset(Structure, Local);
    return At;
}

TDiagramEnd TStructurePlot::DiagramEnd(const TStructure& Structure, int Local) const
{
    TDiagramEnd End{{NodePosition(Structure, Structure.Nodes[Local]), Direction(Structure, Local),
                     Value(Structure, Local)}};
    // Otherwise Min and Max keep their NaN, in line with what Value returns for such a structure.
    if (Structure.Enabled) {
        End.Min = FEnvelope[0].Value(NodeOf(Structure, Local));
        End.Max = FEnvelope[1].Value(NodeOf(Structure, Local));
    }
    return End;
}
