#pragma once

#include "core/math/Box.h"
#include "storage/quantities/SharedEnums.h"

#include <QHash>
#include <QSet>
#include <QString>

#include <functional>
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
    // The thing of that name. Without one, the thing of that extent. Either may be divided by now: what fills
    // the former extent belongs to it. If name and extent name different things, it is the name's, in doubt.
    // Others are the names of all that the former model had, if they are known: what is new where the thing
    // is belongs to it, and what isn't does not.
    TFound Find(const TIdentity& Stored, const QSet<QString>* Others = nullptr) const;
    // Whether the stored thing lies within the other.
    bool Covers(const TThing& Thing, const TIdentity& Stored) const;

private:
    bool IsWithin(const TBox& Inner, const TBox& Outer) const;

    std::vector<TThing> FAll; // in the order of their numbers
    std::vector<int> FByX;    // positions, in the order of their boxes' lowest X
    QHash<QString, int> FByName;
    double FSamePlace;
};
