#pragma once

#include "core/math/Box.h"
#include "storage/quantities/SharedEnums.h"

#include <QHash>
#include <QSet>
#include <QString>

#include <functional>
#include <span>
#include <vector>

class TDataModel;
struct TStructure;

// How files know a soil cluster, or a chain of structure elements.
struct TIdentity
{
    QString Name{}; // TDataModel::Names; empty without one
    TBox Box{}; // undeformed. That of an interface reaches into its soil, which tells apart those of a wall
};

// One that the model has.
struct TThing
{
    int Number = 0; // index of the cluster (kind fsSoil), or number of the chain
    TIdentity Identity{};
    std::vector<const TStructure*> Elements{}; // of the chain
};

// All things of one kind, and what has become of those that were stored with another model.
class TThings
{
public:
    // ElementAt returns a soil element that has the node, or -1.
    TThings(const TDataModel& Model, TStructureType Kind, const std::function<int(int Node)>& ElementAt);

    const std::vector<TThing>& All() const { return FAll; }
    const TThing* Find(int Number) const; // null if there is none

    struct TFound
    {
        std::vector<const TThing*> Things{};
        bool IsInDoubt = false;
        TSvkPoint Shift{}; // by how much a thing was moved that kept its size
    };
    // What a stored thing is now: the one of its name, or else the one of its extent. If it was divided, all
    // that fill its former extent. In doubt, several have that extent, or its name is that of another thing,
    // which it is then. Others are the names of all that the former model had, if they are known: these are
    // no parts.
    TFound Find(const TIdentity& Stored, const QSet<QString>* Others = nullptr) const;
    // Whether the stored thing lies within the other.
    bool Covers(const TThing& Thing, const TIdentity& Stored) const;

private:
    bool IsWithin(const TBox& Inner, const TBox& Outer) const;
    std::vector<const TThing*> Within(const TBox& Box) const;
    bool AreWhole(std::span<const TThing* const> Parts, const TBox& Former) const;

    TStructureType FKind;
    std::vector<TThing> FAll; // in the order of their numbers
    std::vector<int> FByX;    // positions, in the order of their boxes' lowest X
    QHash<QString, int> FByName;
    double FSamePlace;
};
