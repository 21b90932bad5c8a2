#pragma once

#include "tablekit/TableManager.h"

// What the user chose about the columns of a table: their order, formats, sort keys and filters. It
// outlives a refill.
class TTableLayout
{
public:
    explicit TTableLayout(const TTableManager& Table);
    // The filters choose among the new values. A table with other columns takes only the filters of those
    // that it still has. Call Resort next.
    void ApplyTo(TTableManager& Table) const;

private:
    void ApplyFiltersTo(TTableManager& Table) const;

    struct TChoice
    {
        QString Header, Unit;
        TJustify Justify;
        TDoubleFormat Format;
        int Digits;
        std::optional<int> ExpFactor;
    };
    struct TSortChoice
    {
        int Column;
        bool Ascending;
    };
    std::vector<TChoice> FColumns;
    std::vector<int> FOrder;
    std::vector<TSortChoice> FSortKeys;
    std::vector<TColumnFilterChoice> FFilters;
};
