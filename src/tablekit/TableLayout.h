#pragma once

#include "tablekit/TableManager.h"

// What the user chose about the columns of a table: their order, formats, sort keys and filters. It
// outlives a refill.
class TTableLayout
{
public:
    explicit TTableLayout(const TTableManager& Table);
    // Each choice goes to the column with the same header, if the table still has it. The filters choose
    // among the new values. Call Resort next.
    void ApplyTo(TTableManager& Table) const;
    // The same without the filters.
    void ApplyColumnsTo(TTableManager& Table) const;

private:
    void ApplyFiltersTo(TTableManager& Table) const;

    struct TChoice
    {
        QString Header;
        int SameHeaderBefore;
        QString Unit;
        TJustify Justify;
        TDoubleFormat Format;
        int Digits;
        std::optional<int> ExpFactor;
    };
    struct TSortChoice
    {
        int Place; // in FColumns
        bool Ascending;
    };
    std::vector<TChoice> FColumns; // as they were shown
    std::vector<TSortChoice> FSortKeys;
    std::vector<TColumnFilterChoice> FFilters;
};
