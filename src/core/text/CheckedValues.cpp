/*
 * Parses trimmed text into numbers and booleans, falling back to Default.
 */
#include "core/text/CheckedValues.h"

#include <QString>

#include <cmath>

double CheckedNumber(QStringView Text, double Default, double Min, double Max)
{
    bool IsNumber = false;
    // Independent of the user's locale: "1,5" is no number here. "inf" and "nan" do parse, hence
    // the isfinite check.
    const double Value = Text.trimmed().toDouble(&IsNumber);
    return IsNumber && std::isfinite(Value) && Value >= Min && Value <= Max ? Value : Default;
}

int CheckedInteger(QStringView Text, int Default, int Min, int Max)
{
    bool IsNumber = false;
    const int Value = Text.trimmed().toInt(&IsNumber);
    return IsNumber && Value >= Min && Value <= Max ? Value : Default;
}

bool CheckedBoolean(QStringView Text, bool Default)
{
    Text = Text.trimmed();
    if (Text.compare(u"true", Qt::CaseInsensitive) == 0 || Text == u"1" || Text == u"-1")
        return true;
    if (Text.compare(u"false", Qt::CaseInsensitive) == 0 || Text == u"0")
        return false;
    // Other numbers, such as "2", don't count as true.
    return Default;
}
