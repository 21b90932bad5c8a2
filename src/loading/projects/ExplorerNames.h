#pragma once

#include "loading/LoadProgress.h"

class TDataModel;
class TPhaseDataList;
class TProjectDir;

// Fills the names of the clusters and chains of a model that was just read. An hour later, the files may be
// about another mesh.
void ReadExplorerNames(const TProjectDir& ProjectDir, const TPhaseDataList& Phases, TDataModel& Model,
                       TLoadSteps& Steps);
