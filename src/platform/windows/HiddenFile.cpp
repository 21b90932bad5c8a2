/*
 * Adds the hidden attribute to a file and keeps its others; without readable attributes, nothing
 * is changed.
 */
#include "platform/HiddenFile.h"

#include "platform/windows/SystemFile.h"

void HideFile(const QString& FileName)
{
    const std::wstring Name = SystemName(FileName);
    if (const DWORD Attributes = GetFileAttributesW(Name.c_str()); Attributes != INVALID_FILE_ATTRIBUTES)
        SetFileAttributesW(Name.c_str(), Attributes | FILE_ATTRIBUTE_HIDDEN);
}
