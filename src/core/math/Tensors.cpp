/*
 * Derives principal values, principal directions and display angles from symmetric tensors, and
 * stress and strain measures from those. Values come from a closed formula and directions from a
 * separate iteration; both are in ascending order, so the first direction belongs to the first
 * value. Entries that are not finite give NaN instead of an error. Nothing is cached: each measure
 * solves the tensor again.
 */
#include "core/math/Tensors.h"

#include "core/math/FieldSize.h"
#include "core/math/Tolerances.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace {
constexpr double Degrees = 180 / std::numbers::pi;
constexpr double RelativeRoundOff = 1e-12; // of the largest entry
constexpr double NaN = std::numeric_limits<double>::quiet_NaN();

bool IsFinite(const TSymmetricTensor& T)
{
    // One test is enough, since an infinity or NaN in any entry also makes the sum infinite or
    // NaN.
    return std::isfinite(T.XX + T.YY + T.ZZ + T.XY + T.YZ + T.ZX);
}
} // namespace

std::array<double, 3> TSymmetricTensor::PrincipalValues() const
{
    if (!IsFinite(*this))
        return {NaN, NaN, NaN};
    // In proportion to the largest entry, since strains are a million times smaller than stresses.
    const double Size =
        std::max({std::abs(XX), std::abs(YY), std::abs(ZZ), std::abs(XY), std::abs(YZ), std::abs(ZX)});
    const double Mean = (XX + YY + ZZ) / 3;
    const double X = (XX - Mean) / Size, Y = (YY - Mean) / Size, Z = (ZZ - Mean) / Size;
    const double A = XY / Size, B = YZ / Size, C = ZX / Size;
    const double Deviator = std::sqrt(X * X + Y * Y + Z * Z + 2 * (A * A + B * B + C * C));
    // Also catches the zero tensor, where dividing by Size gave NaN. With no deviator there is no
    // angle to compute, and the diagonal already holds the values.
    if (!(Deviator > MinDivisor))
        return {XX, YY, ZZ};
    const double Determinant = X * Y * Z - X * B * B - Y * C * C - Z * A * A + 2 * A * B * C;
    const double Sine = -Determinant * std::sqrt(54.0) / (Deviator * Deviator * Deviator);
    // Rounding can carry the sine just past 1 in size, where asin gives NaN. The angle stays
    // within 30 degrees of zero, which is what makes the three values below ascend.
    const double LodeAngle = std::asin(std::clamp(Sine, -1.0, 1.0)) / 3;
    const double Radius = Size * Deviator * std::sqrt(2.0 / 3);
    constexpr double Third = 2 * std::numbers::pi / 3;
    // For XX = 3 and all else 0, Mean is 1, Radius 2 and LodeAngle -30 degrees, so the sines -0.5,
    // -0.5 and 1 give 0, 0 and 3.
    const auto ValueAt = [&](double Angle) {
        const double Value = Mean + Radius * std::sin(Angle);
        // A zero value would otherwise show as the small remainder of Mean and Radius cancelling.
        return std::abs(Value) < RelativeRoundOff * Size ? 0 : Value;
    };
    return {ValueAt(LodeAngle - Third), ValueAt(LodeAngle), ValueAt(LodeAngle + Third)};
}

// Jacobi: turns the axes, two at a time, until nothing is left beside the diagonal.
TTensor TSymmetricTensor::PrincipalDirections() const
{
    constexpr TSvkPoint None{NaN, NaN, NaN};
    if (!IsFinite(*this))
        return {None, None, None};
    using TMatrix = std::array<std::array<double, 3>, 3>;
    TMatrix Matrix{{{XX, XY, ZX}, {XY, YY, YZ}, {ZX, YZ, ZZ}}};
    TMatrix Axes{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}; // a column per axis
    double Size = 0;
    for (const auto& Row : Matrix)
        for (const double Entry : Row)
            Size = std::max(Size, std::abs(Entry));

    constexpr std::array<std::array<int, 2>, 3> Planes{{{0, 1}, {1, 2}, {0, 2}}};
    for (int Sweep = 0; Sweep < 50; ++Sweep) {
        // Relative to Size, so small strains converge like large stresses. A zero tensor stops
        // here at once and keeps the coordinate axes.
        if (!(std::abs(Matrix[0][1]) + std::abs(Matrix[1][2]) + std::abs(Matrix[0][2]) > 1e-20 * Size))
            break;
        for (const auto& [I, J] : Planes) {
            if (Matrix[I][J] == 0)
                continue;
            const double Theta = (Matrix[J][J] - Matrix[I][I]) / (2 * Matrix[I][J]);
            // The smaller of the two possible tangents, so a turn is at most 45 degrees. Equal
            // diagonal entries give Theta 0 and exactly 45.
            const double Tangent = (Theta < 0 ? -1 : 1) / (std::abs(Theta) + std::sqrt(Theta * Theta + 1));
            const double Cosine = 1 / std::sqrt(Tangent * Tangent + 1);
            const double Sine = Tangent * Cosine;
            const auto TurnColumns = [&](TMatrix& M) {
                for (auto& Row : M) {
                    const double First = Row[I], Second = Row[J];
                    Row[I] = Cosine * First - Sine * Second;
                    Row[J] = Sine * First + Cosine * Second;
                }
            };
            // Columns and then rows must turn by the same angle: this keeps the matrix symmetric
            // and its principal values unchanged. Axes turns by columns only, as it collects the
            // rotations.
            TurnColumns(Matrix);
            for (int Column = 0; Column < 3; ++Column) {
                const double First = Matrix[I][Column], Second = Matrix[J][Column];
                Matrix[I][Column] = Cosine * First - Sine * Second;
                Matrix[J][Column] = Sine * First + Cosine * Second;
            }
            // The turn makes this entry zero except for rounding; storing an exact zero lets later
            // sweeps skip it.
            Matrix[I][J] = Matrix[J][I] = 0;
            TurnColumns(Axes);
        }
    }

    std::array<int, 3> Order{0, 1, 2};
    // Stable, so equal values keep the order X, Y, Z. With XY = 1 alone, the diagonal ends as -1,
    // 1, 0 and the order is 0, 2, 1.
    std::ranges::stable_sort(Order, {}, [&](int Index) { return Matrix[Index][Index]; });
    const auto Axis = [&](int Index) {
        return TSvkPoint{Axes[0][Index], Axes[1][Index], Axes[2][Index]}.Normalized();
    };
    return {Axis(Order[0]), Axis(Order[1]), Axis(Order[2])};
}

double TSymmetricTensor::Deviatoric() const
{
    const double XmY = XX - YY, YmZ = YY - ZZ, ZmX = ZZ - XX;
    // Uses differences of the normal entries, so an equal pressure on all three drops out. XX = 3
    // alone gives 3.
    return std::sqrt((XmY * XmY + YmZ * YmZ + ZmX * ZmX + 6 * (XY * XY + YZ * YZ + ZX * ZX)) / 2);
}

double TSymmetricTensor::AngleWithY(TSvkPoint Direction)
{
    // Passes on the NaN of a direction from a tensor that is not finite.
    if (!Direction.IsFinite())
        return Direction.Y;
    // A direction and its opposite are the same axis: (1, -1, 0) becomes (-1, 1, 0) and gives -45.
    if (Direction.Y < 0)
        Direction = -Direction;
    const double Angle = TSvkPoint::Angle(Direction, TSvkPoint::UnitY()) * Degrees;
    return Direction.X < 0 ? -Angle : Angle;
}

double TSymmetricTensor::RotationAboutY(TSvkPoint Direction)
{
    Direction.Y = 0;
    if (Direction.GetLength() < 1e-12)
        return 0;
    // The absolute values fold all quadrants into 0 to 90 degrees.
    return std::atan2(std::abs(Direction.Z), std::abs(Direction.X)) * Degrees;
}

double TStressRec::GetMeanEffectiveStress() const
{
    const double Mean = (Sxx + Syy + Szz) / 3;
    return IsNothingBeside(std::max({std::abs(Sxx), std::abs(Syy), std::abs(Szz)}), Mean) ? 0 : Mean;
}

double TStressRec::GetSigmaESum2() const
{
    const auto [Smallest, Middle, Largest] = DeterminePrincipalStresses();
    return (Smallest + Largest) / 2;
}

double TStressRec::GetSigmaTMin2() const
{
    const auto [Smallest, Middle, Largest] = DeterminePrincipalStresses();
    // Never positive, as the smallest value comes first: -300 and -100 give -100.
    // MobilizedShearStrength has the same size with a positive sign.
    return (Smallest - Largest) / 2;
}

double TStressRec::MobilizedShearStrength() const
{
    const auto [S1, S2, S3] = DeterminePrincipalStresses();
    return std::max({std::abs(S1 - S2), std::abs(S2 - S3), std::abs(S1 - S3)}) / 2;
}

double TStrainRec::GetEpsSum2() const
{
    const auto [Smallest, Middle, Largest] = DeterminePrincipalStrains();
    return (Smallest + Largest) / 2;
}

double TStrainRec::GetEpsMin2() const
{
    const auto [Smallest, Middle, Largest] = DeterminePrincipalStrains();
    return (Smallest - Largest) / 2;
}

double TStrainRec::VolumetricStrain(bool IsUpdatedMesh) const
{
    // Three strains of 0.1 give 0.331 on an updated mesh and 0.3 otherwise.
    return IsUpdatedMesh ? (1 + Exx) * (1 + Eyy) * (1 + Ezz) - 1 : Exx + Eyy + Ezz;
}

double TStrainRec::GetVoidRatio(double InitialVoidRatio, bool IsUpdatedMesh) const
{
    // The strain applies to solids and voids together, 1 + InitialVoidRatio per unit of solids:
    // ratio 0.5 and strain -0.1 give 0.35.
    return InitialVoidRatio + VolumetricStrain(IsUpdatedMesh) * (1 + InitialVoidRatio);
}
