#pragma once

#include "platform/SvkException.h"
#include "platform/VideoCodec.h"

#include <QImage>
#include <QSaveFile>

#include <vector>

class EAviWriter : public ESvkException
{
    using ESvkException::ESvkException;
};

enum class TAviCodec { MotionJpeg, Uncompressed, System };

// The codecs of our own that this installation can write. Motion JPEG needs Qt's JPEG plug-in.
std::vector<TAviCodec> AvailableAviCodecs();
// Not translated, as the user's settings store it.
QString DescriptionOf(TAviCodec Codec);

struct TAviFormat
{
    static constexpr int MaxSide = 8192; // pixels

    int Width = 0, Height = 0;
    int FrameTime = 1000; // milliseconds
    TAviCodec Codec = TAviCodec::Uncompressed;
    int Quality = 90;                           // of Motion JPEG, 1 to 100
    std::shared_ptr<TVideoCodec> SystemCodec{}; // for TAviCodec::System
};

// What the user reads when the file is open in a player.
QString AviFileInUseText();

// Writes an AVI file with one video stream. Frames go straight to a
// temporary file beside the target. Only Finish replaces the target; without it nothing is left behind.
// All functions throw EAviWriter.
class TAviWriter
{
public:
    // Larger files need the OpenDML extension.
    static constexpr qint64 MaxFileSize = qint64(1) << 30;

    TAviWriter(const QString& FileName, const TAviFormat& Format);

    // Throws if so many more frames will exceed MaxFileSize, judged by those that it has.
    void CheckRoomFor(qint64 FrameCount) const;
    // The image has the size of the format.
    void AddFrame(const QImage& Image);
    // Returns the name of the video: another one if a player has opened the target meanwhile.
    QString Finish();

private:
    QByteArray Header() const;
    TVideoCodec::TFrame Encode(const QImage& Image) const;
    void Write(const QByteArray& Bytes);
    [[noreturn]] void ThrowWriteError() const;

    const TAviFormat FFormat;
    QByteArray FBitmapHeader; // of the frames
    QSaveFile FFile;
    QByteArray FIndex;
    int FFrameCount = 0;
    qint64 FFramesSize = 0; // of all chunks of the list "movi"
    qint64 FLargestFrame = 0;
};
