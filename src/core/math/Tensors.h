#pragma once

#include "core/math/SvkPoint.h"

#include <array>
#include <span>

// Three directions, such as the principal directions of a tensor.
struct TTensor
{
    TSvkPoint T1;
    TSvkPoint T2;
    TSvkPoint T3;
};

// A symmetric tensor, by its entries.
struct TSymmetricTensor
{
    double XX = 0;
    double YY = 0;
    double ZZ = 0;
    double XY = 0;
    double YZ = 0;
    double ZX = 0;

    // In ascending order. Three equal values keep the order of the axes.
    std::array<double, 3> PrincipalValues() const;
    // Unit vectors in the order of the values; their signs are arbitrary.
    TTensor PrincipalDirections() const;
    // The von Mises measure: sqrt(3/2) times the size of the deviator.
    double Deviatoric() const;

    // Angles for display, in degrees. Both ignore the sign of the direction.
    // The angle of the first principal direction with the Y axis, negative if it leans towards -X.
    static double AngleWithY(TSvkPoint Direction);
    // The angle of the second principal direction with the X axis, seen along Y; 0 if it is vertical.
    static double RotationAboutY(TSvkPoint Direction);
};

// The stresses at a point. Tension is positive and compression negative, so Sigma1 is the most compressive.
struct TStressRec
{
    double Sxx = 0;
    double Syy = 0;
    double Szz = 0;
    double Sxy = 0;
    double Syz = 0;
    double Szx = 0;

    TSymmetricTensor AsTensor() const { return {Sxx, Syy, Szz, Sxy, Syz, Szx}; }

    std::array<double, 3> DeterminePrincipalStresses() const { return AsTensor().PrincipalValues(); }
    TTensor Tensor() const { return AsTensor().PrincipalDirections(); }
    double Sigma1() const { return DeterminePrincipalStresses()[0]; }
    double Sigma2() const { return DeterminePrincipalStresses()[1]; }
    double Sigma3() const { return DeterminePrincipalStresses()[2]; }

    double GetMeanEffectiveStress() const;
    double GetDeviatoricStress() const { return AsTensor().Deviatoric(); }
    double GetSigmaESum2() const; // centre of the largest Mohr circle
    double GetSigmaTMin2() const; // its radius, with a negative sign
    double MobilizedShearStrength() const;
    double GetSigmaAngle() const { return TSymmetricTensor::AngleWithY(Tensor().T1); }
    double GetSigmaRotation() const { return TSymmetricTensor::RotationAboutY(Tensor().T2); }
};

// The strains at a point; extension is positive. The shear strains G are twice the tensor's entries.
struct TStrainRec
{
    double Exx = 0;
    double Eyy = 0;
    double Ezz = 0;
    double Gxy = 0;
    double Gyz = 0;
    double Gzx = 0;

    TSymmetricTensor AsTensor() const { return {Exx, Eyy, Ezz, Gxy / 2, Gyz / 2, Gzx / 2}; }

    std::array<double, 3> DeterminePrincipalStrains() const { return AsTensor().PrincipalValues(); }
    TTensor Tensor() const { return AsTensor().PrincipalDirections(); }
    double Eps1() const { return DeterminePrincipalStrains()[0]; }
    double Eps2() const { return DeterminePrincipalStrains()[1]; }
    double Eps3() const { return DeterminePrincipalStrains()[2]; }

    double DeviatoricStrain() const { return 2.0 / 3 * AsTensor().Deviatoric(); }
    double GetEpsSum2() const;
    double GetEpsMin2() const;
    // On an updated mesh the large-strain (multiplicative) formula applies.
    double VolumetricStrain(bool IsUpdatedMesh) const;
    double GetVoidRatio(double InitialVoidRatio, bool IsUpdatedMesh) const;
    double GetAngle() const { return TSymmetricTensor::AngleWithY(Tensor().T1); }
    double GetRotation() const { return TSymmetricTensor::RotationAboutY(Tensor().T2); }
};

static_assert(sizeof(TStressRec) == 6 * sizeof(double) && sizeof(TStrainRec) == 6 * sizeof(double));
