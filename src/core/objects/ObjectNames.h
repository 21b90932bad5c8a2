#pragma once

#include <QString>

#include <optional>

// The rules for names of objects, which are also identifiers of the command language.

// Every character beyond ASCII counts as a letter.
constexpr bool IsNonLetterChar(QChar C)
{
    return C < QChar(0x80) && !(C >= u'A' && C <= u'Z') && !(C >= u'a' && C <= u'z');
}
constexpr bool IsDigitChar(QChar C)
{
    return C >= u'0' && C <= u'9';
}
constexpr bool IsIdentifierChar(QChar C)
{
    return !IsNonLetterChar(C) || IsDigitChar(C) || C == u'_';
}
constexpr bool IsWhiteSpaceChar(QChar C)
{
    return C == u' ' || C == u'\t' || C == u'\n' || C == u'\r';
}

// A name is a letter and then identifier characters.
enum TNameError : std::uint8_t { neNone, neInvalidStartChar, neNoName, neInvalidChar };
TNameError CheckObjectName(QStringView Name);
inline bool IsValidObjectName(QStringView Name)
{
    return CheckObjectName(Name) == neNone;
}

// The key that names are compared by: trimmed, with A to Z in lower case.
QString NormalizeObjectName(const QString& Name, bool LowerCase = true);
// The same without any blanks, hyphens, braces and parentheses; used to match enumeration texts.
QString CompactObjectName(const QString& Name);

enum TIdentifierCase : std::uint8_t { icLower, icCapitals, icKeep };
// Converts any text to a valid name: "my soil (2)" becomes MySoil2 with icCapitals.
QString MakeIdentifier(const QString& Text, TIdentifierCase Case);

// Splits Soil_12 into the root "Soil_" and the index 12. Returns nullopt if the name has no number after a
// root, or the number is too large to increment.
struct TRootAndIndex
{
    QString Root;
    int Index;
};
std::optional<TRootAndIndex> SplitInRootAndIndex(const QString& Name);

// Quotes a text for the command language, with quote characters that it does not contain.
QString QuoteText(const QString& Text);
