#include "samples/mesh/SampleStructures.h"

#include "model/mesh/SoilElem.h"

#include <algorithm>

TSampleStructures::TSampleStructures(const TSampleMesh& Mesh)
{
    if (!Mesh.HasStructures())
        return;
    const TSampleModel& Model = Mesh.Model();

    const auto Numbers = [](const TSampleMesh::TSide& Side, auto NumberOf) {
        std::vector<int> Result;
        std::ranges::transform(Side.Nodes, std::back_inserter(Result), NumberOf);
        return Result;
    };
    // Faces name their corners first; flat structures go around: corner, middle, corner ...
    const auto Element = [&](const std::vector<int>& Nodes) {
        TElement Result{Nodes};
        if (Model.Is3D())
            for (std::size_t Corner = 0; Corner < Nodes.size() / 2; ++Corner) {
                Result.Nodes[2 * Corner] = Nodes[Corner];
                Result.Nodes[2 * Corner + 1] = Nodes[Nodes.size() / 2 + Corner];
            }
        return Result;
    };
    const auto AddSides = [&](std::vector<TElement>& Elements, auto Contains) {
        for (const TSampleMesh::TSide& Side : Mesh.FindSides(Contains))
            Elements.push_back(
                Element(Numbers(Side, [&](int Node) { return Mesh.NodeNumber(Side.Element, Node); })));
    };

    // The wall from the top down, with an interface on either side.
    auto WallSides = Mesh.FindSides(
        [&](const TSvkPoint& P) { return P.Y > Model.WallToe() - 1e-6 && IsSame(P.X, Model.WallX(P.Y)); });
    std::ranges::stable_sort(WallSides, std::ranges::greater(), [&](const TSampleMesh::TSide& Side) {
        return Model.Local(Mesh.Mesh().Element(Side.Element).CenterPoint()).Y;
    });
    const auto WallNode = [&](int Node) { return Mesh.WallNodeNumber(Node); };
    for (TSampleMesh::TSide& Left : WallSides) {
        if (Mesh.IsRightOfWall(Left.Element))
            Left = Mesh.Across(Left);
        const std::vector<int> WallNodes = Numbers(Left, WallNode);
        Wall.push_back(Element(WallNodes));
        for (const TSampleMesh::TSide& Side : {Left, Mesh.Across(Left)})
            Interfaces.push_back(
                {Numbers(Side, [&](int Node) { return Mesh.NodeNumber(Side.Element, Node); }), WallNodes,
                 Mesh.ElementNumber(Side.Element), Side.Side,
                 TSampleCluster(Mesh.Mesh().ClusterOf(Side.Element))});
    }

    const auto [FromX, ToX] = Model.FootingX();
    const auto IsUnderFooting = [&](const TSvkPoint& P, double Margin) {
        return P.X > FromX - Margin - 1e-6 && P.X < ToX + Margin + 1e-6 &&
               (!Model.Is3D() ||
                (P.Z > Model.FootingB[0] - Margin - 1e-6 && P.Z < Model.FootingB[1] + Margin + 1e-6));
    };
    AddSides(Footing, [&](const TSvkPoint& P) { return IsSame(P.Y, 0) && IsUnderFooting(P, 0); });

    if (Model.Is3D())
        AddSides(Geogrid, [&](const TSvkPoint& P) { return IsSame(P.Y, -4) && IsUnderFooting(P, 4); });
    else
        AddSides(Geogrid, [&, From = Model.AnchorFoot(), To = Model.GroutEnd()](const TSvkPoint& P) {
            return IsSame(TSvkPoint::Distance(From, P) + TSvkPoint::Distance(P, To),
                          TSvkPoint::Distance(From, To));
        });

    for (const double B : Model.Is3D() ? std::vector<double>{4, 12, 20} : std::vector<double>{0}) {
        const auto NodeAt = [&](TSvkPoint P) {
            P.Z = B;
            return Mesh.NodeAt(P);
        };
        Anchors.push_back({WallNode(NodeAt(Model.AnchorHead())), NodeAt(Model.AnchorFoot()) + 1});
        Struts.push_back(WallNode(NodeAt({Model.WallX(0), 0, 0})));
    }
    PointLoads = {Struts[Struts.size() / 2]};

    if (Model.Is3D()) {
        std::vector<std::pair<double, int>> Line;
        for (int Node = 0; Node < Mesh.Mesh().FileNodeCount(); ++Node)
            if (const TSvkPoint P = Model.Local(Mesh.Mesh().Coords()[Node]);
                IsSame(P.Y, -4) && IsSame(P.X, Model.WallX(-4)))
                Line.emplace_back(P.Z, WallNode(Node));
        std::ranges::sort(Line);
        for (std::size_t First = 0; First + 2 < Line.size(); First += 2)
            Walers.push_back({{Line[First].second, Line[First + 1].second, Line[First + 2].second}});
    }
}

std::vector<int> TSampleStructures::NodesOf(const std::vector<TElement>& Elements)
{
    std::vector<int> Result;
    for (const TElement& Element : Elements)
        Result.insert(Result.end(), Element.Nodes.begin(), Element.Nodes.end());
    return Result;
}
