#pragma once

#include "platform/ShownPath.h"

#include <QString>

#include <concepts>
#include <initializer_list>
#include <span>
#include <type_traits>
#include <variant>

// One argument of FormatText.
class TFormatValue
{
public:
    template <std::integral T> TFormatValue(T Value) : FValue(static_cast<qint64>(Value)) {}
    template <typename T>
    requires std::is_enum_v<T> TFormatValue(T Value) : FValue(static_cast<qint64>(Value)) {}
    TFormatValue(double Value) : FValue(Value) {}
    TFormatValue(const QString& Value) : FValue(ShownPath(Value)) {}
    TFormatValue(QStringView Value) : FValue(Value.toString()) {}
    TFormatValue(const char* Value) : FValue(QString::fromUtf8(Value)) {}

    std::variant<qint64, double, QString> FValue;
};

// Fills the placeholders of a format such as "Phase %s: %d of %d", "%.3f", "%.4d" (leading zeros) or "%1:s"
// (argument by index). A placeholder without a matching argument is left as written, so any format is safe.
// The decimal separator is ".".
QString FormatText(QStringView Format, std::initializer_list<TFormatValue> Values);

template <typename... T> QString FormatText(QStringView Format, const T&... Values)
{
    return FormatText(Format, std::initializer_list<TFormatValue>{TFormatValue(Values)...});
}
