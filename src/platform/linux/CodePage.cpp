/*
 * Converts between code pages and Unicode with Qt's converters, and falls back to Latin-1 where Qt
 * has none for the name.
 */
#include "platform/CodePage.h"

#include <QStringConverter>

namespace {
QByteArray ConverterOf(const QByteArray& CodePage)
{
    // "1252" is tried as it stands, then as "cp1252".
    for (const QByteArray& Name : {CodePage, "cp" + CodePage})
        if (!CodePage.isEmpty() && QStringDecoder(Name.constData()).isValid())
            return Name;
    return {};
}
} // namespace

QByteArray SystemCodePage()
{
    return {};
}

bool IsCodePage(const QByteArray& CodePage)
{
    return !ConverterOf(CodePage).isEmpty();
}

QString FromCodePage(const QByteArray& CodePage, QByteArrayView Bytes)
{
    QStringDecoder Decoder(ConverterOf(CodePage).constData());
    return Decoder.isValid() ? QString(Decoder.decode(Bytes)) : QString::fromLatin1(Bytes);
}

QByteArray ToCodePage(const QByteArray& CodePage, const QString& Text)
{
    QStringEncoder Encoder(ConverterOf(CodePage).constData());
    // Characters above U+00FF don't survive the fallback.
    return Encoder.isValid() ? QByteArray(Encoder.encode(Text)) : Text.toLatin1();
}

std::optional<QByteArray> ToPresentCodePage(QByteArrayView Utf8)
{
    // The bytes pass through unchanged, so the result has a value for any input.
    return Utf8.toByteArray();
}
