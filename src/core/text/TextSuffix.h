#pragma once

#include <QString>

// Text without Suffix if it ends with it, case-insensitively; otherwise Text.
inline QString RemoveTextSuffix(const QString& Suffix, const QString& Text)
{
    return Text.endsWith(Suffix, Qt::CaseInsensitive) ? Text.chopped(Suffix.size()) : Text;
}
