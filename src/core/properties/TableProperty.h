#pragma once

#include "core/properties/IntrinsicProperty.h"

#include <span>

// A table of numbers.
class TIPTable : public TSvkIntrinsicProperty
{
    SVK_CLASS(TIPTable, TSvkIntrinsicProperty, "Table")

public:
    int ColCount() const { return FColCount; }
    // Clears the table.
    void SetColCount(int Value);
    int RowCount() const { return FColCount > 0 ? int(FValues.size()) / FColCount : 0; }
    // New rows hold zeros. Has no effect while there are no columns.
    void SetRowCount(int Value);

    // One cell, without undo or notification; std::out_of_range outside the table.
    double GetValue(int Row, int Col) const { return FValues.at(CellIndex(Row, Col)); }
    void SetValue(int Row, int Col, double Value) { FValues.at(CellIndex(Row, Col)) = Value; }
    // All cells, row by row; a short last row is padded with zeros.
    void SetValues(std::span<const double> Values);
    std::span<const double> Values() const { return FValues; }

    bool HasSameValueAs(const TSvkIntrinsicProperty& Other) const override;
    bool SaveValue(TVarRec& Value) const override;

protected:
    void DoAssign(const TSvkObject& Source) override;

private:
    std::size_t CellIndex(int Row, int Col) const;

    std::vector<double> FValues;
    int FColCount = 0;
};

// A table of points.
class TIPXYList : public TIPTable
{
    SVK_CLASS(TIPXYList, TIPTable, "XYList")

public:
    TIPXYList() { SetColCount(2); }
    double GetX(int Row) const;
    double GetY(int Row) const;
};
