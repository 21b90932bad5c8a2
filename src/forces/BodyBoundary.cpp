/*
 * Walks over the element sides of a body and keeps those where it ends or where something acts on
 * it, each with the kind of force its effective traction counts as. TBoundaryFinder first gathers
 * the marks of all nodes and a sorted list of the sides with structures. Both stay constant after
 * that, so blocks of elements can be searched independently, each into a list of its own.
 * FindBoundary then appends these lists to Forces.Sides, without tractions.
 */
#include "core/tasks/FillBlocks.h"
#include "forces/BodyParts.h"
#include "model/mesh/SoilElem.h"
#include "model/structures/ElementBehind.h"

// Which sides are the boundary of a body, and what acts on each.

namespace {

// What all nodes of a side must have in common for it to count as such a side.
enum TNodeMark : std::uint8_t { IsLoaded = 1, IsPrescribed = 2, IsFixed = 4 };

// The result is indexed by node index, whereas the fixities hold node numbers, hence FindNode.
// Prescribed nodes are marked as fixed too, so that a side with marks 6, 4 and 6 still has IsFixed
// (4) in common.
std::vector<std::uint8_t> MarkNodes(const TDataModel& Model)
{
    std::vector<std::uint8_t> Marks(Model.Mesh.NodeCount());
    const auto MarkStructures = [&](TStructureType Type, int Mark) {
        for (const TStructure& Structure : Model.Structures.Items(Type))
            for (int Local = 0; Structure.Enabled && Local < Structure.NodeCount; ++Local)
                Marks[Structure.Nodes[Local]] |= Mark;
    };
    MarkStructures(Model.GenInfo.Is3D ? fsDistLoad : fsLineLoad, IsLoaded);
    MarkStructures(fsPrediscDispl, IsPrescribed | IsFixed);
    // A fixity in one direction is enough for the mark. Numbers that the mesh doesn't know are
    // skipped.
    for (const auto* Numbers : {&Model.Fixities.X, &Model.Fixities.Y, &Model.Fixities.Z})
        for (const int Number : *Numbers)
            if (const int Node = Model.Mesh.FindNode(Number); Node >= 0)
                Marks[Node] |= IsFixed;
    return Marks;
}

// The sides with an active plate, geogrid, pile row or interface, sorted.
std::vector<std::pair<int, int>> SidesWithStructures(const TDataModel& Model)
{
    std::vector<std::pair<int, int>> Sides;
    Model.Structures.ForEach([&](const TStructure& Structure) {
        const TStructureType Type = Structure.StructureType();
        if (!Structure.Enabled || Type == fsWDistLoad || Type == fsSurfaceDrain)
            return;
        // The neighbour across the side is entered as well, so that the structure is found from
        // whichever element belongs to the body. Pairs can therefore occur twice.
        for (const TSoilElemSide& Side : Model.SoilStructureLink.GetLinkedSoil(Structure.GlobalID))
            if (Side) {
                Sides.emplace_back(Side.Element, Side.Side);
                if (const int Other = Model.Mesh.AdjacentElement(Side.Element, Side.Side); Other >= 0)
                    Sides.emplace_back(Other, Model.Mesh.SideTowards(Other, Side.Element));
            }
    });
    std::ranges::sort(Sides);
    return Sides;
}

class TBoundaryFinder
{
public:
    explicit TBoundaryFinder(const TBody& Body)
        : FBody(Body), FMarks(MarkNodes(Body.Model)), FStructureSides(SidesWithStructures(Body.Model))
    {
    }

    // Merges two sorted sequences: the loops visit (element, side) in the order of
    // FStructureSides, and the iterator only moves forward. An entry that the loops never visit
    // would stop it there and hide all later structures.
    void AddSides(int First, int End, std::vector<TBodySide>& Sides) const
    {
        const TElementTraits& Type = FBody.Mesh.ElementType();
        auto Structure = std::ranges::lower_bound(FStructureSides, std::pair(First, 0));
        for (int Element = First; Element < End; ++Element)
            for (int Side = Type.FirstSide; Side < Type.FirstSide + Type.SideCount; ++Side) {
                bool HasStructure = false;
                for (; Structure != FStructureSides.end() && *Structure == std::pair(Element, Side);
                     ++Structure)
                    HasStructure = true;
                // Tested only after the iterator has moved on, because the entries of elements
                // outside the body must be passed as well.
                if (FBody.HasElement[Element])
                    if (const auto Kind = KindOf({Element, Side}, HasStructure))
                        Sides.push_back({{Element, Side}, *Kind});
            }
    }

private:
    // Nullopt inside the body.
    std::optional<TForceKind> KindOf(const TSoilElemSide& Side, bool HasStructure) const
    {
        const TShapeData* Shape = FBody.Mesh.Element(Side.Element).SideShapeData(Side.Side);
        if (!Shape)
            return {};
        // Comes before the look at the neighbour: a structure between two elements of the body
        // gives a side for each of them.
        if (HasStructure)
            return TForceKind::Structure;

        const auto Nodes = FBody.Mesh.ElementNodes(Side.Element);
        // Keeps the marks that all nodes share: 5, 1 and 1 leave 1, a load.
        int Marks = IsLoaded | IsPrescribed | IsFixed;
        for (int Index = 0; Marks != 0 && Index < Shape->NodeIndices.Count(); ++Index)
            Marks &= FMarks[Nodes[Shape->NodeIndices[Index]]];
        if (Marks & IsLoaded)
            return TForceKind::Load;
        // Prescribed displacements count even inside the body, but mere fixities there don't.
        if (!(Marks & IsPrescribed) && HasBodyBehind(Side))
            return {};
        return Marks & IsFixed ? TForceKind::Fixity : TForceKind::SoilNormal;
    }

    bool HasBodyBehind(const TSoilElemSide& Side) const
    {
        const int Other = ElementBehind(FBody.Model, Side);
        return Other >= 0 && FBody.HasElement[Other];
    }

    const TBody& FBody;
    const std::vector<std::uint8_t> FMarks;
    const std::vector<std::pair<int, int>> FStructureSides;
};

} // namespace

void FindBoundary(const TBody& Body, TBodyForces& Forces)
{
    const TBoundaryFinder Finder(Body);
    const auto Fill = [&](std::vector<TBodySide>& Part, int First, int End) {
        Finder.AddSides(First, End, Part);
    };
    for (const auto& Part : FillBlocks(Body.Mesh.ElementCount(), std::vector<TBodySide>(), Fill))
        Forces.Sides.insert(Forces.Sides.end(), Part.begin(), Part.end());
}
