#pragma once

#include <gtest/gtest.h>

#include <QByteArray>
#include <QString>

// Lets a failed comparison show Qt's texts as texts.
inline void PrintTo(const QString& Text, std::ostream* Stream)
{
    *Stream << '"' << Text.toStdString() << '"';
}

inline void PrintTo(const QByteArray& Bytes, std::ostream* Stream)
{
    *Stream << '"' << Bytes.toPercentEncoding(" $#*+:()[],=").toStdString() << '"';
}
