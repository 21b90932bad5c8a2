#pragma once

#include "platform/SvkException.h"

#include <QStringList>
#include <QVariant>

#include <span>

// Numbers as text in files, settings and commands: with "." whatever the user's locale.

class EConvertError : public ESvkException
{
    using ESvkException::ESvkException;
};

enum TFloatFormat : std::uint8_t { ffGeneral, ffExponent, ffFixed, ffNumber, ffCurrency };

// 15 significant digits without trailing zeros: 0.00005, 1.5E-6, 1E20; NAN, INF and -INF.
QString FloatToStrDot(double Value);
// The same with the user's decimal separator, for what people read.
QString FloatToStrLocal(double Value);
// The shortest general text with at most Digits significant digits.
QString FloatToStrGeneral(double Value, int Digits);
// Precision counts significant digits; Digits the decimals, or for ffExponent the least digits of the
// exponent.
QString FloatToStrFDot(double Value, TFloatFormat Format, int Precision, int Digits);

// A signed decimal number with blanks around it; anything else raises EConvertError.
double StrToFloatDot(QStringView Text);
double StrToFloatDefDot(QStringView Text, double Default);
// The same as an answer: false leaves Value alone.
bool TryStrToFloatDot(QStringView Text, double& Value);
bool TryStrToInt(QStringView Text, int& Value);

// Mixed values as text with Separator between them; a Boolean is TRUE or FALSE.
QString ArrayToWStr(const QVariantList& Values, const QString& Separator);
QString DoubleArrayToText(std::span<const double> Values, const QString& Separator);

// The words of a line, split at blanks and tabs.
QStringList SplitWords(const QString& Text);
