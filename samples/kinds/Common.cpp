/*
 * Supplies the parts that several sample kinds draw in the same way, and two closed formulas for
 * forces in piles and spans. The drawing functions fill the clusters and structures of the model
 * they are given. DrawWallAndCuts replaces the clusters, whereas DrawLayers and DrawAnchors add to
 * what is there. Forces are stored as functions without captures, which get all they need from the
 * TClosedForm and the point passed in later.
 */
#include "samples/kinds/Kinds.h"

#include "samples/SampleMaterials.h"

namespace {
using TBorder = std::function<double(double V)>;
const TBorder Left = [](double) { return 0.; };
const TBorder Right = [](double) { return TSampleModel::Width; };

std::vector<TSvkPoint> Layer(double Bottom, double Top, const TBorder& From, const TBorder& To)
{
    // Corners run counter-clockwise from the bottom left. Each border is asked for its X at both
    // heights, so a leaning wall gives a layer with a slanting side.
    return {{From(Bottom), Bottom, 0}, {To(Bottom), Bottom, 0}, {To(Top), Top, 0}, {From(Top), Top, 0}};
}
} // namespace

void DrawLayers(TSampleModel& Model)
{
    // Layers run downwards from ground level. The exchange hands out the old top and leaves this
    // bottom as the next one: bottoms at -4 and -12 give 0 to -4 and then -4 to -12. The soil
    // index is the number of clusters so far, so the model must start without any.
    double Top = 0;
    for (const TSampleSoil& Soil : Model.Layers())
        Model.Clusters.push_back({Soil.Name, int(Model.Clusters.size()),
                                  Layer(Soil.Bottom, std::exchange(Top, Soil.Bottom), Left, Right)});
}

void DrawWallAndCuts(TSampleModel& Model)
{
    const TBorder Wall = [&](double V) { return Model.WallX(V); };
    // The number after the name is the index of the soil. The clay is one soil but three clusters,
    // split at -8 and at the wall, so that the second cut can go while the rest stays.
    Model.Clusters = {{"Made ground", 0, Layer(-4, 0, Left, Wall)},
                      {"First cut", 0, Layer(-4, 0, Wall, Right), spFirstCut},
                      {"Upper clay", 1, Layer(-8, -4, Left, Wall)},
                      {"Second cut", 1, Layer(-8, -4, Wall, Right), spSecondCut},
                      {"Lower clay", 1, Layer(-12, -8, Left, Right)},
                      {"Sand", 2, Layer(-20, -12, Left, Right)}};
    // Wedges have quadrilaterals along the wall, which are walls; tetrahedra have plates there.
    Model.Structures.push_back(
        {.Type = !Model.Is3D()            ? fsPlate2D
                 : Model.Kind == skWedges ? fsWall
                                          : fsPlate,
         .Name = "Wall",
         .Part = spWall,
         .From = {Wall(0), 0, 0},
         .To = {Wall(Model.WallToe()), Model.WallToe(), Model.Is3D() ? Model.Breadth : 0},
         .Material = WallMaterial,
         .RefinesMesh = true,
         .HasInterfaces = true,
         .Forces = [](const TClosedForm& Exact, const TSvkPoint& P) -> TSampleForces {
             // WallForces returns M, Q and N in that order. The kind is read from Exact, since the
             // function outlives this call and must not hold on to Model.
             const auto [M, Q, N] = Exact.WallForces(P);
             // The first axis of a wall points up.
             return {.N = N, .Q = Exact.Model().Kind == skWedges ? -Q : Q, .M = M, .M2 = 0.2 * M};
         }});
}

void DrawAnchors(TSampleModel& Model)
{
    const bool Is3D = Model.Is3D(), IsTie = Model.Kind == skSlope;
    struct TRow
    {
        double B;
        const char *Anchor, *Strut;
    };
    // A 2D model has one row at Z = 0. In 3D the rows stand 8 m apart from Z = 4, a spacing that
    // WalerForces builds on.
    const TRow Single{0, "Ground anchor", IsTie ? "Tie rod" : "Strut"},
        Rows[] = {{4, "Ground anchor 1", "Strut 1"},
                  {12, "Ground anchor 2", "Strut 2"},
                  {20, "Ground anchor 3", "Strut 3"}};
    for (const auto& [B, Anchor, Strut] : Is3D ? std::span(Rows) : std::span(&Single, 1)) {
        const TSvkPoint Offset{0, 0, B}, Top{Model.WallX(0), 0, B};
        Model.Structures.push_back({.Type = fsNodeToNodeAnchor,
                                    .Name = Anchor,
                                    .Part = spAnchor,
                                    .From = Model.AnchorHead() + Offset,
                                    .To = Model.AnchorFoot() + Offset,
                                    .Material = AnchorMaterial,
                                    .Forces = [](const TClosedForm& Exact, const TSvkPoint&) {
                                        return TSampleForces{.N = Exact.AnchorForce()};
                                    }});
        Model.Structures.push_back(
            {.Type = Is3D ? fsPointSupport : fsFixedAnchor,
             .Name = Strut,
             .Part = spAnchor,
             .From = Top,
             .To = Top,
             .Material = Is3D ? SpringMaterial : StrutMaterial,
             .Forces = [](const TClosedForm& Exact,
                          const TSvkPoint&) { return TSampleForces{.N = Exact.StrutForce()}; },
             .Vector = {IsTie ? -15. : 20, 0, 0}});
    }
    // Only the 2D model has a grout body of its own; it starts where the anchor ends.
    if (!Is3D)
        Model.Structures.push_back({.Type = fsGeoGrid2D,
                                    .Name = "Grout body",
                                    .Part = spAnchor,
                                    .From = Model.AnchorFoot(),
                                    .To = Model.GroutEnd(),
                                    .Material = GroutMaterial,
                                    .Forces = [](const TClosedForm& Exact, const TSvkPoint& P) {
                                        return TSampleForces{.N = Exact.GroutForce(P)};
                                    }});
}

TSampleForces PileForces(const TSvkPoint& Head, const TSvkPoint& Foot, const TSvkPoint& Local, double Load,
                         double Moment, double SecondMoment)
{
    // S runs from 0 at the head to 1 at the foot. Head and Foot must differ, or the divisions by
    // Length fail.
    const double Length = TSvkPoint::Distance(Head, Foot), S = TSvkPoint::Distance(Head, Local) / Length;
    // The shape of the bending moment, and its first two derivatives.
    const double Shape = std::pow(1 - S, 3), Slope = -3 * (1 - S) * (1 - S) / Length,
                 Curvature = 6 * (1 - S) / (Length * Length);
    // Shear is the first derivative of the moment, lateral skin the second, and axial skin that of
    // N. With Length 10, Load 1000 and S 0.5, N is -850 and the axial skin 60; Shape is 0.125,
    // Slope -0.075 and Curvature 0.03. At the foot 40% of the load is left.
    return {.N = -Load * (1 - 0.6 * S * S),
            .Q = Moment * Slope,
            .M = Moment * Shape,
            .Q2 = SecondMoment * Slope,
            .M2 = SecondMoment * Shape,
            .Skin = {1.2 * Load * S / Length, Moment * Curvature, SecondMoment * Curvature},
            .MaxSkin = std::lerp(PileSkinAtHead, PileSkinAtFoot, S)};
}

TSampleForces SimpleSpanForces(double Span, double Load, double Distance)
{
    // Q is the derivative of M. Span 8 and Load 10 give Q = -40 and M = 0 at Distance 0, and Q = 0
    // and M = -80 halfway.
    return {.Q = Load * (Distance - Span / 2), .M = -Load / 2 * Distance * (Span - Distance)};
}
