#pragma once

#include "model/structures/Structure.h"

#include <functional>
#include <span>
#include <vector>

class QXmlStreamWriter;
class TEntityRegistry;
class TModelPlaces;
class TOutputProjectManager;
class TStructureList;
class TXmlNode;

// The structure elements that a view or table was opened for.
struct TChosenStructures
{
    std::vector<int> IDs{};          // in the order of choice, also of those that the loaded step lacks
    TModelComponentSet WholeKinds{}; // all of them were chosen: those that come later belong to the choice

    // Whoever chose all of many structures of a kind chose the kind. Up to three are meant themselves.
    static TChosenStructures Of(const TStructureList& All, std::vector<int> IDs);
    // The selected structures of these kinds, in the order of selection; without any, all that there are.
    static TChosenStructures Selected(TOutputProjectManager& Project, const TModelComponentSet& Kinds);
    // Takes what the loaded step has of the whole kinds.
    void Follow(const TStructureList& All);
};

// As children of an element. The numbers of the structures are all that other programs know. After a new
// mesh, or when others of their kind came or went, they are the whole chains of which they were a part; the
// first of each chain has its place in the model.
void SaveStructuresToXML(QXmlStreamWriter& Writer, const TChosenStructures& Chosen,
                         const TModelPlaces& Places);
// Malformed and negative numbers are skipped.
TChosenStructures StructuresFromXML(const TXmlNode& Parent, const TModelPlaces& Places);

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
