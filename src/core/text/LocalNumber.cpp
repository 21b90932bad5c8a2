/*
 * Translates between point notation and the notation of the user's locale. Writing builds the
 * number with a point first and exchanges the separator last; reading turns wide characters into
 * plain ones, refuses a foreign point and then parses with a point.
 */
#include "core/text/LocalNumber.h"

#include "core/text/NumberText.h"

#include <QLocale>

QString DecimalSeparator()
{
    // Numbers are written in the digits 0 to 9, with which the separators of other scripts do not go.
    const QLocale User;
    return User.zeroDigit() == "0" ? User.decimalPoint() : QStringLiteral(".");
}

QString WithDecimalSeparator(QString Number)
{
    return Number.replace(u'.', DecimalSeparator());
}

QString FormatFixed(double Value, int Decimals)
{
    // Rounding can leave "-0.00", as for -0.001 with 2 decimals. It parses as zero and loses its
    // sign, before the separator changes, since the parser knows only the point. The default of -1
    // keeps "-INF" as it is.
    QString Text = FloatToStrFDot(Value, ffFixed, 15, Decimals);
    if (Text.startsWith(u'-') && StrToFloatDefDot(Text, -1) == 0)
        Text.remove(0, 1);
    return WithDecimalSeparator(Text);
}

QString FormatGeneral(double Value, int Digits)
{
    return WithDecimalSeparator(FloatToStrGeneral(Value, Digits));
}

QString WithPlainCharacters(QString Typed)
{
    for (QChar& Character : Typed)
        if (Character >= u'\uFF01' && Character <= u'\uFF5E')
            Character = QChar(Character.unicode() - 0xFF01 + '!');
        else if (Character == u'\u2212')
            Character = u'-';
    return Typed;
}

std::optional<double> ParseTypedNumber(const QString& Text)
{
    QString Number = WithPlainCharacters(Text);
    const QString Separator = DecimalSeparator();
    if (Separator != "." && Number.contains(u'.'))
        return std::nullopt;
    double Value = 0;
    return TryStrToFloatDot(Number.replace(Separator, "."), Value) ? std::optional(Value) : std::nullopt;
}
