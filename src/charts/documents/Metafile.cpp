/*
 * Writes a picture as the bytes of a metafile. Words lays out 16-bit numbers, Long makes a 32-bit
 * one from two of them, and Record wraps parameters with their length and function number.
 * PictureAsMetafile builds all records first, since the headers put before them state the total
 * length and that of the largest record.
 */
#include "charts/documents/Metafile.h"

#include <QImage>

namespace {

// The format counts in little-endian words of 16 bits; a 32-bit value is two of them, the low one first.
QByteArray Words(std::initializer_list<int> Values)
{
    QByteArray Bytes;
    for (const int Value : Values)
        Bytes.append(char(Value & 0xFF)).append(char(Value >> 8 & 0xFF));
    return Bytes;
}

QByteArray Long(qsizetype Value)
{
    return Words({int(Value & 0xFFFF), int(Value >> 16)});
}

QByteArray Record(int Function, const QByteArray& Parameters = {})
{
    // The length counts words and includes itself (two) and the function number (one): four bytes
    // of parameters give 3 + 2 = 5.
    return Long(3 + Parameters.size() / 2) + Words({Function}) + Parameters;
}

// A device-independent bitmap of 24 bits: the bottom row first, each padded to four bytes.
QByteArray Bitmap(const QImage& Picture)
{
    const QImage Pixels = Picture.convertToFormat(QImage::Format_BGR888);
    // Three pixels take 9 bytes, and -9 & 3 is 3, which fills the row up to 12.
    const int RowSize = 3 * Pixels.width(), Padding = -RowSize & 3;
    QByteArray Bytes = Long(40) + Long(Pixels.width()) + Long(Pixels.height()) + Words({1, 24}) + Long(0) +
                       Long(qsizetype(RowSize + Padding) * Pixels.height()) + QByteArray(16, 0);
    for (int Row = Pixels.height() - 1; Row >= 0; --Row)
        Bytes.append(reinterpret_cast<const char*>(Pixels.constScanLine(Row)), RowSize).append(Padding, 0);
    return Bytes;
}

} // namespace

QByteArray PictureAsMetafile(const QImage& Picture, int Resolution)
{
    constexpr int SetWindowOrigin = 0x020B, SetWindowExtent = 0x020C, StretchBitmap = 0x0F43, EndOfFile = 0;
    constexpr int CopySource = 0x00CC0020, KeyLow = 0xCDD7, KeyHigh = 0x9AC6, HeaderWords = 9,
                  Version = 0x0300;
    const int Width = Picture.width(), Height = Picture.height();
    Q_ASSERT(Width <= SHRT_MAX && Height <= SHRT_MAX);

    // Kept apart because its length goes into the header as that of the largest record. Parameters
    // run backwards, height before width.
    const QByteArray Drawing =
        Record(StretchBitmap,
               Long(CopySource) + Words({0, Height, Width, 0, 0, Height, Width, 0, 0}) + Bitmap(Picture));
    const QByteArray Records = Record(SetWindowOrigin, Words({0, 0})) +
                               Record(SetWindowExtent, Words({Height, Width})) + Drawing + Record(EndOfFile);
    // The XOR of the ten words before it; the zeros among them change nothing.
    const int Checksum = KeyLow ^ KeyHigh ^ Width ^ Height ^ Resolution;
    return Words({KeyLow, KeyHigh, 0, 0, 0, Width, Height, Resolution, 0, 0, Checksum}) +
           Words({1, HeaderWords, Version}) + Long(HeaderWords + Records.size() / 2) + Words({0}) +
           Long(Drawing.size() / 2) + Words({0}) + Records;
}
