#pragma once

#include "tablekit/TableManager.h"

// What the user chose about the columns of a table: their order, formats, sort keys and filters. It
// outlives a refill.
class TTableLayout
{
public:
    TTableLayout() = default;
    explicit TTableLayout(const TTableManager& Table);
    // Each choice goes to the column with the same header, if the table still has it. The filters choose
    // among the new values. Call Resort next.
    void ApplyTo(TTableManager& Table) const;
    // The same without the filters.
    void ApplyColumnsTo(TTableManager& Table) const;
    bool HasSameColumns(const TTableLayout& Other) const
    {
        return FColumns == Other.FColumns && FSortKeys == Other.FSortKeys;
    }

    // An element "ColumnLayout" of a stored table, without the filters.
    void SaveToXML(QXmlStreamWriter& Writer) const;
    static std::optional<TTableLayout> LoadFromXML(const TXmlNode& Root);

private:
    void ApplyFiltersTo(TTableManager& Table) const;

    struct TChoice
    {
        QStringList Headers; // a stored one may have several translations
        int SameHeaderBefore;
        QString Unit;
        TJustify Justify;
        TDoubleFormat Format;
        int Digits;
        std::optional<int> ExpFactor;
        bool operator==(const TChoice&) const = default;
    };
    struct TSortChoice
    {
        int Place; // in FColumns
        bool Ascending;
        bool operator==(const TSortChoice&) const = default;
    };
    std::vector<TChoice> FColumns; // as they were shown
    std::vector<TSortChoice> FSortKeys;
    std::vector<TColumnFilterChoice> FFilters;
};
