#pragma once

#include "platform/SvkException.h"

#include <QStringList>
#include <QVariant>

#include <span>

// Numbers as text in files, settings, commands and formulas. The decimal separator is "." in every locale;
// what people read is written by LocalNumber.h.

class EConvertError : public ESvkException
{
    using ESvkException::ESvkException;
};

enum TFloatFormat : std::uint8_t { ffGeneral, ffExponent, ffFixed, ffNumber, ffCurrency };

// 15 significant digits without trailing zeros: 0.00005, 1.5E-6, 1E20; NAN, INF and -INF.
QString FloatToStrDot(double Value);
// The shortest general text with at most Digits significant digits.
QString FloatToStrGeneral(double Value, int Digits);
// Precision is the number of significant digits. Digits is the number of decimals or, for ffExponent, the
// minimum number of exponent digits.
QString FloatToStrFDot(double Value, TFloatFormat Format, int Precision, int Digits);

// Parses a signed decimal number, ignoring surrounding blanks. Throws EConvertError for anything else.
double StrToFloatDot(QStringView Text);
double StrToFloatDefDot(QStringView Text, double Default);
// Non-throwing forms: on failure they return false and leave Value unchanged.
bool TryStrToFloatDot(QStringView Text, double& Value);
bool TryStrToInt(QStringView Text, int& Value);

// Mixed values as text with Separator between them; a Boolean is TRUE or FALSE.
QString ArrayToWStr(const QVariantList& Values, const QString& Separator);
QString DoubleArrayToText(std::span<const double> Values, const QString& Separator);

// The words of a line, split at blanks and tabs.
QStringList SplitWords(const QString& Text);
