#pragma once

#include <QSize>
#include <QString>

// The user's last choices in the animation dialog.
struct TAnimationSettings
{
    int ImageWidth = 0, ImageHeight = 0;
    bool LockAspectRatio = false;
    bool ShowAnimation = false; // open the video without asking
    int AnimationSpeed = 0;     // frames per second
    QString Compressor{};       // the description of the codec
    int Quality = 0;            // of Motion JPEG
    bool UseCurrentLegendAndDeformation = false;
    bool ShowLegend = false, ShowTitle = false, ShowRulers = false;
    bool RotateCamera = false;
    int RotationSteps = 0;

    // A value that is not stored stays as it is.
    void ReadFromRegistry();
    // A video as large as its window follows the next one.
    void WriteToRegistry(const QSize& WindowSize) const;
};
