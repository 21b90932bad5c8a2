#include "crosssections/CrossSectionPoints.h"

#include "core/text/CheckedValues.h"

std::optional<TCrossSectionPoints> StrToCrossSectionPoints(const QString& Text, bool IsYUP)
{
    const QStringList Words = Text.simplified().split(' ');
    const TCrossSectionType Type = StrToCrossSectionType(Words.first());
    const qsizetype Count = Type == cstHorizontal ? 1 : Type == cstFree ? 9 : 6;
    if (Type == cstNone || Words.size() != Count + 1)
        return {};
    std::array<double, 9> N{};
    for (qsizetype Index = 0; Index < Count; ++Index)
        if (N[Index] = CheckedNumber(Words[Index + 1], NAN); std::isnan(N[Index]))
            return {};
    if (Type == cstHorizontal)
        return CrossSectionPointsHorizontal(IsYUP, N[0]);
    return TCrossSectionPoints{Type, {N[0], N[1], N[2]}, {N[3], N[4], N[5]}, {N[6], N[7], N[8]}, IsYUP};
}
