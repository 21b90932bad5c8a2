/*
 * Builds the entity tree of a small project and compares it, mostly as printed text, with what is
 * expected. The layout comes either from the model alone, the fixed layout, or from a JSON file
 * that the tests write before they first ask for the root, since the tree is built on demand.
 * Damaged files, a toggle and changes of step or phase check when the fixed layout is used and
 * when the tree is built anew. The last test goes the other way and finds leaves by their stored
 * names.
 */
#include "SmallProject.h"

#include "core/program/Toggles.h"
#include "model/structures/StructureStressPoint.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// "Group(Child, Child)"; nodes and stress points are only counted.
QString Printed(const TEntity& Entity)
{
    // A leaf prints without brackets, so "p9" and "Loose()" differ: the second is a group that
    // happens to have no children.
    if (Entity.IsLeaf())
        return Entity.Description();
    QStringList Children;
    if (Entity == Entity.Registry()->NodesEntity() || Entity == Entity.Registry()->StressPointsEntity())
        Children += QString::number(Entity.ChildCount());
    else
        for (const TEntity& Child : Entity.Children())
            Children += Printed(Child);
    return Entity.Description() + '(' + Children.join(", ") + ')';
}

// Collects the warnings that are logged during its lifetime.
struct TWarnings
{
    // Static, because a message handler is a plain function pointer and its lambda cannot capture
    // the object. Two objects alive at once would share the lines.
    static inline QStringList Lines;
    // The initializer runs before the constructor's body, so the handler is in place when the
    // lines of an earlier object are cleared.
    QtMessageHandler Former =
        qInstallMessageHandler([](QtMsgType Type, const QMessageLogContext&, const QString& Text) {
            if (Type == QtWarningMsg)
                Lines += Text;
        });
    TWarnings() { Lines.clear(); }
    ~TWarnings() { qInstallMessageHandler(Former); }
};

} // namespace

TEST(EntityTree, WithoutFileSoilsAreGroupedByMaterialAndStructuresByChain)
{
    TSmallProject P;
    // A cluster without material is left out: the expected text goes from Cluster 1 straight to
    // Cluster 3. These two share a material and so stand in one group.
    P.Model.Clusters[1].Material = nullptr;
    P.Model.Clusters[2].Material = P.Model.Clusters[0].Material;
    P.Add(scWDistLoad2D, 4, {2, 3});
    const TSvkMaterial& Soil = *P.Model.Clusters[0].Material;
    const QString Plate = CaptionOf(fsPlate2D);

    EXPECT_EQ(Printed(P.Entities.Root()),
              "Phase3(Soils(" + Soil.IdentificationAndName() +
                  "(Cluster 1(Soil element 1, Soil element 2), Cluster 3(Soil element 5, Soil element 6))), "
                  "Beams(Chain 1(Beam 1)), Plates(Chain 1(" +
                  Plate + " 1, " + Plate + " 2), Chain 2(" + Plate +
                  " 3)), "
                  "Point loads(Chain 1(" +
                  CaptionOf(fsPointLoad) +
                  " 1)), Hinge points(Chain 1(Connection)), "
                  "Water loads(Chain 4(" +
                  CaptionOf(fsWDistLoad) + " 1)), Nodes(8), Stress points(" +
                  QString::number(P.Model.Mesh.StressPointCount()) + "))");
    // Names are what identifies an entity and differ from the descriptions used for finding it
    // here: the name starts with the group and has no spaces.
    EXPECT_EQ(P.Find("Cluster 3").Name(), Soil.UniqueID().AsText() + "Cluster3");
    EXPECT_EQ(P.Find("Cluster 3").Material(), &Soil);
    EXPECT_EQ(P.Find("Chain 2").Name(), "PlatesChain2");
    EXPECT_EQ(P.Find("Beam 1").Path(), "Phase3.Beams.Chain 1.Beam 1");
}

TEST(EntityTree, LayeredProjectsGroupSubclustersByTheirCluster)
{
    TSmallProject P;
    P.Model.GenInfo.ProjectType = ptSorvik3DKanvo;
    for (TCluster& Cluster : P.Model.Clusters)
        Cluster.Material = P.Model.Clusters[0].Material;
    // The shared ID makes the second and third cluster parts of one Cluster 7. The subclusters
    // keep their own numbers, 2 and 3.
    P.Model.Clusters[1].ID = P.Model.Clusters[2].ID = 7;

    EXPECT_EQ(Printed(P.Find("Cluster 7")), "Cluster 7(Subcluster 2(Soil element 3, Soil element 4), "
                                            "Subcluster 3(Soil element 5, Soil element 6))");
    EXPECT_EQ(P.Find("Subcluster 3").Name(), "Cluster2SubCluster3");
    EXPECT_TRUE(P.Find("Connections"));
}

TEST(EntityTree, FileGivesTheTreeWithReferencesInTheirPlaces)
{
    TSmallProject P;
    P.WriteTree(TreeWithReferences);
    const QString Plate = CaptionOf(fsPlate2D);
    const QString Clay = "Clay(Soil element 3, Soil element 4)",
                  Chain = "p1(" + Plate + " 1, " + Plate + " 2)";

    // Clay and p1 are printed twice, once under Wall and once in their own groups, with the same
    // children in both places.
    EXPECT_EQ(Printed(P.Entities.Root()),
              "P(Wall(" + Clay + ", Note, " + Chain + ", End), Soils(Sand(Soil element 1, Soil element 2), " +
                  Clay + ", Peat(Soil element 5, Soil element 6)), Plates(" + Chain + ", p2(" + Plate +
                  " 3), p9), "
                  "Beams(b1(Beam 1)), Joint(Connection), Loose(), Point loads(Chain 1(" +
                  CaptionOf(fsPointLoad) + " 1)), Nodes(8), Stress points(" +
                  QString::number(P.Model.Mesh.StressPointCount()) + "))");
    // Plates comes before Wall, although Wall is printed first. In the same way the path of Clay
    // leads through Soils and not through Wall.
    EXPECT_THAT(P.Find("p1").Parents(), ElementsAre(P.Find("Plates"), P.Find("Wall")));
    EXPECT_EQ(P.Find("Clay").Path(), "P.Soils.Clay");
    EXPECT_EQ(P.Entities.Root().Ref(), "3");
    for (const char* Name : {"P", "Wall", "Soils", "Plates"})
        EXPECT_FALSE(P.Find(Name).IsSubTree()) << Name;
    for (const char* Name : {"Clay", "Sand", "Point loads"})
        EXPECT_TRUE(P.Find(Name).IsSubTree()) << Name;
}

TEST(EntityTree, FileMayHaveAByteOrderMarkOrTheOldCodePage)
{
    // The same name in UTF-8 after a byte order mark, and with the single byte E4. That byte
    // followed by an "r" is not valid UTF-8, which is how the old code page can be told.
    for (const char* Json : {"\xEF\xBB\xBF{'uid': 'Kl\xC3\xA4r'}", "{'uid': 'Kl\xE4r'}"}) {
        TSmallProject P;
        P.WriteTree(Json);
        EXPECT_EQ(P.Entities.Root().Name(), "Kl\u00E4r");
    }
}

TEST(EntityTree, DamagedFileIsLoggedAndReplacedByTheFixedLayout)
{
    const auto Phase = [](const QByteArray& Objects) { return "{'uid': 'P', 'objects': [" + Objects + "]}"; };
    // Depth 2 gives {'uid': 'n0', 'objects': [{'uid': 'n1', 'objects': []}]}: the openings are
    // written one by one, the closings repeated at the end.
    const auto Nested = [](int Depth) {
        QByteArray Json;
        for (int Level = 0; Level < Depth; ++Level)
            Json += "{'uid': 'n" + QByteArray::number(Level) + "', 'objects': [";
        return Json + QByteArray("]}").repeated(Depth);
    };
    // All these objects stand side by side, r1 referring to r0, r2 to r1 and so on. The JSON
    // itself is shallow, and the depth of 10000 arises only when the references are followed.
    QByteArray Chained = "{'uid': 'r0'}";
    for (int Level = 1; Level < 10000; ++Level)
        Chained +=
            QString(", {'uid': 'r%1', 'objects': [{'ref': 'r%2'}]}").arg(Level).arg(Level - 1).toUtf8();
    // Ends with a comma because further objects follow it in the cases below.
    const QByteArray Plate = "{'uid': 'p', 'type': 'Plate', 'ref': 1}, ";

    // Each text has one kind of damage. Cluster references count from 1, so 0 and 4 miss the three
    // clusters on either side.
    const std::pair<const char*, QByteArray> Cases[] = {
        {"cut off", "{'uid': 'P', 'objects': [{"},
        {"empty", ""},
        {"array", "[]"},
        {"objects are no array", "{'uid': 'P', 'objects': 3}"},
        {"child is no object", Phase("1")},
        {"same uid", Phase("{'uid': 'a'}, {'uid': 'a'}")},
        {"two without a name", Phase("{}, {}")},
        {"unknown reference", Phase("{'ref': 'a'}")},
        {"chain is no integer", Phase("{'uid': 'a', 'type': 'Plate', 'ref': 1.5}")},
        {"cluster beyond the mesh", Phase("{'uid': 'a', 'type': 'Soil', 'ref': 4}")},
        {"cluster 0", Phase("{'uid': 'a', 'type': 'Soil', 'ref': 0}")},
        {"reference to itself", Phase("{'uid': 'a', 'objects': [{'ref': 'a'}]}")},
        {"reference to the root", Phase("{'uid': 'a', 'objects': [{'ref': 'P'}]}")},
        {"cycle of two",
         Phase("{'uid': 'a', 'objects': [{'ref': 'b'}]}, {'uid': 'b', 'objects': [{'ref': 'a'}]}")},
        {"connection of one", Phase(Plate + "{'uid': 'c', 'type': 'Connection', 'objects': [{'ref': 'p'}]}")},
        {"connection to no chain",
         Phase(Plate +
               "{'uid': 'g'}, {'uid': 'c', 'type': 'Connection', 'objects': [{'ref': 'p'}, {'ref': 'g'}]}")},
        {"nested 300 deep", Nested(300)},
        {"nested 10000 deep", Nested(10000)},
        {"10000 references in a row", Phase(Chained)},
    };
    for (const auto& [Name, Json] : Cases) {
        TSmallProject P;
        P.WriteTree(Json);
        // Has to exist before the first call of Root(), which reads the file and logs.
        const TWarnings Warnings;
        EXPECT_EQ(P.Entities.Root().Name(), "Phase3") << Name;
        // Cluster 2 stands for the rest of the fixed layout, which must be complete and not a
        // mixture with the parts of the file that could be read.
        EXPECT_TRUE(P.Find("Cluster 2")) << Name;
        // One warning for both calls above: the damaged file is not read and reported again by the
        // second.
        EXPECT_EQ(Warnings.Lines.size(), 1) << Name;
    }
}

TEST(EntityTree, ToggleOrAReferenceAsRootGiveTheFixedLayout)
{
    TSmallProject P, Q;
    P.WriteTree("{'ref': 'a'}");
    EXPECT_EQ(P.Entities.Root().Name(), "Phase3");
    Q.WriteTree(TreeWithReferences);
    // Set before the tree of Q is first asked for, so its intact file is passed over.
    OverrideToggle("MODEL_EXPLORER_NO_JSON", true);
    EXPECT_EQ(Q.Entities.Root().Name(), "Phase3");
    // Takes the override back, so that it does not reach the tests that follow.
    OverrideToggle("MODEL_EXPLORER_NO_JSON", std::nullopt);
}

TEST(EntityTree, IsRebuiltOncePerStep)
{
    TSmallProject P;
    QStringList Roots;
    // The handler itself asks for the root while the event is raised, which must give the new tree
    // without building it once more.
    const TEventLink Link =
        P.Entities.OnModelChanged.AddHandler([&](TEntityModel& Model) { Roots += Model.Root().Name(); });
    P.Entities.Root();
    P.Entities.Root();
    P.Model.LoadedStep.Step = 11;
    P.Entities.Root();
    P.Model.LoadedStep.Phase = 4;
    P.Entities.Root();
    // Four calls give three events: the second call finds the tree up to date, then the changed
    // step and the changed phase each cause one.
    EXPECT_THAT(Roots, ElementsAre("Phase3", "Phase3", "Phase4"));
}

TEST(EntityTree, EveryLeafIsFoundByItsStoredName)
{
    TSmallProject P;
    P.Add(scBeam, 2, {0, 1, 2});
    const int Geogrid = P.Add(scGeoGrid, 1, {0, 1, 2, 3, 4, 5});
    const int Water = P.Add(scWDistLoad2D, 1, {2, 3, 7});
    P.Structure(Water).Get<TLoadFacts>().UniqueCounter = 2;
    const auto Registry = P.Entities.EntityRegistry();

    const TStructureStressPoint Point(P.Model.Mesh, P.Model.Structures, P.Structure(Geogrid), 2);
    // Index 2 within the geogrid is stored as 3. Nodes, soil elements and stress points count from
    // 1 as well, whereas the structural element below counts from 0.
    EXPECT_EQ(Registry->GetInternalEntity(Point).Name(), "Structure stress point-7-3");
    EXPECT_EQ(Registry->GetInternalEntity(Point).Description(), "Structure stress point 3");
    // Made of the node numbers, 2, 3 and 7 plus one each, and the UniqueCounter set above.
    EXPECT_EQ(Registry->GetInternalEntity(P.Structure(Water)).Name(), "WaterLoad-3-4-8-2");
    EXPECT_EQ(Registry->GetInternalEntity(P.Structure(P.Plate1)).Name(), "Structural-element-0");
    EXPECT_EQ(Registry->GetInternalEntity(P.Model.Mesh.Node(4)).Name(), "Node-5");
    EXPECT_EQ(Registry->GetInternalEntity(P.Model.Mesh.Element(0)).Name(), "Soil element-1");
    EXPECT_EQ(Registry->GetInternalEntity(P.Model.Mesh.StressPoint(1)).Name(), "Stress point-2");

    const TLeafFinder Finder(*Registry);
    for (int Kind = 0; Kind < LeafKindCount; ++Kind)
        Registry->ForEachEntity(TEntityKind(Kind), [&](const TEntity& Leaf) {
            // Exactly one hit for each leaf also shows that no two leaves share a name, even
            // across kinds.
            EXPECT_THAT(Finder.Find(Leaf.Name()), ElementsAre(Leaf)) << Leaf.Name().toStdString();
        });
    // Near misses: numbers just outside the eight nodes, a negative one, one too large for 32
    // bits, a group instead of a leaf, and structures or stress points that do not exist under
    // such a name.
    for (const char* Name :
         {"", "-", "Node-0", "Node-9", "Node--1", "Node-99999999999", "Nodes", "Structural-element-8",
          "Structural-element-9", "Structure stress point-7-4", "Structure stress point-99-1"})
        EXPECT_TRUE(Finder.Find(Name).empty()) << Name;
}
