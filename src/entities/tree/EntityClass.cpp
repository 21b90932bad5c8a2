/*
 * Finds the class for a structure type and tells whether one class descends from another. The
 * hierarchy is not stored as such: BaseOf reads it from the order of the enumerators and IsA
 * climbs it step by step, so a new enumerator must stand in the block of its base.
 */
#include "entities/tree/EntityClass.h"

using enum TEntityClass;

namespace {

// The tests go from the last block to the first, because a class behind JSONEntity could pass the
// later comparisons too. Entity is its own base.
TEntityClass BaseOf(TEntityClass Class)
{
    if (Class > JSONEntity)
        return JSONEntity;
    if (Class > EntityCollection)
        return EntityCollection;
    if (Class > StructureEntityAdapter && Class < EntityCollection)
        return StructureEntityAdapter;
    return Class == StructureStressPointEntityAdapter ? StressPointEntityAdapter : Entity;
}

// Interfaces, surface drains and embedded pile rows have no class of their own.
constexpr std::pair<TStructureType, TEntityClass> StructureClasses[] = {
    {fsWDistLoad, WaterLoadEntityAdapter},
    {fsHingePoint, StructureConnectionEntityAdapter},
    {fsWell, StructureWellEntityAdapter},
    {fsDrain, StructureDrainEntityAdapter},
    {fsBeam, StructureBeamEntityAdapter},
    {fsWall, StructureWallEntityAdapter},
    {fsPlate, StructurePlateEntityAdapter},
    {fsFloor, StructurePlateEntityAdapter},
    {fsPlate2D, StructurePlate2DEntityAdapter},
    {fsHeatpipe, StructureHeatPipeEntityAdapter},
    {fsEmbeddedPile, StructureEmbeddedPileEntityAdapter},
    {fsVolumePile, StructureVolumePileEntityAdapter},
    {fsPointSupport, StructureFixedAnchor3DEntityAdapter},
    {fsNodeToNodeAnchor, StructureNodeToNodeAnchorEntityAdapter},
    {fsFixedAnchor, StructureFixedAnchorEntityAdapter},
    {fsAnchorGroutBody, StructureAnchorGroutBodyEntityAdapter},
    {fsGeoGrid, StructureGeoGridEntityAdapter},
    {fsGeoGrid2D, StructureGeoTextile2DEntityAdapter},
    {fsPrediscDispl, StructurePreScribedDisplEntityAdapter},
    {fsPointLoad, StructureLoadEntityAdapter},
    {fsLineLoad, StructureLoadEntityAdapter},
    {fsDistLoad, StructureLoadEntityAdapter},
};

} // namespace

bool IsA(TEntityClass Class, TEntityClass Base)
{
    // The climb ends at Entity at the latest, since going on from there would loop forever. A
    // class counts as its own base, and IsA with the base Entity holds for whatever climbs that
    // far.
    while (Class != Base && Class != Entity)
        Class = BaseOf(Class);
    return Class == Base;
}

TEntityClass EntityClassOf(TStructureType StructureType)
{
    for (const auto& [Type, Class] : StructureClasses)
        if (Type == StructureType)
            return Class;
    return StructureEntityAdapter;
}
