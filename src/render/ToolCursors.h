#pragma once

#include <QCursor>
#include <QPixmap>

// The cursor of a mouse tool: the arrow with an icon below it.
QCursor MakeToolCursor(const QPixmap& Icon);
