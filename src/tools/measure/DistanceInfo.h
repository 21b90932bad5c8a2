#pragma once

#include "results/DistPoint.h"
#include "tablekit/tree/TreeNodeInfo.h"

struct TGenInfo;

// The information tree of a distance measurement: the two points and the line between them, before and after
// deformation.
struct TDistanceMeasurementsInfoBuilder
{
    struct TOptions
    {
        bool ShowResults = true;  // without it, only the undeformed values
        bool UpdatedMesh = false; // the elongation includes the effect of the rotation
        double ModelSize = 0;     // decides how many decimals lengths have; 0: three
        QString Step{};           // whose results they are; the window may outlast it on the screen
    };
    // Project gives the dimension and the display unit.
    static std::unique_ptr<TRootTreeNodeInfo> Build(const TGenInfo& Project,
                                                    const TPrintContext& PrintContext,
                                                    const TDistPoint& Point1, const TDistPoint& Point2,
                                                    const TOptions& Options);
};
