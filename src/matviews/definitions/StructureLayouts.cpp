/*
 * Lists the groups and rows of the one page that each structural material class has. A layout is
 * matched by class alone: the model fields stay smvNone and are not consulted for a set that is
 * not a soil. None of the layouts has a base, so each states its page in full. The tree
 * controllers are created from this list after those of the soil layouts and keep references to
 * its elements.
 */
#include "materials/StructureMaterials.h"
#include "matviews/definitions/TreeLayout.h"

namespace {
// A set whose class derives from TMaterial matches too, at a greater distance, so the layout of
// the nearest listed class is chosen for it.
template <typename TMaterial> TTreeLayout For(TLayoutRows Rows)
{
    return {TControllerFamily::NonSoil, &TMaterial::StaticClass(), smvNone, smvNone, std::move(Rows)};
}

// clang-format off
std::vector<TTreeLayout> CreateStructureLayouts()
{
    // Each layout starts with this group or the next one. The controller puts the set's number at
    // the top of the first item, which therefore has to be a group.
    const TLayoutRow Set = Group("Material set", {ppMaterialName, CommentsRow(), ppColor});
    const TLayoutRow SetWithElasticity = Group("Material set", {ppMaterialName, CommentsRow(), ppColor, ppElasticity});
    // Used by both embedded pile layouts, so an edit changes both pages.
    const TLayoutRow BaseResistance = Group("Base resistance", {ppFmax});

    // Rows are listed whatever the values of a set: ppIsLinear, ppE and the x-y lists of TMatBeam
    // all stand side by side. Whether a set publishes one of them depends on its property's
    // Visible, which HasPublishedProperty asks.
    return {
        For<TMatAnchor2D>({
            SetWithElasticity,
            Group("Properties", {ppEA, ppLSpacing, ppMaxTens, ppMaxComp, ppAnchrResidualTens, ppAnchrResidualComp})}),
        For<TMatAnchor3D>({
            SetWithElasticity,
            Group("Properties", {ppEA, ppMaxTens, ppMaxComp, ppAnchrResidualTens, ppAnchrResidualComp})}),
        For<TMatGeoGrid>({
            SetWithElasticity,
            Group("Properties", {ppIsIsotropic, ppEA1, ppEA2, ppGAShearStiffness, ppNp1, ppNp2})}),
        For<TMatPlate2D>({
            SetWithElasticity,
            Group("Properties", {ppIsIsotropic, ppIsEndBearing, ppEAy, ppEA2, ppEI, ppD, ppW2d, ppNu, ppMp, ppNp,
                                 ppNp2, ppRayleighAlpha, ppRayleighBeta})}),
        For<TMatGroundAnchor>({
            Set,
            Group("Anchor properties", {ppElasticity, ppEAAnchor, ppFmaxAnchor}),
            Group("Grout body properties", {ppE, ppD, Group("Skin resistance", {ppTtop, ppTbottom})})}),
        For<TMatEmbeddedPile>({
            Set,
            Group("Properties", {ppE, ppW3d, ppPileType, ppPredefinedPileType, ppDiameter, ppWidth, ppThickness,
                                 ppA, ppIyy, ppIzz, ppRayleighAlpha, ppRayleighBeta}),
            Group("Skin resistance", {ppSkinResistance, ppTtop, ppTbottom, ppXYListMultiLinear, ppTmax}),
            BaseResistance}),
        For<TMatSpring>({
            Set,
            Group("Properties", {ppIsLinear, ppEAL, ppXYListNu})}),
        For<TMatPlate3D>({
            Set,
            Group("Properties", {ppD, ppW3d, ppIsLinear, ppIsIsotropic, ppIsEndBearing, ppExx, ppEyy, ppNuxx, ppGxx,
                                 ppGyy, ppGxy, ppXYListNXXEpsilonXX, ppXYListNYYEpsilonYY, ppXYListQXYGammaXX,
                                 ppXYListQXZPsiXX, ppXYListQYZPsiYX, ppXYListMXXKappaXX, ppXYListMYYKappaYY,
                                 ppXYListMXYKappaXY, ppRayleighAlpha, ppRayleighBeta})}),
        For<TMatBeam>({
            Set,
            Group("Properties", {ppA, ppW3d, ppIsLinear, ppE, ppIyy, ppIzz, ppIyz, ppXYListNEpsilon,
                                 ppXYListMYYKappa, ppXYListMZZKappa, ppRayleighAlpha, ppRayleighBeta})}),
        For<TMatEmbeddedPile2D>({
            Set,
            Group("Properties", {ppE, ppW3d, ppPileType, ppPredefinedPileType, ppDiameter, ppWidth, ppThickness,
                                 ppA, ppI, ppLSpacing, ppRayleighAlpha, ppRayleighBeta}),
            Group("Skin resistance (linear)", {ppTtop, ppTbottom}),
            BaseResistance,
            Group("Interface stiffness factor", {ppDefaultStiffnessFactors, ppAxialSkinStiffnessFactor,
                                                 ppLateralSkinStiffnessFactor, ppPileBaseStiffnessfactor})}),
    };
}
// clang-format on
} // namespace

const std::vector<TTreeLayout>& StructureLayouts()
{
    // Built on the first call and constant from then on, which keeps the controllers' references
    // valid.
    static const std::vector<TTreeLayout> Layouts = CreateStructureLayouts();
    return Layouts;
}
