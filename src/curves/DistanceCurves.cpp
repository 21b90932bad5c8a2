#include "curves/DistanceCurves.h"

#include "core/math/Paths.h"
#include "crosssections/CrossSection.h"
#include "results/HiddenMaterial.h"
#include "results/SkippedResults.h"

#include <map>
#include <set>

namespace {

struct TSample
{
    TSvkPoint Coord;
    double Value;
};
// The points of one element, in their order along it.
using TPiece = std::vector<TSample>;
using TChains = std::map<std::pair<TStructureType, int>, std::vector<TPiece>>;

TQueryOptions OptionsOf(const TDistanceQuantity& Quantity)
{
    return {.IsSmoothed = Quantity.IsSmoothed,
            .InStorageUnits = true,
            .Parameter = Quantity.Parameter,
            .NoStateParameterResult = NAN};
}

// Ends that are nearer than this are one point.
double ToleranceOf(const TDataModel& Model)
{
    return 1e-7 * Model.Mesh.Bounds().Diagonal();
}

void AddPoint(TDistanceCurve& Curve, double Distance, double Value)
{
    Curve.Distances.push_back(Distance);
    Curve.Values.push_back(std::isfinite(Value) ? Value : NAN);
}

// The elements of a heat pipe share one number.
std::set<std::pair<TStructureType, int>> NumbersIn(const TDataModel& Model, std::span<const int> Structures)
{
    std::set<std::pair<TStructureType, int>> Numbers;
    for (const int ID : Structures)
        if (const TStructure* Structure = Model.Structures.Find(ID))
            Numbers.emplace(Structure->StructureType(), Structure->ID);
    return Numbers;
}

// Across a hole in a chain the distance runs straight.
std::vector<TDistanceCurve> CurvesOf(TChains Chains, const TResultData& Results, TContourType Quantity)
{
    const bool IsPresent = Results.IsContourTypePresent(Quantity);
    std::vector<TDistanceCurve> Curves;
    for (auto& [Chain, Pieces] : Chains) {
        TDistanceCurve& Curve = Curves.emplace_back(TDistanceCurve{Chain.first, Chain.second});
        std::optional<TSvkPoint> Last;
        double Distance = 0;
        std::vector<std::array<TSvkPoint, 2>> Ends;
        for (const TPiece& Piece : Pieces)
            Ends.push_back({Piece.front().Coord, Piece.back().Coord});
        for (const TPathPiece& Next : JoinToPaths(Ends, ToleranceOf(Results.Model()))) {
            if (Next.StartsPath && Last)
                AddPoint(Curve, Distance, NAN);
            TPiece& Piece = Pieces[Next.Index];
            if (Next.IsReversed)
                std::ranges::reverse(Piece);
            for (const TSample& Sample : Piece) {
                Distance += (Sample.Coord - Last.value_or(Sample.Coord)).GetLength();
                Last = Sample.Coord;
                AddPoint(Curve, Distance, IsPresent ? Sample.Value : NAN);
            }
        }
    }
    return Curves;
}

} // namespace

TDistanceCurve CurveAlongCut(const TResultData& Results, const TDistanceQuantity& Quantity,
                             const TCrossSectionPoints& Line)
{
    const TDataModel& Model = Results.Model();
    TBaseCrossSection Cut(Model, 0, Line);
    const TSoilCut& Soil = Cut.BuildCrossSectionList();
    TDistanceCurve Curve{.ShownSide = Soil.ShownSide};
    if (Soil.Count() == 0)
        return Curve;
    const std::vector<double> Values =
        Cut.Query(Results, Quantity.Quantity, OptionsOf(Quantity)).Values(Soil);
    const TSvkPoint Along = Line.P2 - Line.P1;
    const auto DistanceOf = [&](int Point) {
        return TSvkPoint::InProd(Soil.Coords[Point] - Line.P1, Along) / Along.GetLength();
    };
    for (const TCutPiece& Piece : Soil.Pieces) {
        if (!Curve.Distances.empty() &&
            DistanceOf(Piece.FirstPoint) > Curve.Distances.back() + ToleranceOf(Model))
            AddPoint(Curve, Curve.Distances.back(), NAN); // no soil in between
        const TExtendedContourType Shown{Quantity.Quantity, Quantity.Parameter};
        const TCluster& Cluster = Model.Clusters[Model.Mesh.ClusterOf(Piece.Element)];
        const bool IsPresent = Results.IsContourTypePresent(Quantity.Quantity);
        const bool HasValues = IsPresent && !DoSkipResultDisplay(Model, Shown, Cluster);
        Curve.HidesMaterial |= IsPresent && IsHiddenByUser(Model, Shown, Cluster);
        for (int Point = Piece.FirstPoint; Point < Piece.FirstPoint + Piece.PointCount; ++Point)
            AddPoint(Curve, DistanceOf(Point), HasValues ? Values[Point] : NAN);
    }
    return Curve;
}

std::vector<TDistanceCurve> CurvesAlongStructures(const TResultData& Results,
                                                  const TDistanceQuantity& Quantity,
                                                  std::span<const int> Structures)
{
    const TDataModel& Model = Results.Model();
    const std::set Wanted = NumbersIn(Model, Structures);
    const TResultQuery Query(Results, Quantity.Quantity, OptionsOf(Quantity));
    TChains Chains;
    Model.Structures.ForEach([&](const TStructure& Structure) {
        if (!Wanted.contains({Structure.StructureType(), Structure.ID}) || Structure.NodeCount == 0)
            return;
        // An inactive element keeps its place, so that a distance means the same in every step.
        TPiece& Piece = Chains[{Structure.StructureType(), Structure.ChainNo}].emplace_back();
        for (int Local = 0; Local < Structure.NodeCount; ++Local)
            Piece.push_back({Model.Mesh.Coords()[Structure.Nodes[Local]],
                             Model.Structures.IsEnabled(Structure)
                                 ? Query.Value(TResultEntity::StructureNode(Structure.GlobalID, Local))
                                 : NAN});
    });
    return CurvesOf(std::move(Chains), Results, Quantity.Quantity);
}

std::vector<TDistanceCurve> CurvesAlongCutStructures(const TResultData& Results,
                                                     const TDistanceQuantity& Quantity,
                                                     std::span<const int> Structures,
                                                     const TCrossSectionPoints& Points)
{
    const TDataModel& Model = Results.Model();
    const std::set Wanted = NumbersIn(Model, Structures);
    TBaseCrossSection Cut(Model, 0, Points, csdmStructure);
    const TCutQuery Query = Cut.Query(Results, Quantity.Quantity, OptionsOf(Quantity));
    TChains Chains;
    const auto IsWanted = [&](const TStructure& Structure) {
        return Wanted.contains({Structure.StructureType(), Structure.ID});
    };
    for (const TCrossSectionStructure& Part : Cut.BuildStructureList(Model.Structures, IsWanted)) {
        const TStructure& Structure = *Model.Structures.Find(Part.Structure);
        TPiece& Piece = Chains[{Structure.StructureType(), Structure.ChainNo}].emplace_back();
        for (int Index = 0; Index < Part.NrPoints(); ++Index)
            Piece.push_back({Part.GetPoint(Index).Coord, Query.Value(Part.GetPoint(Index))});
    }
    return CurvesOf(std::move(Chains), Results, Quantity.Quantity);
}
