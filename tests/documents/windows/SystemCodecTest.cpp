/*
 * Runs the AVI writer with a Video for Windows codec that lives inside the test program. The
 * callback is installed under a FourCC, found again by its description among the installed codecs,
 * and then handed to the writer, which drives it through the compressor messages. As the codec
 * turns each pixel into one predictable byte, the test can read the file back and compare headers,
 * frames and key frame flags exactly.
 */
#include "documents/animation/AviWriter.h"
#include "support/AviFile.h"
#include "support/ProjectFolder.h"

#include <windows.h>

#include <vfw.h>

namespace {

constexpr DWORD TestCodec = mmioFOURCC('t', 's', 't', '1');
int ShownDialogs = 0;

// Keeps the green of each pixel. It remembers the last frame, as modern codecs do, and takes widths up to
// 1000.
LRESULT CALLBACK KeepGreen(DWORD_PTR, HDRVR, UINT Message, LPARAM First, LPARAM Second)
{
    // Only the query, format and size messages carry a bitmap header here. The others pass
    // something else in the same parameter, so nothing may be read through this pointer before the
    // message is known.
    const auto* const Frames = reinterpret_cast<const BITMAPINFOHEADER*>(First);
    switch (Message) {
    case DRV_LOAD:
    case DRV_OPEN:
    case DRV_CLOSE:
    case DRV_FREE:
        return 1;
    case ICM_GETINFO: {
        ICINFO Info{};
        Info.dwSize = sizeof Info;
        Info.fccType = ICTYPE_VIDEO;
        Info.fccHandler = TestCodec;
        // Tells the caller that the codec keeps the former frame itself, so none has to be passed
        // along with a job.
        Info.dwFlags = VIDCF_FASTTEMPORALC;
        wcscpy(Info.szDescription, L"Keeps green");
        *reinterpret_cast<ICINFO*>(First) = Info;
        return sizeof Info;
    }
    case ICM_COMPRESS_QUERY:
        return Frames->biBitCount == 24 && Frames->biWidth <= 1000 ? ICERR_OK : ICERR_BADFORMAT;
    case ICM_COMPRESS_GET_FORMAT:
        // A call without an output buffer asks how large the format is.
        if (!Second)
            return sizeof *Frames;
        *reinterpret_cast<BITMAPINFOHEADER*>(Second) = *Frames;
        reinterpret_cast<BITMAPINFOHEADER*>(Second)->biCompression = TestCodec;
        return ICERR_OK;
    case ICM_COMPRESS_GET_SIZE:
        // For 33 x 32 pixels this promises 2112 bytes, while 1056 are written. The frame sizes in
        // the file are therefore right only if the writer takes them from biSizeImage.
        return 2 * Frames->biWidth * Frames->biHeight; // more than it will need
    case ICM_COMPRESS_BEGIN:
    case ICM_COMPRESS_END:
        return ICERR_OK;
    case ICM_COMPRESS: {
        const auto& Job = *reinterpret_cast<ICCOMPRESS*>(First);
        const LONG Width = Job.lpbiInput->biWidth, Height = Job.lpbiInput->biHeight;
        auto* const Output = static_cast<BYTE*>(Job.lpOutput);
        // Input rows are padded to multiples of four bytes: 33 pixels take 99 bytes and are stored
        // in 100. The added 1 picks the green out of blue, green and red; the output has no
        // padding.
        for (LONG Row = 0; Row < Height; ++Row)
            for (LONG Column = 0; Column < Width; ++Column)
                Output[Row * Width + Column] =
                    static_cast<const BYTE*>(Job.lpInput)[Row * ((3 * Width + 3) / 4 * 4) + 3 * Column + 1];
        Job.lpbiOutput->biSizeImage = DWORD(Width * Height);
        *Job.lpdwFlags = Job.dwFlags & ICCOMPRESS_KEYFRAME ? AVIIF_KEYFRAME : 0;
        return ICERR_OK;
    }
    case ICM_ABOUT:
        // A parameter of -1 merely asks whether there is an about box, so it does not count as
        // shown.
        ShownDialogs += First != -1;
        return ICERR_OK;
    default:
        return ICERR_UNSUPPORTED;
    }
}

TEST(SystemCodecs, CompressTheFramesOfAVideo)
{
    ASSERT_TRUE(ICInstall(ICTYPE_VIDEO, TestCodec, LPARAM(KeepGreen), nullptr, ICINSTALL_FUNCTION));
    const auto Codecs = InstalledVideoCodecs();
    const auto Codec = std::ranges::find(Codecs, "Keeps green", &TVideoCodec::Description);
    ASSERT_TRUE(Codec != Codecs.end());
    EXPECT_FALSE((*Codec)->IsConfigurable());
    (*Codec)->ShowAbout(0);
    EXPECT_EQ(ShownDialogs, 1);

    const TProjectFolder Folder;
    for (int Video = 0; Video < 2; ++Video) { // the second one begins anew
        TAviWriter Writer(Folder("a.avi"),
                          {.Width = 33, .Height = 32, .Codec = TAviCodec::System, .SystemCodec = *Codec});
        for (const int Green : {10, 20, 30}) {
            QImage Image(33, 32, QImage::Format_RGB32);
            Image.fill(qRgb(1, Green, 3));
            Writer.AddFrame(Image);
        }
        Writer.Finish();
        const TAviFile File(Folder("a.avi"));
        EXPECT_EQ(File.Chunks["strh"].left(8), "vidstst1");
        // biCompression lies 16 bytes into the bitmap header.
        EXPECT_EQ(File.Chunks["strf"].mid(16, 4), "tst1");
        EXPECT_EQ(File.Frames,
                  (QList{QByteArray(33 * 32, 10), QByteArray(33 * 32, 20), QByteArray(33 * 32, 30)}));
        // An index entry has four numbers, the second of which holds the flags. 0x10 is
        // AVIIF_KEYFRAME, expected for the first frame of each video alone.
        for (int Index = 0; Index < 3; ++Index)
            EXPECT_EQ(File.Number("idx1", 4 * Index + 1), Index == 0 ? 0x10 : 0) << "a key frame";
    }
    EXPECT_THROW(TAviWriter(Folder("b.avi"),
                            {.Width = 1001, .Height = 32, .Codec = TAviCodec::System, .SystemCodec = *Codec}),
                 EAviWriter);
    // The refused width must not leave a "b.avi" behind.
    EXPECT_EQ(Folder.Contents(), QStringList{"a.avi"});
}

} // namespace
