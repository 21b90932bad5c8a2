#pragma once

#include "project/views/VisualizationDataBase.h"
#include "tablekit/TableManager.h"

class TDataModel;
class TReportResultData;

// One or more read-only tables of input or calculation data, as TFrmModelTable shows them and reports write
// them. Initialize fills them once. They keep showing the data of that moment, so a subclass copies what its
// rows need: a step change frees much of the data model.
//
//   void CreateTables() override { AddTable(TranslateText("Wells")); }
//   void FillRows() override { ... FRows.push_back({Well.ID, Discharge}); }
//   void CreateColumns() override
//   {
//       AddFixedColumn(0, TranslateText("ID"), FRows.size(), IntegerCells(FRows, &TRow::ID));
//       AddValueColumn(0, "Q", Unit, FRows.size(), DoubleCells(FRows, &TRow::Discharge));
//   }
class TTabelDataModel : public TVisualizationDataBase
{
public:
    using TVisualizationDataBase::TVisualizationDataBase;

    // The window caption when there are several tables; plain text.
    QString Caption;

    // Does nothing the second time.
    void Initialize() override;
    QString GetDescription() const override
    {
        return NrTabels() == 1 ? TitleOf(TableManager(0)) : WithStep(Caption);
    }
    // On paper and in reports: the table's caption, and the phase and step if it is about one.
    QString TitleOf(const TTableManager& Table) const { return WithStep(Table.Caption); }

    // Whether the page frame names the step that was loaded when the tables were made.
    virtual bool ShowsStep() const { return !ShowsAllPhases(); }
    // Whether it is about other phases and steps than the loaded one, too.
    virtual bool ShowsAllPhases() const { return false; }

    int NrTabels() const { return int(FTableManagerList.size()); }
    TTableManager& TableManager(int Index) const { return *FTableManagerList.at(Index); }
    // The number of rows, including those that a filter hides.
    int GetRowHint(int Index) const { return TableManager(Index).AllRowCount(); }
    bool HasData(int Index) const { return GetRowHint(Index) > 0; }
    bool HasData() const;

    // Writes a table as a chapter, with the numbers as on screen. ConvertText: headers for the report
    // generator. Throws ETextFile and EReportCancelled.
    void AddTableToReport(TReportResultData& Report, int Index, bool ConvertText, const QString& ChapterNr);

    // These documents are not stored as views.
    void SaveToXML(QXmlStreamWriter&) const override {}
    void LoadFromXML(const TXmlNode&) override {}

protected:
    // Called in this order, so the columns may depend on the rows.
    virtual void CreateTables() = 0;
    virtual void FillRows() = 0;
    virtual void CreateColumns() = 0;

    // For tables of the loaded step, which may long have changed when they are read. Call it from
    // CreateTables.
    void NameStep();

    const TDataModel& DataModel() const;
    // The caption is plain text.
    TTableManager& AddTable(const QString& TableCaption);
    // Header and unit are translated markup. A fixed column identifies the rows and stays at the left edge.
    TColumn& AddFixedColumn(int Index, const QString& Header, std::size_t RowCount, TColumnDataAdaptor Cells);
    TColumn& AddValueColumn(int Index, const QString& Header, const QString& Unit, std::size_t RowCount,
                            TColumnDataAdaptor Cells);

private:
    QString WithStep(const QString& Title) const;

    QString FStep; // "Excavation (2/7)"
    std::vector<std::unique_ptr<TTableManager>> FTableManagerList;
};

// Cells read from a list of rows, which must outlive the column. Get is a member pointer or a function of a
// row.

template <typename TRows, typename TGet> TCellSource RowValues(const TRows& Rows, TGet Get)
{
    return PerRow([&Rows, Get](int Row) { return std::invoke(Get, Rows[Row]); });
}

template <typename TRows, typename TGet> TColumnDataAdaptor DoubleCells(const TRows& Rows, TGet Get)
{
    return TColumnDataAdaptorDouble(RowValues(Rows, Get));
}

template <typename TRows, typename TGet> TColumnDataAdaptor IntegerCells(const TRows& Rows, TGet Get)
{
    return TColumnDataAdaptorInteger(RowValues(Rows, Get));
}

template <typename TRows, typename TGet> TColumnDataAdaptor TextCells(const TRows& Rows, TGet Get)
{
    return TColumnDataAdaptorString(
        [&Rows, Get](const TTableCell& Cell) { return QString(std::invoke(Get, Rows[Cell.Row])); });
}

// "X" where Get is true, else an empty cell.
template <typename TRows, typename TGet> TColumnDataAdaptor MarkCells(const TRows& Rows, TGet Get)
{
    return TColumnDataAdaptorInteger(
        RowValues(Rows, Get), [](const TTableCell& Cell) { return QString(Cell.Value != 0 ? "X" : ""); });
}
