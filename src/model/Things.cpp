#include "model/Things.h"

#include "model/DataModel.h"

#include <map>

namespace {

// Shares of the size of a thing. Another mesh follows curves a little differently.
constexpr double SameExtent = 0.005, IntoSoil = 0.04, SameWhole = 0.06;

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

TBox Union(TBox Box, const TBox& Other)
{
    Box.ExpandToContain(Other.Min);
    Box.ExpandToContain(Other.Max);
    return Box;
}

bool IsWithinBy(const TBox& Inner, const TBox& Outer, const TSvkPoint& Tolerance)
{
    return TBox{Outer.Min - Tolerance, Outer.Max + Tolerance}.Contains(Inner.Min) &&
           TBox{Outer.Min - Tolerance, Outer.Max + Tolerance}.Contains(Inner.Max);
}

} // namespace

TThings::TThings(const TDataModel& Model, TStructureType Kind, const std::function<int(int Node)>& ElementAt)
    : FSamePlace(1e-6 * Model.Mesh.Bounds().Diagonal()) // coordinates in files have few digits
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

TThings::TFound TThings::Find(const TIdentity& Stored, const QSet<QString>* Others) const
{
    const int Position = FByName.value(Stored.Name, -1);
    const TThing* Named = Position < 0 ? nullptr : &FAll[Position];
    TFound Found;
    std::vector<const TThing*> Parts;
    bool IsOccupied = false, IsInPlace = false; // by whatever has the former extent, by the thing itself
    TBox Whole;
    const double Margin = SameExtent * (Stored.Box.Max.X - Stored.Box.Min.X) + FSamePlace;
    for (auto Next = std::ranges::lower_bound(FByX, Stored.Box.Min.X - Margin, {},
                                              [this](int Index) { return FAll[Index].Identity.Box.Min.X; });
         Next != FByX.end() && FAll[*Next].Identity.Box.Min.X <= Stored.Box.Max.X + Margin; ++Next) {
        const TThing& Thing = FAll[*Next];
        if (!IsWithin(Thing.Identity.Box, Stored.Box))
            continue;
        const bool IsSame = IsWithin(Stored.Box, Thing.Identity.Box);
        IsOccupied |= IsSame;
        IsInPlace |= IsSame && &Thing == Named;
        if (&Thing == Named || !Others || !Others->contains(Thing.Identity.Name)) {
            (IsSame ? Found.Things : Parts).push_back(&Thing);
            Whole = Union(Whole, Thing.Identity.Box);
        }
    }
    const double Loose = SameWhole * Stored.Box.Diagonal() + FSamePlace;
    if (Named && (!IsInPlace || !Others))
        Found.Things = {Named};
    Found.IsInDoubt = Named ? IsOccupied && !IsInPlace : Found.Things.size() > 1 && !Others;
    // Soil that fills a part of the former layer may also be another layer that was moved.
    const bool IsTrusted = !FAll.empty() && (!FAll[0].Elements.empty() || (Named && Others));
    const bool IsDivided = IsTrusted && !IsOccupied && (!Named || std::ranges::count(Parts, Named) > 0) &&
                           !Parts.empty() && IsWithinBy(Stored.Box, Whole, {Loose, Loose, Loose});
    if (IsDivided) {
        Found.Things = Parts;
        // What lies within a part was there before, as the thicker pieces of a slab.
        std::erase_if(Found.Things, [&](const TThing* Thing) {
            return Thing != Named && std::ranges::any_of(Parts, [&](const TThing* Part) {
                       return IsWithin(Thing->Identity.Box, Part->Identity.Box) &&
                              !IsWithin(Part->Identity.Box, Thing->Identity.Box);
                   });
        });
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
