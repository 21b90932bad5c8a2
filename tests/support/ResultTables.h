/*
 * Opens a sample project at its last step and reads the result tables made from it: headers as one
 * text, columns by quantity, cells and places by row. CellOf and PlaceOf go through FindColumn, so
 * a test names a quantity and needs no column number.
 */
#pragma once

#include "catalogue/ReportCatalogue.h"
#include "core/text/MarkupText.h"
#include "project/OutputProjectManager.h"
#include "support/OpenedSample.h"
#include "support/Printers.h"
#include "support/ResultMenus.h"
#include "tables/results/TableDataBase.h"

// A sample at its last step, in a project that can have documents.
struct TTabulatedSample
{
    explicit TTabulatedSample(TSampleKind Kind) : TTabulatedSample(Kind, SampleFile(Kind)) {}
    TTabulatedSample(TSampleKind Kind, const QString& File)
        : Drawn(Kind), Project(File, catCalculationResults)
    {
        // A project that does not open ends in an exception with the project's own account of its
        // problems, so no half-opened sample reaches a test.
        if (!Project.InitializeProject(Drawn.LastStep()))
            throw std::runtime_error(Project.Problems().toStdString());
    }
    TDataModel& Model() { return Project.DataModel(); }
    TClosedForm Exact() const { return {Drawn, Project.Step()}; }

    const TSampleModel Drawn;
    TOutputProjectManager Project;
};

inline const TReportInformation& CatalogueEntry(int ID)
{
    // The ID must be in the catalogue, for the result of the search is dereferenced at once.
    return *ReportCatalogue().FindID(ID);
}

// "Soil element|(Material)|X", with the hidden columns in brackets.
inline QString HeadersOf(const TTableManager& Table)
{
    QStringList Headers;
    for (const auto& Column : Table.ColumnList())
        Headers += (Column->Width > 0 ? QString("%1") : "(%1)").arg(MarkupToPlainText(Column->Header));
    return Headers.join('|');
}

// Null when the table has no such column. Without a parameter, the first one of the quantity.
inline const TColumn* FindColumn(const TTableDataBase& Document, TContourType Quantity,
                                 TResultParameter Parameter = {})
{
    for (const auto& Column : Document.TableManager().ColumnList())
        if (const auto Shown = Document.TableConstructor()->QuantityOf(*Column);
            Shown.ContourType == Quantity && (!Parameter || Shown.Parameter == Parameter))
            return Column.get();
    return nullptr;
}

inline double CellOf(const TTableDataBase& Document, TContourType Quantity, int Row)
{
    const TColumn* Column = FindColumn(Document, Quantity);
    // A missing column reads as 0, just like a stored 0. PlaceOf thus gives Z = 0 for a table
    // without a column for Z.
    return Column ? Column->GetAsDouble(Row) : 0;
}

inline TSvkPoint PlaceOf(const TTableDataBase& Document, int Row)
{
    return {CellOf(Document, ctX, Row), CellOf(Document, ctY, Row), CellOf(Document, ctZ, Row)};
}
