#pragma once

#include "storage/quantities/SharedEnums.h"

// What an entity is, for callers that change the states of all entities of one class. Classes form a
// hierarchy, see IsA.
enum class TEntityClass : std::uint8_t {
    Entity, // the base of all

    // Leaves that stand for an object of the data model
    SoilElemEntityAdapter,
    NodeEntityAdapter,
    StressPointEntityAdapter,
    StructureStressPointEntityAdapter, // a StressPointEntityAdapter
    StructureEntityAdapter,            // the base of the following
    StructureWellEntityAdapter,
    StructureDrainEntityAdapter,
    StructureBeamEntityAdapter,
    StructureWallEntityAdapter,
    StructurePlateEntityAdapter,
    StructurePlate2DEntityAdapter,
    StructureHeatPipeEntityAdapter,
    StructureEmbeddedPileEntityAdapter,
    StructureVolumePileEntityAdapter,
    StructureFixedAnchor3DEntityAdapter,
    StructureNodeToNodeAnchorEntityAdapter,
    StructureFixedAnchorEntityAdapter,
    StructureAnchorGroutBodyEntityAdapter,
    StructureGeoGridEntityAdapter,
    StructureGeoTextile2DEntityAdapter,
    StructureLoadEntityAdapter, // point, line and surface loads; not water loads
    WaterLoadEntityAdapter,
    StructureConnectionEntityAdapter,
    StructurePreScribedDisplEntityAdapter,

    // Groups
    EntityCollection, // the base of the following
    NodeGroupEntity,
    StressPointGroupEntity,
    SoilGroupEntity,
    SoilMaterialGroupEntity,
    SoilClusterGroupEntityKNV,
    StructureGroupEntity,
    JSONEntity, // the base of the following, the types of the model explorer file
    PhaseEntity,
    SoilClusterEntity,
    StructureChainEntity,
    ConnectionEntity
};

// Whether Class is Base or derives from it.
bool IsA(TEntityClass Class, TEntityClass Base);
TEntityClass EntityClassOf(TStructureType StructureType);
