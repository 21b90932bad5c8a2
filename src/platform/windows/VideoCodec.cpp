/*
 * Lists the installed Video for Windows compressors that accept 24-bit frames, and compresses
 * videos with them. For each video, Begin fixes the frame size and returns the compressed format,
 * or an empty array on failure. Compress then takes the frames in their order, because a codec may
 * store only the changes since the last one. The next Begin or the destructor ends the video.
 */
#include "platform/VideoCodec.h"

#include <windows.h>

#include <vfw.h>

#include <algorithm>

namespace {

BITMAPINFOHEADER FrameHeader(int Width, int Height)
{
    BITMAPINFOHEADER Header{};
    Header.biSize = sizeof Header;
    Header.biWidth = Width;
    Header.biHeight = Height;
    Header.biPlanes = 1;
    Header.biBitCount = 24;
    // Each row of a bitmap is padded to a multiple of four bytes: 321 pixels take 963 bytes and
    // are stored in 964.
    Header.biSizeImage = DWORD((Width * 3 + 3) / 4 * 4 * Height);
    return Header;
}

class TInstalledCodec : public TVideoCodec
{
public:
    explicit TInstalledCodec(DWORD Handler) : FCodec(ICOpen(ICTYPE_VIDEO, Handler, ICMODE_COMPRESS))
    {
        ICGetInfo(FCodec, &FInfo, sizeof FInfo);
        // Keeps the code that opened the codec, whatever ICGetInfo has filled in.
        FInfo.fccHandler = Handler;
    }
    ~TInstalledCodec() override
    {
        End();
        ICClose(FCodec);
    }
    bool Takes(BITMAPINFOHEADER Frames) const
    {
        // Without an output format, the query asks whether the codec can compress such frames at
        // all. A codec that could not be opened takes none.
        return FCodec && ICCompressQuery(FCodec, &Frames, nullptr) == ICERR_OK;
    }

    QString Description() const override { return QString::fromWCharArray(FInfo.szDescription); }
    QByteArray Handler() const override { return {reinterpret_cast<const char*>(&FInfo.fccHandler), 4}; }
    bool IsConfigurable() const override { return ICQueryConfigure(FCodec); }
    void Configure(quintptr Window) override { ICConfigure(FCodec, Window); }
    void ShowAbout(quintptr Window) override { ICAbout(FCodec, Window); }

    QByteArray Begin(int Width, int Height) override
    {
        End();
        FFrames = FrameHeader(Width, Height);
        if (!Takes(FFrames))
            return {};
        // The size differs between codecs, as some append data of their own to the header.
        FFormat = QByteArray(ICCompressGetFormatSize(FCodec, &FFrames), '\0');
        if (ICCompressGetFormat(FCodec, &FFrames, FFormat.data()) != ICERR_OK ||
            ICCompressBegin(FCodec, &FFrames, FFormat.data()) != ICERR_OK)
            return {};
        FFrameCount = 0;
        return FFormat;
    }

    TFrame Compress(const QByteArray& Pixels) override
    {
        // Codecs that don't remember the last frame would need it unpacked, so each of theirs is a key frame.
        const bool Remembers = FInfo.dwFlags & VIDCF_FASTTEMPORALC;
        // The first frame of a video has no predecessor to build on, so it is a key frame with
        // every codec.
        const DWORD Flags = Remembers && FFrameCount > 0 ? 0 : ICCOMPRESS_KEYFRAME;
        constexpr DWORD Quality = 5000; // of 10000
        // ICCompress writes the size of this frame into the header, so it gets a copy and FFormat
        // stays as Begin returned it. Bytes has room for the largest possible result.
        QByteArray Format = FFormat, Bytes(ICCompressGetSize(FCodec, &FFrames, Format.data()), '\0');
        auto* const Header = reinterpret_cast<BITMAPINFOHEADER*>(Format.data());
        DWORD Chunk = 0, FrameFlags = 0;
        if (ICCompress(FCodec, Flags, Header, Bytes.data(), &FFrames, const_cast<char*>(Pixels.constData()),
                       &Chunk, &FrameFlags, FFrameCount++, 0, Quality, nullptr, nullptr) != ICERR_OK)
            return {};
        // The buffer is cut to the size that the codec reports, but never beyond what was
        // allocated.
        return {Bytes.first(std::min<qsizetype>(Header->biSizeImage, Bytes.size())),
                (FrameFlags & AVIIF_KEYFRAME) != 0};
    }

private:
    void End()
    {
        if (!FFormat.isEmpty())
            ICCompressEnd(FCodec);
        FFormat.clear();
    }

    const HIC FCodec;
    ICINFO FInfo{};
    BITMAPINFOHEADER FFrames{};
    QByteArray FFormat; // of compressed frames; empty between videos
    LONG FFrameCount = 0;
};

} // namespace

QList<std::shared_ptr<TVideoCodec>> InstalledVideoCodecs()
{
    QList<std::shared_ptr<TVideoCodec>> Result;
    ICINFO Info{};
    for (DWORD Index = 0; ICInfo(ICTYPE_VIDEO, Index, &Info); ++Index) {
        const auto Codec = std::make_shared<TInstalledCodec>(Info.fccHandler);
        // Tries a small ordinary frame size. This also drops codecs that could not be opened.
        if (Codec->Takes(FrameHeader(320, 200)))
            Result << Codec;
    }
    std::ranges::sort(Result, {}, [](const auto& Codec) { return Codec->Description(); });
    return Result;
}
