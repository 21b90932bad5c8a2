/*
 * Takes values off a buffer in sequence; each read moves the position, and FIsCutOff once set
 * stays set.
 */
#include "loading/projects/older/RecordReader.h"

#include "core/text/TextCodecs.h"
#include "platform/CompoundFile.h"

#include <algorithm>

TRecordReader::TRecordReader(const QByteArray& Bytes)
{
    FStream.setData(Bytes);
    FStream.open(QIODevice::ReadOnly);
}

QByteArray TRecordReader::ReadBytes(qint64 Size)
{
    FIsCutOff |= Size > FStream.bytesAvailable();
    return FStream.read(Size).leftJustified(Size, '\0');
}

qint64 TRecordReader::ReadCount(int ItemSize)
{
    const qint64 Count = Read<std::int32_t>();
    // Rounded up: 10 bytes left and items of 4 allow 3, the last filled with zeros.
    return std::clamp<qint64>(Count, 0, (FStream.bytesAvailable() + ItemSize - 1) / ItemSize);
}

QString TRecordReader::ReadWideText()
{
    // Peeked, so that the position is still before the count when ReadStreamString starts.
    const qint64 Count = qFromLittleEndian<std::int32_t>(FStream.peek(4).leftJustified(4, '\0').constData());
    if (4 + 2 * std::max<qint64>(Count, 0) <= FStream.bytesAvailable())
        return ReadStreamString(FStream);
    // What is left of a text that was cut off must not be taken for the next one.
    FIsCutOff = true;
    FStream.seek(FStream.size());
    return {};
}

QString TRecordReader::ReadClassicText(int MaxLength)
{
    const int Length = Read<std::uint8_t>();
    // The whole field is consumed, however short the text.
    return DecodeCodePage(ReadBytes(MaxLength).left(Length));
}
