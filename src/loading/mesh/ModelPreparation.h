#pragma once

#include "platform/SvkException.h"
#include "results/ResultData.h"

class EModelPreparation : public ESvkException
{
    using ESvkException::ESvkException;
};

// What a loader has read isn't ready to be shown yet: 3D structures are still arrays of numbers, soil and
// structures don't know of each other, and water levels are to be found. Loaders call these after each stage
// of reading. What is done depends on the model's dimension and call type; a pair that has no such stage
// fails with the name of the stage and "unexpected CallType".

// Once per project: after mesh, input file and materials. Sets the result groups that are read first.
void ProcessAfterMeshLoaded(TDataModel& Model, TResultData& Results);
// Once per project: after the results of the first step, or of the generated mesh.
void ProcessAfterResultsLoaded(TDataModel& Model, TResultData& Results);

// What the mesh file said of things that a phase or step may replace: fixities, wells, drains, the nodes of
// anchors, loads. A step that doesn't replace them must find these, not those of the step before it.
class TMeshFileState
{
public:
    TMeshFileState() = default;
    // After ProcessAfterMeshLoaded, before the first step is read.
    explicit TMeshFileState(const TDataModel& Model);
    void Restore(TDataModel& Model) const;

private:
    TNodeFixities FFixities;
    std::vector<std::pair<TStructureType, std::vector<TStructure>>> FKinds;
};

// Before another step is read: forgets what belongs to the old one. Mesh, clusters and structures stay; soil
// is inactive, clusters have no material, forces are 0. The materials may then be read again.
void ResetReInitializedData(TDataModel& Model, TResultData& Results);
// After every later step.
void ProcessAfterReLoaded(TDataModel& Model, TResultData& Results);

// After further result groups of the same step.
void ProcessAfterLoadResultGroups(TDataModel& Model, TResultData& Results);
