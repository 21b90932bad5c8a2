/*
 * Reduces a structure element to its type and up to four integers that can be compared and sorted.
 * KeyOfStructure chooses by type what the integers are: the carrier and side of a water load, the
 * two chains of a connection, the node of a prescribed displacement or the middle point of the
 * element. Unused integers stay 0.
 */
#include "entities/tree/StructureKeys.h"

#include "model/structures/ElementBehind.h"
#include "model/structures/StructureIdentity.h"

#include <bit>

namespace {

// The face of the structure that it presses on, else the side of the soil element.
std::optional<TStructureKey> KeyOfWaterLoad(const TDataModel& Model, const TStructure& Load)
{
    const TSoilElemSide Soil = ActiveSoilUnder(Model, Load);
    if (!Soil || Soil.Side == 0)
        return std::nullopt;
    if (const int Carrier = Model.SoilStructureLink.GetLinkedNonInterface(Soil); Carrier >= 0)
        return TStructureKey{fsWDistLoad, {false, Carrier, Load.IsLoadOnPositiveSide()}};
    // The first number keeps the two kinds of carrier apart: structure 12 gives {0, 12, ...} and
    // soil element 12 gives {1, 12, ...}.
    return TStructureKey{fsWDistLoad, {true, Soil.Element, Soil.Side}};
}

std::optional<TStructureKey> KeyOfConnection(const TStructureList& List, const TStructure& Connection)
{
    const auto* Facts = std::get_if<TConnectionFacts>(&Connection.Facts);
    if (!Facts || Facts->NodePairs.empty())
        return std::nullopt;
    // The first node pair stands for the whole connection.
    const TStructure* Leading = List.Find(Facts->NodePairs[0].LeadingStructure);
    const TStructure* Slave = List.Find(Facts->NodePairs[0].SlaveStructure);
    return Leading && Slave ? std::optional(TStructureKey::OfConnection(*Leading, *Slave)) : std::nullopt;
}

TStructureKey KeyOfPlace(const TDataModel& Model, const TStructure& Structure)
{
    const TSvkPoint Middle = Structure.MP(Model.Mesh);
    // Adding 0 turns -0 into +0, which is equal but has other bits. The bits serve to tell places
    // apart; for negative coordinates they don't sort by value.
    const auto Bits = [](double Coordinate) { return std::bit_cast<int>(float(Coordinate) + 0.f); };
    return {Structure.StructureType(), {Bits(Middle.X), Bits(Middle.Y), Bits(Middle.Z)}};
}

} // namespace

TStructureKey TStructureKey::OfConnection(const TStructure& Leading, const TStructure& Slave)
{
    return {fsHingePoint, {Leading.StructureType(), Leading.ChainNo, Slave.StructureType(), Slave.ChainNo}};
}

std::optional<TStructureKey> KeyOfStructure(const TDataModel& Model, const TStructure& Structure)
{
    switch (Structure.StructureType()) {
    case fsWDistLoad:
        return KeyOfWaterLoad(Model, Structure);
    case fsHingePoint:
        return KeyOfConnection(Model.Structures, Structure);
    case fsPrediscDispl:
        return TStructureKey{fsPrediscDispl, {Structure.FirstNode()}};
    default:
        return StructuresOfSteps.Has(Structure.StructureType()) ? std::optional(KeyOfPlace(Model, Structure))
                                                                : std::nullopt;
    }
}
