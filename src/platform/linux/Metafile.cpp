/*
 * Metafiles can't be drawn here, so a conversion gives an empty result.
 */
#include "platform/Metafile.h"

bool CanDrawMetafiles()
{
    return false;
}

QByteArray MetafileAsBitmap(const QByteArray&)
{
    return {};
}
