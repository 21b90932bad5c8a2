#pragma once

#include "charts/documents/CurveTables.h"
#include "curves/CurveReader.h"
#include "printing/PrintSettings.h"

class QPainter;

// A chart of results without its window. Initialize reads the values; they are kept in storage units.
class TChartDocument : public TVisualizationDataBase
{
public:
    using TVisualizationDataBase::TVisualizationDataBase;

    void Initialize() override;
    // In the present display units.
    virtual TChartData ChartData() const = 0;
    QString GetDescription() const override { return ChartData().Title; }
    // What the window and the page say below the chart: why it has no curves, or not the whole ones.
    virtual QStringList Notes() const;
    // The numbers. They also say what could not be read, and that the user hides nonporous material.
    std::unique_ptr<TTableDataCurves> Tables() const;
    // Of the last reading.
    const TReadOutcome& Outcome() const { return FOutcome; }
    // Whether the values must be read again for other display units, as those of a user formula must.
    virtual bool DependsOnUnits() const { return false; }
    // Whether there are other phases or steps than at the reading, or the formulas that it shows or the
    // setting for non-porous soil have changed since.
    bool IsOutdated() const;

    // The chart within its page frame, on paper or in an image. Resolution is in pixels per inch.
    void PaintPage(QPainter& Painter, const QSize& PageSize, int Resolution, const TPrintRecord& Record,
                   const std::optional<TChartView>& Zoom = {}) const;
    QImage Picture(const TPrintRecord& Record, const std::optional<TChartView>& Zoom = {}) const;

    // --- Reports. These throw EReportFile, ETextFile and EReportCancelled.
    // "4.1 Title.WMF", with frame, title and the chart's own legend, if any.
    void AddImageToReport(TReportResultData& Report, const QString& ChapterNr);
    // One text file per curve, as chapters 4.1.1, 4.1.2 ...
    void AddTablesToReport(TReportResultData& Report, const QString& ChapterNr, bool ConvertText);

    // Only some kinds are stored as views.
    void SaveToXML(QXmlStreamWriter&) const override {}
    void LoadFromXML(const TXmlNode&) override {}

protected:
    const TDataModel& DataModel() const;
    // Whether the page frame names the project's step.
    virtual bool ShowsLoadedStep() const { return false; }

    TReadOutcome FOutcome;

private:
    TChart ChartOnPaper(const TPrintRecord& Record) const;
    // Paints them at the bottom of Area, unless Painter is null. Returns what is left for the chart.
    QRect PaintNotes(QPainter* Painter, const QRect& Area, double Scale) const;

    int FPhasesRevision = 0; // at the last reading
    std::vector<TCalculatedResult> FFormulas;
    bool FShowsStressForNonPorous = false;
};
