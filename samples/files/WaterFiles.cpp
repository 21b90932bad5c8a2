/*
 * Turns the water conditions of a sample into named blocks: boundaries, wells, drains, water
 * levels, pore pressures and the load of open water. WriteWaterFile creates the writer for a
 * phase, lets the block methods fill it one after another, and commits it last. The block methods
 * are const and take their data from the model, the mesh and the structures. Is3D and
 * HasOlderBlocks decide which blocks are written and how they are laid out. Node numbers in the
 * blocks count from 1, while the mesh's own arrays count from 0.
 */
#include "samples/files/SampleFiles.h"

#include <numeric>
#include <set>

void TSampleFiles::WriteBoundaries(TBlockWriter& Writer) const
{
    if (Is3D()) {
        // Node, kind and two values that nobody reads. At a corner the first boundary holds.
        std::vector<int> Records;
        // Z is dropped before the distance is measured, so a boundary drawn as a line in the X-Y
        // plane holds over the whole breadth of a 3D mesh.
        const auto BoundaryAt = [&](const TSvkPoint& P) {
            return std::ranges::find_if(Model.Boundaries, [&](const TDrawnBoundary& Boundary) {
                return IsSame(TMeshLine{Boundary.From, Boundary.To}.DistanceTo({P.X, P.Y, 0}), 0);
            });
        };
        // FindNodes yields indices from 0, but Coord and the block take numbers from 1, hence + 1
        // in both places.
        for (const int Node :
             Mesh.FindNodes([&](const TSvkPoint& P) { return BoundaryAt(P) != Model.Boundaries.end(); }))
            Append(Records,
                   std::array{Node + 1, int(BoundaryAt(Model.Local(Mesh.Coord(Node + 1)))->Condition), 0, 0});
        Writer.Write("GWFBC__", Records);
        return;
    }
    // The nodes of all chains, and per chain a record that starts with their count.
    constexpr std::tuple<const char*, const char*, std::size_t> Blocks[] = {{"BCSEEPC", "BCSEEPI", 3},
                                                                            {"BCCLOSC", "BCCLOSI", 1},
                                                                            {"BCHEADC", "BCHEADI", 3},
                                                                            {"BCINFIC", "BCINFII", 4}};
    // The index of a block doubles as the value of its condition, so the rows of Blocks must keep
    // the order of the enumerators. A condition above Infiltration is capped to it and shares the
    // last block.
    for (int Block = 0; Block < std::ssize(Blocks); ++Block) {
        const auto& [NodesName, RecordsName, RecordSize] = Blocks[Block];
        std::vector<int> Nodes, Records;
        for (const TDrawnBoundary& Boundary : Model.Boundaries)
            if (std::min(Boundary.Condition, TDrawnBoundary::Infiltration) == Block) {
                // The record is built with four values and cut to the size the block takes: a
                // chain of 5 nodes that is no flux gives 5, 0, 0 in BCSEEPI and just 5 in BCCLOSI.
                const std::vector<int> Chain = Mesh.NumbersAlong({Boundary.From, Boundary.To}, true);
                const std::array Record{int(Chain.size()), int(Boundary.Condition == TDrawnBoundary::Flux), 0,
                                        0};
                Append(Nodes, Chain);
                Append(Records, std::span(Record).first(RecordSize));
            }
        if (!Nodes.empty()) {
            Writer.Write(NodesName, Nodes);
            Writer.Write(RecordsName, Records);
        }
    }
}

// Water that stands in the excavation presses on the soil that remains.
void TSampleFiles::WriteWaterLoads(TBlockWriter& Writer, const TClosedForm& Exact, bool IsStepFile) const
{
    const TSampleParts& Parts = Exact.Phase().Parts;
    if (!Parts.Has(spWater))
        return;
    // At the edge of the mesh a side has no element, which shows as a negative index. That test
    // must come first, because ClusterOf needs a real element.
    const auto Exists = [&](const TSampleMesh::TSide& Side) {
        return Side.Element >= 0 && Model.Clusters[Mesh.Mesh().ClusterOf(Side.Element)].Exists(Parts);
    };
    // Pore pressure is negative in compression. The minimum drops suction and the minus makes the
    // load positive: -20 gives 20, and 5 gives 0.
    const auto PressureAt = [&](int Number) {
        return -std::min(0., Exact.SteadyPorePressureWithSuction(Mesh.Coord(Number)));
    };
    const double Floor = Exact.Phase().Ground.Right;
    std::vector<int> Nodes;
    std::vector<double> Values;
    int Count = 0;
    for (TSampleMesh::TSide Side :
         Mesh.FindSides([&](const TSvkPoint& P) { return IsSame(P.Y, Floor) || Mesh.IsOnWall(P); })) {
        // Equal answers mean soil on both sides or on neither, so there is no face for water to
        // press on.
        if (Exists(Side) == Exists(Mesh.Across(Side)))
            continue;
        // From here on Side belongs to the soil that remains. Its node order depends on that, and
        // with it the direction in which the load acts.
        if (!Exists(Side))
            Side = Mesh.Across(Side);
        std::vector<int> Numbers = Mesh.NumbersOf(Side, true);
        // One node under pressure is enough to keep a side, so a side at the waterline can carry
        // zeros beside real values.
        if (std::ranges::none_of(Numbers, [&](int Number) { return PressureAt(Number) > 1e-6; }))
            continue;
        ++Count;
        if (Is3D()) {
            // The faces of soil elements turn about their inward normal, water loads about the outward one.
            const TSvkPoint Inwards = TSvkPoint::UitProd(Mesh.Coord(Numbers[1]) - Mesh.Coord(Numbers[0]),
                                                         Mesh.Coord(Numbers[2]) - Mesh.Coord(Numbers[0]));
            // Inwards has been taken from the first three nodes before this reordering. The
            // reversal leaves the first node in place and turns the rest round: 1, 2, 3 becomes 1,
            // 3, 2. Values are added after it, so that they follow the final node order.
            Numbers = AroundFace(Numbers);
            std::reverse(Numbers.begin() + 1, Numbers.end());
            for (const int Number : Numbers)
                Append(Values, Components(PressureAt(Number) * Inwards));
        } else {
            std::ranges::reverse(Numbers); // pressure acts to the right of a side
            std::ranges::transform(Numbers, std::back_inserter(Values), PressureAt);
        }
        Append(Nodes, Numbers);
    }

    if (Is3D()) {
        // Two faces give -2, then their nodes, then 0. FSEWPRS has three components for each of
        // those nodes, in the same order.
        Nodes.insert(Nodes.begin(), -Count);
        Nodes.push_back(0); // no quadrilaterals
        Writer.Write("FSEWPRC", Nodes);
        Writer.Write("FSEWPRS", Values);
        return;
    }
    if (!IsStepFile) {
        // Here the numbers of the chains come first.
        std::vector<int> Chains(Count);
        std::iota(Chains.begin(), Chains.end(), 1);
        Chains.push_back(-1);
        Nodes.insert(Nodes.begin(), Chains.begin(), Chains.end());
    }
    Writer.Write(IsStepFile ? "BOUNDWP" : "PRBNDWP", Nodes);
    Writer.Write(IsStepFile ? "BOUNDWP" : "PRBNDWP", Values);
}

void TSampleFiles::WriteDischarges(TBlockWriter& Writer, const TSampleParts& Parts) const
{
    // Has counts as 0 or 1 here, so a line outside the phase keeps its row with discharge 0. In
    // older 2D blocks FlowLinesOf has already removed such lines, and the block is shorter.
    for (const auto& [Type, Name] : {std::pair{fsWell, "WLL_DIS"},
                                     {fsDrain, Is3D() ? "DRAINLD" : "DRN_DIS"},
                                     {fsSurfaceDrain, "DRAINSD"}})
        if (const auto Chains = FlowLinesOf(Type, &Parts); !Chains.empty())
            Writer.Write(Name, Tabulate(Chains, [&](const TChain* Chain) {
                             return Parts.Has(Chain->Drawn->Part) * Chain->Drawn->Discharge;
                         }));
}

std::vector<const TSampleFiles::TChain*> TSampleFiles::FlowLinesOf(TStructureType Type,
                                                                   const TSampleParts* Parts) const
{
    // Null Parts means all lines, whatever the phase. Callers that pass the same Parts get the
    // same lines in the same order, which keeps the rows of separate blocks in step.
    std::vector<const TChain*> Result = Structures.ChainsOf(Type);
    if (HasOlderBlocks && !Is3D() && Parts)
        std::erase_if(Result, [&](const TChain* Chain) { return !Parts->Has(Chain->Drawn->Part); });
    return Result;
}

// Per line the number of its nodes; then the nodes of all lines.
void TSampleFiles::WriteOlderFlowLines(TBlockWriter& Writer, const TSampleParts* Parts) const
{
    // Without Parts only counts and nodes are written, for all lines; the values need a phase.
    for (const auto& [Type, CountsName, NodesName, ValuesName] :
         {std::tuple{fsWell, "BCWELLI", "BCWELLC", "BCWELLD"}, {fsDrain, "BCDRAII", "BCDRAIC", "BCDRAIH"}}) {
        std::vector<int> Counts, Nodes;
        std::vector<double> Values;
        for (const TChain* Chain : FlowLinesOf(Type, Parts)) {
            const std::vector<int> Line = Mesh.NumbersAlong({Chain->Drawn->From, Chain->Drawn->To}, true);
            Counts.push_back(int(Line.size()));
            Append(Nodes, Line);
            // A well takes two values, discharge and then head, but a drain only its head. One
            // well and one drain therefore give value blocks of 2 and 1 numbers.
            if (Type == fsWell)
                Values.push_back(Chain->Drawn->Discharge);
            Values.push_back(Chain->Drawn->Head);
        }
        if (Counts.empty())
            continue;
        Writer.Write(CountsName, Counts);
        Writer.Write(NodesName, Nodes);
        if (Parts)
            Writer.Write(ValuesName, Values);
    }
}

void TSampleFiles::WriteWellsAndDrains(TBlockWriter& Writer, const TSampleParts& Parts) const
{
    // The lists below are not filtered by phase. A line that is absent keeps its row and its head,
    // and is turned off by a 0 in its discharge or its switch.
    const auto IsOn = [&](const TChain* Chain) { return int(Parts.Has(Chain->Drawn->Part)); };
    // A well without discharge is switched off.
    if (const auto Wells = Structures.ChainsOf(fsWell); !Wells.empty())
        Writer.Write("WELLSPR", Tabulate(Wells, [&](const TChain* Well) {
                         return std::array{IsOn(Well) * Well->Drawn->Discharge, Well->Drawn->Head};
                     }));
    for (const auto& [Type, Heads, Switches] :
         {std::tuple{fsDrain, "DRAINLH", "DRAINLA"}, {fsSurfaceDrain, "DRAINSH", "DRAINSA"}})
        if (const auto Drains = Structures.ChainsOf(Type); !Drains.empty()) {
            Writer.Write(Heads, Tabulate(Drains, [](const TChain* Drain) { return Drain->Drawn->Head; }));
            Writer.Write(Switches, Tabulate(Drains, IsOn));
        }
}

std::vector<int> TSampleFiles::ClosedNodes() const
{
    // Chains are joined end to end, so a node where two closed boundaries meet is listed once for
    // each.
    std::vector<int> Result;
    for (const TDrawnBoundary& Boundary : Model.Boundaries)
        if (Boundary.Condition == TDrawnBoundary::Closed)
            Append(Result, Mesh.NumbersAlong({Boundary.From, Boundary.To}, true));
    return Result;
}

std::vector<int> TSampleFiles::SidesAlong(const TMeshLine& Line) const
{
    std::vector<int> Result;
    const std::vector<int> Nodes = Mesh.NumbersAlong(Line, true);
    const std::size_t PerSide = Mesh.NodesPerLine();
    // Neighbouring sides share their end node, so the window moves on by one node less than its
    // size: with 3 nodes per side, 5 nodes give 0-1-2 and 2-3-4. PerSide must be at least 2, or
    // the loop would not advance.
    for (std::size_t First = 0; First + PerSide <= Nodes.size(); First += PerSide - 1)
        Append(Result, std::span(Nodes).subspan(First, PerSide));
    return Result;
}

void TSampleFiles::WriteWaterLevel(TBlockWriter& Writer, const TSampleLevel& Level) const
{
    std::vector<double> Points;
    // The set sorts the break points and removes doubles: From at 0 and To at 24 leave 0, 24 and
    // the width, so three points.
    for (const double X : std::set{0., Level.From, Level.To, TSampleModel::Width})
        Points.insert(Points.end(), {X, Level.At(X)});
    if (HasOlderBlocks && !IsFlowProgram) {
        // A line, and none for single clusters: a flag and a number of points for each.
        std::vector<int> Counts(1 + 2 * Model.Clusters.size());
        Counts[0] = int(Points.size()) / 2;
        Writer.Write("PHREAT_", Counts);
        Writer.Write("PHREAT_", Points);
        return;
    }
    // The ends of its segments.
    std::vector<double> Segments;
    // Three points are 6 numbers and give segments at 0 and 2, with the middle point written
    // twice. A start at 4 would need 8 numbers and ends the loop.
    for (std::size_t Pos = 0; Pos + 4 <= Points.size(); Pos += 2)
        Append(Segments, std::span(Points).subspan(Pos, 4));
    Writer.Write("PHREATF", Segments);
}

void TSampleFiles::WriteNodePressures(TBlockWriter& Writer, const TClosedForm& Exact) const
{
    Writer.Write("NODPRES", Tabulate(Mesh.NodeCount(), toByPlace, [&](std::int64_t Position) {
                     return Exact.SteadyPorePressureWithSuction(Mesh.Coord(int(Position) + 1));
                 }));
}

void TSampleFiles::WriteWaterFile(const TSamplePhase& Phase) const
{
    const TClosedForm Exact(Model, Phase.LastStep);
    TBlockWriter Writer = Create(PhaseExtension('W', Phase), &Phase);
    WriteBoundaries(Writer);
    if (Mesh.HasStructures())
        WriteWaterLoads(Writer, Exact, false);

    // The older layout exists for 2D only; a 3D mesh takes the other branch even when
    // HasOlderBlocks is set.
    if (HasOlderBlocks && !Is3D()) {
        WriteOlderFlowLines(Writer, &Phase.Parts);
        Writer.Write("GWRANDV", ClosedNodes());
    } else
        WriteWellsAndDrains(Writer, Phase.Parts);

    // The pressures are for previews of the phase, which have no step.
    if (Is3D()) {
        const int PerElement = Mesh.Mesh().ElementType().NrNodes;
        Writer.Write("CLUSDRY", std::vector<int>(Model.Clusters.size()));
        Writer.Write(
            "FSWPRES",
            Tabulate(std::ssize(Mesh.Elements()) * PerElement, toByPlace, [&](std::int64_t Position) {
                // Pressures go element by element, so a node is repeated for each element that has
                // it. With 10 nodes per element, position 23 is node 3 of the element at index 2.
                // ElementNodes indexes Coords directly, without the + 1 that Coord needs.
                const int Element = Mesh.Elements()[Position / PerElement];
                const int Node = Mesh.Mesh().ElementNodes(Element)[Position % PerElement];
                return Exact.SteadyPorePressureWithSuction(Mesh.Mesh().Coords()[Node]);
            }));
    } else {
        WriteWaterLevel(Writer, Phase.Water);
        Writer.Write("ELEMDRY", std::vector<int>(Mesh.Elements().size(), 1));
        WriteNodePressures(Writer, Exact);
        if (Phase.CalcType == TSamplePhase::Consolidation)
            Writer.Write("CLSCONS", ClosedNodes());
    }
    Writer.Commit();
}
