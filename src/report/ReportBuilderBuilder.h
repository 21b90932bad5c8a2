#pragma once

#include "report/nodes/ReportBuilderNode.h"

class TOutputProjectManager;

// Builds the tree of all that a report of a project can hold: input, soil results, structure results, stored
// views and charts. No node is used yet. The tree must not outlive the project.
struct TReportBuilderBuilder
{
    static std::unique_ptr<TRootReportBuilderNode> Build(TOutputProjectManager& ProjectManager);
};
