#pragma once

#include "storage/quantities/UnitConverter.h"

#include <QString>

// Every property that a material set can have, numeric or not.
// clang-format off
enum TMatPropKind : std::uint8_t {
    ppNull, ppInitialize, ppERef, ppNu, ppGRef, ppEOed, ppRInter, ppRInterRsdStrength, ppConsiderGapClosure,
    ppDInter, ppPhi, ppKappa, ppLambda, ppKappaModified, ppLambdaModified, ppCc, ppCs, ppCa, ppCRef, ppPsi,
    ppEAy, ppEI, ppD, ppEA, ppEAPerLength, ppLSpacing, ppE50Ref, ppEOedRef, ppEUrRef, ppPower, ppERef50,
    ppERefOed, ppERefUr, ppERefOedDiv50, ppERefUrDiv50, ppLambdaDivKappa, ppMp, ppNp, ppMaxTens, ppMaxComp,
    ppMaxTensPerLength, ppMaxCompPerLength, ppPref, ppRf, ppM, ppKFac, ppGi0Ref, ppK0Nc, ppEinit, ppEMin,
    ppEMax, ppUser, ppAlpha, ppAlpha2, ppG, ppMuModified, ppG0ref, ppGamma07, ppVerticalRef, ppCIncr, ppK0,
    ppGammaUnsat, ppGammaSat, ppPermPrimaryHorizontal, ppPermVertical, ppPermSecondaryHorizontal, ppTension,
    ppUDPower, ppVerticalIncr, ppGIncr, ppNinit, ppNMin, ppNMax, ppGammaPore, ppRayleighAlpha, ppRayleighBeta,
    ppCk, ppNuU, ppUDPRef, ppW2d, ppW3d, ppEAAnchor, ppFmaxAnchor, ppE, ppA, ppTtop, ppTbottom, ppIyy, ppIzz,
    ppIyz, ppEAL, ppEA1, ppEA2, ppNp1, ppNp2, ppGAShearStiffness, ppExx, ppEyy, ppNuxx, ppNuyy, ppNuxz, ppGxx,
    ppGyy, ppGxy, ppSize, ppDiameter, ppWidth, ppThickness, ppTmax, ppFmax, ppVs, ppVp, ppEIncr, ppSkemptonB,
    ppKwRefN, ppCVRef, ppColor, ppMaterialName, ppMaterialParValue, ppNormalX, ppNormalY, ppNormalZ,
    ppIsLinear, ppSkinResistance, ppElasticity, ppIsIsotropic, ppIsEndBearing, ppPileType,
    ppPredefinedPileType, ppUseAlternatives, ppDilatancyCutOff, ppSoilModel, ppUserDefinedIndex, ppDrainage,
    ppUndrainedBehaviour, ppInterfaceStrength, ppTensionCutOff, ppFailureCriterion, ppNumberOfPlanes,
    ppNumberOfPlanesIndex, ppTensionCutOff1, ppTensionCutOff2, ppTensionCutOff3, ppUserDLLName, ppUserModel,
    ppXYListNu, ppXYListNXXEpsilonXX, ppXYListNYYEpsilonYY, ppXYListQXYGammaXX, ppXYListQXZPsiXX,
    ppXYListQYZPsiYX, ppXYListMXXKappaXX, ppXYListMYYKappaYY, ppXYListMXYKappaXY, ppXYListNEpsilon,
    ppXYListMYYKappa, ppXYListMZZKappa, ppXYListMultiLinear, ppSetToDefaultsAdvanced, ppK0CalculationType,
    ppK0Primary, ppK0Secondary, ppK0PrimaryIsK0Secondary, ppOCR, ppPOP, ppDataSetFlow, ppModelFlow,
    ppUDModelFlow, ppLowerUpper, ppSoilTypeFlow, ppUsdaSoilType, ppStaringUpperSoilType,
    ppStaringLowerSoilType, ppM50, ppSoilRatioSmall, ppSoilRatioMedium, ppSoilRatioLarge,
    ppStaringSoilRatioSmall, ppStaringSoilRatioMedium, ppStaringSoilRatioLarge, ppSetToDefaultsFlow,
    ppPsiUnsat, ppSres, ppSsat, ppGn, ppGa, ppGl, ppPsiS, ppPsiK, ppTablePsiPermSat, ppSplinePsiPerm,
    ppSplinePsiSat, ppHydraulicModel, ppFlowDataModel, ppSigCi, ppMi, ppGSI, ppDisturbance, ppPsiMax,
    ppSigPsi, ppGIni, ppSigCc, ppFS, ppXMod, ppIPot, ppGurSu, ppSuCTX, ppDSu, ppSuARef, ppSuDSS, ppSuP,
    ppTau0, ppEps1fCTX, ppGammafA, ppGammafDSS, ppEps1fETX, ppGammafP, ppA2, ppAlphaModified, ppDotV0, ppI,
    ppDefaultStiffnessFactors, ppAxialSkinStiffnessFactor, ppLateralSkinStiffnessFactor,
    ppPileBaseStiffnessfactor, ppAnchrResidualTens, ppAnchrResidualComp, ppAnchrResidualTensPerLength,
    ppAnchrResidualCompPerLength, MatPropKindCount
};
// clang-format on

// The constant data of a kind of property, the same in every material.
struct TParameterInfo
{
    TMatPropKind Kind;
    const char* Description;     // the name by which the property is looked up
    const char* UserDescription; // the caption, in markup and untranslated
    TUnit Units;
    double MinValue; // of the stored value; no limits when both are 0
    double MaxValue;
};

const TParameterInfo& MatPropKindInfo(TMatPropKind Kind);

// The units of a curve's points, such as displacement and force, or strain and stress. Dimensionless for
// other kinds.
struct TCurveUnits
{
    TUnit X = unDummy;
    TUnit Y = unDummy;
};
TCurveUnits CurveUnits(TMatPropKind Kind);

// A value as material windows and messages write it: four significant digits in the user's number format.
QString FormatMaterialValue(double Value);
