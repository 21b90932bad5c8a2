/*
 * Turns the bytes of an enhanced metafile into those of a BMP file for previews. The metafile is
 * played onto a white bitmap in memory, whose pixels are then put behind the two headers. Unusable
 * input gives an empty array.
 */
#include "platform/Metafile.h"

#include <QScopeGuard>

#include <windows.h>

#include <algorithm>

bool CanDrawMetafiles()
{
    return true;
}

QByteArray MetafileAsBitmap(const QByteArray& Metafile)
{
    const HENHMETAFILE Drawing =
        SetEnhMetaFileBits(UINT(Metafile.size()), reinterpret_cast<const BYTE*>(Metafile.constData()));
    const auto Delete = qScopeGuard([&] { DeleteEnhMetaFile(Drawing); });
    ENHMETAHEADER Header{};
    if (!GetEnhMetaFileHeader(Drawing, sizeof Header, &Header) || Header.nBytes > Metafile.size())
        return {};
    const double Width = double(Header.rclFrame.right) - Header.rclFrame.left;
    const double Height = double(Header.rclFrame.bottom) - Header.rclFrame.top;
    if (Width <= 0 || Height <= 0)
        return {};

    constexpr double LongSide = 600; // pixels, as previews need
    // A frame of 20000 by 10000 gives a scale of 0.03 and 600 by 300 pixels. A very narrow one
    // still gets a width of 1.
    const double Scale = LongSide / std::max(Width, Height);
    const RECT Area{0, 0, std::max(1L, std::lround(Width * Scale)),
                    std::max(1L, std::lround(Height * Scale))};
    BITMAPINFO Info{};
    Info.bmiHeader.biSize = sizeof Info.bmiHeader;
    Info.bmiHeader.biWidth = Area.right;
    Info.bmiHeader.biHeight = Area.bottom;
    Info.bmiHeader.biPlanes = 1;
    Info.bmiHeader.biBitCount = 32;
    void* Pixels = nullptr;
    const HBITMAP Bitmap = CreateDIBSection(nullptr, &Info, DIB_RGB_COLORS, &Pixels, nullptr, 0);
    const HDC Canvas = CreateCompatibleDC(nullptr);
    const auto Free = qScopeGuard([&] {
        // A bitmap can't be deleted while a canvas has it selected, so the canvas goes first.
        DeleteDC(Canvas);
        DeleteObject(Bitmap);
    });
    if (!Bitmap || !SelectObject(Canvas, Bitmap) || !PatBlt(Canvas, 0, 0, Area.right, Area.bottom, WHITENESS))
        return {};
    PlayEnhMetaFile(Canvas, Drawing, &Area); // what it draws before a damaged record counts
    // GDI may still hold back drawing calls, and Pixels is read directly below.
    GdiFlush();

    constexpr DWORD Start = sizeof(BITMAPFILEHEADER) + sizeof(BITMAPINFOHEADER);
    // At 32 bits a pixel, rows need no padding: 600 by 300 pixels take 720000 bytes.
    const DWORD Size = DWORD(4 * Area.right * Area.bottom);
    const BITMAPFILEHEADER File{0x4D42, Start + Size, 0, 0, Start};
    return QByteArray(reinterpret_cast<const char*>(&File), sizeof File)
        .append(reinterpret_cast<const char*>(&Info.bmiHeader), sizeof Info.bmiHeader)
        .append(static_cast<const char*>(Pixels), Size);
}
