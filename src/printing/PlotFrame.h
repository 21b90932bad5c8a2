#pragma once

#include "core/program/VersionInfo.h"
#include "platform/SvkException.h"

#include <QDate>
#include <QImage>
#include <QRect>

class QPainter;

class EPlotFrameDimensions : public ESvkException
{
    using ESvkException::ESvkException;
};

enum TFrameType : std::uint8_t {
    ftDefaultPlotFrame, // only a margin
    ftPlotFrame,        // a border with the title block at its bottom
    ftTableFrame        // a header band
};

// What a frame says about its project.
struct TPlotFrameData
{
    QString UserName{};
    QString ProjectFileName{};
    QString ProjectDirectory{};
    QString SorvikTitle{};
    QString ProductName{};
    TVersionInfo Version{};
    int Step = -1; // a negative step is not shown
};

// Sizes are in device pixels. Without a canvas a page is only measured.
struct TPlotFrameParameters
{
    QString ProjectDescription{};
    bool PlotProjectDirectory = false;
    QDate Date = QDate::currentDate();
    int PrinterResolution = 96; // pixels per inch, also for the fonts
    QSize PageSize{};
    QPainter* Canvas = nullptr;
};

struct TTableFrameParameters
{
    double MultiplierX = 1, MultiplierY = 1; // device pixels per layout unit
    QString ProjectDescription{};
    QString Output{}; // the table's name, as plain text
    QSize PageSize{};
    QDate Date = QDate::currentDate();
    QPainter* Canvas = nullptr;
};

// The frame of a printed, copied or exported page, drawn as text and lines. Set the parameters of the page,
// then call DrawFrame for each page.
class TSvkPlotFrame
{
public:
    explicit TSvkPlotFrame(TPlotFrameData FrameData = {}) : FData(std::move(FrameData)) {}

    const TPlotFrameData& Data() const { return FData; }
    void SetStep(int Step) { FData.Step = Step; }
    void SetProject(const QString& FileName, const QString& Directory)
    {
        FData.ProjectFileName = FileName;
        FData.ProjectDirectory = Directory;
    }
    // "Output Version 1.2.3.4"
    QString ApplicationName() const;

    // Both reset the page number to 0.
    void SetPlotFrameParameters(const TPlotFrameParameters& Parameters);
    void SetTableFrameParameters(const TTableFrameParameters& Parameters);
    void SetPageNumber(int PageNumber) { FPageNumber = PageNumber; }
    int PrinterPageWidth() const { return FPage.PageSize.width(); }
    int PrinterPageHeight() const { return FPage.PageSize.height(); }

    // Show CompanyLogoSource or else the user's logo file. Switches itself off when there is neither.
    bool DoDrawCompanyLogo = false;
    QImage CompanyLogoSource;

    // Returns the area left for the content, with y downward as on the canvas. The canvas keeps its state.
    QRect DrawFrame(TFrameType FrameType);
    // The same area, without drawing.
    QRect GetPlotRect(TFrameType FrameType) const;
    // Changes the page size so that the content gets exactly this size. Throws EPlotFrameDimensions.
    void SetTargetPlotSize(int TargetPlotWidth, int TargetPlotHeight, TFrameType FrameType);

private:
    int Pixels(double Centimeters) const;
    QRect Border() const;
    QImage TitleBlockLogo();
    void DrawPlotFrame(QPainter& Canvas);
    void DrawTableFrame(QPainter& Canvas) const;

    TPlotFrameData FData;
    TPlotFrameParameters FPage;
    double FMultiplierX = 1, FMultiplierY = 1;
    QString FOutput;
    int FPageNumber = 0;
};
