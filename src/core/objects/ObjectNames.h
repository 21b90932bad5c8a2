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

// The key that names are compared by: without outer blanks, A to Z in lower case.
QString NormalizeObjectName(const QString& Name, bool LowerCase = true);
// The same without any blanks, hyphens, braces and parentheses: the texts of enumerations match by it.
QString CompactObjectName(const QString& Name);

enum TIdentifierCase : std::uint8_t { icLower, icCapitals, icKeep };
// Makes a name of any text: "my soil (2)" becomes MySoil2 with icCapitals.
QString MakeIdentifier(const QString& Text, TIdentifierCase Case);

// Soil_12 is the root "Soil_" and the index 12. Nothing for a name without a number behind a root, and for a
// number that is too long to count on.
struct TRootAndIndex
{
    QString Root;
    int Index;
};
std::optional<TRootAndIndex> SplitInRootAndIndex(const QString& Name);

// The text between quotes that it doesn't contain, for the command language.
QString QuoteText(const QString& Text);
