#pragma once

#include <QString>

// Numbers things from 0 by letters: A, B ... Z, AA, AB ...
inline QString LettersOf(int Number)
{
    constexpr int Count = 26;
    QString Text;
    for (int Left = Number + 1; Left > 0; Left = (Left - 1) / Count)
        Text.prepend(QChar(char16_t(u'A' + (Left - 1) % Count)));
    return Text;
}
