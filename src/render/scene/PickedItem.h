#pragma once

#include "storage/quantities/SharedEnums.h"

#include <QString>

#include <cstdint>

// Names one drawn item of a model view: a side of a soil element, a structure element, a node, a stress
// point, the phreatic surface, an annotation. It holds a kind and numbers only; the caller looks the entity
// up in the model.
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

    // Any other thing that can be picked; Elem is its number in the list of the code that drew it.
    static constexpr TElementType GenericLink = static_cast<TElementType>(38);

    static T3DElemSide PhreaticSide() { return {.Side = esPhreaticSurface}; }
    static T3DElemSide ClusterBorderSide() { return {.Side = esClusterBorder}; }
    static T3DElemSide Node(int Number) { return {.Side = esNode, .Elem = Number}; }
    static T3DElemSide StressPoint(int Number) { return {.Side = esStressPoint, .Elem = Number}; }
    static T3DElemSide Link(int Number) { return {.Side = GenericLink, .Elem = Number}; }
    // Soil sides and structure elements need the model: see entities/selection/PickedItems.h.

    bool IsNone() const { return Side == esNone; }
    bool IsSoilSide() const { return Side >= esSoil_Triangle_2D && Side <= esSoil_TSide_4; }
    bool IsStructure() const
    {
        return (Side >= esBeam && Side <= esAnchorGroutBody) || Side == esEmbeddedPileRow;
    }

    // True for the same model item, regardless of its list position. All nodes are identical: compare Elem.
    bool IsIdenticalTo(const T3DElemSide& Other) const;
    bool IsIdenticalTo(TElementType OtherSide, int OtherElemNo, int OtherChainNo) const;
    // The hint text of a soil side or structure element; empty for other kinds.
    QString ShortDescription() const;

    friend bool operator==(const T3DElemSide&, const T3DElemSide&) = default;
};
