#pragma once

#include <QStringView>

// Files and names count every control character as a blank, not only the space.
constexpr bool IsBlank(QChar Char)
{
    return Char <= u' ';
}

inline QStringView WithoutOuterBlanks(QStringView Text)
{
    while (!Text.isEmpty() && IsBlank(Text.front()))
        Text = Text.sliced(1);
    while (!Text.isEmpty() && IsBlank(Text.back()))
        Text.chop(1);
    return Text;
}
