/*
 * Sets up the pages on which a project's tables and plots are drawn. Both paths copy the shared
 * frame, give the copy the page's size, canvas and options, and return the rectangle left for the
 * content. With a null canvas the same path measures the page without drawing.
 */
#include "printing/PrintContext.h"

// The settings read Description through this object at the time of each call, so later changes
// show up; the captured pointer is why the context must stay in place.
TPrintContext::TPrintContext(TPlotFrameData FrameData, QString ProjectDescription)
    : PlotFrame(std::move(FrameData)), Description(std::move(ProjectDescription)),
      PrintSettings([this] { return Description; })
{
}

// Pages are drawn by a copy of the frame, so that one output's choices (no step) never reach the next.

TPrinterPageSetupProcedure TPrintContext::TablePageSetup(TTablePageOptions Options) const
{
    return [this, Options = std::move(Options)](TPrintJob& Job) {
        if (!Options.DrawFrame)
            return Job.PageRect();
        TSvkPlotFrame Frame = PlotFrame;
        // A negative step is left out of the frame.
        if (!Options.ShowStep)
            Frame.SetStep(-1);
        if (!Options.Project.isEmpty())
            Frame.SetProject(Options.Project, Frame.Data().ProjectDirectory);
        // Job.Painter() is null outside a document, which turns this call into a measurement.
        Frame.SetTableFrameParameters({.MultiplierX = Job.TableScale(),
                                       .MultiplierY = Job.TableScale(),
                                       .ProjectDescription = Options.Description.value_or(Description),
                                       .Output = Options.Output,
                                       .PageSize = Job.PageRect().size(),
                                       .Canvas = Job.Painter()});
        // Must follow SetTableFrameParameters, which resets the page number to 0.
        Frame.SetPageNumber(Job.PageNumber());
        return Frame.DrawFrame(ftTableFrame);
    };
}

QRect TPrintContext::DrawPlotPage(QPainter* Canvas, const QSize& PageSize, int Resolution,
                                  const TPrintRecord& Record) const
{
    TSvkPlotFrame Frame = PlotFrame;
    Frame.SetPlotFrameParameters({.ProjectDescription = Record.ProjectDescription,
                                  .PlotProjectDirectory = Record.PrintProjectDirectory,
                                  .PrinterResolution = Resolution,
                                  .PageSize = PageSize,
                                  .Canvas = Canvas});
    Frame.DoDrawCompanyLogo = Record.PrintCompanyLogo;
    return Frame.DrawFrame(Record.PrintFrame ? ftPlotFrame : ftDefaultPlotFrame);
}
