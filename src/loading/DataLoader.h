#pragma once

#include "loading/LoadProgress.h"
#include "loading/mesh/ModelPreparation.h"
#include "model/phases/PhaseResults.h"
#include "platform/SvkException.h"
#include "results/ResultData.h"

class TProjectDir;
struct TLoadPlan;

class EDataLoader : public ESvkException
{
    using ESvkException::ESvkException;
};

// Fills a data model and its results from the kernel's files, as the model's call type asks for: once the
// whole project, then another step, further result groups, or the notes on every step. Windows use
// TProjectManager, which has one; tools with a model of their own make their own loader.
//
// Nothing here raises for what is in the files. The answer is false when something couldn't be read, and
// LoadProblems tells what, or is empty when the user stopped the loading.
class TDataLoader
{
public:
    // Model.CallType, GenInfo.Is3D and GenInfo.ProjectType are set. Fails with "No implementation" for a call
    // type that loads nothing.
    TDataLoader(TProjectDir& ProjectDir, TDataModel& Model, TResultData& Results);

    // A fresh model. Previews and meshes have a phase, but no step: -1.
    bool Load(int Step, int Phase, const TLoadProgress& Progress = {});
    // Another step of a filled model, with the groups that are loaded at first. When it can't be read the
    // former step is there again with all that was loaded.
    bool Reload(int Step, int Phase, const TLoadProgress& Progress = {});
    // Reads what is missing of the groups; on large meshes others are freed. Groups that can't be read don't
    // count as loaded.
    bool LoadResultGroups(const TResultGroupSet& Groups, const TLoadProgress& Progress = {});
    // What the kernel noted about every step, up to the first one that can't be read. Changes nothing in the
    // model.
    bool LoadPhaseResults(TPhaseResults& PhaseResults);

    // Lines for the user, the file that failed first. Previews may have some to tell although they loaded.
    const QString& LoadProblems() const { return FLoadProblems; }

private:
    // Runs a part of the loading; what it throws becomes LoadProblems.
    template <typename F> bool Run(F Read);
    void LoadProject(int Step, int Phase, TLoadSteps& Steps);
    void LoadStep(const TLoadedStep& Step, bool IsFirst, TLoadSteps& Steps);
    void LoadMaterials(int Phase);
    void TestSoilMaterials(bool IsFirst);

    TProjectDir& FProjectDir;
    TDataModel& FModel;
    TResultData& FResults;
    const TLoadPlan& FPlan;
    TMeshFileState FMeshFileState;
    QString FLoadProblems;
};
