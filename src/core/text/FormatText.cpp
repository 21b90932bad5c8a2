/*
 * Scans the format once, copying plain text and replacing each place by its value. ReadPlace
 * parses a place, ValueText turns the chosen value into text, and FormatText pads that to the
 * width. A place of unknown kind, or without a value of a fitting type, stays in the result as
 * written instead of raising an error.
 */
#include "core/text/FormatText.h"

#include "core/text/NumberText.h"

#include <optional>

namespace {

// One place of a format: %[number:][-][width][.precision]kind
struct TPlace
{
    // Number -1 stands for the value after the previous place's, Precision -1 for none given, so
    // that ValueText applies the default of the kind.
    int Number = -1, Width = 0, Precision = -1;
    bool Left = false;
    char16_t Kind = 0;
};

int ReadNumber(QStringView Format, qsizetype& Pos, int Default)
{
    if (Pos >= Format.size() || Format[Pos] < u'0' || Format[Pos] > u'9')
        return Default;
    int Number = 0;
    // Capped at 999 after each digit, so a long run of digits cannot overflow but is still
    // consumed whole.
    for (; Pos < Format.size() && Format[Pos] >= u'0' && Format[Pos] <= u'9'; ++Pos)
        Number = std::min(Number * 10 + (Format[Pos].unicode() - u'0'), 999);
    return Number;
}

// Pos stands behind the "%" and ends behind the kind.
TPlace ReadPlace(QStringView Format, qsizetype& Pos)
{
    const auto Next = [&] { return Pos < Format.size() ? Format[Pos].unicode() : u'\0'; };
    TPlace Place;
    const qsizetype Start = Pos;
    // A leading number is an index only if a colon follows. In "%8.3f" none follows the 8, so Pos
    // goes back and the 8 is read again as Width.
    Place.Number = ReadNumber(Format, Pos, -1);
    if (Next() == u':') {
        ++Pos;
    } else {
        Pos = Start;
        Place.Number = -1;
    }
    if (Next() == u'-') {
        Place.Left = true;
        ++Pos;
    }
    Place.Width = ReadNumber(Format, Pos, 0);
    if (Next() == u'.') {
        ++Pos;
        Place.Precision = ReadNumber(Format, Pos, 0);
    }
    Place.Kind = QChar::toLower(Next());
    // At the end of the format, Kind is 0 and Pos ends one beyond the text; FormatText then sets
    // it back.
    ++Pos;
    return Place;
}

std::optional<QString> ValueText(const TPlace& Place, const TFormatValue& Value)
{
    const auto* Integer = std::get_if<qint64>(&Value.FValue);
    const auto* Text = std::get_if<QString>(&Value.FValue);
    const double Float = Integer ? static_cast<double>(*Integer) : Text ? 0 : std::get<double>(Value.FValue);
    const int Decimals = Place.Precision < 0 ? 2 : Place.Precision;
    const int Digits = Place.Precision < 0 ? 15 : Place.Precision;
    switch (Place.Kind) {
    case u's':
        if (Text)
            return Place.Precision < 0 ? *Text : Text->left(Place.Precision);
        return Integer ? QString::number(*Integer) : FloatToStrDot(Float);
    case u'd':
    case u'i':
    case u'u':
    case u'x': {
        if (!Integer)
            return {};
        QString Number = QString::number(*Integer, Place.Kind == u'x' ? 16 : 10).toUpper();
        // Precision counts digits without the sign, and the zeros go behind it: -7 with precision
        // 3 gets 3 + 1 - 2 = 2 zeros, "-007".
        const qsizetype Sign = Number.startsWith('-');
        return Number.insert(Sign,
                             QString(std::max<qsizetype>(Place.Precision + Sign - Number.size(), 0), '0'));
    }
    case u'f':
        return Text ? std::optional<QString>() : FloatToStrFDot(Float, ffFixed, 15, Decimals);
    case u'n':
    case u'm':
        return Text ? std::optional<QString>() : FloatToStrFDot(Float, ffNumber, 15, Decimals);
    case u'e':
        return Text ? std::optional<QString>() : FloatToStrFDot(Float, ffExponent, Digits, 3);
    case u'g':
        return Text ? std::optional<QString>() : FloatToStrGeneral(Float, Digits);
    default:
        return {};
    }
}

} // namespace

QString FormatText(QStringView Format, std::initializer_list<TFormatValue> Values)
{
    QString Result;
    Result.reserve(Format.size() + 16);
    int NextValue = 0;
    for (qsizetype Pos = 0; Pos < Format.size();) {
        const qsizetype Start = Pos;
        if (Format[Pos++] != u'%') {
            Result += Format[Start];
            continue;
        }
        if (Pos < Format.size() && Format[Pos] == u'%') {
            Result += Format[Pos++];
            continue;
        }
        const TPlace Place = ReadPlace(Format, Pos);
        if (Place.Kind == 0 || !QStringView(u"sdiuxfnmeg").contains(Place.Kind)) {
            // Only the "%" is copied and the scan resumes right behind it, so "50% of" comes out
            // unchanged.
            Pos = Start + 1;
            Result += u'%';
            continue;
        }
        const int Number = Place.Number >= 0 ? Place.Number : NextValue;
        std::optional<QString> Text;
        if (Number < static_cast<int>(Values.size()))
            Text = ValueText(Place, Values.begin()[Number]);
        // An explicit number also moves the sequence: after "%1:s", a plain "%s" takes value 2,
        // counted from 0.
        NextValue = Number + 1;
        if (Text)
            Result += Place.Left ? Text->leftJustified(Place.Width) : Text->rightJustified(Place.Width);
        else
            Result += Format.mid(Start, Pos - Start);
    }
    return Result;
}
