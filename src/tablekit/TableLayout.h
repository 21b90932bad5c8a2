#pragma once

#include "tablekit/TableManager.h"

// What the user chose about the columns of a table: their order, formats and sort keys. It outlives a refill.
class TTableLayout
{
public:
    explicit TTableLayout(const TTableManager& Table);
    // Does nothing to a table with other columns. Call Resort next.
    void ApplyTo(TTableManager& Table) const;

private:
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
};
