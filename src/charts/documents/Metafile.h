#pragma once

#include <QByteArray>

class QImage;

// A placeable Windows metafile (".WMF") that holds the picture as one bitmap. Resolution is in pixels per
// inch; neither side may exceed 32767 pixels.
QByteArray PictureAsMetafile(const QImage& Picture, int Resolution);
