/*
 * Keeps the elements of each kind together with their forces, and finds them by global id.
 * FPositions leads from an id to a kind and an index, while FirstForces and FirstStressPoint lead
 * from an element to its records. Add, RemoveIf and TurnPlatesIntoFloors have to keep these in
 * step. Ids come from FIDs and outlast the elements, so an id may well have no element here.
 */
#include "model/structures/StructureList.h"

#include "core/ValidIndex.h"
#include "model/MaterialLookup.h"

// --- Across kinds

const TStructure* TStructureList::Find(int GlobalID) const
{
    if (!IsValidIndex(GlobalID, IDCount()))
        return nullptr;
    // An entry can be out of date, as Clear and RemoveIf leave those of removed elements behind.
    // Hence the checks of the index and of the id found there.
    const auto [Type, Index, Doubles] = FPositions[GlobalID];
    const auto Elements = Items(Type);
    return IsValidIndex(Index, int(Elements.size())) && Elements[Index].GlobalID == GlobalID
               ? &Elements[Index]
               : nullptr;
}

TStructure* TStructureList::Find(int GlobalID)
{
    return const_cast<TStructure*>(std::as_const(*this).Find(GlobalID));
}

TStructureType TStructureList::TypeOf(int GlobalID) const
{
    const TStructure* Structure = Find(GlobalID);
    // Without a loaded element the place noted for the id still gives the kind; an id without a
    // place gives fsNone.
    return Structure ? Structure->StructureType() : FIDs->PlaceOf(GlobalID).value_or(TStructurePlace()).Type;
}

const TStructure* TStructureList::FindElement(TStructureType Type, int ID) const
{
    const auto Found = std::ranges::find(Items(Type), ID, &TStructure::ID);
    return Found == Items(Type).end() ? nullptr : &*Found;
}

std::vector<int> TStructureList::GetStructuresUsingNode(int Node) const
{
    std::vector<int> Result;
    ForEach([&](const TStructure& Structure) {
        if (Structure.UseNode(Node, true))
            Result.push_back(Structure.GlobalID);
    });
    return Result;
}

bool TStructureList::HasVisibleStructures() const
{
    constexpr TStructureType Visible[] = {
        fsBeam,           fsPlate, fsWall, fsHeatpipe, fsEmbeddedPile, fsVolumePile, fsNodeToNodeAnchor,
        fsAnchorGroutBody};
    return std::ranges::any_of(Visible, [this](TStructureType Type) { return Exists(Type); });
}

// --- Building

int TStructureList::TakeID(const TStructure& Structure, const TMesh& Mesh)
{
    const TStructureType Type = Structure.StructureType();
    // Ids index FPositions directly, so it grows until the new id fits.
    const auto Reserve = [this](int ID) {
        if (ID >= IDCount())
            FPositions.resize(ID + 1);
        return ID;
    };
    // The count is the position the element is about to get, so the id has to be taken before the
    // element is appended.
    if (!StructuresOfSteps.Has(Type))
        return Reserve(FIDs->IDOf(Type, Count(Type)));
    const TSvkPoint Middle = Structure.MP(Mesh);
    // Prescribed displacements of lines stay while those of the nodes on them come and go.
    const int Side = Type == fsWDistLoad ? Structure.IsLoadOnPositiveSide()
                                         : Type == fsPrediscDispl && Structure.NodeCount > 1;
    const int First = Reserve(FIDs->IDOf({Type, Middle, Side}));
    int& Doubles = FPositions[First].Doubles;
    // Counts the elements at one place: the first has number Side, the next Side + 2, then Side +
    // 4, so both sides stay apart. If the first is not in the list, counting starts again, and
    // elements read in the same order get the same ids as before.
    Doubles = Find(First) ? Doubles + 1 : 0;
    // Doubles refers into FPositions and must not be used after Reserve, which may move the
    // entries.
    return Doubles == 0 ? First : Reserve(FIDs->IDOf({Type, Middle, Side + 2 * Doubles}));
}

// Nodes and class must be final here, as the id and the number of records follow from them. The
// returned reference holds until the next element of this kind is added.
TStructure& TStructureList::Add(TStructure Structure, const TMesh& Mesh)
{
    const TStructureType Type = Structure.StructureType();
    TStructureKind& Kind = FKinds[Type];
    Structure.GlobalID = TakeID(Structure, Mesh);
    FPositions[Structure.GlobalID].Type = Type;
    // The index is taken before the element is appended, so the count is its position.
    FPositions[Structure.GlobalID].Index = Count(Type);
    Structure.FirstForces = Kind.Forces.RecordCount();
    Structure.FirstStressPoint = Kind.StressPointForces.RecordCount();
    Kind.Forces.Resize(Structure.FirstForces + Structure.TotalNodeCount());
    Kind.StressPointForces.Resize(Structure.FirstStressPoint + Structure.NrStressPoints());
    return Kind.Items.emplace_back(std::move(Structure));
}

void TStructureList::Clear(TStructureType Type)
{
    // The forces go along with the elements. Entries in FPositions stay, and Find rejects them.
    FKinds[Type] = {};
}

void TStructureList::RemoveIf(TStructureType Type, const std::function<bool(const TStructure&)>& IsUnwanted)
{
    TStructureKind& Kind = FKinds[Type];
    std::vector<TStructure> Items;
    std::vector<int> Records, StressPoints;
    // Collects the old record numbers to keep and moves First to where they will be. If the first
    // of two elements with 3 records each goes, Kept becomes 3, 4, 5 and First of the second
    // changes from 3 to 0.
    const auto Keep = [](std::vector<int>& Kept, int& First, int Count) {
        const int NewFirst = int(Kept.size());
        for (int Record = First; Record < First + Count; ++Record)
            Kept.push_back(Record);
        First = NewFirst;
    };
    for (TStructure& Structure : Kind.Items) {
        // Elements kept earlier have been moved out of the list by now, so IsUnwanted should look
        // only at the element it is given.
        if (IsUnwanted(Structure))
            continue;
        Keep(Records, Structure.FirstForces, Structure.TotalNodeCount());
        Keep(StressPoints, Structure.FirstStressPoint, Structure.NrStressPoints());
        FPositions[Structure.GlobalID].Index = int(Items.size());
        Items.push_back(std::move(Structure));
    }
    Kind.Items = std::move(Items);
    Kind.Forces.Keep(Records);
    Kind.StressPointForces.Keep(StressPoints);
    // The plasticity data is dropped, not rearranged like the forces.
    Kind.StressPointPlasticity.clear();
    Kind.StressPointPlasticHistory.clear();
}

void TStructureList::TurnPlatesIntoFloors()
{
    // Floors that were there before are replaced. The order is unchanged, so only the kind in
    // FPositions needs an update, and the ids remain those given to the plates.
    FKinds[fsFloor] = std::exchange(FKinds[fsPlate], {});
    for (TStructure& Floor : FKinds[fsFloor].Items) {
        FPositions[Floor.GlobalID].Type = fsFloor;
        Floor.Class = scFloor;
    }
}

// --- Chains

int TStructureList::GetNrChains(TStructureType Type) const
{
    // The highest chain number, so gaps in the numbering count too; 0 without chains.
    int Result = 0;
    for (const TStructure& Structure : Items(Type))
        Result = std::max(Result, Structure.ChainNo);
    return Result;
}

namespace {
template <typename F>
void ForEachWithChain(std::span<TStructure> Structures, std::span<const int> ChainValues, F Apply)
{
    // Chains are numbered from 1, so chain 2 takes ChainValues[1]. Elements without a chain, or
    // with one beyond the array, stay as they are.
    for (TStructure& Structure : Structures)
        if (Structure.ChainNo > 0 && Structure.ChainNo <= std::ssize(ChainValues))
            Apply(Structure, ChainValues[Structure.ChainNo - 1]);
}
} // namespace

void TStructureList::EnableByChain(TStructureType Type, std::span<const int> ChainEnabled)
{
    ForEachWithChain(Items(Type), ChainEnabled,
                     [](TStructure& Structure, int Value) { Structure.Enabled = Value == 1; });
}

void TStructureList::SetMatByChain(TStructureType Type, std::span<const int> ChainMat)
{
    ForEachWithChain(Items(Type), ChainMat,
                     [](TStructure& Structure, int Value) { Structure.MaterialID = Value; });
}

void TStructureList::SetEnableMatByChain(TStructureType Type, std::span<const int> ChainMat)
{
    ForEachWithChain(Items(Type), ChainMat, [](TStructure& Structure, int Value) {
        Structure.MaterialID = MaterialNumberOf(Value);
        // Zero and negative values disable the element, but its material is set all the same.
        Structure.Enabled = Value > 0;
    });
}

// --- Forces

void TStructureList::CreateForces()
{
    for (TStructureKind& Kind : FKinds) {
        // The number of records stays, so the elements' first records remain valid.
        Kind.Forces.Reset(Kind.Forces.RecordCount());
        Kind.StressPointForces.Reset(Kind.StressPointForces.RecordCount());
        Kind.StressPointPlasticity.clear();
        Kind.StressPointPlasticHistory.clear();
    }
}

void TStructureList::InterpolateCentreForces()
{
    for (const TStructureType Type : {fsWall, fsInterface}) {
        TStructureForces& Forces = FKinds[Type].Forces;
        for (int Field = 0; Field < ForceFieldCount; ++Field) {
            // Edit would allocate a field that was never written, only to fill it with zeros.
            if (!Forces.Has(TForceField(Field)))
                continue;
            const std::span<double> Values = Forces.Edit(TForceField(Field));
            for (const TStructure& Structure : Items(Type)) {
                if (Structure.TotalNodeCount() != 9)
                    continue;
                const std::span<double> Own = Values.subspan(Structure.FirstForces, 9);
                // The old centre value must go first, as the weighted values of the other 8 nodes
                // are added up in place.
                Own[8] = 0;
                for (int Index = 0; Index < 8; ++Index)
                    Own[8] += TMesh::CentreWeights[Index] * Own[Structure.ShapeData()->NodeIndices[Index]];
            }
        }
    }
}

void TStructureList::KeepWaterPressures(const TMesh& Mesh)
{
    TStructureForces& Forces = FKinds[fsWDistLoad].Forces;
    // Pressures already there are left alone until the forces are reset.
    if (Forces.Has(ffWaterPressure))
        return;
    for (const TStructure& Load : Items(fsWDistLoad)) {
        const TSvkPoint Normal = Load.WaterLoadNormal(Mesh);
        for (int Record = Load.FirstForces; Record < Load.FirstForces + Load.NodeCount; ++Record) {
            const TSvkPoint Force = Forces.GetVector(Record, ffExternalForce);
            const double Along = TSvkPoint::InProd(Normal, Force);
            // The size is that of the whole force, the sign that of its part along the normal: a
            // force of (0, 0, -5) on the normal (0, 0, 1) gives -5. A force without such a part
            // gives 0, since copysign would make it positive.
            Forces.Set(Record, ffWaterPressure, Along == 0 ? 0 : std::copysign(Force.GetLength(), Along));
        }
    }
}

bool TStructureList::IsEnabled(const TStructure& Structure) const
{
    const auto* Connection = std::get_if<TConnectionFacts>(&Structure.Facts);
    if (!Connection)
        return Structure.Enabled;
    const auto Exists = [this](int GlobalID) {
        const TStructure* Connected = Find(GlobalID);
        return Connected && Connected->Enabled;
    };
    // A connection's own Enabled is not looked at. The first node pair speaks for all of them, and
    // a structure of -1 is not found, which disables the connection.
    return Exists(Connection->NodePairs[0].LeadingStructure) &&
           Exists(Connection->NodePairs[0].SlaveStructure);
}

double TStructureList::WaterPressure(const TStructure& WaterLoad, int Local) const
{
    Q_ASSERT(IsValidIndex(Local, WaterLoad.TotalNodeCount()));
    return Kind(WaterLoad.StructureType()).Forces.Get(WaterLoad.FirstForces + Local, ffWaterPressure);
}

namespace {
// A larger value marks a direction as free and is not a displacement. Exactly 10000 still counts
// as prescribed.
constexpr double FreeDisplacement = 10000;
}

TSvkPoint TStructureList::PrescribedDisplacement(const TStructure& Structure, int Local) const
{
    Q_ASSERT(IsValidIndex(Local, Structure.TotalNodeCount()));
    const auto Prescribed = [](double Value) { return Value > FreeDisplacement ? 0 : Value; };
    const TSvkPoint Value =
        Kind(Structure.StructureType()).Forces.GetVector(Structure.FirstForces + Local, ffExternalForce);
    return {Prescribed(Value.X), Prescribed(Value.Y), Prescribed(Value.Z)};
}

std::array<bool, 3> TStructureList::FreeDirections(const TStructure& Structure) const
{
    std::array<bool, 3> Result{};
    for (int Local = 0; Local < Structure.NodeCount; ++Local) {
        const TSvkPoint Value =
            Kind(Structure.StructureType()).Forces.GetVector(Structure.FirstForces + Local, ffExternalForce);
        // One free node is enough to make the direction free for the whole element.
        Result[0] |= Value.X > FreeDisplacement;
        Result[1] |= Value.Y > FreeDisplacement;
        Result[2] |= Value.Z > FreeDisplacement;
    }
    return Result;
}
