#pragma once

#include "printing/PrintJob.h"

#include <QScopeGuard>

// Prints one landscape page for a plot or chart. The job gets its orientation back, also after an exception.
inline void PrintLandscapePage(TPrintJob& Job, const std::function<void(QPainter& Canvas)>& Paint)
{
    const auto Restore = qScopeGuard([&Job, Former = Job.Orientation()] {
        Job.End();
        Job.SetOrientation(Former);
    });
    Job.SetOrientation(QPageLayout::Landscape);
    Job.Begin();
    Paint(*Job.Painter());
}
