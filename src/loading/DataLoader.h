#pragma once

#include "loading/LoadProgress.h"
#include "loading/mesh/ModelPreparation.h"
#include "loading/projects/ProjectVersion.h"
#include "model/phases/PhaseResults.h"
#include "platform/SvkException.h"
#include "results/ResultData.h"

#include <map>

class TProjectDir;
struct TLoadPlan;
struct TStepFiles;
struct TStepPart;
struct TStepReading;

class EDataLoader : public ESvkException
{
    using ESvkException::ESvkException;
};

// Fills a data model and its results from the kernel's files, according to the model's call type: first the
// whole project, then other steps, more result groups, or the calculation info of every step. Windows use it
// through TProjectManager; tools with their own model create their own loader.
//
// Bad file contents never throw from here. The functions return false on failure and LoadProblems gives the
// reason; it is empty if the user cancelled.
class TDataLoader
{
public:
    // Model.CallType, GenInfo.Is3D and GenInfo.ProjectType must be set. Throws "No implementation" for a call
    // type that loads nothing.
    TDataLoader(TProjectDir& ProjectDir, TDataModel& Model, TResultData& Results);
    // For a second model of a project that is open.
    TDataLoader(const TProjectDir& ProjectDir, TDataModel& Model, TResultData& Results);

    // Fills an empty model. Previews and meshes have a phase but no step: pass -1.
    bool Load(int Step, int Phase, const TLoadProgress& Progress = {});
    // Loads another step, with the initial result groups. On failure the previous step is restored, with all
    // that was loaded.
    bool Reload(int Step, int Phase, const TLoadProgress& Progress = {});
    // Reads those of the groups that are missing; on large meshes other groups are freed. Unreadable groups
    // do not count as loaded, and cost no other.
    bool LoadResultGroups(const TResultGroupSet& Groups, const TLoadProgress& Progress = {});
    // Those that it would read. Damaged ones are tried again only when their files have changed.
    TResultGroupSet GroupsToRead(const TResultGroupSet& Groups) const;
    // Why groups of the loaded step could not be read, each reason once.
    QStringList ReasonsOfUnread(const TResultGroupSet& Groups) const;
    // Gives the reason for groups that must not be read now.
    void LeaveUnread(const TResultGroupSet& Groups, const QString& Reason);
    // Those reasons have gone.
    void ForgetRefused();
    // For curves, in place of Load and Reload: loads the calculation info of a step and a part of its
    // results. The mesh is read once, and activity, materials and water once per phase. After a failure
    // another step may be loaded, unless it was the first call: the model is then of no use.
    bool LoadPart(int Step, int Phase, const TStepPart& Part, const TLoadProgress& Progress = {});
    // LoadPart reads the phase's files again: they may have changed since the last call.
    void ForgetPhase() { FPhaseKey.clear(); }
    // Reads the calculation info of the steps that have one. Does not change the model.
    bool LoadPhaseResults(TPhaseResults& PhaseResults, const TLoadProgress& Progress = {});
    // Whether Load got as far as to the step: what failed then is the step's or the phase's.
    bool HasMesh() const { return FHasMesh; }
    // Whether results of the loaded step could not be read. LoadProblems says which.
    bool HasUnreadResults() const { return !FUnread.empty(); }

    // The message for the user, starting with the file that failed. There may be one although a step loaded:
    // what could not be read of its results is then missing.
    const QString& LoadProblems() const { return FLoadProblems; }

private:
    // Runs a part of the loading and turns its exception into LoadProblems.
    template <typename F> bool Run(F Read);
    void LoadProject(int Step, int Phase, TLoadSteps& Steps);
    void LoadMesh(int FileNr, TLoadSteps& Steps);
    QStringList ExpectedFiles(const TLoadedStep& Wanted) const;
    void LoadStep(const TLoadedStep& Step, bool IsFirst, TLoadSteps& Steps);
    void ReadStep(const TStepFiles& Files, bool IsFirst, const TStepPart* Part, TLoadSteps& Steps);
    void ReadStepResults(const TStepFiles& Files, const TStepPart* Part, TLoadSteps& Steps);
    void ReadPartOfSamePhase(const TStepFiles& Files, const TStepPart& Part, TLoadSteps& Steps);
    void LoadMaterials(int Phase);
    void TestSoilMaterials(const TStepFiles& Files, bool IsFirst);
    void ReadGroups(const TStepReading& Reading, const TResultGroupSet& Groups, TLoadSteps& Steps);
    using TResultFiles = std::array<TFileVersion, 3>;
    TResultFiles VersionOfFiles(const TLoadedStep& Step) const;

    const TProjectDir& FProjectDir;
    TDataModel& FModel;
    TResultData& FResults;
    const TLoadPlan& FPlan;
    TMeshFileState FMeshFileState;
    QString FLoadProblems;
    bool FHasMesh = false;
    struct TUnread
    {
        QString Reason;
        TResultFiles DamagedFiles; // none if it may be readable a moment later
    };
    std::map<TResultGroup, TUnread> FUnread; // of the loaded step
    // Of LoadPart
    QString FPhaseKey; // the step can be exchanged for another one with the same key
};
