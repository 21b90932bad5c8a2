#pragma once

#include "core/math/SvkPoint.h"

#include <array>
#include <optional>

// A 4 x 4 matrix of doubles, in column-major order as in OpenGL.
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

// The matrices and viewport of a camera at one moment. Serves drawing, picking and measuring, and needs no
// OpenGL context. Equal transforms give the same image of the same scene.
struct TViewTransform
{
    TMatrix4 ModelView = TMatrix4::Identity();
    TMatrix4 Projection = TMatrix4::Identity();
    int Width = 1; // of the drawing surface, in pixels
    int Height = 1;

    // Window coordinates count pixels from the lower-left corner; Z is the depth from 0 (near) to 1 (far).
    std::optional<TSvkPoint> Project(const TSvkPoint& World) const;
    std::optional<TSvkPoint> Unproject(const TSvkPoint& Window) const;
    // Unit vectors in the model: towards the right of the screen, and against the direction of view.
    TSvkPoint TowardsRight() const { return {ModelView.At(0, 0), ModelView.At(0, 1), ModelView.At(0, 2)}; }
    TSvkPoint TowardsEye() const { return {ModelView.At(2, 0), ModelView.At(2, 1), ModelView.At(2, 2)}; }
    // The model-view matrix for coordinates that are relative to Origin. The large offsets cancel in double
    // precision, before the matrix is converted to floats.
    TMatrix4 ModelViewFrom(const TSvkPoint& Origin) const
    {
        return ModelView * TMatrix4::Translation(Origin);
    }

    friend bool operator==(const TViewTransform&, const TViewTransform&) = default;
};
