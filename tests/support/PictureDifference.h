#pragma once

#include <QImage>

#include <cstdlib>

// The share of pixels of two pictures whose colours differ by more than a person would overlook: 0 to 765.
inline double PictureDifference(const QImage& A, const QImage& B, int Overlooked)
{
    int Count = 0;
    for (int Y = 0; Y < A.height(); ++Y)
        for (int X = 0; X < A.width(); ++X) {
            const QRgb P = A.pixel(X, Y), Q = B.pixel(X, Y);
            Count += std::abs(qRed(P) - qRed(Q)) + std::abs(qGreen(P) - qGreen(Q)) +
                         std::abs(qBlue(P) - qBlue(Q)) >
                     Overlooked;
        }
    return double(Count) / A.width() / A.height();
}

// The share that a person would tell apart. Edges may lie half a pixel further.
inline double SeenDifference(const QImage& A, const QImage& B)
{
    const auto Blurred = [](const QImage& Image) {
        return Image.scaled(Image.size() / 3, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    };
    return PictureDifference(Blurred(A), Blurred(B), 60);
}
