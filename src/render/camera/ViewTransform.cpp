/*
 * Builds the camera matrices and takes points from the model to the window and back. Matrices
 * multiply column vectors, so translations stand in column 3 and the right factor of a product
 * acts first. Project applies the model-view matrix, then the projection, and scales the result
 * from -1..1 to pixels and depth; Unproject undoes these steps in reverse order. Points without a
 * usable result come back as an empty optional, which callers have to test.
 */
#include "render/camera/ViewTransform.h"

#include <algorithm>
#include <cmath>
#include <utility>

TMatrix4 TMatrix4::Identity()
{
    TMatrix4 Result;
    for (int Index = 0; Index < 4; ++Index)
        Result.At(Index, Index) = 1;
    return Result;
}

TMatrix4 TMatrix4::Translation(const TSvkPoint& Offset)
{
    TMatrix4 Result = Identity();
    Result.At(0, 3) = Offset.X;
    Result.At(1, 3) = Offset.Y;
    Result.At(2, 3) = Offset.Z;
    return Result;
}

TMatrix4 TMatrix4::Perspective(double FovY, double Aspect, double Near, double Far)
{
    const double F = 1 / std::tan(FovY / 2);
    TMatrix4 Result;
    Result.At(0, 0) = F / Aspect;
    Result.At(1, 1) = F;
    // The eye looks along -Z, and row 3 makes W the distance in front of it. Planes at 40 and 60
    // give -5 and -240 here: Z = -40 becomes -40 / 40 = -1, and Z = -60 becomes 60 / 60 = 1. Equal
    // planes would divide by 0.
    Result.At(2, 2) = (Far + Near) / (Near - Far);
    Result.At(2, 3) = 2 * Far * Near / (Near - Far);
    Result.At(3, 2) = -1;
    return Result;
}

TMatrix4 TMatrix4::Ortho(double Left, double Right, double Bottom, double Top, double Near, double Far)
{
    TMatrix4 Result;
    Result.At(0, 0) = 2 / (Right - Left);
    Result.At(1, 1) = 2 / (Top - Bottom);
    // The minus sign makes a larger Z nearer. Near may be negative: with -6 and 6, Z = 6 goes to
    // -1 and Z = -6 to 1.
    Result.At(2, 2) = -2 / (Far - Near);
    Result.At(0, 3) = -(Right + Left) / (Right - Left);
    Result.At(1, 3) = -(Top + Bottom) / (Top - Bottom);
    Result.At(2, 3) = -(Far + Near) / (Far - Near);
    Result.At(3, 3) = 1;
    return Result;
}

TMatrix4 TMatrix4::LookAt(const TSvkPoint& Eye, const TSvkPoint& Center, const TSvkPoint& Up)
{
    const TSvkPoint Forward = (Center - Eye).Normalized();
    const TSvkPoint Side = TSvkPoint::UitProd(Forward, Up);
    // The second axis is computed anew, so Up need not be perpendicular to the view, but it must
    // not be parallel to it. TowardsRight and TowardsEye read rows 0 and 2 of this matrix.
    const TSvkPoint Axes[3] = {Side, TSvkPoint::CrossProd(Side, Forward), -Forward};
    TMatrix4 Result = Identity();
    for (int Row = 0; Row < 3; ++Row) {
        Result.At(Row, 0) = Axes[Row].X;
        Result.At(Row, 1) = Axes[Row].Y;
        Result.At(Row, 2) = Axes[Row].Z;
        // Moves Eye to the origin: from (0, 0, 5) towards the origin, the point looked at gets Z =
        // -5.
        Result.At(Row, 3) = -TSvkPoint::InProd(Axes[Row], Eye);
    }
    return Result;
}

std::array<float, 16> TMatrix4::ToFloat() const
{
    std::array<float, 16> Result;
    std::ranges::transform(FValues, Result.begin(), [](double Value) { return float(Value); });
    return Result;
}

std::optional<TSvkPoint> TMatrix4::Map(const TSvkPoint& P) const
{
    const auto Row = [&](int R) { return At(R, 0) * P.X + At(R, 1) * P.Y + At(R, 2) * P.Z + At(R, 3); };
    const double W = Row(3);
    // Dividing by a W of 0 gives infinity or not a number, which the test below discards. A
    // negative W, from a point behind the eye, passes it.
    const TSvkPoint Result{Row(0) / W, Row(1) / W, Row(2) / W};
    return W != 0 && Result.IsFinite() ? std::optional(Result) : std::nullopt;
}

std::optional<TMatrix4> TMatrix4::Inverted() const
{
    // Gauss-Jordan with the largest pivot of each column.
    TMatrix4 Left = *this;
    TMatrix4 Right = Identity();
    for (int Column = 0; Column < 4; ++Column) {
        int Pivot = Column;
        for (int Row = Column + 1; Row < 4; ++Row)
            if (std::abs(Left.At(Row, Column)) > std::abs(Left.At(Pivot, Column)))
                Pivot = Row;
        const double Value = Left.At(Pivot, Column);
        // The pivot is the largest in the column, so 0 means that no row can supply one. A matrix
        // that is merely close to singular still gets a result.
        if (Value == 0 || !std::isfinite(Value))
            return {};
        for (int K = 0; K < 4; ++K) {
            std::swap(Left.At(Column, K), Left.At(Pivot, K));
            std::swap(Right.At(Column, K), Right.At(Pivot, K));
            Left.At(Column, K) /= Value;
            Right.At(Column, K) /= Value;
        }
        for (int Row = 0; Row < 4; ++Row) {
            // Read before the loop, which sets this element to 0.
            const double Factor = Left.At(Row, Column);
            if (Row == Column || Factor == 0)
                continue;
            for (int K = 0; K < 4; ++K) {
                Left.At(Row, K) -= Factor * Left.At(Column, K);
                Right.At(Row, K) -= Factor * Right.At(Column, K);
            }
        }
    }
    // Left has become the identity by now, and the same row steps have turned Right into the
    // inverse.
    return Right;
}

TMatrix4 operator*(const TMatrix4& A, const TMatrix4& B)
{
    TMatrix4 Result;
    for (int Column = 0; Column < 4; ++Column)
        for (int Row = 0; Row < 4; ++Row)
            for (int K = 0; K < 4; ++K)
                Result.At(Row, Column) += A.At(Row, K) * B.At(K, Column);
    return Result;
}

std::optional<TSvkPoint> TViewTransform::Project(const TSvkPoint& World) const
{
    const auto InView = ModelView.Map(World);
    const auto Device = InView ? Projection.Map(*InView) : std::nullopt;
    if (!Device)
        return {};
    // Nothing is clipped: a point beside the view gets coordinates outside the window. The middle,
    // 0, becomes pixel 400 at a width of 800.
    return TSvkPoint{(Device->X + 1) / 2 * Width, (Device->Y + 1) / 2 * Height, (Device->Z + 1) / 2};
}

std::optional<TSvkPoint> TViewTransform::Unproject(const TSvkPoint& Window) const
{
    // One matrix after the other: map coordinates would cost the inverse of the product its digits.
    const auto FromDevice = Projection.Inverted();
    const auto FromView = ModelView.Inverted();
    // Tested before the division by the size of the window.
    if (!FromDevice || !FromView || Width <= 0 || Height <= 0)
        return {};
    const auto InView =
        FromDevice->Map({2 * Window.X / Width - 1, 2 * Window.Y / Height - 1, 2 * Window.Z - 1});
    return InView ? FromView->Map(*InView) : std::nullopt;
}
