#pragma once

#include "printing/PlotFrame.h"
#include "printing/PrintJob.h"
#include "printing/ProjectPrintSettings.h"

#include <optional>

struct TTablePageOptions
{
    QString Output{};                     // the table's name, as plain text
    std::optional<QString> Description{}; // in place of the project's
    QString Project{};                    // in place of the project's name
    bool DrawFrame = true;                // without it the table gets the whole page
    bool ShowStep = true;
};

// What printing needs of a project: its page frame, its print settings and its description. The project owns
// one, and keeps the description, the phase and the frame's step up to date.
class TPrintContext
{
public:
    explicit TPrintContext(TPlotFrameData FrameData = {}, QString Description = {});
    Q_DISABLE_COPY_MOVE(TPrintContext)

    TSvkPlotFrame PlotFrame;
    QString Description;
    QString Phase; // the name of the phase whose step is shown
    // For the picture of one step: "Sea wall, Excavation".
    QString PlotDescription() const { return Phase.isEmpty() ? Description : Description + ", " + Phase; }
    TProjectPrintSettingsList PrintSettings;

    // The page set-up for tables, trees and material sets. The context must outlive it.
    TPrinterPageSetupProcedure TablePageSetup(TTablePageOptions Options) const;
    // Draws the frame that Record asks for around a plot or chart, on paper or in an image, and returns the
    // area left for it. Without a canvas the page is only measured.
    QRect DrawPlotPage(QPainter* Canvas, const QSize& PageSize, int Resolution,
                       const TPrintRecord& Record) const;
};
