/*
 * Cuts the soil and structures of a model along a plane or line, or along a stack of parallel
 * layers, and computes result values at the points of the soil cut. FPoints is the source of
 * everything: Frame derives the geometry from it, Layers shifts that frame, and the build methods
 * cut along those layers. The soil list is cached under FSoilKey and counted by FRevision, while
 * the structure list is cut anew on each call. Setters and Move touch only the points, so lists
 * read without a new build still belong to the old position.
 */
#include "crosssections/CrossSection.h"

#include "core/tasks/Tasks.h"
#include "core/text/Xml.h"
#include "crosssections/geometry/StraightElement.h"
#include "results/NodeSmoothing.h"

#include <algorithm>

namespace {

constexpr std::int64_t ElementsPerRange = 20000;

std::vector<std::uint64_t> ActiveElementsOf(const TMesh& Mesh)
{
    const std::int64_t Count = Mesh.ElementCount();
    // One bit per element, rounded up to whole words: element 70 is bit 6 of word 1. The work is
    // divided by words, not elements, so that no two ranges write to the same word.
    std::vector<std::uint64_t> Words((Count + 63) / 64);
    ParallelFor(
        std::ssize(Words),
        [&](std::int64_t First, std::int64_t End) {
            for (std::int64_t Element = 64 * First; Element < std::min(64 * End, Count); ++Element)
                Words[Element / 64] |= std::uint64_t(Mesh.IsActive(int(Element))) << Element % 64;
        },
        ElementsPerRange / 64);
    return Words;
}

// The least and greatest distance of the active soil from the cut; nothing without active soil.
std::optional<std::pair<double, double>> ExtentOfSoil(const TMesh& Mesh, const TCutFrame& Frame)
{
    // Distance is linear along straight edges, so the extremes lie at corners and the remaining
    // nodes of each element are skipped.
    const std::size_t CornerCount = TStraightElement::ShapeOf(Mesh.ElementType()).NodeIndices.Count();
    const auto Coords = Mesh.UpdatedCoords();
    double Min = INFINITY, Max = -INFINITY;
    std::mutex Lock;
    ParallelFor(
        Mesh.ElementCount(),
        [&](std::int64_t First, std::int64_t End) {
            double Low = INFINITY, High = -INFINITY;
            for (int Element = int(First); Element < End; ++Element)
                if (Mesh.IsActive(Element))
                    for (const int Node : Mesh.ElementNodes(Element).first(CornerCount))
                        if (const double Distance = Frame.DistanceTo(Coords[Node]); std::isfinite(Distance)) {
                            Low = std::min(Low, Distance);
                            High = std::max(High, Distance);
                        }
            // Each range gathers its own extremes and takes the lock just once, to merge them.
            const std::lock_guard Guard(Lock);
            Min = std::min(Min, Low);
            Max = std::max(Max, High);
        },
        ElementsPerRange);
    // Min is still above Max if no active corner with a finite distance was met.
    return Min <= Max ? std::optional(std::pair(Min, Max)) : std::nullopt;
}

void Shift(TCrossSectionPoints& Points, const TSvkPoint& Distance)
{
    // P2 of a horizontal cut, and P3 of any type but cstFree, keep their values.
    Points.P1 += Distance;
    if (Points.CSType != cstHorizontal)
        Points.P2 += Distance;
    if (Points.CSType == cstFree)
        Points.P3 += Distance;
}

} // namespace

TBaseCrossSection::TBaseCrossSection(const TDataModel& Model, int Number, const TCrossSectionPoints& Points,
                                     TCSDataMode Mode)
    : FModel(Model), FCrossSectionNumber(Number), FPoints(Points), FMode(Mode)
{
}

std::unique_ptr<TBaseCrossSection> TBaseCrossSection::CreateFromCSPoints(const TDataModel& Model, int Number,
                                                                         const TCrossSectionPoints& Points,
                                                                         TCSDataMode Mode)
{
    return std::make_unique<TBaseCrossSection>(Model, Number, Points, Mode);
}

// --- For the document that owns it

void TBaseCrossSection::Assign(const TBaseCrossSection& Source)
{
    // The mode and the lists already built stay. The next BuildCrossSectionList notices different
    // points through its key.
    FCrossSectionNumber = Source.FCrossSectionNumber;
    FPoints = Source.FPoints;
}

void TBaseCrossSection::SaveToXML(QXmlStreamWriter& Writer) const
{
    WriteXmlInteger(Writer, "CSNumber", FCrossSectionNumber);
    SaveCrossSectionPointsToXML(FPoints, Writer);
}

void TBaseCrossSection::LoadFromXML(const TXmlNode& Root)
{
    // A missing number, or one outside 0 to 4095, becomes 0.
    FCrossSectionNumber = Root.Integer(u"CSNumber", 0, 0, 0xFFF);
    FPoints = LoadCrossSectionPointsFromXML(Root, FModel.GenInfo).value_or(FPoints);
}

// --- Where it lies

std::vector<std::vector<TSvkPoint>> TBaseCrossSection::Outlines() const
{
    std::vector<std::vector<TSvkPoint>> Result;
    for (const TCutFrame& Layer : Layers())
        Result.push_back(Layer.Outline(FModel.Mesh.Bounds()));
    return Result;
}

void TBaseCrossSection::Move(double Distance)
{
    // Without a frame the normal is 0, so the points stay where they are.
    if (std::isfinite(Distance))
        Shift(FPoints, Distance * Normal());
}

TCutBorders TBaseCrossSection::GetBorders() const
{
    const auto Cut = Frame();
    if (!Cut)
        return {};
    // The extent is relative to the cut, and adding Gamma makes it a position along the normal:
    // with Gamma 5 and an extent of -3 to 7, the borders are 2 and 12.
    const auto [Min, Max] = ExtentOfSoil(FModel.Mesh, *Cut).value_or(std::pair(0.0, 0.0));
    return {Cut->Gamma() + Min, Cut->Gamma() + Max, Cut->Gamma()};
}

std::vector<TCutFrame> TBaseCrossSection::Layers() const
{
    const auto Cut = Frame();
    if (!Cut)
        return {};
    const auto Extent = MultiLayer() ? ExtentOfSoil(FModel.Mesh, *Cut) : std::nullopt;
    if (!Extent)
        return {*Cut};
    const auto [Min, Max] = *Extent;
    // Limits the number of layers: for an extent of -3 to 7, a distance of 0.1 is raised to 10 /
    // 20 = 0.5. fmax also passes over a distance that is NaN.
    const double Distance = std::fmax(LayerDistance(), (Max - Min) / MaxSlices);
    if (!std::isfinite(Distance) || Distance <= Cut->Tolerance)
        return {*Cut};

    std::vector<TCutFrame> Result;
    // The first whole multiple inside the extent, counted from the cut itself. With -3 to 7 and a
    // distance of 2, First is -1 and the layers lie at -2, 0, 2, 4 and 6. The tolerance keeps a
    // layer that falls on a border despite rounding. The loop allows MaxSlices + 1 layers, because
    // 20 intervals have 21 ends.
    const double First = std::ceil((Min - Cut->Tolerance) / Distance);
    for (int Layer = 0; Layer <= MaxSlices && (First + Layer) * Distance <= Max + Cut->Tolerance; ++Layer)
        Result.push_back(Cut->Shifted((First + Layer) * Distance));
    return Result;
}

std::vector<TCrossSectionPoints> TBaseCrossSection::PointsOfLayers() const
{
    if (!MultiLayer())
        return {FPoints};
    const double Own = Gamma();
    std::vector<TCrossSectionPoints> Result;
    for (const TCutFrame& Layer : Layers()) {
        TCrossSectionPoints& Points = Result.emplace_back(FPoints);
        // Each result is a single cut; with the layers left on, it would be split into layers
        // again.
        Points.Layers = {};
        Shift(Points, (Layer.Gamma() - Own) * Layer.Normal);
    }
    return Result;
}

// --- What it cuts

const TSoilCut& TBaseCrossSection::BuildCrossSectionList()
{
    // The step counts only while the mesh has updated coordinates. Otherwise -1 stands for every
    // step, and changing the step alone does not cut the soil again.
    TSoilKey Key{FPoints,
                 ActiveElementsOf(FModel.Mesh),
                 {},
                 FModel.Mesh.HasUpdatedCoords() ? FModel.LoadedStep.Step : -1};
    for (const TCluster& Cluster : FModel.Clusters)
        Key.Soils.push_back(ContinuityKey(Cluster));
    if (Key != FSoilKey) {
        // The key is stored after the cut has succeeded. If CutSoil throws, the old key remains
        // and the next call tries again.
        FSoilCut = CutSoil(FModel, Layers());
        FSoilKey = std::move(Key);
        ++FRevision;
    }
    return FSoilCut;
}

const TCrossSectionStructureList& TBaseCrossSection::BuildStructureList(const TStructureList& Structures,
                                                                        const TIsStructureWanted& IsWanted)
{
    // No key guards this list, since the structures and the filter come from the caller: every
    // call cuts again.
    return FCSStructureList = CutStructures(Structures, FModel.Mesh, Layers(), IsWanted);
}

void TBaseCrossSection::Build()
{
    // csdmBoth passes both tests.
    if (FMode != csdmStructure)
        BuildCrossSectionList();
    if (FMode != csdmSoil)
        BuildStructureList(FModel.Structures);
}

// --- Values

TCutQuery TBaseCrossSection::Query(const TResultData& Results, TContourType Quantity,
                                   const TQueryOptions& Options) const
{
    Q_ASSERT(&Results.Model() == &FModel);
    // Points that define no cut give a default frame here, not an error.
    return {Results, Frame().value_or(TCutFrame()), Quantity, Options};
}

TCutValues TBaseCrossSection::CalculateValuesForCrossSectionSoilElemList(const TResultData& Results,
                                                                         const TCutQuantities& Quantities)
{
    // Brings the list up to date first, so that the values match the present points, active soil
    // and materials.
    const TSoilCut& Soil = BuildCrossSectionList();
    const auto ValuesOf = [&](TContourType Quantity) {
        return Quantity == ctNone ? std::vector<double>()
                                  : Query(Results, Quantity, Quantities.Options).Values(Soil);
    };
    constexpr double TSvkPoint::*Axes[] = {&TSvkPoint::X, &TSvkPoint::Y, &TSvkPoint::Z};
    TCutValues Values;
    for (int Index = 0; Index < 3; ++Index) {
        Values.Scalars[Index] = ValuesOf(Quantities.Scalars[Index]);
        const std::vector<double> Component = ValuesOf(Quantities.VectorComponents[Index]);
        // Taking the larger size keeps an unwanted, empty component from discarding those already
        // stored. Its coordinate stays 0.
        Values.Vectors.resize(std::max(Values.Vectors.size(), Component.size()));
        for (std::size_t Point = 0; Point < Component.size(); ++Point)
            Values.Vectors[Point].*Axes[Index] = Component[Point];
    }
    return Values;
}
