#pragma once

#include <QByteArray>

// Whether this system draws enhanced metafiles, in which input programs keep pictures.
bool CanDrawMetafiles();
// The picture of an enhanced metafile as a BMP file; empty if it can't be drawn.
QByteArray MetafileAsBitmap(const QByteArray& Metafile);
