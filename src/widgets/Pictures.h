#pragma once

#include <QIcon>
#include <QPixmap>

// The program's own pictures, by their name in resources/pictures.

// A scalable icon. Parts drawn in "currentColor" follow the palette's text colour.
QIcon SvkIcon(const QString& Name);
// Size in pixels of a screen at 100 %.
QPixmap SvkPicture(const QString& Name, const QSize& Size, double PixelRatio);
