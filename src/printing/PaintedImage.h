#pragma once

#include "platform/TextEdges.h"
#include "printing/PrintSettings.h"

#include <QImage>
#include <QPainter>

#include <new>

// An image of Size pixels that Paint has filled, on white. It carries its resolution, so that other programs
// show it at its true size. Throws std::bad_alloc.
template <typename TPaint> QImage PaintedImage(const QSize& Size, int PixelsPerInch, const TPaint& Paint)
{
    QImage Image(Size, HasColoredTextEdges() ? QImage::Format_RGBX8888 : QImage::Format_RGB32);
    if (Image.isNull())
        throw std::bad_alloc();
    Image.fill(Qt::white);
    {
        QPainter Painter(&Image);
        Paint(Painter);
    }
    Image.convertTo(QImage::Format_RGB32);
    // Only now, because painters size their fonts by it.
    const int PixelsPerMeter = qRound(PixelsPerInch / 0.0254);
    Image.setDotsPerMeterX(PixelsPerMeter);
    Image.setDotsPerMeterY(PixelsPerMeter);
    return Image;
}

// The largest text scale up to the wanted one at which the texts leave a third of a picture to what it shows.
// ShareAt returns that share for a scale.
template <typename TShareAt> int FittingTextScale(int Wanted, const TShareAt& ShareAt)
{
    constexpr double LeastShare = 1 / 3.0;
    constexpr int Readable = 72;
    while (Wanted > Readable && ShareAt(Wanted) < LeastShare)
        Wanted -= 5;
    return Wanted;
}
