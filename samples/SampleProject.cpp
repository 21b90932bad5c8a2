/*
 * Turns sample options into a project on disk. WriteSampleProject builds the model, makes the mesh
 * from it and the structures from the mesh, and hands them to a TSampleFiles, whose members write
 * the project information and the data files. The data files share a stem inside the data folder,
 * so that folder has to exist before they are written. Files made of blocks are finished by a
 * Commit on their writer.
 */
#include "samples/SampleProject.h"

#include "core/text/Translate.h"
#include "materials/MaterialClient.h"
#include "samples/MaterialsWriter.h"
#include "samples/SampleMaterials.h"
#include "samples/files/SampleFiles.h"
#include "storage/blocks/BinaryFile.h"
#include "storage/project/OutputProjectInformation.h"
#include "storage/project/ProjectDir.h"

#include <QDir>

#include <algorithm>

namespace {
void WriteControl(const TSampleFiles& Files)
{
    TBlockWriter Writer = Files.Create(".SF4");
    Writer.Write("CALSTEP", std::array{0, 0, 0, Files.Model.HighestStep()});
    Writer.Write("CALCTRL", std::array{250, 1, 0, 0, 0, 6, 60}); // iterations
    Writer.Write("CALCTRL", std::array{0.01, 1.2});              // error, relaxation
    Writer.Write("SOLVERS", std::array{1, 8});
    Writer.Commit();
}

void WriteMaterialsFile(const TSampleFiles& Files)
{
    // Material sets read the global material client; this restores the caller's afterwards.
    struct TRestoredClient
    {
        // The copy is taken when Restored is built and put back by its destructor, also when
        // writing throws. Restored must therefore stand before InitOutputMaterialClient.
        TMaterialClient Client = GetMaterialClient();
        ~TRestoredClient() { GetMaterialClient() = Client; }
    } const Restored;
    InitOutputMaterialClient(!Files.Model.IsZUp(), Files.Is3D());

    TSvkMaterialList Materials;
    FillMaterials(Files.Model, Materials);
    // The material sets first become blocks of a TBinaryFile, which are then saved in their order
    // through the writer of the .MAT file.
    TBinaryFile File;
    WriteMaterials(Materials, File);
    TBlockWriter Writer = Files.Create(".MAT");
    for (qint64 Block = 0; Block < File.Count(); ++Block)
        File.Get(Block).Save(Writer);
    Writer.Commit();

    // The library of the user-defined soil is not installed, so these are the only names of its parameters.
    if (std::ranges::count(Files.Model.Soils(), smvUserDefined, &TSampleSoil::Model) > 0)
        Files.WriteText(".udsmoutput", (Files.Model.HasUnusedSoil ? QByteArray("Damage\t-\r\n") : "") +
                                           "Void ratio\t-\r\nPeak mean stress\tF/L^2\r\n");
}
} // namespace

void TSampleFiles::WriteInformation(const QString& FileName) const
{
    TOutputProjectInformation Information;
    auto& About = Information.ProjectInformation;
    About.Title = QString::fromLatin1(Model.Title);
    About.Comment = QStringLiteral("Sample project: all results are closed-form solutions.");
    About.Version = Model.Is3D() ? 6 : 1;
    About.GravityDirection = Model.IsZUp() ? 3 : 2;
    About.UnitTime = QStringLiteral("day");
    for (const TSamplePhase& Phase : Model.Phases) {
        TOPIPhase& Added = Information.PhaseList.emplace_back();
        Added.ID = Model.NumberOf(Phase);
        // Parent counts places in the list just as NumberOf does, so it matches the ID without
        // conversion; -1 stands for no parent.
        Added.PreviousPhase = Phase.Parent;
        Added.Description = QString::fromLatin1(Phase.Name);
        Added.CalcType = std::int16_t(Phase.CalcType);
        Added.LoadInput = std::int16_t(Phase.LoadInput);
        Added.PorePressureType = Phase.HasFlowCalculation ? opipptGWFlowSteadyState : opipptPhreaticLine;
        Added.CalcStatus = 2;
        Added.StartStep = Phase.FirstStep;
        Added.EndStep = Phase.LastStep;
        Added.LogInfo = "OK";
    }
    Information.Save(FileName);
}

// A flow program shares the control, material and mesh files, then leaves through WriteFlowFiles,
// where StepCount has no effect.
void TSampleFiles::WriteAll(int StepCount) const
{
    WriteControl(*this);
    WriteMaterialsFile(*this);
    WriteMeshFiles();
    if (IsFlowProgram)
        return WriteFlowFiles();

    // This must come before LastStep is chosen: a large mesh then also ends at Model.LastStep and
    // leaves out phases that were added later.
    if (StepCount <= 0 && Mesh.NodeCount() > 500000)
        StepCount = 2;
    const int LastStep = StepCount > 0 ? Model.LastStep() : Model.HighestStep();
    // With LastStep 12 and StepCount 2 the steps are 11 and 12; a StepCount above the number of
    // steps is cut off at step 0.
    const int FirstStep = StepCount > 0 ? std::max(0, LastStep + 1 - StepCount) : 0;
    // A phase counts as soon as its range of steps overlaps the written one: with steps 11 to 12
    // written, a phase of steps 9 to 11 still gets its files.
    for (const TSamplePhase& Phase : Model.Phases)
        if (Phase.LastStep >= FirstStep && Phase.FirstStep <= LastStep) {
            WritePhaseFile(Phase);
            WriteWaterFile(Phase);
            if (!HasOlderBlocks)
                WriteExplorerFile(Phase);
        }
    for (int Step = FirstStep; Step <= LastStep; ++Step)
        WriteStepFile(Step);
}

QString SampleProjectFile(const QString& Folder, const QString& Name, TProjectType ProjectType)
{
    return QDir(Folder).absoluteFilePath(Name) + InfoOf(ProjectType).ProjectExtension.Full;
}

QString CreateDataFolder(const QString& Folder, const QString& Name, TProjectType ProjectType)
{
    const QString DataFolder = QDir(Folder).absoluteFilePath(Name) + InfoOf(ProjectType).FolderExtension.Full;
    if (!QDir().mkpath(DataFolder))
        throw EProjectDir(TranslateFormat("Unable to create the folder %s.", DataFolder));
    // For the name Footing this is the data folder followed by /Footing, to which the writers
    // append their extensions.
    return DataFolder + '/' + Name;
}

QString WriteSampleProject(const QString& Folder, const TSampleOptions& Options)
{
    TSampleModel Model(Options.Kind);
    // The edit may add or change phases, so the steps are numbered again, and both happen before
    // the mesh and the files read the model.
    if (Options.Edit) {
        Options.Edit(Model);
        Model.NumberSteps();
    }
    const TProjectType ProjectType = Model.Is3D() ? ptSorvik3DComplete : ptSorvik2DX;
    const QString Name = QString::fromLatin1(InfoOf(Model.Kind).Name);
    const QString Project = SampleProjectFile(Folder, Name, ProjectType);
    TSampleMesh Mesh(Model, Options);
    const TSampleStructures Structures(Mesh);
    // Creating the data folder also creates Folder above it, which the project file written below
    // needs.
    TSampleFiles Files{Model, Mesh, Structures, CreateDataFolder(Folder, Name, ProjectType)};
    Files.HasOlderBlocks = Options.HasOlderBlocks;
    Files.WriteInformation(Files.Stem + ".OPI");
    Files.WriteInformation(Project);
    Files.WriteAll(Options.StepCount);
    return Project;
}
