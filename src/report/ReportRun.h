#pragma once

#include "report/nodes/ReportBuilderNode.h"

class TOutputProjectManager;

// Numbers the used nodes and writes their chapters for all of Report.Steps. A step that cannot be loaded is
// left out and noted in Report.Problems, as are results that cannot be read. Meanwhile the project's views
// are held; however the run ends, the project returns to its step.
//
// Returns false if it was cancelled, through Root.SetCancel or Report.OnWorking; the chapters written until
// then are complete. Throws when a file cannot be written or a picture cannot be drawn.
[[nodiscard]] bool WriteReport(TOutputProjectManager& Project, TReportBuilderNode& Root,
                               TReportResultData& Report, TReportType ReportType);

// What is left of a run.
class TReportProgress
{
public:
    TReportProgress(std::int64_t NrRows = 0, std::int64_t NrImages = 0)
        : FNrRows(NrRows), FNrImages(NrImages), FStartWeight(Weight())
    {
    }

    std::int64_t RowsToGo() const { return FNrRows; }
    std::int64_t ImagesToGo() const { return FNrImages; }
    bool IsEmpty() const { return Weight() == 0; }
    int PercentDone() const;
    void Advance(std::int64_t NrRows, std::int64_t NrImages);

private:
    static constexpr int RowsPerImage = 1000;
    std::int64_t Weight() const { return FNrRows + FNrImages * RowsPerImage; }

    std::int64_t FNrRows, FNrImages, FStartWeight;
};
