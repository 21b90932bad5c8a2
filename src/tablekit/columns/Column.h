#pragma once

#include "storage/quantities/UnitConversion.h"
#include "tablekit/RowMap.h"
#include "tablekit/columns/ColumnFormatter.h"

#include <QStringList>

#include <memory>

class TColumnFilter;

enum TSearchDataType : std::uint8_t { sdtDouble, sdtInteger, sdtString };

struct TColumnSearchData
{
    QString SearchText;   // the dialog's prompt
    QString SearchString; // the last text that found something
    QString Caption;      // of the dialog and the menu item
    TSearchDataType SearchDataType = sdtDouble;
};

struct TColumnUserInterface
{
    bool IsFixed = false;        // stays at the left edge, and is part of every copied block
    bool IsAlwaysSorted = false; // orders the rows before any key of the user's
};
using TDefaultColumnUserInterface = TColumnUserInterface;

struct TFixedColumnUserInterface : TColumnUserInterface
{
    TFixedColumnUserInterface() { IsFixed = true; }
};
using TElementColumnUserInterface = TFixedColumnUserInterface;

// Turns a markup caption into the text that is written. Empty stands for MarkupToPlainText.
using TTextConversionFunction = std::function<QString(const QString&)>;

// One column of a table. A row is an index; the cells come from the adaptor, in bulk, when they are needed.
// A column may be shorter than its table: the cells beyond its end are empty and have no value.
class TColumn
{
public:
    virtual ~TColumn();
    Q_DISABLE_COPY_MOVE(TColumn)

    QString Header, DataUnit;    // markup
    TUnitConversion DisplayUnit; // from default units to DataUnit
    int Width = 1;               // pixels at view factor 1; 0 hides the column, but not its filter
    bool HasMeshNumbers = false; // of nodes or elements: in another mesh, they are those of others
    TColumnDataAdaptor ColumnDataAdaptor;
    TColumnFormatter ColumnFormatter;
    TColumnUserInterface ColumnUserInterface;
    TColumnSearchData SearchData;
    std::unique_ptr<TColumnFilter> Filter; // null: numbers get a plain value filter, texts none

    virtual int Count() const = 0;
    // Whether a number format and a factor apply to the cells.
    bool HasDoubles() const { return ColumnDataAdaptor.Kind == TCellKind::Double; }
    // "Ux [10^-3 m]"
    QString GetHeaderAsText(const TTextConversionFunction& Convert = {}, bool WithFactor = true) const;

    // --- Single cells, by data row
    double GetAsDouble(int Row) const;
    // As on the first row of a group.
    QString GetAsString(int Row) const { return GetAsString(TTableCell{Row, GetAsDouble(Row)}); }
    QString GetAsString(const TTableCell& Cell) const;
    // Nothing when the cell shows its number.
    std::optional<QString> OwnText(const TTableCell& Cell) const;
    TNumberWriter NumberWriter(bool FullPrecision = false) const;
    int Compare(int Row1, int Row2) const;

    // --- Many cells, by position in a row map
    // The source of the values that is fastest for reading this many rows.
    TCellSource ValueSource(int RowCount) const;
    // Groups are looked for if GroupsFrom is given: at most 50 rows either way, and not before it, because a
    // page or a copied block begins with a new one. Source is one of ValueSource's, or empty.
    std::vector<TTableCell> GetCells(const TRowMap& RowMap, int First, int CellCount,
                                     std::optional<int> GroupsFrom, const TCellSource& Source = {}) const;
    // Hands the values of all data rows to Use, in order and a batch at a time.
    using TBatchHandler = std::function<void(int First, std::span<const double> Values)>;
    void ForAllValues(const TBatchHandler& Use, const TTableProgress& Progress = {}) const;
    // One number per data row up to RowCount, ordered as Compare orders the rows.
    TRawVector<double> GetSortKeys(int RowCount, const TTableProgress& Progress = {}) const;

    // --- Extremes, as data rows; -1 for an empty column. Ties go to the earliest position.
    struct TExtremes
    {
        int Minimum = -1, Maximum = -1;
    };
    // Cached until Initialize.
    int GetIndexOfMinimum(const TRowMap& RowMap, const TTableProgress& Progress = {}) const
    {
        return CalculateMinMaxIndex(RowMap, Progress).Minimum;
    }
    int GetIndexOfMaximum(const TRowMap& RowMap, const TTableProgress& Progress = {}) const
    {
        return CalculateMinMaxIndex(RowMap, Progress).Maximum;
    }
    void Initialize() { FExtremes = {}; }
    // Among about a thousand evenly spaced rows.
    TExtremes SampledExtremes() const;
    int IndexOfMinimumQuick() const { return SampledExtremes().Minimum; }
    int IndexOfMaximumQuick() const { return SampledExtremes().Maximum; }

    // Searches the positions after StartRow, then those before it, for the first match or else the nearest
    // number. Numbers are typed as they are shown, without the factor. Returns StartRow if there is neither.
    int SearchFor(int StartRow, const QString& Text, const TRowMap& RowMap,
                  const TTableProgress& Progress = {}) const;

protected:
    TColumn(QString Header, TColumnDataAdaptor Adaptor, TColumnFormatter Formatter,
            TColumnUserInterface UserInterface);

private:
    // Gathers the positions of RowMap a batch at a time.
    void Scan(const TCellSource& Source, const TRowMap& RowMap, const TBatchHandler& Use,
              const TTableProgress& Progress) const;
    TExtremes FindExtremes(const TRowMap& RowMap, const TTableProgress& Progress) const;
    void Gather(const TCellSource& Source, const TRowMap& RowMap, int First, std::span<double> Values) const;

    bool SortsByText() const
    {
        return ColumnDataAdaptor.Kind == TCellKind::Text && !ColumnDataAdaptor.SortKeys;
    }
    // For reading RowCount rows. Reports progress only for texts, which must all be ranked first.
    TCellSource SortKeySource(int RowCount, const TTableProgress& Progress = {}) const;
    std::vector<int> TextRanks(const TTableProgress& Progress) const;
    void ScanSortKeys(const TRowMap& RowMap, const TBatchHandler& Use, const TTableProgress& Progress) const;
    TCellSource SearchDistances(const QString& Text, int RowCount) const;
    TExtremes CalculateMinMaxIndex(const TRowMap& RowMap, const TTableProgress& Progress) const;

    mutable TExtremes FExtremes;
};

// A column whose cells are computed from something outside it, which must outlive the column:
//
//   auto& X = Table.AddColumn<TReferrerColumn>("X", NodeCount,
//                                              TColumnDataAdaptorDouble(PerRow([&](int Row) { ... })));
//   X.DataUnit = "m";
class TReferrerColumn : public TColumn
{
public:
    TReferrerColumn(QString Header, int Count, TColumnDataAdaptor Adaptor, TColumnFormatter Formatter = {},
                    TColumnUserInterface UserInterface = {});
    int Count() const override { return FCount; }

private:
    int FCount;
};

// Columns that store their cells.
class TDoubleContainerColumn : public TColumn
{
public:
    explicit TDoubleContainerColumn(QString Header, TColumnFormatter Formatter = {},
                                    TColumnUserInterface UserInterface = {});
    int Count() const override { return int(FValues.size()); }
    void Add(double Value) { FValues.push_back(Value); }

private:
    std::vector<double> FValues;
};

class TStringContainerColumn : public TColumn
{
public:
    explicit TStringContainerColumn(QString Header, TColumnFormatter Formatter = {},
                                    TColumnUserInterface UserInterface = {});
    int Count() const override { return int(FTexts.size()); }
    void Add(const QString& Text) { FTexts.push_back(Text); }

private:
    std::vector<QString> FTexts;
};
