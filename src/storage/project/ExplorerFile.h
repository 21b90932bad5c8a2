#pragma once

#include "platform/SvkException.h"
#include "storage/quantities/SharedEnums.h"

#include <QJsonObject>

#include <map>

// The model explorer file of a phase: one JSON object, the root entity. Every member is optional:
//   "uid"          the entity's name, unique in the file; it stays with its cluster or chain
//   "description"  what the explorer shows; also the name when there is no "uid"
//   "type"         "Phase", "Soil", "Connection" or a kind of structure; anything else is a plain group
//   "ref"          with "type": the number of the cluster or chain; without: the name of an entity that is
//                  defined elsewhere and appears here too
//   "objects"      the children

class EExplorerFile : public ESvkException
{
    using ESvkException::ESvkException;
};

// The root. Throws EExplorerFile if it is damaged.
QJsonObject ParseExplorerFile(const QByteArray& Bytes);
// A member as text; numbers, too.
QString ExplorerText(const QJsonObject& Entity, QLatin1String Member);
// What an entity stands for by its "type": fsSoil, a kind of structure, or fsNone.
TStructureType KindOfExplorerType(const QString& Type, bool Is3D);
// All clusters (fsSoil, index) and chains (number) that a file lists, with their names, some of which are
// empty. None from a damaged file, or from one that uses a name twice.
using TThingNames = std::map<std::pair<TStructureType, int>, QString>;
TThingNames NamesInExplorerFile(const QByteArray& Bytes, bool Is3D);
