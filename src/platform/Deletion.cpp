/*
 * Removes single files, but first checks the extension in any letter case, so that a puffer file
 * raises an exception and stays.
 */
#include "platform/Deletion.h"

#include "platform/HeldFiles.h"
#include "platform/SvkException.h"

void RefusePuffer(const QString& FileName)
{
    if (FileName.endsWith(".PUF", Qt::CaseInsensitive))
        throw ESvkException("Deleting puffer");
}

bool SafeDeleteFile(const QString& FileName)
{
    RefusePuffer(FileName);
    return RemoveFile(FileName);
}
