#pragma once

#include "report/nodes/ReportBuilderNode.h"

class TSvkMaterialList;

// Writes a sub-chapter per class of material, and within the soils per soil model, with at most five sets
// side by side in a file. It renumbers the sets. Throws EReportFile.
void AddMaterialChapters(TSvkMaterialList& Materials, TReportResultData& Report, const QString& Chapter,
                         TReportType ReportType);
