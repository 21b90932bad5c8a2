#pragma once

#include <QString>

// For the functions of Windows. Valid as long as Text.
inline const wchar_t* WideString(const QString& Text)
{
    return reinterpret_cast<const wchar_t*>(Text.utf16());
}
