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
    return FStream.read(Size).leftJustified(Size, '\0');
}

qint64 TRecordReader::ReadCount(int ItemSize)
{
    const qint64 Count = Read<std::int32_t>();
    return std::clamp<qint64>(Count, 0, (FStream.bytesAvailable() + ItemSize - 1) / ItemSize);
}

QString TRecordReader::ReadWideText()
{
    const qint64 Count = qFromLittleEndian<std::int32_t>(FStream.peek(4).leftJustified(4, '\0').constData());
    const QString Text = ReadStreamString(FStream);
    // What is left of a text that was cut off must not be taken for the next one.
    if (Text.isEmpty() && Count > 0)
        FStream.seek(FStream.size());
    return Text;
}

QString TRecordReader::ReadClassicText(int MaxLength)
{
    const int Length = Read<std::uint8_t>();
    return DecodeCodePage(ReadBytes(MaxLength).left(Length));
}
