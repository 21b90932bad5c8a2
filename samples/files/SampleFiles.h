#pragma once

#include "samples/ClosedForm.h"
#include "samples/files/Tables.h"
#include "samples/mesh/SampleStructures.h"
#include "storage/blocks/BlockWriter.h"
#include "storage/project/ProjectTypes.h"

QString SampleProjectFile(const QString& Folder, const QString& Name, TProjectType ProjectType);
// Creates the data folder beside that file, and returns the stem of the files in it.
QString CreateDataFolder(const QString& Folder, const QString& Name, TProjectType ProjectType);

// The data folder of a sample project: mesh, phases and steps. Files that know nothing of the mesh are
// written in SampleProject.cpp.
struct TSampleFiles
{
    const TSampleModel& Model;
    const TSampleMesh& Mesh;
    const TSampleStructures& Structures;
    QString Stem;                // folder and name of all files, without extension
    bool HasOlderBlocks = false; // as in TSampleOptions
    bool IsFlowProgram = false;  // the groundwater-flow program has other headers, water files and step files
    std::vector<double> Workplanes{}; // the levels on which a layered project was drawn

    bool Is3D() const { return Model.Is3D(); }
    // Phase and step files name their kind of calculation in the header.
    TBlockWriter Create(const QString& Extension, const TSamplePhase* Phase = nullptr) const;
    void WriteText(const QString& Extension, const QByteArray& Text) const;

    // The whole data folder but for the project information. StepCount is that of TSampleOptions.
    void WriteAll(int StepCount) const;
    // Title, units and phases, as in the ".OPI" file.
    void WriteInformation(const QString& FileName) const;

    // What the input program and the mesh generator leave.
    void WriteMeshFiles() const;
    // What was drawn for a phase, its water, and its tree in the model explorer.
    void WritePhaseFile(const TSamplePhase& Phase) const;
    void WriteWaterFile(const TSamplePhase& Phase) const;
    void WriteExplorerFile(const TSamplePhase& Phase) const;
    // All results of a step.
    void WriteStepFile(int Step) const;

private:
    using TChain = TSampleStructures::TChain;
    using TPlace = TSampleStructures::TPlace;
    using THistory = std::vector<TClosedForm>; // TClosedForm::History

    QString PhaseExtension(char Letter, const TSamplePhase& Phase) const; // ".L03"

    void WriteReactions(TBlockWriter& Writer, const TClosedForm& Exact) const; // 2D

    // --- FlowFiles.cpp: in place of the phase, water and step files
    void WriteFlowFiles() const;
    void WriteFlowConditions(const TSamplePhase& Phase) const;
    void WriteFlowStep(int Step) const;
    void WriteFlowBoundaries(TBlockWriter& Writer, const TSampleLevel& Water) const;
    void WriteGroundwaterFlow(TBlockWriter& Writer, const TClosedForm& Exact) const;

    // --- MeshFiles.cpp
    void WriteCoords(TBlockWriter& Writer) const;
    void WriteInput2D() const;
    void WriteMesh2D() const;
    void WriteStructures2D(TBlockWriter& Writer) const;
    void WriteHinges2D(TBlockWriter& Writer) const;
    void WriteInput3D() const;
    void WriteMesh3D() const;
    void WriteStructures3D(TBlockWriter& Writer) const;
    // Per chain -n and the nodes of its n elements. With quadrilaterals: triangles first, then these.
    std::vector<int> Groups(TStructureType Type, bool HasQuadrilaterals = false) const;

    // --- PhaseFiles.cpp
    // Which soil and structures exist, and of what material: in the mesh, in phases and in steps.
    void WriteSwitches(TBlockWriter& Writer, const TSampleParts& Parts, bool IsStepFile = false) const;
    void WriteOlderSwitches(TBlockWriter& Writer, const TSampleParts& Parts, bool IsStepFile,
                            const TRawVector<int>& Soils, const TRawVector<int>& Interfaces) const; // 2D
    std::vector<int> SwitchesOf(TStructureType Type, const TSampleParts& Parts, bool PerElement) const;
    static constexpr double Free = 1e20; // a displacement that nothing prescribes
    TSvkPoint FixityAt(const TSvkPoint& Local, bool HasFixedSides = true) const;
    void WriteAllFixities(TBlockWriter& Writer) const;
    void WriteFixities(TBlockWriter& Writer, const TSamplePhase& Phase) const;
    void WriteAnchors(TBlockWriter& Writer, const TSamplePhase& Phase) const;
    void WriteConnections(TBlockWriter& Writer) const;

    // --- Loads.cpp
    std::vector<const TChain*> LoadsOf(TStructureType Type, bool IsSystemB) const;
    // In the mesh file, and in 3D in every phase file.
    void WriteLoadPlaces(TBlockWriter& Writer) const;
    enum class TLoadBlocks : std::uint8_t { Drawn, Applied, Dynamic };
    // Each load times the factor of its part.
    void WriteLoads(TBlockWriter& Writer, TLoadBlocks Blocks,
                    const std::function<double(TSamplePart)>& FactorOf) const;
    void WriteDrawnLoads(TBlockWriter& Writer, const TSampleParts& Parts) const;

    // --- WaterFiles.cpp
    void WriteBoundaries(TBlockWriter& Writer) const;
    void WriteWaterLoads(TBlockWriter& Writer, const TClosedForm& Exact, bool IsStepFile) const;
    void WriteWellsAndDrains(TBlockWriter& Writer, const TSampleParts& Parts) const;
    // Older 2D files list only those that exist in a phase.
    std::vector<const TChain*> FlowLinesOf(TStructureType Type, const TSampleParts* Parts) const;
    // 2D: those that exist in a phase with their heads, or in the mesh (no Parts) all of them.
    void WriteOlderFlowLines(TBlockWriter& Writer, const TSampleParts* Parts) const;
    void WriteDischarges(TBlockWriter& Writer, const TSampleParts& Parts) const;
    std::vector<int> ClosedNodes() const;
    // One element side after another: the corner between two of them is listed twice.
    std::vector<int> SidesAlong(const TMeshLine& Line) const;
    void WriteWaterLevel(TBlockWriter& Writer, const TSampleLevel& Level) const;   // 2D
    void WriteNodePressures(TBlockWriter& Writer, const TClosedForm& Exact) const; // 2D

    // --- HeatBlocks.cpp
    void WriteHeatSettings(TBlockWriter& Writer, const TSamplePhase& Phase) const;
    void WriteHeatResults(TBlockWriter& Writer, const TClosedForm& Exact) const;

    // --- SoilResults.cpp
    TSvkPoint StressPointAt(std::int64_t Position) const; // in the order of the files
    double RoughFactorAt(std::int64_t Position) const;    // of a stress point's element
    const TDrawnCluster& ClusterOfStressPoint(std::int64_t Position) const;
    void WriteMovements(TBlockWriter& Writer, const THistory& History) const;
    void WriteNodeStresses(TBlockWriter& Writer, const TClosedForm& Exact) const; // older files of wedges
    double WriteStresses(TBlockWriter& Writer,
                         const THistory& History) const; // returns the largest excess pressure
    void WritePlasticPoints(TBlockWriter& Writer, const THistory& History) const;
    void WriteSoilState(TBlockWriter& Writer, const THistory& History) const;
    void WriteVolumes(TBlockWriter& Writer, const TClosedForm& Exact) const;

    // --- StructureResults.cpp
    void WriteStructureResults2D(TBlockWriter& Writer, const THistory& History) const;
    void WriteStructureResults3D(TBlockWriter& Writer, const THistory& History) const;
    void WritePileResults3D(TBlockWriter& Writer, const TClosedForm& Exact) const;
    void WritePileFeet(TBlockWriter& Writer, const TClosedForm& Exact) const;
    void WriteInterfaceResults(TBlockWriter& Writer, const TClosedForm& Exact) const;
};
