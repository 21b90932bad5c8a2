#pragma once

#include "tablekit/tree/TreeNodeInfo.h"

class TOutputProjectManager;

// The information trees of a project. Each is a copy of the data of the moment, in display units; it prints
// with the project's page frame, and so must not outlive the project.

// Files, kind of model, gravity, mesh size and comment.
struct TProjectInfoBuilder
{
    static std::unique_ptr<TRootTreeNodeInfo> Build(TOutputProjectManager& Project);
};

// Kind of calculation, multipliers and forces of the loaded step.
struct TCalcInfoBuilder
{
    static std::unique_ptr<TRootTreeNodeInfo> Build(TOutputProjectManager& Project);
};

// Bounds, and the area of the active soil (2D) or the volume of all soil (3D), in total and per cluster.
struct TAreaVolumeInfoBuilder
{
    static std::unique_ptr<TRootTreeNodeInfo> Build(TOutputProjectManager& Project);
};

// The freedoms of the beam-plate and plate-plate connections of a 3D model.
struct TConnectionsInfoBuilder
{
    static std::unique_ptr<TRootTreeNodeInfo> Build(TOutputProjectManager& Project);
};
