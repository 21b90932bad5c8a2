#pragma once

#include "printing/PrintSettings.h"

#include <QImage>

class QPainter;
class TPrintJob;
class TReportResultData;
class TVisualizationData;

// A plot with its title, legend and rulers, on paper or as an image. The scene is drawn off screen at the
// best quality with a copy of the camera, so the view stays as it is. All of them update the scene first, and
// throw EOpenGL where there is no OpenGL, or std::bad_alloc for an image that cannot be allocated.

// Resolution is in pixels per inch. Title, legend and rulers are text and lines, not pixels.
void PlotToCanvas(TVisualizationData& Document, QPainter& Canvas, const QRect& Area, int Resolution,
                  const TPlotElements& Elements);

// With the page frame. Large texts shrink until the model has room.
QImage PlotToBitmap(TVisualizationData& Document, const QSize& Size, const TPrintRecord& Record);
// The same at the size for the clipboard, exported files and reports.
QImage PlotToGraphic(TVisualizationData& Document, const TPrintRecord& Record);
// One landscape page. The job gets its orientation back.
void PlotToPrinter(TVisualizationData& Document, TPrintJob& Job, const TPrintRecord& Record);
// A chapter of a report, as a PNG file without frame and rulers, unless the user keeps an existing file. An
// empty description stands for the document's own. Also throws EReportFile.
void AddImageToReport(TVisualizationData& Document, TReportResultData& Report, const QString& ChapterNr,
                      const QString& CustomDescription = {});
