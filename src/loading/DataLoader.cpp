/*
 * Loads a project into the data model and the results. The plan for the call type decides which
 * files are read. Load reads the mesh and a first step, Reload changes the step and returns to the
 * former one on failure, LoadPart goes through steps reading only a part of each, and
 * LoadResultGroups adds quantities to the present step. They read inside Run, which turns
 * exceptions into false and a text in FLoadProblems. The model's LoadedStep tells what it holds
 * and is invalid while a step is being read.
 */
#include "loading/DataLoader.h"

#include "catalogue/ColorManager.h"
#include "core/tasks/Tasks.h"
#include "core/text/TextCodecs.h"
#include "core/text/Translate.h"
#include "loading/projects/ProjectFiles.h"
#include "loading/steps/StepFiles.h"
#include "loading/steps/StepPart.h"
#include "materials/MaterialClient.h"
#include "materials/MaterialFileReader.h"
#include "model/MaterialLookup.h"
#include "platform/HeldFiles.h"
#include "platform/Memory.h"
#include "platform/OnlineFiles.h"
#include "platform/ProjectFs.h"
#include "results/StructureFields.h"
#include "storage/project/ProjectDir.h"

#include <QFile>
#include <QFileInfo>
#include <QStringDecoder>

#include <algorithm>

// What a cluster without material means.
enum TSoilTest : std::uint8_t {
    stNone,
    stReported,     // the project opens all the same
    stFailsAtFirst, // it doesn't open, but later phases are shown
    stFails
};

enum TReads : std::uint8_t {
    rdFiles3D, // mesh and input file of a 3D project
    rdResults, // result files: of the mesh itself, a phase or a step
    rdPhases,  // another phase or step can be shown
    rdSteps    // results of steps; without it those of a phase as a whole
};

// What is read for a call type.
struct TLoadPlan
{
    bool Is3D;
    TCallTypeSet CallTypes;
    TEnumSet<TReads, 4> Reads;
    TSoilTest SoilTest;
};

namespace {

// The first row that fits the dimension and the call type counts. A pair without a row throws,
// such as catGenerateLines in a 2D project. The table is static, so the reference stays valid.
const TLoadPlan& FindPlan(bool Is3D, TCallType CallType)
{
    static const TCallTypeSet Meshes{catGeneratedMesh, catMeshPointSelection};
    static const TCallTypeSet Previews{catWaterPreview, catPreview};
    static const TCallTypeSet Results{catCalculationResults, catPreviewIntermediateResults};
    static const TLoadPlan Plans[] = {
        {false, Meshes, {rdResults}, stNone},
        {false, Previews, {rdResults, rdPhases}, stReported},
        {false, Results | TCallTypeSet{catCurveResults}, {rdResults, rdPhases, rdSteps}, stFails},
        {true, Meshes, {rdFiles3D, rdResults}, stNone},
        {true, Previews, {rdFiles3D, rdResults, rdPhases}, stFailsAtFirst},
        {true, Results, {rdFiles3D, rdResults, rdPhases, rdSteps}, stFails},
        {true, {catCurveResults}, {rdFiles3D, rdResults, rdPhases, rdSteps}, stNone},
        {true, {catGenerateLines}, {rdFiles3D}, stNone},
        {true, {catGeneratedMeshKNV2D}, {}, stNone}};
    for (const TLoadPlan& Plan : Plans)
        if (Plan.Is3D == Is3D && Plan.CallTypes.Has(CallType))
            return Plan;
    throw EDataLoader("No implementation");
}

// Names and units of the state parameters of user-defined soil models: a line each, the unit behind a tab.
void ReadStateParameterNames(const QString& FileName, TDataModel& Model)
{
    QFile File(FileName);
    // Without a readable file the present descriptions stay.
    if (FileName.isEmpty() || !OpenToRead(File))
        return;
    const QByteArray Bytes = File.readAll();
    QStringDecoder Decode(QStringDecoder::Utf8);
    QString Text = Decode(Bytes);
    // Text in a code page with characters beyond ASCII is rarely valid UTF-8, so an error means
    // that all of it is decoded again that way. The error is known only after decoding.
    if (Decode.hasError())
        Text = DecodeCodePage(Bytes);
    // The pair goes first; otherwise each "\r\n" would become two line ends.
    Text.replace("\r\n", "\n").replace('\r', '\n');
    // Only one line end is dropped: "a\nb\n" gives two parameters, not three. Empty lines before
    // it are kept, so the parameters behind them keep their index.
    if (Text.endsWith('\n'))
        Text.chop(1);
    Model.StateParameters.Descriptions.clear();
    for (const QString& Line : Text.isEmpty() ? QStringList() : Text.split('\n')) {
        const QString Name = Line.section('\t', 0, 0);
        // A line without a tab gets an empty unit.
        Model.StateParameters.Descriptions.push_back({Name, Line.section('\t', 1), TResultParameter(Name)});
    }
}

// Beside the materials file and named like it. Where the materials are a copy (of a calculated phase, of a
// running calculation, or with unsaved changes), it is among the files of the project.
QString FindStateParameterFile(const TProjectDir& ProjectDir, const QString& MaterialFile)
{
    const QString Extension = ".udsmoutput";
    const QString Found = ProjectFs::Find(MaterialFile.left(MaterialFile.lastIndexOf('.')) + Extension);
    if (!Found.isEmpty())
        return Found;
    QString Project = ProjectDir.Project();
    const QString ProjectExtension = Project.mid(Project.lastIndexOf('.'));
    // In this mode the open project is a copy elsewhere, so the file is looked for under the name
    // and directory of the home project. The extension is that of the open one.
    if (ProjectDir.OperationMode() == omSyncToTemp)
        Project = ProjectDir.HomeProjectDir() + ProjectDir.HomeProject() + ProjectExtension;
    return TProjectFiler(Project, TProjectDir::DetermineProjectTypeFromFileExtension(ProjectExtension),
                         ProjectDir.ProjectMode())
        .GetFileRead(Extension);
}

// What acts on the model in a step.
void ReadConditions(const TStepReading& Reading)
{
    ReadWater(Reading);
    ReadBoundaryConditions(Reading);
    ReadWellsAndDrains(Reading);
    ReadFixities(Reading);
    ReadLoads(Reading);
    ReadNodeDisplacements(Reading);
}

void ReadStructureResults(const TStepReading& Reading)
{
    if (Reading.Is3D())
        ReadHeatpipes(Reading);
    ReadStructureForces(Reading);
    ReadAnchors(Reading);
    ReadPileFeet(Reading);
    ReadTunnelsAndHinges(Reading);
}

} // namespace

// The plan is chosen here and not again, so the dimension and call type must already be set in the
// model. For an unknown pair the exception leaves the constructor, as Run isn't there yet to catch
// it.
TDataLoader::TDataLoader(const TProjectDir& ProjectDir, TDataModel& Model, TResultData& Results)
    : FProjectDir(ProjectDir), FModel(Model), FResults(Results),
      FPlan(FindPlan(Model.GenInfo.Is3D, Model.CallType))
{
}

// Taken for a project directory that may be changed. The cast to const picks the other
// constructor; without it this one would call itself.
TDataLoader::TDataLoader(TProjectDir& ProjectDir, TDataModel& Model, TResultData& Results)
    : TDataLoader(std::as_const(ProjectDir), Model, Results)
{
    // What the user changed in the project since then has nothing to do with the results.
    if (FPlan.Reads.Has(rdSteps))
        ProjectDir.ReadAfterCalculation();
}

// Runs Read and returns whether it got to its end. On failure FLoadProblems holds the reason, and
// it is empty if the user cancelled. After success it may still hold problems that didn't stop the
// loading. Exceptions of other kinds pass through.
template <typename F> bool TDataLoader::Run(F Read)
{
    const TCodePageInUse CodePage(FProjectDir.CodePage());
    FLoadProblems.clear();
    try {
        Read();
        // Structures that make no sense don't keep the rest of the project from the user.
        QStringList Lines = FModel.StructureBuilder.TakeProblems();
        // Read may have left a text itself, for soil without material or unreadable groups. It
        // goes before the problems of structures.
        if (!FLoadProblems.isEmpty())
            Lines.prepend(FLoadProblems);
        FLoadProblems = Lines.join("\r\n");
        return true;
    } catch (const TLoadingStopped&) {
        FLoadProblems.clear();
    } catch (const ESvkException& Error) {
        // Structures that couldn't be built may be the reason why results don't fit.
        FLoadProblems = (QStringList(Error.Message()) + FModel.StructureBuilder.TakeProblems()).join("\r\n");
    } catch (const std::bad_alloc&) {
        FLoadProblems = TranslateText("Not enough memory to load this model.");
    } catch (const std::length_error&) {
        // Standard containers throw this when asked for more elements than they can ever hold.
        FLoadProblems = TranslateText("Not enough memory to load this model.");
    }
    return false;
}

// --- The whole project

bool TDataLoader::Load(int Step, int Phase, const TLoadProgress& Progress)
{
    TLoadSteps Steps(Progress);
    return Run([&] {
        LoadProject(Step, Phase, Steps);
        Steps.Next(0); // the user may have cancelled during the last step
    });
}

void TDataLoader::LoadProject(int Step, int Phase, TLoadSteps& Steps)
{
    // The generated 2D mesh belongs to no phase.
    const int FileNr = FPlan.Reads.Has(rdPhases) || FPlan.Is3D ? Phase : 0;
    // Step is -1 where the plan reads no steps. A 2D preview of phase 3 thus has the file number 3
    // and the step -1, while a generated 2D mesh has the file number 0.
    const TLoadedStep Wanted{
        .Phase = Phase, .Step = FPlan.Reads.Has(rdSteps) ? Step : -1, .LFile = FileNr, .WFile = FileNr};

    LoadMesh(FileNr, Steps);
    if (FPlan.Reads.Has(rdResults))
        LoadStep(Wanted, true, Steps);
    else if (FModel.CallType != catGeneratedMeshKNV2D) {
        // No step follows for this call type, so the processing that ReadStep would end with is
        // done here.
        Steps.Begin(TranslateText("Preparing the model"), 1);
        Steps.Next(1);
        ProcessAfterResultsLoaded(FModel, FResults);
    }
}

void TDataLoader::LoadMesh(int FileNr, TLoadSteps& Steps)
{
    // Memory is promised before it is there: a model that can't fit is refused before it is tried.
    const bool HasFiles3D = FPlan.Reads.Has(rdFiles3D);
    const QString MeshFile = HasFiles3D ? FProjectDir.ZMS() : FProjectDir.MSH();
    // At least twice the size of the mesh file must be available: a file of 3 GB needs 6 GB. A
    // missing file has size 0 and passes, to be reported by the readers. The exception gives the
    // same message as a real shortage.
    if (2 * QFileInfo(MeshFile).size() > AvailableMemory())
        throw std::bad_alloc();

    // The stages end where they do in the time that a large project takes.
    Steps.Begin(TranslateText("Reading mesh"), 0.55);
    const QString Materials = FProjectDir.MAT(FileNr);
    Steps.Fetch({MeshFile, HasFiles3D ? FProjectDir.ZIN() : FProjectDir.INP(), Materials,
                 FindStateParameterFile(FProjectDir, Materials)});
    // The input file is read before the mesh. Only a project of type ptSorvik3DComplete may lack
    // the 3D one; it gets default input, others fail.
    if (!HasFiles3D)
        ReadInputFile2D(FProjectDir.INP(), FModel);
    else if (ProjectFs::Exists(FProjectDir.ZIN()))
        ReadInputFile3D(FProjectDir.ZIN(), FModel);
    else if (FProjectDir.ProjectType() == ptSorvik3DComplete)
        SetDefaultInput3D(FModel);
    else
        throw EDataLoader("Could not find the ZIN file");
    if (HasFiles3D)
        ReadMeshFile3D(FProjectDir, FModel, Steps);
    else
        ReadMeshFile2D(MeshFile, FModel, Steps);
    if (FModel.CallType == catGeneratedMesh && HasFiles3D)
        ReadGeneratedConditions3D(FProjectDir, FModel);
    // From here on LoadPart doesn't read the mesh again.
    FHasMesh = true;
    LoadMaterials(FileNr);
    ProcessAfterMeshLoaded(FModel, FResults);
    // Keeps the model as it is before any step. ReadStep returns to this state before it reads
    // another one, so it must be taken after the processing of the mesh and before the first step.
    FMeshFileState = TMeshFileState(FModel);
    FModel.MeshStructureCount = FModel.Structures.IDCount();
}

void TDataLoader::LoadMaterials(int Phase)
{
    const ProjectFs::TOneLook Look(FProjectDir.OperationMode() != omSyncToTemp);
    const TGenInfo& Info = FModel.GenInfo;
    // The client isn't the loader's own, so every load sets it anew for this model.
    TMaterialClient& Client = GetMaterialClient();
    Client.SetIs3D(Info.Is3D);
    Client.VerticalAxis = Info.IsYUP ? caYAxis : caZAxis;
    Client.AllowFlow = Client.AllowFlowLinearUserDefined = FProjectDir.Is2D();
    Client.AllowMultipleMaterials = true;

    const QString FileName = FProjectDir.MAT(Phase);
    try {
        TMaterialFileReader(FileName, Info.StorageUnits)
            .Read(*FModel.Materials, true, {frsDontReadGUIDs, frsExpandLoadCases});
    } catch (const ESvkException& Error) {
        // Adds the name of the file, which the reader's own message may lack.
        throw EDataLoader(TranslateFormat("Could not read %s", FileName) + "\r\n" + Error.Message());
    }
    FModel.Materials->CopyPresentationUnitsFrom(Info.PresentationUnits);
    // These programs had no colours for structures.
    if (const TProjectType Type = FProjectDir.ProjectType();
        Type == ptSorvik3DKanvo || Type == ptSorvik2DVanilla || Type == ptSorvik2DVibra ||
        Type == ptSorvik2DFlow || Type == ptSorvik3DMerla)
        SetDefaultStructureMaterialColors(
            *FModel.Materials, [Colors = TColorManager()](int Index) { return Colors.Color(Index); });
    FModel.ResolveMaterials();
    ReadStateParameterNames(FindStateParameterFile(FProjectDir, FileName), FModel);
}

// Decides what clusters without material mean for this plan. Results of a calculation throw; a 2D
// preview goes on with a report; a 3D preview throws at the first load and reports at later ones.
void TDataLoader::TestSoilMaterials(const TStepFiles& Files, bool IsFirst)
{
    if (FPlan.SoilTest == stNone || FModel.TestSoilMat())
        return;
    QString Problem = TranslateText("Soil cluster without assigned material set detected.");
    // A missing file is the likely cause and is named before the general message. As each is put
    // in front, the materials file ends up first.
    for (const QString& Source : {Files.LXX.FileName(), FProjectDir.MAT(Files.Numbers.Phase)})
        if (!Source.isEmpty() && !ProjectFs::Exists(Source))
            Problem = TranslateText("Unable To find") + ": " + Source + "\r\n" + Problem;
    if (FPlan.SoilTest == stFails || (FPlan.SoilTest == stFailsAtFirst && IsFirst))
        throw EDataLoader(Problem);
    FLoadProblems = Problem;
}

// --- One step

bool TDataLoader::Reload(int Step, int Phase, const TLoadProgress& Progress)
{
    const TLoadedStep Former = FModel.LoadedStep;
    const TResultGroupSet FormerGroups = FResults.LoadedResultGroups();
    const auto FormerUnread = FUnread;
    // Where the plan reads steps, the step number alone tells whether there is anything to do;
    // otherwise the phase does. A plan without phases has nothing else to show.
    if (!FPlan.Reads.Has(rdPhases) ||
        (FPlan.Reads.Has(rdSteps) ? Step == Former.Step : Phase == Former.Phase)) {
        FLoadProblems.clear();
        return true;
    }

    TLoadSteps Steps(Progress);
    if (Run([&] {
            LoadStep({.Phase = Phase,
                      .Step = FPlan.Reads.Has(rdSteps) ? Step : -1,
                      .LFile = Phase,
                      .WFile = Phase},
                     false, Steps);
        }))
        return true;
    // ReadStep invalidates LoadedStep before it changes anything. If it is still the former one,
    // the attempt failed earlier, for example on a missing file, and the model is untouched.
    if (FModel.LoadedStep.Step == Former.Step && FModel.LoadedStep.Phase == Former.Phase)
        return false;

    // Kept aside because the next Run clears the text.
    const QString Problems = FLoadProblems;
    TLoadProgress Uncancelled;
    // The way back still shows progress but ignores the answer: the comma expression returns true
    // whatever Progress says. Otherwise a user who cancelled would also stop the return to the
    // former step.
    if (Progress)
        Uncancelled = [&](double Done, const QString& Activity) { return Progress(Done, Activity), true; };
    TLoadSteps StepsBack(Uncancelled);
    const bool IsRestored = Run([&] {
        LoadStep(Former, false, StepsBack);
        // LoadStep reads only the groups that still count as loaded, and the failed attempt may
        // have dropped some. These are read here, for which LoadedStep must be the former step
        // again. A failure is thrown on, so that the outer Run reports it.
        if (!LoadResultGroups(FormerGroups, Uncancelled))
            throw EDataLoader(FLoadProblems);
    });
    FUnread = FormerUnread; // the user knows about them
    // Then the model holds no step, so that any can be asked for.
    if (!IsRestored)
        FModel.LoadedStep = {.Phase = -1};
    FLoadProblems =
        IsRestored ? Problems : Problems + "\r\n" + TranslateText("The data model is not reinitialized.");
    return false;
}

// All that a step is read from, unless it names files of others.
QStringList TDataLoader::ExpectedFiles(const TLoadedStep& Wanted) const
{
    const ProjectFs::TOneLook Look(FProjectDir.OperationMode() != omSyncToTemp);
    QStringList Names{FProjectDir.LXX(Wanted.LFile), FProjectDir.WXX(Wanted.WFile),
                      FProjectDir.MAT(Wanted.Phase), FProjectDir.EXX(Wanted.Phase)};
    if (FPlan.Reads.Has(rdSteps))
        Names +=
            {FProjectDir.StepFile(Wanted.Step), FProjectDir.NXX(Wanted.Step), FProjectDir.SNN(Wanted.Phase)};
    return Names;
}

void TDataLoader::LoadStep(const TLoadedStep& Wanted, bool IsFirst, TLoadSteps& Steps)
{
    Steps.Begin(TranslateText("Reading results"), 0.65);
    Steps.Fetch(ExpectedFiles(Wanted));
    // Missing or unreadable files are reported before anything changes.
    const TStepFiles Files(FProjectDir, FModel, Wanted, &Steps);
    ReadStep(Files, IsFirst, nullptr, Steps);
}

void TDataLoader::ReadStep(const TStepFiles& Files, bool IsFirst, const TStepPart* Part, TLoadSteps& Steps)
{
    // Checked before LoadedStep is invalidated, so that Reload can tell that nothing has changed
    // yet.
    if (FModel.GenInfo.Is3D && FPlan.Reads.Has(rdPhases) && !Files.LXX.IsPresent() &&
        FModel.CallType != catPreviewIntermediateResults)
        throw EDataLoader(TranslateText("Unable To find") + ": " + Files.LXX.FileName());
    // The shares of this stage add up to 1: 0.2 here, then 0.5 and 0.3.
    Steps.Next(0.2);

    FModel.LoadedStep = {.Phase = -1}; // none, until all is read
    if (!IsFirst) {
        // What the former step changed is undone before anything is read, or it would mix with the
        // new step. The materials are read again because another phase can have a file of its own.
        FMeshFileState.Restore(FModel);
        ResetReInitializedData(FModel, FResults);
        LoadMaterials(Files.Numbers.Phase);
    }
    if (Part) {
        // Exactly the groups of the part are to be read, whatever was loaded before.
        FResults.UnloadResultGroups(AllResultGroups());
        FResults.SetLoadedResultGroups(Part->Groups);
    }
    // Null means that all places are read, also for a part that covers the whole mesh.
    const TStepPart* Places = Part && !Part->IsWholeMesh ? Part : nullptr;
    // A copy, since the number of steps is added from the control file. The model gets it only at
    // the end.
    TLoadedStep Loaded = Files.Numbers;
    if (FPlan.Reads.Has(rdSteps)) {
        const QString ControlFile = FProjectDir.SNN(Loaded.Phase);
        if (ProjectFs::Exists(ControlFile))
            ReadControlFile(ControlFile, FModel, Loaded.NSteps);
    }

    const TStepReading Reading{Files, FModel, FResults, Places};
    ReadCalculationType(Files.XXX, FModel.CalcInfo);
    ReadKernelInfo(Reading);
    ReadPresentQuantities(Reading);
    ReadSwitches(Reading);
    ReadClusterData(Reading);
    TestSoilMaterials(Files, IsFirst);
    if (Reading.Is3D())
        ReadVolumePiles(Reading); // other programs number them before the water loads
    ReadConditions(Reading);
    Steps.Next(0.5);
    ReadStructureResults(Reading);
    Steps.Next(0.3);
    // Plastic points are read for whole steps only.
    if (!Part)
        ReadPlasticPoints(Reading);
    Steps.Begin(TranslateText("Reading results"), 0.7);
    ReadStepResults(Files, Places, Steps);

    Steps.Begin(TranslateText("Preparing the model"), 1);
    Steps.Next(1);
    if (IsFirst)
        ProcessAfterResultsLoaded(FModel, FResults);
    else
        ProcessAfterReLoaded(FModel, FResults);
    // An exception anywhere above leaves the phase at -1, so a step read halfway isn't taken for a
    // loaded one.
    FModel.LoadedStep = Loaded;
}

// The soil's results and the kernel's notes.
void TDataLoader::ReadStepResults(const TStepFiles& Files, const TStepPart* Part, TLoadSteps& Steps)
{
    const TStepReading Reading{Files, FModel, FResults, Part};
    TCalcInfo& Info = FModel.CalcInfo;
    // The notes on unread groups belong to the step before. They are cleared before ReadGroups,
    // which adds those of this step.
    FUnread.clear();
    ReadCalculationMode(Reading);
    if (!Reading.Is3D())
        ReadUpdatedCoordinates(Reading);
    // The groups marked as loaded serve as the list of what to read; ReadGroups unloads those that
    // fail.
    ReadGroups(Reading, FResults.LoadedResultGroups(), Steps);
    // Flow steps have their notes in the NXX file and their time in another. For other steps a
    // part takes only the reached values, a whole step all notes.
    if (Files.IsFlow) {
        ReadFlowNotes(Files.NXX, Info);
        ReadFlowTime(FProjectDir.KG(), Files.Numbers.Step, Info);
    } else {
        (Part ? ReadReachedValues : ReadCalculationNotes)(Files.XXX, Reading.Is3D(), Files.Numbers.Step,
                                                          Info);
    }
}

// --- A part of one step after another

bool TDataLoader::LoadPart(int Step, int Phase, const TStepPart& Part, const TLoadProgress& Progress)
{
    Q_ASSERT(FPlan.Reads.Has(rdSteps));
    TLoadSteps Steps(Progress);
    return Run([&] {
        // Opened before anything changes, and needed for the key, which includes the layouts of
        // the files found.
        const TStepFiles Files(FProjectDir, FModel,
                               {.Phase = Phase, .Step = Step, .LFile = Phase, .WFile = Phase});
        // A block that this step lacks would otherwise keep the values of the step before.
        const QString Key = QString("%1 %2 %3 %4 %5")
                                .arg(Phase)
                                .arg(Files.Numbers.LFile)
                                .arg(Files.Numbers.WFile)
                                .arg(Files.XXX.Layout(), Files.NXX.Layout());
        // With the same phase, files, layout and groups, only the values of the step differ. Mesh,
        // materials and conditions then stay, which saves most of the reading. A part that covers
        // the whole mesh is read in full.
        if (!Part.IsWholeMesh && Key == FPhaseKey && Part.Groups == FResults.LoadedResultGroups())
            return ReadPartOfSamePhase(Files, Part, Steps);

        // The key is empty while reading and set only after success. After a failure the next call
        // can't take the short way on a half-read model.
        FPhaseKey.clear();
        const bool IsFirst = !FHasMesh;
        if (IsFirst)
            LoadMesh(Phase, Steps);
        ReadStep(Files, IsFirst, &Part, Steps);
        FPhaseKey = Key;
    });
}

void TDataLoader::ReadPartOfSamePhase(const TStepFiles& Files, const TStepPart& Part, TLoadSteps& Steps)
{
    const TStepReading Reading{Files, FModel, FResults, &Part};
    // Only the step is invalidated, since the phase and all that was read for it stay.
    FModel.LoadedStep.Step = -1;
    ReadCalculationType(Files.XXX, FModel.CalcInfo);
    if (!Part.Structures.empty()) {
        ReadStructureForces(Reading);
        ReadAnchors(Reading);
        ReadPileFeet(Reading);
        if (!Files.IsFlow)
            ReadDischarges(Reading);
        // The centre forces derive from the forces just read, so they come after them, and the
        // fields are told last.
        FModel.Structures.InterpolateCentreForces();
        FResults.StructureFields().ForcesChanged();
    }
    ReadStepResults(Files, &Part, Steps);
    FModel.LoadedStep.Step = Files.Numbers.Step;
}

// --- More of the same step

bool TDataLoader::LoadResultGroups(const TResultGroupSet& Groups, const TLoadProgress& Progress)
{
    // Groups already loaded are left out, and so are those whose files haven't changed since they
    // proved unreadable.
    const TResultGroupSet Missing = GroupsToRead(Groups);
    // These get a new try, so the old reasons no longer hold.
    Missing.ForEach([this](TResultGroup Group) { FUnread.erase(Group); });
    const bool IsLoaded = Run([&] {
        // Groups that aren't asked for are dropped. With A and B loaded, asking for A and C leaves
        // A and marks C, which is read below.
        FResults.SetLoadedResultGroups((Groups & FResults.LoadedResultGroups()) | Missing);
        if (Missing.IsEmpty() || !FPlan.Reads.Has(rdPhases))
            return;
        TLoadSteps Steps(Progress);
        Steps.Begin(TranslateText("Reading results"), 1);
        const TStepFiles Files(FProjectDir, FModel, FModel.LoadedStep);
        ReadGroups({Files, FModel, FResults}, Missing, Steps);
        ProcessAfterLoadResultGroups(FModel, FResults);
    });
    if (!IsLoaded) {
        FResults.UnloadResultGroups(Missing);
        // A cancelled load has no text and leaves no note, so the groups can be asked for again as
        // if nothing had happened.
        if (!FLoadProblems.isEmpty())
            LeaveUnread(Missing, FLoadProblems);
    }
    // Run can succeed although a group was unreadable. The answer is therefore taken from what is
    // loaded, not from IsLoaded.
    return Groups.IsSubsetOf(FResults.LoadedResultGroups());
}

void TDataLoader::ReadGroups(const TStepReading& Reading, const TResultGroupSet& Groups, TLoadSteps& Steps)
{
    // Before they are read: who completes a file meanwhile makes it worth another try. Parts are read once.
    const TResultFiles Files = Reading.Part ? TResultFiles() : VersionOfFiles(Reading.Files.Numbers);
    const auto Unread = ReadResultGroups(Reading, Groups, Steps);
    if (Unread.empty())
        return;
    TResultGroupSet UnreadGroups;
    // Starts from the text that is already there, so that earlier problems aren't lost. Several
    // groups may fail for one reason, hence the duplicates. If there was no text, the list starts
    // with an empty line, which trimming removes.
    QStringList Problems(FLoadProblems);
    for (const auto& [Group, Reason] : Unread) {
        FUnread[Group] = {Reason, Files};
        UnreadGroups.Include(Group);
        Problems += Reason;
    }
    FResults.UnloadResultGroups(UnreadGroups);
    Problems.removeDuplicates();
    FLoadProblems = Problems.join("\r\n").trimmed();
}

// Identifies the state of the files that result groups come from. Two results are compared to see
// whether a file has changed. Where the plan reads no steps, the step file has an empty name.
TDataLoader::TResultFiles TDataLoader::VersionOfFiles(const TLoadedStep& Step) const
{
    const QString StepFile = FPlan.Reads.Has(rdSteps) ? FProjectDir.StepFile(Step.Step) : QString();
    return {TFileVersion(StepFile), TFileVersion(FProjectDir.NXX(Step.NStep)),
            TFileVersion(FProjectDir.WXX(Step.WFile))};
}

TResultGroupSet TDataLoader::GroupsToRead(const TResultGroupSet& Groups) const
{
    TResultGroupSet Missing = Groups - FResults.LoadedResultGroups();
    // Saves a look at the files in the usual case that nothing failed.
    if (FUnread.empty())
        return Missing;
    const TResultFiles Files = VersionOfFiles(FModel.LoadedStep);
    // A group stays out only while its files are the same as when it failed. Once one of them has
    // been written again, the group is tried anew.
    for (const auto& [Group, Unread] : FUnread)
        if (Unread.DamagedFiles == Files)
            Missing.Exclude(Group);
    return Missing;
}

QStringList TDataLoader::ReasonsOfUnread(const TResultGroupSet& Groups) const
{
    QStringList Reasons;
    for (const auto& [Group, Unread] : FUnread)
        if (Groups.Has(Group) && !Reasons.contains(Unread.Reason))
            Reasons += Unread.Reason;
    return Reasons;
}

void TDataLoader::LeaveUnread(const TResultGroupSet& Groups, const QString& Reason)
{
    // Empty versions say that the reason isn't tied to a state of the files. ForgetRefused finds
    // the entries by this.
    Groups.ForEach([&](TResultGroup Group) { FUnread[Group] = {Reason, {}}; });
}

void TDataLoader::ForgetRefused()
{
    // Also drops the entries that ReadGroups made for a part, as they have empty versions too.
    std::erase_if(FUnread, [](const auto& Each) { return Each.second.DamagedFiles == TResultFiles(); });
}

// --- Notes on all steps

bool TDataLoader::LoadPhaseResults(TPhaseResults& PhaseResults, const TLoadProgress& Progress)
{
    if (!FPlan.Reads.Has(rdSteps)) {
        FLoadProblems = "No implementation for Loading the Phase Results.";
        return false;
    }
    // The pointers refer into PhaseResults, whose steps must not be added or removed while the
    // threads write to them.
    std::vector<TStepResult*> Steps;
    std::vector<QString> FileNames;
    for (TStepResult& Step : PhaseResults.Steps)
        if (Step.HasCalcInfo) {
            Steps.push_back(&Step);
            FileNames.push_back(FProjectDir.StepFile(Step.StepNr));
        }
    const std::int64_t Count = std::ssize(Steps);
    // A place for each step, so that threads don't share one and the messages can be gone through
    // in the order of steps.
    std::vector<QString> Problems(Count);
    const bool Is3D = FModel.GenInfo.Is3D, IsFlow = FProjectDir.ProjectType() == ptSorvik2DFlow;
    const auto ReadNotes = [&](TStepResult& Step, const QString& FileName) {
        if (IsFlow) {
            Step.Absent = AbsentQuantities({}, Is3D);
            ReadFlowNotes(TKernelFile("NXX", FileName), Step.CalcInfo);
            return;
        }
        const TKernelFile File = OpenStepFile(FileName, Is3D, Step.StepNr);
        Step.Absent = AbsentQuantities(File, Is3D);
        ReadCalculationType(File, Step.CalcInfo);
        if (!Is3D)
            ReadCalculationMode2D(File, Step.CalcInfo);
        ReadCalculationNotes(File, Is3D, Step.StepNr, Step.CalcInfo);
        if (Step.IsPhaseStep())
            ReadEnabledStructures(File, FModel, *PhaseResults.GetPhaseResult(Step.PhaseNr()));
    };
    // Counted by all reading threads while the progress is shown.
    std::atomic<std::int64_t> Done = 0;
    const auto ReadSteps = [&](const std::atomic<bool>& IsStopped) {
        ParallelFor(Count, [&](std::int64_t First, std::int64_t End) {
            // A step that fails counts as done too, because its exception is caught within the
            // loop. The stop is looked at before each step, so those under way are finished first.
            for (std::int64_t Index = First; Index < End && !IsStopped; ++Index, ++Done)
                try {
                    ReadNotes(*Steps[Index], FileNames[Index]);
                } catch (const ESvkException& Error) {
                    Problems[Index] = Error.Message();
                }
        });
    };
    FLoadProblems.clear();
    const auto ShowProgress = [&] {
        // Done reaches Count at the end, which would be behind the last step: of 10 steps, index 9
        // is the last one shown. As steps are read in parallel, it tells how many are done rather
        // than which one is being read.
        const std::int64_t Index = std::min<std::int64_t>(Done, Count - 1);
        if (!Progress(double(Index) / double(Count), TranslateFormat("Step %d", Steps[Index]->StepNr)))
            throw TLoadingStopped();
    };
    try {
        // The progress divides by Count and needs a last step, so it is shown only if there are
        // any.
        if (Progress && Count > 0) {
            ShowProgress();
            ReadBeside(ReadSteps, ShowProgress);
        } else {
            ReadSteps(false);
        }
    } catch (const TLoadingStopped&) {
        // FLoadProblems is still empty here, which tells a cancelled load from a failed one. Steps
        // read by then keep their notes.
        return false;
    }

    int BadCount = 0;
    for (std::int64_t Index = 0; Index < Count; ++Index)
        if (!Problems[Index].isEmpty()) {
            // A step without readable notes counts as having none, while the others remain usable.
            // Only the first message is shown in full: three bad steps give it and "and 2 more".
            Steps[Index]->HasCalcInfo = false;
            if (++BadCount == 1)
                FLoadProblems = Problems[Index];
        }
    if (BadCount > 1)
        FLoadProblems += "\r\n" + TranslateFormat("and %d more", BadCount - 1);
    return BadCount == 0;
}
