#pragma once

#include "entities/states/VisibilityManager.h"
#include "entities/tree/EntityModel.h"
#include "storage/project/ProjectDir.h"
#include "support/LoadedModel.h"
#include "support/ProjectFolder.h"

#include <QDir>
#include <QFile>

// Phase 3 of a 2D project: three clusters of two triangles in each row; two plate chains (of two elements and
// of one), a beam chain that is connected to the first, and a point load.
struct TSmallProject
{
    TLoadedModel Loaded;
    TDataModel& Model = Loaded.Model;
    TProjectFolder Folder{{"Dam.Q2D"}};
    TProjectDir Dir{Folder("Dam.Q2D")};
    TEntityModel Entities{Model, Dir};

    int Plate1 = Add(scPlate2D, 1, {0, 1}), Plate2 = Add(scPlate2D, 1, {1, 2}),
        Plate3 = Add(scPlate2D, 2, {5, 6});
    int Beam = Add(scBeam, 1, {2, 3, 7});
    int Load = Add(scPointLoad, 1, {2});
    int Connection = Add(scBeamPlateConnection, 1, {2});

    explicit TSmallProject(int Rows = 1)
        : Loaded{GenerateTriangles(3, TBox{{0, 0, 0}, {3, 1, 0}}, 3, Rows,
                                   {.Cluster = [](int I, int, int) { return I; }, .Displace = {}})}
    {
        Model.LoadedStep = {.Phase = 3, .Step = 10};
        for (int Number = 0; TCluster & Cluster : Model.Clusters)
            Cluster.ID = ++Number;
        TConnectionNodePair& Pair = Structure(Connection).Get<TConnectionFacts>().NodePairs.emplace_back();
        Pair.LeadingStructure = Beam;
        Pair.SlaveStructure = Plate2;
    }

    // Returns the id.
    int Add(TStructureClass Class, int ChainNo, std::initializer_list<int> Nodes)
    {
        TStructure Structure(Class, 0, int(Nodes.size()));
        Structure.ID = Model.Structures.Count(Structure.StructureType()) + 1;
        Structure.ChainNo = ChainNo;
        std::ranges::copy(Nodes, Structure.Nodes.begin());
        return Model.Structures.Add(Structure, Model.Mesh).GlobalID;
    }
    TStructure& Structure(int GlobalID) { return *Model.Structures.Find(GlobalID); }

    static void Write(const QString& FileName, const QByteArray& Contents)
    {
        QDir().mkpath(QFileInfo(FileName).path());
        QFile File(FileName);
        ASSERT_TRUE(File.open(QIODevice::WriteOnly));
        File.write(Contents);
    }
    // The explorer file; single quotes stand for double ones.
    void WriteTree(QByteArray Json) { Write(Dir.EXX(3), Json.replace('\'', '"')); }

    // The first entity with that description, depth first.
    TEntity Find(const QString& Description, TEntity From = {})
    {
        if (!From)
            From = Entities.Root();
        if (From.Description() == Description)
            return From;
        for (const TEntity& Child : From.Children())
            if (const TEntity Found = Find(Description, Child))
                return Found;
        return {};
    }
};

// "Wall" holds a plate chain of "Plates" a second time, and the soil "Clay" is referenced before it is
// defined.
constexpr char TreeWithReferences[] = R"({'uid': 'P', 'type': 'Phase', 'ref': 3, 'objects': [
    {'uid': 'Wall', 'objects': [{'ref': 'c'}, {'uid': 'Note'}, {'ref': 'p1'}, {'uid': 'End'}]},
    {'uid': 'Soils', 'objects': [{'uid': 'Sand', 'type': 'Soil', 'ref': '1'},
                                 {'uid': 'c', 'description': 'Clay', 'type': 'Soil', 'ref': 2},
                                 {'description': 'Peat', 'type': 'Soil', 'ref': 3}]},
    {'uid': 'Plates', 'objects': [{'uid': 'p1', 'type': 'Plate', 'ref': 1}, {'uid': 'p2', 'type': 'Plate', 'ref': 2},
                                  {'uid': 'p9', 'type': 'Plate', 'ref': 9}]},
    {'uid': 'Beams', 'objects': [{'uid': 'b1', 'type': 'Beam', 'ref': 1}]},
    {'uid': 'Joint', 'type': 'Connection', 'objects': [{'ref': 'p1'}, {'ref': 'b1'}]},
    {'uid': 'Loose', 'type': 'Connection', 'objects': [{'ref': 'p2'}, {'ref': 'b1'}]}]})";
