#pragma once

#include "platform/SvkException.h"
#include "results/ResultData.h"

class EModelPreparation : public ESvkException
{
    using ESvkException::ESvkException;
};

// Post-processing of what the readers loaded: builds 3D structures from their arrays, links soil and
// structures, and finds water levels. Loaders call these after each stage of reading. The work depends on the
// model's dimension and call type; a combination without that stage throws "unexpected CallType" with the
// stage's name.

// Once per project: after mesh, input file and materials. Sets the result groups that are read first.
void ProcessAfterMeshLoaded(TDataModel& Model, TResultData& Results);
// Once per project: after the results of the first step, or of the generated mesh.
void ProcessAfterResultsLoaded(TDataModel& Model, TResultData& Results);

// A snapshot of the mesh file's data that a phase or step may replace: fixities, wells, drains, anchor nodes,
// loads. It is restored for each step, so that no step inherits these from the previous one.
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

// Clears the old step's data before another is read. Mesh, clusters and structures stay; soil is inactive,
// clusters have no material and forces are 0. The materials may then be read again.
void ResetReInitializedData(TDataModel& Model, TResultData& Results);
// After every later step.
void ProcessAfterReLoaded(TDataModel& Model, TResultData& Results);

// After further result groups of the same step.
void ProcessAfterLoadResultGroups(TDataModel& Model, TResultData& Results);
