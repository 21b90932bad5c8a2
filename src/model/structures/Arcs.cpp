/*
 * Finds runs of two-node elements along one circle and gives them its centre as Location, with
 * IsCircle set, on which LocalAxesAt and ShareAxes then rely. The elements of a kind are first put
 * in walking order; then a circle is laid through each pair of neighbours, and a run lasts as long
 * as these circles agree.
 */
#include "model/structures/Arcs.h"

#include "core/math/Math2D.h"
#include "model/structures/ChainOrder.h"

#include <numbers>

namespace {

struct TArc
{
    TSvkPoint Centre;
    double Radius;
};

// Through the nodes of two elements that follow each other.
std::optional<TArc> ArcThrough(const TMesh& Mesh, const TChainElement& First, const TChainElement& Second)
{
    constexpr double SharpestBend = std::numbers::pi / 6; // more is a corner
    const auto Start = [&](const TChainElement& Element) {
        return Mesh
            .Coords()[Element.IsReversed ? Element.Structure->LastNode() : Element.Structure->FirstNode()];
    };
    const int End = Second.IsReversed ? Second.Structure->FirstNode() : Second.Structure->LastNode();
    const TSvkPoint A = Start(First), B = Start(Second), C = Mesh.Coords()[End];
    // The factor lets a bend of exactly 30 degrees pass despite round-off. An element that starts
    // a path has no neighbour before it, so there is no arc across the gap.
    if (Second.StartsPath || TSvkPoint::Angle(B - A, C - B) > 1.001 * SharpestBend)
        return std::nullopt;
    const std::optional<TSvkPoint> Centre = TMath2D::ComputeCircleMidpoint(A, B, C);
    return Centre ? std::optional(TArc{*Centre, TSvkPoint::Distance(*Centre, B)}) : std::nullopt;
}

} // namespace

void FindArcsOfStraightElements(TStructureList& List, const TMesh& Mesh)
{
    for (const TStructureType Type : {fsPlate2D, fsGeoGrid2D, fsInterface}) {
        std::vector<const TStructure*> Straight;
        for (const TStructure& Structure : List.Items(Type))
            if (Structure.NodeCount == 2)
                Straight.push_back(&Structure);
        const std::vector<TChainElement> Elements = InOrderOfChains(Mesh, std::move(Straight));
        const std::size_t Count = Elements.size();
        // The element that ended one run may begin the next, and if that is an arc too, it takes
        // the later centre. The maximum with First + 1 keeps the loop moving when not even the
        // first pair fits.
        for (std::size_t First = 0, Last; First + 2 < Count; First = std::max(Last, First + 1)) {
            // Any two elements lie on a circle, but only those of an arc on that of the next two.
            std::optional<TArc> Arc;
            TSvkPoint Sum;
            for (Last = First; Last + 1 < Count; ++Last) {
                const std::optional<TArc> Next = ArcThrough(Mesh, Elements[Last], Elements[Last + 1]);
                // Centres are compared with the first circle of the run, not the previous one, so
                // that small shifts can't add up along a spiral. For a radius of 5 they may differ
                // by 0.05.
                if (!Next || (Arc && TSvkPoint::Distance(Next->Centre, Arc->Centre) > 0.01 * Arc->Radius))
                    break;
                Arc = Arc ? Arc : Next;
                Sum += Next->Centre;
            }
            // A run needs three elements, which means two circles that agree.
            if (Last < First + 2)
                continue;
            for (std::size_t Index = First; Index <= Last; ++Index) {
                // The chain holds pointers to const, so the element to change is fetched from the
                // list.
                TStructureCoordSystem& Axes = List.Find(Elements[Index].Structure->GlobalID)->LocalCoords;
                Axes.IsCircle = true;
                // The mean of the centres: elements 0 to 4 form four pairs, hence four circles,
                // and Sum is divided by 4.
                Axes.Location = 1. / double(Last - First) * Sum;
            }
        }
    }
}
