/*
 * Writes the model-explorer tree of one phase as JSON: a root for the phase that holds groups of
 * soils, structures, interfaces and connections. The groups are built from the whole model, so
 * between phases just the root's name and number differ. Structures are listed first, because the
 * later groups point to them through References.
 */
#include "samples/files/SampleFiles.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include <map>

namespace {
// Lasts while its thing is moved, changed or listed elsewhere.
QString NameOf(const char* Type, const char* Description)
{
    // A type Soil with the description Sand gives Soil_Sand. References repeat this text, so two
    // things of one type need different descriptions.
    return QStringLiteral("%1_%2").arg(Type, Description);
}

// Here ref is a number; in the references made further down the same key holds the uid of another
// entity as text.
QJsonObject Entity(const char* Type, const char* Description, int Number)
{
    return {
        {"uid", NameOf(Type, Description)}, {"description", Description}, {"type", Type}, {"ref", Number}};
}
} // namespace

// Loads and prescribed displacements are not listed: the program adds their groups itself.
void TSampleFiles::WriteExplorerFile(const TSamplePhase& Phase) const
{
    QJsonArray Groups;
    // Empty groups are dropped, so the lists below can be passed without a check, such as wells in
    // a model that has none.
    const auto AddGroup = [&](const char* Description, const QJsonArray& Objects) {
        if (!Objects.isEmpty())
            Groups.append(
                QJsonObject{{"uid", Description}, {"description", Description}, {"objects", Objects}});
    };
    QJsonArray Soils;
    // The size is read before the entity is appended, so numbers run from 1 in the order of the
    // clusters.
    for (const TDrawnCluster& Cluster : Model.Clusters)
        Soils.append(Entity("Soil", Cluster.Name, int(Soils.size()) + 1));
    AddGroup("Soils", Soils);

    const std::tuple<TStructureType, const char*, const char*> Kinds[] = {
        {Is3D() ? fsPlate : fsPlate2D, "Plate", "Plates"},
        {fsWall, "Wall", "Walls"},
        {fsBeam, "Beam", "Beams"},
        {Is3D() ? fsGeoGrid : fsGeoGrid2D, "Geogrid", "Geogrids"},
        {Is3D() ? fsEmbeddedPile : fsEmbeddedPileRow, "EmbeddedPile", "Embedded piles"},
        {fsNodeToNodeAnchor, "NodeToNodeAnchor", "Node-to-node anchors"},
        {Is3D() ? fsPointSupport : fsFixedAnchor, "FixedEndAnchor", "Fixed-end anchors"},
        {fsWell, "Well", "Wells"},
        {fsDrain, "LineDrain", "Line drains"},
        {fsSurfaceDrain, "SurfaceDrain", "Surface drains"}};
    // Keyed by the address of the drawn structure, so Model.Structures must not change while this
    // runs. Types that are not in Kinds get no entry, and at() throws for them.
    std::map<const TDrawnStructure*, QJsonObject> References;
    for (const auto& [Type, TypeName, Description] : Kinds) {
        QJsonArray Chains;
        for (const TChain* Chain : Structures.ChainsOf(Type)) {
            References[Chain->Drawn] = {{"ref", NameOf(TypeName, Chain->Drawn->Name)}};
            Chains.append(Entity(TypeName, Chain->Drawn->Name, int(Chains.size()) + 1));
        }
        AddGroup(Description, Chains);
    }

    // A ring has an interface on its outside alone; a straight wall has one on both sides.
    if (const TDrawnStructure* Wall = Structures.Wall) {
        const char* Behind = Wall->IsRing ? "Around the lining" : "Behind the wall";
        QJsonArray Interfaces{Entity("PositiveInterface", Behind, 1)};
        if (!Wall->IsRing)
            Interfaces.append(Entity("NegativeInterface", "In front of the wall", 2));
        AddGroup("Interfaces", Interfaces);
        // A group of the user's, which only refers to entities of other groups.
        AddGroup(Wall->IsRing ? "Tunnel" : "Retaining wall",
                 {References.at(Wall), QJsonObject{{"ref", NameOf("PositiveInterface", Behind)}}});
    }

    QJsonArray Connections;
    // Both partners must have been listed above, since at() looks them up. The uid carries the
    // name of the structure that holds HingedTo, so it has one connection at most.
    for (const auto& Drawn : Model.Structures)
        if (*Drawn.HingedTo && !Structures.Hinges.empty())
            Connections.append(
                QJsonObject{{"uid", NameOf("Connection", Drawn.Name)},
                            {"description", QStringLiteral("%1 - %2").arg(Drawn.Name, Drawn.HingedTo)},
                            {"type", "Connection"},
                            {"objects", QJsonArray{References.at(&Drawn),
                                                   References.at(Model.FindStructure(Drawn.HingedTo))}}});
    AddGroup("Connections", Connections);

    QJsonObject Root = Entity("Phase", Phase.Name, Model.NumberOf(Phase));
    Root["objects"] = Groups;
    WriteText(PhaseExtension('E', Phase), QJsonDocument(Root).toJson());
}
