#pragma once

#include <QBuffer>
#include <QString>
#include <QtEndian>

#include <array>

// Reads the packed, little-endian values of a stream of an older project file. Bytes beyond the end of the
// stream are zero, and no count can ask for more than the stream holds.
class TRecordReader
{
public:
    explicit TRecordReader(const QByteArray& Bytes);

    // Exactly Size bytes.
    QByteArray ReadBytes(qint64 Size);
    void Skip(qint64 Size) { FStream.skip(Size); }

    // A number, or a Boolean of one byte.
    template <typename T> T Read()
    {
        if constexpr (std::is_same_v<T, bool>)
            return Read<std::uint8_t>() != 0;
        else
            return qFromLittleEndian<T>(ReadBytes(sizeof(T)).constData());
    }
    // Fills numbers, Booleans and arrays of them in this order.
    template <typename... T> void ReadInto(T&... Fields) { (ReadField(Fields), ...); }
    // The number of items that follow, limited to those that the rest of the stream reaches.
    qint64 ReadCount(int ItemSize);

    // A count and that many UTF-16 units.
    QString ReadWideText();
    // A length byte and a field of MaxLength characters in the code page of old files.
    QString ReadClassicText(int MaxLength);

    // Whether a value that was read so far reached beyond the end of the stream.
    bool IsCutOff() const { return FIsCutOff; }

private:
    template <typename T> void ReadField(T& Field) { Field = Read<T>(); }
    template <typename T, std::size_t Count> void ReadField(std::array<T, Count>& Fields)
    {
        for (T& Field : Fields)
            ReadField(Field);
    }

    QBuffer FStream;
    bool FIsCutOff = false;
};
