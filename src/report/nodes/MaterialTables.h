#pragma once

#include "report/nodes/ReportBuilderNode.h"

class TOutputProjectManager;

// Writes the material sets of the loaded phase: a sub-chapter per class of material, and within the soils per
// soil model, with at most five sets side by side in a file. Each names the phase, and those phases of the
// report that have other materials. It renumbers the sets. Throws EReportFile.
void AddMaterialChapters(TOutputProjectManager& Project, TReportResultData& Report, const QString& Chapter,
                         TReportType ReportType);
