#pragma once

#include <QString>

// Text with every run of digits filled up with zeros to 15 characters: plain text order then has "a9" before
// "a10".
QString MakeNaturalSortKey(const QString& Text);

inline bool NaturalLess(const QString& A, const QString& B)
{
    return MakeNaturalSortKey(A) < MakeNaturalSortKey(B);
}
