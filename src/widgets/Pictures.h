#pragma once

#include <QIcon>
#include <QPixmap>

// The program's own pictures, by their name in resources/pictures.

// Sharp in every size. What is drawn in "currentColor" takes the colour of the desktop's texts, also when
// that changes.
QIcon SvkIcon(const QString& Name);
// Size in pixels of a screen at 100 %.
QPixmap SvkPicture(const QString& Name, const QSize& Size, double PixelRatio);
