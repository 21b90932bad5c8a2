#pragma once

#include <QList>
#include <QString>

#include <memory>

// A codec that is installed on this computer and compresses pictures of 24 bits.
class TVideoCodec
{
public:
    virtual ~TVideoCodec() = default;

    virtual QString Description() const = 0;
    virtual QByteArray Handler() const = 0; // four characters, by which video files name it
    virtual bool IsConfigurable() const = 0;
    // The codec's own dialogs, above a window of this program.
    virtual void Configure(quintptr Window) = 0;
    virtual void ShowAbout(quintptr Window) = 0;

    // Begins a video. Returns the bitmap header of its frames; empty if the codec doesn't take this size.
    virtual QByteArray Begin(int Width, int Height) = 0;
    struct TFrame
    {
        QByteArray Bytes; // empty if it failed
        bool IsKeyFrame;
    };
    // Takes the pixels of a BMP file: rows of BGR from the lowest one, each padded to four bytes.
    virtual TFrame Compress(const QByteArray& Pixels) = 0;
};

// Sorted by description.
QList<std::shared_ptr<TVideoCodec>> InstalledVideoCodecs();
