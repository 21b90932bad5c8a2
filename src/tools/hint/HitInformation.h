#pragma once

#include "storage/quantities/ContourTypes.h"
#include "tablekit/tree/TreeNodeInfo.h"
#include "widgets/chart/Chart.h"

class TVisualizationData;
struct THitData;

// What the hint box says about a point of the model. It does not refer to the model.
struct THitInformation
{
    std::unique_ptr<TRootTreeNodeInfo> Page; // null when nothing was hit
    std::optional<TChart> MohrDiagram;       // for the soil of a calculated project
};

// What DescribeHit reads besides the displayed quantity.
std::vector<TContourType> HitQuantities(const TVisualizationData& Document);

// Takes its values from the view's builder, and loads nothing. What has no value gets no row.
THitInformation DescribeHit(const TVisualizationData& Document, const THitData& Hit);
