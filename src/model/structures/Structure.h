#pragma once

#include "core/ValidIndex.h"
#include "model/elements/ShapeFunctions.h"
#include "model/structures/SoilStructureLink.h"
#include "storage/quantities/StructureCoordSystem.h"

#include <optional>
#include <variant>
#include <vector>

// The concrete class of a structure element. One TStructureType may have several classes, one per shape.
enum TStructureClass : std::uint8_t {
    scBeam,
    scPlate,
    scFloor,
    scGeoGrid,
    scWall6,
    scWall8,
    scInterface6,
    scInterface8,
    scInterface2D,
    scPlate2D,
    scGeoGrid2D,
    scEmbeddedPileRow,
    scPrescribedDisplacement,
    scHeatpipe,
    scEmbeddedPile,
    scVolumePile,
    scPointLoad,
    scLineLoad,
    scDistLoad6,
    scDistLoad8,
    scWDistLoad6,
    scWDistLoad8,
    scWDistLoad2D,
    scDrain,
    scWell,
    scSurfaceDrain,
    scNodeToNodeAnchor,
    scAnchorGroutBody,
    scFixedAnchor,
    scPointSupport,
    scBeamPlateConnection,
    scPlatePlateConnection,
    scHingePoint
};
constexpr int StructureClassCount = scHingePoint + 1;

struct TStructureTraits; // the constants of a class; see Structure.cpp

// --- Data that only some classes have (TStructure::Facts)

struct TInterfaceFacts
{
    double VirtualThickness = 0.0001;
    int LinkedSoil = 0; // 2D: as the mesh file has them
    int LinkedSoilSide = 0;
    int ClusterID = 0;
    std::vector<TSvkPoint> StressPointCoords; // 2D: as the mesh file has them
};

struct TTunnelFacts // 2D plates
{
    int TunnelID = 0; // 0: no tunnel lining
    double RealizedContraction = 0;
    double TotalContraction = 0;
};

struct TPileFacts
{
    int SoilElement = 0; // number of the soil element that holds it
};

struct TPileRowFacts
{
    int Soil1 = -1; // indices of the soil elements beside it
    int Soil2 = -1;
};

struct TFlowFacts // wells and drains
{
    double TotalDischarge = 0;
    double Head = 0;
    double QWell = 0;
};

struct TFixedAnchorFacts
{
    double Length = 0;
    double Angle = 0; // radians
};

struct TPointSupportFacts
{
    double PSForce = 0;
};

struct TLoadFacts
{
    TLoadType LoadType = LoadTypeNone;
    int UniqueCounter = 0; // water loads: how many earlier ones lie on the same nodes
};

enum TConnectionFreedom : std::uint8_t { cfFixed, cfFree, cfPlastic, cfElastoplastic };

// The connection between two nodes along or about one axis.
struct TConnectionAxis
{
    TConnectionFreedom Freedom = cfFixed;
    double Stiffness = 0;
    double MinimalMoment = 0;
    double MaximalMoment = 0;

    // The values that apply for the freedom: none for a fixed axis, no moment bounds for a free or plastic
    // one.
    TConnectionAxis Effective() const;
};

struct TConnectionNodePair
{
    int LeadingNode = -1;
    int SlaveNode = -1;
    int LeadingStructure = -1; // ids; -1 when no structure was found at the node
    int SlaveStructure = -1;
    std::array<TConnectionAxis, 3> Translation;
    std::array<TConnectionAxis, 3> Rotation;
};

struct TConnectionFacts // 3D: beam to plate (one pair), plate to plate (two or more)
{
    std::vector<TConnectionNodePair> NodePairs;
};

struct TPlateHinge
{
    int Plate = -1;     // id
    int OtherNode = -1; // at the plate's other end
    bool IsHinge = true;
};

struct TRotationSpring
{
    int Index = 0; // position in the files' spring blocks
    int Plate1 = -1;
    int Plate2 = -1;
    double Stiffness = 0;
    double MinMoment = 0;
    double MaxMoment = 0;
    double BendingMoment = 0;
};

struct THingeFacts // 2D
{
    std::vector<TPlateHinge> Plates;
    std::vector<TRotationSpring> RotationSprings;
    // Adds a rigidly connected plate, unless it is already listed.
    void AddPlate(int Plate, int OtherNode);
};

using TStructureFacts =
    std::variant<std::monostate, TInterfaceFacts, TTunnelFacts, TPileFacts, TPileRowFacts, TFlowFacts,
                 TFixedAnchorFacts, TPointSupportFacts, TLoadFacts, TConnectionFacts, THingeFacts>;

// One finite element of a beam, plate, pile, interface, anchor, drain, load ..., as a plain value. Nodes are
// mesh indices; what depends on the class comes from its traits. Its forces are stored in the list that holds
// it (StructureList.h).
//
// Kinds with two sides (interfaces, pile rows) hold every node twice: Nodes on the soil side, NodesW on the
// wall's.
struct TStructure
{
    static constexpr int MaxNodes = 9;

    TStructureClass Class = scBeam;
    std::uint8_t NodeCount = 0;
    bool Enabled = true; // active in the loaded step; for connections see TStructureList::IsEnabled
    bool IsCurved = false;
    int GlobalID = -1;        // id in the list, stable while the project is open
    int ID = 0;               // number within its kind; elements of a load or a heat pipe share theirs
    int ChainNo = 0;          // number of the user's structure that this element is a piece of
    int GroupId = -1;         // shown as a label; no kernel file sets it
    int MaterialID = 0;       // number of its material set
    int FirstForces = 0;      // record of its first node in the kind's forces ...
    int FirstStressPoint = 0; // ... and of its first stress point
    int SmallGroup = -1, LargeGroup = -1, CurvedGroup = -1; // indices in TStructureList::Groups

    std::array<std::int32_t, MaxNodes> Nodes = NoNodes;
    std::array<std::int32_t, MaxNodes> NodesW = NoNodes;
    int FirstChainNode = -1;
    int LastChainNode = -1;

    double AreaLength = 0; // area of flat kinds, length of lines
    double AnchorLength = 0;
    double PreStress = 0;
    TStructureCoordSystem LocalCoords;
    TStructureFacts Facts;

    TStructure() = default;
    // NodeCount is needed only for classes whose node count varies.
    explicit TStructure(TStructureClass Class, int ID = 0, int NodeCount = 0);

    // --- Topology
    TStructureType StructureType() const;
    TElementType ElementType() const; // the code used by views and selections; esNone for loads
    // Null for loads without a shape.
    const TShapeData* ShapeData() const;
    // With the created centre node of 8-node kinds.
    int TotalNodeCount() const;
    int NrStressPoints() const;
    // The number of one of its stress points: from 1, but from 0 on 2D interfaces.
    int StressPointID(int Local) const { return Class == scInterface2D ? Local : Local + 1; }
    int FirstNode() const { return Nodes[0]; }
    int LastNode() const { return Nodes[NodeCount > 0 ? NodeCount - 1 : 0]; }
    int LocalNodeIndex(int Node) const;                        // -1 if it is not one of the soil-side nodes
    bool UseNode(int Node, bool IncludingIndirectNodes) const; // indirect: on the wall side
    // The wall side's node; the same node for kinds with one side.
    int NodeW(int Local) const
    {
        Q_ASSERT(IsValidIndex(Local, TotalNodeCount()));
        return NodesW[Local] >= 0 ? NodesW[Local] : Nodes[Local];
    }
    // The node's partner across an interface or beside a pile row; else the node itself.
    int NodeOtherSide(const TMesh& Mesh, int Node) const;
    // The nodes that identify the soil sides it lies on.
    TStructureSide LinkSide() const;
    bool HasLinkedNodes() const; // whether both sides share a node
    bool IsLoadOnPositiveSide() const { return LastNode() > FirstNode(); }
    // Throws std::bad_variant_access unless the class has facts of type T.
    template <typename T> const T& Get() const { return std::get<T>(Facts); }
    template <typename T> T& Get() { return std::get<T>(Facts); }

    // --- Geometry
    TSvkPoint MP(const TMesh& Mesh) const;
    TSvkPoint StressPointCoord(const TMesh& Mesh, int Local, bool IsUpdatedMesh = false) const;
    // The normal at a position; it varies along a curved 2D plate.
    TSvkPoint NormalAt(const TMesh& Mesh, const TLocalPos& Position) const;
    // The direction in which a 2D water load acts at one of its nodes.
    TSvkPoint WaterLoadDirection(const TMesh& Mesh, int Local) const;
    // The normal of a 3D water load, pointing out of the soil.
    TSvkPoint WaterLoadNormal(const TMesh& Mesh) const;
    // (0, 0, 1) for a node of another element.
    TSvkPoint NormalAtNode(const TMesh& Mesh, int Node) const;
    // The local coordinates of a point, or nullopt if it lies outside. Always nullopt for loads.
    std::optional<TLocalPos> PointFactors(const TMesh& Mesh, const TSvkPoint& P) const;
    // The same for a deformed element. Coords: one position per node (TotalNodeCount).
    std::optional<TLocalPos> DeformedPointFactors(std::span<const TSvkPoint> Coords,
                                                  const TSvkPoint& P) const;
    // The shape function values at a position.
    TShapeArray ShapeArray(const TLocalPos& Position) const;

    // Quality of the shape: 1 is perfect. 0 for everything but triangles.
    double LengthQuality(const TMesh& Mesh, bool IsUpdatedMesh) const;
    double AngleQuality(const TMesh& Mesh, bool IsUpdatedMesh) const;
    double QQuality(const TMesh& Mesh, bool IsUpdatedMesh) const;

    // Number, kind and axes, as lists show it.
    QString ToString() const;

    // --- Building
    // Computes size and local axes, once the nodes and chain nodes are set. Axes: nine values from the mesh
    // file; missing or unusable axes are derived from the nodes.
    void InitializeGeometry(const TMesh& Mesh, std::span<const double> Axes = {});

private:
    static constexpr std::array<std::int32_t, MaxNodes> NoNodes{-1, -1, -1, -1, -1, -1, -1, -1, -1};
    const TStructureTraits& Traits() const;
    bool TestCurved(std::span<const TSvkPoint> Coords) const;
    double MeasureAreaLength(std::span<const TSvkPoint> Coords) const;
    void CalculateLocalAxes(const TMesh& Mesh, std::span<const TSvkPoint> Coords);
};
