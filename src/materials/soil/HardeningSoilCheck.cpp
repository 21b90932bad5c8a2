/*
 * Judges whether the hardening-soil model can meet a set of input, and finds the two cap
 * parameters that reproduce the wanted K0nc and Eoed. CheckHardeningSoilParameters looks the set
 * up in a cache under a lock; on a miss Check tests the limits and starts a Newton search. Each
 * trial of that search calibrates the initial stiffness on a simulated triaxial test and then
 * loads a simulated oedometer sample, both through TModel. This order matters, because the
 * calibration may lower the stiffness ratio that the oedometer test uses. Advise turns the
 * remaining difference in Eoed into a code and a message.
 */
#include "materials/soil/HardeningSoilCheck.h"

#include "core/math/Tolerances.h"
#include "core/text/LocalNumber.h"
#include "core/text/Translate.h"
#include "materials/ParameterTolerances.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <map>
#include <mutex>
#include <numbers>

namespace {
// Below this ratio of stiffnesses there is no cap.
constexpr double MinRatioWithCap = 1.0001;

// Stresses and strains of axisymmetric tests, compression positive: axial, and lateral in both directions.
struct TAxial
{
    double Axial = 0;
    double Lateral = 0;

    friend TAxial operator+(const TAxial& A, const TAxial& B)
    {
        return {A.Axial + B.Axial, A.Lateral + B.Lateral};
    }
    friend TAxial operator*(double F, const TAxial& A) { return {F * A.Axial, F * A.Lateral}; }
    // Over all three directions.
    friend double Dot(const TAxial& A, const TAxial& B)
    {
        // The lateral value stands for two equal directions, hence the factor 2. A gradient passed
        // in here must hold the derivative for one lateral direction, half of that for both
        // together.
        return A.Axial * B.Axial + 2 * A.Lateral * B.Lateral;
    }
};

// A sample: its stress and what it remembers of its loading.
struct TSample
{
    TAxial Stress;
    // Plastic shear strain reached so far; shear yields again only when ShearStrain of the new
    // stress comes up to it.
    double PlasticShear = 0;
    // Size of the cap as CapOf measures it; a stress well inside causes no cap strain.
    double CapPosition = 0;
};

// The hardening-soil model without cohesion and dilatancy.
class TModel
{
public:
    // EurPerEi is the calibrated ratio of the unloading stiffness to the initial one.
    TModel(const THardeningSoilParameters& Parameters, double ShapeFactor, double StiffnessRatio,
           double EurPerEi)
        : FParameters(Parameters), FSin(std::sin(Parameters.Phi * std::numbers::pi / 180)),
          FShape2(ShapeFactor * ShapeFactor), FRatio(StiffnessRatio), FEurPerEi(EurPerEi)
    {
    }

    double ActiveStressRatio() const { return (1 - FSin) / (1 + FSin); }
    // For 30 degrees and a lateral stress of 100 this is 2 * 100 * 0.5 / 0.5 = 200.
    double FailureDeviator(double Lateral) const { return 2 * Lateral * FSin / (1 - FSin); }
    double Eur(double Lateral) const
    {
        // Equals the input Eur at Pref. The lateral stress must be positive, since ShearGradient
        // also divides by it.
        return FParameters.Eur * std::pow(Lateral / FParameters.Pref, FParameters.Power);
    }

    // A sample that has just reached this stress.
    TSample SampleAt(const TAxial& Stress) const
    {
        // Both memories are set to match the stress, so the sample sits on its yield surfaces. A
        // negative shear strain, which an EurPerEi below 1 gives at small deviators, counts as
        // none.
        return {Stress, std::max(0.0, ShearStrain(Stress)), CapOf(Stress)};
    }

    // Strains of a stress increment, taken from the state halfway.
    TAxial Strain(const TSample& Sample, const TAxial& Increment) const
    {
        // The sample stays unchanged, so trial increments can be compared before Load applies one.
        return Respond(Sample, Increment).Strain;
    }

    // Loads the sample and returns the strains.
    TAxial Load(TSample& Sample, const TAxial& Increment) const
    {
        // The response must be taken before the stress moves on, since Respond itself adds half of
        // the increment.
        const TResponse Response = Respond(Sample, Increment);
        Sample.Stress = Sample.Stress + Increment;
        Sample.PlasticShear += Response.PlasticShear;
        Sample.CapPosition += Response.Cap;
        return Response.Strain;
    }

private:
    struct TResponse
    {
        TAxial Strain;
        double PlasticShear = 0;
        double Cap = 0;
    };

    static double MeanStress(const TAxial& Stress) { return (Stress.Axial + 2 * Stress.Lateral) / 3; }
    double CapOf(const TAxial& Stress) const
    {
        const double P = MeanStress(Stress), Q = Stress.Axial - Stress.Lateral;
        // An ellipse in mean stress and deviator; a larger shape factor makes the deviator count
        // less.
        return std::sqrt(P * P + Q * Q / FShape2);
    }
    // The plastic shear strain that goes with a stress under first loading.
    double ShearStrain(const TAxial& Stress) const
    {
        const double Q = Stress.Axial - Stress.Lateral;
        const double Qa = FailureDeviator(Stress.Lateral) / FParameters.Rf;
        const double E = Eur(Stress.Lateral);
        // Hyperbolic strain minus its elastic part, with Ei written as E / FEurPerEi. An Rf below
        // 1 puts the asymptote Qa above the failure deviator, for example 200 / 0.9 = 222, so Qa -
        // Q stays positive up to failure.
        return 2 * Q * Qa * FEurPerEi / ((Qa - Q) * E) - 2 * Q / E;
    }

    // Adds up elastic, shear and cap strain, judged at the stress halfway. Shear and cap yield
    // independently, so one increment can trigger both, one or neither.
    TResponse Respond(const TSample& Sample, const TAxial& Increment) const
    {
        const TAxial Stress = Sample.Stress + 0.5 * Increment;
        const double Nu = FParameters.Nu;
        const double E = Eur(Stress.Lateral);
        TResponse Response;
        Response.Strain = {(Increment.Axial - 2 * Nu * Increment.Lateral) / E,
                           ((1 - Nu) * Increment.Lateral - Nu * Increment.Axial) / E};

        // The margin lets a sample that sits on its shear surface count as yielding in spite of
        // rounding.
        if (ShearStrain(Stress) - Sample.PlasticShear > -RoundOff) {
            Response.PlasticShear = Dot(ShearGradient(Stress), Increment);
            const double SinPsi = MobilisedDilatancy(Stress);
            // Axial minus twice lateral is 1 whatever SinPsi is, so the multiplier is the plastic
            // shear strain itself. The volume strain is -SinPsi times that, an expansion for a
            // positive SinPsi.
            const TAxial Flow{0.5 - SinPsi / 2, -0.25 - SinPsi / 4};
            Response.Strain = Response.Strain + Response.PlasticShear * Flow;
        }

        const double Cap = CapOf(Stress);
        if (HasCap() && Cap > Sample.CapPosition * (1 - 1e-7)) {
            const double P = MeanStress(Stress), Q = Stress.Axial - Stress.Lateral;
            const double Kur = E / (3 - 6 * Nu);
            // Needs a ratio above 1, which HasCap ensures. Under equal pressure on all sides the
            // total strain becomes FRatio times the elastic one: with 5, four parts are plastic
            // and one is elastic.
            const double Hardening = Kur / (FRatio - 1);
            // Half the gradient of the squared cap size, for one lateral direction. Its volume
            // part is P, which cancels the P in the divisor below, so the plastic volume strain is
            // the growth of the cap divided by Hardening.
            const TAxial Normal{P / 3 + Q / FShape2, P / 3 - Q / FShape2 / 2};
            const double Growth = Dot(Normal, Increment);
            Response.Cap = Growth / Cap;
            Response.Strain = Response.Strain + Growth / (Hardening * Cap * P) * Normal;
        }
        return Response;
    }

    bool HasCap() const { return FRatio > MinRatioWithCap; }

    // The derivatives of ShearStrain by the axial and by one lateral stress; the lateral one acts
    // through Q, through Qa and through both stiffnesses. A change to the formula in ShearStrain
    // must be repeated here, or the strain that Load adds up drifts away from the one the yield
    // check expects.
    TAxial ShearGradient(const TAxial& Stress) const
    {
        const double Q = Stress.Axial - Stress.Lateral;
        const double Qa = FailureDeviator(Stress.Lateral) / FParameters.Rf;
        const double E = Eur(Stress.Lateral), Ei = E / FEurPerEi;
        const double Rest = Qa - Q;
        const double ByQ = 2 * Qa * Qa / (Rest * Rest * Ei) - 2 / E;
        const double ByQa = -2 * Q * Q / (Rest * Rest * Ei);
        const double ByEi = -2 * Q * Qa / (Rest * Ei * Ei);
        const double ByEur = 2 * Q / (E * E);
        // Half of the power law's relative slope, as Dot counts the lateral direction twice.
        const double PerLateral = FParameters.Power / (2 * Stress.Lateral);
        return {ByQ, -ByQ / 2 + ByQa * FSin / ((1 - FSin) * FParameters.Rf) +
                         (ByEi * Ei + ByEur * E) * PerLateral};
    }

    double MobilisedDilatancy(const TAxial& Stress) const
    {
        const double SinMobilised =
            std::max((Stress.Axial - Stress.Lateral) / (Stress.Axial + Stress.Lateral), FSin / (2 - FSin));
        const double SinPsi = (SinMobilised - FSin) / (1 - SinMobilised * FSin);
        // For 30 degrees FSin is 0.5, so a mobilised value below 0.375 gives no volume change.
        // SinPsi rises to 0 at failure and is negative before; that contraction is kept only
        // without a cap, as a cap adds volume strain of its own.
        return FSin < MinPositiveParameter || SinMobilised < 0.75 * FSin || (SinPsi < 0 && HasCap()) ? 0
                                                                                                     : SinPsi;
    }

    // Held by reference, so the parameters must outlive the model.
    const THardeningSoilParameters& FParameters;
    double FSin;
    double FShape2;
    double FRatio;
    double FEurPerEi;
};

// The secant stiffness at half of the failure load: the model's E50.
double SimulateTriaxialTest(const THardeningSoilParameters& Parameters, double Shape, double Ratio,
                            double EurPerEi)
{
    constexpr int Increments = 20;
    const TModel Model(Parameters, Shape, Ratio, EurPerEi);
    TSample Sample = Model.SampleAt({Parameters.Pref, Parameters.Pref});
    // Reaches half of the failure deviator at constant lateral stress: for 30 degrees and Pref
    // 100, 20 steps of 200 / 40 = 5.
    const double Step = Model.FailureDeviator(Parameters.Pref) / (2 * Increments);
    double Strain = 0;
    for (int Increment = 0; Increment < Increments; ++Increment)
        Strain += Model.Load(Sample, {Step, 0}).Axial;
    return Increments * Step / Strain;
}

struct TCalibration
{
    double EurPerEi;
    bool Limited;
};

// Finds the initial stiffness that gives E50; where it would have to be too high, the stiffness ratio gives
// way.
TCalibration Calibrate(const THardeningSoilParameters& Parameters, double Shape, double& Ratio)
{
    constexpr double Tolerance = 1e-4;
    // At this ratio the plastic shear strain is just zero at half of the failure load, where Qa /
    // (Qa - Q) is 2 / (2 - Rf). A still higher initial stiffness would not raise E50 any more. For
    // Rf = 0.9 the bound is 0.55.
    const double Lowest = (2 - Parameters.Rf) / 2;
    double EurPerEi = Lowest;
    for (int Iteration = 1; Iteration <= 30; ++Iteration) {
        const double Quotient = SimulateTriaxialTest(Parameters, Shape, Ratio, EurPerEi) / Parameters.E50;
        if (std::abs(Quotient - 1) < Tolerance)
            break;
        // A quotient above 1 means too stiff a test, so the ratio rises and Ei falls. After 15
        // rounds the square root damps the correction.
        EurPerEi = std::max(Lowest, EurPerEi * (Iteration > 15 ? std::sqrt(Quotient) : Quotient));
    }
    // The divisor just under 2 puts this threshold a hair above Lowest, so a ratio stuck at the
    // bound goes on to the search below.
    if (EurPerEi >= (2 - Parameters.Rf) / 1.99999)
        return {EurPerEi, false};

    // Newton's method on the stiffness ratio: a lower one means less cap strain and so a higher
    // E50. Ratio is the caller's variable and keeps the result.
    for (int Iteration = 1; Iteration <= 100 && Ratio >= 1.000001; ++Iteration) {
        constexpr double Step = -0.001;
        const double E50 = SimulateTriaxialTest(Parameters, Shape, Ratio, Lowest);
        if (std::abs(E50 / Parameters.E50 - 1) < Tolerance)
            break;
        const double Slope = (SimulateTriaxialTest(Parameters, Shape, Ratio + Step, Lowest) - E50) / Step;
        const double Next = Ratio + (Parameters.E50 - E50) / Slope;
        // A step past 1 is replaced by halving the distance, for example from 3 to 2; once close
        // to 1 it stops there.
        Ratio = Next < 1 && Ratio > 1.1 ? (Ratio + 1) / 2 : std::max(Next, 1.0);
    }
    return {Lowest, true};
}

THardeningSoilTest SimulateOedometerTest(const THardeningSoilParameters& Parameters, double Shape,
                                         double Ratio, const TCalibration& Calibration)
{
    const TModel Model(Parameters, Shape, Ratio, Calibration.EurPerEi);
    const double Pref = Parameters.Pref;
    THardeningSoilTest Test{.Ei = Parameters.Eur / Calibration.EurPerEi, .Limited = Calibration.Limited};
    if (Ratio < MinRatioWithCap) {
        // Without a cap nothing keeps the stress ratio: the sample is loaded from a tenth of the reference
        // pressure, each step without lateral strain.
        constexpr int Increments = 20;
        TSample Sample = Model.SampleAt({0.1 * Pref, 0.1 * Pref * Parameters.K0nc});
        // With Pref 100 these are 20 steps of 4.5 from 10 to 100. Eoed is overwritten in each, so
        // the last step, from 95.5 to 100, counts.
        const double Step = 0.9 * Pref / Increments;
        for (int Increment = 0; Increment < Increments; ++Increment) {
            const TAxial PerAxial = Model.Strain(Sample, {Step, 0});
            const TAxial PerBoth = Model.Strain(Sample, {Step, Step});
            // Takes the lateral strain as linear in the lateral increment and solves for its zero:
            // trial strains of -1 and 3 give a quarter of Step.
            const double Lateral = -PerAxial.Lateral / (PerBoth.Lateral - PerAxial.Lateral) * Step;
            Test.Eoed = Step / Model.Load(Sample, {Step, Lateral}).Axial;
        }
        // K0 is the input here, not an outcome, so it does not respond to the shape factor.
        Test.K0 = Parameters.K0nc;
        return Test;
    }

    // K0 is the stress ratio that loading along it keeps free of lateral strain.
    const auto StrainAt = [&](double K) {
        // Each K gets a fresh sample on its yield surfaces and 1 percent more load at the same
        // stress ratio.
        return Model.Strain(Model.SampleAt({Pref, K * Pref}), {0.01 * Pref, 0.01 * K * Pref});
    };
    double Low = Model.ActiveStressRatio(), High = 1;
    double AtLow = StrainAt(Low).Lateral, AtHigh = StrainAt(High).Lateral;
    // A negative lateral strain means that the sample bulges and needs a higher ratio. If it still
    // bulges at High, K0 is 1; if it is squeezed even at Low, the failure ratio is the result.
    double K = AtLow > 0 ? Low : High;
    if (AtLow < 0 && AtHigh > 0)
        for (int Iteration = 0; Iteration < 60 && High - Low > 1e-9; ++Iteration) {
            // Every third step halves the interval, should the secant creep.
            K = Iteration % 3 == 2 ? (Low + High) / 2 : Low - AtLow * (High - Low) / (AtHigh - AtLow);
            // Low keeps a negative strain and High a positive one, which encloses the root and
            // keeps the secant's divisor above zero.
            const double Lateral = StrainAt(K).Lateral;
            if (std::abs(Lateral) < RoundOff * AtHigh)
                break;
            (Lateral < 0 ? Low : High) = K;
            (Lateral < 0 ? AtLow : AtHigh) = Lateral;
        }
    Test.K0 = K;
    Test.Eoed = 0.01 * Pref / StrainAt(K).Axial;
    return Test;
}

// Three decimals for small values, none from 999 up.
QString FormatCheckValue(double Value, int Decimals = 0)
{
    // Zero asks for a choice by size: 8.5 gets three decimals, 45 two and 450 one.
    if (Decimals == 0)
        Decimals = Value < 9 ? 3 : Value < 99 ? 2 : Value < 999 ? 1 : 0;
    return FormatFixed(Value, Decimals);
}

// Overload resolution prefers this to the template when there are no values, so plain text skips
// the formatting.
QString Line(const char* Text)
{
    return QLatin1Char(' ') + TranslateText(QString::fromLatin1(Text));
}

template <typename... T> QString Line(const char* Format, const T&... Values)
{
    return QLatin1Char(' ') + TranslateFormat(QString::fromLatin1(Format), Values...);
}

// Judges Eoed alone, with about 1 percent of margin: against a simulated 100, 99.5 passes, 98
// gives code 1 and 102 gives code 2. Code and message are both replaced, so a second fit does not
// keep advice from the first.
void Advise(THardeningSoilFit& Fit, double WantedEoed, const THardeningSoilTest& Test)
{
    const QString Wanted = FormatCheckValue(WantedEoed), Possible = FormatCheckValue(Test.Eoed);
    const QString K0 = FormatCheckValue(Test.K0, 3);
    QStringList Lines;
    Fit.Code = 0;
    if (WantedEoed * 1.01 < Test.Eoed) {
        Fit.Code = 1;
        Lines << Line("Compared to other model parameters Eoed = %s is too low!", Wanted)
              << Line("Simplest solution: Retain other parameters and use Eoed >= %s and K0-nc <= %s.",
                      Possible, K0)
              << Line("Other solution: Modify other model parameters.")
              << Line("Possible modifications: Reduce E50 and/or Eur.");
    } else if (WantedEoed * 0.99 > Test.Eoed) {
        Fit.Code = 2;
        const bool NoCap = Fit.StiffnessRatio <= 1.001;
        Lines << Line("Compared to other model parameters Eoed = %s is too high!", Wanted);
        if (NoCap)
            Lines << Line("Resulting values: Eoed = %s and K0-nc = %s.", Possible, K0);
        Lines << Line("Simplest solution: Retain other parameters and use Eoed <= %s and K0-nc >= %s.",
                      Possible, K0);
        if (NoCap)
            Lines << Line("Other solution: Increase E50 and/or Eur.");
        else
            Lines << Line("Other solution: Modify other model parameters.")
                  << Line("Possible modifications: Increase E50 and/or Eur.");
    }
    Fit.Message = Lines.join(QLatin1Char('\n'));
}

// Newton's method on K0nc and Eoed, from the cap parameters that Fit holds.
void FitHardeningSoilCapParameters(const THardeningSoilParameters& Parameters, THardeningSoilFit& Fit)
{
    constexpr double Step = 0.01, MaxShape = 50;
    constexpr int MaxIterations = 50;
    const double WantedEoed = Parameters.EoedPerE50 * Parameters.E50, WantedK0 = Parameters.K0nc;
    // References into Fit, so each trial leaves its values there and the next one starts from
    // them.
    double& Shape = Fit.ShapeFactor;
    double& Ratio = Fit.StiffnessRatio;

    TCalibration Calibration{};
    const auto Simulate = [&] {
        Shape = std::max(Shape, 0.01);
        Ratio = std::max(Ratio, 1.0);
        Calibration = Calibrate(Parameters, Shape, Ratio);
        return SimulateOedometerTest(Parameters, Shape, Ratio, Calibration);
    };
    THardeningSoilTest Test = Simulate();
    for (int Iteration = 1; Iteration <= MaxIterations; ++Iteration) {
        // The slopes reuse the calibration of the current point, which saves the triaxial tests
        // but makes them approximate.
        const auto ByShape = SimulateOedometerTest(Parameters, Shape + Step, Ratio, Calibration);
        const double KPerShape = (ByShape.K0 - Test.K0) / Step;
        double ShapeStep = 0;
        // With the initial stiffness at its bound, the ratio is spent on matching E50. Only the
        // shape factor is left, and it is used for K0, while Eoed comes out as it may. A zero
        // slope, as without a cap, ends the search.
        if (Test.Limited) {
            if (KPerShape == 0)
                break;
            ShapeStep = (WantedK0 - Test.K0) / KPerShape;
        } else {
            const auto ByRatio = SimulateOedometerTest(Parameters, Shape, Ratio - Step, Calibration);
            const double EPerShape = (ByShape.Eoed - Test.Eoed) / Step;
            const double EPerRatio = (ByRatio.Eoed - Test.Eoed) / -Step;
            const double KPerRatio = (ByRatio.K0 - Test.K0) / -Step;
            // Cramer's rule for two linear equations, one for the error in Eoed and one for that
            // in K0. A zero determinant gives no direction, so the last test stands.
            double Determinant = EPerShape * KPerRatio - EPerRatio * KPerShape;
            if (Determinant == 0)
                break;
            // Shorter steps where the model is close to its limit, and when the iteration takes long.
            const bool IsClose = Calibration.EurPerEi * 1.9 < 2 - Parameters.Rf;
            // A larger determinant shortens both steps alike, up to eight times. For Rf = 0.9 the
            // model counts as close below 1.1 / 1.9 = 0.58, the bound being 0.55.
            Determinant *= (IsClose ? 2 : 1) * (Iteration > 20 ? 4 : Iteration > 10 ? 2 : 1);
            const double E = WantedEoed - Test.Eoed, K = WantedK0 - Test.K0;
            ShapeStep = (E * KPerRatio - K * EPerRatio) / Determinant;
            double RatioStep = (K * EPerShape - E * KPerShape) / Determinant;
            // Goes at most half of the way down to 1 at once, from 5 to 3 for example.
            if (Ratio > 1.1)
                RatioStep = std::max(RatioStep, -(Ratio - 1) / 2);
            Ratio = std::max(Ratio + RatioStep, 1.0);
        }
        // At most halves the shape factor, which keeps it positive.
        Shape = std::min(Shape + std::max(ShapeStep, -Shape / 2), MaxShape);
        Test = Simulate();
        if ((Test.Limited || std::abs(Test.Eoed / WantedEoed - 1) < 0.001) &&
            std::abs(Test.K0 / WantedK0 - 1) < 1e-4)
            break;
    }
    Fit.Gi0 = Test.Ei / (2 + 2 * Parameters.Nu);
    Fit.EoedPerE50 = Test.Eoed / Parameters.E50;
    Fit.K0nc = Test.K0;
    Advise(Fit, WantedEoed, Test);
}

THardeningSoilFit Check(THardeningSoilParameters Parameters)
{
    const double Sin = std::sin(Parameters.Phi * std::numbers::pi / 180);
    const double E50 = Parameters.E50, Eur = Parameters.Eur, Eoed = Parameters.EoedPerE50 * E50;
    if (Parameters.K0nc < 0)
        Parameters.K0nc = 1 - Sin;
    const double LowestK0 = (1 - Sin) / (1 + Sin);

    THardeningSoilFit Fit;
    Fit.Gi0 = E50 / (2 + 2 * Parameters.Nu);
    Fit.K0nc = Parameters.K0nc;
    QStringList Problems;
    // The messages add up, but Code keeps the last limit that failed. The factors are slightly
    // loosened so that a value right on a limit passes: E50 = 30 with Eur = 60 compares 59.97 with
    // 60.
    const auto Require = [&](bool Fails, int Code, const QString& Text) {
        if (Fails) {
            Fit.Code = Code;
            Problems << Text;
        }
    };
    Require(E50 * 1.999 > Eur, -1, Line("Use E50 < Eur/2!"));
    Require(E50 * 20.01 < Eur, -2, Line("Use Eur < 20*E50!"));
    Require(E50 * 3.001 < Eoed, -3, Line("Use Eoed < 3*E50!"));
    Require(E50 * 0.0999 > Eoed, -4, Line("Use Eoed > 0.1*E50!"));
    Require(LowestK0 > Parameters.K0nc, -5, Line("Use K0-nc > %s!", FormatCheckValue(LowestK0, 3)));
    Require(Parameters.K0nc > 0.9999, -6, Line("Use K0-nc < 1!"));
    Fit.Message = Problems.join(QLatin1Char('\n'));
    // The cap parameters in Fit are still their defaults here, as no fit has run.
    if (!Problems.isEmpty())
        return Fit;

    FitHardeningSoilCapParameters(Parameters, Fit);
    if (!Fit.Passed()) {
        // Ordinary sands need a start closer to a soft cap.
        Fit.StiffnessRatio = 1.5;
        // Only the ratio was set back; the shape factor goes on from where the first attempt left
        // it.
        FitHardeningSoilCapParameters(Parameters, Fit);
    }
    // Within 0.1 percent the input itself is returned, so the tolerance of the search does not
    // show as a changed value.
    if (std::abs(Fit.EoedPerE50 / Parameters.EoedPerE50 - 1) < 0.001)
        Fit.EoedPerE50 = Parameters.EoedPerE50;
    if (std::abs(Fit.K0nc / Parameters.K0nc - 1) < 0.001)
        Fit.K0nc = Parameters.K0nc;

    // Impossible input ends in values that are no numbers, and those compare as if all were well.
    if (!std::isfinite(Fit.ShapeFactor + Fit.StiffnessRatio + Fit.Gi0 + Fit.EoedPerE50 + Fit.K0nc)) {
        // This also drops any message, so Passed is false through the code alone.
        Fit = {};
        Fit.Gi0 = E50 / (2 + 2 * Parameters.Nu);
        Fit.K0nc = Parameters.K0nc;
        Fit.Code = 3;
    }
    return Fit;
}
} // namespace

THardeningSoilFit CheckHardeningSoilParameters(const THardeningSoilParameters& Parameters)
{
    constexpr std::size_t MaxRemembered = 1000;
    // By their bits, since values that are no numbers have no order.
    using TKey = std::array<std::uint64_t, sizeof(THardeningSoilParameters) / sizeof(double)>;
    // Held during the whole of Check, so other threads wait. Check must not call back into this
    // function, as the mutex is not recursive.
    static std::mutex Guard; // tasks load materials too
    static std::map<TKey, THardeningSoilFit> Remembered;
    const std::scoped_lock Lock(Guard);
    // Relies on the structure holding nothing but doubles, nine of them; padding would bring
    // undefined bits into the key.
    const auto Key = std::bit_cast<TKey>(Parameters);
    if (const auto Known = Remembered.find(Key); Known != Remembered.end())
        return Known->second;
    // Callers hold copies, so emptying the map leaves their results intact.
    if (Remembered.size() >= MaxRemembered)
        Remembered.clear();
    return Remembered.emplace(Key, Check(Parameters)).first->second;
}

THardeningSoilTest SimulateHardeningSoil(const THardeningSoilParameters& Parameters, double ShapeFactor,
                                         double& StiffnessRatio)
{
    // Must come first, as it may change StiffnessRatio, which the next line reads. Neither the
    // limits nor the cache apply on this path.
    const TCalibration Calibration = Calibrate(Parameters, ShapeFactor, StiffnessRatio);
    return SimulateOedometerTest(Parameters, ShapeFactor, StiffnessRatio, Calibration);
}
