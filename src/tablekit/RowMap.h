#pragma once

#include "core/RawVector.h"

#include <QtGlobal>

#include <algorithm>
#include <cmath>
#include <functional>

// The data row shown at each position of a table. Stores nothing while all rows are shown in data order.
class TRowMap
{
public:
    explicit TRowMap(int Count = 0) : FCount(Count) {}
    explicit TRowMap(TRawVector<int> Rows) : FRows(std::move(Rows)), FCount(int(FRows.size())) {}

    int Count() const { return FCount; }
    bool IsIdentity() const { return FRows.empty(); }
    int operator[](int Position) const
    {
        Q_ASSERT(Position >= 0 && Position < FCount);
        return IsIdentity() ? Position : FRows[Position];
    }
    // The position of a data row, or -1. Linear.
    int IndexOf(int Row) const
    {
        const auto Position = IsIdentity() ? Row : std::ranges::find(FRows, Row) - FRows.begin();
        return Position >= 0 && Position < FCount ? int(Position) : -1;
    }

private:
    TRawVector<int> FRows;
    int FCount;
};

// Long operations on a table call this on the calling thread, with the fraction done. It cancels the
// operation by throwing; the table and any target file then stay as they were.
using TTableProgress = std::function<void(double Fraction)>;

// For a step that takes the fractions From to To of an operation. Never empty.
inline TTableProgress ProgressOfStep(TTableProgress Progress, double From, double To)
{
    return [=, Progress = std::move(Progress)](double Fraction) {
        if (Progress)
            Progress(std::lerp(From, To, Fraction));
    };
}
