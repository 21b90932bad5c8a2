#pragma once

#include <QString>

// Pads every run of digits with zeros to 15 characters, so that "a9" sorts before "a10".
QString MakeNaturalSortKey(const QString& Text);

inline bool NaturalLess(const QString& A, const QString& B)
{
    return MakeNaturalSortKey(A) < MakeNaturalSortKey(B);
}
