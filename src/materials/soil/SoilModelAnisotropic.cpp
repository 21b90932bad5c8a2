/*
 * Keeps the paired strength, strain and stiffness parameters of the NGI-ADP model in step and
 * checks whether they describe a usable material. Validation turns the parameters into ratios to
 * the active strength and fits an ellipse of plastic failure strain over the loading direction.
 * Simple limits are tested first; only if validation may continue is the ellipse tested for
 * consistent curves. If that test fails, a search over simple shear strains looks for a value to
 * recommend.
 */
#include "core/text/Translate.h"
#include "materials/soil/SoilStrategies.h"

#include <cmath>
#include <numbers>

// Undrained clays whose strength depends on the direction of loading (NGI-ADP).

void TMatSoilAnisotropicShearStrengthStategy::SetModelDefaults()
{
    // The general defaults come first, so that the three values below replace them where both set
    // one.
    TMatSoilStrategy::SetModelDefaults();
    SetValue(ppSuCTX, 0.99);
    SetValue(ppTau0, 0.7);
    SetValue(ppNu, 0.3);
}

void TMatSoilAnisotropicShearStrengthStategy::UpdateParameters(TMatPropKind Trigger)
{
    const bool Initialize = Trigger == ppInitialize;
    SetEditable(ppSuCTX, false);

    // Two names for the same strength: the first follows the second when that was read or entered.
    const auto Mirror = [&](TMatPropKind Strength, TMatPropKind Cohesion) {
        if (Initialize || Trigger == Cohesion)
            SetValue(Strength, Value(Cohesion));
        else
            SetValue(Cohesion, Value(Strength));
    };
    Mirror(ppSuARef, ppCRef);
    Mirror(ppDSu, ppCIncr);

    // Fills in a passive ratio that is still zero, taking simple shear as the average of active
    // (1) and passive: 0.75 gives 2 * 0.75 - 1 = 0.5. An entered ratio is not overwritten. The
    // next step is the inverse, 0.5 giving 0.75.
    if (Trigger == ppSuDSS && Value(ppSuP) == 0)
        SetValue(ppSuP, 2 * Value(ppSuDSS) - 1);
    if (Trigger == ppSuP && Value(ppSuDSS) == 0)
        SetValue(ppSuDSS, (Value(ppSuP) + 1) / 2);

    // Shear strains are one and a half times the axial ones of triaxial tests.
    const auto FollowStrain = [&](TMatPropKind Shear, TMatPropKind Axial) {
        if (Initialize || Trigger == Axial)
            SetValue(Shear, 1.5 * Value(Axial));
        else if (Trigger == Shear)
            SetValue(Axial, Value(Shear) / 1.5);
    };
    FollowStrain(ppGammafA, ppEps1fCTX);
    FollowStrain(ppGammafP, ppEps1fETX);

    // ppGurSu is a ratio, so a strength of 50 and a ratio of 700 give a stiffness of 35000. The
    // increments use the same ratio, which keeps stiffness over strength constant with depth.
    if (Trigger == ppGurSu || Trigger == ppSuARef)
        SetValue(ppGRef, Value(ppSuARef) * Value(ppGurSu));
    if (Trigger == ppGurSu || Trigger == ppDSu)
        SetValue(ppGIncr, Value(ppDSu) * Value(ppGurSu));
    UpdateUndrainedParameters(Trigger);
}

namespace {
// About 0.866, the sine of 60 and the cosine of 30 degrees; doubled, it is the root of 3.
constexpr double HalfSqrt3 = std::numbers::sqrt3 / 2;

// The argument must lie in [-1, 1], otherwise acos gives NaN. The result runs from 0.75 for -1
// (180 / 6 = 30 degrees) to 1 for 1.
double CosSquaredOfSixth(double Cosine)
{
    const double Cos = std::cos(std::acos(Cosine) / 6);
    return Cos * Cos;
}

// Strengths and mobilisation are ratios to the active strength; strains are no percentages.
struct TStrengths
{
    double G, TriaxialCompression, Shear, Passive, Tau0, CompressionStrain, ShearStrain, ExtensionStrain, A2;

    // Mean plus shift is the active strength 1, mean minus shift the passive one: a passive ratio
    // of 0.5 gives 0.75 and 0.25.
    double Mean() const { return (1 + Passive) / 2; }
    double Shift() const { return (1 - Passive) / 2; }
};

// The plastic failure strain as a function of the loading direction: an ellipse through the strains of
// compression, simple shear and extension.
class TFailureCurve
{
public:
    // Keeps a reference to the strengths, so they must outlive the curve.
    explicit TFailureCurve(const TStrengths& S) : FS(S)
    {
        const double K = HalfSqrt3 * S.Mean() / (S.TriaxialCompression - S.Shift());
        // Substituting K reduces this to TriaxialCompression - 1 + Passive, so 0.99 and 0.5 give
        // an extension strength of 0.49.
        const double Extension = HalfSqrt3 / K * S.Mean() - S.Shift();
        // Beyond 1 the arccosine does not exist, and X = -1 marks that for Validate. A triaxial
        // ratio of 1 gives K = 0.866, X = 1 and CE = 0.75.
        X = std::abs(K) <= 1 ? (1 - std::cos(6 * std::acos(K))) / 2 : -1;
        CE = CosSquaredOfSixth(1 - 2 * X);
        // Subtracts the elastic part from the axial failure strain and converts the rest to shear
        // strain. With K = 0.866 the factor is 1.5: for a strain of 0.01, G = 500, a strength of 1
        // and Tau0 = 0.7, this is 1.5 * (0.01 - 0.0004) = 0.0144.
        Compressed =
            2 * HalfSqrt3 * K * (S.CompressionStrain - 2.0 / 3 * (S.TriaxialCompression - S.Tau0) / S.G);
        Extended = 2 * HalfSqrt3 * K * (S.ExtensionStrain - 2.0 / 3 * (Extension + S.Tau0) / S.G);
        SetSheared(S.ShearStrain - S.Shear / S.G);
    }

    void SetSheared(double Strain)
    {
        Sheared = Strain;
        FMiddle = (Extended + Compressed) / 2;
        FHalfRange = (Extended - Compressed) / 2;
        FProduct = Extended * Compressed;
        // Chosen so that Strain(0, FWidth) returns Sheared. Compressed 0.01, Extended 0.04 and
        // Sheared 0.02 give 0.02 * 0.025 / 0.02 = 0.025. The product has to be positive for the
        // root.
        FWidth = Sheared * FMiddle / std::sqrt(FProduct);
    }

    // Whether stress-strain curves are consistent in every direction.
    bool IsConsistent() const;

    double X, CE;
    double Compressed, Sheared, Extended;

private:
    // Distance from the origin to an ellipse whose centre lies at -FHalfRange on the compression
    // axis, with half-axes FMiddle and Width. Direction is a cosine: 1 gives Compressed and -1
    // gives Extended for any nonzero width, while 0 depends on the width.
    double Strain(double Direction, double Width) const
    {
        const double D2 = Direction * Direction, W2 = Width * Width;
        return (FMiddle * Width * std::sqrt(FProduct + D2 * (W2 - FProduct)) - W2 * FHalfRange * Direction) /
               (FMiddle * FMiddle - D2 * (FMiddle * FMiddle - W2));
    }
    double DirectionOf(double S1, double S2, double S3, double Shear) const;

    const TStrengths& FS;
    double FMiddle, FHalfRange, FProduct, FWidth;
};

double TFailureCurve::DirectionOf(double S1, double S2, double S3, double Shear) const
{
    const double J2 = -(S1 * S2 + S1 * S3 + S2 * S3) + Shear * Shear;
    // No deviatoric stress has no direction, and the divisions below need a positive J2.
    if (J2 <= 0)
        return 0;
    const double J3 = S1 * S2 * S3 - S3 * Shear * S3 * Shear;
    // Rounding can push the ratio just above 1, which could take the argument of the arccosine
    // outside its range.
    const double R = std::min(6.75 * J3 * J3 / (J2 * J2 * J2), 1.0);
    const double U = CosSquaredOfSixth(1 - 2 * FS.A2 * (1 - R));
    // Clamped because Strain and the root of 1 - D * D in IsConsistent need a cosine.
    return std::clamp(HalfSqrt3 / std::sqrt(U) * S1 / std::sqrt(J2), -1.0, 1.0);
}

bool TFailureCurve::IsConsistent() const
{
    // Two strains are too far apart when one is below the other times sin 60.
    const auto Differ = [](double A, double B) { return HalfSqrt3 * A > B || HalfSqrt3 * B > A; };
    // First the shape: near both ends the strain may not depart too far from the end value, nor
    // move away from it on the side opposite to Sheared. Sheared must also lie between half the
    // smaller and twice the larger end strain.
    const double NearExtension = Strain(-0.5, FWidth), NearCompression = Strain(0.5, FWidth);
    if (Differ(Extended, Strain(-HalfSqrt3, FWidth)) || Differ(Compressed, Strain(HalfSqrt3, FWidth)) ||
        (NearExtension > Extended && Extended > Sheared) ||
        (NearExtension < Extended && Extended < Sheared) ||
        (NearCompression > Compressed && Compressed > Sheared) ||
        (NearCompression < Compressed && Compressed < Sheared) ||
        2 * std::max(Compressed, Extended) < Sheared || std::min(Compressed, Extended) / 2 > Sheared)
        return false;

    // The direction that DirectionOf gives for stresses 1, -1 and 0 without shear: 1 for A2 = 1,
    // 0.866 for A2 = 0.
    const double Active = HalfSqrt3 / std::sqrt(CosSquaredOfSixth(1 - 2 * FS.A2));
    const double Shift = FS.Shift(), Tau = FS.Tau0, Rest = 2 * (Tau - Shift);
    // These directions are measured from the initial stress instead of from zero, which is why
    // Tau0 enters the three stress components. They add up to zero in each of the three calls.
    // With Tau0 equal to the shift, InShear is 0.
    const double InShear = DirectionOf(-2 * Rest / 3, Rest / 3, Rest / 3, FS.Mean());
    const double Third = 2 * (Tau - Shift) / 3;
    const double InCompression =
        DirectionOf(1 + Shift / 3 - 4 * Tau / 3, Shift / 3 - 1 + 2 * Tau / 3, Third, 0);
    const double InExtension =
        DirectionOf(Shift / 3 - FS.Passive - 4 * Tau / 3, FS.Passive + Shift / 3 + 2 * Tau / 3, Third, 0);
    const double AtCompression = Strain(Active, FWidth), AtExtension = Strain(-Active, FWidth);
    // Positive while the point at this strain and direction, projected on the compression axis,
    // lies strictly between the two ends of the ellipse.
    const auto Margin = [&](double Strain, double Direction) {
        const double Offset = Strain * Direction + FHalfRange;
        return FMiddle * FMiddle - Offset * Offset;
    };
    // Written as a negated comparison so that NaN fails as well. A positive margin in shear is
    // also what the root and the division below need.
    if (!(Margin(Sheared, InShear) > 0 && Margin(AtCompression, InCompression) > 0 &&
          Margin(AtExtension, InExtension) > 0))
        return false;
    // Solves the ellipse for the width that passes through Sheared at the direction InShear. The
    // curve seen from the initial stress must then agree with the original one at compression and
    // extension.
    const double Width =
        std::sqrt(1 - InShear * InShear) * Sheared * FMiddle / std::sqrt(Margin(Sheared, InShear));
    return !Differ(AtExtension, Strain(InExtension, Width)) &&
           !Differ(AtCompression, Strain(InCompression, Width));
}

// The failure strain of simple shear closest to the present one that gives a consistent curve, in percent.
std::optional<double> SuggestGammafDSS(const TStrengths& Strengths)
{
    TFailureCurve Curve(Strengths);
    // Saved before the loop, which overwrites Curve.Sheared with each candidate.
    const double Present = Curve.Sheared;
    const auto [Low, High] = std::minmax({Curve.Compressed, Present, Curve.Extended});
    // One percent of the average of the two end strains: 0.01 and 0.04 give steps of 0.00025, thus
    // 120 steps from one to the other. The limit of 400 bounds the search if the present strain is
    // far outside.
    const double Step = (Curve.Compressed + Curve.Extended) / 200;
    std::optional<double> Best;
    for (int Index = 1; Index <= 400 && Low + Index * Step <= High; ++Index) {
        const double Candidate = Low + Index * Step;
        Curve.SetSheared(Candidate);
        // The distance is compared first, so the costlier consistency test runs only for
        // candidates that would improve the result. On equal distance the lower strain stays.
        if ((!Best || std::abs(Candidate - Present) < std::abs(*Best - Present)) && Curve.IsConsistent())
            Best = Candidate;
    }
    // Adds back the elastic part that the constructor subtracted and returns to percent. Empty if
    // no candidate was consistent.
    return Best ? std::optional((Strengths.Shear / Strengths.G + *Best) * 100) : std::nullopt;
}
} // namespace

void TMatSoilAnisotropicShearStrengthStategy::Validate(TSvkMaterial::TValidation& Validation) const
{
    TMatSoilStrategy::Validate(Validation);
    CheckPoissonRatio(Validation);

    constexpr double Zero = 1e-9, HighestNu = 0.499;
    const auto V = [&](TMatPropKind Kind) { return Validation.Value(Kind); };
    // The order must match the fields of TStrengths. Failure strains are entered in percent, so
    // 1.5 becomes 0.015.
    const TStrengths S{V(ppGurSu),          V(ppSuCTX),           V(ppSuDSS),          V(ppSuP), V(ppTau0),
                       V(ppEps1fCTX) / 100, V(ppGammafDSS) / 100, V(ppEps1fETX) / 100, V(ppA2)};
    const double Nu = V(ppNu), NuU = V(ppNuU);
    const auto Check = [&](bool Fails, TMatPropKind Kind, std::initializer_list<const char*> Lines) {
        Validation.Error(Fails, TranslatedLines(Lines), Kind);
    };
    Check(S.G <= Zero, ppGurSu,
          {"Unloading shear stiffness is zero!", "Enter proper unloading shear stiffness parameter."});
    Check(V(ppSuARef) <= Zero, ppSuARef,
          {"Reference shear strength is zero!", "Enter proper reference shear strength parameter."});
    Check(S.Shear <= Zero, ppSuDSS,
          {"Relative direct shear strength is zero!",
           "Enter proper relative direct shear strength parameter."});
    // Tau0 may be negative down to minus the passive strength, so a passive ratio of 0.5 allows
    // about -0.5.
    Check(S.Tau0 < Zero - S.Passive, ppTau0, {"Tau0/suA is too small!", "Enter proper tau0/suA parameter."});
    Check(!(S.Tau0 < 1 - Zero), ppTau0, {"Tau0/suA exceeds 1!", "Enter proper tau0/suA parameter."});
    Check(S.CompressionStrain <= Zero, ppGammafA,
          {"Axial failure strain in triaxial compression is zero!",
           "Enter proper axial failure strain in triaxial compression parameter."});
    Check(S.ShearStrain <= Zero, ppGammafDSS,
          {"Shear failure strain in direct simple shear is zero!",
           "Enter proper shear failure strain in direct simple shear parameter."});
    Check(S.ExtensionStrain <= Zero, ppGammafP,
          {"Axial failure strain in triaxial extension is zero!",
           "Enter proper axial failure strain in triaxial extension parameter."});
    Validation.Error(Nu < Zero || Nu > HighestNu,
                     TranslateFormat(QStringLiteral("Poisson's ratio must be between 0 and %s."),
                                     FormatMaterialValue(HighestNu)) +
                         QLatin1Char('\n') + TranslatedLines({"Enter proper Poisson's ratio."}),
                     ppNu);
    // Applies to undrained material only. The 1e-6 lets both ratios be equal in spite of rounding;
    // 0.3 with 0.495 passes.
    Validation.Error(
        IsUndrained() && (Nu - 1e-6 > NuU || NuU > HighestNu),
        TranslateFormat(QStringLiteral("Undrained Poisson's ratio must be between Poisson's ratio and %s."),
                        FormatMaterialValue(HighestNu)) +
            QLatin1Char('\n') + TranslatedLines({"Enter proper Poisson's ratio."}),
        ppNuU);
    Check(S.G > 2000, ppGurSu,
          {"Gur/suA too high. Note that a ratio instead of a stiffness is required.",
           "Enter a Gur/suA <= 2000"});
    // Together with the next check this orders the strengths: passive at most simple shear, simple
    // shear at most active.
    Check(S.Passive > S.Shear, ppSuP, {"Use suDSS / suA >= suP / suA"});
    Check(S.Shear > 1, ppSuDSS, {"Use suDSS / suA <= 1.0"});
    Check(Value(ppGammafDSS) < Value(ppGammafA), ppGammafA, {"Use GammafA <= GammafDSS"});
    Check(Value(ppGammafP) < Value(ppGammafDSS), ppGammafP, {"Use GammafDSS <= GammafP"});

    const TFailureCurve Curve(S);
    const double Strength = HalfSqrt3 * S.Mean(), Shift = S.Shift(), RootCE = std::sqrt(Curve.CE);
    Check(Curve.X < 0, ppSuP, {"Reduce suP / suA"});
    // Tests the plastic strains. At or below zero the elastic part already uses up the failure
    // strain, and the ellipse can't be formed from them.
    Check(std::min({Curve.Compressed, Curve.Sheared, Curve.Extended}) < 1e-6, ppGammafA,
          {"Change GammafA, GammafDSS or GammafP"});
    // The initial stress must lie between the strengths of both sides. With CE = 0.75 and a
    // passive ratio of 0.5 the limits are 0.75 + 0.25 = 1 and -(0.75 - 0.25) = -0.5.
    Check(Strength / RootCE + Shift < S.Tau0, ppTau0, {"Use smaller value of tau0 / suA"});
    Check(-S.Tau0 > Strength / RootCE - Shift, ppTau0, {"Use larger value of tau0 / suA"});
    Check((Strength / Curve.CE + Shift - S.Tau0) / Curve.Compressed > S.G ||
              (Strength / RootCE - Shift + S.Tau0) / Curve.Extended > S.G || S.Shear / Curve.Sheared > S.G,
          ppGurSu, {"Use larger value of Gur / suA"});
    if (!Validation.Continues() || Curve.IsConsistent())
        return;
    // Only the simple shear strain is varied. If no value of it helps, the warning points to the
    // other strains and Tau0 instead.
    if (const auto Suggested = SuggestGammafDSS(S))
        Validation.Warning(
            true,
            TranslateFormat(QStringLiteral("Change failure strains, recommended value for gammafDSS: %s"),
                            FormatMaterialValue(*Suggested)) +
                QLatin1Char('\n') + TranslatedLines({"Do you want to change this value?"}),
            ppGammafDSS);
    else
        Validation.Warning(true,
                           TranslatedLines({"Change (Compression or Extension) strains or tau0.",
                                            "Do you want to change these values?"}),
                           ppTau0);
}
