#include "core/properties/TableProperty.h"

#include "core/objects/CoreErrors.h"
#include "core/text/NumberText.h"

namespace {
QString TableText(std::span<const double> Values)
{
    return u'[' + DoubleArrayToText(Values, ", ") + u']';
}
} // namespace

std::size_t TIPTable::CellIndex(int Row, int Col) const
{
    if (Row < 0 || Col < 0 || Col >= FColCount)
        throw std::out_of_range("TIPTable");
    return std::size_t(Row) * FColCount + Col;
}

void TIPTable::SetColCount(int Value)
{
    FValues.clear();
    FColCount = std::max(Value, 0);
}

void TIPTable::SetRowCount(int Value)
{
    FValues.resize(std::size_t(std::max(Value, 0)) * FColCount);
}

void TIPTable::SetValues(std::span<const double> Values)
{
    SetInitialized();
    if (std::ranges::equal(Values, FValues))
        return;
    if (FColCount == 0)
        throw EIntrinsicPropertyAssign("A table without columns holds no values");
    ChangeValue([&] { return TableText(Values); },
                [&] {
                    FValues.assign(Values.begin(), Values.end());
                    FValues.resize((Values.size() + FColCount - 1) / FColCount * FColCount);
                });
}

bool TIPTable::HasSameValueAs(const TSvkIntrinsicProperty& Other) const
{
    const auto* Same = dynamic_cast<const TIPTable*>(&Other);
    return Same && Same->FColCount == FColCount &&
           std::ranges::equal(Same->FValues, FValues,
                              [](double A, double B) { return !(A < B) && !(B < A); });
}

bool TIPTable::SaveValue(TVarRec& Record) const
{
    Record = TableText(FValues);
    return true;
}

void TIPTable::DoAssign(const TSvkObject& Source)
{
    TSvkIntrinsicProperty::DoAssign(Source);
    const auto& Table = dynamic_cast<const TIPTable&>(Source);
    if (FColCount != Table.FColCount)
        SetColCount(Table.FColCount);
    SetValues(Table.FValues);
}

double TIPXYList::GetX(int Row) const
{
    if (Row >= RowCount())
        throw EObjectModel("GetX index out of range");
    return GetValue(Row, 0);
}

double TIPXYList::GetY(int Row) const
{
    if (Row >= RowCount())
        throw EObjectModel("GetY index out of range");
    return GetValue(Row, 1);
}
