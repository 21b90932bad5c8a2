#pragma once

#include "model/structures/StructureIdentity.h"

#include <functional>
#include <span>
#include <vector>

class QXmlStreamWriter;
class TEntityRegistry;
class TModelPlaces;
class TOutputProjectManager;
class TXmlNode;

// The structure elements that a view was opened for, in their order, across steps and sessions. After a new
// mesh, or when others of their kind came or went, files give back the whole chains of which they hold a
// part.
class TStructureIndexList
{
public:
    TStructureIndexList() = default;
    TStructureIndexList(const TDataModel& Model, std::span<const int> IDs);

    // The ids of those that the loaded step has.
    std::vector<int> IDs(const TDataModel& Model) const;

    // One child "StrId" each; the first of a chain has its place in the model, and those of a step all have.
    void SaveToXML(QXmlStreamWriter& Writer, const TModelPlaces& Places) const;
    // Appends the children "StrId" of Parent. Malformed and negative numbers are skipped.
    void AppendFromXML(const TXmlNode& Parent, const TModelPlaces& Places);

private:
    struct TListed
    {
        int ID;
        TStructureIdentity Element{}; // without a type, only the id is known
    };

    std::vector<TListed> FItems;
};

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
