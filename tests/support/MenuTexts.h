#pragma once

#include <QString>

// The text of a menu item without the invisible mark that SetMarkupText gives it.
inline QString WithoutMarkupMark(QString Text)
{
    return Text.remove(QChar(0x2063));
}
