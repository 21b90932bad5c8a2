/*
 * Checks the rules that a soil set applies to its own values: which quantity it stores, how it
 * limits input, and which values follow from others. Soil() creates a set in the fixture's list,
 * chooses the model and then enters values in display units through SetParameterValue, while
 * SetValue writes the stored quantity directly. Writing by one route and reading by the other
 * exposes the conversion. Validation reports through a callback whose result decides whether it
 * goes on.
 */
#include "materials/soil/SoilMaterial.h"

#include "materials/MaterialClient.h"
#include "materials/MaterialList.h"
#include "materials/soil/HardeningSoilCheck.h"
#include "materials/soil/SoilStrategies.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {
// Values in kN, m and day.
class SoilMaterial : public testing::Test
{
protected:
    void SetUp() override { InitOutputMaterialClient(true, true); }

    // The model is chosen before the values go in, in the order given. The set belongs to the
    // list, so the reference holds for the rest of the test.
    TMatSoil& Soil(TSoilModelValue Model, std::initializer_list<std::pair<TMatPropKind, double>> Values = {})
    {
        auto& Result = FList.CreateMaterial<TMatSoil>();
        Result.SetSoilModel(Model);
        for (const auto& [Kind, Value] : Values)
            Result.SetParameterValue(Kind, Value);
        return Result;
    }

    TSvkMaterialList FList;
};
} // namespace

TEST_F(SoilMaterial, KeepsAnglesAsSineAndVoidRatiosAsPorosity)
{
    auto& Sand = Soil(smvMohrCoulomb);
    // The stored value is the sine, so 0.5 reads back as asin(0.5) = 30 degrees. No angle has a
    // sine of 1.5; it is limited to 1, which gives 90.
    Sand.SetValue(ppPhi, 0.5);
    EXPECT_NEAR(Sand.GetParameterValue(ppPhi), 30, 1e-12);
    Sand.SetValue(ppPhi, 1.5);
    EXPECT_EQ(Sand.GetParameterValue(ppPhi), 90);
    // Porosity is e / (1 + e): 0.6 / 1.6 = 0.375. The way back, n / (1 - n), has no value at n =
    // 1; the result of 999 corresponds to a porosity held at 0.999.
    Sand.SetParameterValue(ppEinit, 0.6);
    EXPECT_NEAR(Sand.Value(ppNinit), 0.375, 1e-12);
    Sand.SetValue(ppNinit, 0.5);
    EXPECT_NEAR(Sand.GetParameterValue(ppEinit), 1, 1e-12);
    Sand.SetValue(ppNinit, 1);
    EXPECT_NEAR(Sand.GetParameterValue(ppEinit), 999, 1e-6);
    Sand.SetValue(ppNu, 0.6);
    EXPECT_EQ(Sand.Value(ppNu), 0.499);
    // Not the lowest value, which no engineer entered.
    Sand.SetValue(ppCIncr, std::nan(""));
    EXPECT_EQ(FormatMaterialValue(Sand.GetParameterValue(ppCIncr)), "N/A");
}

TEST_F(SoilMaterial, ElasticAndUndrainedValuesFollow)
{
    auto& Clay = Soil(smvMohrCoulomb, {{ppGammaUnsat, 18}, {ppNu, 0.3}, {ppERef, 30000}});
    // G = E / (2 (1 + nu)). From it follow Eoed = 2G * 0.7 / 0.4, Vs = sqrt(G g / gamma) with g =
    // 9.8, and Vp / Vs = sqrt(Eoed / G) = sqrt(3.5).
    const double G = 30000 / 2.6;
    EXPECT_NEAR(Clay.GetParameterValue(ppGRef), G, 1e-6);
    EXPECT_NEAR(Clay.GetParameterValue(ppEOed), 40384.615, 1e-3);
    EXPECT_NEAR(Clay.GetParameterValue(ppVs), 79.26, 0.005);
    EXPECT_NEAR(Clay.GetParameterValue(ppVp) / Clay.GetParameterValue(ppVs), 1.871, 0.001);

    Clay.SetDrainage(dsUndrainedA);
    // The drained bulk modulus, 25000 here. An undrained ratio of 0.495 with the same G gives
    // 1150000, so the pore water adds 1125000, or 45 K. Skempton's B is then 45 / 46.
    const double K = 2 * G * 1.3 / (3 * 0.4);
    EXPECT_NEAR(Clay.Value(ppSkemptonB), 0.97826, 1e-5);
    EXPECT_NEAR(Clay.GetParameterValue(ppKwRefN) / K, 45, 1e-6);
    EXPECT_EQ(Clay.GetParameter(ppERef)->Caption(), "E'");

    // This drainage type puts 0.495 in nu and keeps G, so E and Eoed are recomputed: E = 2G *
    // 1.495 = 34500.
    Clay.SetDrainage(dsUndrainedC);
    EXPECT_EQ(Clay.Value(ppNu), 0.495);
    EXPECT_NEAR(Clay.GetParameterValue(ppERef), 2 * G * 1.495, 1e-6);
    EXPECT_NEAR(Clay.GetParameterValue(ppEOed), 2 * G * 0.505 / 0.01, 1e-3);
    EXPECT_FALSE(Clay.IsOn(ppTensionCutOff));
    EXPECT_EQ(Clay.GetParameter(ppCRef)->Caption(), "s_u,ref#");
}

TEST_F(SoilMaterial, K0FollowsStrengthOrStressHistory)
{
    auto& Sand = Soil(smvMohrCoulomb, {{ppPhi, 30}});
    EXPECT_NEAR(Sand.GetParameterValue(ppK0Primary), 0.5, 1e-12);
    EXPECT_EQ(Sand.GetParameter(ppK0Primary)->Caption(), "K_0,x#");
    EXPECT_FALSE(Sand.GetParameter(ppOCR)->Visible());

    auto& Dense = Soil(smvHardeningSoil, {{ppPhi, 30}, {ppOCR, 2}});
    // An OCR of 2 gives 0.5 * 2 less an elastic unloading part of 0.25, which is 0.2 / (1 - 0.2)
    // times OCR - 1.
    EXPECT_NEAR(Dense.Value(ppK0Secondary), 0.75, 1e-12);
    // With a pre-overburden pressure K0 varies with the stress level, so no single number applies:
    // the set holds a marker, hides the row and exports -1.
    Dense.SetParameterValue(ppPOP, 10);
    EXPECT_EQ(Dense.Value(ppK0Primary), TMatSoil::NoK0);
    EXPECT_FALSE(Dense.GetParameter(ppK0Primary)->Visible());
    EXPECT_EQ(Dense.SaveToArrayOfDoubles(101, {})[100], -1);
}

TEST_F(SoilMaterial, KnowsWhetherK0IsTheDefault)
{
    auto& Sand = Soil(smvMohrCoulomb, {{ppPhi, 30}});
    EXPECT_TRUE(Sand.Strategy()->ParametersAreDefaults(ppK0CalculationType));
    Sand.SetValue(ppK0CalculationType, kctManual);
    Sand.SetValue(ppK0PrimaryIsK0Secondary, false);
    Sand.SetValue(ppK0Secondary, 0.8);
    EXPECT_FALSE(Sand.Strategy()->ParametersAreDefaults(ppK0CalculationType));
}

TEST_F(SoilMaterial, ShowsTheSameAfterAChangeOfModelAsANewSet)
{
    constexpr TSoilModelValue Models[] = {smvLinearElastic,   smvHardeningSoil, smvJointedRock,
                                          smvModifiedCamClay, smvHoekBrown,     smvAnisotropicShearStrength,
                                          smvUserDefined};
    for (const TSoilModelValue From : Models)
        for (const TSoilModelValue To : Models) {
            // A set made directly in the target model is the reference; it has to stay in place
            // while the next one is added.
            const TMatSoil& New = Soil(To, {});
            TMatSoil& Changed = Soil(From, {});
            Changed.SetSoilModel(To);
            const auto Same = [](const TMatProperty& A, const TMatProperty& B) {
                return A.Description() == B.Description() && A.Caption() == B.Caption() &&
                       A.Visible() == B.Visible() && A.Editable() == B.Editable();
            };
            // Properties are compared in pairs, so their order counts too. Both iterators must
            // reach their ends, or a surplus property on one side would go unnoticed.
            const auto [Expected, Other] =
                std::ranges::mismatch(New.Properties(), Changed.Properties(), Same);
            EXPECT_TRUE(Expected == New.Properties().end() && Other == Changed.Properties().end())
                << From << " to " << To << ": "
                << (Other == Changed.Properties().end() ? "" : qPrintable(Other->Description()));
        }
}

TEST_F(SoilMaterial, UserDefinedFlowDataHaveNoDefaults)
{
    auto& Sand = Soil(smvMohrCoulomb, {});
    Sand.SetValue(ppDataSetFlow, fdsUserDefined);
    EXPECT_TRUE(Sand.Strategy()->ParametersAreDefaults(ppSetToDefaultsFlow));
}

TEST_F(SoilMaterial, NewSetsPassThroughTheConfigurersInOrder)
{
    for (const char* Letter : {"a", "b"})
        GetMaterialClient().AddConfigurer(
            [=](TSvkMaterial& Material) { Material.SetIdentification(Material.Identification() + Letter); });
    EXPECT_EQ(Soil(smvMohrCoulomb).Identification(), "<NoName>ab");
    // Replaces the client, so the two configurers do not rename sets in later tests that lack this
    // SetUp.
    InitOutputMaterialClient(true, true);
}

TEST_F(SoilMaterial, HardeningSoilCapReproducesK0AndEoed)
{
    const struct
    {
        double EoedPerE50, K0nc, Power, Phi, EurPerE50;
    } Sands[] = {{1, 0.5, 0.5, 30, 3}, {0.8, 0.577, 1, 25, 3}, {1, 0.36, 0, 40, 3}, {0.5, 0.577, 1, 25, 3}};
    for (const auto& [EoedPerE50, K0nc, Power, Phi, EurPerE50] : Sands) {
        const THardeningSoilParameters Parameters{.EoedPerE50 = EoedPerE50,
                                                  .K0nc = K0nc,
                                                  .Power = Power,
                                                  .Phi = Phi,
                                                  .Eur = 30000 * EurPerE50,
                                                  .E50 = 30000};
        const THardeningSoilFit Fit = CheckHardeningSoilParameters(Parameters);
        ASSERT_TRUE(Fit.Passed()) << Fit.Message.toStdString();
        double Ratio = Fit.StiffnessRatio;
        // Feeding the fitted cap into a simulated test must return the K0 and Eoed that the fit
        // was asked for.
        const THardeningSoilTest Test = SimulateHardeningSoil(Parameters, Fit.ShapeFactor, Ratio);
        EXPECT_NEAR(Test.K0 / K0nc, 1, 1e-4);
        EXPECT_NEAR(Test.Eoed / (30000 * EoedPerE50), 1, 1e-3);
    }
    const auto& Dense =
        Soil(smvHardeningSoil, {{ppPhi, 30}, {ppE50Ref, 30000}, {ppEOedRef, 30000}, {ppEUrRef, 90000}});
    EXPECT_NEAR(Dense.Value(ppM), 1.028, 0.001);
    EXPECT_NEAR(Dense.Value(ppKFac), 1.624, 0.001);

    TUnitConverter Feet = DefaultMaterialUnits();
    Feet.SetProjectUnit(unLength, "ft");
    Feet.SetProjectUnit(unForce, "lbf");
    FList.CopyPresentationUnitsFrom(Feet);
    auto& Same = Soil(smvHardeningSoil);
    // Stored values are copied, not display values, so both fits start from identical input and
    // must agree exactly.
    for (const TMatPropKind Kind : {ppPhi, ppE50Ref, ppEOedRef, ppEUrRef})
        Same.SetValue(Kind, Dense.Value(Kind));
    EXPECT_EQ(Same.Value(ppM), Dense.Value(ppM)) << "It depends on the display units.";
}

TEST_F(SoilMaterial, HardeningSoilCheckNamesWhatIsImpossible)
{
    // E50 is 20000 in these cases, so Eur = 30000 fails because 20000 is not below 15000. The
    // bound 0.217 is (1 - sin 40) / (1 + sin 40). When two limits are broken, the messages are
    // joined by a line break and the code is that of the K0nc limit.
    const struct
    {
        double Eur, K0nc, Phi;
        int Code;
        const char* Message;
    } Cases[] = {{30000, 0.5, 30, -1, " Use E50 < Eur/2!"},
                 {60000, 0.2, 40, -5, " Use K0-nc > 0.217!"},
                 {60000, 1, 30, -6, " Use K0-nc < 1!"},
                 {30000, 1, 30, -6, " Use E50 < Eur/2!\n Use K0-nc < 1!"}};
    for (const auto& [Eur, K0nc, Phi, Code, Message] : Cases) {
        const auto Fit = CheckHardeningSoilParameters({.K0nc = K0nc, .Phi = Phi, .Eur = Eur, .E50 = 20000});
        EXPECT_EQ(Fit.Code, Code);
        EXPECT_EQ(Fit.Message, Message);
    }
    // Nothing to compute with is a failed fit, not a passed one.
    for (const double Phi : {0.0, std::nan("")})
        EXPECT_FALSE(
            CheckHardeningSoilParameters({.K0nc = 0.99, .Phi = Phi, .Eur = 60000, .E50 = 20000}).Passed());
}

TEST_F(SoilMaterial, CompressionModelsRelateMAndK0nc)
{
    // The arguments match the clay below: 5 is lambda / kappa = 0.05 / 0.01, and 1.5886 is the M
    // that belongs to K0nc = 0.5.
    EXPECT_NEAR(K0ncFromM(0.15, 1.5886, 5, 1), 0.5, 1e-4);
    // The coefficients run from the constant term upwards. A triple root is the degenerate case,
    // with a discriminant of zero.
    EXPECT_EQ(SolveCubicForK0nc(-8, 12, -6, 1), 2); // (x - 2)^3

    auto& SoftClay = Soil(smvSoftSoil, {{ppLambdaModified, 0.05}, {ppKappaModified, 0.01}, {ppPhi, 30}});
    EXPECT_NEAR(SoftClay.Value(ppK0Nc), 0.5, 1e-9);
    EXPECT_NEAR(SoftClay.Value(ppM), 1.5886, 1e-4);
    // A slope below that of the critical state is not possible: K0nc gives way.
    SoftClay.SetValue(ppK0Nc, 0.95);
    // 1.2 is the critical state slope 6 sin(30) / (3 - sin(30)) = 3 / 2.5. M is held there and
    // K0nc is recomputed from it.
    EXPECT_NEAR(SoftClay.Value(ppM), 1.2, 1e-9);
    EXPECT_LT(SoftClay.Value(ppK0Nc), 0.95);

    // Without a swelling index no slope follows from K0nc, which stays as it is stored.
    for (const TSoilModelValue Model : {smvSoftSoil, smvSoftSoilCreep}) {
        auto& Unfinished = Soil(Model, {{ppLambdaModified, 0.05}, {ppPhi, 30}, {ppKappaModified, 0}});
        Unfinished.SetValue(ppK0Nc, 0.6);
        EXPECT_EQ(Unfinished.Value(ppK0Nc), 0.6);
    }
}

TEST_F(SoilMaterial, JointedRockShowsItsPlanes)
{
    auto& Rock = Soil(smvJointedRock);
    // A new set has one plane, so the second is hidden; the plain strength is hidden too, because
    // the planes have their own rows.
    EXPECT_FALSE(Rock.GetParameter(ppCRef, 2)->Visible());
    EXPECT_FALSE(Rock.GetParameter(ppCRef)->Visible());
    EXPECT_EQ(Rock.GetIntrinsicPropertyByName(QStringLiteral("alpha22")), Rock.GetParameter(ppAlpha2, 2));
    Rock.SetValue(ppNumberOfPlanesIndex, ipnp2);
    EXPECT_TRUE(Rock.GetParameter(ppAlpha2, 2)->Visible());
    EXPECT_FALSE(Rock.GetParameter(ppAlpha2, 3)->Visible());
    EXPECT_FALSE(Rock.SupportsDrainage(dsUndrainedA));
    // A number from a damaged file.
    Rock.SetValue(ppNumberOfPlanes, std::nan(""));
    EXPECT_EQ(Rock.Choice(ppNumberOfPlanesIndex), ipnp1);

    // The plain strength is that of the first plane, also right after a change.
    Rock.SetValue(ppTensionCutOff1, false);
    EXPECT_EQ(Rock.Value(ppTension), TMatSoil::NoTensionLimit);
}

TEST_F(SoilMaterial, PartialFactorsApplyToTheirGroup)
{
    auto& Sand = Soil(smvMohrCoulomb, {{ppERef, 30}, {ppPhi, 45}});
    // A factor divides the value, 30 / 2 = 15, and is shared by the stiffnesses. Entering a value
    // instead sets the factor: 30 / 10 = 3, which Eoed then reports as well.
    Sand.SetLoadCaseFactor(ppERef, 1, 2);
    EXPECT_NEAR(Sand.GetLoadCaseParameterValue(ppERef, 1), 15, 1e-12);
    EXPECT_EQ(Sand.LoadCaseFactor(ppGRef, 1), 2);
    Sand.SetLoadCaseValue(ppERef, 1, 10);
    EXPECT_NEAR(*Sand.LoadCaseFactor(ppEOed, 1), 3, 1e-12);
    // For an angle the factor divides the tangent: tan(45) / 1.25 = 0.8, about 38.7 degrees, not
    // 45 / 1.25 = 36.
    Sand.SetLoadCaseFactor(ppPhi, 0, 1.25);
    EXPECT_NEAR(Sand.GetLoadCaseParameterValue(ppPhi, 0), std::atan(0.8) * 180 / M_PI, 1e-9);
    EXPECT_EQ(Sand.LoadCaseFactor(ppNu, 0), std::nullopt);
    EXPECT_NEAR(Sand.GetParameterValue(ppERef), 30, 1e-12);
}

TEST_F(SoilMaterial, ValidationStopsOnRequest)
{
    auto& Sand = Soil(smvMohrCoulomb, {{ppGammaUnsat, 20}, {ppGammaSat, 18}, {ppPhi, 20}, {ppPsi, 25}});
    std::vector<TMatPropKind> Found;
    // A false from the callback ends the run. ERef was not entered and is reported second, so the
    // dilatancy angle of 25 above a friction angle of 20 is not recorded.
    EXPECT_FALSE(Sand.Validate([&](const auto& Event) {
        Found.push_back(Event.Parameter);
        return Event.Parameter != ppERef;
    }));
    EXPECT_EQ(Found, (std::vector{ppGammaSat, ppERef}));
}

TEST_F(SoilMaterial, AnisotropicStrengthChecksItsFailureStrains)
{
    // Stops at the first event, so Text holds that finding, or stays empty when there is none.
    const auto FirstFinding = [](const TMatSoil& Clay) {
        QString Text;
        Clay.Validate([&](const auto& Event) {
            Text = Event.Text;
            return false;
        });
        return Text;
    };
    auto& Clay = Soil(smvAnisotropicShearStrength, {{ppGurSu, 400},
                                                    {ppSuARef, 30},
                                                    {ppSuDSS, 0.7},
                                                    {ppSuP, 0.5},
                                                    {ppGammafA, 1.5},
                                                    {ppGammafDSS, 3},
                                                    {ppGammafP, 5}});
    // Derived from the entered ratios: G = 400 * 30 = 12000, and the axial strain is the shear
    // strain divided by 1.5.
    EXPECT_NEAR(Clay.GetParameterValue(ppCRef), 30, 1e-12);
    EXPECT_NEAR(Clay.GetParameterValue(ppGRef), 12000, 1e-9);
    EXPECT_NEAR(Clay.GetParameterValue(ppEps1fCTX), 1, 1e-12);
    EXPECT_EQ(FirstFinding(Clay), "");

    // A strain of simple shear close to that of compression bends the curve back.
    Clay.SetParameterValue(ppGammafDSS, 1.6);
    const QString Advice = FirstFinding(Clay);
    ASSERT_TRUE(Advice.startsWith("Change failure strains, recommended value for gammafDSS: "))
        << Advice.toStdString();
    // The last word of the first line is the recommended strain; going 0.01 above it leaves room
    // for rounding in the text.
    Clay.SetParameterValue(
        ppGammafDSS, Advice.section(QLatin1Char('\n'), 0, 0).section(QLatin1Char(' '), -1).toDouble() + 0.01);
    EXPECT_EQ(FirstFinding(Clay), "");

    Clay.SetParameterValue(ppGurSu, 2001);
    EXPECT_TRUE(FirstFinding(Clay).startsWith("Gur/suA too high."));
}
