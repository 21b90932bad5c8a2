/*
 * Tries Qt's image formats first, then a metafile.
 */
#include "core/Picture.h"

#include "platform/Metafile.h"

QImage ReadPicture(const QByteArray& File)
{
    const QImage Picture = QImage::fromData(File);
    return Picture.isNull() ? QImage::fromData(MetafileAsBitmap(File)) : Picture;
}
