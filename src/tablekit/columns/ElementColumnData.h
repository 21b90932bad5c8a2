#pragma once

#include "tablekit/columns/Column.h"

// One row of a table of elements: a node, stress point or load point of one element. Made on demand.
struct TElementColumnData
{
    int Element = 0;          // index among the table's elements
    int LocalEnumeration = 0; // from 1 within the element
    int LocalRowIndex = -1;   // the row's place in its group on screen; set for AsWideString only
};

// The rows of a table in which each element has several. It stores nothing per row. A kind of table derives
// from it, answers for its elements and builds its columns from it; the list must outlive them.
class TElementColumnDataList
{
public:
    TElementColumnDataList(int ElementCount, int RowsPerElement);
    // For elements with different numbers of rows.
    explicit TElementColumnDataList(std::span<const int> RowsOfElements);
    virtual ~TElementColumnDataList() = default;
    Q_DISABLE_COPY_MOVE(TElementColumnDataList)

    int Count() const { return FirstRowOf(FElementCount); }
    int ElementCount() const { return FElementCount; }
    int FirstRowOf(int Element) const
    {
        return FFirstRows.empty() ? Element * FRowsPerElement : FFirstRows[Element];
    }
    TElementColumnData Items(int Row) const;

    // --- What a row shows. All must be thread-safe.
    // The line of the element's description that stands at Row.LocalRowIndex.
    virtual QString AsWideString(const TElementColumnData& Row) const = 0;
    virtual int ElementID(const TElementColumnData& Row) const = 0;
    // Of the node or stress point.
    virtual int Number(const TElementColumnData& Row) const = 0;
    // Invalid for the colour of row headers.
    virtual QColor Color(const TElementColumnData&) const { return {}; }
    virtual int WallNumber(const TElementColumnData&) const { return 0; }
    // For structures, the number of the chain.
    virtual int ClusterNumber(const TElementColumnData&) const { return 0; }
    virtual int MatNumber(const TElementColumnData&) const { return 0; }
    // Orders the elements; neighbouring rows with the same key are one group.
    virtual double SortKey(const TElementColumnData& Row) const { return ElementID(Row); }
    int CompareTo(int Row, int Other) const
    {
        return CompareValues(SortKey(Items(Row)), SortKey(Items(Other)));
    }

    // The value source for a function of one row.
    template <typename TFunction> TCellSource ByRow(TFunction ValueOf) const
    {
        return PerRow([this, ValueOf = std::move(ValueOf)](int Row) { return ValueOf(Items(Row)); });
    }

    // --- Columns, grouped by element
    using TGetter = int (TElementColumnDataList::*)(const TElementColumnData&) const;
    // Fixed, boxed and coloured, with an integer filter: MakeNumberColumn("Node",
    // &TElementColumnDataList::Number).
    std::unique_ptr<TColumn> MakeNumberColumn(const QString& Header, TGetter Getter) const;
    // The same with the lines of AsWideString, or with only one of them on all rows. Getter is what is
    // filtered and searched for.
    std::unique_ptr<TColumn> MakeDescriptionColumn(const QString& Header,
                                                   TGetter Getter = &TElementColumnDataList::ElementID,
                                                   std::optional<int> Line = {}) const;
    // Fixed, with an integer filter.
    std::unique_ptr<TColumn> MakeLocalNumberColumn(const QString& Header) const;
    std::unique_ptr<TColumn> MakeValueColumn(const QString& Header, const QString& DataUnit,
                                             TColumnDataAdaptor Adaptor) const;

private:
    std::unique_ptr<TColumn> MakeColumn(const QString& Header, TColumnDataAdaptor Adaptor,
                                        TColumnFormatter Formatter) const;
    std::unique_ptr<TColumn> MakeRowHeader(const QString& Header, TCellSource Values,
                                           TColumnFormatter Formatter) const;

    int FElementCount;
    int FRowsPerElement = 0;
    std::vector<int> FFirstRows; // of each element and of the end; empty when all have FRowsPerElement
};
