#pragma once

#include <QImage>

// The picture in an image file or, where the system draws them, in an enhanced metafile. Null if it can't be
// read.
QImage ReadPicture(const QByteArray& File);
