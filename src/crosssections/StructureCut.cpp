/*
 * Cuts structure elements and triangulated surfaces with planes and lines, and tells whether a cut
 * runs along a wall. An element is split into straight or flat parts, each part yields a hit of
 * one or three points, and parts of the same element are joined again at the end. Hits on a border
 * between elements are collected per layer, because neighbours can report the same place twice and
 * the side to show decides which piece stays. RunsAlongWall and MovedOntoWall share one test for a
 * wall that lies in the cut.
 */
#include "crosssections/StructureCut.h"

#include "core/math/Math3D.h"
#include "core/math/Paths.h"
#include "core/text/PlaceText.h"
#include "crosssections/geometry/Slice.h"
#include "model/DataModel.h"
#include "model/elements/Simplices.h"
#include "model/mesh/TriangulatedSurface.h"
#include "model/structures/StructureList.h"

#include <algorithm>
#include <bit>

namespace {

// The corners of a line, a triangle or a quadrilateral; none for what cannot be cut.
TFaceNodes CornersOf(const TStructure& Structure)
{
    const TShapeData* Shape = Structure.ShapeData();
    if (!Shape || Structure.NodeCount < 2 || Structure.ElementType() == esNone)
        return {};
    // A shape without faces is a line, whose corners are its first and last node: 0 and 4 for five
    // nodes.
    if (Shape->Faces.Count() == 0)
        return {0, std::uint8_t(Structure.NodeCount - 1)};
    TFaceNodes Corners;
    // Half of an area's nodes are corners: 3 of 6 or 4 of 8.
    for (int Corner = 0; Corner < Structure.NodeCount / 2; ++Corner)
        Corners.Add(Shape->NodeIndices[Corner]);
    return Corners;
}

// The corners of its parts, which are flat: plots draw a curved element so, between its nodes.
auto PartsOf(const TStructure& Structure)
{
    const TFaceNodes Corners = CornersOf(Structure);
    // A straight element is a single part. If it has no corners, that part is empty and is skipped
    // when it is cut.
    decltype(TShapeData::Faces) Parts{Corners};
    if (Structure.IsCurved && Corners.Count() > 0) {
        Parts = Structure.ShapeData()->Faces;
        // A curved line has no faces either, so the edges between its nodes become the parts.
        if (Parts.Count() == 0)
            for (const auto [From, To] : Structure.ShapeData()->Edges)
                Parts.Add({From, To});
    }
    return Parts;
}

// A structure element with straight edges, or a flat part of a curved one.
struct TStraightStructure
{
    // A reference, so the structure has to outlive this object.
    const TStructure& Structure;
    TFaceNodes LocalNodes; // at the corners
    TCorners Corners;

    TStraightStructure(const TStructure& AStructure, const TMesh& Mesh, const TFaceNodes& ALocalNodes)
        : Structure(AStructure), LocalNodes(ALocalNodes)
    {
        for (const int Local : LocalNodes)
            Corners.Add(Mesh.UpdatedCoords()[Structure.Nodes[Local]]);
    }
    // Takes the element as a whole, from its corners alone. The wall tests use this form, which
    // leaves out any curvature.
    TStraightStructure(const TStructure& AStructure, const TMesh& Mesh)
        : TStraightStructure(AStructure, Mesh, CornersOf(AStructure))
    {
    }

    // The nodes at the ends of the side that two of the corners lie on; twice the same for a single corner.
    std::pair<int, int> Border(int CornerA, int CornerB) const;
    bool IsArea() const { return Corners.Count() > 2; }
    bool HasSize(double Tolerance) const
    {
        // A line needs its two corners here, so an element without corners has to be ruled out
        // first.
        return IsArea() ? PolygonNormal(Corners, Tolerance).has_value()
                        : TSvkPoint::Distance(Corners[0], Corners[1]) > Tolerance;
    }
    // Of the plane that an area lies in, or of a line in 2D; nothing for what cannot be cut.
    std::optional<TSvkPoint> Normal() const;
    // In the whole element.
    TLocalPos LocalPosition(const TSvkPoint& P) const;
};

// Half of a curved element's side counts as the whole one, which a flat neighbour has.
std::pair<int, int> TStraightStructure::Border(int CornerA, int CornerB) const
{
    const int A = LocalNodes[CornerA], B = LocalNodes[CornerB];
    const auto& Outline = Structure.ShapeData()->OutsideContour;
    // The outline alternates between corners and middles, and the modulo closes the last side at
    // the first corner. On a side with nodes 3, 7 and 4, the half from 3 to 7 gives the pair (3,
    // 4), the same as a flat neighbour's whole side.
    for (int Corner = 0; Corner < Outline.Count(); Corner += 2) {
        const std::array Side{Outline[Corner], Outline[Corner + 1], Outline[(Corner + 2) % Outline.Count()]};
        if ((A == Side[1] || B == Side[1]) && std::ranges::count(Side, A) > 0 &&
            std::ranges::count(Side, B) > 0)
            return std::minmax({Structure.Nodes[Side[0]], Structure.Nodes[Side[2]]});
    }
    // The pair is in ascending order, so two elements that run through a side in opposite
    // directions still compare equal.
    return std::minmax({Structure.Nodes[A], Structure.Nodes[B]});
}

std::optional<TSvkPoint> TStraightStructure::Normal() const
{
    if (IsArea())
        return PolygonNormal(Corners, 0);
    // Coinciding ends have no direction, and normalizing their difference would divide by zero.
    if (Corners.Count() == 0 || Corners[0] == Corners[1])
        return std::nullopt;
    return (Corners[1] - Corners[0]).Perp2D().Normalized();
}

TLocalPos TStraightStructure::LocalPosition(const TSvkPoint& P) const
{
    const TCorners& C = Corners;
    const auto At = [this](int Corner) { return Structure.ShapeData()->Locations[LocalNodes[Corner]]; };
    if (!IsArea()) {
        // The share of the way from the first corner to the second, by projection onto the line.
        // With corners at 0 and 4 and P at 1 it is 0.25, so the result is 0.75 of the first
        // location plus 0.25 of the second.
        const double Share = TSvkPoint::InProd(P - C[0], C[1] - C[0]) / (C[1] - C[0]).GetSquaredLength();
        return (1 - Share) * At(0) + Share * At(1);
    }
    if (C.Count() == 3) {
        // The weights that make up P from the three corners make up its local position from their
        // locations too.
        const auto Weight = TriangleWeights(C[0], C[1], C[2], P).Weight;
        return Weight[0] * At(0) + Weight[1] * At(1) + Weight[2] * At(2);
    }
    // Newton's method on the bilinear map. A collapsed corner ends it early, with either coordinate valid.
    TLocalPos Local{0.5, 0.5};
    // How far the quadrilateral is from a parallelogram. If this is zero, the map is linear and
    // the first step already arrives.
    const TSvkPoint Twist = (C[2] - C[3]) - (C[1] - C[0]);
    for (int Iteration = 0; Iteration < 20; ++Iteration) {
        const TSvkPoint ByXi = C[1] - C[0] + Local.Eta * Twist, ByEta = C[3] - C[0] + Local.Xi * Twist;
        // The Twist term is already contained in ByXi, so the Eta term takes the plain edge; using
        // ByEta would count it twice.
        const TSvkPoint Miss = P - C[0] - Local.Xi * ByXi - Local.Eta * (C[3] - C[0]);
        // In a triangle with corners 0, ByXi and ByEta, the last two weights of Miss are the steps
        // in Xi and Eta.
        const auto Step = TriangleWeights({}, ByXi, ByEta, Miss).Weight;
        if (!std::isfinite(Step[0]))
            break;
        // Clamping keeps the iteration inside the element, where the solution lies for a point of
        // the cut.
        Local = {std::clamp(Local.Xi + Step[1], 0.0, 1.0), std::clamp(Local.Eta + Step[2], 0.0, 1.0)};
    }
    return Local;
}

// Where a cut meets one element.
struct THit
{
    TShortList<TSvkPoint, 3> Points{}; // none: it misses
    // The nodes of the side that the hit lies on (twice the same for a corner); -1 inside the element.
    std::pair<int, int> Border{-1, -1};
    // Stays Both for hits of a 3D line, so those never yield to a neighbour by side.
    TSliceSide Side = TSliceSide::Both;
};

THit HitOfPlane(const TStraightStructure& Element, const TCutFrame& Frame)
{
    TSlice Slice = SliceOf(Frame, Element.Corners, ContourEdges(Element.Corners.Count()));
    // A plane meets an area along a line, and a line in a point, or along a line if it lies in the plane.
    const bool IsWithin = Slice.Side == TSliceSide::Within, IsStretch = Element.IsArea() != IsWithin;
    // An area is expected to give two points and a line one, or two if it lies in the plane. Any
    // other count is a miss, as is a structure line that lies along a 2D cut line.
    if (Slice.Points.Count() != (IsStretch ? 2 : 1) || (IsWithin && Frame.IsLine()))
        return {};
    // Only a stretch can be shortened at the ends of the cut; a single point is either between
    // them or not, which the next test decides.
    if (IsStretch)
        ClipAtEnds(Slice, Frame);
    if (Slice.Points.Count() == 0 || !Frame.IsBetweenEnds(Slice.Points[0]))
        return {};

    THit Hit{.Points = {Slice.Points[0]}, .Side = Slice.Side};
    if (IsStretch) {
        // The pieces of one flat structure all run the same way.
        const TSvkPoint Direction =
            IsWithin ? Element.Corners[1] - Element.Corners[0]
                     : TSvkPoint::CrossProd(Frame.Normal, Element.Structure.LocalCoords.Axis3);
        // First is 1 if the slice runs against Direction, which swaps the two ends. The center is
        // the same either way.
        const int First = TSvkPoint::InProd(Slice.Points[1] - Slice.Points[0], Direction) < 0;
        Hit.Points = {Slice.Points[First], CenterOf(Slice.Points), Slice.Points[1 - First]};
    }
    // CornersInPlane has one bit per corner, and the lowest and highest set bits name the side.
    // Corners 1 and 2 give binary 110 and thus 1 and 2; corner 2 alone gives 100 and thus 2 twice.
    if (Slice.Side != TSliceSide::Both)
        Hit.Border =
            Element.Border(std::countr_zero(Slice.CornersInPlane), std::bit_width(Slice.CornersInPlane) - 1);
    return Hit;
}

// Where a 3D line passes through the plane of an area, or comes closest to a line; nothing if parallel.
std::optional<TSvkPoint> CrossingOfLine(const TStraightStructure& Element, const TCutFrame& Frame)
{
    const TCorners& C = Element.Corners;
    const TSvkPoint Edge = C[1] - C[0];
    // For a line element this is the part of the tangent across the edge, times the squared edge
    // length. The plane with this normal through the edge meets the cut where it comes closest to
    // the edge. For an area the normal is used without a test, so the element must have passed
    // HasSize with the same tolerance.
    const TSvkPoint Normal = Element.IsArea()
                                 ? *PolygonNormal(C, Frame.Tolerance)
                                 : TSvkPoint::CrossProd(Edge, TSvkPoint::CrossProd(Frame.Tangent, Edge));
    const double Slope = TSvkPoint::InProd(Normal, Frame.Tangent);
    // The normal of a line element carries the squared edge length, so the limit is scaled by it
    // to judge the angle and not the size.
    if (std::abs(Slope) <= 1e-9 * (Element.IsArea() ? 1 : Edge.GetSquaredLength()))
        return std::nullopt;
    // The distance along the cut to the plane. If the plane lies 2 from the origin along its
    // normal and the slope is 0.5, the point is at 4.
    return Frame.PointAt(TSvkPoint::InProd(Normal, C[0] - Frame.Origin) / Slope);
}

THit HitOf3DLine(const TStraightStructure& Element, const TCutFrame& Frame)
{
    const auto P = CrossingOfLine(Element, Frame);
    if (!P || !Frame.IsBetweenEnds(*P))
        return {};
    const TCorners& C = Element.Corners;
    // Corners come before sides, because a corner also lies on two sides. Reporting the corner's
    // own node lets all elements around it name the same border.
    for (int Corner = 0; Corner < C.Count(); ++Corner)
        if (TSvkPoint::Distance(*P, C[Corner]) <= Frame.Tolerance)
            return {{*P}, Element.Border(Corner, Corner)};

    // A line element has no inside; it is hit only if the crossing is within the tolerance of its
    // segment.
    bool IsInside = Element.IsArea();
    const TSvkPoint Normal = PolygonNormal(C, Frame.Tolerance).value_or(TSvkPoint());
    for (const auto [From, To] : ContourEdges(C.Count())) {
        if (DistanceToSegment(*P, C[From], C[To]) <= Frame.Tolerance)
            return Element.IsArea() ? THit{{*P}, Element.Border(From, To)} : THit{{*P}};
        // The point is inside a convex polygon if it lies on the inner side of all edges, as seen
        // along the normal; one negative product rules it out.
        if (TSvkPoint::InProd(Normal, TSvkPoint::CrossProd(C[To] - C[From], *P - C[From])) < 0)
            IsInside = false;
    }
    return IsInside ? THit{{*P}} : THit{};
}

// A hit on a side or an end of an element, which a neighbour may report too.
struct TBorderHit
{
    TStructureType Type;
    std::pair<int, int> Nodes;
    // Lets hits be recognized as the same place where their nodes differ.
    TSvkPoint Center;

    // Hinged plates and the elements of a volume pile meet without sharing nodes. The interfaces on the two
    // sides of a wall also lie in one place, but both count.
    bool IsSameAs(const TBorderHit& Other, double Tolerance) const
    {
        return Type == Other.Type &&
               (Nodes == Other.Nodes ||
                (Type != fsInterface && TSvkPoint::Distance(Center, Other.Center) <= Tolerance));
    }
};

// Pieces on the parts of a curved element that follow each other are one.
void AppendJoined(TCrossSectionStructureList& List, std::span<const TCrossSectionStructure> Parts,
                  double Tolerance)
{
    if (Parts.size() == 1)
        return List.push_back(Parts[0]);
    std::vector<std::array<TSvkPoint, 2>> Ends;
    for (const TCrossSectionStructure& Part : Parts)
        Ends.push_back({Part.Points[0].Coord, Part.Points[Part.NrPoints() - 1].Coord});
    std::vector<std::vector<TCSStructurePoint>> Paths;
    // The paths order the parts end to end, so a cut that leaves a curved element and enters it
    // again gives two paths and two pieces.
    for (const TPathPiece& Next : JoinToPaths(Ends, Tolerance)) {
        if (Next.StartsPath)
            Paths.emplace_back();
        // A copy, since it may have to be reversed to run on from the previous part.
        auto Points = Parts[Next.Index].Points;
        if (Next.IsReversed)
            std::ranges::reverse(Points);
        std::ranges::copy(Points, std::back_inserter(Paths.back()));
    }
    for (const std::vector<TCSStructurePoint>& Path : Paths) {
        // Structure and layer are the same for all parts, so the first one serves as the template;
        // only the points are replaced.
        TCrossSectionStructure& Piece = List.emplace_back(Parts[0]);
        if (Piece.NrPoints() == 1)
            Piece.Points = {Path.front()};
        else
            Piece.Points = {Path.front(), Path[Path.size() / 2], Path.back()};
    }
}

void AppendLayer(TCrossSectionStructureList& List, const TStructureList& Structures, const TMesh& Mesh,
                 const TCutFrame& Frame, int Layer, const TIsStructureWanted& IsWanted)
{
    // For a 3D line this has no effect, as its hits have no side.
    const TSliceSide OtherSide =
        SliceSideToShow(Frame) == TSliceSide::Behind ? TSliceSide::InFront : TSliceSide::Behind;
    // Filled while elements are cut and complete only after the last one. It is local, so each
    // layer settles its borders by itself.
    std::vector<TBorderHit> Taken;
    const auto IsTaken = [&](const TBorderHit& Border) {
        return std::ranges::any_of(
            Taken, [&](const TBorderHit& Other) { return Border.IsSameAs(Other, Frame.Tolerance); });
    };
    // A piece on the other side of a plane yields to one on the side that it shows, which may come later.
    std::vector<std::pair<TCrossSectionStructure, std::optional<TBorderHit>>> Pieces;
    const auto Cut = [&](const TStraightStructure& Element) {
        if (Element.Corners.Count() == 0 || !Element.HasSize(Frame.Tolerance))
            return;
        const bool Is3DLine = Frame.Type == cst3DLine;
        const THit Hit = Is3DLine ? HitOf3DLine(Element, Frame) : HitOfPlane(Element, Frame);
        if (Hit.Points.Count() == 0)
            return;
        const TBorderHit Border{Element.Structure.StructureType(), Hit.Border, CenterOf(Hit.Points)};
        const bool MayYield = Hit.Side == OtherSide;
        // Only hits that will not yield claim a border. A 3D line has no preferred side, so the
        // first element that reports a place keeps it and later ones are dropped at once.
        if (Hit.Border.first >= 0 && !MayYield) {
            if (Is3DLine && IsTaken(Border))
                return;
            Taken.push_back(Border);
        }
        TCrossSectionStructure Piece{Element.Structure.GlobalID, Layer};
        for (const TSvkPoint& P : Hit.Points)
            Piece.Points.Add({P, Piece.Structure, Element.LocalPosition(P)});
        // A piece that may yield carries its border along, so that the decision can wait for the
        // second pass.
        Pieces.emplace_back(Piece, MayYield ? std::optional(Border) : std::nullopt);
    };
    Structures.ForEach([&](const TStructure& Structure) {
        if (!Structures.IsEnabled(Structure) || (IsWanted && !IsWanted(Structure)))
            return;
        // All parts of a structure are cut in a row, and the second pass relies on their pieces
        // being adjacent.
        for (const TFaceNodes& Part : PartsOf(Structure))
            Cut({Structure, Mesh, Part});
    });

    TCrossSectionStructureList Parts; // of one element
    for (std::size_t Index = 0; Index < Pieces.size(); ++Index) {
        const auto& [Piece, YieldsAt] = Pieces[Index];
        // All claims are known by now, so the outcome does not depend on whether the neighbour
        // came before or after this element.
        if (!YieldsAt || !IsTaken(*YieldsAt))
            Parts.push_back(Piece);
        const bool IsLast =
            Index + 1 == Pieces.size() || Pieces[Index + 1].first.Structure != Piece.Structure;
        // Parts may be empty if every piece of the element has yielded.
        if (IsLast && !Parts.empty()) {
            AppendJoined(List, Parts, Frame.Tolerance);
            Parts.clear();
        }
    }
}

constexpr TStructureType WallTypes[] = {fsPlate,   fsPlate2D,   fsWall,     fsFloor,
                                        fsGeoGrid, fsGeoGrid2D, fsInterface};

bool LiesInCut(const TStraightStructure& Element, const TCutFrame& Frame)
{
    double First = INFINITY, Last = -INFINITY;
    for (const TSvkPoint& Corner : Element.Corners) {
        First = std::min(First, Frame.Along(Corner));
        Last = std::max(Last, Frame.Along(Corner));
    }
    // The common stretch has to be longer than the tolerance. A wall from 2 to 5 and a cut from 0
    // to 3 share 1, while a cut that ends at 2 merely touches the wall and does not count.
    if (std::min(Last, Frame.End) - std::max(First, Frame.Start) <= Frame.Tolerance)
        return false;
    if (Frame.Type != cst3DLine)
        return std::ranges::all_of(Element.Corners, [&](const TSvkPoint& Corner) {
            return std::abs(Frame.DistanceTo(Corner)) <= Frame.Tolerance;
        });

    const auto Normal = PolygonNormal(Element.Corners, Frame.Tolerance);
    if (!Normal)
        return false;
    // A direction in the wall's plane and across the line, to tell on which side of the line a
    // corner lies.
    const TSvkPoint Across = TSvkPoint::CrossProd(*Normal, Frame.Tangent);
    bool IsOnLeft = false, IsOnRight = false;
    for (const TSvkPoint& Corner : Element.Corners) {
        const TSvkPoint ToLine = Frame.PointAt(Frame.Along(Corner)) - Corner;
        // Every corner has to be level with the line along the wall's normal, otherwise the line
        // passes through the wall or runs beside it.
        if (std::abs(TSvkPoint::InProd(*Normal, ToLine)) > Frame.Tolerance)
            return false;
        const double Offset = TSvkPoint::InProd(Across, ToLine);
        // Both flags are set for a corner on the line itself, so a line along the wall's edge
        // counts as lying in it.
        IsOnLeft |= Offset <= Frame.Tolerance;
        IsOnRight |= Offset >= -Frame.Tolerance;
    }
    return IsOnLeft && IsOnRight;
}

TShortList<TSvkPoint*, 3> DefiningPoints(TCrossSectionPoints& Points)
{
    // The pointers lead into the caller's object, which can so be moved in place and must outlive
    // the list.
    if (Points.CSType == cstHorizontal)
        return {&Points.P1};
    if (Points.CSType == cstFree)
        return {&Points.P1, &Points.P2, &Points.P3};
    return {&Points.P1, &Points.P2};
}

} // namespace

bool RunsAlongWall(const TCutFrame& Frame, const TStructureList& Structures, const TMesh& Mesh)
{
    // Half is half the size of the model's box. Reach below is how far the box extends from its
    // center along Side.
    const TSvkPoint Side = Frame.SideToShow(), Half = 0.5 * (Mesh.Bounds().Max - Mesh.Bounds().Min);
    const double Center = TSvkPoint::InProd(Side, Mesh.Bounds().CenterPoint() - Frame.Origin);
    const double Reach = std::abs(Side.X * Half.X) + std::abs(Side.Y * Half.Y) + std::abs(Side.Z * Half.Z);
    // In a model from 0 to 10, a cut at height 10 is 5 from the center with a reach of 5, so it is
    // on the border. At height 4 the distance is 1 and the walls are searched.
    if (std::abs(Center) >= Reach - Frame.Tolerance)
        return false; // on the border of the model, as under a footing
    return std::ranges::any_of(WallTypes, [&](TStructureType Type) {
        return std::ranges::any_of(Structures.Items(Type), [&](const TStructure& Structure) {
            const TStraightStructure Element(Structure, Mesh);
            return Element.Corners.Count() > 0 && LiesInCut(Element, Frame);
        });
    });
}

TCrossSectionPoints MovedOntoWall(const TCrossSectionPoints& Points, const TDataModel& Model)
{
    const double Length = Model.GenInfo.GetConversionFactor(utDistance);
    // The size of the last decimal of a coordinate as it is shown, converted back to the model's
    // unit.
    const double LastDecimal = std::pow(10, -PlaceDecimals(Model.Mesh.Bounds().Diagonal() * Length)) / Length;
    TCrossSectionPoints Nearest = Points;
    // The longest shift that rounding three coordinates can cause, which limits how far the cut
    // may move. For a last decimal of 0.01 it is about 0.0087.
    double LeastShift = 0.5 * std::sqrt(3.0) * LastDecimal; // each coordinate is rounded by half of one
    for (const TStructureType Type : WallTypes)
        for (const TStructure& Structure : Model.Structures.Items(Type)) {
            const TStraightStructure Element(Structure, Model.Mesh);
            const auto Normal = Element.Normal();
            if (!Normal)
                continue;
            TCrossSectionPoints Moved = Points;
            double Shift = 0;
            for (TSvkPoint* P : DefiningPoints(Moved)) {
                // The signed distance to the wall's plane. Subtracting it along the normal puts
                // the point on the plane, and the largest of these distances is the shift of the
                // cut.
                const double Distance = TSvkPoint::InProd(*Normal, *P - Element.Corners[0]);
                *P -= Distance * *Normal;
                Shift = std::max(Shift, std::abs(Distance));
            }
            // Written so that a NaN is rejected too. Of two walls at the same distance the first
            // one stays.
            if (!(Shift < LeastShift))
                continue;
            // Moved points may no longer define a cut, and the plane of a wall may extend to the
            // cut where the wall itself does not.
            if (const auto Frame = TCutFrame::Of(Moved, Model); Frame && LiesInCut(Element, *Frame)) {
                // Within the tolerance the cut already lies in the wall, so the given points are
                // kept. The shift is still recorded, which prevents a wall further away from
                // winning.
                Nearest = Shift > Frame->Tolerance ? Moved : Points;
                LeastShift = Shift;
            }
        }
    return Nearest;
}

TCrossSectionStructureList CutStructures(const TStructureList& Structures, const TMesh& Mesh,
                                         std::span<const TCutFrame> Layers,
                                         const TIsStructureWanted& IsWanted)
{
    TCrossSectionStructureList List;
    // The layer's index is stored in its pieces, and the list runs layer after layer.
    for (int Layer = 0; Layer < std::ssize(Layers); ++Layer)
        AppendLayer(List, Structures, Mesh, Layers[Layer], Layer, IsWanted);
    return List;
}

std::vector<TSvkPoint> CutSurface(const TTriangulatedSurface& Surface, std::span<const TCutFrame> Layers)
{
    // Two consecutive points form one segment; segments are not joined to each other.
    std::vector<TSvkPoint> Segments;
    for (const TCutFrame& Frame : Layers) {
        // A line would meet a surface in points, which this list of segments cannot hold.
        if (Frame.IsLine())
            continue;
        for (const auto& Triangle : Surface.Triangles) {
            TCorners Corners;
            for (const int Point : Triangle)
                Corners.Add(Surface.Points[Point]);
            const TSlice Slice = SliceOf(Frame, Corners, ContourEdges(3));
            // Keeps the triangles that are crossed along a stretch; one that gives any other
            // number of points adds no segment.
            if (Slice.Points.Count() != 2)
                continue;
            const TSvkPoint &A = Slice.Points[0], &B = Slice.Points[1];
            const double AtA = Frame.Along(A), AtB = Frame.Along(B);
            // Segments wholly beyond an end are dropped here, so one with equal positions is never
            // clipped below and the division by AtB - AtA cannot be by zero.
            if (std::max(AtA, AtB) < Frame.Start || std::min(AtA, AtB) > Frame.End)
                continue;
            for (const auto& [Point, At] : {std::pair(A, AtA), std::pair(B, AtB)}) {
                // With positions 2 and 6 and an end at 5, the second point is clipped to 5 and
                // interpolated at (5 - 2) / (6 - 2) = 0.75. A point between the ends is passed on
                // unchanged.
                const double Clipped = std::clamp(At, Frame.Start, Frame.End);
                Segments.push_back(Clipped == At ? Point
                                                 : TMath3D::Interpolate(A, B, (Clipped - AtA) / (AtB - AtA)));
            }
        }
    }
    return Segments;
}
