#pragma once

#include "storage/quantities/SharedEnums.h"

// The target of a query: one node, stress point or element.
struct TResultEntity
{
    TNSPType Kind = nspNode;
    int Element = -1; // index of the soil element, or id of the structure; -1 for a node by itself
    int Local = 0;    // local node or point index; without an element, the node index

    static TResultEntity SoilNode(int Element, int Local) { return {nspNode, Element, Local}; }
    static TResultEntity SoilStressPoint(int Element, int Local) { return {nspStressPoint, Element, Local}; }
    static TResultEntity SoilElement(int Element) { return {nspSoilElement, Element}; }
    // A node without an element has nodal results such as displacements, but no stresses or strains.
    static TResultEntity Node(int Node) { return {nspNode, -1, Node}; }
    static TResultEntity StructureNode(int Structure, int Local)
    {
        return {nspStructureNode, Structure, Local};
    }
    static TResultEntity StructureStressPoint(int Structure, int Local)
    {
        return {nspStructureStressPoint, Structure, Local};
    }
    static TResultEntity StructureElement(int Structure) { return {nspStructureElement, Structure}; }

    friend bool operator==(const TResultEntity&, const TResultEntity&) = default;
};
