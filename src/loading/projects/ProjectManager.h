#pragma once

#include "core/MulticastEvent.h"
#include "loading/DataLoader.h"
#include "loading/projects/ProjectWatch.h"
#include "model/ModelPlaces.h"
#include "storage/project/ProjectDir.h"

#include <memory>
#include <optional>
#include <span>

// The general data of a project.
struct TProjectData
{
    QString UnitL, UnitF, UnitT, UnitTemp, UnitMass;
    QString Title, Comment;
    int GravityDirection = 2;
};

// One project: its phases, the model and results of the current step, and step changes. It needs no window:
//
//   TProjectManager Project("Dam.Q2D", catCalculationResults);
//   if (!Project.InitializeProject(12))
//       throw EReport(Project.Problems());
//   Project.PrepareResultData({ctUy});
//   const TResultQuery Settlement(Project.ResultData(), ctUy, {.IsSmoothed = true});
//
// Nothing here changes the project's files. Main thread only.
class TProjectManager
{
public:
    TProjectManager(const QString& ProjectFileName, TCallType CallType);
    virtual ~TProjectManager();
    TProjectManager(const TProjectManager&) = delete;
    TProjectManager& operator=(const TProjectManager&) = delete;

    // --- Opening, once
    // Reads only the project data and phases, for lists of steps.
    bool ReadProjectFile();
    // Also loads the model and results. StepOrPhase is a step, or a phase for previews and
    // catCalculationResultsPhase; there -1 means the last phase that has something to show.
    bool InitializeProject(int StepOrPhase, const TLoadProgress& Progress = {});
    // After it has failed because of its step: the last step that is worth trying with a new manager. The
    // failed one is added to Unreadable. No more than two steps of a phase are tried.
    std::optional<TStep> StepToTryInstead(std::vector<TStep>& Unreadable) const;
    // The translated reason why the last fallible call failed, or what it had to leave out, for a message
    // box. Empty after success or cancellation.
    const QString& Problems() const { return FProblems; }
    // False when the project file itself was refused.
    bool IsProjectFileRead() const { return FIsProjectFileRead; }
    // True while files are read. Progress dialogs handle events meanwhile; their handlers must not query the
    // model.
    bool IsLoading() const { return FIsLoading; }

    // --- Steps and phases
    const TPhaseDataList& PhaseList() const { return FWatch.Phases(); }
    // Steps with a result file, in the order of the phases.
    std::vector<TStep> ExistingSteps() const { return PhaseList().GetExistingStepsList(FProjectDir); }
    int Step() const { return FDataModel.LoadedStep.Step; }
    int Phase() const { return FDataModel.LoadedStep.Phase; }
    // False after a failed step change whose former step could not be read again either. There are no results
    // then.
    bool HasStep() const { return FDataLoader && Phase() >= 0; }
    // The caller shows Problems. ceDataModelError: the former step is still there if HasStep.
    // ceProjectModified: the mesh or the step belongs to another calculation than the phases here; see
    // ReloadPhaseData.
    TChangeStepErrorType SetStep(int Step, const TLoadProgress& Progress = {});
    // The last step of the phase, or its preview.
    TChangeStepErrorType SetPhase(int Phase, const TLoadProgress& Progress = {});
    // Loads the step and phase that were last loaded successfully.
    TChangeStepErrorType ReturnToLastStep(const TLoadProgress& Progress = {});
    // Reads the phases again, with what was defined and calculated since. While the project cannot be
    // reached, or what is shown was itself modified, the known ones stay. What was refused because of that is
    // asked for again afterwards.
    void ReloadPhaseData();
    // Another number after each ReloadPhaseData that has found other phases, names or files, or results that
    // had been refused.
    int PhasesRevision() const { return FWatch.Revision(); }
    // The calculation info of every step, or of no more than the last one of each phase, read on first use. A
    // step with an unreadable file has none, and Problems says why.
    const TPhaseResults& PhaseResults(TStepNotes Notes = TStepNotes::All);
    // Reads it now, for many steps. Returns false if the user cancelled.
    [[nodiscard]] bool PreparePhaseResults(TStepNotes Notes, const TLoadProgress& Progress);

    // --- Is it still the same project?
    const TProjectWatch& Watch() const { return FWatch; }
    // Of the same project, opened earlier.
    void ContinueWatch(const TProjectWatch& Earlier);
    // Of what is shown: the mesh and the loaded step.
    TProjectState State() const { return FWatch.StateOfShown(); }
    // The reason for the user not to read files in this state; empty for those that are the same.
    QString ReasonOf(TProjectState State) const;
    // A line with the names of all phases that are being calculated, for the top of that reason; or nothing.
    QString PhasesInCalculation() const;
    // ReasonOf, for results that somebody has asked for. It is empty, too, when the user is asked about the
    // modified project instead (OnModified).
    QString Refuse(TProjectState State) const;
    TMulticastEvent<> OnModified;
    // The user goes on with older results than those in the files. The project's name says so.
    void GoOnOutdated();
    // Whether older results than those in the files were shown when the phases were last read.
    bool IsOutdated() const { return FWatch.IsOutdated(); }

    // --- Model and results of the step
    const TDataModel& DataModel() const { return FDataModel; }
    TDataModel& DataModel() { return FDataModel; }
    const TResultData& ResultData() const { return FResultData; }
    TResultData& ResultData() { return FResultData; }
    // Loads what these quantities need, for immediate use: the next call or step change may free it again. To
    // keep results loaded, hold a TWantedResults.
    bool PrepareResultData(std::span<const TContourType> Quantities, const TLoadProgress& Progress = {});
    bool PrepareResultData(std::initializer_list<TContourType> Quantities)
    {
        return PrepareResultData(std::span(Quantities.begin(), Quantities.size()));
    }
    // Results that nobody wants stay in memory up to this size; the least recently used are freed first. The
    // default is a quarter of the memory that was available when the project was opened.
    void SetSpareResultsBudget(std::int64_t Bytes) { FSpareResultsBudget = Bytes; }
    // The water level of a 3D model, computed on first use. In 2D: DataModel().PhreaticLine.
    const TTriangulatedSurface& PhreaticSurface();

    // --- Events
    // Before results are read: views release what they built from them.
    TMulticastEvent<> OnPrepareLoading;
    // After reading, whether it succeeded or not.
    TMulticastEvent<> OnLoadingEnded;
    // Step and phase. The wanted results are loaded by then. Also fires when a failed step change has read
    // the former step again.
    TMulticastEvent<int, int> OnStepChanged;

    // Translates between the numbers of this mesh and calculation and what files hold. Keep it no longer than
    // a file is read or written.
    TModelPlaces Places() const { return TModelPlaces(FDataModel, &PhaseList()); }

    // --- Kind and names
    bool Is3D() const { return FDataModel.GenInfo.Is3D; }
    TCallType CallType() const { return FDataModel.CallType; }
    // As the menus see it, which may differ from ProjectDir().ProjectType(), the kind of its files.
    TProjectType ProjectType() const { return FDataModel.GenInfo.ProjectType; }
    const TProjectDir& ProjectDir() const { return FProjectDir; }
    const TProjectData& ProjectData() const { return FProjectData; }
    // To open it again. Unlike ProjectDir().Project(), never the private copy of a running calculation. It is
    // the name that was opened, or the project itself when the working copy of that name has gone.
    QString FileName() const { return FProjectDir.HasLeftCopy() ? HomeProjectFileName() : FFileName; }
    QString ProjectName() const;             // "Dam", or "<New project>"
    QString ProjectCaption() const;          // the same for titles and pages: "Dam (outdated)"
    QString HomeProjectFileName() const;     // of the project itself, also when a working copy is open
    QString StepName() const;                // "007"
    QString GetPhaseStepDescription() const; // "Excavation (2/7)"
    QString FileListText() const;            // for the list of recent files: "Dam.Q2D (step 007)"

protected:
    TProjectDir& WritableProjectDir() { return FProjectDir; }

    // Hooks for a derived class, in the order in which they are called.
    virtual void ModelLoaded() {}     // once, by a successful InitializeProject
    virtual void StepLoaded() {}      // before every OnStepChanged
    virtual void StepChangeEnded() {} // after a step change that touched the model, also a failed one
    virtual void PhasesReloaded() {}  // when ReloadPhaseData has changed what views show
    // What could not be read for a view that asked for results or notes, once.
    virtual void ProblemsFound(const QString&) {}

private:
    friend class TWantedResults;

    TResultGroupSet WantedGroups() const;
    TResultGroupSet SpareGroupsToKeep(const TResultGroupSet& Needed) const;
    bool CheckPhase(int StepOrPhase);
    TStep FirstStep(int StepOrPhase);
    bool InitializeDataModel(const TStep& Step, const TLoadProgress& Progress);
    TChangeStepErrorType ChangeStep(int Step, int Phase, const TLoadProgress& Progress);
    bool ReloadStep(int Step, int Phase, const TLoadProgress& Progress);
    void NormalizeProjectType();
    void IncludeLoadsOfPhase(const TLoadProgress& Progress);
    void AnnounceStep();
    void LeaveOutRefused(TPhaseResults& Results);
    bool MayReadResults(const TResultGroupSet& Missing);

    QString FFileName;
    TProjectDir FProjectDir;
    TProjectData FProjectData;
    TDataModel FDataModel;
    TProjectWatch FWatch{FProjectDir, FDataModel};
    TResultData FResultData{FDataModel};
    std::unique_ptr<TDataLoader> FDataLoader;
    std::unique_ptr<TPhaseResults> FPhaseResults;
    std::vector<std::weak_ptr<const TResultGroupSet>> FWantedGroups;
    std::vector<TResultGroup> FRecentGroups; // most recently requested first
    std::int64_t FSpareResultsBudget;
    TStep FLastStep;
    std::optional<TStep> FUnreadableStep;
    std::pair<std::vector<QString>, TMaximumLoads> FLargestLoads; // of these step files
    bool FIsProjectFileRead = false;
    bool FIsLoading = false;
    bool FHasPhreaticSurface = false;
    QString FProblems;
};

// The result groups needed for the quantities. Throws EDataLoader for a quantity that no view can request.
TResultGroupSet ResultGroupsOfContourTypes(std::span<const TContourType> Quantities);
