#pragma once

#include "core/math/SvkPoint.h"

#include <array>
#include <optional>

// A 4 x 4 matrix of doubles, column by column as OpenGL wants it.
class TMatrix4
{
public:
    static TMatrix4 Identity();
    static TMatrix4 Translation(const TSvkPoint& Offset);
    static TMatrix4 Perspective(double FovY, double Aspect, double Near, double Far); // FovY in radians
    static TMatrix4 Ortho(double Left, double Right, double Bottom, double Top, double Near, double Far);
    static TMatrix4 LookAt(const TSvkPoint& Eye, const TSvkPoint& Center, const TSvkPoint& Up);

    double& At(int Row, int Column) { return FValues[Column * 4 + Row]; }
    double At(int Row, int Column) const { return FValues[Column * 4 + Row]; }
    const double* Data() const { return FValues.data(); }
    std::array<float, 16> ToFloat() const;

    // The point after division by W; none when W is 0.
    std::optional<TSvkPoint> Map(const TSvkPoint& P) const;
    // None for a matrix without an inverse.
    std::optional<TMatrix4> Inverted() const;

    friend TMatrix4 operator*(const TMatrix4& A, const TMatrix4& B);
    friend bool operator==(const TMatrix4& A, const TMatrix4& B) { return A.FValues == B.FValues; }

private:
    std::array<double, 16> FValues{};
};

// What the camera makes of the model at one moment: draws, picks and measures alike, without an OpenGL
// context. Two equal ones show the same picture of the same scene.
struct TViewTransform
{
    TMatrix4 ModelView = TMatrix4::Identity();
    TMatrix4 Projection = TMatrix4::Identity();
    int Width = 1; // of the drawing surface, in pixels
    int Height = 1;

    // Window coordinates count pixels from the lower-left corner; Z is the depth from 0 (near) to 1 (far).
    std::optional<TSvkPoint> Project(const TSvkPoint& World) const;
    std::optional<TSvkPoint> Unproject(const TSvkPoint& Window) const;
    // The model-view matrix for coordinates that are relative to Origin: subtract first, then go to floats.
    TMatrix4 ModelViewFrom(const TSvkPoint& Origin) const
    {
        return ModelView * TMatrix4::Translation(Origin);
    }

    friend bool operator==(const TViewTransform&, const TViewTransform&) = default;
};
