// The entity tree of a project without a model explorer file.
#include "entities/tree/EntityTreeBuilder.h"

#include "core/program/ScopedTimer.h"
#include "core/text/Translate.h"
#include "materials/Material.h"

namespace {

using TDraft = TEntityTreeBuilder::TDraft;

// Connects a structure type with the caption of its group and the entity type of its chains.
// Several types may share both, as fsPlate and fsPlate2D do with "Plates" and "Plate".
struct TStructureGroupRow
{
    TStructureType Type;
    const char* Description;
    const char* ChainEntityType;
    // Rows that leave this out get false. AddUnsupportedStructureGroups selects by it, whereas
    // BuildLegacyEntityHierarchy adds the group of every row.
    bool IsMissingInFile = false;
};

// The row order is the order in which the builder receives the groups. The captions stay
// untranslated here, because a constexpr table cannot hold the result of a call at run time.
constexpr TStructureGroupRow StructureGroups[] = {
    {fsBeam, "Beams", "Beam"},
    {fsPlate, "Plates", "Plate"},
    {fsPlate2D, "Plates", "Plate"},
    {fsWall, "Walls", "Wall"},
    {fsFloor, "Floors", "Floor"},
    {fsInterface, "Interfaces", "PositiveInterface"},
    {fsGeoGrid, "Geogrids", "Geogrid"},
    {fsPointLoad, "Point loads", "PointLoad", true},
    {fsLineLoad, "Line loads", "LineLoad", true},
    {fsDistLoad, "Surface loads", "SurfaceLoad", true},
    {fsPrediscDispl, "Prescribed displacements", "PointDisplacement", true},
    {fsWell, "Wells", "Well"},
    {fsDrain, "Drains", "Drain"},
    {fsEmbeddedPile, "Embedded piles", "EmbeddedPile"},
    {fsVolumePile, "Volume piles", "VolumePile"},
    {fsFixedAnchor, "Fixed-end anchors", "FixedEndAnchor"},
    {fsPointSupport, "Fixed-end anchors", "FixedEndAnchor"},
    {fsNodeToNodeAnchor, "Node-to-node anchors", "NodeToNodeAnchor"},
    {fsAnchorGroutBody, "Anchor grout bodies", "AnchorGroutBody"},
    {fsGeoGrid2D, "Geogrids", "Geogrid"},
    {fsSurfaceDrain, "Surface drains", "SurfaceDrain"},
    {fsEmbeddedPileRow, "Embedded pile rows", "EmbeddedPile"},
};

// In these projects two structures meet in connections, in the others in hinge points.
constexpr TProjectType ProjectsWithConnections[] = {ptSorvik3DVarmon, ptSorvik3DKanvo,
                                                    ptSorvik3DR,      ptSorvik3DComplete,
                                                    ptSorvik3DMerla,  ptSorvik3DCompleteOld};

void AddStructureGroup(TEntityTreeBuilder& Builder, TDraft& Root, const TStructureGroupRow& Row)
{
    Builder.AddStructureGroup(Root, Row.Type, TranslateText(Row.Description), Row.ChainEntityType);
}

// Cluster is the index in the model's list, Number the one that appears in the caption, the Ref
// and the name. With Number 7 and the infix "Cluster", the name is that of the parent followed by
// "Cluster7".
void AddCluster(TEntityTreeBuilder& Builder, TDraft& Parent, int Cluster, const QString& Caption,
                const QString& NameInfix, int Number)
{
    const QString Ref = QString::number(Number);
    TDraft& Draft =
        Builder.Add(&Parent, TEntityClass::SoilClusterEntity, Caption + Ref, Parent.Name + NameInfix + Ref);
    Draft.Ref = Ref;
    Draft.EntityType = "Soil";
    Draft.IsLeafIfEmpty = true;
    Builder.SetCluster(Draft, Cluster);
}

// Clusters by material. Layered projects cut each cluster into subclusters that share its ID.
void AddSoilGroup(TEntityTreeBuilder& Builder, TDraft& Root, bool HasSubclusters)
{
    TDraft& Soils = Builder.Add(&Root, TEntityClass::SoilGroupEntity, TranslateText("Soils"));
    // Both maps keep addresses of drafts while more drafts are added, so this relies on the
    // builder never moving a draft. They serve only for lookup: a group is added at the first
    // cluster that needs it, so the order of the pointers doesn't affect the tree.
    std::map<const TSvkMaterial*, TDraft*> MaterialGroups;
    std::map<std::pair<const TSvkMaterial*, int>, TDraft*> ClusterGroups;
    const TClusterList& Clusters = Builder.DataModel().Clusters;
    for (int Index = 0; Index < std::ssize(Clusters); ++Index) {
        const TCluster& Cluster = Clusters[Index];
        // A skipped cluster still uses up its index, so the numbers made from Index + 1 can have
        // gaps.
        if (!Cluster.Material)
            continue;
        // A new key gets a null pointer, and the reference lets the assignment below fill the
        // map's own slot.
        TDraft*& MaterialGroup = MaterialGroups[Cluster.Material];
        if (!MaterialGroup) {
            MaterialGroup = &Builder.Add(&Soils, TEntityClass::SoilMaterialGroupEntity,
                                         Cluster.Material->IdentificationAndName(),
                                         Cluster.Material->UniqueID().AsText());
            MaterialGroup->Cluster = Index;
        }
        if (!HasSubclusters) {
            AddCluster(Builder, *MaterialGroup, Index, TranslateText("Cluster "), "Cluster", Cluster.ID);
            continue;
        }
        // Clusters with the same ID but different materials need a group below each material, so
        // the ID alone is no key.
        TDraft*& ClusterGroup = ClusterGroups[{Cluster.Material, Cluster.ID}];
        if (!ClusterGroup) {
            // The caption shows the shared ID, the name the position of the first member. If
            // clusters 0, 1 and 2 have one material and the IDs 5, 5 and 6, this gives "Cluster 5"
            // named "Cluster1" and "Cluster 6" named "Cluster3", with subclusters 1 and 2 in the
            // first and 3 in the second.
            ClusterGroup = &Builder.Add(MaterialGroup, TEntityClass::SoilClusterGroupEntityKNV,
                                        FormatText(u"%s %d", TranslateText("Cluster"), Cluster.ID),
                                        "Cluster" + QString::number(Index + 1));
            ClusterGroup->Cluster = Index;
        }
        AddCluster(Builder, *ClusterGroup, Index, TranslateText("Subcluster") + u' ', "SubCluster",
                   Index + 1);
    }
}

} // namespace

void AddUnsupportedStructureGroups(TEntityTreeBuilder& Builder, TDraft& Root)
{
    const TScopedTimer Timer("EXX - AddUnsupportedStructureGroups");
    for (const TStructureGroupRow& Row : StructureGroups)
        if (Row.IsMissingInFile)
            AddStructureGroup(Builder, Root, Row);
}

std::shared_ptr<const TEntityRegistry> BuildLegacyEntityHierarchy(const TDataModel& DataModel)
{
    const TScopedTimer Timer("NoEXX - BuildLegacyEntityHierarchy");
    TEntityTreeBuilder Builder(DataModel);
    const QString Phase = QString::number(DataModel.LoadedStep.Phase);
    TDraft& Root = Builder.Add(nullptr, TEntityClass::PhaseEntity, "Phase" + Phase);
    Root.Ref = Phase;
    Root.EntityType = "Phase";

    const TProjectType ProjectType = DataModel.GenInfo.ProjectType;
    AddSoilGroup(Builder, Root, ProjectType == ptSorvik3DKanvo);
    for (const TStructureGroupRow& Row : StructureGroups)
        AddStructureGroup(Builder, Root, Row);
    const bool HasConnections = std::ranges::count(ProjectsWithConnections, ProjectType) > 0;
    // Not a row of the table, because its caption depends on the project type.
    // AddUnsupportedStructureGroups therefore doesn't add it.
    AddStructureGroup(Builder, Root,
                      {fsHingePoint, HasConnections ? "Connections" : "Hinge points", "Connection"});
    return Builder.Finish(Root);
}
