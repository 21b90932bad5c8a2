#pragma once

#include "platform/SvkException.h"

#include <QPagedPaintDevice>
#include <QPainter>

#include <functional>

class EPrintJob : public ESvkException
{
    using ESvkException::ESvkException;
};

// Everything that one print command sends to a printer or a PDF file: one or more documents (a table, a
// plot), each between Begin and End and with its own page numbers and orientation. Whoever created the job
// calls Finish; a job that is destroyed without it is discarded.
//
// Outside a document the job can be measured: it knows its page and resolution, but has no painter.
class TPrintJob
{
public:
    // Device must outlive the job.
    explicit TPrintJob(QPagedPaintDevice& Device) : FDevice(Device) {}
    virtual ~TPrintJob() = default;

    // The name in the printer's queue or in the file's properties. Takes effect at the first Begin.
    const QString& Title() const { return FTitle; }
    void SetTitle(const QString& Title) { FTitle = Title; }

    // By the shape of the page: Ledger, for one, is wide paper even in Qt's portrait.
    QPageLayout::Orientation Orientation() const;
    // Not inside a document.
    void SetOrientation(QPageLayout::Orientation Value);
    // The printable area in device pixels, from (0, 0).
    QRect PageRect() const { return {0, 0, FDevice.width(), FDevice.height()}; }
    // Pixels per inch.
    int Resolution() const { return FDevice.logicalDpiX(); }
    // Device pixels per pixel of a table on a screen of 96 dpi; tables print 20 % larger than they are shown.
    double TableScale() const { return Resolution() * 1.2 / 96; }
    // For font metrics, also while measuring.
    const QPagedPaintDevice& Device() const { return FDevice; }

    // Starts a document on a new sheet, with a painter in its initial state. Throws EPrintJob.
    void Begin();
    // The painter keeps its font and pen. Throws EPrintJob.
    void NewPage();
    void End();
    bool Printing() const { return FPrinting; }
    // Null outside a document.
    QPainter* Painter() { return FPrinting ? &FPainter : nullptr; }
    // Within the document, from 1; also 1 while measuring.
    int PageNumber() const { return FPageNumber; }
    // Of all documents so far.
    int PageCount() const { return FPageCount; }

    // Delivers the pages; without any, nothing is printed or written. Throws EPrintJob.
    void Finish();

protected:
    // Called before the first page and after the last. Both throw EPrintJob.
    virtual void OpenTarget() {}
    virtual void CommitTarget() {}
    virtual QString FailureMessage() const;
    // A derived class that owns the device calls this in its destructor.
    void ReleaseDevice();

private:
    QPagedPaintDevice& FDevice;
    QPainter FPainter;
    QString FTitle;
    bool FPrinting = false;
    int FPageNumber = 1;
    int FPageCount = 0;
};

// Draws the frame of the job's current page and returns the area that is left for the content. Called outside
// a document it only measures.
using TPrinterPageSetupProcedure = std::function<QRect(TPrintJob& Job)>;

// Fine enough for text and contour plots; a full-page plot still fits a texture.
constexpr int PrintResolution = 300;
// Portrait with margins of 10 mm, on the paper of the user's region: A4 or Letter.
QPageLayout DefaultPageLayout();
