/*
 * Copies a text with its digit runs padded to one width, so that plain comparison orders numbers
 * by size.
 */
#include "core/text/NaturalSort.h"

QString MakeNaturalSortKey(const QString& Text)
{
    constexpr qsizetype Width = 15;
    const auto IsDigit = [](QChar Char) { return Char >= u'0' && Char <= u'9'; };
    QString Key;
    for (auto Char = Text.begin(); Char != Text.end();) {
        const auto Run = Char;
        while (Char != Text.end() && IsDigit(*Char))
            ++Char;
        const qsizetype Length = Char - Run;
        if (Length == 0) {
            Key += *Char++;
            continue;
        }
        // "9" gets 14 zeros; runs of 15 digits or more get none.
        Key += QString(std::max<qsizetype>(Width - Length, 0), '0');
        Key += QStringView(Run, Char);
    }
    return Key;
}
