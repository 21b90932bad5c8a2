#include "documents/animation/AviWriter.h"

#include "core/text/Translate.h"
#include "platform/HeldFiles.h"
#include "platform/SaveFile.h"

#include <QBuffer>
#include <QFileInfo>
#include <QImageWriter>
#include <QtEndian>

namespace {

constexpr int ChunkHeaderSize = 8;
constexpr int IndexEntrySize = 16;
constexpr int HasIndexFlag = 0x10;
constexpr int KeyFrameFlag = 0x10;
constexpr int TicksPerSecond = 1000;

template <typename T> QByteArray LittleEndian(std::initializer_list<qint64> Values)
{
    QByteArray Bytes;
    for (const qint64 Value : Values) {
        const T Stored = qToLittleEndian(static_cast<T>(Value));
        Bytes.append(reinterpret_cast<const char*>(&Stored), sizeof Stored);
    }
    return Bytes;
}
constexpr auto Words = LittleEndian<quint16>;
constexpr auto DWords = LittleEndian<quint32>;

// A chunk is padded to an even length.
QByteArray Chunk(const QByteArray& Name, const QByteArray& Data)
{
    return Name + DWords({Data.size()}) + Data + QByteArray(Data.size() % 2, '\0');
}

qint64 RowBytes(const TAviFormat& Format)
{
    return (qint64(Format.Width) * 24 + 31) / 32 * 4;
}

qint64 BitmapBytes(const TAviFormat& Format)
{
    return RowBytes(Format) * Format.Height;
}

[[noreturn]] void ThrowCompressorError()
{
    throw EAviWriter(TranslateText("Error in compressor!") + u'\n' +
                     TranslateText("Please try another codec."));
}

[[noreturn]] void ThrowTooLarge()
{
    throw EAviWriter(TranslateText("The video would be larger than 1 GB. Choose fewer steps, a smaller image "
                                   "or stronger compression."));
}

QByteArray HandlerOf(const TAviFormat& Format)
{
    if (Format.Codec == TAviCodec::System)
        return Format.SystemCodec->Handler();
    return Format.Codec == TAviCodec::MotionJpeg ? QByteArray("MJPG") : DWords({0});
}

QByteArray BitmapHeader(const TAviFormat& Format)
{
    if (Format.Codec != TAviCodec::System) // one plane of 24 bits, without resolution and colour table
        return DWords({40, Format.Width, Format.Height}) + Words({1, 24}) + HandlerOf(Format) +
               DWords({BitmapBytes(Format), 0, 0, 0, 0});
    const QByteArray Header = Format.SystemCodec->Begin(Format.Width, Format.Height);
    if (Header.isEmpty())
        ThrowCompressorError();
    return Header;
}

} // namespace

std::vector<TAviCodec> AvailableAviCodecs()
{
    if (QImageWriter::supportedImageFormats().contains("jpeg"))
        return {TAviCodec::MotionJpeg, TAviCodec::Uncompressed};
    return {TAviCodec::Uncompressed};
}

QString DescriptionOf(TAviCodec Codec)
{
    return Codec == TAviCodec::MotionJpeg ? "Motion JPEG" : "Uncompressed";
}

QString AviFileInUseText()
{
    return TranslateText("The animation file seems to be locked by another process. Is it currently opened "
                         "in another program?");
}

TAviWriter::TAviWriter(const QString& FileName, const TAviFormat& Format) : FFormat(Format), FFile(FileName)
{
    Q_ASSERT(Format.FrameTime > 0);
    if (std::min(Format.Width, Format.Height) < 1 ||
        std::max(Format.Width, Format.Height) > TAviFormat::MaxSide)
        throw EAviWriter(TranslateFormat("The width and height of a video must be between 1 and %d pixels.",
                                         TAviFormat::MaxSide));
    if (IsHeld(FileName))
        throw EAviWriter(AviFileInUseText());
    if (!FFile.open(QFile::WriteOnly))
        throw EAviWriter((QFileInfo(FileName).isFile()
                              ? AviFileInUseText()
                              : TranslateText("Failed to create AVI video work file")) +
                         u'\n' + FFile.errorString());
    FBitmapHeader = BitmapHeader(Format);
    Write(Header()); // Finish writes it again, with the totals
}

// Everything in front of the first frame.
QByteArray TAviWriter::Header() const
{
    const int Width = FFormat.Width, Height = FFormat.Height;
    const qint64 BytesPerSecond = std::min(FLargestFrame * TicksPerSecond / FFormat.FrameTime, MaxFileSize);

    // Microseconds per frame, data rate, padding, flags, frames, initial frames, streams, buffer size.
    const QByteArray Main =
        DWords({FFormat.FrameTime * qint64(1000), BytesPerSecond, 0, HasIndexFlag, FFrameCount, 0, 1, 0}) +
        DWords({Width, Height, 0, 0, 0, 0});
    // Flags, priority and language, initial frames, scale, rate, start, length, buffer size, quality (the
    // default), sample size; then the frame rectangle.
    const QByteArray Stream = "vids" + HandlerOf(FFormat) +
                              DWords({0, 0, 0, FFormat.FrameTime, TicksPerSecond, 0, FFrameCount, 0, -1, 0}) +
                              Words({0, 0, Width, Height});

    const QByteArray Lists =
        "AVI " +
        Chunk("LIST", "hdrl" + Chunk("avih", Main) +
                          Chunk("LIST", "strl" + Chunk("strh", Stream) + Chunk("strf", FBitmapHeader))) +
        "LIST" + DWords({4 + FFramesSize}) + "movi";
    return "RIFF" + DWords({Lists.size() + FFramesSize + ChunkHeaderSize + FIndex.size()}) + Lists;
}

TVideoCodec::TFrame TAviWriter::Encode(const QImage& Image) const
{
    if (FFormat.Codec == TAviCodec::MotionJpeg) {
        QBuffer Buffer;
        QImageWriter Writer(&Buffer, "jpeg");
        Writer.setQuality(FFormat.Quality);
        if (!Writer.write(Image.convertToFormat(QImage::Format_RGB32)))
            ThrowCompressorError();
        return {Buffer.data(), true};
    }
    const QImage Pixels = Image.convertToFormat(QImage::Format_BGR888);
    if (Pixels.isNull())
        throw std::bad_alloc();
    QByteArray Rows(BitmapBytes(FFormat), '\0'); // the bottom row comes first
    for (int Row = 0; Row < FFormat.Height; ++Row)
        std::memcpy(Rows.data() + Row * RowBytes(FFormat), Pixels.constScanLine(FFormat.Height - 1 - Row),
                    std::size_t(3) * FFormat.Width);
    if (FFormat.Codec != TAviCodec::System)
        return {Rows, true};
    const TVideoCodec::TFrame Frame = FFormat.SystemCodec->Compress(Rows);
    if (Frame.Bytes.isEmpty())
        ThrowCompressorError();
    return Frame;
}

void TAviWriter::CheckRoomFor(qint64 FrameCount) const
{
    // The others are hardly less than three quarters as large.
    const qint64 Compressed = FFrameCount > 0 ? FFramesSize / FFrameCount * 3 / 4 : 0;
    const qint64 Least = FFormat.Codec == TAviCodec::Uncompressed ? BitmapBytes(FFormat) : Compressed;
    if (FrameCount > (MaxFileSize - FFile.pos() - FIndex.size()) / (ChunkHeaderSize + Least + IndexEntrySize))
        ThrowTooLarge();
}

void TAviWriter::AddFrame(const QImage& Image)
{
    if (Image.size() != QSize(FFormat.Width, FFormat.Height))
        throw EAviWriter(TranslateText("Invalid bitmap"));
    const QByteArray Name = FFormat.Codec == TAviCodec::Uncompressed ? "00db" : "00dc";
    const auto [Data, IsKeyFrame] = Encode(Image);
    const QByteArray Frame = Chunk(Name, Data);
    if (FFile.pos() + Frame.size() + ChunkHeaderSize + FIndex.size() + IndexEntrySize > MaxFileSize)
        ThrowTooLarge();
    Write(Frame);
    // Offsets count from the word "movi".
    FIndex += Name + DWords({IsKeyFrame ? KeyFrameFlag : 0, 4 + FFramesSize, Data.size()});
    FFramesSize += Frame.size();
    FLargestFrame = std::max<qint64>(FLargestFrame, Data.size());
    ++FFrameCount;
}

QString TAviWriter::Finish()
{
    if (FFrameCount == 0)
        throw EAviWriter(TranslateText("No bitmaps on the Bitmaps list"));
    Write(Chunk("idx1", FIndex));
    if (!FlushToDisk(FFile) || !FFile.seek(0))
        ThrowWriteError();
    Write(Header());
    const QString Name = CommitUnderAnyName(FFile);
    if (Name.isEmpty())
        ThrowWriteError();
    return Name;
}

void TAviWriter::Write(const QByteArray& Bytes)
{
    if (!WriteAll(FFile, Bytes))
        ThrowWriteError();
}

void TAviWriter::ThrowWriteError() const
{
    throw EAviWriter(TranslateText("Error writing files!") + u'\n' + FFile.errorString());
}
