/*
 * Converts numbers to text and back with a point, whatever the locale. General and exponent forms
 * split a value into its significant digits and a power of ten, then place the point by hand;
 * fixed and grouped forms are left to Qt. All reading of floating-point numbers goes through one
 * function that reports failure by its result, and the throwing and defaulting forms wrap it.
 */
#include "core/text/NumberText.h"

#include "core/text/Blanks.h"
#include "core/text/FormatText.h"

#include <QLocale>

#include <charconv>
#include <cmath>

namespace {

QString NotFinite(double Value)
{
    return std::isnan(Value) ? "NAN" : Value > 0 ? "INF" : "-INF";
}

// The significant digits of a finite value, without sign and point, and its power of ten.
struct TDecimal
{
    char Digits[32];
    int Count;
    // Belongs to the first digit: 123.4 has digits 1234 and exponent 2.
    int Exponent;
};

TDecimal ToDecimal(double Value, int SignificantDigits)
{
    char Text[48];
    // One digit stands before the point, hence one less. The upper limit of 30 keeps the text and
    // the digits within their arrays.
    const int Precision = std::clamp(SignificantDigits, 1, 30) - 1;
    char* const End =
        std::to_chars(Text, Text + sizeof Text, std::abs(Value), std::chars_format::scientific, Precision)
            .ptr;
    const char* E = std::find(Text, End, 'e');
    TDecimal Result = {};
    for (const char* C = Text; C != E; ++C)
        if (*C != '.')
            Result.Digits[Result.Count++] = *C;
    // from_chars takes a minus but no plus, so the plus is skipped. A carry is already in the
    // exponent: 9.99 to two digits is 1.0e+01.
    std::from_chars(E[1] == '+' ? E + 2 : E + 1, End, Result.Exponent);
    return Result;
}

} // namespace

QString FloatToStrGeneral(double Value, int Digits)
{
    if (!std::isfinite(Value))
        return NotFinite(Value);
    // Negative zero ends here as well and gets no sign.
    if (Value == 0)
        return "0";
    TDecimal D = ToDecimal(Value, Digits);
    while (D.Count > 1 && D.Digits[D.Count - 1] == '0')
        --D.Count;

    std::string Text = Value < 0 ? "-" : "";
    const std::string_view All(D.Digits, static_cast<std::size_t>(D.Count));
    // Plain notation serves exponents from -5 to Digits - 1: 0.00005 is still plain, 0.0000015
    // becomes 1.5E-6.
    if (D.Exponent < -5 || D.Exponent >= Digits) {
        Text += All[0];
        if (All.size() > 1)
            (Text += '.') += All.substr(1);
        Text += 'E' + std::to_string(D.Exponent);
    } else if (D.Exponent < 0) {
        // The exponent -5 puts four zeros after the point.
        Text += "0." + std::string(static_cast<std::size_t>(-D.Exponent - 1), '0');
        Text += All;
    } else {
        // 1200 has the digits 12 and four whole places, so two zeros are appended.
        const auto Whole = static_cast<std::size_t>(D.Exponent) + 1;
        Text += All.substr(0, Whole);
        if (All.size() > Whole)
            (Text += '.') += All.substr(Whole);
        else
            Text.append(Whole - All.size(), '0');
    }
    return QString::fromStdString(Text);
}

QString FloatToStrDot(double Value)
{
    return FloatToStrGeneral(Value, 15);
}

QString FloatToStrFDot(double Value, TFloatFormat Format, int Precision, int Digits)
{
    if (!std::isfinite(Value))
        return NotFinite(Value);
    switch (Format) {
    case ffGeneral:
        return FloatToStrGeneral(Value, Precision);
    case ffFixed:
        return QString::number(Value, 'f', Digits);
    case ffNumber:
    case ffCurrency: {
        // The C locale omits group separators until its options are reset.
        QLocale Grouped = QLocale::c();
        Grouped.setNumberOptions(QLocale::DefaultNumberOptions); // 1,234.5
        return Grouped.toString(Value, 'f', Digits);
    }
    case ffExponent:
        break;
    }
    // Trailing zeros stay here: 1500 with Precision 3 and Digits 2 is "1.50E+03".
    const TDecimal D = ToDecimal(Value, Precision);
    QString Text = QString::fromLatin1(D.Digits, D.Count);
    if (D.Count > 1)
        Text.insert(1, '.');
    return (Value < 0 ? "-" : "") + Text + (D.Exponent < 0 ? "E-" : "E+") +
           QString::number(std::abs(D.Exponent)).rightJustified(Digits, '0');
}

bool TryStrToFloatDot(QStringView Text, double& Value)
{
    const QByteArray Bytes = WithoutOuterBlanks(Text).toLatin1();
    std::string_view Number(Bytes.constData(), static_cast<std::size_t>(Bytes.size()));
    // from_chars knows no plus, but "inf" and "nan".
    if (Number.starts_with('+') && !Number.starts_with("+-"))
        Number.remove_prefix(1);
    if (Number.find_first_not_of("0123456789.eE+-") != Number.npos)
        return false;
    double Result = 0;
    const auto [End, Error] = std::from_chars(Number.data(), Number.data() + Number.size(), Result);
    // Refuses leftovers, as in "12e" or "1-2". An empty text passes this test and fails by its
    // error code below.
    if (End != Number.data() + Number.size())
        return false;
    // Both directions report the same error, so the exponent's sign tells them apart: 1e-400 reads
    // as 0, 1e400 fails.
    if (Error == std::errc::result_out_of_range) {
        // Underflow to zero is not an error; overflow is.
        const auto E = Number.find_first_of("eE");
        if (E == Number.npos || Number[E + 1] != '-')
            return false;
        Result = 0;
    } else if (Error != std::errc{}) {
        return false;
    }
    Value = Result;
    return true;
}

double StrToFloatDefDot(QStringView Text, double Default)
{
    // Default is a local copy that a failed parse leaves unchanged, so it serves as the result
    // either way.
    TryStrToFloatDot(Text, Default);
    return Default;
}

double StrToFloatDot(QStringView Text)
{
    double Value = 0;
    if (!TryStrToFloatDot(Text, Value))
        throw EConvertError(FormatText(u"'%s' is not a valid floating point value", Text));
    return Value;
}

bool TryStrToInt(QStringView Text, int& Value)
{
    bool Ok = false;
    // Numbers beyond the range of int fail like any other wrong text.
    const int Result = Text.trimmed().toInt(&Ok);
    if (Ok)
        Value = Result;
    return Ok;
}

QString ArrayToWStr(const QVariantList& Values, const QString& Separator)
{
    QStringList Texts;
    for (const QVariant& Value : Values) {
        // Booleans and floating-point values need their own cases, since Qt would write "true" and
        // choose its own number format.
        switch (Value.typeId()) {
        case QMetaType::Bool:
            Texts += Value.toBool() ? "TRUE" : "FALSE";
            break;
        case QMetaType::Float:
        case QMetaType::Double:
            Texts += FloatToStrDot(Value.toDouble());
            break;
        default:
            if (!Value.canConvert<QString>())
                throw EConvertError("ArrayToWStr: unknown VType encountered!");
            Texts += Value.toString();
        }
    }
    return Texts.join(Separator);
}

QString DoubleArrayToText(std::span<const double> Values, const QString& Separator)
{
    QString Text;
    for (const double Value : Values) {
        // An empty Text marks the first value, which works because no number is written as an
        // empty text.
        if (!Text.isEmpty())
            Text += Separator;
        Text += FloatToStrDot(Value);
    }
    return Text;
}

QStringList SplitWords(const QString& Text)
{
    // Tabs and runs of blanks become single blanks first. An empty line gives an empty list.
    return Text.simplified().split(' ', Qt::SkipEmptyParts);
}
