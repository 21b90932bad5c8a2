#pragma once

#include "matviews/output/BaseMaterialPrinter.h"
#include "printing/PrintJob.h"

// Prints material sets as a table with one column per set, followed by a chart and a table of every x-y list.
// Sets that do not fit beside each other continue on further pages, with captions and units repeated.
class TMaterialPrinter : public TBaseMaterialPrinter
{
public:
    using TBaseMaterialPrinter::TBaseMaterialPrinter;

    // Adds pages to the job's document, which it begins if there is none; no pages without sets. An empty
    // PageSetup draws no frame.
    void Print(TPrintJob& Job, const TPrinterPageSetupProcedure& PageSetup);

private:
    // A table row, with the lines of each cell.
    struct TRow
    {
        const TTreeDefinitionNode* Node;
        std::vector<QStringList> Cells;
        int LineCount;
    };

    int Scale(double DesignPixels) const { return qRound(DesignPixels * FJob->TableScale()); }
    QPainter& Canvas() const { return *FJob->Painter(); }
    QFont Font(bool Bold) const;
    void StartPage();
    void NewPage();
    bool Fits(int Height) const { return FOffsetY + Height <= FContent.top() + FContent.height(); }
    bool AtTop() const { return FOffsetY == FContent.top(); }

    int MeasureColumn(const TActualColumn& Column) const;
    std::vector<TActualColumsArray> DetermineColumnRanges() const;
    TRow LayOutRow(const TTreeDefinitionNode& Node) const;
    int RowHeight(int LineCount) const;
    void PrintTable(const std::vector<TRows>& Groups);
    void ContinueTableOnNewPage();
    void PrintRow(const TRow& Row);
    void DrawRow(const TRow& Row, int FirstLine, int LineCount);
    void DrawGridLine();
    // Plain text below the table.
    void PrintNotice(const QString& Text);

    void PrintXYLists();
    void PrintXYList(const TSvkMaterial& Material, const TMatProperty& List);
    void PrintXYValues(const TMatProperty& List, const TMatTable& Points);

    TPrintJob* FJob = nullptr;
    TPrinterPageSetupProcedure FPrinterPageSetupProcedure;
    QRect FContent;              // of the current page
    TActualColumsArray FColumns; // of the current page; widths in device pixels
    int FOffsetX = 0, FOffsetY = 0, FTotalGridWidth = 0;
};
