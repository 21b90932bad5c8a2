#pragma once

#include "model/structures/Structure.h"

#include <functional>
#include <span>
#include <vector>

class QXmlStreamWriter;
class TEntityRegistry;
class TModelPlaces;
class TOutputProjectManager;
class TXmlNode;

// The ids of structure elements, in their order, as children of an element. Their numbers are all that other
// programs know. After a new mesh, or when others of their kind came or went, they are the whole chains of
// which they were a part; the first of each chain has its place in the model.
void SaveStructuresToXML(QXmlStreamWriter& Writer, std::span<const int> IDs, const TModelPlaces& Places);
// Malformed and negative numbers are skipped.
std::vector<int> StructuresFromXML(const TXmlNode& Parent, const TModelPlaces& Places);

// The ids of the selected structures of these kinds, in the order of selection; without any, of all that
// there are.
std::vector<int> FillStructureIndices(TOutputProjectManager& Project, const TModelComponentSet& Kinds);
// What the model explorer calls the groups that they belong to: "Wall, Left anchor", or "Chain 1, Chain 2".
// Empty for more than three.
QString NameOfStructures(const TEntityRegistry& Entities, std::span<const int> IDs);
// "12 of 20 elements" if IsShown leaves out some of those that NameOfStructures names, or of the kinds if it
// names none; else empty.
QString PartOfStructures(const TEntityRegistry& Entities, std::span<const int> IDs,
                         const TModelComponentSet& Kinds,
                         const std::function<bool(const TStructure&)>& IsShown);
// "Plate, Interface"
QString GetStructureNames(const TModelComponentSet& Kinds);
