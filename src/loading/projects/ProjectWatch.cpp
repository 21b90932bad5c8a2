#include "loading/projects/ProjectWatch.h"

#include "core/text/TextCodecs.h"
#include "loading/projects/ProjectFiles.h"
#include "loading/projects/ProjectLoader.h"
#include "model/DataModel.h"
#include "platform/DriveCheck.h"
#include "platform/HeldFiles.h"
#include "platform/ProjectFs.h"

#include <QFile>

namespace {

bool HaveSameFiles(const TPhaseDataList& A, const TPhaseDataList& B)
{
    for (int Index = 0; Index < A.Count(); ++Index)
        if (A[Index].HasResults != B[Index].HasResults || A[Index].HasPreviewData != B[Index].HasPreviewData)
            return false;
    return true;
}

// Windows lets nobody read a file that another program is writing. Only who opens the project waits for that.
bool IsBeingWritten(const QString& TextFile)
{
    QFile File(ProjectFs::Find(TextFile));
    return !File.fileName().isEmpty() && !OpenToRead(File, {});
}

// The end is missing while the input program writes the file, and a network drive may show it with its former
// size for another second. Other programs may end it without a line end for good.
bool IsCut(const QString& TextFile)
{
    constexpr qint64 LongestWriting = 10; // s
    QFile File(ProjectFs::Find(TextFile));
    if (File.fileName().isEmpty())
        return false;
    if (!OpenToRead(File, {}))
        return true;
    return File.size() > 0 && File.seek(File.size() - 1) && File.read(1) != "\n" &&
           std::abs(File.fileTime(QFile::FileModificationTime).secsTo(QDateTime::currentDateTime())) <
               LongestWriting;
}

// Whether the input file has another weight of water, gravity or kind of analysis. Heads, accelerations and
// forces follow from these and the results, whose files don't name them.
bool HasOtherGeneralData(const TProjectDir& Files, const TDataModel& Shown)
{
    const TGenInfo& Known = Shown.GenInfo;
    const bool HasFiles3D = Known.Is3D && Shown.CallType != catGeneratedMeshKNV2D;
    const QString FileName = HasFiles3D ? Files.ZIN() : Files.INP();
    if (IsBeingWritten(FileName))
        return false;
    TDataModel Now;
    Now.GenInfo = Known;
    try {
        (HasFiles3D ? ReadInputFile3D : ReadInputFile2D)(FileName, Now);
    } catch (const ESvkException&) { // it is half written, or there is none
        return false;
    }
    const auto Values = [](const TGenInfo& Info) {
        return std::tuple(Info.AnalysisType, Info.WWater, Info.Gravity, Info.GravityAngle);
    };
    return Values(Now.GenInfo) != Values(Known);
}

// Whether the numbers in the files are in other units than those that they are read in.
bool HasOtherUnits(const TProjectDir& Files, const TGenInfo& Known)
{
    const TCodePageInUse CodePage(Files.CodePage());
    const TProjectLoader* Loader = TProjectLoader::Find(Files.ProjectType());
    TProjectData Data;
    QString Problem;
    if (!Loader || !Loader->Load(Files, Data, Problem))
        return false;
    TGenInfo Now;
    try {
        Now.SetUnitL(Data.UnitL);
        Now.SetUnitF(Data.UnitF);
        Now.SetUnitT(Data.UnitT);
    } catch (const EUnitConverter&) {
        return true;
    }
    return Now.UnitL() != Known.UnitL() || Now.UnitF() != Known.UnitF() || Now.UnitT() != Known.UnitT() ||
           Data.UnitTemp != Known.UnitTemp;
}

} // namespace

// The files at one moment, for one question.
class TProjectWatch::TLook
{
public:
    // The files of a running calculation are copied when they are asked for: their folder changes meanwhile.
    explicit TLook(const TProjectWatch& Watch)
        : FWatch(Watch), FFolders(Watch.FFiles.OperationMode() != omSyncToTemp)
    {
    }

    // Those that were read completely. There are none while another program is writing them.
    const TPhaseDataList& Phases()
    {
        if (!FPhases && (IsHeldByWriter() || !FWatch.LoadPhases(FPhases.emplace(), false) || IsUnfinished()))
            FPhases.emplace();
        return *FPhases;
    }

private:
    bool IsHeldByWriter() const
    {
        const TProjectDir& Files = FWatch.FFiles;
        return IsBeingWritten(Files.OPI()) ||
               (FWatch.CallType() == catPreviewIntermediateResults && IsBeingWritten(Files.LOG()));
    }
    bool IsUnfinished() const
    {
        for (int Index = 0; Index < FWatch.FPhases.Count(); ++Index) {
            const TPhaseData& Known = FWatch.FPhases[Index];
            const TPhaseData* Phase = FPhases->GetPhase(Known.ID());
            if (!Phase || Phase->NrSteps() < Known.NrSteps())
                return IsCut(FWatch.FFiles.OPI());
        }
        return false;
    }

    const TProjectWatch& FWatch;
    const ProjectFs::TOneLook FFolders;
    std::optional<TPhaseDataList> FPhases;
};

TCallType TProjectWatch::CallType() const
{
    return FShown.CallType;
}

TStep TProjectWatch::Shown() const
{
    return {FShown.LoadedStep.Step, FShown.LoadedStep.Phase};
}

bool TProjectWatch::LoadPhases(TPhaseDataList& Phases, bool IsWithPictures) const
{
    const TCodePageInUse CodePage(FFiles.CodePage());
    const TProjectLoader* Loader = TProjectLoader::Find(FFiles.ProjectType());
    if (CallType() != catPreviewIntermediateResults)
        return Loader && Loader->LoadPhases(FFiles, Phases, IsWithPictures);
    // Without any step it has not begun, or the kernel is writing its log.
    return LoadPhasesFromLog(FFiles, Phases, IsWithPictures) && Phases[0].NrSteps() > 0;
}

// --- What was read

void TProjectWatch::ReadPhases()
{
    const TLook Now(*this);
    TPhaseDataList Phases;
    if (LoadPhases(Phases, true) || FPhases.Count() == 0)
        FPhases = std::move(Phases);
    ++FRevision;
}

void TProjectWatch::BeginModel(const TStep& First)
{
    const TLook Now(*this);
    FVersion = {FFiles, {}, CallType()};
    FVersion.Follow(FFiles, FPhases, CallType());
    FResults = ResultsOf(First);
}

TFileVersion TProjectWatch::ResultsOf(const TStep& Step) const
{
    if (ShowsSteps(CallType()))
        return TFileVersion(FFiles.StepFile(Step.Step));
    if (!ShowsPreview(CallType()))
        return {};
    // One for all files of the phase
    const int Phase = std::max(Step.Phase, 0);
    TFileVersion Version(FFiles.LXX(Phase));
    const auto Add = [&](const TFileVersion& File) {
        Version.Size += File.Size;
        Version.Time = std::max(Version.Time, File.Time);
    };
    Add(TFileVersion(FFiles.WXX(Phase)));
    if (Version.Size >= 0) // all phases may share their materials, also one that was removed
        Add(TFileVersion(FFiles.MAT(Phase)));
    return Version;
}

void TProjectWatch::StepRead(const TFileVersion& Results)
{
    FResults = Results;
    SetKnown(TProjectState::Same);
}

// --- What may be read now

TProjectState TProjectWatch::StateOfModel() const
{
    TLook Now(*this);
    return StateOfModel(Now);
}

TProjectState TProjectWatch::StateOfModel(TLook& Now) const
{
    if (!IsDriveResponding(FFiles.HomeProjectDir()))
        return TProjectState::Unreachable;
    if (const TProjectState Mesh = FVersion.StateOf({}, {FFiles, {}, CallType()});
        Mesh != TProjectState::Same)
        return Mesh;
    // Without phases, another program is writing them and the units, and reading these would wait for it.
    const bool IsModified = IsCalculatedAnew(Now) ||
                            (Now.Phases().Count() > 0 &&
                             (HasOtherUnits(FFiles, FShown.GenInfo) || HasOtherGeneralData(FFiles, FShown)));
    return IsModified ? TProjectState::Modified : TProjectState::Same;
}

// More steps are the progress of a running calculation, fewer those of a new one.
bool TProjectWatch::IsCalculatedAnew(TLook& Now) const
{
    if (CallType() != catPreviewIntermediateResults || FPhases.Count() == 0 || Now.Phases().Count() == 0)
        return false;
    const TPhaseData &Phase = Now.Phases()[0], &Known = FPhases[0];
    return Phase.ID() != Known.ID() || Phase.LastStep < Known.LastStep;
}

TProjectState TProjectWatch::StateOfShown() const
{
    TLook Now(*this);
    return StateOfShown(Now);
}

TProjectState TProjectWatch::StateOfShown(TLook& Now) const
{
    if (const TProjectState Model = StateOfModel(Now);
        Model != TProjectState::Same || FShown.LoadedStep.Phase < 0)
        return Model;
    const TFileVersion File = ResultsOf(Shown());
    if (File.Size < 0 || File == FResults)
        return IsRemoved(Shown(), File.Size >= 0, Now) ? TProjectState::Modified : TProjectState::Same;
    return StateOfPhaseAt(Shown()) == TProjectState::Calculating ? TProjectState::Calculating
                                                                 : TProjectState::Modified;
}

// A step without a file mixes with nothing, unless its phase has lost its results. With or without one, it
// has gone with its phase, and is of an earlier calculation when that has other steps now.
bool TProjectWatch::IsRemoved(const TStep& Step, bool HasFile, TLook& Now) const
{
    if ((!ShowsPreview(CallType()) && CallType() != catCalculationResults) || Now.Phases().Count() == 0)
        return false;
    const TPhaseData *Phase = Now.Phases().GetPhase(Step.Phase), *Known = FPhases.GetPhase(Step.Phase);
    const auto HasOnlyOthers = [&](const TPhaseData* Data) {
        return Data && Data->NrSteps() > 0 && (Step.Step < Data->FirstStep || Step.Step > Data->LastStep);
    };
    if (Known && (!Phase || (ShowsSteps(CallType()) && HasOnlyOthers(Phase) && !HasOnlyOthers(Known))))
        return true;
    return !HasFile && (!Phase || (ShowsSteps(CallType()) && Phase->NrSteps() == 0));
}

TProjectState TProjectWatch::StateBefore(const TStep& Step) const
{
    TLook Now(*this);
    const TProjectState Model = StateOfModel(Now);
    if (Model != TProjectState::Same)
        return Model;
    // While what is shown is outdated, the phases stay, and a file may be that of another one by now.
    return IsRemoved(Step, false, Now) ? TProjectState::Modified : StateOfPhaseAt(Step);
}

TProjectState TProjectWatch::StateOfPhaseAt(const TStep& Step) const
{
    const TProjectState State = FVersion.StateOf(Step, {FFiles, FPhases, CallType(), Step});
    if (State != TProjectState::Modified && State != TProjectState::Calculating)
        return State;
    TLook Now(*this);
    // Files behind the last step that the phase has now are left over, and wait for nothing.
    const TPhaseData* Phase = Now.Phases().Count() > 0 ? Now.Phases().GetPhase(Step.Phase) : nullptr;
    const TPhaseDataList& Phases = Phase && Phase->NrSteps() > 0 ? Now.Phases() : FPhases;
    // Only all steps of its phase tell whether they are complete. Then they would be followed.
    TProjectVersion Followed = FVersion;
    Followed.Follow(FFiles, Phases, CallType());
    const bool IsComplete = Followed.StateOf(Step, {FFiles, Phases, CallType(), Step}) == TProjectState::Same;
    return IsComplete ? TProjectState::Modified : TProjectState::Calculating;
}

std::vector<TProjectState> TProjectWatch::StatesBefore(std::span<const TStep> Steps) const
{
    TLook Now(*this);
    if (const TProjectState Model = StateOfModel(Now); Model != TProjectState::Same)
        return std::vector(Steps.size(), Model);
    std::vector<TProjectState> States = FVersion.StatesOf(Steps, {FFiles, FPhases, CallType()});
    for (std::size_t Index = 0; Index < Steps.size(); ++Index)
        if (States[Index] == TProjectState::Same && IsRemoved(Steps[Index], false, Now))
            States[Index] = TProjectState::Modified;
    return States;
}

// --- What the user knows

void TProjectWatch::SetKnown(TProjectState State)
{
    FKnown = State;
    FGoesOnOutdated = FGoesOnOutdated && IsOutdated();
}

bool TProjectWatch::Update()
{
    TLook Now(*this);
    const TProjectState State = StateOfShown(Now);
    if (State == TProjectState::Unreachable)
        return false;
    // Another program is writing the phases: what was removed is not back, and what is new comes later.
    if (State == TProjectState::Same && FPhases.Count() > 0 && Now.Phases().Count() == 0) {
        Refused(TProjectState::Unreachable);
        return false;
    }
    SetKnown(State);
    // Beside results of another calculation, the phases would name the wrong steps.
    const bool HasOthers = State == TProjectState::Same && FollowPhases(Now);
    const bool HasRefused = FRefused != TProjectState::Same && FRefused != State;
    if (!HasOthers && !HasRefused)
        return false;
    FRefused = TProjectState::Same;
    ++FRevision;
    return true;
}

bool TProjectWatch::FollowPhases(TLook& Now)
{
    const auto VersionWith = [this](const TPhaseDataList& Phases) {
        TProjectVersion Version = FVersion;
        Version.Follow(FFiles, Phases, CallType());
        return Version;
    };
    const TPhaseDataList& Found = Now.Phases();
    if (Found.Count() == 0 ||
        (Found.IsIdenticalTo(FPhases) && HaveSameFiles(Found, FPhases) && VersionWith(Found) == FVersion))
        return false;
    TPhaseDataList Phases;
    if (!LoadPhases(Phases, true) || !Phases.IsIdenticalTo(Found)) // another program is writing them
        return false;
    FVersion = VersionWith(Phases);
    FPhases = std::move(Phases);
    return true;
}

bool TProjectWatch::IsOutdated() const
{
    return FKnown == TProjectState::Modified || FKnown == TProjectState::Calculating;
}

void TProjectWatch::Refused(TProjectState State) const
{
    if (State != TProjectState::Calculating) // that phase is followed when it is complete
        FRefused = State;
}
