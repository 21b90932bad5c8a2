#pragma once

#include "model/DataModel.h"

// The soil element on the other side of a side, also across an interface, whose two faces have nodes of their
// own; -1 if there is none.
inline int ElementBehind(const TDataModel& Model, const TSoilElemSide& Side)
{
    const int Other = Model.Mesh.AdjacentElement(Side.Element, Side.Side);
    return Other >= 0 ? Other
                      : Model.SoilStructureLink.GetSoilOtherSide(Side).value_or(TSoilElemSide()).Element;
}

// The soil on which a load stands: of the one or two sides that it is linked to, the one that exists in this
// step. Unset if neither does.
inline TSoilElemSide ActiveSoilUnder(const TDataModel& Model, const TStructure& Load)
{
    for (const TSoilElemSide& Side : Model.SoilStructureLink.GetLinkedSoil(Load.GlobalID))
        if (Side && Model.Mesh.IsActive(Side.Element))
            return Side;
    return {};
}
