/*
 * Reads a model explorer file and collects the names it gives to clusters and chains.
 * ParseExplorerFile turns the bytes into the root object, and NamesInExplorerFile walks down from
 * there, using KindOfExplorerType to tell plain groups from entities that carry a number.
 */
#include "storage/project/ExplorerFile.h"

#include "core/text/NumberText.h"
#include "core/text/TextCodecs.h"
#include "core/text/Xml.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QSet>
#include <QStringDecoder>

namespace {

struct TTypeRow
{
    const char* Name;
    // A row with a single kind uses it for 3D and 2D alike.
    TStructureType In3D, In2D = In3D;
};

// Several names may share a kind, as both interfaces do. Entities of such types with equal numbers
// then fall on the same key in NamesInExplorerFile.
constexpr TTypeRow Types[] = {
    {"Soil", fsSoil},
    {"FixedEndAnchor", fsPointSupport, fsFixedAnchor},
    {"Beam", fsBeam},
    {"EmbeddedPile", fsEmbeddedPile, fsEmbeddedPileRow},
    {"LineDrain", fsDrain},
    {"Well", fsWell},
    {"Drain", fsDrain},
    {"NodeToNodeAnchor", fsNodeToNodeAnchor},
    {"Plate", fsPlate, fsPlate2D},
    {"Geogrid", fsGeoGrid, fsGeoGrid2D},
    {"PositiveInterface", fsInterface},
    {"NegativeInterface", fsInterface},
    {"SurfaceDrain", fsSurfaceDrain},
    {"Wall", fsWall},
    {"WaterLoad", fsWDistLoad},
};

} // namespace

QJsonObject ParseExplorerFile(const QByteArray& Bytes)
{
    QStringDecoder Utf8(QStringConverter::Utf8); // skips a byte order mark
    const QString Text = Utf8.decode(Bytes);
    QJsonParseError Error;
    // Bytes that are not valid UTF-8 are decoded by code page instead. The text is encoded again
    // because fromJson accepts only UTF-8.
    const QJsonDocument Document =
        QJsonDocument::fromJson((Utf8.hasError() ? DecodeCodePage(Bytes) : Text).toUtf8(), &Error);
    if (!Document.isObject())
        throw EExplorerFile(Document.isArray() ? "The root is not an object." : Error.errorString());
    return Document.object();
}

QString ExplorerText(const QJsonObject& Entity, QLatin1String Member)
{
    const QJsonValue Value = Entity[Member];
    return Value.isDouble() ? FloatToStrDot(Value.toDouble()) : Value.toString();
}

TStructureType KindOfExplorerType(const QString& Type, bool Is3D)
{
    for (const TTypeRow& Row : Types)
        if (Type == QLatin1String(Row.Name))
            return Is3D ? Row.In3D : Row.In2D;
    return fsNone;
}

TThingNames NamesInExplorerFile(const QByteArray& Bytes, bool Is3D)
{
    TThingNames Names;
    QSet<QString> Used;
    try {
        // Entities still to visit, used as a stack rather than by recursion. Only entities without
        // a kind are opened, so anything nested in a cluster or structure is not listed.
        std::vector<QJsonObject> Pending{ParseExplorerFile(Bytes)};
        while (!Pending.empty()) {
            const QJsonObject Entity = Pending.back();
            Pending.pop_back();
            const TStructureType Kind = KindOfExplorerType(ExplorerText(Entity, QLatin1String("type")), Is3D);
            if (Kind == fsNone) {
                for (const QJsonValue& Child : Entity[QLatin1String("objects")].toArray())
                    Pending.push_back(Child.toObject());
                continue;
            }
            // One reference that is not an integer discards the names of the whole file, not just
            // this entry.
            int Number = 0;
            if (!TryStrToInt(ExplorerText(Entity, QLatin1String("ref")), Number))
                return {};
            const QString Name = XmlText(ExplorerText(Entity, QLatin1String("uid"))); // as files keep it
            // Empty names may repeat; only a real name has to be unique.
            if (!Name.isEmpty() && Used.contains(Name))
                return {};
            Used.insert(Name);
            // Clusters are numbered from 1 in the file but keyed by index, so a "Soil" with ref 3
            // is stored under 2. Chains keep their number.
            const auto [Listed, IsNew] =
                Names.emplace(std::pair(Kind, Kind == fsSoil ? Number - 1 : Number), Name);
            // The key stays, but without a name, since two entries claim it. Further entries for
            // it leave it empty.
            if (!IsNew)
                Listed->second.clear(); // listed twice
        }
    } catch (const EExplorerFile&) {
        return {};
    }
    return Names;
}
