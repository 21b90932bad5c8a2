/*
 * Declares as constant data which groups and rows the pages of a soil set show, and in which
 * order. A layout is keyed by page family and soil model, where smvNone stands for any soil. A
 * layout with a base holds only its additions, which the tree controllers apply on top of the
 * base's rows. The list is built once and its order matters: a base has to come before the layouts
 * that extend it, and the controllers are created and listed in this same order.
 */
#include "materials/soil/SoilMaterial.h"
#include "matviews/definitions/TreeLayout.h"

namespace {
// Without a model the page fits every soil, even one that has no strategy, so a family with just
// this layout needs no other.
TTreeLayout Page(TControllerFamily Family, TLayoutRows Rows)
{
    return {Family, &TMatSoil::StaticClass(), smvNone, smvNone, std::move(Rows)};
}

// Base names the model whose layout in this same family is applied first, after which Rows extend
// it. With smvNone, Rows are the whole page below the header.
TTreeLayout Parameters(TSoilModelValue Model, TLayoutRows Rows, TSoilModelValue Base = smvNone)
{
    return {TControllerFamily::SoilParameters, &TMatSoil::StaticClass(), Model, Base, std::move(Rows)};
}

// There is no base here, so a model's own interface page has to list all of its rows.
// GetAssociatedObjectFor falls back to the smvNone page for a model when neither it nor its base
// model has a page.
TTreeLayout Interfaces(TSoilModelValue Model, TLayoutRows Rows)
{
    return {TControllerFamily::SoilInterfaces, &TMatSoil::StaticClass(), Model, smvNone, std::move(Rows)};
}

// clang-format off
TLayoutRow Plane(const QString& Caption, int Number, TMatPropKind TensionCutOff)
{
    // Number becomes part of the property names, so the planes can share the same kinds: for plane
    // 2, ppTension is looked up with a trailing 2. The cut-off has a separate kind for each plane
    // and is therefore passed in and used without a number.
    return Group(Caption, {{ppCRef, Number}, {ppPhi, Number}, {ppPsi, Number}, {ppAlpha, Number}, {ppAlpha2, Number},
                           Advanced({TensionCutOff, {ppTension, Number}})});
}

TLayoutRows UserParameters()
{
    TLayoutRows Rows;
    // Numbers start at 1 and include the count itself: a count of 3 gives the rows 1, 2 and 3, a
    // count of 0 an empty group.
    for (int Number = 1; Number <= TMatSoil::UserParameterCount; ++Number)
        Rows.emplace_back(ppUser, Number);
    return Rows;
}

std::vector<TTreeLayout> CreateSoilLayouts()
{
    const TLayoutRow ElasticStiffness = Group("Stiffness", {ppERef, ppNu});
    const TLayoutRow ElasticAlternatives = Group("Alternatives", {ppGRef, ppEOed});
    // ppKappaModified here and ppCs in the next group are the references after which
    // smvSoftSoilCreep and smvSekiguchiOhtaEVP place their extra rows. If either is removed, those
    // rows find no place and are not added.
    const TLayoutRow CompressionStiffness = Group("Stiffness", {ppLambdaModified, ppKappaModified});
    const TLayoutRow CompressionAlternatives = Group("Alternatives", {ppUseAlternatives, ppCc, ppCs, ppEinit});
    // Shared by several parameter pages and the smvSekiguchiOhta interface page, so a change here
    // shows on all of them.
    const TLayoutRow Strength = Group("Strength", {ppCRef, ppPhi, ppPsi});
    const TLayoutRow Velocities = Group("Velocities", {ppVs, ppVp});
    // Bears the same caption as the main stiffness group but is used inside the advanced group.
    // Groups merge by caption only within one parent, so the two stay apart.
    const TLayoutRow StiffnessIncrease = Group("Stiffness", {ppEIncr, ppVerticalRef});
    const TLayoutRow Undrained = Group("Undrained behaviour", {ppUndrainedBehaviour, ppSkemptonB, ppNuU, ppKwRefN});
    const TLayoutRow Consolidation = Group("Consolidation", {ppCVRef});

    // After rows are applied in order and may refer to a row added just before. For
    // smvSekiguchiOhtaEVP the base supplies ppLambdaModified and ppKappaModified, and the
    // additions extend this to ppMuModified, ppAlphaModified, ppDotV0; ppAlphaModified cannot be
    // listed ahead of ppMuModified. For smvHSSmall the "Small strain" group is new and lands
    // before the base's final advanced group, while the failure criterion joins that advanced
    // group.
    return {
        Page(TControllerFamily::SoilGeneral, {
            Group("Material set", {ppMaterialName, ppSoilModel, ppDrainage, ppColor, CommentsRow()}),
            Group("General properties", {ppGammaUnsat, ppGammaSat}),
            Advanced({
                Group("Void ratio", {ppDilatancyCutOff, ppEinit, ppEMin, ppEMax}),
                Group("Damping", {ppRayleighAlpha, ppRayleighBeta})})}),

        Parameters(smvLinearElastic, {
            ElasticStiffness, ElasticAlternatives, Velocities,
            Advanced({ppSetToDefaultsAdvanced, StiffnessIncrease, Undrained, Consolidation})}),
        Parameters(smvMohrCoulomb, {
            ElasticStiffness, ElasticAlternatives, Strength, Velocities,
            Advanced({
                ppSetToDefaultsAdvanced, StiffnessIncrease,
                Group("Strength", {ppCIncr, ppVerticalRef, ppTensionCutOff, ppTension}),
                Undrained, Consolidation})}),
        Parameters(smvSoftSoil, {
            CompressionStiffness, CompressionAlternatives, Strength,
            Advanced({
                ppSetToDefaultsAdvanced,
                Group("Stiffness", {ppNu, ppK0Nc, ppM}),
                Undrained,
                Group("Strength", {ppTensionCutOff, ppTension})})}),
        Parameters(smvSoftSoilCreep, {After(ppKappaModified, ppMuModified), After(ppCs, ppCa)}, smvSoftSoil),
        Parameters(smvSekiguchiOhta, {
            CompressionStiffness, CompressionAlternatives,
            Group("Strength", {ppM}),
            Advanced({ppSetToDefaultsAdvanced, Group("Stiffness", {ppNu, ppK0Nc}), Undrained})}),
        Parameters(smvSekiguchiOhtaEVP, {
            After(ppKappaModified, ppMuModified), After(ppCs, ppCa),
            After(ppMuModified, ppAlphaModified), After(ppAlphaModified, ppDotV0)}, smvSekiguchiOhta),
        Parameters(smvHardeningSoil, {
            Group("Stiffness", {ppE50Ref, ppEOedRef, ppEUrRef, ppPower}),
            CompressionAlternatives, Strength,
            Advanced({
                ppSetToDefaultsAdvanced,
                Group("Stiffness", {ppNu, ppPref, ppK0Nc}),
                Group("Strength", {ppCIncr, ppVerticalRef, ppRf, ppTensionCutOff, ppTension}),
                Undrained})}),
        Parameters(smvHSSmall, {
            Group("Small strain", {ppGamma07, ppG0ref}),
            Advanced({Group("Failure criterion", {ppFailureCriterion})})}, smvHardeningSoil),
        Parameters(smvModifiedCamClay, {
            Group("Stiffness", {ppLambda, ppKappa, ppNu, ppEinit}),
            Group("Strength", {ppM, ppK0Nc})}),
        Parameters(smvJointedRock, {
            Group("Stiffness", {{ppERef, 1}, {ppNu, 1}, {ppERef, 2}, {ppNu, 2}, {ppG, 2}}),
            Group("Strength", {
                ppNumberOfPlanesIndex,
                Plane("Plane 1", 1, ppTensionCutOff1),
                Plane("Plane 2", 2, ppTensionCutOff2),
                Plane("Plane 3", 3, ppTensionCutOff3)})}),
        Parameters(smvAnisotropicShearStrength, {
            Group("Stiffness", {ppGurSu, ppGammafA, ppGammafP, ppGammafDSS}),
            Group("Strength", {ppSuARef, ppSuCTX, ppVerticalRef, ppDSu, ppSuP, ppTau0, ppSuDSS}),
            Advanced({ppNu, ppNuU})}),
        Parameters(smvHoekBrown, {
            ElasticStiffness,
            Group("Hoek-Brown parameters", {
                ppSigCi, ppMi, ppGSI, ppDisturbance,
                Group("Dilatation angle", {ppPsiMax, ppSigPsi})})}),
        Parameters(smvUserDefined, {
            Group("User-defined model", {ppUserDLLName, ppUserModel}),
            Group("Parameters", UserParameters())}),

        Interfaces(smvNone, {
            Group("Strength", {ppInterfaceStrength, ppRInter, ppRInterRsdStrength, ppConsiderGapClosure}),
            Group("Real interface thickness", {ppDInter})}),
        Interfaces(smvModifiedCamClay, {Group("Interface material properties", {ppCRef, ppPhi, ppPsi})}),
        Interfaces(smvSekiguchiOhta, {Strength}),
        Interfaces(smvUserDefined, {
            Group("Interface material properties", {ppEOedRef, ppCRef, ppPhi, ppPsi, ppUDPower, ppUDPRef})}),

        Page(TControllerFamily::SoilInitial, {
            Group("K0 settings", {
                ppK0CalculationType, ppK0PrimaryIsK0Secondary, ppK0Primary, ppK0Secondary,
                Group("Overconsolidation", {ppOCR, ppPOP})})}),

        Page(TControllerFamily::SoilFlowParameters, {
            Group("Model", {ppDataSetFlow, ppModelFlow, ppUDModelFlow}),
            Group("Soil", {ppLowerUpper, ppSoilTypeFlow, ppUsdaSoilType, ppStaringUpperSoilType,
                           ppStaringLowerSoilType, ppSoilRatioSmall, ppSoilRatioMedium, ppSoilRatioLarge}),
            Group("Model parameters", {ppSres, ppSsat, ppGn, ppGa, ppGl, ppPsiK, ppPsiS}),
            Group("Parameters", {ppSetToDefaultsFlow, ppPermPrimaryHorizontal, ppPermSecondaryHorizontal,
                                 ppPermVertical, ppPsiUnsat, ppEinit}),
            Group("Change of permeability", {ppCk})}),
    };
}
// clang-format on
} // namespace

const std::vector<TTreeLayout>& SoilLayouts()
{
    // The controllers keep references to these elements, so the vector must not change once it is
    // built.
    static const std::vector<TTreeLayout> Layouts = CreateSoilLayouts();
    return Layouts;
}
