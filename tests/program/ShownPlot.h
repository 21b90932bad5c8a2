#pragma once

#include "ProgramUser.h"

inline QImage PictureOfPlot(TProgramUser& User)
{
    const QRect Plot = User.Find("PlotPanel").Place;
    return User.Picture().copy(Plot);
}

// Of the bright colours of a legend: hues in degrees.
inline int CountPixels(const QImage& Picture, int FirstHue, int LastHue)
{
    int Count = 0;
    for (int Y = 0; Y < Picture.height(); ++Y)
        for (int X = 0; X < Picture.width(); ++X) {
            const QColor Color = Picture.pixelColor(X, Y);
            Count += Color.saturation() > 180 && Color.value() > 200 && Color.hue() >= FirstHue &&
                     Color.hue() <= LastHue;
        }
    return Count;
}

// Settlements and stresses have both ends of the legend somewhere.
inline void WaitForShading(TProgramUser& User)
{
    User.WaitUntil("The plot shows no shading.", [&] {
        const QImage Plot = PictureOfPlot(User);
        return CountPixels(Plot, 0, 40) > 300 && CountPixels(Plot, 180, 245) > 300;
    });
}
