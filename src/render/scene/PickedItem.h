#pragma once

#include "storage/quantities/SharedEnums.h"

#include <QString>

#include <cstdint>

// Names one drawn item of a model view: a side of a soil element, a structure element, a node, a stress
// point, the phreatic surface, an annotation. A value of kind and numbers; whoever has the model finds the
// entity.
struct T3DElemSide
{
    TElementType Side = esNone;
    bool IsWedge = false;  // a side of a 15-node wedge: its description names the sub-cluster too
    std::int32_t Elem = 0; // node or stress-point number, soil element, structure list index, annotation
    std::int32_t ElemNo = -1;
    std::int32_t MatNo = -1;
    std::int32_t ChainNo = -1;
    std::int32_t GroupId = -1;
    std::int32_t ClusterID = -1;
    std::int32_t ClusterNo = -1;

    // Any other thing that can be picked; Elem is its number in the list of whoever drew it.
    static constexpr TElementType GenericLink = static_cast<TElementType>(38);

    static T3DElemSide PhreaticSide() { return {.Side = esPhreaticSurface}; }
    static T3DElemSide ClusterBorderSide() { return {.Side = esClusterBorder}; }
    static T3DElemSide Node(int Number) { return {.Side = esNode, .Elem = Number}; }
    static T3DElemSide StressPoint(int Number) { return {.Side = esStressPoint, .Elem = Number}; }
    static T3DElemSide Link(int Number) { return {.Side = GenericLink, .Elem = Number}; }
    // Soil sides and structure elements are filled in from the model by the builders.

    bool IsNone() const { return Side == esNone; }
    bool IsSoilSide() const { return Side >= esSoil_Triangle_2D && Side <= esSoil_TSide_4; }
    bool IsStructure() const
    {
        return (Side >= esBeam && Side <= esAnchorGroutBody) || Side == esEmbeddedPileRow;
    }

    // The same item of the model, wherever in its list it stood. Nodes count as one: ask Elem for them.
    bool IsIdenticalTo(const T3DElemSide& Other) const;
    bool IsIdenticalTo(TElementType OtherSide, int OtherElemNo, int OtherChainNo) const;
    // What hovering and picking show of a soil side or structure element, else nothing.
    QString ShortDescription() const;

    friend bool operator==(const T3DElemSide&, const T3DElemSide&) = default;
};
