#pragma once

#include "entities/tree/EntityClass.h"

#include <QMultiHash>

#include <ranges>
#include <vector>

class TEntityRegistry;
class TSvkMaterial;
struct TEntityCollection;

// What the index of an entity counts. All kinds but Group are leaves and carry states of their own.
enum class TEntityKind : std::uint8_t {
    SoilElem,    // index in the mesh
    Node,        // index in the mesh
    StressPoint, // global number - 1: those of the soil, then those of the structures
    Structure,   // TStructure::GlobalID
    Named,       // an entry of the model explorer file that has nothing below it
    Group
};
constexpr int LeafKindCount = int(TEntityKind::Group);

// One entity of the model explorer's tree, as a value: the registry, a kind and an index. It is valid until
// the tree is rebuilt (TEntityModel::OnModelChanged). Texts are computed on request.
//
// An entity can have several parents, and a leaf may have none.
class TEntity
{
public:
    TEntity() = default;
    TEntity(const TEntityRegistry& Registry, TEntityKind Kind, int Index)
        : FRegistry(&Registry), FKind(Kind), FIndex(Index)
    {
    }

    explicit operator bool() const { return FRegistry != nullptr; }
    const TEntityRegistry* Registry() const { return FRegistry; }
    TEntityKind Kind() const { return FKind; }
    int Index() const { return FIndex; }
    TEntityClass Class() const;

    // Its identity in stored views and references: "Node-12".
    QString Name() const;
    // What the explorer shows: "Node 12".
    QString Description() const;
    QString EntityType() const;
    // The number of the object that it stands for, as text.
    QString Ref() const;
    // The descriptions from the root down to it along the first parents, joined by points.
    QString Path() const;
    // Null when it has none.
    const TSvkMaterial* Material() const;
    // Whether it exists in the loaded step; always true for groups.
    bool IsActive() const;

    // --- The tree. Children are computed from their position in constant time.
    bool IsLeaf() const { return FKind != TEntityKind::Group; }
    int ChildCount() const;
    TEntity Child(int Position) const;
    auto Children() const
    {
        return std::views::iota(0, ChildCount()) |
               std::views::transform([Self = *this](int Position) { return Self.Child(Position); });
    }
    // Where it is defined comes first, then where it is referenced.
    std::vector<TEntity> Parents() const;
    // False when an entity below it was referenced from a second place.
    bool IsSubTree() const;

    friend bool operator==(const TEntity&, const TEntity&) = default;

private:
    // Null for the leaves that stand for objects of the data model.
    const TEntityCollection* Collection() const;

    const TEntityRegistry* FRegistry = nullptr;
    TEntityKind FKind = TEntityKind::Group;
    int FIndex = 0;
};

// The leaves of a tree that have a name, found without a dictionary of all names.
class TLeafFinder
{
public:
    explicit TLeafFinder(const TEntityRegistry& Registry);
    // Names need not be unique.
    std::vector<TEntity> Find(const QString& Name) const;

private:
    const TEntityRegistry& FRegistry;
    QMultiHash<QString, TEntity> FIrregular; // leaves whose name does not contain their index
};
