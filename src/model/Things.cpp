#include "model/Things.h"

#include "model/DataModel.h"

#include <map>

namespace {

// Shares of the size of a thing. Another mesh follows curves a little differently, and the parts of an
// interface reach less far into its soil.
constexpr double SameExtent = 0.005, IntoSoil = 0.04, SameWholeInterface = 0.06;

TBox BoxOf(std::span<const TStructure* const> Chain, const TMesh& Mesh,
           const std::function<int(int Node)>& ElementAt)
{
    TBox Box;
    for (const TStructure* Structure : Chain)
        for (const int Node : std::span(Structure->Nodes).first(Structure->NodeCount))
            Box.ExpandToContain(Mesh.Coords()[Node]);
    if (Chain[0]->StructureType() != fsInterface)
        return Box;
    const double Depth = IntoSoil * Box.Diagonal();
    // Both sides share their ends, which lie in the soil of the element's other nodes.
    const auto IntoSoilOf = [&](const TStructure& Interface) {
        for (int Local = 0; Local < Interface.NodeCount; ++Local) {
            const int Node = Interface.Nodes[Local];
            const int Element = Interface.NodeW(Local) == Node ? -1 : ElementAt(Node);
            if (Element >= 0)
                return TSvkPoint::InProd(Mesh.Element(Element).CenterPoint() - Mesh.Coords()[Node],
                                         Interface.NormalAtNode(Mesh, Node)) > 0
                           ? Depth
                           : -Depth;
        }
        return 0.;
    };
    for (const TStructure* Interface : Chain) {
        const double Into = IntoSoilOf(*Interface);
        for (const int Node : std::span(Interface->Nodes).first(Interface->NodeCount))
            Box.ExpandToContain(Mesh.Coords()[Node] + Into * Interface->NormalAtNode(Mesh, Node));
    }
    return Box;
}

bool IsWithinBy(const TBox& Inner, const TBox& Outer, const TSvkPoint& Tolerance)
{
    const TBox Around{Outer.Min - Tolerance, Outer.Max + Tolerance};
    return Around.Contains(Inner.Min) && Around.Contains(Inner.Max);
}

} // namespace

TThings::TThings(const TDataModel& Model, TStructureType Kind, const std::function<int(int Node)>& ElementAt)
    : FKind(Kind), FSamePlace(1e-6 * Model.Mesh.Bounds().Diagonal()) // coordinates in files have few digits
{
    const TMesh& Mesh = Model.Mesh;
    if (Kind == fsSoil) {
        std::vector<TBox> Boxes;
        for (int Element = 0; Element < Mesh.ElementCount(); ++Element) {
            const std::size_t Cluster = Mesh.ClusterOf(Element);
            Boxes.resize(std::max(Boxes.size(), Cluster + 1));
            for (const int Node : Mesh.ElementNodes(Element))
                Boxes[Cluster].ExpandToContain(Mesh.Coords()[Node]);
        }
        for (int Cluster = 0; Cluster < std::ssize(Boxes); ++Cluster)
            if (!Boxes[Cluster].IsEmpty())
                FAll.push_back({.Number = Cluster, .Identity = {.Box = Boxes[Cluster]}});
    } else {
        std::map<int, std::vector<const TStructure*>> Chains;
        for (const TStructure& Structure : Model.Structures.Items(Kind))
            Chains[Structure.ChainNo].push_back(&Structure);
        for (auto& [Number, Elements] : Chains) {
            const TBox Box = BoxOf(Elements, Mesh, ElementAt);
            FAll.push_back({Number, {.Box = Box}, std::move(Elements)});
        }
    }
    for (int Index = 0; Index < std::ssize(FAll); ++Index) {
        FByX.push_back(Index);
        if (const auto Name = Model.Names.find({Kind, FAll[Index].Number}); Name != Model.Names.end()) {
            FAll[Index].Identity.Name = Name->second;
            FByName[Name->second] = Index;
        }
    }
    std::ranges::sort(FByX, {}, [this](int Index) { return FAll[Index].Identity.Box.Min.X; });
}

const TThing* TThings::Find(int Number) const
{
    const auto Found = std::ranges::lower_bound(FAll, Number, {}, &TThing::Number);
    return Found != FAll.end() && Found->Number == Number ? &*Found : nullptr;
}

bool TThings::IsWithin(const TBox& Inner, const TBox& Outer) const
{
    return IsWithinBy(Inner, Outer,
                      SameExtent * (Outer.Max - Outer.Min) + TSvkPoint{FSamePlace, FSamePlace, FSamePlace});
}

bool TThings::Covers(const TThing& Thing, const TIdentity& Stored) const
{
    return IsWithin(Stored.Box, Thing.Identity.Box);
}

std::vector<const TThing*> TThings::Within(const TBox& Box) const
{
    std::vector<const TThing*> Found;
    const double Margin = SameExtent * (Box.Max.X - Box.Min.X) + FSamePlace;
    for (auto Next = std::ranges::lower_bound(FByX, Box.Min.X - Margin, {},
                                              [this](int Index) { return FAll[Index].Identity.Box.Min.X; });
         Next != FByX.end() && FAll[*Next].Identity.Box.Min.X <= Box.Max.X + Margin; ++Next)
        if (IsWithin(FAll[*Next].Identity.Box, Box))
            Found.push_back(&FAll[*Next]);
    return Found;
}

bool TThings::AreWhole(std::span<const TThing* const> Parts, const TBox& Former) const
{
    TBox Whole;
    for (const TThing* Part : Parts) {
        Whole.ExpandToContain(Part->Identity.Box.Min);
        Whole.ExpandToContain(Part->Identity.Box.Max);
    }
    const double Loose =
        (FKind == fsInterface ? SameWholeInterface : SameExtent) * Former.Diagonal() + FSamePlace;
    return !Parts.empty() && IsWithinBy(Former, Whole, {Loose, Loose, Loose});
}

TThings::TFound TThings::Find(const TIdentity& Stored, const QSet<QString>* Others) const
{
    const int Position = FByName.value(Stored.Name, -1);
    const TThing* Named = Position < 0 ? nullptr : &FAll[Position];
    std::vector<const TThing*> Same, Parts;
    bool IsOccupied = false; // by whatever has the former extent
    for (const TThing* Thing : Within(Stored.Box)) {
        const bool IsSame = Covers(*Thing, Stored);
        IsOccupied |= IsSame;
        if (Thing == Named || !Others || !Others->contains(Thing->Identity.Name))
            (IsSame ? Same : Parts).push_back(Thing);
    }
    // Soil that fills a part of the former layer may also be another layer that was moved.
    const bool AreTrusted = FKind != fsSoil || (Named && Others);
    TFound Found;
    if (AreTrusted && !IsOccupied && (!Named || std::ranges::count(Parts, Named) > 0) &&
        AreWhole(Parts, Stored.Box)) {
        // What lies within a part was there before, as the thicker pieces of a slab.
        std::ranges::copy_if(Parts, std::back_inserter(Found.Things), [&](const TThing* Thing) {
            return Thing == Named || std::ranges::none_of(Parts, [&](const TThing* Part) {
                       return Covers(*Part, Thing->Identity) && !Covers(*Thing, Part->Identity);
                   });
        });
    } else if (Named) {
        Found = {.Things = {Named}, .IsInDoubt = IsOccupied && std::ranges::count(Same, Named) == 0};
    } else {
        Found = {.Things = Same, .IsInDoubt = Same.size() > 1 && !Others};
    }
    if (Found.Things.size() == 1) {
        const TBox& Box = Found.Things[0]->Identity.Box;
        const TSvkPoint Shift = Box.Min - Stored.Box.Min;
        if (const TBox Moved{Stored.Box.Min + Shift, Stored.Box.Max + Shift};
            IsWithin(Box, Moved) && IsWithin(Moved, Box))
            Found.Shift = Shift;
    }
    return Found;
}
