/*
 * Works out the scalar and vector results at one place, deriving what is not stored from what is.
 * Scalar asks OwnScalar first, turns to the rule tables on NaN and then clamps; Vector looks in
 * its table first and otherwise asks OwnVector. The rules call Scalar and Vector again, so a
 * result can pass through several of them: the groundwater head needs the water pressure, which
 * needs the excess and the steady pressure. A new rule must therefore end at stored values and not
 * lead back to its own quantity. NaN stands for an absent value.
 */
#include "results/ResultPoint.h"

#include "core/math/FieldSize.h"
#include "core/math/Uniform.h"
#include "model/CalculatedResults.h"
#include "model/phases/DisplayUnits.h"

#include <array>
#include <cmath>

namespace {

using TScalarRule = double (*)(const TResultPoint& P, TContourType Quantity);
using TVectorRule = TSvkPoint (*)(const TResultPoint& P, TContourType Quantity);

// --- Vectors and their components

struct TComponents
{
    // X, Y and Z must be components for which GetVectorContourType returns Vector, because
    // Component finds the vector that way and not from this row.
    TContourType X, Y, Z;
    TContourType Vector;
};
// A row gives its components a scalar and a vector rule. The vector itself gets no vector rule
// from its row, so Component ends at OwnVector, except where VectorRules adds one, as for ctAgtot.
constexpr TComponents Vectors[] = {
    {ctX, ctY, ctZ, ctXYZ},
    {ctUx, ctUy, ctUz, ctUtot},
    {ctdUx, ctdUy, ctdUz, ctdUtot},
    {ctPUx, ctPUy, ctPUz, ctPUtot},
    {ctSPUx, ctSPUy, ctSPUz, ctSPUtot},
    {ctVx, ctVy, ctVz, ctVtot},
    {ctAx, ctAy, ctAz, ctAtot},
    {ctAgx, ctAgy, ctAgz, ctAgtot},
    {ctCUx, ctCUy, ctCUz, ctCUtot},
    {ctIRelUx, ctIRelUy, ctIRelUz, ctIRelUtot},
    {ctIReldUx, ctIReldUy, ctIReldUz, ctIReldUtot},
    {ctIRelPUx, ctIRelPUy, ctIRelPUz, ctIRelPUtot},
    {ctQx, ctQy, ctQz, ctFlowField},
    {ctQtx, ctQty, ctQtz, ctQtTot},
    {ctQEPPx, ctQEPPy, ctQEPPz, ctQEPP},
    {ctVapourFluxX, ctVapourFluxY, ctVapourFluxZ, ctVapourFluxTot},
    {ctActualPermabilityX, ctActualPermabilityY, ctActualPermabilityZ, ctActualPermability},
    {ctPointLoadX, ctPointLoadY, ctPointLoadZ, ctPointLoad},
    {ctLineLoadX, ctLineLoadY, ctLineLoadZ, ctLineLoad},
    {ctAreaLoadX, ctAreaLoadY, ctAreaLoadZ, ctAreaLoad},
    {ctWaterLoadX, ctWaterLoadY, ctWaterLoadZ, ctWaterLoad},
    {ctPrescribedDisplacementX, ctPrescribedDisplacementY, ctPrescribedDisplacementZ,
     ctPrescribedDisplacement},
    {ctPointLoadDynamicX, ctPointLoadDynamicY, ctPointLoadDynamicZ, ctPointLoadDynamic},
    {ctLineLoadDynamicX, ctLineLoadDynamicY, ctLineLoadDynamicZ, ctLineLoadDynamic},
    {ctAreaLoadDynamicX, ctAreaLoadDynamicY, ctAreaLoadDynamicZ, ctAreaLoadDynamic},
    {ctPrescribedDisplacementDynamicX, ctPrescribedDisplacementDynamicY, ctPrescribedDisplacementDynamicZ,
     ctPrescribedDisplacementDynamic},
};

double Length(const TResultPoint& P, TContourType Q)
{
    return P.Vector(Q).GetLength();
}

// A vector along one axis, from a value of its own or from the vector that the component belongs to.
template <double TSvkPoint::*Axis> TSvkPoint AlongAxis(const TResultPoint& P, TContourType Q)
{
    // Going through Scalar lets a separately stored component win. This does not loop: Scalar
    // falls back to Component, which asks for the whole vector and not for this component again.
    TSvkPoint Result;
    Result.*Axis = P.Scalar(Q);
    return Result;
}
template <double TSvkPoint::*Axis> double Component(const TResultPoint& P, TContourType Q)
{
    return P.Vector(GetVectorContourType(Q)).*Axis;
}

// --- Small formulas

template <TContourType A, TContourType B> double Sum(const TResultPoint& P, TContourType)
{
    // If either part is NaN the sum is NaN, so a missing part is not taken for zero.
    return P.Scalar(A) + P.Scalar(B);
}
// What makes a total stress of an effective one.
double PressureInSoil(const TResultPoint& P)
{
    // A dry place counts as zero pressure without asking for ctPActive, so its total stress equals
    // the effective one even if no pressure is known there.
    return P.IsDry() ? 0 : P.Scalar(ctPActive);
}
template <TContourType A> double TotalOf(const TResultPoint& P, TContourType)
{
    return P.Scalar(A) + PressureInSoil(P);
}
// With a gravity of 9.81, an acceleration of 4.905 becomes 0.5.
template <TContourType A> double InGravities(const TResultPoint& P, TContourType)
{
    return P.Scalar(A) / P.GenInfo().Gravity;
}
template <double (TStressRec::*Measure)() const> double OfStress(const TResultPoint& P, TContourType)
{
    return (P.Stress().*Measure)();
}
template <double TStressRec::*Entry> double StressEntry(const TResultPoint& P, TContourType)
{
    return P.Stress().*Entry;
}
// The quantity's vector type selects the kind of strain.
template <double (TStrainRec::*Measure)() const> double OfStrain(const TResultPoint& P, TContourType Q)
{
    return (P.Strain(GetVectorContourType(Q)).*Measure)();
}
template <double TStrainRec::*Entry> double StrainEntry(const TResultPoint& P, TContourType Q)
{
    return P.Strain(GetVectorContourType(Q)).*Entry;
}
template <TSvkPoint TTensor::*Direction> TSvkPoint StrainDirection(const TResultPoint& P, TContourType Q)
{
    return P.Strain(GetVectorContourType(Q)).Tensor().*Direction;
}
TSvkPoint PrincipalStrains(const TResultPoint& P, TContourType Q)
{
    const auto [First, Second, Third] = P.Strain(GetVectorContourType(Q)).DeterminePrincipalStrains();
    return {First, Second, Third};
}
TSvkPoint PrincipalStresses(const TResultPoint& P, TContourType Q)
{
    const auto [First, Second, Third] = P.Stress().DeterminePrincipalStresses();
    // Water pressure acts equally in all directions, so it shifts the three values alike and keeps
    // their order: -30, -20 and -10 with a pressure of -5 become -35, -25 and -15.
    const double Added = Q == ctPrincipalTotalStress ? PressureInSoil(P) : 0;
    return {First + Added, Second + Added, Third + Added};
}
double VolumetricStrain(const TResultPoint& P, TContourType Q)
{
    return P.Strain(GetVectorContourType(Q)).VolumetricStrain(P.CalcInfo().UpdatedMesh);
}

double Height(const TResultPoint& P, TContourType)
{
    // The vertical axis depends on the model, so rules that need a level ask for ctHeight instead
    // of a coordinate.
    return P.Scalar(P.GenInfo().IsYUP ? ctY : ctZ);
}

// --- Water

double PSteady(const TResultPoint& P, TContourType)
{
    const double WithSuction = P.Scalar(ctPSteadyWithSuction), Highest = P.CalcInfo().TensionCutoffValue;
    // The cap applies before the multiplier: with a cap of 0, 12 becomes 0 and -30 stays -30, and
    // then SMWeight scales the result. NaN fails the comparison and stays NaN.
    return P.CalcInfo().SMWeight * (WithSuction > Highest ? Highest : WithSuction);
}
// Which part of the water pressure counts, 0 to 1. Calculations that know no unsaturated soil write no
// saturations: there all of it does.
double EffectiveSaturation(const TResultPoint& P)
{
    const double Percent = P.Scalar(ctEffSaturation);
    // 80 percent gives 0.8. NaN becomes 1 only if there are no saturations at all; otherwise it
    // stays NaN, so that a gap does not pass for saturated soil.
    return std::isnan(Percent) && !P.HasEffectiveSaturation() ? 1 : Percent / 100;
}
double PActive(const TResultPoint& P, TContourType)
{
    return EffectiveSaturation(P) * P.Scalar(ctPWater);
}
double Suction(const TResultPoint& P, TContourType)
{
    const double PWater = P.Scalar(ctPWater);
    // Compression is negative, so only a positive water pressure is suction: -50 gives 0 and 20
    // gives 20.
    return PWater < 0 ? 0 : PWater;
}
double EffSuction(const TResultPoint& P, TContourType)
{
    return EffectiveSaturation(P) * P.Scalar(ctSuction);
}
double GWHead(const TResultPoint& P, TContourType)
{
    // Pressure is negative under water, so subtracting it raises the head: height 2, pressure -50,
    // SMWeight 1 and water weight 10 give 2 + 5 = 7. SMWeight scales the water weight here because
    // PSteady scales the pressure by it.
    return P.Scalar(ctHeight) - P.Scalar(ctPWater) / (P.CalcInfo().SMWeight * P.GenInfo().WWater);
}

// --- Strength and history of the soil

// On an unloaded ground surface all stresses are zero but for errors, and their quotients with another number
// up to this one would be anything: there, those around the node count. Negative elsewhere. Cohesion is never
// an error, however small.
double ZeroIfUnloaded(const TResultPoint& P, const TStressRec& Stress)
{
    // With an error of 0.01, a largest component of 0.004 returns 0.01 and one of 20 returns -1.
    // Callers can use the result as a tolerance: no absolute value is <= -1, so such a test fails
    // by itself on loaded soil.
    const double Largest = TResultPoint::LargestComponent(Stress), Error = P.StressError(Largest);
    return Largest <= Error ? Error : -1;
}

// The formulas return 0 for soil without parameters; where there is no stress, the result is NaN.
template <double (*Formula)(const TResultPoint& P, const TMaterialProperties& Soil, const TStressRec& Stress)>
double OfSoil(const TResultPoint& P, TContourType)
{
    // Testing Sxx is enough for a place without stress, because the default Stress fills all six
    // components with NaN. The test comes before the formula, where comparisons with NaN would
    // silently choose a branch.
    const TStressRec Stress = P.Stress();
    return std::isnan(Stress.Sxx) ? TResultPoint::NoValue : Formula(P, P.SoilProperties(), Stress);
}
double RelativeShearStress(const TResultPoint& P, const TMaterialProperties& Soil, const TStressRec& Stress)
{
    const double Height = P.Scalar(ctHeight), Zero = ZeroIfUnloaded(P, Stress);
    // The average replaces the quotient only if the stress is mere error, the soil has no cohesion
    // and its strength is within the error too. With cohesion there is a real strength to divide
    // by, so the quotient keeps its meaning.
    return Zero >= 0 && Soil.SoilPropCRef == 0 && Soil.GetTauMax(Stress, Height) <= Zero
               ? P.MeanAround(ctRelativeShearStress)
               : Soil.GetRelativeShearStress(Stress, Height);
}
double TotalShearStrength(const TResultPoint& P, const TMaterialProperties& Soil, const TStressRec& Stress)
{
    return Soil.GetTauMax(Stress, P.Scalar(ctHeight));
}
double MobilizedPhi(const TResultPoint& P, const TMaterialProperties& Soil, const TStressRec& Stress)
{
    // Without cohesion, the angle of an unloaded place would rest on errors alone, so the average
    // replaces it; here the strength need not be tested.
    return Soil.SoilPropCRef == 0 && ZeroIfUnloaded(P, Stress) >= 0 ? P.MeanAround(ctPhi)
                                                                    : Soil.GetMobilizedPhi(Stress);
}
double EquivalentIsotropicStress(const TResultPoint& P, const TMaterialProperties& Soil,
                                 const TStressRec& Stress)
{
    // Takes ctC from this place, not the reference cohesion that the tests above use.
    return Soil.GetEquivalentIsotropicStress(Stress, P.Scalar(ctC), P.GenInfo().IsYUP);
}
double IsotropicOCR(const TResultPoint& P, const TMaterialProperties& Soil, const TStressRec& Stress)
{
    const double Preconsolidation = P.Scalar(ctIsotropicPreconsolidationStress);
    // An unloaded place with a real preconsolidation still gets its own ratio: with an error of
    // 0.01, 0.005 leads to the average and 100 does not. On loaded soil the limit is -1, so even a
    // preconsolidation of 0 goes to the formula.
    return std::abs(Preconsolidation) <= ZeroIfUnloaded(P, Stress)
               ? P.MeanAround(ctIsotropicOCR)
               : Soil.GetIsotropicOCR(Stress, P.Scalar(ctC), Preconsolidation, P.GenInfo().IsYUP);
}
double VoidRatio(const TResultPoint& P, TContourType)
{
    // Starts from the initial void ratio, so it needs the total strain; that of a phase or a step
    // would leave out what came before.
    return P.Strain(ctEps).GetVoidRatio(P.SoilProperties().SoilPropInitialVoidRatio,
                                        P.CalcInfo().UpdatedMesh);
}

// Where there is no stress, or the same in all directions, none of them is a principal one, and rounding
// errors up to RoundOff would choose.
bool HasDirections(const TSymmetricTensor& Tensor, double RoundOff = 0)
{
    // The extremes are enough: if they agree, the principal value between them does too.
    const auto [Smallest, Largest] = std::ranges::minmax(Tensor.PrincipalValues());
    return !IsUniform(Smallest, Largest, RoundOff);
}
template <double (TStressRec::*Angle)() const> double StressAngle(const TResultPoint& P, TContourType)
{
    const TStressRec Stress = P.Stress();
    // Both tests are needed: the first rejects equal principal stresses, the second rejects
    // unequal ones that are only error.
    return HasDirections(Stress.AsTensor()) && ZeroIfUnloaded(P, Stress) < 0 ? (Stress.*Angle)()
                                                                             : TResultPoint::NoValue;
}
template <double (TStrainRec::*Angle)() const> double StrainAngle(const TResultPoint& P, TContourType Q)
{
    const TStrainRec Strain = P.Strain(GetVectorContourType(Q));
    // Strains have no counterpart of ZeroIfUnloaded here, so a relative round-off decides whether
    // the principal values really differ.
    return HasDirections(Strain.AsTensor(), RelativeFieldRoundOff) ? (Strain.*Angle)()
                                                                   : TResultPoint::NoValue;
}

// --- Structures

// Displacements along the structure's own axes.
template <TContourType Displacement, TSvkPoint TStructureCoordSystem::*Axis>
double AlongOwnAxis(const TResultPoint& P, TContourType)
{
    const auto Coords = P.LocalCoords();
    // The projection keeps its sign: a displacement of (3, 4, 0) on the axis (0, -1, 0) gives -4.
    // Without local axes there is no value.
    return Coords ? TSvkPoint::InProd(P.Vector(Displacement), (*Coords).*Axis) : TResultPoint::NoValue;
}
template <TSvkPoint TStructureCoordSystem::*Axis> TSvkPoint OnOwnAxis(const TResultPoint& P, TContourType Q)
{
    const auto Coords = P.LocalCoords();
    // The way back from AlongOwnAxis: the scalar, stored or projected, is laid along the axis, so
    // a negative value points against it.
    return Coords ? P.Scalar(Q) * ((*Coords).*Axis) : TResultPoint::NoVector;
}

// The strength of an interface is a part of the strength of its soil.
double InterfaceTauMax(const TResultPoint& P, TContourType)
{
    const TMaterialProperties Soil = P.SoilProperties();
    if (!Soil.Material)
        return 0;
    // Cohesion changes with depth only below the reference level. With level 0, height -5,
    // SoilPropCRef 10 and SoilPropCIncr 2, the depth is 5 and the cohesion 20; at height 3 it
    // stays 10.
    const double Depth = Soil.SoilPropYRef - P.Scalar(ctHeight);
    const double Cohesion = Soil.SoilPropCRef + (Depth > 0 ? Depth * Soil.SoilPropCIncr : 0);
    // SoilPropRInter scales the whole strength, not just the cohesion: 0.5 halves the result.
    return Soil.SoilPropRInter *
           Soil.ReducedStrength(Cohesion).At(P.Scalar(ctInterfaceEffectiveNormalStress));
}
double InterfaceRelativeShearStress(const TResultPoint& P, TContourType)
{
    if (!P.SoilProperties().Material)
        return 0;
    const double TauMax = P.Scalar(ctInterfaceTauMax);
    // The z component has no meaning in 2D, and a NaN from it would make the whole shear stress
    // NaN.
    const double Across = P.GenInfo().Is3D ? P.Scalar(ctInterfaceShearStressZ) : 0;
    const double Tau = std::hypot(P.Scalar(ctInterfaceShearStress), Across);
    // With 0.0 as its first argument, std::max turns a negative or NaN error into 0, so a strength
    // of exactly zero is still caught before the division below.
    if (const double Zero = std::max(0.0, P.StressError(0)); std::abs(TauMax) <= Zero) {
        // Without strength, real shear means full use of it, 1. If there is no shear either, the
        // quotient has no meaning and the average around decides, or 1 if that is NaN.
        const double Around = Tau <= Zero ? P.MeanAround(ctInterfaceRelativeShearStress) : 1;
        return std::isnan(Around) ? 1 : Around;
    }
    // Shear 3 with strength 12 gives 0.25; shear 15 gives 1.25, which is cut to 1.
    const double Relative = std::abs(Tau / TauMax);
    return Relative > 1 ? 1 : Relative;
}
double TRel(const TResultPoint& P, TContourType)
{
    const double TMax = P.Scalar(ctTMax);
    // A ctTMax of zero gives 0 instead of a division by zero. The sign of ctLinearStructureT1 does
    // not matter.
    return TMax == 0 ? 0 : std::abs(P.Scalar(ctLinearStructureT1) / TMax);
}

// --- The tables: one rule per quantity that follows from others

constexpr auto ScalarRules = [] {
    // A null entry means that there is no rule and the value has to be stored.
    std::array<TScalarRule, ContourTypeCount> Rules{};
    for (const TComponents& V : Vectors) {
        Rules[V.X] = Component<&TSvkPoint::X>;
        Rules[V.Y] = Component<&TSvkPoint::Y>;
        Rules[V.Z] = Component<&TSvkPoint::Z>;
        // The distance of a place from the origin is no result, so ctXYZ gets no length.
        if (V.Vector != ctXYZ)
            Rules[V.Vector] = Length;
    }
    Rules[ctHeight] = Height;

    // Extremes of accelerations in g.
    const auto InG = [&]<int... K>(std::integer_sequence<int, K...>)
    {
        ((Rules[ctAgxMin + K] = InGravities<TContourType(ctAxMin + K)>,
          Rules[ctPAgxMin + K] = InGravities<TContourType(ctPAxMin + K)>),
         ...);
    };
    // Seven successive quantities from ctAgxMin on are paired with the seven from ctAxMin on, and
    // those from ctPAgxMin with ctPAxMin. The enumeration must keep these runs in the same order:
    // K = 1 divides ctAxMin + 1 by gravity.
    InG(std::make_integer_sequence<int, 7>());
    Rules[ctAgtotMin] = InGravities<ctAtotMin>;
    Rules[ctPAgtotMin] = InGravities<ctPAtotMin>;

    Rules[ctSigxxE] = StressEntry<&TStressRec::Sxx>;
    Rules[ctSigyyE] = StressEntry<&TStressRec::Syy>;
    Rules[ctSigzzE] = StressEntry<&TStressRec::Szz>;
    Rules[ctSigxy] = StressEntry<&TStressRec::Sxy>;
    Rules[ctSigyz] = StressEntry<&TStressRec::Syz>;
    Rules[ctSigzx] = StressEntry<&TStressRec::Szx>;
    Rules[ctSigxxT] = TotalOf<ctSigxxE>;
    Rules[ctSigyyT] = TotalOf<ctSigyyE>;
    Rules[ctSigzzT] = TotalOf<ctSigzzE>;
    Rules[ctMeanEffStress] = OfStress<&TStressRec::GetMeanEffectiveStress>;
    // The mean shifts by the full pressure, because each of the three normal stresses does.
    Rules[ctMeanTotStress] = TotalOf<ctMeanEffStress>;
    Rules[ctDeviatoricStress] = OfStress<&TStressRec::GetDeviatoricStress>;
    Rules[ctVerticalShearStress] = OfStress<&TStressRec::GetDeviatoricStress>;
    Rules[ctMobilizedShearStrength] = OfStress<&TStressRec::MobilizedShearStrength>;
    Rules[ctSigmaEffective1] = OfStress<&TStressRec::Sigma1>;
    Rules[ctSigmaEffective2] = OfStress<&TStressRec::Sigma2>;
    Rules[ctSigmaEffective3] = OfStress<&TStressRec::Sigma3>;
    Rules[ctSigmaTotal1] = TotalOf<ctSigmaEffective1>;
    Rules[ctSigmaTotal2] = TotalOf<ctSigmaEffective2>;
    Rules[ctSigmaTotal3] = TotalOf<ctSigmaEffective3>;
    // The vector holds the three principal values, and its length serves as the scalar: -3, -4 and
    // 0 give 5.
    Rules[ctPrincipalTotalStress] = Length;
    Rules[ctPrincipalEffectiveStress] = Length;
    Rules[ctSigmaESum2] = OfStress<&TStressRec::GetSigmaESum2>;
    Rules[ctSigmaTSum2] = TotalOf<ctSigmaESum2>;
    Rules[ctSigmaTMin2] = OfStress<&TStressRec::GetSigmaTMin2>;
    Rules[ctSigmaTAngle] = StressAngle<&TStressRec::GetSigmaAngle>;
    Rules[ctSigmaTRotation] = StressAngle<&TStressRec::GetSigmaRotation>;

    // Total, incremental and phase strains.
    const auto Strains = [&](TScalarRule Rule, std::initializer_list<TContourType> Quantities) {
        // One rule can serve all three kinds, because it finds the kind from the quantity that
        // Scalar passes to it.
        for (const TContourType Quantity : Quantities)
            Rules[Quantity] = Rule;
    };
    Strains(StrainEntry<&TStrainRec::Exx>, {ctEpsxx, ctdEpsxx, ctPEpsxx});
    Strains(StrainEntry<&TStrainRec::Eyy>, {ctEpsyy, ctdEpsyy, ctPEpsyy});
    Strains(StrainEntry<&TStrainRec::Ezz>, {ctEpszz, ctdEpszz, ctPEpszz});
    Strains(StrainEntry<&TStrainRec::Gxy>, {ctGamxy, ctdGamxy, ctPGamxy});
    Strains(StrainEntry<&TStrainRec::Gyz>, {ctGamyz, ctdGamyz, ctPGamyz});
    Strains(StrainEntry<&TStrainRec::Gzx>, {ctGamzx, ctdGamzx, ctPGamzx});
    Strains(OfStrain<&TStrainRec::Eps1>, {ctEps1, ctdEps1, ctPEps1});
    Strains(OfStrain<&TStrainRec::Eps2>, {ctEps2, ctdEps2, ctPEps2});
    Strains(OfStrain<&TStrainRec::Eps3>, {ctEps3, ctdEps3, ctPEps3});
    Strains(VolumetricStrain,
            {ctTotalVolumetricStrain, ctIncrementalVolumetricStrain, ctPhaseVolumetricStrain});
    Strains(OfStrain<&TStrainRec::DeviatoricStrain>,
            {ctTotalDeviatoricStrain, ctIncrementalDeviatoricStrain, ctPhaseDeviatoricStrain});
    Strains(OfStrain<&TStrainRec::GetEpsSum2>, {ctEpsSum2, ctdEpsSum2, ctPEpsSum2});
    Strains(OfStrain<&TStrainRec::GetEpsMin2>, {ctEpsMin2, ctdEpsMin2, ctPEpsMin2});
    Strains(StrainAngle<&TStrainRec::GetAngle>, {ctEpsAngle, ctdEpsAngle, ctPEpsAngle});
    Strains(StrainAngle<&TStrainRec::GetRotation>, {ctEpsRotation, ctdEpsRotation, ctPEpsRotation});
    Strains(Length, {ctTotPrincipalStrain, ctIncPrincipalStrain, ctPhasePrincipalStrain});

    // Rules are looked up when a value is asked for, so ctPWater may stand before ctPSteady, which
    // it needs.
    Rules[ctPWater] = Sum<ctPExcess, ctPSteady>;
    Rules[ctPSteady] = PSteady;
    Rules[ctPActive] = PActive;
    Rules[ctSuction] = Suction;
    Rules[ctEffSuction] = EffSuction;
    Rules[ctGWHead] = GWHead;

    Rules[ctRelativeShearStress] = OfSoil<RelativeShearStress>;
    Rules[ctTotalShearStrength] = OfSoil<TotalShearStrength>;
    Rules[ctPhi] = OfSoil<MobilizedPhi>;
    Rules[ctEquivalentIsotropicStress] = OfSoil<EquivalentIsotropicStress>;
    Rules[ctIsotropicOCR] = OfSoil<IsotropicOCR>;
    Rules[ctVoidRatio] = VoidRatio;

    Rules[ctU1] = AlongOwnAxis<ctUtot, &TStructureCoordSystem::Axis1>;
    Rules[ctU2] = AlongOwnAxis<ctUtot, &TStructureCoordSystem::Axis2>;
    Rules[ctU3] = AlongOwnAxis<ctUtot, &TStructureCoordSystem::Axis3>;
    Rules[ctdU1] = AlongOwnAxis<ctdUtot, &TStructureCoordSystem::Axis1>;
    Rules[ctdU2] = AlongOwnAxis<ctdUtot, &TStructureCoordSystem::Axis2>;
    Rules[ctdU3] = AlongOwnAxis<ctdUtot, &TStructureCoordSystem::Axis3>;
    Rules[ctPU1] = AlongOwnAxis<ctPUtot, &TStructureCoordSystem::Axis1>;
    Rules[ctPU2] = AlongOwnAxis<ctPUtot, &TStructureCoordSystem::Axis2>;
    Rules[ctPU3] = AlongOwnAxis<ctPUtot, &TStructureCoordSystem::Axis3>;
    return Rules;
}();

// Only for structures; these have no meaning in soil.
constexpr auto StructureRules = [] {
    // Scalar turns to this table only at a place with local axes and only if ScalarRules has no
    // entry, so a quantity in both would never use the rule here.
    std::array<TScalarRule, ContourTypeCount> Rules{};
    Rules[ctInterfaceTotalNormalStress] = TotalOf<ctInterfaceEffectiveNormalStress>;
    Rules[ctInterfaceTauMax] = InterfaceTauMax;
    Rules[ctInterfaceRelativeShearStress] = InterfaceRelativeShearStress;
    Rules[ctTRel] = TRel;
    return Rules;
}();

constexpr auto VectorRules = [] {
    // A null entry sends Vector on to OwnVector.
    std::array<TVectorRule, ContourTypeCount> Rules{};
    for (const TComponents& V : Vectors) {
        Rules[V.X] = AlongAxis<&TSvkPoint::X>;
        Rules[V.Y] = AlongAxis<&TSvkPoint::Y>;
        Rules[V.Z] = AlongAxis<&TSvkPoint::Z>;
    }
    // Scaled from ctAtot rather than read. The components ctAgx, ctAgy and ctAgz follow from it,
    // since Component asks for this vector.
    Rules[ctAgtot] = [](const TResultPoint& P, TContourType) {
        return 1 / P.GenInfo().Gravity * P.Vector(ctAtot);
    };
    // Minima and maxima of X, Y and Z.
    for (const int First : {ctUxMin, ctVxMin, ctAxMin, ctAgxMin, ctPUxMin, ctPVxMin, ctPAxMin})
        for (const int Extreme : {0, 3}) {
            // Offsets 0 to 2 are the minima and 3 to 5 the maxima, so the enumeration must keep
            // these six together in the order X, Y, Z: ctUxMin + 4 is the maximum of Y.
            Rules[First + Extreme] = AlongAxis<&TSvkPoint::X>;
            Rules[First + Extreme + 1] = AlongAxis<&TSvkPoint::Y>;
            Rules[First + Extreme + 2] = AlongAxis<&TSvkPoint::Z>;
        }
    for (const int First : {ctSigmaTotal1, ctSigmaEffective1}) {
        // X, Y and Z are mere slots for the first, second and third principal stress, as in
        // PrincipalStresses, and not directions in the model.
        Rules[First] = AlongAxis<&TSvkPoint::X>;
        Rules[First + 1] = AlongAxis<&TSvkPoint::Y>;
        Rules[First + 2] = AlongAxis<&TSvkPoint::Z>;
    }
    Rules[ctPrincipalTotalStress] = Rules[ctPrincipalEffectiveStress] = PrincipalStresses;
    for (const TContourType Strains : {ctTotPrincipalStrain, ctIncPrincipalStrain, ctPhasePrincipalStrain})
        Rules[Strains] = PrincipalStrains;
    for (const int First : {ctEps1, ctdEps1, ctPEps1}) {
        // Unlike the principal stresses above, these get vectors from the strain tensor itself
        // instead of a slot each.
        Rules[First] = StrainDirection<&TTensor::T1>;
        Rules[First + 1] = StrainDirection<&TTensor::T2>;
        Rules[First + 2] = StrainDirection<&TTensor::T3>;
    }
    for (const int First : {ctUrel1, ctU1, ctdU1, ctPU1}) {
        // ctUrel1 and the two after it have no scalar rule, so their values must come from
        // OwnScalar; the others can also be projected by AlongOwnAxis.
        Rules[First] = OnOwnAxis<&TStructureCoordSystem::Axis1>;
        Rules[First + 1] = OnOwnAxis<&TStructureCoordSystem::Axis2>;
        Rules[First + 2] = OnOwnAxis<&TStructureCoordSystem::Axis3>;
    }
    return Rules;
}();

// A result that the user defined, from values at the same place in the project's units. Those on display
// would give a formula with a constant another meaning in every system of units.
double UserFormulaValue(const TResultPoint& P, TResultParameter Formula)
{
    const TCalculatedResults* Formulas = P.UserFormulas();
    if (!Formulas)
        return TResultPoint::NoValue;
    // Variables are read through Scalar, so a formula can use derived quantities as well as stored
    // ones.
    return Formulas->Evaluate(Formula, [&](const TExtendedContourType& Variable) {
        const double Value = P.Scalar(Variable.ContourType, Variable.Parameter);
        // Soil temperatures come in kelvin and are the one variable converted here, which is why
        // ConversionOf leaves the temperature of a formula alone.
        return Variable.ContourType == ctSoilTemperatures ? ConversionOf(P.GenInfo(), utTemperature)(Value)
                                                          : Value;
    });
}

// NaN is returned unchanged.
double Clamp(TContourType Quantity, double Value)
{
    // A table, because this runs for every value of a field.
    static const auto Bounds = [] {
        // A missing bound becomes an infinity, so a single clamp covers quantities with two
        // bounds, one or none.
        std::array<std::pair<double, double>, ContourTypeCount> Table;
        for (std::size_t Index = 0; Index < Table.size(); ++Index)
            Table[Index] = {GetContourTypeLowerBound(TContourType(Index)).value_or(-INFINITY),
                            GetContourTypeUpperBound(TContourType(Index)).value_or(INFINITY)};
        return Table;
    }();
    return std::clamp(Value, Bounds[Quantity].first, Bounds[Quantity].second);
}

} // namespace

double TResultPoint::Scalar(TContourType Quantity, TResultParameter Parameter) const
{
    // The tables and bounds below are indexed by the quantity, so anything beyond them has to
    // leave here.
    if (Quantity >= ContourTypeCount)
        return NoValue;
    // A formula returns before the clamp, so its result is not limited; the variables it reads
    // are.
    if (Quantity == ctCalcParameter)
        return UserFormulaValue(*this, Parameter);
    double Value = OwnScalar(Quantity, Parameter);
    // A stored value wins over a rule, and a result without either stays NaN.
    if (std::isnan(Value)) {
        TScalarRule Rule = ScalarRules[Quantity];
        // Local axes tell a structure from soil, where the rules for structures must not apply.
        if (!Rule && LocalCoords())
            Rule = StructureRules[Quantity];
        if (Rule)
            Value = Rule(*this, Quantity);
    }
    return Clamp(Quantity, Value);
}

TSvkPoint TResultPoint::Vector(TContourType Quantity) const
{
    if (Quantity >= ContourTypeCount)
        return NoVector;
    // The reverse of the order in Scalar: where a rule exists, OwnVector is not asked for that
    // quantity, so a vector stored under it would not be seen.
    const TVectorRule Rule = VectorRules[Quantity];
    return Rule ? Rule(*this, Quantity) : OwnVector(Quantity);
}

// A place where nothing is written down.

double TResultPoint::OwnScalar(TContourType, TResultParameter) const
{
    // NaN rather than 0, so that Scalar goes on to its rules.
    return NoValue;
}

TSvkPoint TResultPoint::OwnVector(TContourType) const
{
    return NoVector;
}

double TResultPoint::LargestComponent(const TStressRec& S)
{
    // Shear counts too, so that soil under pure shear is not taken for unloaded.
    return std::max({std::abs(S.Sxx), std::abs(S.Syy), std::abs(S.Szz), std::abs(S.Sxy), std::abs(S.Syz),
                     std::abs(S.Szx)});
}

TStressRec TResultPoint::Stress() const
{
    return {NoValue, NoValue, NoValue, NoValue, NoValue, NoValue};
}

TStrainRec TResultPoint::Strain(TContourType) const
{
    return {NoValue, NoValue, NoValue, NoValue, NoValue, NoValue};
}

TMaterialProperties TResultPoint::SoilProperties() const
{
    // The interface rules test Material before they use any of these properties.
    return {};
}
