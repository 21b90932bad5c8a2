#include "loading/projects/ProjectManager.h"

#include "core/text/Translate.h"
#include "loading/projects/ProjectFiles.h"
#include "loading/projects/ProjectLoader.h"
#include "results/PhreaticSurface.h"
#include "storage/project/CompatibilityChecker.h"

#include <QFileInfo>

#include <algorithm>

namespace {

constexpr bool IsPreview(TCallType CallType)
{
    return CallType == catWaterPreview || CallType == catPreview;
}
constexpr bool HasSteps(TCallType CallType)
{
    return CallType == catCalculationResults || CallType == catPreviewIntermediateResults;
}

} // namespace

TProjectManager::TProjectManager(const QString& ProjectFileName, TCallType CallType)
    : FProjectDir(ProjectFileName, CallType == catPreviewIntermediateResults ? omSyncToTemp : omNormal)
{
    FDataModel.CallType = CallType;
    FDataModel.GenInfo.ProjectType = FProjectDir.ProjectType();
    FDataModel.GenInfo.Is3D = FProjectDir.ProjectType() != ptUndefined && !FProjectDir.Is2D();
}

TProjectManager::~TProjectManager() = default;

// --- Opening

bool TProjectManager::ReadProjectFile()
{
    FProblems.clear();
    const TProjectLoader* Loader = TProjectLoader::Find(FProjectDir.ProjectType());
    QString Message;
    bool IsRead = Loader && Loader->Load(FProjectDir, FProjectData, Message) &&
                  TCompatibilityChecker::Check(FProjectDir, Message);
    if (IsRead) {
        TGenInfo& Info = FDataModel.GenInfo;
        try {
            Info.SetUnitL(FProjectData.UnitL);
            Info.SetUnitF(FProjectData.UnitF);
            Info.SetUnitT(FProjectData.UnitT);
        } catch (const EUnitConverter& Error) {
            Message = TranslateFormat("Could not read %s", FProjectDir.OPI()) + "\r\n" + Error.Message();
            IsRead = false;
        }
        // Unless the input file knows better. 2D models have no Z.
        Info.IsYUP = !Info.Is3D || IsYUpForGravityDirection(FProjectData.GravityDirection);
        Info.UnitTemp = FProjectData.UnitTemp;
        Info.UnitMass = FProjectData.UnitMass;
        Info.UnitEnergy = "kWh";
        Info.UnitPower = "kW";
    }
    if (!IsRead) {
        // A calculation that has written nothing yet is no failure worth a message.
        if (CallType() != catPreviewIntermediateResults)
            FProblems = Message.isEmpty() ? TranslateText("Unable to load this project") : Message;
        return false;
    }
    ReloadPhaseData();
    if (FProjectDir.Is2D() && HasDynamics(FPhaseList))
        FDataModel.GenInfo.ProjectType = ptSorvik2DVibra;
    return true;
}

bool TProjectManager::InitializeProject(int StepOrPhase, const TLoadProgress& Progress)
{
    if (!ReadProjectFile())
        return false;
    TCallType& CallType = FDataModel.CallType;
    int Step = -1, Phase = StepOrPhase;
    if (CallType == catCalculationResultsPhase) {
        // What there is of the phase: results, else its preview, else the mesh.
        Step =
            FPhaseList.DetermineLastStepOfPhase(Phase < 0 ? FPhaseList.GetLastPhaseIDWithResults() : Phase);
        if (Step >= 0 && FProjectDir.HasStepFile(Step)) {
            CallType = catCalculationResults;
            Phase = FPhaseList.DeterminePhaseIDOfStep(Step);
        } else {
            Step = -1;
            Phase = FPhaseList.GetLastPhaseIDForPreview();
            CallType = Phase >= 0 ? catPreview : catGeneratedMesh;
        }
    } else if (IsPreview(CallType)) {
        Phase = std::max(Phase, 0);
    } else if (CallType == catPreviewIntermediateResults) {
        Phase = FProjectDir.PreviewIntermediateResultsPhaseID();
        Step = FPhaseList.DetermineLastStepOfPhase(Phase);
    } else {
        Step = StepOrPhase;
        if (const int PhaseOfStep = FPhaseList.DeterminePhaseIDOfStep(Step); PhaseOfStep >= 0)
            Phase = PhaseOfStep;
    }

    FResultData.Reset(); // the call type decides what is loaded at first
    try {
        FDataLoader = std::make_unique<TDataLoader>(FProjectDir, FDataModel, FResultData);
    } catch (const EDataLoader& Error) {
        FProblems = Error.Message();
        return false;
    }
    const bool IsLoaded = FDataLoader->Load(Step, std::max(Phase, 0), Progress);
    FProblems = FDataLoader->LoadProblems();
    if (!IsLoaded) {
        FDataLoader.reset(); // another step needs more than there is of the model
        return false;
    }
    StepWasLoaded();
    return true;
}

// After loading, the kinds of older programs that hold the same are one kind for the menus.
void TProjectManager::StepWasLoaded()
{
    TGenInfo& Info = FDataModel.GenInfo;
    if (Info.ProjectType == ptSorvik2DClassic)
        Info.ProjectType = ptSorvik2DVanilla;
    if (Info.ProjectType == ptSorvik2DVanilla && HasSteps(CallType()) && Info.HasDynamicResults)
        Info.ProjectType = ptSorvik2DVibra;
    if (Info.ProjectType == ptSorvik3DCompleteOld ||
        (Info.ProjectType == ptSorvik3DKanvo && Info.NrNodesPerElement == 10))
        Info.ProjectType = ptSorvik3DComplete;
    const TPhaseData* PhaseData = FPhaseList.GetPhase(Phase());
    if (PhaseData && (HasSteps(CallType()) || IsPreview(CallType())))
        FDataModel.CalcInfo.CalculationTypeFromPhase = PhaseData->Parameters.CalcType;
    OnStepChanged.Notify(Step(), Phase());
}

// --- Steps and phases

namespace {
auto PhaseSource(const TProjectDir& ProjectDir, TCallType CallType)
{
    const TProjectLoader* Loader = TProjectLoader::Find(ProjectDir.ProjectType());
    return CallType == catPreviewIntermediateResults || !Loader ? LoadPhasesFromLog : Loader->LoadPhases;
}
} // namespace

void TProjectManager::ReloadPhaseData()
{
    FPhaseResults.reset(); // refers to the phases
    FPhaseList.Clear();
    PhaseSource(FProjectDir, CallType())(FProjectDir, FPhaseList, true);
}

bool TProjectManager::PhasesChanged() const
{
    TPhaseDataList Phases;
    PhaseSource(FProjectDir, CallType())(FProjectDir, Phases, false);
    return !Phases.IsIdenticalTo(FPhaseList);
}

TChangeStepErrorType TProjectManager::SetStep(int Step, const TLoadProgress& Progress)
{
    const std::vector<TStep> Steps = ExistingSteps();
    const auto Found = std::ranges::find(Steps, Step, &TStep::Step);
    return Found == Steps.end() ? ceStepNotFound : ChangeStep(Step, Found->Phase, Progress);
}

TChangeStepErrorType TProjectManager::SetPhase(int Phase, const TLoadProgress& Progress)
{
    if (!IsPreview(CallType()))
        return ChangeStep(FPhaseList.DetermineLastStepOfPhase(Phase), Phase, Progress);
    const TPhaseData* PhaseData = FPhaseList.GetPhase(Phase);
    return PhaseData && PhaseData->HasPreviewData ? ChangeStep(-1, Phase, Progress) : ceStepNotFound;
}

TChangeStepErrorType TProjectManager::ChangeStep(int Step, int Phase, const TLoadProgress& Progress)
{
    FProblems.clear();
    if (!FDataLoader)
        return ceStepNotFound;
    if (IsPreview(CallType()) ? Phase == this->Phase() : Step == this->Step())
        return ceNone;
    if (PhasesChanged())
        return ceProjectModified;
    OnPrepareLoading.Notify();
    FHasPhreaticSurface = false;
    const bool IsLoaded = FDataLoader->Reload(Step, Phase, Progress);
    FProblems = FDataLoader->LoadProblems();
    if (!IsLoaded)
        return ceDataModelError;
    // The step is valid without them: groups that fail read as NaN, and Problems says why.
    if (!FDataLoader->LoadResultGroups(FResultData.LoadedResultGroups() | WantedGroups(), Progress))
        FProblems = (FProblems + "\r\n" + FDataLoader->LoadProblems()).trimmed();
    StepWasLoaded();
    return ceNone;
}

const TPhaseResults& TProjectManager::PhaseResults()
{
    if (!FPhaseResults) {
        FProblems.clear();
        FPhaseResults = std::make_unique<TPhaseResults>(FPhaseList, FProjectDir);
        if (FDataLoader && !FDataLoader->LoadPhaseResults(*FPhaseResults))
            FProblems = FDataLoader->LoadProblems();
        FPhaseResults->FixCalcInfo();
    }
    return *FPhaseResults;
}

// --- Results

TResultGroupSet TProjectManager::WantedGroups() const
{
    TResultGroupSet Union;
    for (const auto& Reference : FWantedGroups)
        if (const auto Groups = Reference.lock())
            Union = Union | *Groups;
    return Union;
}

bool TProjectManager::PrepareResultData(std::span<const TContourType> Quantities,
                                        const TLoadProgress& Progress)
{
    FProblems.clear();
    if (!FDataLoader)
        return false;
    TResultGroupSet Groups = ResultGroupsOfContourTypes(Quantities) | WantedGroups();
    if (FResultData.IsLoaded(rbPSteadyWithSuction))
        Groups.Include(rgSteadyPorePressure); // somebody may ask for the phreatic surface
    if (!Groups.IsSubsetOf(FResultData.LoadedResultGroups()))
        OnPrepareLoading.Notify();
    const bool IsLoaded = FDataLoader->LoadResultGroups(Groups, Progress);
    FProblems = FDataLoader->LoadProblems();
    return IsLoaded;
}

const TTriangulatedSurface& TProjectManager::PhreaticSurface()
{
    if (FDataModel.GenInfo.Is3D && !FHasPhreaticSurface)
        FDataModel.PhreaticSurface = BuildPhreaticSurface(FResultData);
    FHasPhreaticSurface = true;
    return FDataModel.PhreaticSurface;
}

// --- Names

QString TProjectManager::ProjectName() const
{
    const QString& Name = FProjectDir.HomeProject();
    return Name.isEmpty() || Name == "*" ? TranslateText("<New project>") : Name;
}

QString TProjectManager::HomeProjectFileName() const
{
    const QString Project = FProjectDir.Project();
    const QString Folder =
        FProjectDir.HomeProjectDir().isEmpty() ? QFileInfo(Project).path() : FProjectDir.HomeProjectDir();
    return (Folder.endsWith('/') ? Folder : Folder + '/') + ProjectName() +
           Project.mid(Project.lastIndexOf('.'));
}

QString TProjectManager::StepName() const
{
    if (CallType() == catGeneratedMesh || CallType() == catMeshPointSelection ||
        CallType() == catGeneratedMeshKNV2D)
        return "0";
    const int Number = IsPreview(CallType()) ? Phase() : Step();
    return TPhaseDataList::DetermineExtensionFromStepNumber(Number).mid(1);
}

QString TProjectManager::GetPhaseStepDescription() const
{
    const TPhaseData* PhaseData = FPhaseList.GetPhase(Phase());
    if (!PhaseData || (!HasSteps(CallType()) && !IsPreview(CallType())))
        return {};
    return IsPreview(CallType())
               ? PhaseData->Description()
               : QString("%1 (%2/%3)").arg(PhaseData->Description()).arg(Phase()).arg(Step());
}

QString TProjectManager::FileListText() const
{
    return HasSteps(CallType()) || CallType() == catCalculationResultsPhase
               ? QString("%1 (%2 %3)").arg(HomeProjectFileName(), TranslateText("step"), StepName())
               : QString();
}
