#include "tablekit/columns/ElementColumnData.h"

#include "tablekit/filters/ColumnFilters.h"

#include <numeric>

TElementColumnDataList::TElementColumnDataList(int ElementCount, int RowsPerElement)
    : FElementCount(ElementCount), FRowsPerElement(RowsPerElement)
{
    Q_ASSERT(ElementCount >= 0 && RowsPerElement >= 0 &&
             std::int64_t(ElementCount) * RowsPerElement < INT_MAX);
}

TElementColumnDataList::TElementColumnDataList(std::span<const int> RowsOfElements)
    : FElementCount(int(RowsOfElements.size())), FFirstRows(RowsOfElements.size() + 1)
{
    std::partial_sum(RowsOfElements.begin(), RowsOfElements.end(), FFirstRows.begin() + 1);
}

TElementColumnData TElementColumnDataList::Items(int Row) const
{
    Q_ASSERT(Row >= 0 && Row < Count());
    const int Element = FFirstRows.empty()
                            ? Row / FRowsPerElement
                            : int(std::ranges::upper_bound(FFirstRows, Row) - FFirstRows.begin()) - 1;
    return {Element, Row - FirstRowOf(Element) + 1};
}

std::unique_ptr<TColumn> TElementColumnDataList::MakeColumn(const QString& Header, TColumnDataAdaptor Adaptor,
                                                            TColumnFormatter Formatter) const
{
    Adaptor.Groups = ByRow([this](const TElementColumnData& Row) { return SortKey(Row); });
    return std::make_unique<TReferrerColumn>(Header, Count(), std::move(Adaptor), std::move(Formatter));
}

std::unique_ptr<TColumn> TElementColumnDataList::MakeRowHeader(const QString& Header, TCellSource Values,
                                                               TColumnFormatter Formatter) const
{
    auto Column = MakeColumn(Header, TColumnDataAdaptorInteger(std::move(Values)), std::move(Formatter));
    Column->ColumnUserInterface = TElementColumnUserInterface();
    Column->Filter = std::make_unique<TIntegerColumnFilter>(*Column);
    return Column;
}

std::unique_ptr<TColumn> TElementColumnDataList::MakeNumberColumn(const QString& Header, TGetter Getter) const
{
    auto Column = MakeRowHeader(Header, ByRow(std::bind_front(Getter, this)),
                                TElementColumnFormatter([this](int Row) { return Color(Items(Row)); }));
    Column->HasMeshNumbers = true;
    return Column;
}

std::unique_ptr<TColumn> TElementColumnDataList::MakeDescriptionColumn(const QString& Header, TGetter Getter,
                                                                       std::optional<int> Line) const
{
    auto Column = MakeNumberColumn(Header, Getter);
    TColumnDataAdaptor& Adaptor = Column->ColumnDataAdaptor;
    Adaptor.SortKeys = Adaptor.Groups;
    Adaptor.Text = [this, Line](const TTableCell& Cell) {
        TElementColumnData Row = Items(Cell.Row);
        Row.LocalRowIndex = Line.value_or(Cell.LocalRowIndex);
        return AsWideString(Row);
    };
    return Column;
}

std::unique_ptr<TColumn> TElementColumnDataList::MakeLocalNumberColumn(const QString& Header) const
{
    return MakeRowHeader(Header, ByRow([](const TElementColumnData& Row) { return Row.LocalEnumeration; }),
                         TFixedColumnFormatter());
}

std::unique_ptr<TColumn> TElementColumnDataList::MakeValueColumn(const QString& Header,
                                                                 const QString& DataUnit,
                                                                 TColumnDataAdaptor Adaptor) const
{
    auto Column = MakeColumn(Header, std::move(Adaptor), TGroupedColumnFormatter());
    Column->DataUnit = DataUnit;
    return Column;
}
