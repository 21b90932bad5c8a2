/*
 * Turns the arrays left by the mesh reader into 3D structures and links structures to the soil.
 * ConnectMesh builds before it links, because LinkSides collects the sides from the structures
 * that are in the model by then. Models whose elements are not 3D skip the build and are only
 * linked.
 */
#include "loading/mesh/MeshStructures.h"

namespace {

void BuildStructures(TDataModel& Model)
{
    TStructureBuilder& Builder = Model.StructureBuilder;
    Builder.BuildBeams();
    Builder.BuildPlates();
    if (Model.GenInfo.ProjectType == ptSorvik3DKanvo)
        Model.Structures.TurnPlatesIntoFloors();
    Builder.BuildGeoGrids();
    Builder.BuildWalls();
    Builder.BuildInterfaces(Model.Mesh.ElementType().NrNodes == 10 ? 6 : 8);
    Builder.BuildPointSupportElements();
    Builder.BuildHeatpipes(Model.VarmonData.MshHeatpipes);
    Builder.BuildEmbeddedPileAndAnchorGroutBodys();
    Builder.BuildAnchers();
    // Emptied only after the last build has read them. The heat pipes come from VarmonData and
    // stay there.
    Builder.Arrays = {};
}

void LinkSoilAndStructures(TDataModel& Model)
{
    // Cleared ahead of the early return, so old links go even when there is nothing to link.
    Model.SoilStructureLink.Clear();
    const auto Interfaces = LinkSides(Model, {fsInterface});
    const auto Others = LinkSides(Model, {fsPlate, fsFloor, fsPlate2D, fsWall, fsGeoGrid, fsGeoGrid2D,
                                          fsSurfaceDrain, fsEmbeddedPileRow});
    if (Interfaces.empty() && Others.empty())
        return;
    TSoilSideLinker Linker(Model.Mesh, Model.SoilStructureLink);
    Linker.LinkInterfaces(Interfaces);
    Linker.LinkStructures(Others);
}

} // namespace

std::vector<TStructureSide> LinkSides(const TDataModel& Model, std::initializer_list<TStructureType> Types)
{
    std::vector<TStructureSide> Result;
    // Sides come out type by type in the order given; a type without structures adds none.
    for (const TStructureType Type : Types)
        for (const TStructure& Structure : Model.Structures.Items(Type))
            Result.push_back(Structure.LinkSide());
    return Result;
}

void ConnectMesh(TDataModel& Model)
{
    CalculateCenterPoints(Model.Clusters, Model.Mesh);
    if (Model.Mesh.ElementType().Is3D())
        BuildStructures(Model);
    LinkSoilAndStructures(Model);
}
