#pragma once

#include "core/MulticastEvent.h"
#include "tablekit/filters/ColumnFilters.h"

struct TColumnSortRec
{
    const TColumn* Column = nullptr;
    bool Ascending = true;
};
// The last record is the primary key.
using TColumnSortRecList = std::vector<TColumnSortRec>;
using TColumnList = std::vector<std::unique_ptr<TColumn>>;

// Columns in this unit hold coordinates, or other lengths, of a model.
struct TPlaceUnit
{
    QString Unit{};
    double ModelSize = 0; // its diagonal, in this unit
};

// The power of ten, a multiple of 3, under which a column with this largest magnitude reads best.
int CalculateExpFactor(double Magnitude);

// Which rows filters have hidden, for a copy of the table or a stored one. It fits only a table of the same
// rows.
struct THiddenRows
{
    std::vector<std::uint8_t> IsVisible; // empty while all are
    QString Fingerprint; // of what the fixed columns say of the rows; empty until it is needed

    // An element "HiddenRows": the fingerprint and run lengths.
    void SaveToXML(QXmlStreamWriter& Writer) const;
    static THiddenRows LoadFromXML(const TXmlNode& Root);
};

// A table without its window: columns, the order in which they are shown, and which rows are shown in which
// order. Until it is sorted or filtered it stores nothing per row.
//
//   data row     an index into the columns' cells      list column  an index into ColumnList
//   visible row  a position in the row map             grid column  a position in the column map
//
// To fill one: add the columns, call CreateColumnMap and CalculateExpFactors, then initialize its grid.
// TableText.h writes it as text, paint/TablePrinter.h prints it.
class TTableManager
{
public:
    TTableManager() = default;
    ~TTableManager();
    Q_DISABLE_COPY_MOVE(TTableManager)

    QString Caption, ProjectFileName;
    int ResultRows = 0; // totals: this many rows at the end stay in place when sorting
    TColumn* DefaultSearchColumn = nullptr;

    TMulticastEvent<> OnTableDataChanged, OnFormattingChanged;
    TMulticastEvent<> OnReset, OnDestroy; // before the columns go
    void NotifyTableDataChanged() const { OnTableDataChanged.Notify(); }
    void NotifyFormattingChanged() const { OnFormattingChanged.Notify(); }

    // Removes the columns, sort keys and applied filters, for a refill. The rows that a filter hid stay
    // hidden if the fixed columns then name the same rows.
    void Reset();
    // Drops the cached extremes.
    void Initialize();
    // A column of places gets a smaller factor where it would hide by how much they differ.
    void CalculateExpFactors(const TPlaceUnit& Places = {});

    // --- Columns
    TColumn& AddColumn(std::unique_ptr<TColumn> Column);
    template <typename T, typename... TArgs> T& AddColumn(TArgs&&... Args)
    {
        return static_cast<T&>(AddColumn(std::make_unique<T>(std::forward<TArgs>(Args)...)));
    }
    const TColumnList& ColumnList() const { return FColumnList; }
    int ColumnCount() const { return int(FColumnList.size()); }
    // Shows the columns in list order and builds the row map, unless there is a map for these columns
    // already.
    void CreateColumnMap();
    const std::vector<int>& ColumnMap() const { return FColumnMap; }
    // Returns the number of fixed columns.
    int MoveFixedColumnsToFront();
    // Fixed columns stay in front.
    void MoveColumn(int FromIndex, int ToIndex);
    int GetMappedColumnIndex(int GridColumn) const;
    // Null outside the columns.
    TColumn* GetMappedColumn(int GridColumn) const;
    // -1 when it is not one of this table's.
    int GridColumnOf(const TColumn* Column) const;
    // By header, for choices that outlive the columns: how many columns before this one have the same, and
    // the column with that many before it, or null.
    int SameHeaderBefore(const TColumn& Column) const;
    TColumn* FindColumn(const QString& Header, int SameHeaderBefore) const;
    // The first of these headers that there is.
    TColumn* FindColumn(const QStringList& Headers, int SameHeaderBefore) const;
    TColumn* FindColumn(const TColumnFilterChoice& Choice) const;
    // The list column at place ColIncrement of a grid with LeftCol columns scrolled away behind the fixed
    // ones, or -1.
    int GetMappedColumnWithFixitiesIndex(int LeftCol, int ColIncrement) const;
    TColumn* GetMappedColumnWithFixities(int LeftCol, int ColIncrement) const;

    // --- Rows
    // Visible rows; -1 until the row map is built.
    int RowCount() const { return FHasRowMap ? FRowMap.Count() : -1; }
    int AllRowCount() const;
    // "12 of 30 rows" while a filter hides some, else empty.
    QString HiddenRowsText() const;
    // Lists the visible rows in data order. The sort keys stay, but are not applied.
    void CreateRowMap();
    const TRowMap& RowMap() const { return FRowMap; }
    int GetMappedRowIndex(int VisibleRow) const { return FHasRowMap ? FRowMap[VisibleRow] : VisibleRow; }
    // The visible row of a data row; -1 when it is hidden.
    int GetRowIndex(int Row) const { return FHasRowMap ? FRowMap.IndexOf(Row) : Row; }
    bool GetRowVisible(int Row) const
    {
        return std::size_t(Row) >= FHidden.IsVisible.size() || FHidden.IsVisible[Row];
    }
    // Takes effect at the next CreateRowMap.
    void SetRowVisible(int Row, bool Visible);
    // Keeps the rows in their order. If it is cancelled, nothing has changed.
    void ApplyColumnFilter(const TColumnFilter& Filter, const TTableProgress& Progress = {});
    // In data order.
    void ShowAllRows();
    // Those that led to the present rows, in their order.
    std::vector<TColumnFilterChoice> AppliedFilters;
    // To be set before the table is filled.
    const THiddenRows& HiddenRows() const { return FHidden; }
    void SetHiddenRows(THiddenRows Value) { FHidden = std::move(Value); }

    // --- Sorting
    TColumnSortRecList ColumnSortRecList;
    // Makes the column the primary key, ascending; reverses it if it is that already. Call Resort next.
    void AddSortColumn(const TColumn& Column);
    void Resort(const TTableProgress& Progress = {}) { SortBy(ColumnSortRecList, Progress); }
    // The keys become the table's only when the sort has finished.
    void SortBy(TColumnSortRecList Records, const TTableProgress& Progress = {});

private:
    bool HasColumnMap() const { return FColumnMap.size() == FColumnList.size(); }
    TRowMap SortedRows(const TRowMap& Rows, const TColumnSortRecList& Records,
                       const TTableProgress& Progress) const;
    // What the fixed columns say of the rows.
    QString FingerprintOfRows() const;

    TColumnList FColumnList;
    std::vector<int> FColumnMap;
    TRowMap FRowMap;
    bool FHasRowMap = false;
    THiddenRows FHidden;
};
