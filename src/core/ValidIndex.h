#pragma once

#include <QtGlobal>

// For the assertions of index accessors: Q_ASSERT(IsValidIndex(Local, NrNodes())). They are checked in the
// sanitize preset, and catch what a sanitizer cannot: an index that stays inside a flat array but lands in
// the values of another entity.
constexpr bool IsValidIndex(qint64 Index, qint64 Count)
{
    return Index >= 0 && Index < Count;
}
