/*
 * Checks principal values, principal directions and the stress and strain measures derived from
 * them against results that can be worked out by hand. The tests hold the classes to shared
 * conventions: principal values come in ascending order, so compression, being negative, comes
 * first, and a direction is an axis without a head or tail. Tolerances follow the size of the
 * input, because the same code has to work for tiny strains and for large stresses.
 */
#include "core/math/Tensors.h"

#include <gtest/gtest.h>

#include <limits>

namespace {
void ExpectNear(const std::array<double, 3>& Values, const std::array<double, 3>& Expected, double Tolerance)
{
    for (int Index = 0; Index < 3; ++Index)
        EXPECT_NEAR(Values[Index], Expected[Index], Tolerance) << "value " << Index + 1;
}
} // namespace

TEST(Tensors, PrincipalValuesAtAnySize)
{
    // The second row has the roots 2 - √2, 2 and 2 + √2, and the fourth has (1 - √5) / 2, 0 and (1
    // + √5) / 2. The rows with two or three equal values are the ones where a closed formula
    // easily divides by zero or takes the root of a negative rounding error.
    const struct
    {
        TSymmetricTensor Tensor;
        std::array<double, 3> Expected;
    } Cases[] = {
        {{-100, -50, -30, 0, 0, 0}, {-100, -50, -30}},
        {{2, 2, 2, 1, 1, 0}, {0.585786437627, 2, 3.414213562373}},
        {{3, 0, 0, 0, 0, 0}, {0, 0, 3}},
        {{1, 0, 0, 1, 0, 0}, {-0.618033988750, 0, 1.618033988750}},
        {{-100, -100, -100, 0, 0, 0}, {-100, -100, -100}},
        {{0, 0, 0, 0, 0, 0}, {0, 0, 0}},
    };
    // Scaling a tensor scales its principal values by the same factor. A fixed threshold for
    // "zero" inside the calculation would show up here at 1e-7.
    for (const double Size : {1., 1e-7, 1e6})
        for (const auto& [T, Expected] : Cases) {
            const TSymmetricTensor Scaled{Size * T.XX, Size * T.YY, Size * T.ZZ,
                                          Size * T.XY, Size * T.YZ, Size * T.ZX};
            ExpectNear(Scaled.PrincipalValues(), {Size * Expected[0], Size * Expected[1], Size * Expected[2]},
                       1e-9 * Size * 100);
        }
}

// Catches a wrong sign or order anywhere in the directions.
TEST(Tensors, ValuesAndDirectionsBuildTheTensorAgain)
{
    const TSymmetricTensor Cases[] = {{2, 2, 2, 1, 1, 0},
                                      {-100, -300, -50, 20, -40, 10},
                                      {1e-7, 3e-7, 0, -2e-7, 1e-7, 5e-8},
                                      {5, 5, 1, 0, 0, 0}};
    // Adds up value × direction × direction, which gives the tensor back only if the directions
    // have unit length, are perpendicular and stand in the order of the values. Turning a whole
    // direction round changes nothing, as each product holds it twice. In the last case any
    // perpendicular pair in the XY plane is right for the double value 5, so the directions
    // themselves are not compared.
    for (const TSymmetricTensor& T : Cases) {
        const auto Values = T.PrincipalValues();
        const TTensor Axes = T.PrincipalDirections();
        TSymmetricTensor Sum;
        for (int Index = 0; Index < 3; ++Index) {
            const TSvkPoint V = Index == 0 ? Axes.T1 : Index == 1 ? Axes.T2 : Axes.T3;
            const double S = Values[Index];
            Sum.XX += S * V.X * V.X;
            Sum.YY += S * V.Y * V.Y;
            Sum.ZZ += S * V.Z * V.Z;
            Sum.XY += S * V.X * V.Y;
            Sum.YZ += S * V.Y * V.Z;
            Sum.ZX += S * V.Z * V.X;
        }
        const double Tolerance = 1e-8 * (std::abs(T.XX) + std::abs(T.YY));
        EXPECT_NEAR(Sum.XX, T.XX, Tolerance);
        EXPECT_NEAR(Sum.YY, T.YY, Tolerance);
        EXPECT_NEAR(Sum.ZZ, T.ZZ, Tolerance);
        EXPECT_NEAR(Sum.XY, T.XY, Tolerance);
        EXPECT_NEAR(Sum.YZ, T.YZ, Tolerance);
        EXPECT_NEAR(Sum.ZX, T.ZX, Tolerance);
    }
}

TEST(Tensors, Measures)
{
    const TStressRec Stress{-100, -50, -30, 0, 0, 0};
    // Half the sum of the squared differences is (50² + 20² + 70²) / 2 = 3900. The next measures
    // use the outer values only: (100 - 30) / 2 = 35 and (-100 - 30) / 2 = -65.
    EXPECT_NEAR(Stress.GetDeviatoricStress(), std::sqrt(3900), 1e-10);
    EXPECT_DOUBLE_EQ(Stress.GetMeanEffectiveStress(), -60);
    EXPECT_NEAR(Stress.MobilizedShearStrength(), 35, 1e-10);
    EXPECT_NEAR(Stress.GetSigmaESum2(), -65, 1e-10);
    EXPECT_NEAR(Stress.GetSigmaTMin2(), -35, 1e-10);
    EXPECT_NEAR((TStressRec{2, 2, 2, 1, 1, 0}.GetDeviatoricStress()), std::sqrt(6), 1e-12);

    // Shear strains are twice the tensor's entries.
    const TStrainRec Strain{0.001, 0, 0, 0.002, 0, 0};
    // The shear strain 0.002 becomes the entry 0.001, so the matrix is 0.001 × {{1, 1}, {1, 0}}.
    EXPECT_NEAR(Strain.Eps1(), (1 - std::sqrt(5)) / 2 * 0.001, 1e-12);
    EXPECT_NEAR(Strain.GetAngle(), -31.717474, 1e-5);
    EXPECT_NEAR((TStrainRec{0.01, 0, 0, 0, 0, 0}.DeviatoricStrain()), 0.02 / 3, 1e-12);
    // With true the volume change is the exact product, 1.01³ - 1 = 0.030301, not the sum 0.03.
    // The void ratio below uses the sum: 0.5 + 1.5 × -0.03 = 0.455.
    EXPECT_NEAR((TStrainRec{0.01, 0.01, 0.01, 0, 0, 0}.VolumetricStrain(true)), 0.030301, 1e-12);
    EXPECT_NEAR((TStrainRec{-0.01, -0.01, -0.01, 0, 0, 0}.GetVoidRatio(0.5, false)), 0.455, 1e-12);
}

TEST(Tensors, DirectionsAreAxes)
{
    // Both signs describe the same axis, so they must give the same angle.
    for (const double Sign : {1., -1.}) {
        EXPECT_NEAR(TSymmetricTensor::AngleWithY(Sign * TSvkPoint{-1, std::sqrt(3), 0}), -30, 1e-9);
        EXPECT_NEAR(TSymmetricTensor::RotationAboutY(Sign * TSvkPoint{1, 5, 0}), 0, 1e-9);
        EXPECT_NEAR(TSymmetricTensor::RotationAboutY(Sign * TSvkPoint{std::sqrt(3), 0, 1}), 30, 1e-9);
    }
    // A vertical axis has no horizontal part to measure a rotation from; the result is exactly
    // zero.
    EXPECT_EQ(TSymmetricTensor::RotationAboutY({0, 1, 0}), 0);
}

TEST(Tensors, NoValueStaysNoValue)
{
    constexpr double NaN = std::numeric_limits<double>::quiet_NaN();
    const TStressRec Stress{NaN, NaN, NaN, NaN, NaN, NaN};
    for (const double Value :
         {Stress.Sigma1(), Stress.GetDeviatoricStress(), Stress.MobilizedShearStrength(),
          Stress.GetSigmaAngle(), Stress.GetSigmaRotation(), Stress.GetMeanEffectiveStress()})
        EXPECT_TRUE(std::isnan(Value));
    // One entry is enough: what the others would give is no result.
    EXPECT_TRUE(std::isnan((TStressRec{-100, -50, -30, 0, NaN, 0}.Sigma1())));
}
