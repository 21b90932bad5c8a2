/*
 * Turns the tree of groups and rows that a controller defines for a material into one line of text
 * and compares it with the expected line, so a changed order, nesting, caption or row name shows
 * up in the failure message. One Dump finds the controller for a set and a family, and the other
 * walks its groups recursively and looks up the rows in the set. The tables of cases build their
 * lines from shared fragments, whose spaces and brackets have to fit together. The last test
 * compares the list of controllers of a set with the lookup by family.
 */
#include "matviews/definitions/TreeController.h"

#include "Sets.h"
#include "matviews/definitions/ColumnsDefinition.h"

namespace {
using Definitions = TSetsTest;
using enum TControllerFamily;

// "Group(row row) +Advanced(row)". A row that the set does not have gets a "?".
QString Dump(const TTreeDefinitionGroup& Group, const TSvkMaterial& Set)
{
    // Items are joined by single spaces, and an inner group adds its own result in brackets, so an
    // empty group would read as its caption and ().
    QStringList Items;
    for (const auto& Item : Group.Items())
        if (const TTreeDefinitionGroup* Inner = Item->AsGroup())
            Items << (Inner->IsAdvanced() ? "+" : "") + Inner->Caption() + '(' + Dump(*Inner, Set) + ')';
        else {
            const QString& Name = Item->AsProperty()->IntrinsicPropertyName();
            // None of the expected lines contains a question mark, so a definition that refers to
            // a property the set lacks fails the comparison.
            Items << (Set.GetIntrinsicPropertyByName(Name) ? Name : Name + '?');
        }
    return Items.join(' ');
}

QString Dump(const TSvkMaterial& Set, TControllerFamily Family)
{
    // Having no controller is a valid answer, as for a soil without a model, so the pointer is
    // tested before use.
    const TMaterialTreeController* Controller = TMaterialTreeControllers::GetAssociatedObjectFor(Set, Family);
    return Controller ? Dump(Controller->TreeDefinition(), Set) : "none";
}
} // namespace

// clang-format off
TEST_F(Definitions, EverySoilModelHasItsGroupsAndRows)
{
    const QString Undrained = "Undrained behaviour(UndrainedBehaviour SkemptonB nuu KwRefN)";
    // Ends in a space, because the small strain group or the advanced group follows directly.
    const QString Hardening = "Stiffness(E50ref EoedRef EurRef powerm) Alternatives(UseAlternatives Cc Cs einit) Strength(cref phi psi) ";
    // The bracket of +Advanced stays open: plain hardening soil closes it at once, while the small
    // strain variant first adds its failure criterion inside the group.
    const QString HardeningAdvanced = "+Advanced(DefaultValuesAdvanced Stiffness(nu Pref K0nc) Strength(cinc verticalref Rf TensionCutOff TensileStrength) " + Undrained;
    const QString SoftRest = "Strength(cref phi psi) +Advanced(DefaultValuesAdvanced Stiffness(nu K0nc M) " + Undrained + " Strength(TensionCutOff TensileStrength))";
    const QString SekiguchiRest = "Strength(M) +Advanced(DefaultValuesAdvanced Stiffness(nu K0nc) " + Undrained + ")";
    // One call of arg() replaces %1 wherever it occurs. For plane 2, cref%1 becomes cref2 and
    // alpha2%1 becomes alpha22, so the last digit is the plane and the one before it belongs to
    // the name.
    const QString Plane = " Plane %1(cref%1 phi%1 psi%1 alpha1%1 alpha2%1 +Advanced(TensionCutOff%1 TensileStrength%1))";
    const QString Interfaces = "Strength(InterfaceStrength Rinter RinterResidualStrength ConsiderGapClosure) Real interface thickness(Dinter)";
    QStringList User;
    // The tree defines fifty rows whether or not a model uses them, and the set must have a
    // property for each, or the dump would show question marks.
    for (int Number = 1; Number <= 50; ++Number)
        User << "User" + QString::number(Number);

    // The family is part of the case because one model has several pages. The lines leave out the
    // Material set group, which the loop puts in front.
    const std::tuple<int, TControllerFamily, QString> Cases[] = {
        {smvLinearElastic, SoilParameters, "Stiffness(Eref nu) Alternatives(Gref Eoed) Velocities(Vs Vp) +Advanced(DefaultValuesAdvanced Stiffness(Einc verticalref) " + Undrained + " Consolidation(CVRef))"},
        {smvMohrCoulomb, SoilParameters, "Stiffness(Eref nu) Alternatives(Gref Eoed) Strength(cref phi psi) Velocities(Vs Vp) +Advanced(DefaultValuesAdvanced Stiffness(Einc verticalref) Strength(cinc verticalref TensionCutOff TensileStrength) " + Undrained + " Consolidation(CVRef))"},
        {smvSoftSoil, SoilParameters, "Stiffness(lambdaModified kappaModified) Alternatives(UseAlternatives Cc Cs einit) " + SoftRest},
        {smvSoftSoilCreep, SoilParameters, "Stiffness(lambdaModified kappaModified MuModified) Alternatives(UseAlternatives Cc Cs Ca einit) " + SoftRest},
        {smvSekiguchiOhta, SoilParameters, "Stiffness(lambdaModified kappaModified) Alternatives(UseAlternatives Cc Cs einit) " + SekiguchiRest},
        {smvSekiguchiOhtaEVP, SoilParameters, "Stiffness(lambdaModified kappaModified MuModified CoefficientOfSecondaryCompression InitialVolumetricStrainRate) Alternatives(UseAlternatives Cc Cs Ca einit) " + SekiguchiRest},
        {smvHardeningSoil, SoilParameters, Hardening + HardeningAdvanced + ")"},
        {smvHSSmall, SoilParameters, Hardening + "Small strain(gamma07 G0ref) " + HardeningAdvanced + " Failure criterion(FailureCriterion))"},
        {smvModifiedCamClay, SoilParameters, "Stiffness(lambda kappa nu einit) Strength(M K0nc)"},
        {smvJointedRock, SoilParameters, "Stiffness(Eref1 nu1 Eref2 nu2 G2) Strength(NumberOfPlanesIndex" + Plane.arg(1) + Plane.arg(2) + Plane.arg(3) + ")"},
        {smvAnisotropicShearStrength, SoilParameters, "Stiffness(UnloadingShearStiffness AxialFailureStrainTriaxialCompression AxialFailureStrainTriaxialExtension ShearFailureStrainDirectSimpleShear) Strength(ReferenceShearStrength RelativeTriaxialCompressiveShearStrength verticalref IncreaseOfShearStrengthWithVerticalRef RelativePassiveStrength InitialMobilization RelativeDirectShearStrength) +Advanced(nu nuu)"},
        {smvHoekBrown, SoilParameters, "Stiffness(Eref nu) Hoek-Brown parameters(UnconfinedCompressiveStrength HoekBrownParameter GeologicalStrengthIndex DisturbanceFactor Dilatation angle(MaximumDilitationAngle MinorPrincipalStress))"},
        {smvUserDefined, SoilParameters, "User-defined model(UserDLLName UserModel) Parameters(" + User.join(' ') + ")"},
        {smvMohrCoulomb, SoilInterfaces, Interfaces},
        {smvHSSmall, SoilInterfaces, Interfaces},
        {smvModifiedCamClay, SoilInterfaces, "Interface material properties(cref phi psi)"},
        {smvSekiguchiOhtaEVP, SoilInterfaces, "Strength(cref phi psi)"},
        {smvUserDefined, SoilInterfaces, "Interface material properties(EoedRef cref phi psi UDPower UDPRef)"},
        {smvSoftSoil, SoilInitial, "K0 settings(K0Determination K0PrimaryIsK0Secondary K0Primary K0Secondary Overconsolidation(OCR POP))"},
        {smvHoekBrown, SoilFlowParameters, "Model(DataSetFlow ModelFlow UDModelFlow) Soil(LowerUpper SoilTypeFlow UsdaSoilType StaringUpperSoilType StaringLowerSoilType SoilRatioSmall SoilRatioMedium SoilRatioLarge) Model parameters(Sres Ssat Gn Ga Gl PsiK PsiS) Parameters(DefaultValuesFlow perm_primary_horizontal_axis perm_secondary_horizontal_axis perm_vertical_axis PsiUnsat einit) Change of permeability(ck)"},
    };
    for (const auto& [Model, Family, Rows] : Cases)
        EXPECT_EQ(Dump(AddSoil("Soil", Model), Family), "Material set(MaterialNumber MaterialName SoilModel DrainageType Colour) " + Rows)
            << "soil model " << Model;
    // The general page stands outside the table because its first group also has Comments, which
    // the shared beginning lacks.
    EXPECT_EQ(Dump(AddSoil("Soil"), SoilGeneral), "Material set(MaterialNumber MaterialName SoilModel DrainageType Colour Comments) General properties(gammaUnsat gammaSat) +Advanced(Void ratio(DilatancyCutOff einit emin emax) Damping(RayleighAlpha RayleighBeta))");
    EXPECT_EQ(Dump(AddSoil("No model", smvNone), SoilParameters), "none");
}

TEST_F(Definitions, EveryStructuralClassHasItsGroupsAndRows)
{
    // Begins with the bracket that closes the Material set group opened in the loop below. Classes
    // with an Elasticity row in that group put it before the bracket.
    const QString Pile = ") Properties(E w PileType PredefinedPileType Diameter Width Thickness A ";
    const QString Plate3D = ") Properties(d w IsLinear IsIsotropic IsEndBearing E1 E2 Nu12 G12 G13 G23 XYListNXXEpsilonXX XYListNYYEpsilonYY XYListQXYGammaXX XYListQXZPsiXX XYListQYZPsiYX XYListMXXKappaXX XYListMYYKappaYY XYListMXYKappaXY RayleighAlpha RayleighBeta)";
    // The pair holds a reference to the class description, from which the loop creates the set at
    // run time.
    const std::pair<const TClassInfo&, QString> Cases[] = {
        {TMatAnchor2D::StaticClass(), " Elasticity) Properties(EA Lspacing FMaxTens FMaxComp FResidualTens FResidualComp)"},
        {TMatAnchor3D::StaticClass(), " Elasticity) Properties(EA FMaxTens FMaxComp FResidualTens FResidualComp)"},
        {TMatGeoGrid::StaticClass(), " Elasticity) Properties(IsIsotropic EA1 EA2 GA Np1 Np2)"},
        {TMatPlate2D::StaticClass(), " Elasticity) Properties(IsIsotropic IsEndBearing EA EA2 EI d w nu Mp Np Np2 RayleighAlpha RayleighBeta)"},
        {TMatGroundAnchor::StaticClass(), ") Anchor properties(Elasticity EA Fmax) Grout body properties(E d Skin resistance(Ttop Tbottom))"},
        {TMatEmbeddedPile::StaticClass(), Pile + "Iyy Izz RayleighAlpha RayleighBeta) Skin resistance(SkinResistance Ttop Tbottom XYListMultiLinear Tmax) Base resistance(Fmax)"},
        {TMatSpring::StaticClass(), ") Properties(IsLinear EA XYListNu)"},
        {TMatPlate3D::StaticClass(), Plate3D},
        {TMatWall::StaticClass(), Plate3D},
        {TMatBeam::StaticClass(), ") Properties(A w IsLinear E Iyy Izz Iyz XYListNEpsilon XYListMYYKappa XYListMZZKappa RayleighAlpha RayleighBeta)"},
        {TMatEmbeddedPile2D::StaticClass(), Pile + "I Lspacing RayleighAlpha RayleighBeta) Skin resistance (linear)(Ttop Tbottom) Base resistance(Fmax) Interface stiffness factor(DefaultStiffnessFactors AxialSkinStiffnessFactor LateralSkinStiffnessFactor PileBaseStiffnessFactor)"},
    };
    for (const auto& [Class, Rows] : Cases)
        EXPECT_EQ(Dump(List->CreateMaterial(Class), NonSoil), "Material set(MaterialNumber MaterialName Comments Colour" + Rows)
            << qPrintable(Class.Name());
}
// clang-format on

TEST_F(Definitions, AnExtendedModelReplacesItsBaseInTheListButAPileRowKeepsBoth)
{
    QStringList Pages;
    const TMatSoil& Creep = AddSoil("Peat", smvSoftSoilCreep);
    for (const auto* Controller : TMaterialTreeControllers::GetAssociatedObjectListFor(Creep))
        Pages << Controller->RootCaption();
    // There is one page for parameters: that of the creep model takes the place of the soft soil
    // page instead of standing beside it.
    EXPECT_EQ(Pages, QStringList({"General", "Parameters", "Interfaces", "Initial", "Flow parameters"}));
    // Pointers are compared, so the list and the lookup by family must lead to the same object,
    // not merely an equal one.
    EXPECT_EQ(TMaterialTreeControllers::GetAssociatedObjectListFor(Creep)[1],
              TMaterialTreeControllers::GetAssociatedObjectFor(Creep, SoilParameters));
    // Nothing is replaced for a pile row, which therefore has two controllers.
    EXPECT_EQ(TMaterialTreeControllers::GetAssociatedObjectListFor(Add<TMatEmbeddedPile2D>("Row")).size(),
              2u);
}
