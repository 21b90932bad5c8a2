#include "samples/SampleProject.h"

#include "core/Translate.h"
#include "materials/MaterialClient.h"
#include "model/SoilElem.h"
#include "samples/MaterialsWriter.h"
#include "samples/SampleFiles.h"
#include "samples/SampleMaterials.h"
#include "storage/BinaryFile.h"
#include "storage/OutputProjectInformation.h"
#include "storage/ProjectDir.h"

#include <QDir>

#include <algorithm>
#include <numeric>

namespace {
constexpr const char* ProjectNames[] = {"Footing", "Canal", "Footing3D", "FootingWedges"};
constexpr const char* Titles[] = {"Footing beside an anchored excavation", "Cutting for a canal",
                                  "Footing beside an anchored excavation, 3D",
                                  "Footing beside an anchored excavation, 3D in layers"};

void Append(std::vector<int>& Numbers, const std::vector<int>& More)
{
    Numbers.insert(Numbers.end(), More.begin(), More.end());
}

void WriteInformation(const TSampleFiles& Files, const QString& Project)
{
    const TSampleModel& Model = Files.Model;
    TOutputProjectInformation Information;
    auto& About = Information.ProjectInformation;
    About.Title = QString::fromLatin1(Titles[Model.Kind]);
    About.Comment = QStringLiteral("Sample project: all results are closed-form solutions.");
    About.Version = Model.Is3D() ? 6 : 1;
    About.GravityDirection = Model.IsZUp() ? 3 : 2;
    About.UnitTime = QStringLiteral("day");
    for (const TSamplePhase& Phase : Model.Phases) {
        TOPIPhase& Added = Information.PhaseList.emplace_back();
        Added.ID = Model.NumberOf(Phase);
        Added.PreviousPhase = Phase.Parent;
        Added.Description = QString::fromLatin1(Phase.Name);
        Added.CalcType = std::int16_t(Phase.CalcType);
        Added.LoadInput = std::int16_t(Phase.LoadInput);
        Added.PorePressureType = opipptPhreaticLine;
        Added.CalcStatus = 2;
        Added.StartStep = Phase.FirstStep;
        Added.EndStep = Phase.LastStep;
        Added.LogInfo = "OK";
    }
    Information.Save(Files.Stem + ".OPI");
    Information.Save(Project);
}

void WriteControl(const TSampleFiles& Files)
{
    TBlockWriter Writer = Files.Create(".SF4");
    Writer.Write("CALSTEP", std::array{0, 0, 0, Files.Model.LastStep()});
    Writer.Write("CALCTRL", std::array{250, 1, 0, 0, 0, 6, 60}); // iterations
    Writer.Write("CALCTRL", std::array{0.01, 1.2});              // error, relaxation
    Writer.Write("SOLVERS", std::array{1, 8});
    Writer.Commit();
}

void WriteMaterialsFile(const TSampleFiles& Files)
{
    // The material sets ask what project they are in; whoever has one open gets his answer back.
    struct TRestoredClient
    {
        TMaterialClient Client = GetMaterialClient();
        ~TRestoredClient() { GetMaterialClient() = Client; }
    } const Restored;
    InitOutputMaterialClient(!Files.Model.IsZUp(), Files.Is3D());

    TSvkMaterialList Materials;
    FillMaterials(Files.Model, Materials);
    TBinaryFile File;
    WriteMaterials(Materials, File);
    TBlockWriter Writer = Files.Create(".MAT");
    for (qint64 Block = 0; Block < File.Count(); ++Block)
        File.Get(Block).Save(Writer);
    Writer.Commit();
}

// --- The mesh

TRawVector<int> Connectivity(const TSampleMesh& Mesh, int Before)
{
    const int PerElement = Mesh.Mesh().ElementType().NrNodes;
    const auto Elements = Mesh.Elements();
    TRawVector<int> Result(Before + Elements.size() * PerElement);
    std::fill_n(Result.begin(), Before, 0);
    ParallelFor(std::ssize(Elements), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Position = First; Position < End; ++Position) {
            const auto Nodes = Mesh.Mesh().ElementNodes(Elements[Position]);
            for (int Node = 0; Node < PerElement; ++Node)
                Result[Before + Position * PerElement + Node] =
                    Mesh.NodeNumber(Elements[Position], Nodes[Node]);
        }
    });
    return Result;
}

void WriteInput2D(const TSampleFiles& Files)
{
    const TElementTraits& Type = Files.Mesh.Mesh().ElementType();
    const auto& Structures = Files.Structures;
    TBlockWriter Writer = Files.Create(".INP");
    Writer.Write("COUNTER", std::array{int(Files.Mesh.Elements().size()), Files.Mesh.NodeCount(),
                                       int(Structures.Interfaces.size()), 0, 0, 0, 0});
    Writer.Write("GENERAL", std::array{Type.NrNodes, 3, 0, Type.NrStressPoints});
    Writer.Write("GENERAL", std::array{-90., TSampleModel::WaterWeight});
    Writer.Write("GRAVITY", std::array{9.81});
    Writer.Write("INTFACE", std::vector(Structures.Interfaces.size(), 0.1));
    const bool IsSlope = Files.Model.Kind == skSlope;
    Writer.Write("FIXEDAN", IsSlope ? std::array{3.14159265358979, 15.} : std::array{0., 20.});
    Writer.Commit();
}

void WriteMesh2D(const TSampleFiles& Files)
{
    const TSampleMesh& Mesh = Files.Mesh;
    const TSampleStructures& Structures = Files.Structures;
    const std::int64_t NodeCount = Mesh.NodeCount(), ElementCount = std::ssize(Mesh.Elements());
    TBlockWriter Writer = Files.Create(".MSH");
    Writer.Write("NODECOO", Tabulate(NodeCount, toByPlace, [&](std::int64_t Position) {
                     const TSvkPoint P = Mesh.Coord(int(Position) + 1);
                     return std::array{P.X, P.Y};
                 }));

    // Clusters are rectangles of the grid: their corners, and how many elements they have.
    struct TRectangle
    {
        double Left, Right, Bottom, Top;
    };
    constexpr TRectangle Rectangles[SampleClusterCount] = {{0, 28, -4, 0},   {28, 48, -4, 0},
                                                           {0, 28, -8, -4},  {28, 48, -8, -4},
                                                           {0, 48, -12, -8}, {0, 48, -20, -12}};
    std::vector<int> Clusters, Corners;
    for (int Cluster = 0; Cluster < SampleClusterCount; ++Cluster) {
        const auto [Left, Right, Bottom, Top] = Rectangles[Cluster];
        Clusters.insert(Clusters.end(), {4, int(Mesh.Mesh().ElementsOfCluster(Cluster).size())});
        const int Element = Mesh.Mesh().ElementsOfCluster(Cluster)[0];
        for (const auto& [X, V] : {std::pair{Left, Bottom}, {Right, Bottom}, {Right, Top}, {Left, Top}})
            Corners.push_back(Mesh.NodeNumber(Element, Mesh.NodeAt(Files.Model.Place(X, V))));
    }
    Clusters.push_back(-1);
    Append(Clusters, Corners);
    Writer.Write("CLUSTER", Clusters);

    std::vector<int> Contour;
    for (const auto& Side : Mesh.Outline())
        for (const int Node : Side.Nodes)
            Contour.push_back(Mesh.NodeNumber(Side.Element, Node));
    Writer.Write("CONTOUR", Contour);

    Writer.Write("SOILELM", Connectivity(Mesh, 1));
    Writer.Write("SOILELM", Tabulate(ElementCount, toByPlace, [&](std::int64_t Position) {
                     return std::array{Mesh.Mesh().Det(Mesh.Elements()[Position])};
                 }));
    const int PerElement = Mesh.Mesh().ElementType().NrStressPoints;
    Writer.Write("GPOINTS", Tabulate(Mesh.StressPointCount(), toByValue, [&](std::int64_t Position) {
                     const int Element = Mesh.Elements()[Position / PerElement];
                     const TSvkPoint P =
                         Mesh.Mesh().StressPoint(Element * PerElement + int(Position % PerElement)).Coord();
                     return std::array{P.X, P.Y};
                 }));

    std::vector<int> Chains, Pairs, Soil;
    std::vector<double> Points;
    for (const auto& Interface : Structures.Interfaces) {
        Chains.push_back(int(Chains.size()) % 2 + 1); // left and right of the wall
        for (std::size_t Node = 0; Node < Interface.SoilNodes.size(); ++Node) {
            Pairs.insert(Pairs.end(), {Interface.WallNodes[Node], Interface.SoilNodes[Node]});
            const TSvkPoint P = Mesh.Coord(Interface.SoilNodes[Node]);
            Points.insert(Points.end(), {P.X, P.Y});
        }
        Soil.insert(Soil.end(), {Interface.SoilSide, Interface.SoilElement});
    }
    Append(Pairs, Soil);
    Writer.Write("INTCHAI", Chains);
    Writer.Write("INTFACE", Pairs);
    Writer.Write("INTFGPO", Points);

    const auto Chained = [](std::initializer_list<const std::vector<TSampleStructures::TElement>*> Parts) {
        std::vector<int> Result;
        int Chain = 0;
        for (const auto* Elements : Parts)
            Result.insert(Result.end(), Elements->size(), ++Chain);
        for (const auto* Elements : Parts)
            Append(Result, TSampleStructures::NodesOf(*Elements));
        return Result;
    };
    Writer.Write("MINBEAM", Chained({&Structures.Wall, &Structures.Footing}));
    Writer.Write("TEXTILE", Chained({&Structures.Geogrid}));
    std::vector<int> Anchors;
    for (const auto& [From, To] : Structures.Anchors)
        Anchors.insert(Anchors.end(), {From, To});
    Writer.Write("NODANCH", Anchors);
    Writer.Write("FIXANCH", Structures.Struts);

    // Loads of system A; there are none of system B.
    const std::vector<int> Loaded = TSampleStructures::NodesOf(Structures.Footing);
    std::vector<int> Loads(Structures.Footing.size(), 1);
    Loads.push_back(-1);
    Append(Loads, Loaded);
    Loads.insert(Loads.end(), {-1, -1});
    Writer.Write("TRALOAD", Loads);
    Writer.Write("TRALOAD", Tabulate(std::ssize(Loaded), toByPlace, [](std::int64_t) {
                     return std::array{0., -TSampleModel::FootingLoad};
                 }));
    std::vector<int> PointLoads{int(Structures.PointLoads.size()), 0};
    Append(PointLoads, Structures.PointLoads);
    Writer.Write("NFORCES", PointLoads);
    Writer.Write("NFORCES", std::array{-20., -50.});
    Writer.Commit();
}

void WriteInput3D(const TSampleFiles& Files)
{
    const TElementTraits& Type = Files.Mesh.Mesh().ElementType();
    TBlockWriter Writer = Files.Create(".ZIN");
    Writer.Write("COUNTER", std::array{int(Files.Mesh.Elements().size()), Files.Mesh.NodeCount(), 0, 0,
                                       int(Files.Structures.Interfaces.size()), 0, 0});
    Writer.Write("GENERAL", std::array{Type.NrNodes, 3, 0, Type.NrStressPoints});
    Writer.Write("GENERAL", std::array{0., TSampleModel::WaterWeight});
    Writer.Write("GRAVITY", std::array{9.81});
    Writer.Write("GRAVTDI", std::array{Files.Model.IsZUp() ? 3 : 2});
    Writer.Commit();
}

void WriteMesh3D(const TSampleFiles& Files)
{
    const TSampleMesh& Mesh = Files.Mesh;
    const TSampleStructures& Structures = Files.Structures;
    TBlockWriter Writer = Files.Create(".ZMS");
    std::vector<int> Counts;
    for (int Cluster = 0; Cluster < SampleClusterCount; ++Cluster)
        Counts.push_back(int(Mesh.Mesh().ElementsOfCluster(Cluster).size()));
    Writer.Write("CLUSTEL", Counts);
    std::vector<int> OfElements;
    for (int Cluster = 0; Cluster < SampleClusterCount; ++Cluster)
        OfElements.insert(OfElements.end(), Counts[Cluster], Cluster + 1);
    Writer.Write("ELCLUST", OfElements);
    Writer.Write("NODECOO", Tabulate(Mesh.NodeCount(), toByPlace, [&](std::int64_t Position) {
                     const TSvkPoint P = Mesh.Coord(int(Position) + 1);
                     return std::array{P.X, P.Y, P.Z};
                 }));
    Writer.Write(Files.Model.Kind == skWedges ? "SOILELM" : "FSSOILC", Connectivity(Mesh, 0));

    if (Mesh.HasStructures()) {
        const auto Chain = [](const std::vector<TSampleStructures::TElement>& Elements) {
            std::vector<int> Result{-int(Elements.size())};
            Append(Result, TSampleStructures::NodesOf(Elements));
            return Result;
        };
        std::vector<int> Plates = Chain(Structures.Wall);
        if (Files.Model.Kind == skWedges) {
            // No elements of six nodes, then those of eight.
            Plates.insert(Plates.begin(), 0);
            Writer.Write("FSWALLC", std::exchange(Plates, {}));
            Writer.Write("FSWALLN", std::array{1});
        }
        Append(Plates, Chain(Structures.Footing));
        Writer.Write("FSPLATC", Plates);
        Writer.Write("GEOGRDC", Chain(Structures.Geogrid));
        Writer.Write("FSBEAMC", Chain(Structures.Walers));

        std::vector<int> Pairs, Chains;
        for (const auto& Interface : Structures.Interfaces) {
            Chains.push_back(int(Chains.size()) % 2 + 1);
            for (std::size_t Node = 0; Node < Interface.SoilNodes.size(); ++Node)
                Pairs.insert(Pairs.end(), {Interface.WallNodes[Node], Interface.SoilNodes[Node]});
        }
        Writer.Write("FSINTFA", Pairs);
        Writer.Write("FSINTFN", Chains);
        Writer.Write("FSINTFA", std::vector(Structures.Interfaces.size(), 0.1));
        Writer.Write("FSSUP1C", Structures.Struts);
        std::vector<int> Anchors;
        for (const auto& [From, To] : Structures.Anchors)
            Anchors.insert(Anchors.end(), {From, To});
        Writer.Write("NODANCH", Anchors);
        Files.WriteLoadPlaces(Writer);
    }
    Writer.Commit();

    // What the mesh consists of before any phase: all that was drawn.
    TBlockWriter Drawn = Files.Create(".H00");
    Files.WriteSwitches(Drawn, {spWall, spAnchor, spFooting});
    Drawn.Commit();
}
} // namespace

QString WriteSampleProject(const QString& Folder, const TSampleOptions& Options)
{
    const TSampleModel Model(Options.Kind);
    const TProjectTypeInfo& Info = InfoOf(Model.Is3D() ? ptSorvik3DComplete : ptSorvik2DX);
    const QString Name = QString::fromLatin1(ProjectNames[Model.Kind]);
    const QString Home = QDir(Folder).absoluteFilePath(Name);
    const QString Project = Home + Info.ProjectExtension.Full;
    const QString DataFolder = Home + Info.FolderExtension.Full;
    if (!QDir().mkpath(DataFolder))
        throw EProjectDir(TranslateFormat("Unable to create the folder %s.", DataFolder));

    const TSampleMesh Mesh(Model, Options);
    const TSampleStructures Structures(Mesh);
    const TSampleFiles Files{Model, Mesh, Structures, DataFolder + '/' + Name};
    WriteInformation(Files, Project);
    WriteControl(Files);
    WriteMaterialsFile(Files);
    if (Model.Is3D()) {
        WriteInput3D(Files);
        WriteMesh3D(Files);
    } else {
        WriteInput2D(Files);
        WriteMesh2D(Files);
    }

    const int StepCount = Options.StepCount > 0       ? Options.StepCount
                          : Mesh.NodeCount() > 500000 ? 2
                                                      : Model.LastStep() + 1;
    const int FirstStep = std::max(0, Model.LastStep() + 1 - StepCount);
    for (const TSamplePhase& Phase : Model.Phases)
        if (Phase.LastStep >= FirstStep)
            Files.WritePhaseFiles(Phase);
    for (int Step = FirstStep; Step <= Model.LastStep(); ++Step)
        Files.WriteStepFile(Step);
    return Project;
}
