/*
 * Gives a structure element the behaviour of its class by looking up a constant table: each row
 * names a rule for shape, size, axes and links, and the methods switch on those rules, seldom on
 * the class itself. The constructor fixes the node count and the kind of facts; the nodes and
 * chain nodes must be filled in before InitializeGeometry. That call tests for curvature first,
 * then measures, then sets the axes, because the axes of curved 2D lines depend on the curvature.
 * The normals and water load directions read the stored axes later, while locating points, shape
 * values and link keys work from the nodes and the table.
 */
#include "model/structures/Structure.h"

#include "core/ValidIndex.h"
#include "core/math/Math2D.h"
#include "core/math/Math3D.h"
#include "core/math/Tolerances.h"
#include "model/elements/Simplices.h"

#include <numbers>

namespace {

// Decides how points are located, how shape values are formed and how the middle is found. With
// srLine, ShapeData() ignores the pointer in the table and goes by the node count.
enum TShapeRule : std::uint8_t {
    srNone,  // has nodes, but no inside: a point never lies in it
    srPoint, // every point is its own
    srLine,  // pieces between consecutive nodes
    srFace   // the small triangles of its shape data
};

// The two area rules differ on a bent surface: zrFaces adds up the sizes of its triangles,
// zrContour adds them as vectors, so that bulges do not count.
enum TSizeRule : std::uint8_t {
    zrNone,
    zrLength,
    zrFaces,  // area of the small triangles
    zrContour // area within the outline, as seen across it
};

// CalculateLocalAxes carries these out, but NormalAt and TestCurved also test for some of the 2D
// rules by name. A new 2D line rule has to be considered in those two as well.
enum TAxesRule : std::uint8_t {
    arKeep,
    arMiddle,     // only the location
    arLine,       // along the line
    arChain,      // along the line from the start of the whole chain
    arLine2D,     // along the line, across it to the left
    arCircle2D,   // the same, radial when curved
    arOpposite2D, // radial when curved, else across it to the right
    arUpright,    // walls: first axis vertical
    arFlat,       // its normal, upwards; the others fixed
    arFlatTurned, // the same, all three perpendicular
    arTriangle,   // along the first side
    arUprightQuad // interfaces beside walls
};

// Which nodes LinkSide puts in the key: the middle nodes of a face's sides, or the middle of a
// line. lkWallLine takes the line from NodesW instead of Nodes.
enum TLinkRule : std::uint8_t { lkNone, lkMiddleNodes, lkLine, lkWallLine };

} // namespace

// What differs between the classes. Everything else is the same for all.
struct TStructureTraits
{
    // Equals the row's index, since Traits() indexes the table with the class and does not search.
    TStructureClass Class;
    TStructureType Type;
    std::uint8_t NodeCount = 0; // 0: several are possible
    const TShapeData* ShapeData = nullptr;
    TShapeRule Shape = srNone;
    TSizeRule Size = zrNone;
    TAxesRule Axes = arKeep;
    TLinkRule Link = lkNone;
    // Adds one to TotalNodeCount() but not to NodeCount, so an 8-node wall has 9 positions, which
    // is just MaxNodes.
    bool HasCentreNode = false;
};

namespace {

constexpr const TShapeData* Triangle = &ShapeData2DDeformed6Nodes;
constexpr const TShapeData* TriangleAround = &ShapeData2DDeformed6NodesClockWise;
constexpr const TShapeData* Quad = &ShapeData2DDeformed8Nodes;
constexpr const TShapeData* QuadAround = &ShapeData2DDeformed8NodesClockWise;
constexpr const TShapeData* Point = &ShapeDataPoint;

// Lines find their shape data by their number of nodes.
constexpr std::array<TStructureTraits, StructureClassCount> StructureTraits{{
    {scBeam, fsBeam, 3, nullptr, srLine, zrLength, arLine},
    {scPlate, fsPlate, 6, TriangleAround, srFace, zrFaces, arFlatTurned, lkMiddleNodes},
    {scFloor, fsFloor, 6, TriangleAround, srFace, zrFaces, arFlatTurned, lkMiddleNodes},
    {scGeoGrid, fsGeoGrid, 6, TriangleAround, srFace, zrFaces, arFlat, lkMiddleNodes},
    {scWall6, fsWall, 6, TriangleAround, srFace, zrContour, arUpright, lkMiddleNodes},
    {scWall8, fsWall, 8, QuadAround, srFace, zrContour, arUpright, lkMiddleNodes, true},
    {scInterface6, fsInterface, 6, Triangle, srFace, zrContour, arTriangle, lkMiddleNodes},
    {scInterface8, fsInterface, 8, Quad, srFace, zrFaces, arUprightQuad, lkMiddleNodes, true},
    {scInterface2D, fsInterface, 0, nullptr, srLine, zrLength, arOpposite2D, lkLine},
    {scPlate2D, fsPlate2D, 0, nullptr, srLine, zrLength, arCircle2D, lkLine},
    {scGeoGrid2D, fsGeoGrid2D, 0, nullptr, srLine, zrLength, arLine2D, lkLine},
    {scEmbeddedPileRow, fsEmbeddedPileRow, 0, nullptr, srLine, zrLength, arLine2D, lkWallLine},
    {scPrescribedDisplacement, fsPrediscDispl, 0, nullptr, srLine, zrNone, arLine},
    {scHeatpipe, fsHeatpipe, 3, nullptr, srLine, zrNone, arChain},
    {scEmbeddedPile, fsEmbeddedPile, 3, nullptr, srLine, zrLength, arChain},
    {scVolumePile, fsVolumePile, 3, nullptr, srLine, zrNone, arChain},
    {scPointLoad, fsPointLoad, 1, nullptr, srNone, zrNone, arMiddle},
    {scLineLoad, fsLineLoad, 0, nullptr, srNone, zrNone, arMiddle},
    {scDistLoad6, fsDistLoad, 6, nullptr, srNone, zrNone, arMiddle},
    {scDistLoad8, fsDistLoad, 8, nullptr, srNone, zrNone, arMiddle},
    {scWDistLoad6, fsWDistLoad, 6, TriangleAround, srNone, zrNone, arMiddle, lkMiddleNodes},
    {scWDistLoad8, fsWDistLoad, 8, nullptr, srNone, zrNone, arMiddle, lkMiddleNodes},
    {scWDistLoad2D, fsWDistLoad, 0, nullptr, srNone, zrNone, arOpposite2D, lkLine},
    {scDrain, fsDrain, 0, nullptr, srLine, zrNone, arLine},
    {scWell, fsWell, 0, nullptr, srLine, zrNone, arLine},
    {scSurfaceDrain, fsSurfaceDrain, 6, TriangleAround, srFace, zrFaces, arFlat, lkMiddleNodes},
    {scNodeToNodeAnchor, fsNodeToNodeAnchor, 2, nullptr, srLine, zrNone, arLine},
    {scAnchorGroutBody, fsAnchorGroutBody, 3, nullptr, srLine, zrLength, arChain},
    {scFixedAnchor, fsFixedAnchor, 1, Point, srPoint, zrNone, arKeep},
    {scPointSupport, fsPointSupport, 1, Point, srPoint, zrNone, arMiddle},
    {scBeamPlateConnection, fsHingePoint, 1, nullptr, srPoint},
    {scPlatePlateConnection, fsHingePoint, 1, nullptr, srPoint},
    {scHingePoint, fsHingePoint, 1, nullptr, srPoint},
}};
// A row out of order would silently give a class the traits of another. A forgotten row is caught
// too: the array would end in a zero-filled row that claims to be scBeam.
static_assert(
    [] {
        for (int Class = 0; Class < StructureClassCount; ++Class)
            if (StructureTraits[Class].Class != Class)
                return false;
        return true;
    }(),
    "one row per class, in their order");

// Facts that a class starts with.
TStructureFacts FactsOf(TStructureClass Class)
{
    // Goes by type, so that all shapes of a kind share their facts. Only hinge points need the
    // class as well: three classes have that type, and two of them hold node pairs instead of
    // plates.
    switch (StructureTraits[Class].Type) {
    case fsInterface:
        return TInterfaceFacts();
    case fsPlate2D:
        return TTunnelFacts();
    case fsEmbeddedPile:
        return TPileFacts();
    case fsEmbeddedPileRow:
        return TPileRowFacts();
    case fsWell:
    case fsDrain:
    case fsSurfaceDrain:
        return TFlowFacts();
    case fsFixedAnchor:
        return TFixedAnchorFacts();
    case fsPointSupport:
        return TPointSupportFacts();
    case fsPointLoad:
    case fsLineLoad:
    case fsDistLoad:
    case fsWDistLoad:
        return TLoadFacts();
    case fsHingePoint:
        return Class == scHingePoint ? TStructureFacts(THingeFacts()) : TStructureFacts(TConnectionFacts());
    default:
        // The empty alternative: Get<T>() throws for these kinds whatever facts are asked for.
        return {};
    }
}

// Eight nodes on the unit square: corners, then the middle of each side.
TShapeArray QuadShapeValues(const TLocalPos& Position)
{
    // From 0..1 to -1..1, the range in which the formulas below are written. At Xi = Eta = 0 both
    // become -1: the first corner gives 2 * 2 * 1 / 4 = 1 and the other seven values are 0.
    const double X = 2 * Position.Xi - 1, Y = 2 * Position.Eta - 1;
    const auto Corner = [&](int SignX, int SignY) {
        return (1 + SignX * X) * (1 + SignY * Y) * (SignX * X + SignY * Y - 1) / 4;
    };
    return {Corner(-1, -1),
            Corner(1, -1),
            Corner(1, 1),
            Corner(-1, 1),
            (1 - X * X) * (1 - Y) / 2,
            (1 + X) * (1 - Y * Y) / 2,
            (1 - X * X) * (1 + Y) / 2,
            (1 - X) * (1 - Y * Y) / 2};
}

// A triangle in space: unlike one in a flat model, a point may lie above it.
struct TFaceWeights : TWeights<3>
{
    // Sum of the areas of the three triangles that the point forms with the sides. It equals the
    // area of the triangle itself when the point lies in it, and is larger when the point lies
    // beside or above it.
    double Parts = 0;
    bool IsInside(double StatedTolerance) const
    {
        // A collapsed triangle holds no point, hence the first test.
        return Measure > 0 && Parts - Measure <= Tolerance(StatedTolerance, Measure);
    }
};

// Positions of a structure's nodes, by local index.
class TCoords
{
public:
    TCoords(const TStructure& Structure, std::span<const TSvkPoint> All) : FCount(Structure.TotalNodeCount())
    {
        // Unset nodes are -1 and must not be used as an index; their positions keep the default
        // value.
        for (int Local = 0; Local < FCount; ++Local)
            if (const int Node = Structure.Nodes[Local]; Node >= 0)
                FCoords[Local] = All[Node];
    }
    // Points into this object, so a caller that keeps the span has to keep the TCoords in a
    // variable, too.
    operator std::span<const TSvkPoint>() const { return {FCoords.data(), std::size_t(FCount)}; }

private:
    int FCount;
    std::array<TSvkPoint, TStructure::MaxNodes> FCoords;
};

// Needs at least one point, as it divides by their number.
TSvkPoint MeanOf(std::span<const TSvkPoint> Coords)
{
    TSvkPoint Sum;
    for (const TSvkPoint& Coord : Coords)
        Sum += Coord;
    return 1. / double(Coords.size()) * Sum;
}

void SetLineAxes(TStructureCoordSystem& Axes, const TSvkPoint& From, const TSvkPoint& To)
{
    Axes.Location = From;
    Axes.Axis1 = To - From;
    // A helper direction that can't be parallel to the line: -Y for a horizontal line, X for one
    // that rises or falls. Axis3 is made perpendicular to both, after which Axis2 is replaced by
    // the direction perpendicular to the line and Axis3. For a line along X, Axis2 remains -Y.
    Axes.Axis2 = std::abs(Axes.Axis1.Y) < RoundOff ? -TSvkPoint::UnitY() : TSvkPoint::UnitX();
    Axes.Axis3 = TSvkPoint::UitProd(Axes.Axis1, Axes.Axis2);
    Axes.Axis2 = TSvkPoint::UitProd(Axes.Axis3, Axes.Axis1);
}

bool ArePerpendicular(const TStructureCoordSystem& Axes)
{
    // The tolerance is absolute, so it suits axes of about unit length.
    const auto IsZero = [](double Value) { return std::abs(Value) <= 1e-12; };
    return IsZero(TSvkPoint::InProd(Axes.Axis1, Axes.Axis2)) &&
           IsZero(TSvkPoint::InProd(Axes.Axis2, Axes.Axis3)) &&
           IsZero(TSvkPoint::InProd(Axes.Axis3, Axes.Axis1));
}

} // namespace

TConnectionAxis TConnectionAxis::Effective() const
{
    // Infinite bounds can be compared with any finite moment without a special case for "no
    // limit".
    constexpr double Unbounded = std::numeric_limits<double>::infinity();
    switch (Freedom) {
    case cfFixed:
        return {cfFixed};
    case cfFree:
        return {cfFree, 0, -Unbounded, Unbounded};
    case cfPlastic:
        return {cfPlastic, Stiffness, -Unbounded, Unbounded};
    // The only freedom for which all stored values count, so the axis is returned as it is.
    case cfElastoplastic:
        break;
    }
    return *this;
}

void THingeFacts::AddPlate(int Plate, int OtherNode)
{
    // A plate that is already listed keeps its entry unchanged, including its hinge flag: adding
    // it again does not make a hinge rigid.
    if (std::ranges::find(Plates, Plate, &TPlateHinge::Plate) == Plates.end())
        Plates.push_back({Plate, OtherNode, false});
}

// --- What it consists of

TStructure::TStructure(TStructureClass Class, int ID, int NodeCount)
    : Class(Class), ID(ID), Facts(FactsOf(Class))
{
    // The table wins over the argument: a scPlate gets 6 nodes whatever is passed, a scPlate2D
    // gets what is asked for. Clamping keeps the loops over Nodes and NodesW within their arrays.
    const int Fixed = Traits().NodeCount;
    this->NodeCount = std::uint8_t(Fixed > 0 ? Fixed : std::clamp(NodeCount, 0, MaxNodes));
}

const TStructureTraits& TStructure::Traits() const
{
    return StructureTraits[Class];
}

TStructureType TStructure::StructureType() const
{
    return Traits().Type;
}

TElementType TStructure::ElementType() const
{
    return StructureTypeToElementType(StructureType());
}

const TShapeData* TStructure::ShapeData() const
{
    // May be null, for most loads and for connections, so callers have to test it unless the shape
    // rule is srFace.
    if (Traits().Shape != srLine)
        return Traits().ShapeData;
    // Any count other than 3 or 5 falls back on the two-node line.
    return NodeCount == 3 ? &ShapeData1D3Nodes : NodeCount == 5 ? &ShapeData1D5Nodes : &ShapeData1D2Nodes;
}

int TStructure::TotalNodeCount() const
{
    return NodeCount + Traits().HasCentreNode;
}

int TStructure::LocalNodeIndex(int Node) const
{
    // Includes the centre node, which UseNode leaves out. When corners fell together and a node
    // occurs twice, the first index is returned.
    const auto End = Nodes.begin() + TotalNodeCount();
    const auto Found = std::find(Nodes.begin(), End, Node);
    return Found == End ? -1 : int(Found - Nodes.begin());
}

bool TStructure::UseNode(int Node, bool IncludingIndirectNodes) const
{
    // The wall side counts for interfaces only; for a pile row the flag changes nothing.
    for (int Local = 0; Local < NodeCount; ++Local)
        if (Nodes[Local] == Node ||
            (IncludingIndirectNodes && StructureType() == fsInterface && NodesW[Local] == Node))
            return true;
    return false;
}

int TStructure::NodeOtherSide(const TMesh& Mesh, int Node) const
{
    // A pile row with no active soil on either side has no partner to offer, so its nodes stand
    // for themselves. The index is tested before the mesh is asked, since -1 means no soil
    // element.
    if (const auto* Row = std::get_if<TPileRowFacts>(&Facts)) {
        const auto IsActive = [&](int Soil) { return Soil >= 0 && Mesh.IsActive(Soil); };
        if (!IsActive(Row->Soil1) && !IsActive(Row->Soil2))
            return Node;
    }
    for (int Local = 0; Local < TotalNodeCount(); ++Local) {
        // Kinds with one side have -1 here throughout and fall through to the node itself.
        if (NodesW[Local] < 0)
            continue;
        if (NodesW[Local] == Node)
            return Nodes[Local];
        if (Nodes[Local] == Node)
            return NodesW[Local];
    }
    return Node;
}

bool TStructure::HasLinkedNodes() const
{
    for (int Local = 0; Local < NodeCount; ++Local)
        if (NodesW[Local] >= 0 && NodesW[Local] == Nodes[Local])
            return true;
    return false;
}

TStructureSide TStructure::LinkSide() const
{
    // Builds the key from either side's nodes in the same way, so that keys of different
    // structures on one side can match.
    const auto KeyOf = [this](const std::array<std::int32_t, MaxNodes>& From) {
        std::array<std::int32_t, 4> Result{-1, -1, -1, -1};
        if (Traits().Link == lkMiddleNodes) {
            // Water loads of eight nodes, which have no shape data, name their corners first.
            const int Corners = NodeCount / 2;
            // The second half of the shape's nodes are the middles of its sides: entries 3 to 5 of
            // a triangle, 4 to 7 of a quadrilateral. Unused places stay -1.
            for (int Side = 0; Side < Corners; ++Side)
                Result[Side] = From[ShapeData() ? ShapeData()->NodeIndices[Corners + Side] : Corners + Side];
        } else if (NodeCount == 2) {
            // A two-node line has no middle node, so both ends identify it. With 3 nodes the key
            // is node 1, with 5 it is node 2.
            Result = {From[0], From[1], -1, -1};
        } else {
            Result[0] = From[NodeCount / 2];
        }
        return TLinkKey(Result);
    };
    // The link stores this id, so GlobalID has to be set before; its initial -1 means "none"
    // there.
    TStructureSide Result{.Structure = GlobalID, .Type = StructureType(), .SoilNodes = {}, .WallNodes = {}};
    if (Traits().Link != lkNone)
        Result.SoilNodes = KeyOf(Traits().Link == lkWallLine ? NodesW : Nodes);
    if (StructureType() == fsInterface)
        Result.WallNodes = KeyOf(NodesW);
    return Result;
}

// --- Geometry

TSvkPoint TStructure::MP(const TMesh& Mesh) const
{
    const TCoords All(*this, Mesh.Coords());
    // Leaves the created centre node out of the mean.
    const std::span<const TSvkPoint> Coords = std::span<const TSvkPoint>(All).first(NodeCount);
    // With an odd count both indices are the same node: 1 and 1 for three nodes. With two nodes
    // they are 0 and 1, which gives the point halfway.
    if (Traits().Shape == srLine || Traits().Shape == srPoint)
        return TSvkPoint::Average(Coords[(NodeCount - 1) / 2], Coords[NodeCount / 2]);
    if (Traits().Shape == srNone || NodeCount != 8)
        return MeanOf(Coords);

    // A pair of corners that fell together counts for nothing.
    TSvkPoint Sum = 8. * MeanOf(Coords);
    // Starts from the sum of all eight nodes. One collapsed pair takes out two, so that the result
    // is the mean of the remaining six.
    double Count = 8;
    for (const auto& [First, Second] : {std::pair(0, 3), std::pair(1, 2)})
        if (Nodes[First] == Nodes[Second]) {
            Sum -= 2. * Coords[First];
            Count -= 2;
        }
    return 1 / Count * Sum;
}

TSvkPoint TStructure::NormalAt(const TMesh& Mesh, const TLocalPos& Position) const
{
    const TAxesRule Rule = Traits().Axes;
    // For lines in a 2D model Axis3 points out of the plane, so the normal is Axis2. Everything
    // else has its normal in Axis3.
    if (Traits().Shape != srLine || (Rule != arLine2D && Rule != arCircle2D && Rule != arOpposite2D))
        return LocalCoords.Axis3;
    if (!LocalCoords.IsCircle || NodeCount < 2)
        return LocalCoords.Axis2;

    // Xi counted in pieces between nodes. With 3 nodes, Xi = 0.6 gives 1.2: piece 1, at 0.2 of its
    // length. The clamp keeps Xi = 1 on the last piece rather than one beyond it.
    const double Along = (NodeCount - 1) * Position.Xi;
    const int First = std::clamp(int(Along), 0, NodeCount - 2);
    const auto Coords = Mesh.Coords();
    const TSvkPoint OnLine =
        TMath3D::Interpolate(Coords[Nodes[First]], Coords[Nodes[First + 1]], Along - First);
    // Relies on Location being the centre of the circle, as it is when IsCircle is set. This
    // normal points away from the centre whichever way the nodes run.
    return (OnLine - LocalCoords.Location).Normalized();
}

TSvkPoint TStructure::WaterLoadDirection(const TMesh& Mesh, int Local) const
{
    Q_ASSERT(IsValidIndex(Local, NodeCount));
    const auto Coords = Mesh.Coords();
    // The line's direction turned a quarter to the right: (1, 0) gives (0, -1).
    if (!LocalCoords.IsCircle)
        return {LocalCoords.Axis1.Y, -LocalCoords.Axis1.X, 0};
    const TSvkPoint& Middle = Coords[Nodes[(NodeCount - 1) / 2]];
    // Z is positive when the line bends to the left. Its right side is then the outer one, so the
    // load acts to the right of the node order on curved lines just as on straight ones.
    const TSvkPoint Turn = TSvkPoint::CrossProd(Middle - Coords[FirstNode()], Coords[LastNode()] - Middle);
    const TSvkPoint Outwards = (Coords[Nodes[Local]] - LocalCoords.Location).Normalized();
    return Turn.Z > 0 ? Outwards : -Outwards;
}

TSvkPoint TStructure::WaterLoadNormal(const TMesh& Mesh) const
{
    const auto Coords = Mesh.Coords();
    // The sign depends on the order in which the three nodes are named: swapping two of them would
    // reverse the load.
    return -TSvkPoint::TriNormal(Coords[Nodes[0]], Coords[Nodes[2]], Coords[Nodes[NodeCount == 6 ? 4 : 6]]);
}

TSvkPoint TStructure::NormalAtNode(const TMesh& Mesh, int Node) const
{
    const int Local = LocalNodeIndex(Node);
    if (Local < 0)
        return TSvkPoint::UnitZ();
    // Without shape data any position will do, because NormalAt returns Axis3 for those kinds
    // without looking at it.
    return NormalAt(Mesh, ShapeData() ? ShapeData()->Locations[Local] : TLocalPos());
}

std::optional<TLocalPos> TStructure::PointFactors(const TMesh& Mesh, const TSvkPoint& P) const
{
    return DeformedPointFactors(TCoords(*this, Mesh.Coords()), P);
}

std::optional<TLocalPos> TStructure::DeformedPointFactors(std::span<const TSvkPoint> Coords,
                                                          const TSvkPoint& P) const
{
    Q_ASSERT(std::ssize(Coords) >= NodeCount);
    switch (Traits().Shape) {
    case srNone:
        return std::nullopt;
    case srPoint:
        // P is not looked at: a point structure accepts any position, however far away.
        return TLocalPos();
    case srFace:
        // Each small triangle is tried with its own weights. The extra area sum is what rejects
        // points that lie off the surface.
        return Locate(ShapeData()->Faces, *ShapeData(), [&](const TFaceNodes& Corners) {
            const TSvkPoint &Q = Coords[Corners[0]], &R = Coords[Corners[1]], &S = Coords[Corners[2]];
            return TFaceWeights{TriangleWeights(Q, R, S, P), TSvkPoint::TriArea(Q, R, P) +
                                                                 TSvkPoint::TriArea(R, S, P) +
                                                                 TSvkPoint::TriArea(S, Q, P)};
        });
    case srLine:
        break;
    }
    for (int Local = 0; Local + 1 < NodeCount; ++Local) {
        const double Length = TSvkPoint::Distance(Coords[Local], Coords[Local + 1]);
        const double ToFirst = TSvkPoint::Distance(P, Coords[Local]);
        const double ToSecond = TSvkPoint::Distance(P, Coords[Local + 1]);
        // On a piece, the distances to both ends add up to its length; beside it they add up to
        // more. The pieces share the range of Xi equally, whatever their lengths: halfway along
        // the second piece of a 3-node line gives (1 + 0.5) / 2 = 0.75. Skipping pieces without
        // length also avoids dividing by zero.
        if (Length > 0 && ToFirst + ToSecond - Length <= Tolerance(1e-5, Length))
            return TLocalPos{(Local + ToFirst / (ToFirst + ToSecond)) / (NodeCount - 1), 0, 0};
    }
    return std::nullopt;
}

TShapeArray TStructure::ShapeArray(const TLocalPos& Position) const
{
    TShapeArray Result{};
    switch (Traits().Shape) {
    case srNone:
    case srPoint:
        Result[0] = 1;
        break;
    case srLine:
        // Linear between neighbouring nodes, to match the straight pieces in DeformedPointFactors.
        // Xi = 0.75 on 3 nodes is 1.5 pieces along, so nodes 1 and 2 get 0.5 each and node 0 gets
        // nothing.
        for (int Local = 0; Local < NodeCount; ++Local)
            Result[Local] = std::max(0., 1 - std::abs(Position.Xi * (NodeCount - 1) - Local));
        break;
    case srFace: {
        const TShapeArray Values =
            NodeCount == 6 ? ShapeFunctionsTri6.ShapeValues(Position) : QuadShapeValues(Position);
        // The values come in the order of the shape, the result is in the structure's own node
        // order. A created centre node keeps 0.
        for (int Index = 0; Index < NodeCount; ++Index)
            Result[ShapeData()->NodeIndices[Index]] = Values[Index];
        break;
    }
    }
    return Result;
}

// --- Quality

namespace {
// Measure(P0, P1, P2) of a triangle's corners; 0 for other shapes.
template <typename TMeasure>
double OfCorners(const TStructure& Structure, const TMesh& Mesh, bool IsUpdatedMesh, TMeasure Measure)
{
    const TShapeData* Shape = Structure.ShapeData();
    // Counts the nodes of the shape data, so lines and quadrilaterals drop out here along with
    // kinds that have none.
    if (!Shape || Shape->NodeIndices.Count() != 6)
        return 0;
    const TCoords All(Structure, Mesh.Coords(IsUpdatedMesh));
    const std::span<const TSvkPoint> Coords = All;
    return Measure(Coords[Shape->NodeIndices[0]], Coords[Shape->NodeIndices[1]],
                   Coords[Shape->NodeIndices[2]]);
}
} // namespace

double TStructure::LengthQuality(const TMesh& Mesh, bool IsUpdatedMesh) const
{
    return OfCorners(
        *this, Mesh, IsUpdatedMesh, [](const TSvkPoint& P0, const TSvkPoint& P1, const TSvkPoint& P2) {
            // Given a list, minmax returns copies, so the two values outlive the temporary
            // distances. Sides of 3, 4 and 5 give 0.6.
            const auto [Shortest, Longest] = std::minmax(
                {TSvkPoint::Distance(P0, P1), TSvkPoint::Distance(P1, P2), TSvkPoint::Distance(P2, P0)});
            return Longest > 0 ? Shortest / Longest : 0;
        });
}

double TStructure::AngleQuality(const TMesh& Mesh, bool IsUpdatedMesh) const
{
    // The smallest angle is at most 60 degrees, or pi / 3, which this scales to 1; 45 degrees
    // gives 0.75.
    return OfCorners(*this, Mesh, IsUpdatedMesh, SmallestAngle) * 3 / std::numbers::pi;
}

double TStructure::QQuality(const TMesh& Mesh, bool IsUpdatedMesh) const
{
    return OfCorners(*this, Mesh, IsUpdatedMesh, TriangleQ);
}

QString TStructure::ToString() const
{
    return QStringLiteral("%1_%2\r\n%3").arg(ID).arg(CaptionOf(StructureType()), LocalCoords.ToString());
}

// --- Building

bool TStructure::TestCurved(std::span<const TSvkPoint> Coords) const
{
    const TShapeData* Shape = ShapeData();
    const auto IsBent = [&](int From, int Middle, int To) {
        return TMath3D::IsCurved(Coords[From], Coords[Middle], Coords[To]);
    };
    // No circle through the first, middle and last node means that the line is straight.
    // CalculateLocalAxes computes the same circle from the same three nodes and uses it unchecked,
    // so the two must stay alike.
    if (Traits().Axes == arCircle2D || Traits().Axes == arOpposite2D)
        return NodeCount >= 3 &&
               TMath2D::ComputeCircleMidpoint(Coords[0], Coords[(NodeCount - 1) / 2], Coords[NodeCount - 1]);
    if (Traits().Shape != srFace)
        return false;
    // The classes number their nodes differently: a wall's run around the outline, so 1 lies
    // between 0 and 2, while an interface names its corners first, so 7 lies between 3 and 0.
    if (NodeCount == 8) // one pair of sides can bend: along the bottom and top of the wall
        return Class == scWall8 ? IsBent(0, 1, 2) : IsBent(0, 7, 3);
    // Entry Side + 3 is the node between corners Side and Side + 1; the remainder closes the last
    // side back to corner 0.
    for (int Side = 0; Side < 3; ++Side)
        if (IsBent(Shape->NodeIndices[Side], Shape->NodeIndices[Side + 3],
                   Shape->NodeIndices[(Side + 1) % 3]))
            return true;
    return false;
}

double TStructure::MeasureAreaLength(std::span<const TSvkPoint> Coords) const
{
    double Result = 0;
    switch (Traits().Size) {
    case zrNone:
        break;
    case zrLength:
        // Adds straight pieces, so a curved line measures slightly less than its arc. A single
        // node gives 0.
        for (int Local = 1; Local < NodeCount; ++Local)
            Result += TSvkPoint::Distance(Coords[Local - 1], Coords[Local]);
        break;
    case zrFaces:
        for (const TFaceNodes& Face : ShapeData()->Faces)
            Result += TSvkPoint::TriArea(Coords[Face[0]], Coords[Face[1]], Coords[Face[2]]);
        break;
    case zrContour: {
        const auto& Contour = ShapeData()->OutsideContour;
        TSvkPoint Sum;
        // A fan of triangles from the first contour node. Parts that face opposite ways cancel,
        // which leaves the area seen along the mean normal. For a unit square the two products add
        // up to length 2, hence the half.
        for (int Index = 1; Index + 1 < Contour.Count(); ++Index)
            Sum += TSvkPoint::CrossProd(Coords[Contour[Index]] - Coords[Contour[0]],
                                        Coords[Contour[Index + 1]] - Coords[Contour[0]]);
        Result = Sum.GetLength() / 2;
        break;
    }
    }
    return Result;
}

// Needs at least one node. The rules may leave axes of any length, as all are normalized together
// at the end.
void TStructure::CalculateLocalAxes(const TMesh& Mesh, std::span<const TSvkPoint> Coords)
{
    TStructureCoordSystem& Axes = LocalCoords;
    const TSvkPoint& First = Coords[0];
    const TSvkPoint& Last = Coords[NodeCount - 1];
    const TAxesRule Rule = Traits().Axes;
    switch (Rule) {
    // Nothing is derived for these kinds: they keep the axes given to InitializeGeometry, or the
    // ones they had.
    case arKeep:
        break;
    case arMiddle:
        Axes.Location = MeanOf(Coords.first(NodeCount));
        break;
    case arLine:
        SetLineAxes(Axes, First, Last);
        break;
    case arChain:
        // The chain's first node usually belongs to another element, so it is looked up in the
        // mesh. Measuring from there gives the pieces of a straight chain one common origin and
        // direction.
        SetLineAxes(Axes, FirstChainNode >= 0 ? Mesh.Coords()[FirstChainNode] : First, Last);
        break;
    case arLine2D:
    case arCircle2D:
    case arOpposite2D:
        Axes.Location = TSvkPoint::Average(First, Last);
        Axes.Axis1 = Last - First;
        Axes.Axis2 = Rule == arOpposite2D ? -Axes.Axis1.Perp2D() : Axes.Axis1.Perp2D();
        Axes.Axis3 = TSvkPoint::UnitZ();
        // From here on Location is the centre of the circle instead of the middle of the line, and
        // readers tell the two apart by this flag.
        Axes.IsCircle = IsCurved;
        if (IsCurved)
            Axes.Location = *TMath2D::ComputeCircleMidpoint(First, Coords[(NodeCount - 1) / 2], Last);
        break;
    case arUpright:
        Axes.Axis1 = TSvkPoint::UnitY();
        // Along the wall: its first side may stand upright, too.
        for (int Middle = 1; Middle < NodeCount; Middle += 2) {
            // Runs from a corner to the middle node before it, for each side in turn: nodes 1 and
            // 2, 3 and 4, then 5 and 0 on a triangle. An upright side is parallel to Axis1 and has
            // no usable cross product, so the loop goes on until a side has a horizontal part.
            const TSvkPoint Side = Coords[Middle] - Coords[(Middle + 1) % NodeCount];
            Axes.Axis3 = TSvkPoint::UitProd(Axes.Axis1, Side);
            if (std::hypot(Side.X, Side.Z) > 1e-6 * std::abs(Side.Y))
                break;
        }
        Axes.Axis2 = TSvkPoint::UitProd(Axes.Axis3, Axes.Axis1);
        break;
    case arTriangle:
        Axes.Axis1 = Coords[1] - Coords[0];
        // The order of the operands decides which way the normal points, and Axis2 turns with it.
        Axes.Axis3 = TSvkPoint::UitProd(Coords[2] - Coords[0], Axes.Axis1);
        Axes.Axis2 = TSvkPoint::UitProd(Axes.Axis3, Axes.Axis1);
        break;
    case arUprightQuad:
        Axes.Axis1 = TSvkPoint::UnitY();
        // When corners 0 and 3 fell together, their difference is zero and gives no direction, so
        // corner 2 takes over.
        Axes.Axis3 = TSvkPoint::UitProd(Axes.Axis1, Coords[Nodes[3] == Nodes[0] ? 2 : 3] - Coords[0]);
        Axes.Axis2 = TSvkPoint::UitProd(Axes.Axis3, Axes.Axis1);
        break;
    case arFlat:
    case arFlatTurned: {
        // Node 1 can coincide with node 0 in a collapsed element; the three points would then span
        // no plane, hence node 2.
        const TSvkPoint Normal =
            TSvkPoint::TriNormal(Coords[0], Coords[Nodes[1] == Nodes[0] ? 2 : 1], Coords[5]);
        Axes.Axis1 = TSvkPoint::UnitX();
        Axes.Axis2 = -TSvkPoint::UnitZ();
        // Y or Z may be upright.
        const double Upwards = std::abs(Normal.Y) > std::abs(Normal.Z) ? Normal.Y : Normal.Z;
        constexpr double Noise = 1e-6; // of a vertical surface
        // A normal of (0, -0.8, 0.6) is judged by Y and turned round. One of (1, -1e-9, 0) is left
        // alone, or round-off would decide the side for each element of a vertical surface.
        Axes.Axis3 = Upwards < -Noise ? -Normal : Normal;
        // The fixed X and -Z are perpendicular to the normal only if it points along Y. In any
        // other position arFlatTurned needs the turned axes below.
        if (Rule == arFlat || ArePerpendicular(Axes))
            break;
        // Now Z alone decides the sign, replacing the choice above. Axis3 must be final before the
        // next two lines, which both use it to turn Y and -X in the same way.
        Axes.Axis3 = Normal.Z < 0 ? -Normal : Normal;
        Axes.Axis1 = TMath3D::TransformVec(TSvkPoint::UnitY(), TSvkPoint::UnitZ(), Axes.Axis3);
        Axes.Axis2 = TMath3D::TransformVec(-TSvkPoint::UnitX(), TSvkPoint::UnitZ(), Axes.Axis3);
        break;
    }
    }
    Axes.Normalize();
    Axes.TestValid();
}

void TStructure::InitializeGeometry(const TMesh& Mesh, std::span<const double> Axes)
{
    const TCoords All(*this, Mesh.Coords());
    const std::span<const TSvkPoint> Coords = All;
    IsCurved = TestCurved(Coords);
    AreaLength = MeasureAreaLength(Coords);
    // Fewer than nine values count as no axes at all; any beyond the ninth are ignored.
    if (Axes.size() >= 9) {
        LocalCoords.Axis1 = {Axes[0], Axes[1], Axes[2]};
        LocalCoords.Axis2 = {Axes[3], Axes[4], Axes[5]};
        LocalCoords.Axis3 = {Axes[6], Axes[7], Axes[8]};
        LocalCoords.Normalize();
        // Accepted axes end the work here, so Location and IsCircle keep their earlier values.
        // Otherwise the axes are derived from the nodes, overwriting those just tried for the
        // kinds that have a rule.
        if (LocalCoords.TestValid())
            return;
    }
    CalculateLocalAxes(Mesh, Coords);
}
