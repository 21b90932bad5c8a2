#pragma once

#include "core/properties/ScalarProperties.h"

#include <QImage>

// A block of bytes.
class TIPBlob : public TIPValueOf<QByteArray>
{
    SVK_CLASS(TIPBlob, TSvkIntrinsicProperty, "BLOB")

protected:
    QString TextOf(const QByteArray&) const override { return {}; }
};

// A picture: its format code (0 BMP, 1 metafile, 2 JPEG, 3 PNG; 32 bits, little-endian), then the image file.
class TIPImage : public TIPBlob
{
    SVK_CLASS(TIPImage, TIPBlob, "Image")

public:
    void SetImage(const QImage& Image);
    // A null image when there is none, and for a metafile that can't be drawn. Other damaged data throws
    // EObjectModel.
    QImage GetImage() const;
};
