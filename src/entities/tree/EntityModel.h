#pragma once

#include "core/MulticastEvent.h"
#include "entities/tree/EntityRegistry.h"

class TProjectDir;

// The entity tree of one open project: what the model explorer shows, and what every view keeps its
// visibility for. It is rebuilt on first use after the phase or step has changed, from the phase's model
// explorer file. Without that file, if it is damaged (which is logged), or with the toggle
// MODEL_EXPLORER_NO_JSON, a fixed layout is built from the data model. Main thread only.
class TEntityModel
{
public:
    // Both must outlive it. Reads nothing yet.
    TEntityModel(const TDataModel& DataModel, const TProjectDir& ProjectDir)
        : FDataModel(DataModel), FProjectDir(ProjectDir)
    {
    }

    // The tree of the loaded step. State managers share it, so that they can carry states over to the next.
    std::shared_ptr<const TEntityRegistry> EntityRegistry();
    TEntity Root() { return EntityRegistry()->Root(); }
    TEntity NodesEntity() { return EntityRegistry()->NodesEntity(); }
    TEntity StressPointsEntity() { return EntityRegistry()->StressPointsEntity(); }

    // Fires after each rebuild: entities of the former tree must be dropped. A state manager follows when it
    // is initialized for the new step.
    TMulticastEvent<TEntityModel&> OnModelChanged;

private:
    std::shared_ptr<const TEntityRegistry> ReadModel() const;

    const TDataModel& FDataModel;
    const TProjectDir& FProjectDir;
    std::shared_ptr<const TEntityRegistry> FRegistry;
};
