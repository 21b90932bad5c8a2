#include "loading/mesh/ModelPreparation.h"

#include "core/math/FieldSize.h"
#include "core/text/Translate.h"
#include "loading/mesh/MeshStructures.h"
#include "loading/mesh/StateParameters.h"
#include "materials/soil/SoilMaterial.h"
#include "model/MaterialLookup.h"
#include "model/structures/StructureGroups.h"
#include "results/LevelLines.h"

#include <map>
#include <unordered_set>

namespace {

// --- After the mesh was read

void SwitchOnAll(TDataModel& Model, TResultData&)
{
    Model.Mesh.SetAllActive(true);
    for (int Type = 0; Type < StructureTypeCount; ++Type)
        for (TStructure& Structure : Model.Structures.Items(TStructureType(Type)))
            Structure.Enabled = true;
}

// The mesh file has loads and prescribed displacements, too, but those are not the step's.
void CreateForces(TDataModel& Model, TResultData&)
{
    Model.Structures.CreateForces();
}

void ResetStateParameters(TDataModel& Model)
{
    Model.StateParameters.CountOfMaterial.assign(GetSoilMaterialCount(*Model.Materials) + 1, 0);
}

// --- After results were read: soil and structures

// The step decides which soil exists and what it consists of.
void UseSoilOfStep(TDataModel& Model, TResultData&)
{
    Model.ResolveMaterials();
    Model.Mesh.MarkSoilNodes();
    Model.FreeSoilHash();
}

void BuildClusterBorder(TDataModel& Model, TResultData&)
{
    Model.BuildClusterBorder();
}

// Water doesn't press on fixed nodes, and a load without pressure is none. Pressures stay as they were
// loaded: the water level follows from them. Where it meets the ground they are 0, not a rounding error.
void FixWaterLoads(TDataModel& Model)
{
    TStructureList& Structures = Model.Structures;
    Structures.KeepWaterPressures(Model.Mesh);
    TStructureForces& Forces = Structures.Kind(fsWDistLoad).Forces;
    if (Forces.Has(ffWaterPressure))
        RemoveRoundOff(Forces.Edit(ffWaterPressure));
    const auto SetOf = [](const std::vector<int>& Numbers) {
        return std::unordered_set<int>(Numbers.begin(), Numbers.end());
    };
    const auto FixedX = SetOf(Model.Fixities.X), FixedY = SetOf(Model.Fixities.Y),
               FixedZ = SetOf(Model.Fixities.Z);

    for (TStructure& Load : Structures.Items(fsWDistLoad)) {
        Load.Enabled = false;
        for (int Local = 0; Local < Load.NodeCount; ++Local) {
            const int Record = Load.FirstForces + Local, Number = Load.Nodes[Local] + 1;
            const bool IsLoaded = Structures.WaterPressure(Load, Local) < 0;
            Load.Enabled |= IsLoaded;
            TSvkPoint Force = IsLoaded ? Forces.GetVector(Record, ffExternalForce) : TSvkPoint();
            if (FixedX.contains(Number))
                Force.X = 0;
            if (FixedY.contains(Number))
                Force.Y = 0;
            if (FixedZ.contains(Number))
                Force.Z = 0;
            Forces.SetVector(Record, ffExternalForce, Force);
        }
    }
    Structures.RemoveIf(fsWDistLoad, [](const TStructure& Load) { return !Load.Enabled; });
}

// Water stands on the outside of the soil that exists in the step.
void LinkWaterLoads(TDataModel& Model)
{
    Model.SoilStructureLink.RemoveWaterLoads();
    if (!Model.Structures.Exists(fsWDistLoad))
        return;
    TSoilSideLinker Linker(Model.Mesh, Model.SoilStructureLink, ssOuterSidesOfActiveSoil);
    Linker.RememberInterfaces(LinkSides(Model, {fsInterface}));
    Linker.LinkStructures(LinkSides(Model, {fsWDistLoad}));
}

void LinkPileRows(TDataModel& Model)
{
    for (TStructure& Row : Model.Structures.Items(fsEmbeddedPileRow)) {
        const auto Soil = Model.SoilStructureLink.GetLinkedSoil(Row.GlobalID);
        Row.Get<TPileRowFacts>() = {Soil[0].Element, Soil[1].Element};
    }
}

void FixHinges(TDataModel& Model)
{
    if (Model.GenInfo.Is3D)
        return; // connections there
    for (TStructure& Hinge : Model.Structures.Items(fsHingePoint)) {
        THingeFacts& Facts = Hinge.Get<THingeFacts>();
        for (const TStructure& Plate : Model.Structures.Items(fsPlate2D))
            if (Plate.FirstNode() == Hinge.FirstNode())
                Facts.AddPlate(Plate.GlobalID, Plate.LastNode());
            else if (Plate.LastNode() == Hinge.FirstNode())
                Facts.AddPlate(Plate.GlobalID, Plate.FirstNode());
    }
}

// The files name materials in their own way. Each number is read with every step, so it is translated with
// every step, once.
void FixStructureMaterials(TDataModel& Model)
{
    constexpr int AsTheSoil = 999999;
    for (TStructure& Interface : Model.Structures.Items(fsInterface)) {
        const int Soil = Model.SoilStructureLink.GetLinkedSoil(Interface.GlobalID)[0].Element;
        if (std::abs(std::int64_t(Interface.MaterialID)) > AsTheSoil && Soil >= 0) {
            const int Number = Model.Clusters[Model.Mesh.ClusterOf(Soil)].SoilMatNo();
            Interface.MaterialID = Interface.MaterialID < 0 ? -Number : Number;
        }
    }
    // Grout bodies are counted after the piles.
    const int PileMaterials = GetStructureMaterialCount(*Model.Materials, fsEmbeddedPile);
    for (TStructure& GroutBody : Model.Structures.Items(fsAnchorGroutBody))
        if (GroutBody.MaterialID >= PileMaterials)
            GroutBody.MaterialID -= PileMaterials;
}

void PrepareStructures(TDataModel& Model, TResultData& Results)
{
    Model.Structures.InterpolateCentreForces();
    FixWaterLoads(Model);
    LinkWaterLoads(Model);
    LinkPileRows(Model);
    FixHinges(Model);
    // By the materials as the files name them: an interface "as the soil" is one piece through all layers.
    BuildStructureGroups(Model.Structures, Model.Mesh, Model.GenInfo.Is3D);
    FixStructureMaterials(Model);
    Results.ModelChanged();
}

// --- What follows from the results

// A surface takes longer, and few views show it: TProjectManager::PhreaticSurface.
void FindPhreaticLine(TDataModel& Model, TResultData& Results)
{
    if (Model.GenInfo.IsSorvflow)
        Model.PhreaticLine = Model.InputPhreaticLine; // the step has the line itself, but no pore pressures
    else if (!Model.GenInfo.Is3D)
        Model.PhreaticLine = BuildPhreaticLine(Results);
}

void FindFrostLine(TDataModel& Model, TResultData& Results)
{
    if (!Model.GenInfo.Is3D)
        Model.FrostLine = BuildFrostLine(Results);
}

void FindMaximumLoads(TDataModel& Model, TResultData&)
{
    const TStructureList& Structures = Model.Structures;
    // Mostly the static part, which is the same in all steps of an earthquake: an arrow grows and shrinks
    // with its load.
    const auto MaximumOf = [&](TStructureType Type) {
        const TStructureForces& Forces = Structures.Kind(Type).Forces;
        double Static = -1e100, Dynamic = -1e100;
        for (const TStructure& Structure : Structures.Items(Type))
            for (int Local = 0; Structure.Enabled && Local < Structure.NodeCount; ++Local) {
                const int Record = Structure.FirstForces + Local;
                const TSvkPoint Load = Type == fsPrediscDispl
                                           ? Structures.PrescribedDisplacement(Structure, Local)
                                           : Forces.GetVector(Record, ffExternalForce);
                Static = std::max(Static, Load.GetLength());
                Dynamic = std::max(Dynamic, Forces.GetVector(Record, ffDynamicLoad).GetLength());
            }
        return std::max(Static, Dynamic);
    };
    Model.MaximumLoads = {MaximumOf(fsPointLoad), MaximumOf(fsLineLoad), MaximumOf(fsDistLoad),
                          MaximumOf(fsWDistLoad), MaximumOf(fsPrediscDispl)};
}

// --- Before another step

// Everything of an element that phase and step files set, as a new element has it.
void ResetStepData(TStructure& Structure)
{
    Structure.Enabled = true;
    Structure.MaterialID = 0;
    Structure.PreStress = Structure.AnchorLength = 0;
    if (auto* Tunnel = std::get_if<TTunnelFacts>(&Structure.Facts))
        *Tunnel = {.TunnelID = Tunnel->TunnelID};
    else if (auto* Flow = std::get_if<TFlowFacts>(&Structure.Facts))
        *Flow = {};
    else if (auto* Support = std::get_if<TPointSupportFacts>(&Structure.Facts))
        *Support = {};
}

// --- Who gets what

enum TStage : std::uint8_t { sgMeshLoaded, sgResultsLoaded, sgReLoaded, sgLoadResultGroups };
using TStages = TEnumSet<TStage, 4>;
constexpr const char* StageNames[] = {"ProcessAfterMeshLoaded", "ProcessAfterResultsLoaded",
                                      "ProcessAfterReLoaded", "ProcessAfterLoadResultGroups"};

using TStep = void (*)(TDataModel& Model, TResultData& Results);
using TSteps = std::vector<TStep>; // later ones read what earlier ones made

struct TPipeline
{
    bool Is3D;
    TCallTypeSet CallTypes;
    TStages Stages; // others are refused
    TSteps AfterMesh;
    TSteps AfterResults;
};

const TPipeline& PipelineOf(const TDataModel& Model, TStage Stage)
{
    static const TCallTypeSet Meshes{catGeneratedMesh, catMeshPointSelection};
    static const TCallTypeSet Previews{catWaterPreview, catPreview};
    static const TCallTypeSet Results{catCalculationResults, catPreviewIntermediateResults};
    static const TStages Opened{sgMeshLoaded, sgResultsLoaded};
    static const TStages All = Opened | TStages{sgReLoaded, sgLoadResultGroups};

    static const TSteps Mesh{UseSoilOfStep, BuildClusterBorder, PrepareStructures, FindMaximumLoads};
    static const TSteps Mesh2D{SwitchOnAll, UseSoilOfStep, BuildClusterBorder, PrepareStructures,
                               FindMaximumLoads};
    static const TSteps Preview{UseSoilOfStep, BuildClusterBorder, PrepareStructures, FindPhreaticLine,
                                FindMaximumLoads};
    static const TSteps Step{UseSoilOfStep,    BuildClusterBorder, PrepareStructures, DescribeStateParameters,
                             FindPhreaticLine, FindFrostLine,      FindMaximumLoads};
    static const TSteps Lines{UseSoilOfStep, PrepareStructures};
    static const TSteps Curves{UseSoilOfStep, PrepareStructures, DescribeStateParameters};

    static const TPipeline Pipelines[] = {
        {true, Meshes, Opened | TStages{sgLoadResultGroups}, {SwitchOnAll}, Mesh},
        {true, {catGenerateLines}, Opened, {SwitchOnAll}, Lines},
        {true, {catGeneratedMeshKNV2D}, {sgMeshLoaded}, {SwitchOnAll, PrepareStructures}, {}},
        {true, Previews, All, {}, Preview},
        {true, Results, All, {}, Step},
        {true, {catCurveResults}, All, {}, Curves},
        {false, Meshes, Opened, {SwitchOnAll}, Mesh2D},
        {false, Previews, All, {CreateForces}, Preview},
        {false, Results, All, {CreateForces}, Step},
        {false, {catCurveResults}, All, {CreateForces}, Curves},
    };
    for (const TPipeline& Pipeline : Pipelines)
        if (Pipeline.Is3D == Model.GenInfo.Is3D && Pipeline.CallTypes.Has(Model.CallType) &&
            Pipeline.Stages.Has(Stage))
            return Pipeline;
    throw EModelPreparation(QString(StageNames[Stage]) + " unexpected CallType");
}

void Run(const TSteps& Steps, TDataModel& Model, TResultData& Results)
{
    for (const TStep Step : Steps)
        Step(Model, Results);
}

} // namespace

void ProcessAfterMeshLoaded(TDataModel& Model, TResultData& Results)
{
    ConnectMesh(Model);
    Run(PipelineOf(Model, sgMeshLoaded).AfterMesh, Model, Results);
    ResetStateParameters(Model);
    Results.SetLoadedResultGroups(InitialResultGroups(Model.CallType));
}

void ProcessAfterResultsLoaded(TDataModel& Model, TResultData& Results)
{
    Run(PipelineOf(Model, sgResultsLoaded).AfterResults, Model, Results);
}

void ProcessAfterReLoaded(TDataModel& Model, TResultData& Results)
{
    Run(PipelineOf(Model, sgReLoaded).AfterResults, Model, Results);
}

void ProcessAfterLoadResultGroups(TDataModel& Model, TResultData&)
{
    // Everything that follows from results is made when it is asked for.
    PipelineOf(Model, sgLoadResultGroups);
}

TMeshFileState::TMeshFileState(const TDataModel& Model) : FFixities(Model.Fixities)
{
    for (const TStructureType Type :
         {fsWell, fsDrain, fsNodeToNodeAnchor, fsPointLoad, fsLineLoad, fsDistLoad})
        FKinds.emplace_back(Type, Model.Structures.Kind(Type).Items);
}

void TMeshFileState::Restore(TDataModel& Model) const
{
    Model.Fixities = FFixities;
    for (const auto& [Type, Items] : FKinds) {
        Model.Structures.Clear(Type);
        for (const TStructure& Structure : Items)
            Model.Structures.Add(Structure, Model.Mesh);
    }
}

void ResetReInitializedData(TDataModel& Model, TResultData& Results)
{
    // Loads, piles and prescribed displacements of single nodes come with every step.
    TStructureList& Structures = Model.Structures;
    Structures.Clear(fsVolumePile);
    Structures.RemoveIf(fsPrediscDispl, [](const TStructure& Structure) { return Structure.NodeCount == 1; });
    Structures.CreateForces();
    for (int Type = 0; Type < StructureTypeCount; ++Type)
        std::ranges::for_each(Structures.Items(TStructureType(Type)), ResetStepData);

    Model.ResetSoilData();
    for (TCluster& Cluster : Model.Clusters)
        Cluster.HasSoil = true;
    Model.GenInfo.HasAppliedLoads = Model.GenInfo.HasDynamicLoads = false;
    Model.CalcInfo = TCalcInfo();
    Model.PhreaticLine.clear();
    Model.FrostLine.clear();
    Model.PhreaticSurface = {};
    Model.MaximumLoads = {};
    Model.VarmonData.ResetHeatpipeData();
    Model.EmbeddedPileFeet = {};
    ResetStateParameters(Model);
    Model.StateParameters.Descriptions.clear();
    Results.Reset();
}
