#pragma once

#include "platform/SvkException.h"

#include <QByteArray>
#include <QString>

// Texts as bytes. Every text of a block data file is UTF-7 (RFC 2152); old files hold UTF-8 or the code page
// of the machine that wrote them.

class ETextCodec : public ESvkException
{
    using ESvkException::ESvkException;
};

QByteArray EncodeUTF7(QStringView Text);
// The longest beginning of Text whose encoding has at most MaxBytes bytes, encoded.
QByteArray EncodeUTF7Limited(QStringView Text, qsizetype MaxBytes);

// Raises ETextCodec for bytes that are no UTF-7.
QString DecodeUTF7(QByteArrayView Bytes);
// UTF-7, else UTF-8, else the code page of old files: never raises.
QString DecodeUTF7WithFallback(QByteArrayView Bytes);

// The code page of old files: the setting "Old files code page" of the group "Output", else windows-1252.
QString DecodeCodePage(QByteArrayView Bytes);
QByteArray EncodeCodePage(const QString& Text);
