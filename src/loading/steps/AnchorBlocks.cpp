#include "loading/steps/StepFiles.h"

#include <algorithm>
#include <cmath>

// Anchors and point supports: their prestress, and the forces that are more than a copy of a block.

namespace {

// --- 2D

// The step may join an anchor to other nodes than the mesh file does.
void ReadAnchorNodes(const TStepReading& R)
{
    const TMesh& Mesh = R.Model.Mesh;
    const auto Anchors = R.Model.Structures.Items(fsNodeToNodeAnchor);
    const auto Numbers = R.Files.XXX.Records<std::int32_t>("NODANCH", Anchors.size(), 2);
    for (std::size_t Index = 0; 2 * Index < Numbers.size(); ++Index) {
        TStructure& Anchor = Anchors[Index];
        for (int End = 0; End < 2; ++End)
            if (const int Node = Mesh.FindNode(Numbers[2 * Index + End]); Node >= 0)
                Anchor.Nodes[End] = Node;
        Anchor.FirstChainNode = Anchor.FirstNode();
        Anchor.LastChainNode = Anchor.LastNode();
        Anchor.InitializeGeometry(Mesh);
    }
}

// The file has the force at the first end: all X, then all Y, then the same for the second end. Tension is
// positive; an anchor without length has no direction, and NaN as its force.
void ReadAnchorForces2D(const TStepReading& R)
{
    TStructureKind& Anchors = R.Model.Structures.Kind(fsNodeToNodeAnchor);
    const std::size_t Count = Anchors.Items.size();
    const auto Values = R.Files.XXX.Records<double>("LINEFOR", Count, 4);
    const auto Coords = R.Model.Mesh.Coords();
    for (std::size_t Index = 0; Index < Count && !Values.empty(); ++Index) {
        const TStructure& Anchor = Anchors.Items[Index];
        const TSvkPoint Along = Coords[Anchor.LastNode()] - Coords[Anchor.FirstNode()];
        const double Force =
            -(Along.X * Values[Index] + Along.Y * Values[Count + Index]) / std::hypot(Along.X, Along.Y);
        std::ranges::fill(Anchors.Forces.Edit(ffN).subspan(Anchor.FirstForces, Anchor.NodeCount), Force);
    }
}

// A flag and a force per anchor, the fixed-end anchors first.
void ReadPrestress2D(const TStepReading& R)
{
    TStructureList& Structures = R.Model.Structures;
    const auto Flags = R.Files.LXX.Values<std::int32_t>("PRESTRE");
    const auto Forces = R.Files.LXX.Values<double>("PRESTRE");
    if (Flags.empty() || Forces.empty())
        return;
    if (Flags.size() != Forces.size() ||
        std::ssize(Flags) != Structures.Count(fsFixedAnchor) + Structures.Count(fsNodeToNodeAnchor))
        R.Files.LXX.ThrowWrongSize("LXX.PRESTRE_(I/R)");
    std::size_t Pos = 0;
    for (const TStructureType Type : {fsFixedAnchor, fsNodeToNodeAnchor})
        for (TStructure& Anchor : Structures.Items(Type)) {
            Anchor.PreStress = Flags[Pos] != 0 ? Forces[Pos] : 0;
            ++Pos;
        }
}

// --- 3D

void ReadPointSupports(const TStepReading& R)
{
    const TKernelFile &StepFile = R.Files.XXX, &PhaseFile = R.Files.LXX;
    if (!PhaseFile.IsPresent())
        return;
    TStructureKind& Supports = R.Model.Structures.Kind(fsPointSupport);
    const std::size_t Count = Supports.Items.size();
    const auto Switches = (StepFile.IsPresent() ? StepFile : PhaseFile)
                              .Records<std::int32_t>("FSSUP1S", Count, 1, "XXX.FSSUP1SI");
    if (Switches.empty())
        return;
    const auto Forces = StepFile.Records<double>("FSSUP1F", Count, 1);
    const auto Directions = PhaseFile.Records<double>("SPRIDIR", Count, 3, "XXX.SPRIDIRR");
    const auto Anchors = PhaseFile.Records<double>("FIXANCH", Count, 2, "XXX.FIXANCHR");
    for (std::size_t Index = 0; Index < Count; ++Index) {
        TStructure& Support = Supports.Items[Index];
        Support.Enabled = Switches[Index] >= 1; // unlike other structures, not with material 0
        if (!Forces.empty())
            Support.Get<TPointSupportFacts>().PSForce = Forces[Index];
        if (!Directions.empty()) {
            const TSvkPoint Direction{Directions[3 * Index], Directions[3 * Index + 1],
                                      Directions[3 * Index + 2]};
            Supports.Forces.SetVector(Support.FirstForces, ffExternalForce,
                                      (Forces.empty() ? 1 : Forces[Index]) * Direction);
        }
        if (!Anchors.empty())
            Support.AnchorLength = Anchors[2 * Index + 1];
    }
}

// A flag and the force per element.
void ReadPrestress3D(const TStepReading& R, const char* Name, TStructureType Type)
{
    const auto Items = R.Model.Structures.Items(Type);
    R.Files.LXX.Check({{Name, btDouble, TBlockRule::MayBeEmpty, TBlockRule::Exactly, 2 * std::ssize(Items)}});
    const auto Values = R.Files.LXX.Values<double>(Name);
    for (std::size_t Item = 0; 2 * Item < Values.size(); ++Item)
        Items[Item].PreStress = Values[2 * Item] > 0 ? Values[2 * Item + 1] : 0;
}

} // namespace

void ReadAnchors(const TStepReading& R)
{
    if (R.Is3D()) {
        ReadPointSupports(R);
        ReadPrestress3D(R, "PRSTRFE", fsPointSupport);
        ReadPrestress3D(R, "PRSTRNN", fsNodeToNodeAnchor);
    } else {
        ReadAnchorNodes(R);
        ReadAnchorForces2D(R);
        ReadPrestress2D(R);
    }
}
