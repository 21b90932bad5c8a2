/*
 * Carries the choices made for a table's columns over to new contents of the table, or through
 * XML. The constructor takes a snapshot in shown order that holds no pointers into the table;
 * columns are found again by their headers. Filters are applied first, then formats, sort keys and
 * places. A choice whose column is gone is passed over, but its filter stays on the table's list.
 */
#include "tablekit/TableLayout.h"

#include "core/text/Xml.h"

TTableLayout::TTableLayout(const TTableManager& Table) : FFilters(Table.AppliedFilters)
{
    for (int Place = 0; Place < Table.ColumnCount(); ++Place) {
        const TColumn& Column = *Table.GetMappedColumn(Place);
        const TColumnFormatter& Formatter = Column.ColumnFormatter;
        FColumns.push_back({{Column.Header},
                            Table.SameHeaderBefore(Column),
                            Column.DataUnit,
                            Formatter.Justify,
                            Formatter.DoubleFormat,
                            Formatter.DoubleDigits,
                            Formatter.ChosenDoubleExpFactor()});
    }
    // The place serves as an index into FColumns, because the loop above added one entry per shown
    // place, in order.
    for (const auto& [Column, Ascending] : Table.ColumnSortRecList)
        FSortKeys.push_back({Table.GridColumnOf(Column), Ascending});
}

void TTableLayout::ApplyFiltersTo(TTableManager& Table) const
{
    // A layout read from XML has no filters, so applying it leaves those of the table alone.
    if (FFilters.empty())
        return;
    std::vector<std::unique_ptr<TColumnFilter>> Filters;
    for (const TColumnFilterChoice& Choice : FFilters)
        if (const TColumn* Column = Table.FindColumn(Choice))
            if (auto Filter = MakeColumnFilter(*Column)) { // texts have none, whatever a file says
                Filter->Choose(Choice);
                Filters.push_back(std::move(Filter));
            }
    // Other results of the same rows: those that the filters chose stay.
    const bool KeepsRows = Filters.size() < FFilters.size() && Table.RowCount() < Table.AllRowCount();
    // If one of two filters finds no column and 80 of 100 rows are shown, the 80 stay. If both
    // find theirs, or all 100 rows are shown, filtering starts again from all rows.
    if (!KeepsRows) {
        Table.ShowAllRows();
        for (const auto& Filter : Filters)
            Table.ApplyColumnFilter(*Filter);
    }
    Table.AppliedFilters = FFilters; // also those that wait for their column
    for (TColumnFilterChoice& Choice : Table.AppliedFilters)
        if (const TColumn* Column = Table.FindColumn(Choice)) {
            // Once its column is found, a choice takes over the header in use and drops its
            // alternatives.
            Choice.Header = Column->Header;
            Choice.OtherHeaders.clear();
        }
}

void TTableLayout::ApplyTo(TTableManager& Table) const
{
    ApplyFiltersTo(Table);
    ApplyColumnsTo(Table);
}

void TTableLayout::ApplyColumnsTo(TTableManager& Table) const
{
    // Found runs parallel to FColumns, with null for a column that is gone. The gaps have to stay
    // until the sort keys are resolved, as these index it by place.
    std::vector<TColumn*> Found, Shown;
    for (const TChoice& Choice : FColumns)
        Found.push_back(Table.FindColumn(Choice.Headers, Choice.SameHeaderBefore));
    for (int Place = 0; Place < Table.ColumnCount(); ++Place)
        Shown.push_back(Table.GetMappedColumn(Place));

    for (std::size_t Index = 0; Index < FColumns.size(); ++Index) {
        if (!Found[Index])
            continue;
        const TChoice& Choice = FColumns[Index];
        TColumnFormatter& Formatter = Found[Index]->ColumnFormatter;
        Formatter.Justify = Choice.Justify;
        Formatter.DoubleFormat = Choice.Format;
        Formatter.DoubleDigits = Choice.Digits;
        // A factor chosen for one unit would not suit another, so it is applied only while the
        // unit is the same. The other format choices hold for any unit.
        if (Choice.ExpFactor && Found[Index]->DataUnit == Choice.Unit)
            Formatter.ChooseDoubleExpFactor(*Choice.ExpFactor);
    }

    // Only the list of keys is replaced here; no rows move. A key whose column is gone drops out,
    // and the others keep their order.
    Table.ColumnSortRecList.clear();
    for (const auto& [Place, Ascending] : FSortKeys)
        if (Found[Place])
            Table.ColumnSortRecList.push_back({Found[Place], Ascending});

    // The known columns change places among themselves; new ones stay where they are.
    std::erase(Found, nullptr);
    // Each slot with a known column takes the next one in layout order. If the layout has C, A and
    // the table shows A, B, C, the slots of A and C are refilled and the result is C, B, A.
    auto Next = Found.begin();
    for (TColumn*& Column : Shown)
        if (std::ranges::find(Found, Column) != Found.end())
            Column = *Next++;
    // Places are settled from left to right, so a column yet to be moved lies to the right of
    // those already settled. Moves shift other columns, which is why the present place is asked
    // for anew each time.
    for (int Place = 0; Place < std::ssize(Shown); ++Place)
        if (const int Present = Table.GridColumnOf(Shown[Place]); Present != Place)
            Table.MoveColumn(Present, Place);
}

void TTableLayout::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeStartElement("ColumnLayout");
    for (const TChoice& Choice : FColumns) {
        Writer.writeStartElement("Column");
        Writer.writeAttribute("sameheaderbefore", QString::number(Choice.SameHeaderBefore));
        // Justification and format are stored as the numbers of their enumerators, so renumbering
        // those would change the meaning of stored layouts.
        Writer.writeAttribute("justify", QString::number(Choice.Justify));
        Writer.writeAttribute("format", QString::number(Choice.Format));
        Writer.writeAttribute("digits", QString::number(Choice.Digits));
        // The unit is stored only along with a factor, the one choice that depends on it when the
        // layout is applied.
        if (Choice.ExpFactor) {
            Writer.writeAttribute("factor", QString::number(*Choice.ExpFactor));
            Writer.writeAttribute("unit", XmlText(Choice.Unit));
        }
        SaveHeadersToXML(Writer, Choice.Headers);
        Writer.writeEndElement();
    }
    for (const auto& [Place, Ascending] : FSortKeys) {
        Writer.writeEmptyElement("SortKey");
        Writer.writeAttribute("column", QString::number(Place));
        Writer.writeAttribute("ascending", QString::number(Ascending));
    }
    Writer.writeEndElement();
}

std::optional<TTableLayout> TTableLayout::LoadFromXML(const TXmlNode& Root)
{
    const TXmlNode Stored = Root.FindNode(u"ColumnLayout");
    // An empty result means that no layout was stored, whereas an element without columns gives a
    // layout that changes no formats or places.
    if (!Stored)
        return {};
    TTableLayout Result;
    for (const TXmlNode& Node : Stored.FindNodes(u"Column")) {
        const auto Value = [&](QStringView Name, int Default, int Min, int Max) {
            return CheckedInteger(Node.Attribute(Name), Default, Min, Max);
        };
        TChoice& Choice = Result.FColumns.emplace_back(
            HeadersFromXML(Node), Value(u"sameheaderbefore", 0, 0, INT_MAX), Node.Attribute(u"unit"),
            TJustify(Value(u"justify", jfCenter, jfTopLeft, jfBottomRight)),
            TDoubleFormat(Value(u"format", dfDecimal, dfScientific, dfDecimal)), Value(u"digits", 3, 1, 8));
        // Without the attribute ExpFactor stays empty, which means that none was chosen; 0 is a
        // choice of its own.
        if (Node.HasAttribute(u"factor"))
            Choice.ExpFactor = Value(u"factor", 0, -300, 300);
    }
    // The columns have to be read first, because their number limits the places: with three
    // columns, 0 to 2. A key that ends up with -1 is dropped, as ApplyColumnsTo uses the place
    // directly as an index.
    for (const TXmlNode& Node : Stored.FindNodes(u"SortKey"))
        if (const int Place =
                CheckedInteger(Node.Attribute(u"column"), -1, 0, int(Result.FColumns.size()) - 1);
            Place >= 0)
            Result.FSortKeys.push_back({Place, CheckedBoolean(Node.Attribute(u"ascending"), true)});
    return Result;
}
