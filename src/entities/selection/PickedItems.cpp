#include "entities/selection/PickedItems.h"

#include "model/MaterialLookup.h"

T3DElemSide CreateDummyStructuralElementSide(const TStructure& Structure)
{
    return {.Side = Structure.ElementType(),
            .Elem = Structure.GlobalID,
            .ElemNo = Structure.ID,
            .MatNo = MaterialNumberOf(Structure.MaterialID),
            .ChainNo = Structure.ChainNo,
            .GroupId = Structure.GroupId};
}

T3DElemSide CreateDummySoilSide(const TDataModel& Model, const TSoilElem& Element, TElementType Side)
{
    const TCluster& Cluster = Model.ClusterOf(Element);
    return {.Side = Side,
            .IsWedge = Element.Type().Is3D() && Element.NrNodes() == 15,
            .Elem = Element.Number(),
            .ElemNo = Element.Number(),
            .MatNo = Cluster.SoilMatNo(),
            .ClusterID = Cluster.ID,
            .ClusterNo = Element.ClusterIndex() + 1};
}

const TStructure* StructureOf(const TDataModel& Model, const T3DElemSide& Item)
{
    const TStructure* Structure = Item.IsNone() ? nullptr : Model.Structures.Find(Item.Elem);
    return Structure && Structure->ElementType() == Item.Side ? Structure : nullptr;
}
