#include "samples/files/SampleFiles.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include <map>

namespace {
// Names in the tree are unique; descriptions need not be.
QString NameOf(const char* Type, int Number)
{
    return QStringLiteral("%1_%2").arg(Type).arg(Number);
}

QJsonObject Entity(const char* Type, int Number, const QString& Description)
{
    return {{"uid", NameOf(Type, Number)}, {"description", Description}, {"type", Type}, {"ref", Number}};
}
} // namespace

// Loads and prescribed displacements are not listed: the program adds their groups itself.
void TSampleFiles::WriteExplorerFile(const TSamplePhase& Phase) const
{
    QJsonArray Groups;
    const auto AddGroup = [&](const char* Description, const QJsonArray& Objects) {
        if (!Objects.isEmpty())
            Groups.append(
                QJsonObject{{"uid", Description}, {"description", Description}, {"objects", Objects}});
    };
    QJsonArray Soils;
    for (const TDrawnCluster& Cluster : Model.Clusters)
        Soils.append(Entity("Soil", int(Soils.size()) + 1, Cluster.Name));
    AddGroup("Soils", Soils);

    const std::tuple<TStructureType, const char*, const char*> Kinds[] = {
        {Is3D() ? fsPlate : fsPlate2D, "Plate", "Plates"},
        {fsBeam, "Beam", "Beams"},
        {Is3D() ? fsGeoGrid : fsGeoGrid2D, "Geogrid", "Geogrids"},
        {fsEmbeddedPile, "EmbeddedPile", "Embedded piles"},
        {fsWell, "Well", "Wells"},
        {fsDrain, "LineDrain", "Line drains"},
        {fsSurfaceDrain, "SurfaceDrain", "Surface drains"}};
    std::map<const TDrawnStructure*, QJsonObject> References;
    for (const auto& [Type, TypeName, Description] : Kinds) {
        QJsonArray Chains;
        for (const TChain* Chain : Structures.ChainsOf(Type)) {
            const int ChainNo = int(Chains.size()) + 1;
            References[Chain->Drawn] = {{"ref", NameOf(TypeName, ChainNo)}};
            Chains.append(Entity(TypeName, ChainNo, Chain->Drawn->Name));
        }
        AddGroup(Description, Chains);
    }

    if (const TDrawnStructure* Wall = Structures.Wall) {
        QJsonArray Interfaces{
            Entity("PositiveInterface", 1, Wall->IsRing ? "Around the lining" : "Behind the wall")};
        if (!Wall->IsRing)
            Interfaces.append(Entity("NegativeInterface", 2, "In front of the wall"));
        AddGroup("Interfaces", Interfaces);
        // A group of the user's, which only refers to entities of other groups.
        AddGroup(Wall->IsRing ? "Tunnel" : "Quay wall",
                 {References.at(Wall), QJsonObject{{"ref", NameOf("PositiveInterface", 1)}}});
    }

    QJsonArray Connections;
    for (const auto& Drawn : Model.Structures)
        if (*Drawn.HingedTo && !Structures.Hinges.empty())
            Connections.append(
                QJsonObject{{"uid", NameOf("Connection", int(Connections.size()) + 1)},
                            {"description", QStringLiteral("%1 - %2").arg(Drawn.Name, Drawn.HingedTo)},
                            {"type", "Connection"},
                            {"objects", QJsonArray{References.at(&Drawn),
                                                   References.at(Model.FindStructure(Drawn.HingedTo))}}});
    AddGroup("Connections", Connections);

    QJsonObject Root = Entity("Phase", Model.NumberOf(Phase), Phase.Name);
    Root["objects"] = Groups;
    WriteText(PhaseExtension('E', Phase), QJsonDocument(Root).toJson());
}
