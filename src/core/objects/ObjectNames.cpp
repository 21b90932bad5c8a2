#include "core/objects/ObjectNames.h"

#include "core/text/Blanks.h"

#include <algorithm>
#include <array>
#include <limits>

namespace {
void LowerAscii(QString& Text)
{
    if (std::any_of(Text.cbegin(), Text.cend(), [](QChar C) { return C >= u'A' && C <= u'Z'; }))
        for (QChar& C : Text)
            if (C >= u'A' && C <= u'Z')
                C = QChar(C.unicode() + ('a' - 'A'));
}
} // namespace

TNameError CheckObjectName(QStringView Name)
{
    if (Name.isEmpty())
        return neNoName;
    if (IsNonLetterChar(Name.front()))
        return neInvalidStartChar;
    return std::all_of(Name.cbegin(), Name.cend(), IsIdentifierChar) ? neNone : neInvalidChar;
}

QString NormalizeObjectName(const QString& Name, bool LowerCase)
{
    const QStringView Trimmed = WithoutOuterBlanks(Name);
    QString Result = Trimmed.size() == Name.size() ? Name : Trimmed.toString();
    if (LowerCase)
        LowerAscii(Result);
    return Result;
}

QString CompactObjectName(const QString& Name)
{
    return NormalizeObjectName(Name).removeIf([](QChar C) { return QStringView(u" -{}()").contains(C); });
}

QString MakeIdentifier(const QString& Text, TIdentifierCase Case)
{
    QString Result;
    bool AtWordStart = true;
    for (const QChar C : Text) {
        if (Result.isEmpty() ? IsNonLetterChar(C) : !IsIdentifierChar(C)) {
            AtWordStart |= IsBlank(C);
            continue;
        }
        const bool Capital = Case == icCapitals && AtWordStart;
        Result += Case == icLower ? C.toLower() : Capital ? C.toUpper() : C;
        AtWordStart = false;
    }
    return Result;
}

std::optional<TRootAndIndex> SplitInRootAndIndex(const QString& Name)
{
    const auto Digits = std::find_if_not(Name.crbegin(), Name.crend(), IsDigitChar).base() - Name.cbegin();
    if (Digits == 0 || Digits == Name.size())
        return {};
    bool Fits;
    const int Index = QStringView(Name).mid(Digits).toInt(&Fits);
    if (!Fits || Index == std::numeric_limits<int>::max())
        return {};
    return TRootAndIndex{Name.left(Digits), Index};
}

QString QuoteText(const QString& Text)
{
    static const std::array<QString, 4> Quotes = {"\"", "'", "\"\"\"", "'''"};
    const auto Free =
        std::ranges::find_if(Quotes, [&](const QString& Quote) { return !Text.contains(Quote); });
    if (Free != Quotes.end())
        return *Free + Text + *Free;
    return Quotes.back() + QString(Text).replace(Quotes.back(), "'") + Quotes.back();
}
